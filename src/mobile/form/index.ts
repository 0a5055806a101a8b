// The data form of phone pages.
import { isUnanswered } from '../../data/answers';
import type { Row } from '../../data/records';
import { unreadable } from '../../kit/numberInputs';
import { mayHoldEntries } from '../control/entered';
import { call, createControl, keepOptions, optionsOf, readMarkup, textOf } from '../control/registry';
import { ALERT, pageObject, warnOn } from '../control/surroundings';
import { noteSilence } from '../offline/flag';
import { type Changes, isDuplicate } from '../server/requests';
import { messageOf } from '../texts/messages';
import { complaintsIn } from './checks';
import { buildChildren, buildFooter, createButtons } from './children';
import { complain } from './complaints';
import { clearFields, writeRow } from './fields';
import { lockFields, open } from './opening';
import { defaultRow, isHalfFilled, readFields } from './rows';
import { apply, cancel, close } from './saving';
import { flowButtons, formOptions, type Status, shownIn } from './state';

const defaults = {
  okText: 'OK',
  cancelText: 'Cancel',
  updatingMessage: 'Updating data',
  updateFailMessage: 'Update data faild.',
  updateSuccessMessage: 'Update data successed.',
  notUpdateMessage: 'You have to save the record first.',
  maybeSavedMessage: 'Your changes may have been saved. Press OK again: nothing is stored twice.',
  overtakenMessage:
    'This record has been changed since you opened it. Press OK again to save yours, or close the form and open the record anew.',
  leaveMessage: 'What you have entered here is not saved. Leave this page all the same?',
  unsentMessage: 'Your request is saved, but not sent yet. Leave this page all the same?',
  sameRowMessage: 'The server has a record like yours. Is it the one that you have entered?',
};

const each =
  <Given extends unknown[]>(work: (form: HTMLElement, ...given: Given) => void) =>
  (set: JQuery, ...given: Given): void => {
    for (const form of set.get()) work(form, ...given);
  };

const opens = (status: Status) => each((form: HTMLElement, row?: Row) => open(form, status, status === 'insert' ? undefined : (row ?? {})));

const warn = (set: JQuery, message: unknown): void => warnOn(set[0], message, ALERT);

/** The row, or false when it is to be checked and a field fails. */
function getRow(set: JQuery, isChecked?: boolean): Row | false {
  const [form] = set.get();
  const shown = shownIn(form);
  if (!form) return {};
  if (shown?.isOpening) return shown.row;
  if (isChecked && document.activeElement) unreadable(document.activeElement); // "1,250" that is still being typed becomes a number
  const { row, read } = readFields(form, shown);
  return isChecked && complain(form, complaintsIn(form, read)) ? false : row;
}

mayHoldEntries('tarn-form', isHalfFilled);

const control = createControl('form', {
  marker: 'tarn-form',
  defaults,
  methods: {
    initialize: (element, options) => void keepOptions(element, readMarkup(element[0]), options),
    /** @internal */
    initializeChildren: each((form) => {
      buildChildren(form);
      flowButtons()?.build(form);
    }),
    /** @internal */
    getFlowButtonVisible: (set, name: string): boolean => !!set.length && !!flowButtons()?.isVisible(name),
    options: (set) => optionsOf(set),
    pageObject,
    /** The values that a new record would get by its rules. */
    loadDefault: (set) => defaultRow(set[0]),
    /** @internal */
    loadRow: each((form, row: Row) => {
      call('form', form, 'updateRow', row);
      const ok = { text: textOf('form', 'okText'), press: () => call('form', form, 'apply') };
      buildFooter(form, ok, { text: textOf('form', 'cancelText'), press: () => cancel(form) });
    }),
    /** Writes these values into their fields: `$('#orderForm').form('updateRow',{STATUS:'new'})`. */
    updateRow: each((form, row: Row) => writeRow(form, row, shownIn(form)?.status)),
    /** Empties all fields. */
    clear: each(clearFields),
    /** @internal */
    editRow: opens('edit'),
    /** @internal */
    insertRow: opens('insert'),
    /** @internal */
    viewRow: opens('view'),
    /** "insert", "edit" or "view", as the form was opened. Given one of them it locks or frees the fields, and nothing else. */
    status(set, status?: string) {
      if (status === undefined) return shownIn(set[0])?.status;
      for (const form of set.get()) lockFields(form, status);
      return undefined;
    },
    /** @internal */
    opened: each((form) => {
      createButtons(form, ['scan', 'capture', 'call', 'contacts', 'refval', 'place']);
      form.closest('[data-role="content"]')?.scrollTo(0, 0); // where the row before was left
    }),
    /** What the fields say, as a record. With `true` it is checked first, as `validate` does it. */
    getRow,
    /** The same, or `false` when a field fails its check, which the user is then told. */
    validate: (set) => getRow(set, true),
    /** @internal */
    validateDuplicate(set, changes: readonly Changes[]): boolean {
      if (!set.length) return true;
      const isStored = isDuplicate(formOptions(set[0]), changes, (request) => {
        if (isUnanswered(request)) noteSilence();
        warn(set, messageOf(request));
      });
      if (isStored) warn(set, textOf('validate', 'valueDuplicateMessage'));
      return isStored === false;
    },
    /** Shows a message on the form's page. */
    warning: warn,
    /** Leads back to the grid, without a save. */
    close: each(close),
    /** Saves the record and closes the form, as OK does. */
    apply: each(apply),
  },
});

declare module '../control/registry' {
  interface Controls {
    form: typeof control;
  }
}
