// The family of the pages that the application server delivers in its handler edition.
import { setFamily } from '../../core/family';
import { isTold } from '../../kit/bootstrap/dialogs';
import { fieldSkin } from '../../kit/bootstrap/fieldSkin';
import { formSkin } from '../../kit/bootstrap/formSkin';
import { gridSkin } from '../../kit/bootstrap/gridSkin';

/**
 * Hands `setFamily` the edition's name, its marker prefix, its control types and the Bootstrap
 * skins, once, while the module loads.
 */
const started = [
  'form',
  'datagrid',
  'datalist',
  'carousels',
  'reportviewer',
  'combobox',
  'datebox',
  'refval',
  'selectoptions',
  'fileupload',
  'switch',
  'slider',
  'signature',
  'scan',
  'capture',
  'call',
  'tarnqrcode',
  'place',
  'multiinput',
  'geomap',
  'geolocation',
];

// Spreading `gridSkin` first lets `tool` replace the entry of that name, while the shared skin
// object stays unchanged.
setFamily({
  edition: 'edition',
  marker: 'bootstrap-',
  started,
  skin: { grid: { ...gridSkin, tool: 'button' }, form: formSkin, field: fieldSkin, isTold },
});
