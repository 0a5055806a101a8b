// The list of pages under a grid.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import { pageWindow } from '../../data/rowset';
import { text } from '../../data/texts';
import { showPages } from '../../kit/bootstrap/pages';
import { type Grid, gridsOf } from './grid';

const SIGNS: Record<string, [sign: string, key: string]> = {
  reload: ['<i class="glyphicon glyphicon-refresh" aria-hidden="true"></i>', 'refresh'],
  first: ['«', 'first'],
  previous: ['‹', 'previous'],
  next: ['›', 'next'],
  last: ['»', 'last'],
};

function item(value: string | number, state: string, sign: string, title = ''): string {
  const label = title && ` title="${escapeText(title)}" aria-label="${escapeText(title)}"`;
  const told = state === 'active' ? ' aria-current="page"' : state === 'disabled' ? ' aria-disabled="true" tabindex="-1"' : '';
  return `<li value="${value}"${state && ` class="${state}"`}><a href="#"${label}${told}>${sign}</a></li>`;
}

export function refreshPagination(set: JQuery, total = 0): void {
  for (const { element, options, profile } of gridsOf(set)) {
    const list = profile.pager.of(element);
    list.toggle(!!options.pagination);
    if (!options.pagination) continue;
    const { page = 1 } = options;
    const count = Math.ceil(total / (options.pageSize || total || 1));
    options.pageCount = count;
    const isOff: Record<string, boolean> = { first: page === 1, previous: page === 1, next: page >= count, last: page >= count };
    const markup = profile.pager.items.map((name) => {
      if (name === 'pages') return pageWindow(page, count).map((number) => item(number, number === page ? 'active' : '', `${number}`));
      const [sign, key] = SIGNS[name];
      return item(name, isOff[name] ? 'disabled' : '', sign, text(key).trim());
    });
    showPages(list, markup.flat().join(''));
  }
}

/** The page that an item of the list leads to; nothing for one that is switched off. */
export function pageOf({ options }: Grid, entry: JQuery): number | undefined {
  const { page = 1, pageCount = 1 } = options;
  const value = entry.attr('value') ?? '';
  const named: Record<string, number> = { first: 1, previous: page - 1, next: page + 1, last: pageCount };
  return entry.hasClass('disabled') ? undefined : (named[value] ?? (Number.parseInt(value, 10) || 1));
}

/** The list in the first block after the one that holds the table. */
export const listAfter = (table: HTMLElement): JQuery => $(table).parent().nextAll('div').first().find('ul.pagination');
