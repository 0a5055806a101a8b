// What every data page stands on: the control model, the helper table, and the controls that pages are made of.
import $ from 'jquery';
import '../core/model';
import { startPage } from '../core/startup';

$(startPage);
