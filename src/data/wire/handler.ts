// The data handler's protocol: conditions travel as text, duplicates are asked for before a save, and a lock is "updating" or "deleting".
// The letter case of the fields differs between requests and belongs to the protocol.
import { encodePath } from '../../platform/address';
import type { Fields } from '../../platform/requests';
import { type ExportParams, keyFields, keysOf, type LoadParams, type Row, type SavedSet, splitRemoteName } from '../records';
import { type Dialect, type UploadedFile, type Where, whereItemsOf } from './dialect';

const readRecord = (text: unknown): unknown => (typeof text === 'string' ? JSON.parse(text || '{}') : (text ?? {}));

/** What reads and exports share: a detail names its master's table, and carries the master's row with the condition. */
function source(remoteName: string, params: LoadParams | ExportParams, where: Where) {
  const { module, command } = splitRemoteName(remoteName);
  const { parentTable } = params;
  const whereString = where(params.whereStr, whereItemsOf(params));
  const detail = parentTable ? { parentTableName: parentTable, parentRow: readRecord(params.parentRow) } : {};
  return {
    RemoteName: parentTable ? `${module}.${parentTable}` : remoteName,
    TableName: command,
    queryWord: JSON.stringify({ whereString, ...detail }),
  };
}

const change = (mode: string, remoteName: string, changes: unknown): Fields => ({
  mode,
  remoteName,
  tableName: splitRemoteName(remoteName).command,
  data: JSON.stringify(changes),
});

const lockFields = (mode: string, remoteName: string, keys: string, rows: readonly Row[]): Record<string, unknown> => ({
  mode,
  RemoteName: remoteName,
  tableName: splitRemoteName(remoteName).command,
  keys: JSON.stringify(keyFields(keys)),
  rows: JSON.stringify(rows),
});

const REFUSED_UPLOAD = /^Folder invalid$|File size is over limited/;

export const handlerDialect: Dialect = {
  read(remoteName, params, where) {
    const { RemoteName, TableName, queryWord } = source(remoteName, params, where);
    const { total, page, sort, order, rows, totalColumns: totalColumn } = params;
    return { RemoteName, TableName, includeRows: total !== false, queryWord, page, sort, order, rows, totalColumn };
  },
  exportRows(remoteName, params, where) {
    const { RemoteName, TableName, queryWord } = source(remoteName, params, where);
    return { mode: 'export', RemoteName, TableName, columns: params.columns, queryWord };
  },
  fileAddress: (answer) => `../Files/${encodePath(answer)}`,
  changes: (changes) =>
    changes.map(({ table, inserted = [], deleted = [], updated = [] }) => ({ tableName: table, inserted, deleted, updated })),
  save: (remoteName, changes) => change('update', remoteName, changes),
  duplicates: (remoteName, changes) => change('duplicate', remoteName, changes),
  /**
   * The server answers with the rows of the first change set alone, new and changed ones together and in any order: they stay together, in
   * the place of the new rows when there are any. Without an answer the rows stand as they were sent.
   */
  saved(answer, changes) {
    const sets = changes.map((set) => ({ ...set, inserted: [...(set.inserted ?? [])], updated: [...(set.updated ?? [])] })) as SavedSet[];
    if (sets.length && Array.isArray(answer) && answer.length) sets[0][sets[0].inserted.length ? 'inserted' : 'updated'] = answer;
    return sets;
  },
  lock: (remoteName, keys, row, lockType) => ({
    ...lockFields('addLock', remoteName, keys, [row]),
    lockType: lockType === 'edit' ? 'updating' : 'deleting',
    lockmode: 'reload',
  }),
  locked(answer) {
    const { result, rows } = (answer ?? {}) as { result?: string; rows?: Row[] };
    if (result !== 'idle') return { refused: 'lockEdit' };
    return rows?.[0] ? { row: rows[0] } : { refused: 'lockDelete' };
  },
  unlock: (remoteName, keys, rows) => ({
    ...lockFields(
      'removerecordlock',
      remoteName,
      keys,
      rows.map((row) => keysOf(row, keys)),
    ),
    locktype: 'idle',
  }),
  methodMode: 'method',
  upload: {
    fields: ({ fileSizeLimited: limited, isAutoNum, folder }) => ({ type: 'pvqFile', limited, isAutoNum, ...(folder ? { folder } : {}) }),
    result: (answer) => (REFUSED_UPLOAD.test(answer) ? { error: answer } : { files: JSON.parse(answer) as UploadedFile[] }),
    handlers: ['filter', 'onBeforeUpLoad', 'onSuccess'],
  },
};
