// All cards of a page together: their start, their toolbars, and the layout that is kept for each user and page.
import $ from 'jquery';
import { text } from '../../data/texts';
import { clientInfo } from '../../data/user';
import { local } from '../../platform/storage';
import { bindDragging } from './drag';
import { allCards, isCollapsed, isHidden, neighbours, optionsFor } from './state';

interface Kept {
  id: string;
  index: number;
  hidden: boolean;
}

const pageKey = (): string => window.location.pathname.replace(/\//g, '_');

/** The name of the stored layout; undefined without a log-on. */
function layoutKey(): string | undefined {
  const client = clientInfo();
  return client && `cards_${client.user}${pageKey()}`;
}

function readLayout(): Kept[] | undefined {
  const stored = local.get(layoutKey() ?? '');
  if (!stored) return undefined;
  try {
    const layout: unknown = JSON.parse(stored);
    if (Array.isArray(layout)) return layout.filter((card) => Number.isFinite(card?.index));
    throw new TypeError('not a list');
  } catch (error) {
    console.error(`The stored layout of the cards cannot be read: ${error}`);
    return undefined;
  }
}

/** The order in which the page itself has them. */
function takePageOrder(cards: JQuery): void {
  for (const element of cards.get()) $(element).card('index', neighbours(element).index(element));
}

/** Cards that the layout doesn't know yet come after all others. */
function takeStoredOrder(cards: JQuery, layout: Kept[]): void {
  let next = Math.max(-1, ...layout.map(({ index }) => index));
  for (const element of cards.get()) {
    const kept = layout.find(({ id }) => id === element.id);
    $(element).card('index', kept?.index ?? ++next);
    if (kept) $(element).card('hidden', kept.hidden === true);
  }
}

const iconButton = (icon: string, label: string): JQuery =>
  $('<button type="button" class="btn btn-default"></button>')
    .attr({ title: label, 'aria-label': label })
    .append($('<i class="glyphicon" aria-hidden="true"></i>').addClass(`glyphicon-${icon}`));

const TOOLS: Record<string, (() => JQuery) | undefined> = {
  open: () =>
    iconButton('folder-open', text('open').trim())
      .addClass('card-open')
      .attr('aria-haspopup', 'true')
      .on('click', ({ currentTarget }) => $.toggleMenu(currentTarget, hiddenCards(), 'bottom')),
  reset: () => iconButton('refresh', text('reset').trim()).on('click', () => $.fn.card.reset()),
};

function buildToolbar(container: HTMLElement): void {
  const names = $.fn.card.defaults.toolbar.split(',').map((name) => name.trim());
  $(container).children('.card-toolbar').remove();
  const tools = names.map((name) => TOOLS[name]?.() ?? $());
  if (names[0]) $(container).prepend($('<div class="btn-group btn-group-sm card-toolbar" role="toolbar"></div>').append(tools));
}

const hiddenCards = () =>
  allCards()
    .get()
    .filter(isHidden)
    .map((element) => ({ text: optionsFor(element).title || element.id, run: () => $(element).card('show') }));

/** The button with the list of hidden cards is there while the list is not empty. */
export function refreshOpen(): void {
  $('.card-open').toggle(hiddenCards().length > 0);
}

export function save(): void {
  $.fn.card.refreshOpen();
  const key = layoutKey();
  if (!key) return;
  const layout = allCards()
    .get()
    .map((element): Kept => ({ id: element.id, index: $(element).card('index'), hidden: $(element).card('hidden') }));
  const stored = JSON.stringify(layout);
  local.set(key, stored);
  if (local.get(key) !== stored) console.error('The layout of the cards could not be stored.');
}

/** Back to the page's own order, with every card shown. */
export function reset(): void {
  const cards = allCards();
  takePageOrder(cards);
  cards.card('hidden', false);
  if (cards.get().some(isCollapsed)) {
    cards.card('show');
    return;
  }
  $.fn.card.save();
  cards.card('relocation');
}

/** The first card of the container that lies under a point of the page; a card's edge is outside. */
export function getCardByPosition(container: JQuery | Element, point: { left: number; top: number }): JQuery {
  const origin = $(container as HTMLElement).offset() ?? { left: 0, top: 0 };
  const [x, y] = [point.left - origin.left, point.top - origin.top];
  const covers = ({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement): boolean =>
    x > offsetLeft && x < offsetLeft + offsetWidth && y > offsetTop && y < offsetTop + offsetHeight;
  return neighbours($(container as HTMLElement).children())
    .filter((_, card) => covers(card))
    .first();
}

export function load(): void {
  const cards = allCards();
  if (!cards.length) return;
  const layout = readLayout();
  if (layout) takeStoredOrder(cards, layout);
  else takePageOrder(cards);
  const containers = cards.parent();
  containers.css('position', (_, position) => (position === 'static' ? 'relative' : position)); // cards stand inside it
  cards.card({});
  cards.card('relocation', 'load');
  for (const container of containers.get()) buildToolbar(container);
  $.fn.card.refreshOpen();
  if ($.fn.card.defaults.dragAction) bindDragging(containers);
}

/** Runs the step once an element's size has been at rest for that many milliseconds. */
export function resizeEnd(this: JQuery, step: () => void, delay: number): JQuery {
  let timer = 0;
  return this.on('resize', () => {
    window.clearTimeout(timer);
    timer = window.setTimeout(step, delay);
  });
}
