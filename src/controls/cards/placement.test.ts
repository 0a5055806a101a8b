/*
 * Checks the card arithmetic with bare numbers and letters, without a page. One helper feeds cards
 * to the placing function one at a time, each seeing those placed before it; the other numbers the
 * letters of a string, applies a change and reads the names back by their new index. Both answer
 * with a string, so a whole layout or order is compared at once.
 */
import { expect, test } from 'vitest';
import { type Card, type DragAction, drop, moveToEnd, placeAfter } from './placement';

/** Places cards of these heights, in order, and writes each as "left,top". */
function layOut(space: number, heights: number[], band = 25): string {
  const placed: Card[] = [];
  for (const [index, height] of heights.entries()) {
    placed.push({ index, height, ...placeAfter(placed, { space, width: 320, margin: 15, band }) });
  }
  return placed.map(({ left, top }) => `${left},${top}`).join(' ');
}

// A column takes 320 + 15 = 335. With a space of 1004 a third card would end at 350 + 335 + 320 =
// 1005, one too far, and wraps to 15; with 1005 it just fits.
test.each<[string, number, number[], string]>([
  ['two columns, row by row', 1000, [100, 100, 100, 100], '15,40 350,40 15,155 350,155'],
  ['one pixel short of three columns', 1004, [100, 100, 100], '15,40 350,40 15,155'],
  ['three columns', 1005, [100, 100, 100], '15,40 350,40 685,40'],
  ['under the shorter neighbour', 1000, [300, 100, 100], '15,40 350,40 350,155'],
  ['back to the column that ended higher', 1000, [50, 100, 100], '15,40 350,40 15,105'],
  ['one column', 390, [100, 50, 80], '15,40 15,155 15,220'],
  ['a container narrower than a card', 200, [100, 50], '15,40 15,155'],
])('cards go %s', (_name, space, heights, places) => {
  expect(layOut(space, heights)).toBe(places);
});

test('without a toolbar the cards begin at the margin', () => expect(layOut(1000, [100], 0)).toBe('15,15'));

/** Cards named by letters, in their order after the change; a capital is the dragged one. */
function order(cards: string, change: (cards: { name: string; index: number }[]) => void): string {
  const list = [...cards].map((name, i) => ({ name, index: i }));
  change(list);
  // A change rewrites the indexes and leaves the array as it was, so the new order shows only
  // after sorting.
  return [...list]
    .sort((one, other) => one.index - other.index)
    .map(({ name }) => name)
    .join('');
}

test.each<[DragAction, string, string, string]>([
  ['auto', 'abCde', 'a', 'Cabde'],
  ['auto', 'aBcde', 'd', 'acdBe'],
  ['before', 'abCde', 'a', 'Cabde'],
  ['before', 'aBcde', 'd', 'acBde'],
  ['before', 'aBcde', 'c', 'aBcde'],
  ['after', 'abCde', 'a', 'aCbde'],
  ['after', 'aBcde', 'd', 'acdBe'],
  ['after', 'aBcde', 'a', 'aBcde'],
  ['replace', 'abcDe', 'a', 'Dbcae'],
])('dragged by "%s", %s dropped on %s gives %s', (action, cards, target, expected) => {
  // Capitals have lower character codes than "a", which singles out the dragged card.
  const dragged = [...cards].findIndex((name) => name < 'a');
  expect(order(cards, (list) => drop(list, list[dragged], list[cards.indexOf(target)], action))).toBe(expected);
});

test('a card goes to the top or the bottom; the first is at the top already', () => {
  expect(order('abc', (list) => moveToEnd(list, list[2], 'top'))).toBe('cab');
  expect(order('abc', (list) => moveToEnd(list, list[0], 'bottom'))).toBe('bca');
  expect(order('abc', (list) => moveToEnd(list, list[0], 'top'))).toBe('abc');
});
