// Whether rows are on the server as they were read. Pages fetch this when another window has freed the record of these details.
import { type ChangeSet, type Row, splitRemoteName } from '../records';
import { originals } from '../rowset/ownChanges';
import { isOwnWork } from './alike';
import { findByKeys } from './byKeys';
import { deletionOf, unsureDeletions } from './doubts';
import { knownOf } from './seen';
import { readerOf, type Server } from './server';

export { isOwnWork };

export async function areAsRead(server: Pick<Server, 'loadData'>, remoteName: string, details: readonly ChangeSet[]): Promise<boolean> {
  const read = readerOf(server);
  const { module } = splitRemoteName(remoteName);
  const all = details.flatMap(({ table, updated = [], deleted = [] }) => {
    const name = `${module}.${table}`;
    const { keys } = knownOf(name);
    const isAsRead = async (row: Row): Promise<boolean> => {
      const before = originals.get(row) ?? row;
      const stored = await findByKeys(read, name, keys, before);
      return stored ? isOwnWork(before, stored) : unsureDeletions.has(deletionOf(name, row));
    };
    return keys ? [...updated, ...deleted].map(isAsRead) : [];
  });
  return (await Promise.all(all)).every(Boolean);
}
