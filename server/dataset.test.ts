/*
 * Checks how `storedValue` turns sent values into what a column holds, and which ones it refuses.
 */
import { expect, test } from 'vitest';
import type { ColumnType } from './database.ts';
import { storedValue } from './dataset.ts';

// `undefined` stands for a refusal: "0x10" is not written as a decimal, and "1e999" is, but
// overflows to Infinity.
test.each<[sent: unknown, type: ColumnType, stored: unknown]>([
  ['', 'number', null],
  [' ', 'number', null],
  [' ', 'datetime', null],
  [' ', 'text', ' '],
  [0, 'number', 0],
  [true, 'integer', 1],
  [' 12 ', 'integer', 12],
  ['-0.50', 'number', -0.5],
  ['.5', 'number', 0.5],
  ['1e-7', 'number', 1e-7],
  ['0x10', 'number', undefined],
  ['1,5', 'number', undefined],
  ['1e999', 'number', undefined],
  ['Infinity', 'number', undefined],
])('%o in a column of the type %s is stored as %o', (sent, type, stored) => {
  // Delayed, so that `toThrow` can catch the refusal.
  const store = (): unknown => storedValue(sent, type, 'PRICE');
  if (stored === undefined) expect(store).toThrow(`PRICE takes a number, not "${sent}".`);
  else expect(store()).toBe(stored);
});
