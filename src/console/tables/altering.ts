// Changes to the columns of a table that is there: what they cost, and what others have made of these columns meanwhile.
import type { Row } from '../../data/records';
import { nameInSql } from '../../data/sqlText';
import { text } from '../../data/texts';
import { pagesLost, rowsLost, together } from '../../designer/support/losses';
import { listed } from '../../designer/support/words';
import { confirm, mayDelete } from '../../kit/desktop/messages';
import type { Changes } from './saving';

/** What the server calls a column, whatever name it gets here. */
const storedName = ({ storedName: stored, name }: Row): string => `${stored ?? name}`;

/**
 * Whether these columns may go, with all that the table's rows hold there, and others may get new names: pages whose queries name one of them
 * would no longer work.
 */
export async function mayGo(table: string, deleted: readonly Row[], renamed: readonly Row[]): Promise<boolean> {
  if (!deleted.length && !renamed.length) return true;
  const names = deleted.map(storedName);
  const filled = names.map((name) => `${nameInSql(name)} <> ''`).join(' OR ');
  const read = { type: 'schema', mode: 'viewData', commandText: `SELECT * FROM ${nameInSql(table)} WHERE ${filled}` };
  const pages = pagesLost({ type: 'table', table, columns: [...names, ...renamed.map(storedName)] });
  if (names.length) return mayDelete(listed(names), await together(rowsLost(read, 'Rows that hold something there: {0}'), pages));
  const told = await pages;
  return !told || confirm(told, { icon: 'warning', answers: { yes: text('save').trim() }, loses: true });
}

/** The changes on top of the columns as they are stored now: only what was changed here differs from these. `asRead` tells what was. */
export function onTopOf(
  stored: readonly Row[],
  { deleted, updated, inserted }: Changes,
  asRead: (row: Row) => Row,
): { columns: Changes; keys: string } {
  const changed = updated.map((row) => {
    const read = asRead(row);
    // a save whose answer got lost may have renamed it
    const now = [storedName(read), row.name].map((name) => stored.find((column) => storedName(column) === name)).find(Boolean) ?? read;
    const own = Object.entries(row).filter(([name, value]) => `${value ?? ''}` !== `${read[name] ?? ''}`);
    return { now, column: { ...now, ...Object.fromEntries(own) } };
  });
  const gone = deleted.map((row) => storedName(asRead(row)));
  const left = stored.filter((column) => !gone.includes(storedName(column)));
  const columns = [...left.map((column) => changed.find(({ now }) => now === column)?.column ?? column), ...inserted];
  const names = stored.map(storedName);
  const going = deleted.filter((_, i) => names.includes(gone[i])); // a save whose answer got lost may have deleted some
  return { columns: { deleted: going, updated: changed.map(({ column }) => column), inserted }, keys: keysOf(columns) };
}

export const keysOf = (columns: readonly Row[]): string =>
  columns
    .filter(({ key }) => key)
    .map(({ name }) => name)
    .join(',');
