/*
 * Checks which columns of a changed row go out in a save, given its former record in `originals`
 * and what `noteSent` has kept for that record.
 */
import { expect, test } from 'vitest';
import type { Row } from '../records';
import { noteSent, originals, toSend } from './ownChanges';

/**
 * The null `NOTE` lets a case show that an empty text counts as unchanged; `constructor` is an own
 * column here, though every object inherits one.
 */
const FORMER = { NO: 1, NAME: 'one', NOTE: null, constructor: 'a' };

test.each<[what: string, row: Row, keys: string, own: Row, former?: Row]>([
  ['the keys and what has been changed', { ...FORMER, NAME: 'uno' }, 'NO', { NO: 1, NAME: 'uno' }],
  ['the keys alone when nothing has', { ...FORMER, NOTE: '' }, 'NO', { NO: 1 }],
  ['a key as it is now', { ...FORMER, NO: 2 }, 'NO', { NO: 2 }],
  ['a column with the name of what every object has', { ...FORMER, constructor: 'b' }, 'NO', { NO: 1, constructor: 'b' }],
  ['such a column that was not there before', { NO: 1, constructor: '' }, 'NO', { NO: 1 }, { NO: 1 }],
  ['all of a row whose keys are not known', { ...FORMER, NAME: 'uno' }, '', { ...FORMER, NAME: 'uno' }],
])('a save sends %s', (_what, row, keys, own, former = FORMER) => {
  originals.set(row, former);
  expect(toSend(row, keys)).toEqual(own);
});

test('what was sent without an answer, and then changed back, goes out again', () => {
  const [row, former] = [
    { NO: 1, NAME: 'one', NOTE: '' },
    { NO: 1, NAME: 'one', NOTE: '' },
  ];
  originals.set(row, former);
  // Kept under `former`, the object that `originals` gives for the row: `NAME` therefore goes out
  // though it equals its former value, while `NOTE` stays out.
  noteSent(former, { NO: 1, NAME: 'uno' });
  expect(toSend(row, 'NO')).toEqual({ NO: 1, NAME: 'one' });
  expect(toSend({ ...row }, 'NO')).toEqual(row); // nothing is known of a row that has no former one
});
