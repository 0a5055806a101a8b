import { alternate } from './alternate';
import { runMessages } from './messages';
import { runOrders } from './orders';
import { runAmounts, runLongList, runProducts } from './products';

runProducts(alternate);
runOrders(alternate);
runLongList(alternate);
runAmounts(alternate);
runMessages(alternate);
