// The start page.
import { startStartPage } from '../shell/start/page';

startStartPage();
