// The data handler's protocol as pages of the handler edition speak it: every request names its source in the same way, and a read has a mode.
import type { Fields } from '../../platform/requests';
import { type LoadParams, splitRemoteName } from '../records';
import { type Dialect, type Where, whereItemsOf } from './dialect';
import { handlerDialect } from './handler';

/** The handler's fields, one of which these pages write in small letters. */
const named = (fields: Fields): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [name === 'RemoteName' ? 'remoteName' : name, value]));

/** A read's members as the server takes them: its condition is written out, for the fields and once more for the query record. */
export function membersOf(params: LoadParams, where: Where): LoadParams {
  const { whereStr, whereItems, parentTable, parentRow, totalColumns: _none, total, ...others } = params;
  const items = whereItemsOf(params);
  const whereString = where(whereStr, items);
  const detail = parentTable && { parentTableName: parentTable, parentRow: JSON.parse(parentRow || '{}') };
  // A grid without a condition sends no query record; whatever else reads sends an empty one.
  const query = items.length ? { whereString } : detail || ('parentTable' in params ? null : {});
  return {
    ...others,
    ...(total === false ? { total } : { includeRows: true }),
    whereStr: whereString,
    whereString,
    whereItems,
    parentTable,
    parentRow,
    queryWord: others.queryWord ?? (query && JSON.stringify(query)),
  };
}

/** `tableOf` gives the name that the page has for a source's table. */
export function editionDialect(tableOf: (remoteName: string) => string): Dialect {
  const source = (remoteName: string): { remoteName: string; tableName: string } => ({ remoteName, tableName: tableOf(remoteName) });
  return {
    ...handlerDialect,
    /** Page scripts bring the members as they are sent; only a grid brings a name of its own for the table. */
    read: (remoteName, { tableName, ...params }) => ({
      mode: 'getDataset',
      remoteName,
      tableName: tableName || splitRemoteName(remoteName).command,
      ...params,
    }),
    exportRows(remoteName, { title: _none, ...params }, where) {
      const { whereString, includeRows: _all, ...others } = membersOf(params, where);
      const queryWord = JSON.stringify(whereItemsOf(params).length ? { whereString } : {});
      return { mode: 'export', ...source(remoteName), ...others, queryWord };
    },
    changes(changes, remoteName) {
      const { module } = splitRemoteName(remoteName);
      return handlerDialect.changes(
        changes.map((set) => ({ ...set, table: tableOf(`${module}.${set.table}`) })),
        remoteName,
      );
    },
    save: (remoteName, changes, duplicateCheck) => ({
      mode: 'update',
      ...source(remoteName),
      ...(duplicateCheck !== undefined && { duplicateCheck }),
      data: JSON.stringify(changes),
    }),
    duplicates: undefined, // the form asks, and says so among its fields
    lock: (...given) => ({ ...named(handlerDialect.lock(...given)), mode: 'recordlock' }),
    unlock: (...given) => named(handlerDialect.unlock(...given)),
    upload: {
      ...handlerDialect.upload,
      fields: ({ fileSizeLimited: limited, folder }) => ({ type: 'pvqFile', limited, ...(folder ? { folder } : {}) }),
      handlers: ['filter', 'onSuccess'],
    },
  };
}
