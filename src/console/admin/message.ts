// The server's messages in all languages, edited in place.
import $ from 'jquery';
import { editRow, endEditing, holdsChanges } from '../../designer/support/editing';
import { design } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { mayLose } from '../../designer/support/unsaved';
import { call } from '../../kit/desktop/control';
import { askBeforeClose } from './asking';
import { dialog } from './tree';
import { readRows } from './whole';

const grid = (): JQuery => $('#gridMessage');

export const message = {
  search(value: string): void {
    mayLose(holdsChanges(grid()), () => readRows(grid(), { value }));
  },

  onGridClickRow(this: JQuery, index: number): void {
    askBeforeClose(dialog(), () => holdsChanges(grid()));
    editRow.call(this, index);
  },

  saveMessage(): void {
    endEditing(grid(), () => {
      const datas = call('datagrid', grid(), 'getChanges', 'updated');
      const done = (): void => call('datagrid', grid(), 'acceptChanges');
      if (datas.length) design({ type: 'message', mode: 'save', datas }, { progress: 'saving', done, failed: tellUnsaved });
    });
  },
};
