// The items of a list, and the row that each shows.
import $ from 'jquery';
import type { Row } from '../../data/records';

export const itemsOf = (list: HTMLElement): JQuery => $(list).children('.list-item');
export const rowOf = (item: HTMLElement | undefined): Row | undefined => (item ? ($(item).data('row') as Row) : undefined);
export const rowsOf = (list: HTMLElement): Row[] =>
  itemsOf(list)
    .get()
    .map((item) => rowOf(item) as Row);

export function select(list: HTMLElement, item: HTMLElement): void {
  itemsOf(list).removeClass('selected');
  $(item).addClass('selected');
}
