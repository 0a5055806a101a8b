/*
 * Runs the shared tests on pages of the handler edition, long lists and amounts included, editing
 * in place left out.
 */
import { edition } from './edition';
import { runMessages } from './messages';
import { runNumbers } from './numbers';
import { runOrders } from './orders';
import { runAmounts, runLongList, runProducts } from './products';

runProducts(edition);
runOrders(edition);
runNumbers(edition);
runLongList(edition);
runAmounts(edition);
runMessages(edition);
