/*
 * Runs the product and order suites against the second kit.
 */
import { runOrders } from './orders';
import { runProducts } from './products';
import { second } from './second';

runProducts(second);
runOrders(second);
