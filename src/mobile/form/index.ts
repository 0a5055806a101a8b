// The data form of phone pages.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import type { Row } from '../../data/records';
import { mayHoldEntries } from '../control/entered';
import { call, createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { ALERT, pageAround, warnOn } from '../control/surroundings';
import { noteSilence } from '../offline/flag';
import { type Changes, isDuplicate } from '../server/requests';
import { messageOf } from '../texts/messages';
import { complaints } from './checks';
import { buildChildren, buildFooter, createButtons, textOf } from './children';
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
  leaveMessage: 'What you have entered here is not saved. Leave this page all the same?',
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
  const { row, read } = readFields(form, shown);
  const messages = isChecked ? complaints(form, read) : [];
  if (!messages.length) return row;
  call('form', form, 'warning', messages.join('<br/>'));
  return false;
}

mayHoldEntries('tarn-form', isHalfFilled);

createControl('form', {
  marker: 'tarn-form',
  defaults,
  methods: {
    initialize: (element, options) => void keepOptions(element, readMarkup(element[0]), options),
    initializeChildren: each((form) => {
      buildChildren(form);
      flowButtons()?.build(form);
    }),
    getFlowButtonVisible: (set, name: string): boolean => !!set.length && !!flowButtons()?.isVisible(name),
    options: (set) => optionsOf(set),
    pageObject: (set) => (set.length ? $(pageAround(set[0]) ?? []) : {}),
    loadDefault: (set) => defaultRow(set[0]),
    loadRow: each((form, row: Row) => {
      call('form', form, 'updateRow', row);
      const ok = { text: textOf('form', 'okText'), press: () => call('form', form, 'apply') };
      buildFooter(form, ok, { text: textOf('form', 'cancelText'), press: () => cancel(form) });
    }),
    updateRow: each((form, row: Row) => writeRow(form, row, shownIn(form)?.status)),
    clear: each(clearFields),
    editRow: opens('edit'),
    insertRow: opens('insert'),
    viewRow: opens('view'),
    status(set, status?: string) {
      if (status === undefined) return shownIn(set[0])?.status;
      for (const form of set.get()) lockFields(form, status);
      return undefined;
    },
    opened: each((form) => {
      createButtons(form, ['scan', 'capture', 'call', 'contacts', 'refval', 'place']);
      form.closest('[data-role="content"]')?.scrollTo(0, 0); // where the row before was left
    }),
    getRow,
    validate: (set) => getRow(set, true),
    validateDuplicate(set, changes: Changes[]): boolean {
      if (!set.length) return true;
      const isStored = isDuplicate(formOptions(set[0]), changes, (request) => {
        if (isUnanswered(request)) noteSilence();
        warn(set, messageOf(request));
      });
      if (isStored) warn(set, textOf('validate', 'valueDuplicateMessage'));
      return isStored === false;
    },
    warning: warn,
    close: each(close),
    apply: each(apply),
  },
});
