// Deletes a row at the server, and then on the page.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import { type Row, splitRemoteName } from '../../data/records';
import { beginSave } from '../../data/rowset/turns';
import { nearestMaster } from '../around';
import { kit } from '../kit';
import { showFailure } from '../messages';
import { call, controlNamed } from '../registry';
import { changesOf, type Source, saveChanges } from '../requests';
import { getRow, removeRecord } from './drawn';
import { defaults, optionsOfGrid, runHandler } from './model';

const going = new WeakSet<Row>();

function send(grid: HTMLElement, record: Row): void {
  if (going.has(record)) return;
  const { remoteName, tableName, parentObjectID, parentTableName = '', parentRow = {} } = optionsOfGrid(grid);
  const master = parentObjectID ? nearestMaster(grid, parentObjectID) : undefined;
  const target: Source = master ? optionsOfGrid(master) : { remoteName, tableName };
  const above = parentObjectID ? [{ tableName: parentTableName, row: parentRow }] : [];
  const endLoading = kit().showLoading({ text: `${controlNamed('form')?.defaults.updatingMessage ?? defaults.updatingMessage}` });
  const endSave = beginSave([splitRemoteName(remoteName).command]);
  going.add(record);
  saveChanges(target, changesOf(tableName, 'deleted', record, above), {
    success: () => removeRecord(grid, record),
    failure(request) {
      going.delete(record);
      showFailure(request, (message) => void call('datagrid', grid, 'warning', message));
      if (isUnanswered(request)) call('datagrid', grid, 'load'); // the row may have gone
    },
    completion() {
      endLoading();
      endSave();
    },
  });
}

const { messager } = $ as unknown as { messager: { confirm(title: string, question: string, step: (agreed?: true) => void): void } };

export function deleteRow(set: JQuery, index: number): void {
  for (const grid of set.get()) {
    const record = getRow($(grid), index);
    if (!record || going.has(record) || runHandler(grid, 'onDelete', record) === false) continue;
    if (optionsOfGrid(grid).gridViewType === 'listitem') send(grid, record);
    else messager.confirm('', defaults.confirmDeleteText, (agreed) => agreed && send(grid, record));
  }
}
