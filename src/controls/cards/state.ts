// What a card keeps on its element: its place in the order, whether the user hid it, and its options.
import $ from 'jquery';
import type { Card, DragAction, Ordered } from './placement';

export interface CardOptions {
  /** The heading. */
  title?: string;
  /** The page kit's icon before it, such as "glyphicon-time". */
  iconCls?: string;
  /** The height in pixels; without it that of the element as it stands. */
  height?: number;
  /** The page that the card shows, and that its command "open" opens. */
  url?: string;
  /** The commands of the card's menu: "open,hide,moveTop,moveBottom". A card with a menu needs an `id`. */
  commands?: string;
  /** Before the card's page opens. Only `true` as its answer lets it open. */
  onOpen?: (this: JQuery) => unknown;
  /** @internal */
  width?: number;
  /** @internal */
  left?: number;
  /** @internal */
  top?: number;
}

/** Read at every use: a page may change them. */
export interface CardDefaults {
  width: number;
  margin: number;
  /** "open" (the list of hidden cards) and "reset", joined by commas; empty for none. */
  toolbar: string;
  /** Milliseconds. */
  animateSpeed: number;
  /** Empty turns dragging off. */
  dragAction: DragAction | '';
}

export const CARDS = '.tarn-card:not(.card-drag)';

export const allCards = (): JQuery => $(CARDS);

/** All cards of the containers in which these stand. */
export const neighbours = (cards: JQuery | Element): JQuery =>
  $(cards as HTMLElement)
    .parent()
    .children(CARDS);

export const optionsFor = (element: Element): CardOptions =>
  ($(element).data('card') as { options: CardOptions } | undefined)?.options ?? {};

export function indexOf(element: Element): number {
  const index = element.getAttribute('card-index');
  if (index === null) throw new Error(`card:'${element.id}' has not z-index.`);
  return Number(index);
}

export const isHidden = (element: Element): boolean => element.getAttribute('card-hidden') === 'true';
export const isCollapsed = (element: Element): boolean => element.classList.contains('card-hidden');

export function asCard(element: Element): Card {
  const { left = 0, top = 0, height = 0 } = optionsFor(element);
  return { index: indexOf(element), left, top, height };
}

/** The cards in their order; equal ones as they stand on the page. */
export const sortByIndex = (cards: JQuery): HTMLElement[] => cards.get().sort((one, other) => indexOf(one) - indexOf(other));

/** Changes the order of the cards of one container; answers whether anything changed. */
export function reorder(cards: JQuery, change: (order: Ordered[], of: (element: Element) => Ordered) => void): boolean {
  const elements = cards.get();
  const order = elements.map((element) => ({ index: indexOf(element) }));
  change(order, (element) => order[elements.indexOf(element as HTMLElement)]);
  let changed = false;
  for (const [i, element] of elements.entries()) {
    if (indexOf(element) === order[i].index) continue;
    $(element).card('index', order[i].index);
    changed = true;
  }
  return changed;
}
