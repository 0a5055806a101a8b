import { edition } from './edition';
import { runOrders } from './orders';
import { runLongList, runProducts } from './products';

runProducts(edition);
runOrders(edition);
runLongList(edition);
