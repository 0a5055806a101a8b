/*
 * Runs the shared tests on the desktop's pages, with editing in place and forms without a list,
 * but without long lists and amounts.
 */
import { runAlone } from './alone';
import { desktop } from './desktop';
import { runInPlace } from './inPlace';
import { runMessages } from './messages';
import { runNumbers } from './numbers';
import { runOrders } from './orders';
import { runProducts } from './products';

runProducts(desktop);
runOrders(desktop);
runNumbers(desktop);
runInPlace(desktop);
runAlone(desktop);
runMessages(desktop);
