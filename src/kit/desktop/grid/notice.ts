// What stands in the place of rows.
import $ from 'jquery';
import { text } from '../../../data/texts';
import type { Grid } from './grid';

/** Says in the place of rows that there are none, or that they could not be read, which lasts until they are. Other pages may have some. */
export function showNotice(grid: Grid, again?: () => void): void {
  const { box, view, set, options } = grid;
  const isEmpty = !set.rows.length;
  box.classList.toggle('is-empty', isEmpty);
  const former = $(box).children('.datagrid-notice');
  if (!again && set.unread && former.has('button').length) return;
  former.remove();
  const isAsked = set.unread === false;
  if (!again && (!isEmpty || !isAsked || Number(options.pageCount) > 1)) return;
  const notice = $('<div class="datagrid-notice" role="status"></div>').append($('<span></span>').text(text(again ? 'notRead' : 'noRows')));
  if (again) $('<button type="button" class="button"></button>').text(text('tryAgain').trim()).on('click', again).appendTo(notice);
  notice.insertAfter(view);
}
