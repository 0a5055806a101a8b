import { edition } from './edition';
import { runOrders } from './orders';
import { runProducts } from './products';

runProducts(edition);
runOrders(edition);
