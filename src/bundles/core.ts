// What every data page stands on: the control model, the helper table, and the controls that pages are made of.
import $ from 'jquery';
import '../core/responsive';
import '../kit/alone';
import '../kit/beside';
import '../kit/bootstrap/dropDowns';
import '../kit/bootstrap/stacking';
import '../core/model';
import '../core/actions';
import '../core/dialogs';
import '../core/files';
import '../core/mainEndpoint';
import '../core/formats';
import '../core/rules';
import '../core/form';
import '../core/datagrid';
import '../core/fieldonblur';
import '../core/leaving';
import '../controls/combobox';
import '../controls/datebox';
import '../controls/refval';
import '../controls/fileupload';
import '../controls/switch';
import { startPage } from '../core/startup';
import { logOnAgain } from '../data/session';
import { guardPage } from '../kit/guard';

guardPage(() => import('../settings/logon/goingOn'), logOnAgain);
$(startPage);
