// What phone pages keep on the device, and send later, no other family has: src/mobile/offline has the cases for that.
import { runOrders } from './orders';
import { phone } from './phone';
import { runProducts } from './products';

runProducts(phone);
runOrders(phone);
