import { edition } from './edition';
import { runMessages } from './messages';
import { runOrders } from './orders';
import { runAmounts, runLongList, runProducts } from './products';

runProducts(edition);
runOrders(edition);
runLongList(edition);
runAmounts(edition);
runMessages(edition);
