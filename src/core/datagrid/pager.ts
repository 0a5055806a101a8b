/*
 * Builds the list of pages under a grid and tells which page a press in it leads to. A refresh
 * works out the number of pages from the total, keeps it in the grid's options as `pageCount` and
 * hands the signs to the skin. A later press reads that count back, so until a refresh has set it
 * "last" leads to page 1.
 */
import { pageWindow } from '../../data/rowset';
import { text } from '../../data/texts';
import { showPages } from '../../kit/pages';
import type { PageSign } from '../../kit/skin';
import { family } from '../family';
import { gridsOf } from './grid';
import type { Grid } from './model';

/**
 * Each name in a profile's `pages`, other than "pages" itself, needs an entry here, or `pageSigns`
 * throws when it takes the pair apart.
 */
const SIGNS: Record<string, [sign: string, key: string]> = {
  reload: ['refresh', 'refresh'],
  first: ['«', 'first'],
  previous: ['‹', 'previous'],
  next: ['›', 'next'],
  last: ['»', 'last'],
};

/** The signs of a list of pages by their names; "pages" stands for the numbers, as far as `reach` on either side. */
export function pageSigns(names: readonly string[], page: number, count: number, reach?: number): PageSign[] {
  // An empty grid has page 1 of 0, so all four are off; "reload" is not listed and stays on.
  const isOff: Record<string, boolean> = { first: page === 1, previous: page === 1, next: page >= count, last: page >= count };
  return names.flatMap((name): PageSign[] => {
    if (name === 'pages')
      return pageWindow(page, count, reach).map((value) => ({ value, sign: `${value}`, state: value === page ? 'active' : '' }));
    const [sign, key] = SIGNS[name];
    return [{ value: name, sign, title: text(key).trim(), state: isOff[name] ? 'disabled' : '' }];
  });
}

export function refreshPagination(set: JQuery, total = 0): void {
  const { pager, pages } = family().skin.grid;
  for (const { element, options, profile } of gridsOf(set)) {
    const list = pager(element);
    list.toggle(!!options.pagination);
    if (!options.pagination) continue;
    const { page = 1 } = options;
    // 45 rows at 20 a page make 3 pages. Without a page size the total takes its place and gives
    // 1; the final 1 avoids dividing 0 by 0.
    const count = Math.ceil(total / (options.pageSize || total || 1));
    options.pageCount = count;
    showPages(list, pages(pageSigns(profile.pages, page, count)));
  }
}

/** The page that an item of the list leads to; nothing for one that is switched off. */
export function pageOf({ options }: Grid, entry: JQuery): number | undefined {
  const { page = 1, pageCount = 1 } = options;
  const value = entry.attr('value') ?? '';
  const named: Record<string, number> = { reload: page, first: 1, previous: page - 1, next: page + 1, last: pageCount };
  // Checking `disabled` first keeps "previous" on page 1 from answering 0. A number such as "7" is
  // parsed; text that is no number, or 0, leads to page 1.
  return entry.hasClass('disabled') ? undefined : (named[value] ?? (Number.parseInt(value, 10) || 1));
}
