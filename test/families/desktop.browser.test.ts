import { desktop } from './desktop';
import { runOrders } from './orders';
import { runProducts } from './products';

runProducts(desktop);
runOrders(desktop);
