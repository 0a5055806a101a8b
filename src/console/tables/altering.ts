// Changes to the columns of a table that is there: what they cost, and what others have made of these columns meanwhile.
import type { Row } from '../../data/records';
import { nameInSql } from '../../data/sqlText';
import { text } from '../../data/texts';
import { pagesLost, rowsLost, together } from '../../designer/support/losses';
import { listed, ownWords } from '../../designer/support/words';
import { alert, confirm, mayDelete } from '../../kit/desktop/messages';
import { type Changes, forgetSent, ownChanges } from '../sentRows';
import { rowsWait } from './editing';

/** What the server calls a column, whatever name it gets here. */
const storedName = ({ storedName: stored, name }: Row): string => `${stored ?? name}`;

/**
 * Whether these columns may go, with all that the table's rows hold there, and others may get new names: pages whose queries name one of them
 * would no longer work.
 */
export async function mayGo(table: string, deleted: readonly Row[], renamed: readonly Row[]): Promise<boolean> {
  if (!deleted.length && !renamed.length) return true;
  if (rowsWait(table)) {
    const told = ownWords('Please save the rows of {0} first.').replace('{0}', () => table);
    void alert(told, { icon: 'warning' });
    return false;
  }
  const names = deleted.map(storedName);
  const filled = names.map((name) => `${nameInSql(name)} <> ''`).join(' OR ');
  const read = { type: 'schema', mode: 'viewData', commandText: `SELECT * FROM ${nameInSql(table)} WHERE ${filled}` };
  const pages = pagesLost({ type: 'table', table, columns: [...names, ...renamed.map(storedName)] });
  const told = await together(...(names.length ? [rowsLost(read, 'Rows that hold something there: {0}')] : []), pages);
  if (told === undefined) return false;
  if (names.length) return mayDelete(listed(names), told);
  return !told || confirm(told, { icon: 'warning', answers: { yes: text('save').trim() }, loses: true });
}

const FIELDS = ['name', 'dataType', 'allowNull', 'key'];
const namesOf = (columns: readonly Row[]): unknown[] => columns.map(({ name }) => name);

/**
 * What the server has of the columns here. A save whose answer got lost may have been done: what it deleted and renamed must not be looked for
 * again, since by then another column may have that name.
 */
export class Known {
  /** Columns as such a save has stored them; nothing for those that it has deleted. */
  private stored = new Map<Row, Row | undefined>();
  private sent?: { before: unknown[]; after: unknown[]; rows: Map<Row, Row | undefined> };

  sends(before: readonly Row[], after: readonly Row[], { deleted, updated, inserted }: Changes): void {
    const rows = new Map<Row, Row | undefined>(deleted.map((row) => [row, undefined]));
    for (const row of [...updated, ...inserted]) rows.set(row, { ...row, storedName: row.name });
    this.sent = { before: namesOf(before), after: namesOf(after), rows };
  }

  /** Whether a table has the very columns that went out for a new one. */
  isAll = (columns: readonly Row[]): boolean => JSON.stringify(namesOf(columns)) === JSON.stringify(this.sent?.after);

  /** Tells by the names of the columns that are there whether the last save was done. One that left them as they are can be done twice. */
  compare(columns: readonly Row[]): void {
    const { before = [], after = [], rows = [] } = this.sent ?? {};
    const now = namesOf(columns);
    /** Others may have added some since, and deleted some. */
    const ours = (names: unknown[]): string => {
      const isOurs = (name: unknown): boolean => now.includes(name) || !(before.includes(name) && after.includes(name));
      return JSON.stringify(names.filter(isOurs));
    };
    const there = JSON.stringify(now.filter((name) => before.includes(name) || after.includes(name)));
    if (ours(before) !== ours(after) && there === ours(after)) {
      for (const [row, values] of rows) {
        this.stored.set(row, values);
        forgetSent(row);
      }
    }
    this.sent = undefined;
  }

  asStored = (row: Row): Row | undefined => this.stored.get(row);

  /** The changes that are still to be made. */
  left({ deleted, updated, inserted }: Changes): Changes {
    const isNew = (row: Row): boolean => !this.stored.has(row);
    /** What was never read is there only when a save has stored it. */
    const isThere = (row: Row): boolean => !!(isNew(row) ? row.storedName : this.stored.get(row));
    const isChanged = (row: Row): boolean => FIELDS.some((name) => `${row[name] ?? ''}` !== `${this.stored.get(row)?.[name] ?? ''}`);
    return {
      deleted: deleted.filter(isThere),
      updated: [...updated, ...inserted.filter((row) => !isNew(row))].filter((row) => isNew(row) || isChanged(row)),
      inserted: inserted.filter(isNew),
    };
  }
}

/** The changes on top of the columns as they are stored now: only what was changed here differs from these. `asRead` tells what was. */
export function onTopOf(
  stored: readonly Row[],
  { deleted, updated, inserted }: Changes,
  asRead: (row: Row) => Row,
): { columns: Changes; all: Row[] } {
  const changed = updated.map((row) => {
    const read = asRead(row);
    const now = stored.find((column) => storedName(column) === storedName(read)) ?? read;
    const own = Object.entries(ownChanges(row, read)).filter(([name]) => FIELDS.includes(name));
    return { now, column: { ...now, ...Object.fromEntries(own) } };
  });
  const dropped = deleted.map(asRead);
  const gone = dropped.map(storedName);
  const left = stored.filter((column) => !gone.includes(storedName(column)));
  const all = [...left.map((column) => changed.find(({ now }) => now === column)?.column ?? column), ...inserted];
  const names = stored.map(storedName);
  const going = dropped.filter((_, i) => names.includes(gone[i])); // others may have deleted some
  return { columns: { deleted: going, updated: changed.map(({ column }) => column), inserted }, all };
}

export const keysOf = (columns: readonly Row[]): string =>
  columns
    .filter(({ key }) => key)
    .map(({ name }) => name)
    .join(',');
