// Reading rows and showing them. Every read goes one road, whatever asks for it, and only the newest answer is shown.
import $ from 'jquery';
import type { DatasetResult, Row } from '../../../data/records';
import { text } from '../../../data/texts';
import { type FailedRequest, send } from '../../../platform/requests';
import { contextOf } from '../../control/registry';
import { forgetLookups } from '../../lookedUp';
import { optionsOf, start } from '../control';
import { cover } from '../mask';
import type { PagerOptions } from '../pager';
import { pause } from '../progress';
import { inRow, makeCurrent } from './current';
import { entered, leaveEdit, leaveEdits } from './editing';
import { focusCell, keepSpot, showRow, spotOf } from './focus';
import { type Grid, handle, linesOf, tell } from './grid';
import { showOrder } from './head';
import { showNotice } from './notice';
import { drawFooter, drawRows, drawSigns } from './rows';
import { select, showAll } from './selection';
import type { Answer } from './types';

/** What a list's own address is asked for. */
function fieldsOf({ options }: Grid): Record<string, unknown> {
  const { queryParams, pagination, page, pageSize, sort, order } = options;
  return { ...queryParams, ...(pagination && { page, rows: pageSize }), ...(sort && { sort, order }) };
}

const asResult = (answer: Answer): DatasetResult => {
  const { rows = [], total = rows.length, ...others } = Array.isArray(answer) ? { rows: answer } : answer;
  return { rows, total, ...others };
};

const pagerOf = ({ box }: Grid): JQuery => $(box).children('.datagrid-pager');

/** Shows the pages of so many rows. */
export function showPager(grid: Grid, total: number): void {
  const { pagination, page = 1, pageSize = 0, pageList } = grid.options;
  grid.options.pageCount = pagination ? Math.max(1, Math.ceil(total / (pageSize || total || 1))) : 1;
  const pager = pagerOf(grid).prop('hidden', !pagination);
  if (pagination) start('pager', pager, { total, page, pageSize, pageList });
}

/** The same when so many rows have come to those that were counted, or gone. */
export const countOn = (grid: Grid, more: number): void =>
  showPager(grid, (optionsOf<PagerOptions>(pagerOf(grid), 'pager')?.total ?? 0) + more);

/** Rows in edit keep their lines, and what has been typed into them. */
function keepEdits(grid: Grid, draw: () => void): void {
  const { set } = grid;
  const { activeElement } = document;
  draw();
  for (const edit of grid.edits) {
    const { row, lines } = edit;
    const index = set.rows.indexOf(row);
    if (index < 0) inRow(grid, edit, () => leaveEdit(grid));
    linesOf(grid, index).forEach((line, i) => void line.replaceWith(lines[i]));
    if (lines.some((line) => line.contains(activeElement))) (activeElement as HTMLElement).focus();
  }
  makeCurrent(grid, grid.edit);
}

/** Draws what the row set holds now. What was selected or ticked stays so while it is there. */
export function redraw(grid: Grid, isRead = false): void {
  const { set } = grid;
  const stillThere = (rows: Set<Row>): Row[] => [...rows].map((row) => set.rows[set.indexOf(row)]).filter(Boolean);
  const selected = stillThere(grid.selected);
  grid.selected = new Set();
  grid.ticked = new Set(stillThere(grid.ticked));
  keepEdits(grid, () => keepSpot(grid, () => drawRows(grid), isRead));
  select(grid, selected);
  showAll(grid);
  drawSigns(grid);
  showNotice(grid);
}

/** Rows are back that had left the list: unless its user is at work in another one, they are what he means again. */
export function showReturned(grid: Grid, rows: readonly Row[]): void {
  redraw(grid);
  const [row] = rows;
  if (!row || grid.edits.length) return;
  const index = grid.set.rows.indexOf(row);
  const spot = spotOf(grid);
  if (spot) focusCell(grid, { ...spot, index });
  else showRow(grid, index);
  tell(grid, 'returned', row);
}

/** Shows an answer as the rows. New ones that were `begun` while it was on its way stand below them. */
export function loadData(grid: Grid, given: Answer, begun: Row[] = []): void {
  const { set, options } = grid;
  const answer = asResult(given);
  leaveEdits(grid, ({ row }) => !begun.includes(row));
  forgetLookups();
  set.show(answer);
  set.unlock();
  const { changes, insertedRows: inserted, updatedRows: updated, deletedRows: deleted } = options;
  set.dropChanges();
  const kept = inserted?.filter((row) => !begun.includes(row));
  if (changes) set.layOver({ ...changes, inserted: kept, updated, deleted }); // some may have been saved by now
  options.changes = undefined;
  for (const row of begun) set.append(row);
  for (const { row, isNew } of grid.edits) if (isNew) set.faulty.add(row);
  showPager(grid, answer.total); // an empty page is not the only one
  redraw(grid, true);
  showOrder(grid);
  drawFooter(grid, answer.footer ?? []);
  tell(grid, 'loaded', answer);
  handle(grid, 'onLoad', answer);
}

const uncovers = new WeakMap<Grid, () => void>();
/** What waits until rows are there. */
const waiting = new WeakMap<Grid, Set<() => void>>();

/** Runs `then` once no rows are on their way that would take the place of these. */
export function whenRead(grid: Grid, then: () => void): void {
  if (!grid.set.reading) {
    then();
    return;
  }
  const release = pause(text('loading').trim());
  const steps = waiting.get(grid) ?? new Set();
  waiting.set(
    grid,
    steps.add(() => release(() => whenRead(grid, then))),
  );
}

function endReading(grid: Grid): void {
  uncovers.get(grid)?.();
  uncovers.delete(grid);
  // A read that was given up for another one is followed by that first.
  queueMicrotask(() => {
    const steps = waiting.get(grid) ?? new Set();
    waiting.delete(grid);
    for (const step of steps) step();
  });
}

/** Reads a page; without one the page that is shown. A grid without a source has nothing to read. */
export function load(grid: Grid, page = grid.options.page ?? 1): void {
  const { set, options } = grid;
  const { source, url, loadFilter } = options;
  if ((source ? !options.remoteName : !url) || tell(grid, 'defers')) return;
  const formerPage = options.page;
  options.page = page;
  const { whereStr, whereItems } = options;
  const params = source ? set.params() : fieldsOf(grid);
  if (handle(grid, 'onBeforeLoad', params) === false) {
    Object.assign(options, { page: formerPage }, set.found);
    return;
  }
  tell(grid, 'asks', params);
  if (!uncovers.has(grid)) uncovers.set(grid, cover(grid.box, options.loadingMessage));
  const former = set.unread === false ? [...(options.insertedRows ?? [])] : []; // there may have been a try before
  const steps = {
    success(answer: Answer): void {
      const begun = (options.insertedRows ?? []).filter((row) => entered.has(row) && !former.includes(row));
      loadData(grid, loadFilter ? loadFilter.call(contextOf(grid.element), answer) : answer, begun);
      const { pageCount = 1 } = options;
      if (!set.rows.length && page > pageCount) load(grid, pageCount); // the last page has lost its last rows
    },
    failure(request: FailedRequest): void {
      Object.assign(options, set.found);
      if (set.unread !== false) redraw(grid); // what is shown belongs to a former source
      showNotice(grid, () => {
        Object.assign(options, { whereStr, whereItems });
        load(grid, page);
      });
      tell(grid, 'failed', request);
      handle(grid, 'onLoadError', request);
    },
    completion: () => endReading(grid),
  };
  if (source) set.read(params, steps);
  else {
    set.unread ??= true;
    set.ask<Answer>(steps, (success, failure, completion) => send(`${url}`, params, { json: true, success, failure, completion }));
  }
}
