// After a read the row at which the user is stays the same one, wherever it stands now: what he does next is meant for it.
import type { DatasetResult, Row } from '../data/records';
import { NUMBER } from '../data/rowMarks';
import { originals } from '../data/rowset/ownChanges';
import { isSameValue } from '../data/unanswered/alike';
import { isEmpty } from '../data/values';
import { call } from '../kit/desktop/control';
import { forgetSent } from './sentRows';

/** Where a row stands among those that have been read: by the column that names it, where it has one, else by all that it holds. */
function placeOf(row: Row, former: number, rows: readonly Row[], name: string): number {
  const names = row[name] ? [name] : Object.keys(row).filter((name) => !isEmpty(row[name]));
  const find = (isSame: typeof isSameValue): number => {
    const isIt = (one: Row | undefined): boolean => !!one && names.every((name) => isSame(row[name], one[name]));
    return isIt(rows[former]) ? former : rows.map(isIt).lastIndexOf(true);
  };
  const place = find((own, read) => `${own}` === `${read}`);
  return place < 0 ? find(isSameValue) : place; // what was typed the server may write in a way of its own
}

/** The `loadFilter` of a grid whose rows are read again after a save: as a list, or page by page. Tables may give their rows numbers as names. */
export function sameRow(grid: JQuery, answer: unknown, name = NUMBER): DatasetResult {
  const { rows, total = rows.length } = Array.isArray(answer) ? { rows: answer as Row[] } : (answer as { rows: Row[]; total?: number });
  const row = call('datagrid', grid, 'getSelected');
  const isNew = !!row && call('datagrid', grid, 'getChanges', 'inserted').includes(row); // begun while the others were on their way
  const index = row && !isNew ? placeOf(row, call('datagrid', grid, 'getSelectedIndex'), rows, name) : -1;
  if (row && index >= 0) {
    forgetSent(row);
    originals.delete(row); // of a new one it tells what stood there before its last change
    for (const name of Object.keys(row)) if (!(name in rows[index])) delete row[name]; // its column has gone, or has another name
    rows[index] = Object.assign(row, rows[index]);
  }
  return { rows, total, keys: rows.some((one) => NUMBER in one) ? NUMBER : '' };
}
