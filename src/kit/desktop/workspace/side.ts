// What stands beside the tabs: a menu, or a tree. In half a screen it folds away as soon as it has done its work.
import $ from 'jquery';
import { call } from '../control';
import '../layout';

const half = window.matchMedia('(max-width: 960px)');

/** The part at the left goes away, or comes back. */
export const fold = (isFolded: boolean): void => call('layout', $('#layoutMain'), isFolded ? 'collapse' : 'expand', 'west');

/** A tab is shown, which needs the room. */
export const makeRoom = (): void => {
  if (half.matches) fold(true);
};

export function watchWidth(): void {
  half.addEventListener('change', () => fold(half.matches));
  makeRoom();
}
