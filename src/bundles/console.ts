// What the design console loads beside the kit of desktop pages. Each of its editors comes when it is first opened.
import '../designer/support/helpers';
import '../designer/support/kit';
import '../designer/support/using';
import { startConsole } from '../console/page';

startConsole();
