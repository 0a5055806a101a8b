// What every data page stands on: the control model, the helper table, and the controls that pages are made of.
import $ from 'jquery';
import '../core/model';
import '../core/dialogs';
import '../core/files';
import '../core/mainEndpoint';
import '../core/formats';
import '../core/rules';
import { startPage } from '../core/startup';

$(startPage);
