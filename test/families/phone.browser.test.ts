import { runOrders } from './orders';
import { phone } from './phone';
import { runProducts } from './products';

runProducts(phone);
runOrders(phone);
