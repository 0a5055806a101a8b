// The family of the pages that the application server delivers in its alternate style, drawn with the second page kit.
import { setFamily } from '../../core/family';
import { isTold } from '../../kit/second/dialogs';
import { fieldSkin } from '../../kit/second/fieldSkin';
import { formSkin } from '../../kit/second/formSkin';
import { gridSkin } from '../../kit/second/gridSkin';

const started = ['form', 'datagrid', 'datalist', 'carousel', 'combobox', 'datebox', 'refval', 'selectoptions', 'fileupload'];

setFamily({
  edition: 'alternate',
  marker: 'semantic-',
  started,
  skin: { grid: gridSkin, form: formSkin, field: fieldSkin, isTold },
});
