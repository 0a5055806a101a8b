// Lists: entries with a second link at their end, and a field that filters them.
import $ from 'jquery';
import { words } from './words';

/** The field that a page names for it, else the one that stands before the list. */
function filterOf(list: HTMLElement): HTMLInputElement | null {
  const { filter, input } = list.dataset;
  if (filter !== 'true') return null;
  if (input) return document.querySelector(input);
  const before = list.previousElementSibling;
  if (before?.matches('.ui-input-search')) return before.querySelector('input');
  const field = $('<div class="ui-input-search"><input type="search" class="ui-input-text" data-role="none"></div>').insertBefore(list);
  return field.find('input').attr('placeholder', list.dataset.filterPlaceholder ?? '')[0] as HTMLInputElement;
}

const isDivider = (item: Element): boolean => item.matches('[data-role="list-divider"]');

/** A title goes with the last of its entries. */
function filterItems(list: HTMLElement, sought: string): void {
  let title: Element | undefined;
  for (const item of list.children) {
    const isFound = !!item.textContent?.toLowerCase().includes(sought);
    if (isDivider(item)) title = item;
    else if (isFound) title?.classList.remove('ui-filtered');
    item.classList.toggle('ui-filtered', !!sought && (isDivider(item) || !isFound));
  }
  const note = $(list).next('.grid-note')[0] ?? $('<p class="grid-note" role="status"></p>').insertAfter(list)[0];
  note.textContent = list.querySelector('li:not(.ui-filtered)') || !sought ? '' : words.noRows;
}

export function showItems(list: HTMLElement): void {
  for (const second of list.querySelectorAll<HTMLElement>('li > a + a')) {
    second.classList.add('ui-li-split');
    second.dataset.icon ??= list.dataset.splitIcon ?? 'carat-r';
  }
  const filter = filterOf(list);
  if (filter) filterItems(list, filter.value.trim().toLowerCase());
}

$(document).on('input.widgets', 'input', ({ currentTarget }) => {
  const lists = $('.ui-listview[data-filter="true"]').get();
  for (const list of lists) if (filterOf(list) === currentTarget) showItems(list);
});
