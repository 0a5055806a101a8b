/*
 * Plays the browser's part in leaving a page: a cancelable `beforeunload` event is dispatched, and
 * a listener that prevents it stands for the question. The listeners are added once, and the
 * agreement they share lives in the module, so it outlasts a test unless an asking uses it up.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { mayHoldUnsaved } from '../data/unsaved';
import { patience } from '../platform/leaving';
import { leaveFreely, watchWaysOut } from './waysOut';

let words = '';
mayHoldUnsaved(() => !!words);
watchWaysOut();

/** Whether the browser would ask whoever leaves now. */
const asks = (): boolean => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

beforeEach(() => {
  // Each asking ends whatever agreement is left, so its answer doesn't matter here.
  asks(); // the way out of the test before
  words = 'Half';
});

test('only unsaved work is asked for, and an answer holds for the next way out alone', () => {
  expect(asks()).toBe(true);
  leaveFreely(() => expect(asks()).toBe(false));
  expect(asks()).toBe(true); // it was a download
  words = '';
  expect(asks()).toBe(false);
});

test('a way that has not led out is forgotten', async () => {
  patience.moment = 0;
  leaveFreely(() => undefined);
  await expect.poll(() => asks()).toBe(true);
});

test.each([
  ['<a href="tel:112">', false],
  ['<a href="sms:112">', false],
  ['<a href="mailto:a@b.test">', false],
  ['<a href="/images/icon.svg" download>', false],
  ['<a href="/images/icon.svg">', true],
  ['<a href="#">', true],
])('whoever presses %s: asked %s', (markup, expected) => {
  document.body.innerHTML = markup;
  // Added after `watchWaysOut` has put its own listener on the same window, so it runs later:
  // `noteLink` still sees a click that nobody has prevented, and the browser then doesn't follow
  // the link.
  window.addEventListener('click', (event) => event.preventDefault(), { once: true });
  document.querySelector('a')?.click();
  expect(asks()).toBe(expected);
});

test('a call from a page in a frame is one for the window that it leads out of', () => {
  const agreeToLeave = vi.fn();
  Object.assign(window.top ?? window, { agreeToLeave });
  document.body.innerHTML = '<a href="tel:112" target="_top">';
  window.addEventListener('click', (event) => event.preventDefault(), { once: true });
  document.querySelector('a')?.click();
  // With `_top` only the top window is told. This page keeps no agreement of its own and would
  // still ask.
  expect([agreeToLeave.mock.calls.length, asks()]).toEqual([1, true]);
});
