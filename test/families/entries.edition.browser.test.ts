/*
 * Runs the field tests on edition pages, with three more bundles loaded.
 */
import { edition } from './edition';
import { runEntries } from './entries';
import '../../src/bundles/editionchoices';
import '../../src/bundles/editiondevices';
import '../../src/bundles/editiondrawn';

runEntries(edition);
