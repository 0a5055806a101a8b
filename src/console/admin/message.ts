// The server's messages in all languages, edited in place.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { editRow, endEditing, holdsChanges } from '../../designer/support/editing';
import { askServer } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { mayLose } from '../../designer/support/unsaved';
import { call } from '../../kit/desktop/control';
import { forgetSent, noteSent, ownChanges } from '../sentRows';
import { askOnPage } from './asking';
import { readAnew, readRows } from './whole';

const grid = (): JQuery => $('#gridMessage');
const isUnsaved = (): boolean => holdsChanges(grid());
askOnPage('#gridMessage', isUnsaved);

/** What tells which message a row is: where the server doesn't call that MESSAGEID, all that nobody can change in the list. */
const namesOf = (row: Row): string[] =>
  'MESSAGEID' in row ? ['MESSAGEID'] : Object.keys(row).filter((field) => !call('datagrid', grid(), 'getColumnOption', field)?.editor);

/** The same message among these, unless several could be it. */
function sameMessage(row: Row, stored: readonly Row[]): Row | undefined {
  const names = namesOf(row);
  const same = stored.filter((one) => names.length && names.every((name) => one[name] === row[name]));
  return same.length === 1 ? same[0] : undefined;
}

/** A message is stored with its texts in all languages: those that nobody has changed here go as the server has them by now. */
function save(updated: Row[], stored: readonly Row[]): void {
  const datas = updated.map((row) => ({ ...row, ...sameMessage(row, stored), ...ownChanges(row) }));
  noteSent({ updated, inserted: [] });
  const done = (): void => {
    call('datagrid', grid(), 'acceptChanges');
    updated.forEach((row, i) => {
      forgetSent(row);
      call('datagrid', grid(), 'updateRow', { index: call('datagrid', grid(), 'getRowIndex', row), row: datas[i] });
    });
  };
  askServer({ type: 'message', mode: 'save', datas }, { progress: 'saving', done, failed: tellUnsaved });
}

export const message = {
  search(value: string): void {
    mayLose(isUnsaved(), () => readRows(grid(), { value }));
  },

  onGridClickRow: editRow,

  saveMessage(): void {
    endEditing(grid(), () => {
      const updated = call('datagrid', grid(), 'getChanges', 'updated');
      const { url, queryParams } = call('datagrid', grid(), 'options');
      if (updated.length)
        readAnew<Row[] | { rows: Row[] }>({ url, queryParams: { ...queryParams, value: '' } }, (stored) =>
          save(updated, Array.isArray(stored) ? stored : stored.rows),
        );
    });
  },
};
