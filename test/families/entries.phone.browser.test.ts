/*
 * Runs the field tests on phone pages, with the devices loaded.
 */
import { runEntries } from './entries';
import { phone } from './phone';
import '../../src/mobile/devices';

runEntries(phone);
