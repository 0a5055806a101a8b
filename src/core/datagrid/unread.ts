// Rows that could not be read can be asked for again. A detail taken for empty would give wrong totals: until it has been read it takes no
// changes, and formulas that use its totals wait.
import $ from 'jquery';
import { text } from '../../data/texts';
import { family } from '../family';
import { noRowsLine } from '../noRows';
import { call, gridsOf } from './grid';
import type { Grid } from './model';

export const isUnread = ({ options, set }: Grid): boolean => !!options.parentTable && !!set.unread;

const noticeOf = ({ element }: Grid): JQuery => $(element).nextAll('.datagrid-unread');

/** A grid without rows says that there are none, as long as that is so: other pages may have some. */
export function tellRows({ element, set, options }: Grid): void {
  const { pagination, page = 1, pageCount = 0 } = options;
  const hasOthers = pagination && pageCount > 0 && Math.max(page, pageCount) > 1;
  const line = $(element).next('.no-rows');
  if (set.rows.length || hasOthers) line.remove();
  else if (!line.length) noRowsLine().insertAfter(element);
}

export const removeNotice = (grid: Grid): void => void noticeOf(grid).add($(grid.element).next('.no-rows')).remove();

/** Says in the table itself that its rows are missing, and offers to read them again. */
export function showNotice(grid: Grid): void {
  if (!grid.set.unread || noticeOf(grid).length) return;
  call(grid, 'refreshPagination', 0);
  const { textButton, notice: look } = family().skin.grid;
  const button = $(textButton('read-again', text('tryAgain').trim(), ''));
  button.on('click', () => call(grid, 'load', { page: grid.options.page }));
  const notice = $('<div class="datagrid-unread" role="status"></div>').addClass(look);
  notice.append($('<p></p>').text(text(isUnread(grid) ? 'unread' : 'notRead')), button).insertAfter(grid.element);
}

/** Whether rows can be added; where they can't since the others are missing, the user is led to the way out. */
export function takesRows(grid: Grid): boolean {
  const unread = isUnread(grid);
  if (unread) noticeOf(grid).find('.read-again').trigger('focus');
  return !unread;
}

/** The details whose totals a formula has asked for in vain: its field is not up to date. */
const missed = (details: JQuery): Grid[] => gridsOf(details).filter((grid) => grid.awaited && isUnread(grid));

/** Ends when totals that formulas wait for have arrived, or will not; nothing when none are on their way. */
export function pendingTotals(details: JQuery): Promise<void> | undefined {
  const grid = missed(details).find(({ readEnds }) => readEnds);
  const { readEnds } = grid ?? {};
  if (!grid || !readEnds) return undefined;
  return new Promise((done) => {
    grid.readEnds = () => {
      readEnds();
      done();
    };
  });
}

/** Whether the fields computed from the details' totals are up to date; if not, the user is led to the rows that are missing. */
export const hasTotals = (details: JQuery): boolean => missed(details).every(takesRows);
