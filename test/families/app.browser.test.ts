/*
 * Runs the shared tests on the app's own pages, editing in place and forms without a list
 * included. The switch is imported here because `app.ts` does not load it.
 */
import { runAlone } from './alone';
import { app } from './app';
import { runInPlace } from './inPlace';
import { runMessages } from './messages';
import { runNumbers } from './numbers';
import { runOrders } from './orders';
import { runAmounts, runLongList, runProducts } from './products';
import '../../src/controls/switch';

runProducts(app);
runOrders(app);
runNumbers(app);
runInPlace(app);
runLongList(app);
runAmounts(app);
runAlone(app);
runMessages(app);
