// The pages of a list: where the user is, and how to get to another one.
import $ from 'jquery';
import { text } from '../../data/texts';
import { contextOf, guard } from '../control/registry';
import { defineControl, optionsOf, start } from './control';

export interface PagerOptions {
  /** How many rows there are in all. */
  total?: number;
  /** The page that is shown, counted from 1. */
  page?: number;
  /** How many rows a page has. */
  pageSize?: number;
  /** The page sizes that the user can choose from, as a list. */
  pageList?: number[];
  /** `false` leaves out which rows are shown. */
  showRange?: boolean;
  /** The user wants to see a page; with `isRefresh` the present one, as it is stored now. */
  onSelectPage?(this: HTMLElement, page: number, pageSize: number, isRefresh: boolean): void;
}

export const pageCount = ({ total = 0, pageSize = 0 }: PagerOptions): number => Math.max(1, Math.ceil(total / (pageSize || total || 1)));

const STEPS: [name: string, sign: string, to: (page: number, last: number) => number][] = [
  ['first', 'icon-first', () => 1],
  ['previous', 'icon-left', (page) => page - 1],
  ['next', 'icon-right', (page) => page + 1],
  ['last', 'icon-last', (_page, last) => last],
  ['refresh', 'icon-reload', (page) => page],
];

const shown = (options: PagerOptions): { page: number; last: number } => {
  const last = pageCount(options);
  return { page: Math.max(1, Math.min(options.page ?? 1, last)), last };
};

function choose(pager: HTMLElement, options: PagerOptions, page: number, pageSize = options.pageSize ?? 0, isRefresh = false): void {
  guard('pager', pager, () => options.onSelectPage?.call(contextOf(pager), page, pageSize, isRefresh), undefined);
}

/** Built once: whoever presses a button again and again keeps it under the pointer and under the keyboard. */
function build(pager: HTMLElement, options: PagerOptions): void {
  const button = ([name, sign, to]: (typeof STEPS)[number]): JQuery =>
    $('<button type="button" class="tool"><span aria-hidden="true"></span></button>')
      .attr({ 'data-step': name, title: text(name).trim(), 'aria-label': text(name).trim() })
      .on('click', ({ currentTarget }) => {
        const { page, last } = shown(options);
        if (currentTarget.getAttribute('aria-disabled') !== 'true') choose(pager, options, to(page, last), undefined, name === 'refresh');
      })
      .children()
      .addClass(sign)
      .end();
  const [first, previous, ...others] = STEPS.map(button);
  const entry = $('<input class="field pager-page" inputmode="numeric">').attr('aria-label', text('page').trim());
  entry.on('change', () => {
    const wanted = Number.parseInt(`${entry.val()}`, 10);
    const { page, last } = shown(options);
    entry.val(page); // until the page is there
    if (wanted) choose(pager, options, Math.max(1, Math.min(wanted, last)));
  });
  const sizes = $('<select class="field pager-size"></select>').attr('aria-label', text('pageRows'));
  sizes.on('change', () => {
    const wanted = Number(sizes.val());
    sizes.val(`${options.pageSize}`); // the same: others may be in the way
    choose(pager, options, 1, wanted);
  });
  $(pager)
    .addClass('pager')
    .attr({ role: 'navigation', 'aria-label': text('page').trim() })
    .append(first, previous, entry, '<span class="pager-count"></span>', ...others, sizes, '<span class="pager-range"></span>');
}

function show(pager: HTMLElement, options: PagerOptions, standing: boolean): void {
  if (!standing) build(pager, options);
  const { total = 0, pageSize = total, pageList = [], showRange } = options;
  const { page, last } = shown(options);
  const part = (name: string): JQuery => $(pager).children(`.pager-${name}`);
  part('page').val(page);
  part('count').text(`/ ${last}`);
  for (const [name, , to] of STEPS) {
    const isOff = name !== 'refresh' && (to(page, last) === page || to(page, last) < 1 || to(page, last) > last);
    $(pager).children(`[data-step=${name}]`).attr('aria-disabled', `${isOff}`);
  }
  const sizes = pageList.includes(pageSize) ? pageList : [...pageList, pageSize].sort((a, b) => a - b);
  part('size')
    .prop('hidden', pageList.length < 2)
    .html(sizes.map((size) => `<option>${Number(size)}</option>`).join(''))
    .val(`${pageSize}`);
  const to = Math.min(page * pageSize, total);
  part('range').text(showRange === false ? '' : `${total ? (page - 1) * pageSize + 1 : 0}–${to} / ${total}`);
}

const methods = {
  options: (set: JQuery): PagerOptions => optionsOf<PagerOptions>(set, 'pager') ?? {},
  /** Goes to a page, as a press does. */
  select(set: JQuery, page = 1): void {
    for (const pager of set.get()) choose(pager, methods.options($(pager)), page);
  },
  /** Shows other numbers: `{total:200,page:1}`. */
  refresh: (set: JQuery, options: PagerOptions): void => start('pager', set, options),
};

defineControl<PagerOptions>('pager', { show, methods });

declare module './control' {
  interface Controls {
    pager: typeof methods;
  }
}
