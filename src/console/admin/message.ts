// The server's messages in all languages, edited in place.
import $ from 'jquery';
import { editRow, endEditing, holdsChanges } from '../../designer/support/editing';
import { askServer } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { mayLose } from '../../designer/support/unsaved';
import { call } from '../../kit/desktop/control';
import { askOnPage } from './asking';
import { readRows } from './whole';

const grid = (): JQuery => $('#gridMessage');
const isUnsaved = (): boolean => holdsChanges(grid());
askOnPage('#gridMessage', isUnsaved);

export const message = {
  search(value: string): void {
    mayLose(isUnsaved(), () => readRows(grid(), { value }));
  },

  onGridClickRow: editRow,

  saveMessage(): void {
    endEditing(grid(), () => {
      const datas = call('datagrid', grid(), 'getChanges', 'updated');
      const done = (): void => call('datagrid', grid(), 'acceptChanges');
      if (datas.length) askServer({ type: 'message', mode: 'save', datas }, { progress: 'saving', done, failed: tellUnsaved });
    });
  },
};
