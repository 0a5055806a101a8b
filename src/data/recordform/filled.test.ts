/*
 * Checks that a filled value is saved in its own type as long as the field is not changed, and
 * that a later entry replaces it.
 */
import { expect, test } from 'vitest';
import { fill, hasChanged, valueToSave } from './filled';

/** A field that shows and stores texts alone; an empty value shows as `empty`. */
function field(shows: (value: string) => string = (value) => value, empty = '') {
  const port = {
    now: '',
    touched: false,
    read: () => port.now,
    write(value: unknown): void {
      // Writing '0' where '0' is already shown leaves `now` as it was, so this flag alone tells an
      // entered 0 from an empty value.
      port.touched = value !== '';
      port.now = shows(`${value}`) || empty;
    },
    lock: () => undefined,
    entered: () => port.touched,
  };
  return port;
}

test.each([
  ['null stays null', null, field(), undefined, null],
  ['a missing value stays missing', undefined, field(), undefined, undefined],
  ['a number stays a number', 5, field(), undefined, 5],
  ['a line break that the field cannot show stays', 'a\nb', field((value) => value.replace('\n', '')), undefined, 'a\nb'],
  ['what is written later counts', 'a', field(), 'b', 'b'],
  ['what is emptied is empty', 'a', field(), '', ''],
  ['a value written back is the old one', 5, field(), '5', 5],
  ['an empty value shown as 0 stays empty', null, field(undefined, '0'), undefined, null],
  ['a 0 entered where 0 was shown counts', null, field(undefined, '0'), '0', '0'],
])('%s', (_, value, port, written, saved) => {
  fill(port, port, value);
  // Undefined means that nobody writes, whereas '' is a real entry that empties the field.
  if (written !== undefined) port.write(written);
  expect(valueToSave(port, port)).toBe(saved);
});

test('a field that was never filled counts as changed', () => {
  const port = field();
  // The field is as empty as at its start, so the answer rests on the missing fill.
  expect(hasChanged(port, port)).toBe(true);
});
