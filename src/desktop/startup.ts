// When the document is ready and the kit's controls stand, the family adds to each what its pages expect of it: fields first, then the forms
// and grids that hold them.
import $ from 'jquery';
import { checkReads, watchReads } from '../core/watchedReads';
import { advise } from '../kit/advice';
import { guard } from '../kit/control/faults';
import { controlNamed, fieldTypes } from '../kit/desktop/control';
import { marked } from '../kit/desktop/names';
import { showSigns } from './signs';

/** After the fields come those that read them. */
const AFTER_FIELDS = ['drilldown', 'form', 'datagrid', 'reportviewer'];

/** Who leaves the page gives back what others are waiting for. */
$(window).on('pagehide', () => {
  for (const name of ['form', 'datagrid']) {
    const control = controlNamed(name);
    if (control?.methods.removeLock) control.call($(marked(name)), 'removeLock');
  }
});

export function startPage(): void {
  watchReads();
  for (const name of [...fieldTypes, ...AFTER_FIELDS]) {
    const control = controlNamed(name);
    if (!control?.methods.init) continue;
    for (const element of $(marked(name)).get()) guard(name, element, () => control.call($(element), 'init'), undefined);
  }
  showSigns();
  advise(
    () => import('../lazy/desktopAdvice'),
    ({ checkMarkup, checkFields }) => {
      checkMarkup();
      checkReads(checkFields);
    },
  );
}
