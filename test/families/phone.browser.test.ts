// No other family keeps changes on the device to send them later, nor counts numbers itself: src/mobile has the cases for that.
import { runOrders } from './orders';
import { phone } from './phone';
import { runProducts } from './products';

runProducts(phone);
runOrders(phone);
