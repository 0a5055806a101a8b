import { alternate } from './alternate';
import { runOrders } from './orders';
import { runProducts } from './products';

runProducts(alternate);
runOrders(alternate);
