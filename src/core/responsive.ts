// The family of the app's own pages.
import { isTold } from '../kit/bootstrap/dialogs';
import { fieldSkin } from '../kit/bootstrap/fieldSkin';
import { formSkin } from '../kit/bootstrap/formSkin';
import { gridSkin } from '../kit/bootstrap/gridSkin';
import { setFamily } from './family';

/** In this order. */
export const started = [
  'form',
  'datagrid',
  'datalist',
  'carousels',
  'fieldonblur',
  'reportviewer',
  'combobox',
  'datebox',
  'timebox',
  'refval',
  'selectoptions',
  'fileupload',
  'switch',
  'slider',
  'multiinput',
  'QRcode',
  'signature',
  'geomap',
  'place',
  'tree',
  'schedule',
  'clientmove',
  'dateselect',
] as const;

// Importing this module registers the family. Code that goes through `family()` depends on that:
// `askIfSame`, for one, takes the functions that open, close and remove its dialog from
// `skin.form`, which is `formSkin` here.
setFamily({ marker: 'bootstrap-', started, skin: { grid: gridSkin, form: formSkin, field: fieldSkin, isTold } });
