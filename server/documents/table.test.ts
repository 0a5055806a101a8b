/*
 * Checks through `decimalsOf` that the remains of sums and endless fractions don't widen a column,
 * whose decimals otherwise follow its longest fraction.
 */
import { expect, test } from 'vitest';
import { decimalsOf } from './table.ts';

test.each<[number[], number | undefined]>([
  [[6482.000000000001, 531], 2],
  [[3967.7999999999997, 0.125], 3],
  [[12345678901.23, -1 / 3, 1000000 / 7], 2],
  [[51.4491234], 6],
  [[24001, 24002], undefined],
])('%j are written with %s decimals', (values, decimals) => {
  expect(decimalsOf(values.map((AMOUNT) => ({ AMOUNT }))).AMOUNT).toBe(decimals);
});
