// Where a saved row goes: into the very record of the grid that its form was opened from, and along with the changes of its details.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { masterOf, type Opening } from '../control/owners';
import { call, optionsOf } from '../control/registry';
import { pageAround } from '../control/surroundings';
import { stateOf } from '../grid/model';

const kindOf = (grid: Element): 'datalist' | 'datagrid' => (grid.classList.contains('tarn-datalist') ? 'datalist' : 'datagrid');

/** The record's position now: rows may have been deleted or read again meanwhile. */
function positionOf(grid: HTMLElement, record: Row, keys: readonly string[]): number | undefined {
  const rows: Row[] = [];
  for (let at = 0; ; at++) {
    const row = call('datagrid', grid, 'getRow', at);
    if (!row) break;
    rows.push(row);
  }
  const isSame = (row: Row): boolean => keys.length > 0 && keys.every((key) => `${row[key]}` === `${record[key]}`);
  const at = rows.includes(record) ? rows.indexOf(record) : rows.findIndex(isSame);
  return at < 0 ? undefined : at;
}

/** Where a page script has opened the form, its grids are told the position that the script gave. */
export function showChanged(
  grids: readonly HTMLElement[],
  { record }: Partial<Opening>,
  keys: readonly string[],
  row: Row,
  index?: number,
): void {
  for (const grid of grids) {
    const at = record ? positionOf(grid, record, keys) : index;
    if (at !== undefined) call(kindOf(grid), grid, 'updateRow', { index: at, row });
  }
}

export const readAgain = (grids: readonly HTMLElement[]): void => {
  for (const grid of grids) call('datagrid', grid, 'load');
};

/** From their first page on. */
export function showNew(grids: readonly HTMLElement[], row: Row): void {
  for (const grid of grids) {
    stateOf(grid).added = row;
    call('datagrid', grid, 'reload');
  }
}

/** A page for new workflow items lists what has been saved there, to be corrected and sent. */
export function showStarted(grids: readonly HTMLElement[], row: Row): void {
  for (const grid of grids) {
    const state = stateOf(grid);
    state.started = [...(state.started ?? []), row];
  }
  showNew(grids, row);
}

/** The details on the form's page send their master's row along: from now on the saved one. */
export function tellDetails(form: HTMLElement, master: HTMLElement | undefined, row: Row): void {
  for (const detail of $(pageAround(form) ?? [])
    .find('.tarn-datagrid')
    .get()) {
    const options = optionsOf<{ parentObjectID?: string | null; parentRow?: Row }>($(detail));
    const isOwn = (masterOf(detail) ?? master) === master;
    if (options.parentObjectID && isOwn) options.parentRow = Object.assign(options.parentRow ?? {}, row);
  }
}
