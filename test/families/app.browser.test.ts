import { app } from './app';
import { runOrders } from './orders';
import { runAmounts, runLongList, runProducts } from './products';

runProducts(app);
runOrders(app);
runLongList(app);
runAmounts(app);
