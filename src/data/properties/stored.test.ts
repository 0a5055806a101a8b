/*
 * Stores a record through its grid rows and reads it back: first with nothing touched, then with
 * edits to `rows`, which `values()` reads at each call.
 */
import { expect, it, test } from 'vitest';
import { storedProperties } from './stored';

const definitions = [
  { name: 'id', editor: 'text' },
  { name: 'size', value: 10, editor: { type: 'numberbox' } },
  { name: 'paged', value: 'true', editor: { type: 'checkbox', options: { on: true, off: false } } },
];

// In the fifth case the rows show the defaults 10 and 'true' over the stored 0 and null, yet the
// record comes back with its own values.
test.each([
  [{}],
  ['textbox'],
  [null],
  [[1, 2]],
  [{ id: '', size: 0, paged: null, other: [{ a: 1 }] }],
  [{ id: 'a', size: '12.5', paged: 'true' }],
])('%j comes back untouched', (stored) => expect(storedProperties(definitions, stored).values()).toEqual(stored));

it('takes changes alone, and starts a new record with what its kind needs', () => {
  const { rows, values } = storedProperties(definitions, { id: 'a', size: 5, other: 1 });
  rows[0].value = '';
  rows[2].value = 'false';
  expect(values()).toEqual({ id: '', size: 5, paged: false, other: 1 });
  const fresh = storedProperties(definitions);
  expect(fresh.values()).toEqual({ size: 10, paged: true });
  fresh.rows[2].value = 'false'; // else it would be ticked again
  expect(fresh.values()).toEqual({ size: 10, paged: false });
  const fraction = storedProperties(definitions, { size: '12.5' });
  fraction.rows[1].value = 12;
  expect(fraction.values()).toEqual({ size: 12 });
  const emptied = storedProperties(definitions, { size: 0 });
  // The 12 marks the row as entered, so the 10 counts although it equals the default shown at
  // first.
  for (const size of [12, 10]) emptied.rows[1].value = size;
  expect(emptied.values()).toEqual({ size: 10 });
});
