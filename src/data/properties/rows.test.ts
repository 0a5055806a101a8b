/*
 * Checks the way from rows to a record, where the editor decides the type of what is stored, and
 * the way back, where values are laid over the defaults of copied rows.
 */
import { expect, it, test } from 'vitest';
import { getPropertyValues, type PropertyRow, setPropertyValues } from './rows';

const box = { type: 'checkbox', options: { on: true, off: false } };
const row = (editor: PropertyRow['editor'], value?: unknown): PropertyRow => ({ name: 'a', editor, value });

// Only a numberbox turns its value into a whole number: '12.7' is cut to 12, and 0 becomes empty
// there while a text row keeps it.
test.each([
  [row(box, 'true'), true],
  [row(box, 'false'), false],
  [row(box), false],
  [row({ type: 'numberbox' }, '12.7'), 12],
  [row('numberbox', '12'), 12],
  [row({ type: 'numberbox' }, ''), ''],
  [row({ type: 'numberbox' }, 0), ''],
  [row({ type: 'numberbox' }, 'x'), ''],
  [row('text', 0), 0],
  [row(undefined, 'x'), 'x'],
])('%j stands for %j', (given, value) => expect(getPropertyValues([given])).toEqual({ a: value }));

// A false replaces the default of a checkbox alone; `other` has no row and is ignored.
test.each([
  [row('text', 'own'), 'x', 'x'],
  [row('text', 'own'), 0, 'own'],
  [row('text', 'own'), '', 'own'],
  [row('text', 'own'), false, 'own'],
  [row(box, 'true'), false, 'false'],
  [row(box, 'true'), null, 'true'],
])('%j with %j shows %j', (given, value, shown) => expect(setPropertyValues([given], { a: value, other: 1 })[0].value).toBe(shown));

it('makes fresh rows and checks plain texts', () => {
  const rows = [row('text', ['own']), row(undefined, 'fixed')];
  const [text, fixed] = setPropertyValues(rows);
  expect(text.editor).toEqual({ type: 'validatebox', options: { validType: 'crossSiteScript', tipPosition: 'left' } });
  expect(fixed).toEqual(rows[1]);
  // Equal content in another array shows a deep copy.
  expect([text.value, text.value === rows[0].value, rows[0].editor]).toEqual([['own'], false, 'text']);
});
