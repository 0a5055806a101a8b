// Where cards go, and what order they have after a move: plain numbers, without a page.

export interface CardPlace {
  left: number;
  top: number;
}

/** A card as the arithmetic sees it. */
export interface Card extends CardPlace {
  /** Its position in the order, lower first. */
  index: number;
  height: number;
}

export interface Columns {
  /** Width of the container's content. */
  space: number;
  /** Width of every card. */
  width: number;
  /** The gap between cards, and before the first column. */
  margin: number;
  /** Height of the band above the cards. */
  band: number;
}

const bottomOf = ({ top, height }: Card): number => top + height;
const last = (cards: readonly Card[]): Card | undefined =>
  cards.reduce<Card | undefined>((found, card) => (found && found.index >= card.index ? found : card), undefined);

/**
 * The place behind the visible cards that come before: in the next column to the right, wrapping round, that ends no lower than
 * the last of them, or else under that one.
 */
export function placeAfter(before: readonly Card[], { space, width, margin, band }: Columns): CardPlace {
  const previous = last(before);
  if (!previous) return { left: margin, top: band + margin };
  const step = width + margin;
  let left = previous.left;
  for (let others = Math.floor(space / step) - 1; others > 0; others--) {
    left = left + step + width > space ? margin : left + step;
    const above = last(before.filter((card) => card.left === left));
    const bottom = above ? bottomOf(above) : band;
    if (bottom <= bottomOf(previous)) return { left, top: bottom + margin };
  }
  return { left: previous.left, top: bottomOf(previous) + margin };
}

/** What has a position in the order. */
export interface Ordered {
  index: number;
}

/** The card takes the far end of the others' places, and they move up by one towards its old one. */
function pass(moved: Ordered, others: readonly Ordered[], upwards: boolean): void {
  if (!others.length) return;
  const places = others.map(({ index }) => index);
  for (const other of others) other.index += upwards ? 1 : -1;
  moved.index = upwards ? Math.min(...places) : Math.max(...places);
}

export function moveToEnd(cards: readonly Ordered[], moved: Ordered, end: 'top' | 'bottom'): void {
  const upwards = end === 'top';
  const others = cards.filter(({ index }) => (upwards ? index < moved.index : index > moved.index));
  pass(moved, others, upwards);
}

/** How a dropped card stands to the one it was dropped on; "auto" takes that one's place, whichever side it comes from. */
export type DragAction = 'auto' | 'before' | 'after' | 'replace';

export function drop(cards: readonly Ordered[], moved: Ordered, target: Ordered, action: DragAction): void {
  const [from, to] = [moved.index, target.index];
  if (action === 'replace') {
    [moved.index, target.index] = [to, from];
    return;
  }
  const upwards = to < from;
  const passesTarget = action === 'auto' || action === (upwards ? 'before' : 'after');
  const between = cards.filter(({ index }) => (upwards ? index > to && index < from : index > from && index < to));
  pass(moved, passesTarget ? [...between, target] : between, upwards);
}
