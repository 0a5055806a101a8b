// The selected row and the ticked ones, as they are on screen.
import $ from 'jquery';
import { keyFields, type Row } from '../../data/records';
import { noteMissed } from '../../data/rowset/missed';
import { family } from '../family';
import { gridOf, gridsOf, rowAt } from './grid';
import type { Grid } from './model';
import { isUnread } from './unread';

const bodyRows = (grid: Grid): HTMLTableRowElement[] => [...(grid.element.tBodies[0]?.rows ?? [])];

export const getRows = (set: JQuery): Row[] =>
  gridsOf(set).flatMap((grid) => {
    if (isUnread(grid)) noteMissed(grid);
    return grid.set.rows;
  });

export function getSelectedIndex(set: JQuery): number {
  const grid = gridOf(set);
  return grid ? bodyRows(grid).findIndex((row) => row.classList.contains('selected')) : -1;
}

/** Makes a row the only selected one. */
export function select(grid: Grid, row: Element): void {
  const words = family().skin.grid.selected;
  $(grid.element).find('.selected').removeClass(words).removeAttr('aria-current');
  $(row as HTMLElement)
    .addClass(words)
    .attr('aria-current', 'true');
}

export function selectAt(grid: Grid, index: number): void {
  const row = rowAt(grid, index);
  if (row) select(grid, row);
}

/** Marks the row that was added last, wherever it stands now, and brings it into view. The page doesn't hear of it: nobody has chosen the row. */
export function showAdded(grid: Grid): void {
  const { added, set, options } = grid;
  if (!added) return;
  const keys = keyFields(options.keys);
  const isAdded = (row: Row): boolean => row === added || (keys.length > 0 && keys.every((key) => `${row[key]}` === `${added[key]}`));
  const row = rowAt(grid, set.rows.findIndex(isAdded));
  if (!row) return;
  select(grid, row);
  row.scrollIntoView({ block: 'nearest' });
}

/** One row at a time can be reached by the tab key; the arrow keys lead on from there. */
export function reachRow(grid: Grid, index: number): HTMLTableRowElement | undefined {
  const row = rowAt(grid, index);
  if (!row) return undefined;
  $(grid.element.tBodies[0]).children('[tabindex]').attr('tabindex', -1);
  row.tabIndex = 0;
  return row;
}

export const focusRow = (grid: Grid, index: number): void => reachRow(grid, index)?.focus();

const boxes = (grid: Grid): HTMLInputElement[] => {
  grid.pending?.upTo(Number.POSITIVE_INFINITY);
  return bodyRows(grid).flatMap((row) => {
    const box = row.querySelector<HTMLInputElement>('.datagrid-checkbox input');
    return box ? [box] : [];
  });
};

const tickAll = (set: JQuery, ticked: boolean): void => {
  for (const grid of gridsOf(set)) for (const box of boxes(grid)) box.checked = ticked;
};

export const checkAll = (set: JQuery): void => tickAll(set, true);
export const uncheckAll = (set: JQuery): void => tickAll(set, false);

export const getChecked = (set: JQuery): Row[] =>
  gridsOf(set).flatMap((grid) => {
    const ticked = boxes(grid).map((box) => box.checked);
    return grid.set.rows.filter((_row, index) => ticked[index]);
  });
