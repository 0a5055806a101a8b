import { desktop } from './desktop';
import { runEntries } from './entries';

runEntries(desktop);
