// Fields computed from other fields and from totals of grids.
import { evaluate } from './expression';
import { owns, type Row, valueIn } from './records';
import { rounded } from './rowset/figures';

export interface FormulaField {
  /** The field that receives the result. */
  targetField?: string;
  expression?: string;
}

/** Somebody else has changed the field beside the `own` changes of its user: only what is computed from these, too, follows. */
export interface Beside {
  own: readonly string[];
  /** Where these wait, in a grid. */
  row?: Row;
}

const RUNS = /[\p{L}\p{N}_.]+/gu;
const FIELD = /^\p{L}[\p{L}\p{N}_]*$/u;
const TOTAL = /^(\p{L}[\p{L}\p{N}_]*)\.Total\.[\p{L}\p{N}_]+$/u;

const runsOf = ({ expression }: FormulaField): string[] => `${expression ?? ''}`.match(RUNS) ?? [];

/** The grids whose totals a formula uses. */
const gridsIn = (formula: FormulaField): string[] => runsOf(formula).flatMap((run) => TOTAL.exec(run)?.[1] ?? []);

/** What a formula uses begins with one of the changed names: "dgDetail.Total" also stands for each total of that grid. */
const uses = (formula: FormulaField, changed: readonly string[]): boolean =>
  runsOf(formula).some((run) => changed.some((name) => run.startsWith(name)));

/** Those that use one of these fields. */
export const formulasWith = (formulas: readonly FormulaField[], fields: readonly string[]): FormulaField[] =>
  formulas.filter((formula) => uses(formula, fields));

/** A field as formulas see it: a number where its whole text is one, an empty one 0; a field that the row lacks is the empty text. */
function bound(row: Row, name: string): unknown {
  const value = valueIn(row, name);
  if (value === undefined) return '';
  const text = `${value ?? ''}`;
  const number = Number(text);
  return Number.isNaN(number) ? text : number;
}

function result(value: unknown): unknown {
  if (typeof value !== 'number') return value ?? '';
  return Number.isFinite(value) ? rounded(value) : '';
}

export interface FormulaContext {
  /** The present row, asked for once and only when a formula is computed. */
  row(): Row;
  /** Nothing while the grid's rows have not been read: formulas with its totals wait until these are told as changed. */
  totalOf(grid: string): Row | undefined;
  write(field: string, value: unknown): void;
  failed(error: unknown): void;
}

/** Names are known when the formula itself mentions them as a field or a grid's total, or the row has them. */
function compute(formula: FormulaField, row: Row, totalOf: FormulaContext['totalOf']): unknown {
  const runs = runsOf(formula);
  const grids = gridsIn(formula);
  return evaluate(formula.expression ?? '', (name) => {
    if (grids.includes(name)) return { Total: totalOf(name) };
    if (owns(row, name) || (FIELD.test(name) && runs.includes(name))) return bound(row, name);
    throw new ReferenceError(`${name} is not defined`);
  });
}

/** Computes the formulas that use the changed field, in their order; a result counts as a change for those that follow. */
export function recompute(formulas: readonly FormulaField[], field: string, { row, totalOf, write, failed }: FormulaContext): void {
  const changed = [field];
  let present: Row | undefined;
  for (const formula of formulas) {
    const { targetField } = formula;
    if (!targetField || !uses(formula, changed) || !gridsIn(formula).every((grid) => totalOf(grid))) continue;
    present ??= { ...row() };
    let value: unknown = '';
    try {
      value = result(compute(formula, present, totalOf));
    } catch (error) {
      failed(error);
    }
    changed.push(targetField);
    present[targetField] = value;
    write(targetField, value);
  }
}
