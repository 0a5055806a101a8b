/*
 * Checks, on plain objects instead of controls, what a stored row is saved as and what a search
 * asks for. Rows are filled in first, since a field that was never filled counts as changed.
 */
import { expect, test } from 'vitest';
import { type FormField, isChanged, readRow, rowToSave, whereItemsOf, writeRow } from './record';

type Input = FormField & { now: string };

/** A one-line input of the page for a member of the row. */
function input(name: string, more: Partial<FormField> = {}): Input {
  const field: Input = {
    element: {},
    name,
    member: name,
    caption: name,
    own: {},
    now: '',
    // Goes through `field`, not `this`: `readRow` takes `read` off the field and calls it bare.
    read: () => field.now,
    // Loses line breaks, so 'a\nb' reads as 'ab'; unless changed, it must still be saved as
    // 'a\nb'.
    write(value) {
      field.now = `${value}`.replace(/\n/g, '');
    },
    lock: () => undefined,
    ...more,
  };
  return field;
}

const opened = { A: 'a\nb', B: null, C: 5 };

test.each<[what: string, work: (fields: Input[]) => unknown, changed: boolean, saved: object]>([
  ['nothing', () => undefined, false, opened],
  ['a field', ([a]) => a.write('new'), true, { ...opened, A: 'new' }],
  ['a field to the same text', ([a]) => a.write('ab'), false, opened],
  ['a field that the row lacks', ([, , , d]) => d.write('d'), true, { ...opened, D: 'd' }],
  ['the first of two fields for one member', ([, , c]) => c.write('6'), true, { ...opened, C: '6' }],
  ['the second of them', ([, , , , c]) => c.write('7'), true, { ...opened, C: '7' }],
  ['all by showing an empty row', (fields) => writeRow(fields, {}), false, { A: '', B: '', C: '' }],
])('saves of a stored row what was changed, and the rest as it was: %s', (_, work, changed, saved) => {
  // D is absent from `opened`, the fifth field shares member C, and the last, without a member,
  // must never count as a change.
  const fields = [input('A'), input('B'), input('C'), input('D'), input('', { member: 'C' }), input('')];
  writeRow(fields, opened);
  work(fields);
  expect(rowToSave(fields, readRow(fields), opened)).toEqual(saved);
  expect(isChanged(fields)).toBe(changed);
});

test('what a page script makes of the row that the fields read is saved', () => {
  const fields = [input('A'), input('B')];
  writeRow(fields, opened);
  // 'AB' differs from the 'ab' that the field reads, so it stays; B reads '' and goes back to
  // null.
  expect(rowToSave(fields, { ...readRow(fields), A: 'AB', MORE: 1 }, opened)).toEqual({ A: 'AB', B: null, MORE: 1 });
});

test('a search asks for what was entered, and not for what a switch shows while nobody has touched it', () => {
  const label = { operator: '=' as const };
  const entries = [{ A: 'a' }, { A: '0', entered: () => false }, { A: '0', entered: () => true }, { A: '' }];
  // The index as the label's field shows which entries came through: the text '0' counts once
  // entered.
  const fields = entries.map(({ A, ...more }, i) => Object.assign(input('A', { label: { ...label, field: `${i}` }, ...more }), { now: A }));
  expect(whereItemsOf(fields, false).map(({ field, value }) => [field, value])).toEqual([
    ['0', 'a'],
    ['2', '0'],
  ]);
});
