/*
 * Checks the expression evaluator by itself, then the recomputation of formula fields on top of
 * it. The first half resolves names through a callback that throws for strangers. The second half
 * hands `recompute` a small context that keeps writes and errors in memory, fresh for every run,
 * so a case sees just its own results.
 */
import { describe, expect, it } from 'vitest';
import { evaluate } from './expression';
import { type FormulaField, recompute } from './formulas';
import type { Row } from './records';

/** "A=B*C" as formula records; computes with a change of `field` and gives what was written. */
function run(list: string[], field: string, row: Row, totals: Record<string, Row> = {}): { written: Row; errors: string[] } {
  const [written, errors]: [Row, string[]] = [{}, []];
  const formulas: FormulaField[] = list.map((text) => {
    // Only the first "=" parts the target from the expression: "A=B==1" would give A and "B==1".
    const [targetField, ...rest] = text.split('=');
    return { targetField, expression: rest.join('=') };
  });
  recompute(formulas, field, {
    row: () => row,
    // An empty record still counts as totals that have been read; undefined would make `recompute`
    // pass the formula over.
    totalOf: (grid) => totals[grid] ?? {},
    write: (target, value) => (written[target] = value),
    failed: (error) => errors.push(`${error}`),
  });
  return { written, errors };
}

describe('expressions', () => {
  const names: Row = { Qty: 3, Price: 19.9, Name: 'Ann', Total: { Sum: 5 } };
  const value = (text: string): unknown =>
    evaluate(text, (name) => {
      if (name in names) return names[name];
      throw new ReferenceError(`${name} is not defined`);
    });
  // Powers group from the right: 3 ** 0 is 1, 2 ** 1 is 2, and with 10 % 4 = 2 that makes 4; from
  // the left it would be 3. The branch not taken is never resolved, so `missing` does no harm
  // there.
  it.each([
    ['1 + 2 * 3 - 4 / 2', 5],
    ['(1 + 2) * -3', -9],
    ['10 % 4 + 2 ** 3 ** 0', 4],
    ['-2 * +3', -6],
    [`Name + ' (' + Qty + ")"`, 'Ann (3)'],
    [`'it\\'s'`, `it's`],
    ['Qty >= 3 && Price < 20 ? "few" : Qty == 0 ? "none" : "many"', 'few'],
    [`Qty == '3'`, true],
    [`Qty === '3' || !(Qty != 3)`, true],
    ['Math.round(Qty * Price * 100) / 100', 59.7],
    ['Math.max(1, Qty, 2) + Math.PI * 0', 3],
    [`parseFloat('12.5kg') + parseInt('7.9', 10) + Number('1')`, 20.5],
    ['(Qty * Price).toFixed(2)', '59.70'],
    ['Qty.toFixed(1)', '3.0'],
    ['(Qty / 0).toFixed(2)', ''],
    ['Total.Sum + 1', 6],
    ['Total.constructor', undefined],
    ['Qty ? 1 : missing', 1],
    ['.5 + 1.', 1.5],
  ])('%s', (text, expected) => expect(value(text)).toBe(expected));

  it.each([
    '',
    '1 +',
    '1 2',
    'Qty = 3',
    'missing + 1',
    'alert(1)',
    'window.location',
    'Name.constructor("return 1")()',
    'Math.constructor("x")',
    '[].concat',
    'Qty;',
    '(1',
    `'open`,
  ])('refuses %s', (text) => expect(() => value(text)).toThrow());
});

describe('formula fields', () => {
  it('computes in their order, so that a result reaches only the formulas behind it', () => {
    const row = { Qty: '2', Price: '10' };
    // Amount is 2 * 10 = 20 and then counts as changed, which brings Tax in with 20 * 0.05 = 1.
    expect(run(['Amount=Qty*Price', 'Tax=Amount*0.05'], 'Qty', row).written).toEqual({ Amount: 20, Tax: 1 });
    // Tax is passed over before Amount has changed, and there is no second round.
    expect(run(['Tax=Amount*0.05', 'Amount=Qty*Price'], 'Qty', row).written).toEqual({ Amount: 20 });
    expect(run(['Amount=Qty*Price'], 'City', row).written).toEqual({});
  });

  it('takes a change of Q for one of Qty too, and a grid for its totals', () => {
    // Changed names are compared as beginnings: "Qty" starts with "Q".
    expect(run(['A=Qty+1'], 'Q', { Qty: 1 }).written).toEqual({ A: 2 });
    const totals = { dgDetail: { Amount: 70, Net_2: 5 } };
    expect(run(['Sum=dgDetail.Total.Amount + dgDetail.Total.Net_2'], 'dgDetail.Total', {}, totals).written).toEqual({ Sum: 75 });
  });

  // A null or blank field is bound as 0, so B+1 gives 1, but a field the row lacks is the empty
  // text, so the same formula gives the text '1'. '1,000' is no number as a whole and stays text,
  // to which 1 is appended.
  it.each([
    ['A=B*1', { B: '' }, 0],
    ['A=B+1', { B: '  ' }, 1],
    ['A=B+1', { B: null }, 1],
    ['A=B+1', {}, '1'],
    ['A=B', {}, ''],
    ['A="No. " + B + constructor', {}, 'No. '],
    ['A=B+1', { B: '1,000' }, '1,0001'],
    ['A=B', { B: `say "it's"\n` }, `say "it's"\n`],
    ['A=B*3', { B: 19.9 }, 59.7],
    ['A=B*1', { B: '9007199254740991' }, 9007199254740991],
    ['A=1/B', { B: 0 }, ''],
    ['A=B*2', { B: 'x' }, ''],
    ['A=數量*2', { 數量: 4 }, 8],
  ])('%s of %j', (formula, row, expected) => expect(run([formula], formula.includes('數') ? '數量' : 'B', row).written.A).toBe(expected));

  it('empties the field of a formula that fails, and goes on', () => {
    // The failed A is written as empty and still counts as changed, so C is computed: the empty
    // text is bound as 0, and 0 + 2 = 2.
    const { written, errors } = run(['A=B*nope(1)', 'C=A+B'], 'B', { B: 2 });
    expect(written).toEqual({ A: '', C: 2 });
    expect(errors).toHaveLength(1);
  });
});
