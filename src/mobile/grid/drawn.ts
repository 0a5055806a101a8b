// The rows that stand on the page, each on the element that shows it.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { noteMissed } from '../../data/rowset/missed';
import { recordId } from '../offline/entries';
import { isOnlyHere } from '../offline/keeping';
import { drawRows, isList, optionsOfGrid, stateOf } from './model';
import { dress, keepFocus } from './tools';

const RECORD = 'rowData';

/** In their order: a table's rows, or a list's entries. */
export function drawnIn(grid?: HTMLElement): HTMLElement[] {
  if (!grid) return [];
  return (isList(grid) ? $(stateOf(grid).list ?? []).children('li') : $(grid).children('tbody').children('tr')).get();
}

export const recordOf = (drawn: Element): Row | undefined => $.data(drawn, RECORD) as Row | undefined;

export function setRecord(drawn: HTMLElement, record: Row, index: number): void {
  $.data(drawn, RECORD, record);
  drawn.setAttribute('index', `${index}`);
}

export const getData = (set: JQuery): Row[] =>
  drawnIn(set[0])
    .map(recordOf)
    .filter((record): record is Row => !!record);

/** The same for page scripts. */
export function dataFor(set: JQuery): Row[] {
  for (const grid of set.get()) noteMissed(grid);
  return getData(set);
}

const indexOf = (drawn: Element): number => Number(drawn.getAttribute('index'));

/** Nothing when no row has the position. */
export function getRow(set: JQuery, index: number | string): Row | undefined {
  if (!set.length) return {};
  const found = drawnIn(set[0]).find((drawn) => indexOf(drawn) === Number(index));
  return found && recordOf(found);
}

/** The position of what was pressed, as it is now: rows before it may have gone. */
export const indexAround = (pressed: Element): number => indexOf($(pressed).closest('[index]')[0]);

/** Tells a record again, also when its rows have been read anew since. */
export function sameRecord(grid: HTMLElement, record: Row): (row?: Row) => boolean {
  const { keys = [] } = optionsOfGrid(grid);
  const id = isOnlyHere(record) ? undefined : recordId(record, keys);
  return (row) => row === record || (!!row && !!id && !isOnlyHere(row) && recordId(row, keys) === id);
}

/** The others move up, and the keyboard goes on with the row that comes next. */
export function removeRecord(grid: HTMLElement, record: Row): void {
  const giveFocus = keepFocus(drawnIn(grid));
  const isIt = sameRecord(grid, record);
  for (const drawn of drawnIn(grid)) if (isIt(recordOf(drawn))) $(drawn).remove();
  drawnIn(grid).forEach((drawn, index) => {
    drawn.setAttribute('index', `${index}`);
  });
  giveFocus(drawnIn(grid));
  dress(grid, drawnIn(grid).length);
}

/** The given members go into the record itself, which forms and details know. */
export function updateRow(set: JQuery, { index, row }: { index?: number; row?: Row } = {}): void {
  const record = index === undefined || !set.length ? undefined : getRow(set, index);
  if (!record) return;
  Object.assign(record, row);
  drawRows(set[0], getData(set));
}

/** Takes the rows away with the bars: those of one master are never shown for another. */
export function empty(grid: HTMLElement): void {
  const state = stateOf(grid);
  state.reads.forget();
  state.isUnread = true;
  $(grid).children('tbody').empty();
  $([...state.bars, ...(state.list ? [state.list] : [])]).remove();
  state.bars = [];
  dress(grid);
}
