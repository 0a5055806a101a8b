// When the document is ready and the kit's controls stand, the family adds to each what its pages expect of it: fields first, then the forms
// and grids that hold them.
import $ from 'jquery';
import { checkReads, watchReads } from '../core/watchedReads';
import { advise } from '../kit/advice';
import { guard } from '../kit/control/faults';
import { controlNamed } from '../kit/desktop/control';
import { marked } from '../kit/desktop/names';
import { standAlone } from './alone';

/** What the family's forms know as fields beside those of the kit. */
const FIELDS = ['refval', 'checkbox', 'fileupload', 'selectoptions', 'datepicker'];

const STARTED = [
  ['textbox', 'combobox', 'combogrid', 'refval', 'checkbox', 'fileupload', 'drilldown', 'selectoptions', 'datepicker'],
  ['form', 'datagrid', 'reportviewer'],
].flat();

/** Who leaves the page gives back what others are waiting for. */
$(window).on('pagehide', () => {
  for (const name of ['form', 'datagrid']) {
    const control = controlNamed(name);
    if (control?.methods.removeLock) control.call($(marked(name)), 'removeLock');
  }
});

export function startPage(): void {
  standAlone();
  watchReads();
  const types = controlNamed('form')?.defaults.fieldTypes as string[] | undefined;
  types?.push(...FIELDS.filter((name) => !types.includes(name)));
  for (const name of STARTED) {
    const control = controlNamed(name);
    if (!control?.methods.init) continue;
    for (const element of $(marked(name)).get()) guard(name, element, () => control.call($(element), 'init'), undefined);
  }
  advise(
    () => import('../lazy/desktopAdvice'),
    ({ checkMarkup, checkFields }) => {
      checkMarkup();
      checkReads(checkFields);
    },
  );
}
