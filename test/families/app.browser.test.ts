import { app } from './app';
import { runOrders } from './orders';
import { runProducts } from './products';

runProducts(app);
runOrders(app);
