/*
 * Runs the field tests on the app's pages. Many controls that the tables name are modules of their
 * own, which `app.ts` does not load, so they are imported here.
 */
import { app } from './app';
import { runEntries } from './entries';
import '../../src/controls/capture';
import '../../src/controls/combobox';
import '../../src/controls/datebox';
import '../../src/controls/dateselect';
import '../../src/controls/fileupload';
import '../../src/controls/multiinput';
import '../../src/controls/geomap';
import '../../src/controls/place';
import '../../src/controls/refval';
import '../../src/controls/scan';
import '../../src/controls/selectoptions';
import '../../src/controls/signature';
import '../../src/controls/timebox';

runEntries(app);
