// What the pages of the handler edition stand on: the engines with the edition's own lists and steps.
import $ from 'jquery';
import '../variants/edition/family';
import '../kit/alone';
import '../kit/bootstrap/stacking';
import '../core/model';
import '../core/actions';
import '../core/dialogs';
import '../core/files';
import '../core/formats';
import '../variants/edition/helpers';
import '../variants/edition/transport';
import '../variants/edition/formats';
import '../variants/edition/rules';
import '../variants/edition/form';
import '../variants/edition/datagrid';
import '../core/leaving';
import '../controls/combobox';
import '../controls/datebox';
import '../controls/refval';
import '../controls/fileupload';
import '../controls/switch';
import '../variants/edition/fields';
import { startPage } from '../core/startup';
import { logOnAgain } from '../data/session';
import { guardPage } from '../kit/guard';

// Called while the script is still being evaluated, so the guard has its two functions before
// startPage can run.
guardPage(() => import('../settings/logon/goingOn'), logOnAgain);
// Imports are evaluated before this line, in the order written unless another module needed one
// sooner, so startPage finds the family and the edition's own modules already run.
$(startPage);
