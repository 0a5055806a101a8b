// The records that somebody is editing right now.
import $ from 'jquery';
import { askServer } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { call } from '../../kit/desktop/control';
import { formatDatetime } from './log';

const grid = (): JQuery => $('#gridRecordLock');

export const recordLock = {
  formatDatetime,
  reloadGrid: (shown: JQuery | Element): void => call('datagrid', $(shown as HTMLElement), 'reload'),

  release(): void {
    // Takes the ticked rows, not the selected one; with none ticked nothing is sent. The rows
    // leave the grid only by the reload after the server's answer, so a refused release leaves
    // them standing.
    const datas = call('datagrid', grid(), 'getChecked');
    const done = (): void => recordLock.reloadGrid(grid());
    if (datas.length) askServer({ type: 'recordlock', mode: 'release', datas }, { progress: 'deleting', done, failed: tellUnsaved });
  },
};
