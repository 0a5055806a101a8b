// The row that a form has just added is marked and in view: in its place, or on top where that lies on another page.
import type { Row } from '../../data/records';
import { differences, givenOf } from '../../data/unanswered/alike';
import { kit } from '../control/kit';
import { pageAround } from '../control/surroundings';
import { recordId } from '../offline/entries';
import { newestRows, readRow } from '../server/currentRows';
import type { RowsAnswer } from '../server/requests';
import { drawnIn, recordOf } from './drawn';
import { optionsOfGrid, stateOf } from './model';

/** Where the server has numbered the row and not told how, it is known by what was entered. */
function matcher(added: Row, keys: string): (row: Row) => boolean {
  const fields = keys.split(',').filter(Boolean);
  const id = recordId(added, fields);
  const given = givenOf(added, keys);
  return (row) => (id ? recordId(row, fields) === id : !differences(given, row).length);
}

/** Reads the row when the answer lacks it. */
export async function findAdded(grid: HTMLElement, { rows = [], keys = '' }: RowsAnswer): Promise<Row | undefined> {
  const { added } = stateOf(grid);
  const { remoteName, tableName, parentObjectID, parentRow = {}, parentTableName = '' } = optionsOfGrid(grid);
  if (!added || rows.some(matcher(added, keys))) return undefined;
  const source = { remoteName, tableName };
  const above = parentObjectID ? { row: parentRow, tableName: parentTableName } : undefined;
  const found = await readRow(source, keys, added, above);
  return found ?? (await newestRows(source, above)).find(matcher(added, keys));
}

export function markAdded(grid: HTMLElement): void {
  const state = stateOf(grid);
  const { added } = state;
  state.added = undefined;
  const isIt = added && matcher(added, (optionsOfGrid(grid).keys ?? []).join());
  const drawn = isIt && drawnIn(grid).find((one) => isIt(recordOf(one) ?? {}));
  if (!drawn) return;
  drawn.classList.add('is-added');
  drawn.setAttribute('aria-current', 'true');
  if (pageAround(grid) === kit().activePage()) drawn.scrollIntoView({ block: 'nearest' });
}
