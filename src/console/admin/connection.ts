// How a database is reached: its connection string, put together in a dialog, and what the server can do with it.
import $ from 'jquery';
import { text } from '../../data/texts';
import { askServer } from '../../designer/support/request';
import { call } from '../../kit/desktop/control';
import { type Field, fieldsOf } from '../../kit/desktop/fields/form';
import { alert } from '../../kit/desktop/messages';
import { askBeforeClose } from './asking';
import { readConnection, writeConnection } from './connectionString';
import { selected } from './databases';
import { checkForm, isTyped, showRecord, stateOf } from './form';
import { questionOf } from './grid';

/** The form over which the dialog opens: of a database in the list, or of the system's own. */
const field = (name: string): Field | undefined => fieldsOf($('#formDB, #formAdmin')).find((one) => one.name === name);
const entered = (name: string): string => `${field(name)?.read() ?? ''}`;

const tellSuccess = (...words: string[]): void => void alert(questionOf(...words, 'success'));

export function onConnStrClickIcon(): void {
  const dialog = $('#editConnStr');
  stateOf(dialog).status = 'inserted';
  showRecord(dialog, readConnection(entered('conn_str')));
  $('#editConnStr_dbcb').prop('checked', false);
  askBeforeClose(dialog, () => isTyped(dialog));
  call('dialog', dialog, 'open');
}

export function submitConnStr(edited: JQuery | Element): void {
  const dialog = $(edited as HTMLElement);
  checkForm(dialog, (fields) => {
    const values = fields as Record<string, string>;
    const former = entered('conn_str');
    const type = entered('type');
    field('conn_str')?.write(writeConnection(former, values, { type }));
    askBeforeClose(dialog, () => false);
    call('dialog', dialog, 'close');
    if (!$('#editConnStr_dbcb').prop('checked')) return;
    const conn_str = writeConnection(former, values, { type, without: 'database' });
    askServer(
      { type: 'database', mode: 'createDB', conn_str, dbName: values.database, connType: type },
      { progress: 'processing', done: () => tellSuccess('create', 'database') },
    );
  });
}

/** Goes by what is stored of the selected database, and not by what is being typed. */
function use(mode: 'test' | 'create', ...words: string[]): void {
  const node = selected();
  if (!node) return;
  const { conn_str, type: connType } = node.attributes ?? {};
  askServer(
    { type: 'database', mode, conn_str, connType },
    { isRead: mode === 'test', progress: `${words.map(text).join('')}:'${node.text}' ...`, done: () => tellSuccess(mode) },
  );
}

export const testConnection = (): void => use('test', 'test');
export const createSystemTable = (): void => use('create', 'create', 'table');
