/*
 * Queues 40 messages just after a key press and checks that none shows early and that all then
 * come in order.
 */
import $ from 'jquery';
import { expect, it, vi } from 'vitest';
import { type } from '../../test/support/keys';
import { afterTyping, isHeld } from './lateMessages';

it('messages that wait for somebody who types come in their order', async () => {
  document.body.innerHTML = '<input>';
  type($('input'), 'a');
  const names = Array.from({ length: 40 }, (_, index) => `${index}`);
  const shown: string[] = [];
  for (const name of names) {
    afterTyping(name, () => shown.push(name));
    // Spinning blocks the thread, so no timer can show a message before the loop is done.
    for (const since = performance.now(); performance.now() < since + 0.3; ); // each comes a little later
  }
  expect([shown, isHeld('39')]).toEqual([[], true]);
  await vi.waitFor(() => expect(shown).toHaveLength(40));
  expect([shown, isHeld('39')]).toEqual([names, false]);
});
