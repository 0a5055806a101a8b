// Amounts in a row that is edited in place, typed as its cells show them.
import $ from 'jquery';
import { beforeEach, expect, it } from 'vitest';
import { alerts, edit, idle, press, reset, START, saves, show, stored, until } from '../../../test/support/grid';
import { type } from '../../../test/support/keys';

beforeEach(reset);

/**
 * Looked up at each call, because every edit writes the cell's content anew and an input kept from
 * before would be detached.
 */
const stock = (): JQuery => $('#dg .in-edit [data-field=UnitsInStock] input');
const keydown = (key: string): void => void stock()[0].dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));

const ends: Record<string, () => void> = {
  Enter: () => keydown('Enter'),
  'the next cell, then Enter': () => {
    $('#dg .in-edit [data-field=Unit] input')[0].focus();
    // Stock has lost the focus by now, so this Enter ends the edit from a neighbouring cell.
    $('#dg .in-edit [data-field=Unit] input')[0].dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  },
  'a press on another row': () => edit(1),
  'a press on Save': () => press('Save'),
};

// The first round stores '1,250.50' as 1250.5. In the second, '8-' is no amount, so the edit is
// refused by name; one save and the stored 1250.5 show that nothing of it got through.
it.each(Object.keys(ends))('are read at the end of the edit by %s, and refused when they are none', async (end) => {
  await show('autoApply:true');
  edit(0);
  type(stock(), '1,250.50');
  ends[end]();
  await idle();
  expect(await stored()).toBe(START.replace('p1:10', 'p1:1250.5'));
  edit(0);
  type(stock(), '8-');
  ends[end]();
  await until(() => alerts().length);
  expect([alerts(), await saves(), await stored()]).toEqual([
    [expect.stringContaining('Stock - This cannot be entered here: 8-')],
    1,
    START.replace('p1:10', 'p1:1250.5'),
  ]);
});

// '1,250' could be read as an amount, so its case shows that Escape drops good input too, not just
// what would be refused.
it.each(['8-', '1,250'])('are dropped by Escape: %s', async (typed) => {
  await show('autoApply:true');
  edit(0);
  type(stock(), typed);
  keydown('Escape');
  await idle();
  expect([alerts(), $('#dg .in-edit').length, await saves()]).toEqual([[], 0, 0]);
});
