/*
 * Runs the shared tests of products, orders, numbers, long lists, amounts and messages on pages of
 * the alternate style.
 */
import { alternate } from './alternate';
import { runMessages } from './messages';
import { runNumbers } from './numbers';
import { runOrders } from './orders';
import { runAmounts, runLongList, runProducts } from './products';

runProducts(alternate);
runOrders(alternate);
runNumbers(alternate);
runLongList(alternate);
runAmounts(alternate);
runMessages(alternate);
