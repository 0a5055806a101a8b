import { app } from './app';
import { runOrders } from './orders';
import { runLongList, runProducts } from './products';

runProducts(app);
runOrders(app);
runLongList(app);
