// What desktop data pages load beside their kit.
import $ from 'jquery';
import '../kit/beside';
import '../desktop/helpers';
import '../desktop/messages';
import '../desktop/wire';
import '../desktop/formats';
import '../desktop/lookups';
import '../desktop/printing';
import '../desktop/fields/kit';
import '../desktop/fields/refval';
import '../desktop/fields/checkbox';
import '../desktop/fields/fileupload';
import '../desktop/fields/drilldown';
import '../desktop/fields/selectoptions';
import '../desktop/fields/datepicker';
import '../desktop/grid';
import '../desktop/form';
import '../desktop/report';
import { logOnAgain } from '../data/session';
import { startPage } from '../desktop/startup';
import { guardPage } from '../kit/guard';

// The log-on module is imported inside a function, so this line fetches it only when the guard
// calls that function, and opening a page does not wait for it.
guardPage(() => import('../settings/logon/goingOn'), logOnAgain);
// Waits until the document is parsed.
$(startPage);
