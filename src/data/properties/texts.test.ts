// What the editors of properties make of stored texts: untouched, each comes back as it was.
import { expect, test } from 'vitest';
import { readColour, writeColour } from './colour';
import { type ColumnPlaces, readPlaces, writePlaces } from './columnClass';
import { fontRules, readFont, writeFont } from './font';
import type { PropertyRow } from './rows';
import { ruleRows, storedRule } from './rule';

/**
 * Offset and order default to 0, which is also what a text without such classes is read as.
 */
const wide = (width: number, offset = 0, order = 0) => ({ width, offset, order });

// The third member is the text written back where it differs from the first. That happens when a
// width class is missing for either screen: the width is read as 12 and all classes are written
// out. The double blank of the second case survives because its places are unchanged. An offset
// for xs is not read, so that class stays among the foreign ones.
test.each<[string, ColumnPlaces, string?]>([
  ['col-xs-12 col-sm-6 col-sm-offset-3', { xs: wide(12), sm: wide(6, 3) }],
  ['hidden-xs  col-sm-pull-2 col-sm-6 col-xs-1', { xs: wide(1), sm: wide(6, 0, -2) }],
  ['', { xs: wide(12), sm: wide(12) }, 'col-xs-12 col-sm-12'],
  [
    'col-md-4 col-xs-offset-1 col-xs-push-3',
    { xs: wide(12, 0, 3), sm: wide(12) },
    'col-xs-12 col-sm-12 col-xs-push-3 col-md-4 col-xs-offset-1',
  ],
])('column classes %j', (text, places, written = text) => {
  expect(readPlaces(text)).toEqual(places);
  expect(writePlaces(places, text)).toBe(written);
});

test('changed places are written in one order, with the other classes behind them', () =>
  expect(writePlaces({ xs: wide(4, 0, -1), sm: wide(5, 2, 1) }, 'mine col-sm-6 col-xs-12')).toBe(
    'col-xs-4 col-sm-5 col-sm-offset-2 col-xs-pull-1 col-sm-push-1 mine',
  ));

// Words before the size are styles, whatever they are. Without a size, the family starts at the
// first word that is not a known style, as Arial does in 'bold Arial'.
test.each([
  ['bold underline 14px Arial', ['bold', 'underline'], '14px', 'Arial'],
  ['bold italic 10.5pt "Microsoft JhengHei", sans-serif', ['bold', 'italic'], '10.5pt', '"Microsoft JhengHei", sans-serif'],
  ['600 small-caps 1em/1.5 Times New  Roman', ['600', 'small-caps'], '1em/1.5', 'Times New  Roman'],
  ['bold Arial', ['bold'], '', 'Arial'],
  ['14px', [], '14px', ''],
  ['', [], '', ''],
])('font %j', (text, styles, size, family) => {
  expect(readFont(text)).toEqual({ styles, size, family });
  // Even '14px' without a family comes back, because writeFont compares with the stored text
  // before it asks for a family.
  expect(writeFont(readFont(text), text)).toBe(text);
});

test('a changed font has its styles in order, and none without a family', () => {
  const styles = ['600', 'underline', 'bold'];
  expect(writeFont({ styles, size: '9px', family: 'Arial' }, '600 9px Arial')).toBe('bold underline 600 9px Arial');
  expect(writeFont({ styles, size: '9px', family: '' }, '600 9px Arial')).toBe('');
});

// Underline has no place in the `font` rule and moves to the decoration.
test.each([
  ['14px', '14px/1.5 Arial,sans-serif', ''],
  ['bold underline Times', 'bold 13px/1.5 Times', 'underline'],
  ['', '', ''],
])('font %j is whole in a style sheet', (text, font, decoration) =>
  expect(fontRules(text)).toEqual({ font, 'text-decoration': decoration }),
);

// Greys have no range between their parts and must get hue 0 instead of a division by zero. For
// fe00fd the turn is about -0.996, so the hue is -59.8 + 360 = 300.2.
test.each(['000000', 'ffffff', 'ff0000', '00ff00', '0000ff', '1c6f8a', '7f7f80', 'fe00fd'])('colour %s', (digits) =>
  expect(writeColour(readColour(digits))).toBe(digits),
);

const number = (name: string): PropertyRow => ({ name, editor: 'numberbox', value: 1 });
const words = (name: string): PropertyRow => ({ name, editor: 'text', value: 'own' });
const box = (name: string): PropertyRow => ({ name, editor: { type: 'checkbox', options: { on: true } }, value: 'false' });

// After the text come the row definitions, the values that the rows show, and the text once the
// first row is set to '7'. Only that argument is rewritten: 2.50 keeps its last zero, and
// arguments beyond the rows stay. An empty argument or an unreadable list shows the default.
test.each<[string, PropertyRow[], unknown[], string?]>([
  ['range[0,100]', [number('from'), number('to')], [0, 100], 'range[7,100]'],
  ['range[ .5 , 2.50]', [number('from'), number('to')], [0.5, 2.5], 'range[7,2.50]'],
  [`own["a'b", 'x',3]`, [words('first')], [`a'b`], `own['7','x',3]`],
  [`own['', true]`, [words('first'), box('second')], ['own', 'true'], `own['7',true]`],
  ['own[broken(', [words('first')], ['own'], `own['7']`],
  ['email', [], []],
])('rule %s', (text, definitions, values, changed = text) => {
  const { name } = storedRule(text);
  const rule = ruleRows(name, definitions, text);
  expect(rule.rows.map(({ value }) => value)).toEqual(values);
  expect(rule.text()).toBe(text);
  if (rule.rows[0]) rule.rows[0].value = '7';
  expect(rule.text()).toBe(changed);
});

test('a rule that was chosen anew has all its arguments, a typed 0 and quotes too', () => {
  const rule = ruleRows('own', [number('from'), number('to'), words('text'), box('open')]);
  // The fourth row keeps its 'false'. An empty number is written as '' in quotes, since only a
  // text with a number in it goes bare.
  for (const [i, value] of ['0', '', `it's "\\"`].entries()) rule.rows[i].value = value;
  expect(rule.text()).toBe(`own[0,'','it\\'s \\"\\\\\\"',false]`);
  expect(ruleRows('email', []).text()).toBe('email');
});
