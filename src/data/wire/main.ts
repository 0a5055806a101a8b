// The main endpoint's protocol: the server builds conditions itself, finds duplicates while saving, and locks by key fields alone.
import type { Fields } from '../../platform/requests';
import { keysOf, type Row, type SavedSet, splitRemoteName } from '../records';
import type { Dialect, UploadedFile } from './dialect';

/**
 * Returns a list of pairs, not an object: `mode`, `module` and `command` come first, and a name
 * that `more` repeats is added beside them instead of replacing them.
 */
const command = (mode: string, remoteName: string, more: readonly (readonly [string, unknown])[]): Fields => {
  const { module, command } = splitRemoteName(remoteName);
  return [['mode', mode], ['module', module], ['command', command], ...more];
};

/** Where a file that the server produced is fetched: by its identifier, saved under a name. */
export const producedFile = (id: string, name: string): string => `../file?q=${encodeURIComponent(id)}&n=${encodeURIComponent(name)}`;

export const mainDialect: Dialect = {
  // `where` is left unused: the conditions go out as members of `params`, each under its own name.
  read: (remoteName, params) => command('getDataset', remoteName, Object.entries(params)),
  exportRows: (remoteName, params) => command('exportDataset', remoteName, Object.entries(params)),
  fileAddress: (answer, remoteName) => producedFile(answer, splitRemoteName(remoteName).command),
  changes: (changes) => [...changes],
  // Only undefined leaves `duplicateCheck` out; false or null would still be sent as a field.
  save: (remoteName, changes, duplicateCheck) =>
    command('updateDataset', remoteName, [
      ...(duplicateCheck === undefined ? [] : ([['duplicateCheck', duplicateCheck]] as const)),
      ['datas', JSON.stringify(changes)],
    ]),
  // The sent sets don't stand in for an absent answer here, as they do in `handlerDialect`.
  saved: (answer) => answer as SavedSet[],
  lock: (remoteName, keys, row, lockType) =>
    command('addLock', remoteName, [
      ['row', JSON.stringify(keysOf(row, keys))],
      ['lockType', lockType],
    ]),
  // `[]` or null leaves `row` undefined and so gives `lockDelete`; of several rows the first
  // counts.
  locked(answer) {
    const [row] = (answer ?? []) as Row[];
    return row ? { row } : { refused: 'lockDelete' };
  },
  unlock: (remoteName, keys, rows) => command('removeLock', remoteName, [['rows', JSON.stringify(rows.map((row) => keysOf(row, keys)))]]),
  methodMode: 'callMethod',
  upload: {
    fields: ({ folder }) => (folder ? { folder } : {}),
    // A JSON array means stored files; anything else is handed on as the refusal, so it must carry
    // `error`.
    result(answer) {
      const files = JSON.parse(answer) as UploadedFile[] | { error: string };
      return Array.isArray(files) ? { files } : files;
    },
    handlers: [],
  },
};
