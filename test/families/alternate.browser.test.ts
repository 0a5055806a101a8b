import { alternate } from './alternate';
import { runOrders } from './orders';
import { runLongList, runProducts } from './products';

runProducts(alternate);
runOrders(alternate);
runLongList(alternate);
