// Cards: the panels of a dashboard in columns of equal width, which the user moves, hides and opens.
import $ from 'jquery';
import { type Control, createObj } from '../../kit/control/registry';
import { allowedFor } from '../../platform/address';
import { openPage } from '../../platform/fileWindow';
import { callWindow, memberOf } from '../../platform/windows';
import { getCardByPosition, load, refreshOpen, reset, resizeEnd, save } from './board';
import { buildHeader } from './header';
import { afterwards, duration, grow, shrink, travel } from './motion';
import { moveToEnd, placeAfter } from './placement';
import {
  asCard,
  type CardDefaults,
  type CardOptions,
  indexOf,
  isCollapsed,
  isHidden,
  neighbours,
  optionsFor,
  reorder,
  sortByIndex,
} from './state';

const defaults: CardDefaults = { width: 320, margin: 15, toolbar: 'open', animateSpeed: 400, dragAction: 'auto' };
const BAND = 25;
const TOP = 1000;

const move =
  (end: 'top' | 'bottom') =>
  (set: JQuery): void => {
    for (const element of set.get()) {
      const all = neighbours(element);
      if (!reorder(all, (order, of) => moveToEnd(order, of(element), end))) continue;
      $.fn.card.save();
      all.card('relocation');
    }
  };

/** A given record makes any element a card; one that the markup makes has the class already. */
function start(element: HTMLElement, given: CardOptions): void {
  element.classList.add('tarn-card');
  const { width } = $.fn.card.defaults;
  const options: CardOptions = { ...($.parseOptions(element) as CardOptions), width, ...given };
  options.height ??= element.offsetHeight;
  $(element).data('card', { options }).addClass('card-hidden').css(size(options)).card('createLayout');
}

const size = ({ width = 0, height = 0 }: CardOptions) => ({ width, height });

/** All cards have the page's present width. */
function fitWidth(element: HTMLElement): void {
  const { width } = $.fn.card.defaults;
  const options = optionsFor(element);
  if (options.width === width) return;
  options.width = width;
  $(element).css(size(options)).card('createLayout');
}

/** Every container is as high as its cards reach. */
function fitContainers(cards: JQuery): void {
  const { margin } = $.fn.card.defaults;
  for (const container of cards.parent().get()) {
    const shown = neighbours($(container).children())
      .get()
      .filter((element) => !isHidden(element));
    const bottoms = shown.map(asCard).map(({ top, height }) => top + height);
    $(container).css('min-height', Math.max(0, ...bottoms) + margin);
  }
}

function place(element: HTMLElement): void {
  const { width, margin, toolbar } = $.fn.card.defaults;
  const own = indexOf(element);
  const before = neighbours(element)
    .get()
    .filter((other) => !isHidden(other) && indexOf(other) < own);
  const space = $(element).parent().width() ?? 0;
  Object.assign(optionsFor(element), placeAfter(before.map(asCard), { space, width, margin, band: toolbar ? BAND : 0 }));
}

function relocate(set: JQuery, next?: (() => void) | string): void {
  for (const element of set.get()) fitWidth(element);
  for (const element of sortByIndex(set)) place(element);
  fitContainers(set);
  if (typeof next === 'string') set.card(next as 'load');
  else set.card('animate', next);
}

function growAll(cards: HTMLElement[], done?: (element: HTMLElement) => void): void {
  for (const element of cards) if (!isHidden(element)) grow(element, asCard(element));
  afterwards(() => done && cards.forEach(done));
}

const SCHEME = /^(https?|ftp):\/\//;

function open(element: HTMLElement): void {
  const { onOpen, url, title } = optionsFor(element);
  if (onOpen && onOpen.call($(element)) !== true) return;
  if (!url) return;
  const address = SCHEME.test(url) ? url : `../bootstrap/${url}`;
  const tab = `cards_${element.id}${window.location.pathname.replace(/\//g, '_')}`;
  if (typeof memberOf('top', 'addTab') === 'function') callWindow('top', 'addTab', tab, title ?? '', address);
  else if (allowedFor(address)) openPage(address);
  else window.open(address); // phones show a foreign page in their browser
}

function getOrSetIndex(set: JQuery): number;
function getOrSetIndex(set: JQuery, value: number | '+=1' | '-=1'): void;
function getOrSetIndex(set: JQuery, value?: number | '+=1' | '-=1'): number | undefined {
  if (value === undefined) return indexOf(set[0]);
  for (const element of set.get()) {
    const index = typeof value === 'number' ? value : indexOf(element) + Number(value.replace('=', ''));
    $(element)
      .attr('card-index', index)
      .css('z-index', TOP - index);
  }
}

function getOrSetHidden(set: JQuery): boolean;
function getOrSetHidden(set: JQuery, hidden: boolean): void;
function getOrSetHidden(set: JQuery, hidden?: boolean): boolean | undefined {
  if (hidden === undefined) return set.attr('card-hidden') === 'true';
  set.attr('card-hidden', `${hidden}`);
}

const methods = {
  options: (set: JQuery): CardOptions => (set.length ? optionsFor(set[0]) : {}),
  init(set: JQuery, given: CardOptions = {}): void {
    for (const element of set.get()) start(element, given);
  },
  createLayout(set: JQuery): void {
    for (const element of set.get()) buildHeader(element, optionsFor(element));
  },
  index: getOrSetIndex,
  hidden: getOrSetHidden,
  bottom: (set: JQuery): number => asCard(set[0]).top + asCard(set[0]).height,
  left: (set: JQuery): number => asCard(set[0]).left,
  prevCards: (set: JQuery): JQuery => neighbours(set.first()).filter((_, other) => indexOf(other) < indexOf(set[0])),
  nextCards: (set: JQuery): JQuery => neighbours(set.first()).filter((_, other) => indexOf(other) > indexOf(set[0])),
  /** Gives every card its place; then runs the named operation, or moves the cards there. */
  relocation: relocate,
  /** The visible cards grow one after another, and show their pages when they stand. */
  load(set: JQuery): void {
    const cards = sortByIndex(set);
    for (const element of cards.filter(isHidden)) $(element).card('loadUrl');
    for (const [i, element] of cards.filter((card) => !isHidden(card)).entries()) {
      window.setTimeout(() => growAll([element], () => $(element).card('loadUrl')), (i * duration()) / 2);
    }
  },
  loadUrl(set: JQuery): void {
    for (const element of set.get()) {
      const { url, title = '' } = optionsFor(element);
      if (url)
        $('<iframe>')
          .attr({ title, allow: allowedFor(url), src: url })
          .appendTo($(element).children('.card-body'));
    }
  },
  open(set: JQuery): void {
    for (const element of set.get()) open(element);
  },
  hide(set: JQuery): void {
    const shown = set.filter((_, element) => !isCollapsed(element));
    if (!shown.length) return;
    shown.card('hidden', true);
    $.fn.card.save();
    for (const element of shown.get()) shrink(element);
    afterwards(() => neighbours(shown).card('relocation'));
  },
  show(set: JQuery): void {
    const collapsed = set.filter((_, element) => isCollapsed(element));
    if (!collapsed.length) return;
    collapsed.card('hidden', false);
    $.fn.card.save();
    neighbours(collapsed).card('relocation', () => growAll(collapsed.get()));
  },
  moveTop: move('top'),
  moveBottom: move('bottom'),
  animate(set: JQuery, done?: () => void): void {
    const moving = set
      .get()
      .filter((element) => !isCollapsed(element))
      .map((element) => travel(element, asCard(element)));
    if (moving.includes(true)) afterwards(() => done?.());
    else done?.();
  },
};

const functions = { load, getCardByPosition, reset, refreshOpen, save };

$.fn.card = createObj('card', { methods, defaults, ...functions });
Object.assign($.fn, {
  resizeEnd,
  sortByIndex(this: JQuery) {
    return sortByIndex(this);
  },
});
type CardMethods = typeof methods;
type CardFunctions = typeof functions;

declare global {
  interface CardOps extends CardMethods {}
  interface CardControl extends Control<CardOps, CardOptions, CardDefaults>, CardFunctions {
    (operation: 'index'): number;
    (operation: 'hidden'): boolean;
  }
  interface JQuery {
    card: CardControl;
    sortByIndex(): HTMLElement[];
    resizeEnd(step: () => void, delay: number): JQuery;
  }
}
