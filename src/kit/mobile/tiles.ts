// Tiles that show one thing after the other. A press, or the way there with the keyboard, holds it.

export interface TileItem {
  text?: string;
  imgUrl?: string;
}

/** So long an item can be read. */
const TURN = 6000;

const turning = new WeakMap<Element, number>();

function elementOf({ text, imgUrl }: TileItem): HTMLElement {
  const item = document.createElement(imgUrl ? 'img' : 'p');
  if (imgUrl) Object.assign(item, { src: imgUrl, alt: '' });
  else item.textContent = text ?? '';
  return item;
}

function turn(tile: HTMLElement): void {
  const items = [...tile.children];
  const at = items.findIndex(({ classList }) => classList.contains('is-shown'));
  items[at]?.classList.remove('is-shown');
  items[(at + 1) % items.length]?.classList.add('is-shown');
}

/** Replaces what the tile shows. */
export function fillTile(id: string, items: readonly TileItem[]): void {
  const tile = document.getElementById(id);
  if (!tile) return;
  window.clearInterval(turning.get(tile));
  tile.replaceChildren(...items.map(elementOf));
  turn(tile);
  const timer = window.setInterval(() => {
    if (!tile.isConnected) window.clearInterval(timer);
    else if (!tile.matches(':hover, :focus-within')) turn(tile);
  }, TURN);
  turning.set(tile, timer);
}
