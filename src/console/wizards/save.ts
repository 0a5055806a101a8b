// The last step of every wizard: the page is written, stored and opened.
import $ from 'jquery';
import { mayHold, mayLose } from '../../designer/support/unsaved';
import { caption } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import { alert } from '../../kit/desktop/messages';
import type { OpeningOptions } from '../../kit/desktop/panel';
import { whileReading } from '../../kit/desktop/progress';
import { type NewPage, storePage } from '../newPage';
import { design } from '../page/design';
import { leadOn } from '../page/nextStep';
import { createControls, wizardKinds, wizardType } from './kinds';
import { allRead, forgetReads, isReading } from './reads';

const dialog = (): JQuery => $('#dialogDesign');
const dialogOptions = (): OpeningOptions => call('dialog', dialog(), 'options');

/** From a press on Done until the wizard has closed, or its user can go on with it: another press is the same one. */
let isStoring = false;
const goOn = (): void => {
  isStoring = false;
};

function closeWizard(): void {
  dialogOptions().onBeforeClose = undefined;
  mayHold(dialog(), () => false);
  design.closeDialog();
}

/** A wizard opens. Whoever closes it is asked first while it holds something that took him a while to enter. */
export function begin(type: string, holdsEntries: () => boolean): void {
  forgetReads();
  goOn();
  $('#WIZARDTYPE').val(type);
  let isTouched = false;
  dialog().on('input change click keydown', '.wizard-head, .wizard-fields, .wizard-halves', ({ key }) => {
    if (key !== 'Tab' && key !== 'Escape') isTouched = true;
  });
  const isUnsaved = (): boolean => isTouched && holdsEntries();
  mayHold(dialog(), isUnsaved);
  dialogOptions().onBeforeClose = () => {
    if (!isStoring) mayLose(isUnsaved(), closeWizard);
    return false;
  };
}

/** Shows what is wrong in the form, on whichever page of the wizard it stands. */
function isValid(form: JQuery): boolean {
  if (call('form', form, 'validate')) return true;
  const tab = form.closest('.tab-panel');
  if (tab.length) call('tabs', tab.parent(), 'select', tab);
  return call('form', form, 'validate');
}

async function whenRead(): Promise<boolean> {
  if (!isReading()) return true;
  return !!(await whileReading(caption('loading'), allRead()));
}

async function mayStore(form: JQuery): Promise<boolean> {
  if (!isValid(form) || !(await whenRead()) || !isValid(form)) return false;
  const missing = wizardKinds[wizardType()]?.missing?.();
  if (missing) await alert(missing, { icon: 'warning' });
  return !missing;
}

export async function save(formName: string): Promise<void> {
  if (isStoring) return;
  isStoring = true;
  if (!(await mayStore($(`#form${formName}`)))) {
    goOn();
    return;
  }
  const type = wizardType();
  const script = wizardKinds[type]?.script?.();
  const page: NewPage = {
    name: call('textbox', $(`#input${formName}`), 'getValue').trim(),
    kind: type,
    definition: { controls: createControls(type) ?? [], ...(script && { script }) },
    progress: 'saving',
    delay: 200,
    opened(tab) {
      closeWizard();
      leadOn(tab, page);
    },
    givenUp: goOn,
  };
  storePage(page);
}
