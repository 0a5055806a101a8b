// Formulas that use what isn't there, or whose results go nowhere.
import type { Options } from '../../data/options';
import type { Row } from '../../data/records';
import { classesOf, lacks, written } from './markup';
import { scriptsSay } from './missing';
import { idOf, tell, whatExists } from './tell';
import type { Vocabulary } from './vocabulary';

/**
 * The members of one formula; another name in it is reported by `checkFormulas`.
 */
const MEMBERS = ['targetField', 'expression'];
/**
 * In `dg.Total.Price` the first group is the grid's id, `dg`, and the second the column's field,
 * `Price`.
 */
const TOTALS = /([\p{L}\p{N}_]+)\.Total\.([\p{L}\p{N}_]+)/gu;
/**
 * Quoted texts are taken out before names are sought, or the words in them would pass for fields.
 */
const TEXTS = /'[^']*'|"[^"]*"/g;
/** Names that are neither called nor parts of others, nor have any. */
const NAMES = /(?<![\p{L}\p{N}_$.])[\p{L}_$][\p{L}\p{N}_$]*(?![\p{L}\p{N}_$]|\s*[(.])/gu;

/**
 * Anything but a list counts as no formulas, so the loops over it need no check of their own.
 */
const formulasIn = ({ columns }: Options): Options[] => (Array.isArray(columns) ? columns : []);

const isGrid = (words: Vocabulary, element: Element): boolean => element.matches(classesOf(words, 'datagrid'));

const columnsOf = (words: Vocabulary, grid: Element): Options[] =>
  [...grid.querySelectorAll(words.parts.datagrid.find)].map((cell) => written(words, cell));

/** The fields of a form or grid that results can be written to. */
function targetsIn(words: Vocabulary, bound: Element): string[] {
  // A grid is written to through its columns, a form through whatever carries a name.
  if (isGrid(words, bound)) return columnsOf(words, bound).map(({ field }) => `${field}`);
  return [...bound.querySelectorAll('[name]')].map((field) => `${field.getAttribute('name')}`);
}

/**
 * Words that look like fields to the pattern for names but are values of the language.
 */
const VALUES = ['true', 'false', 'null', 'undefined', 'NaN', 'Infinity'];

/** A name that the record lacks counts as nothing. A script of the page may bring it. */
function checkNames(element: Element, options: Options, held: readonly string[]): void {
  const formulas = formulasIn(options);
  // The targets of all formulas count as known, since one formula may go on with the result of
  // another. The set keeps a name from being listed twice.
  const known = [...new Set([...held, ...formulas.map(({ targetField }) => `${targetField}`)])];
  // From `Price * Math.round(Rate) + 'Net'` only `Price` and `Rate` are left: the text is removed,
  // `Math` has a part and `round` is one.
  for (const { targetField, expression } of formulas)
    for (const [name] of `${expression}`.replace(TEXTS, '').matchAll(NAMES))
      if (![...known, ...VALUES].includes(name) && !scriptsSay(name))
        tell(`fieldonblur ${idOf(element)} formula for "${targetField}"`, `there is no field "${name}"${whatExists(name, known)}`);
}

function checkTotals(words: Vocabulary, where: string, expression: string): void {
  for (const [total, id, field] of expression.matchAll(TOTALS)) {
    const grid = document.getElementById(id);
    // An element with that id that is no grid counts as missing. Without a grid there are no
    // columns to look at, so the next total follows.
    if (!grid || !isGrid(words, grid)) {
      const ids = [...document.querySelectorAll(classesOf(words, 'datagrid'))].map((one) => one.id);
      tell(where, `it uses "${total}", and this page has no such grid${whatExists(id, ids)}`);
      continue;
    }
    const columns = columnsOf(words, grid);
    const column = columns.find((one) => one.field === field);
    const { totalMode } = written(words, grid);
    const needs = "the column needs total:'sum', and its grid totalMode:'page'";
    // The order matters: a column must exist before its `total` is read, and the grid's
    // `totalMode` is of interest only once the column has a total. So each use gets one message,
    // about the first thing in the way.
    if (!column)
      tell(
        where,
        `it uses "${total}", and the grid has no such column${whatExists(
          field,
          columns.map((one) => `${one.field}`),
        )}`,
      );
    else if (!column.total || column.total === 'none') tell(where, `it uses "${total}", which is never there: ${needs}`);
    else if (totalMode === 'all') tell(where, `it uses "${total}", which follows no entry: ${needs}`);
  }
}

/** `membersOf` answers the fields that a form's record has. */
export function checkFormulas(
  words: Vocabulary,
  element: Element,
  where: string,
  options: Options,
  membersOf: (form: Element) => string[],
): void {
  // Without the option this looks for an id `undefined` and normally finds nothing. The members
  // and totals of the formulas are still checked then; targets and names are not.
  const bound = document.getElementById(`${options.bindingObject}`);
  if (lacks(words, element, 'bindingObject')) tell(where, `it needs a bindingObject. ${words.controls.fieldonblur.options.bindingObject}`);
  for (const formula of formulasIn(options)) {
    const { targetField, expression } = formula;
    const own = `${where} formula for "${targetField}"`;
    for (const name of Object.keys(formula))
      if (!MEMBERS.includes(name)) tell(own, `"${name}" is read by nothing${whatExists(name, MEMBERS)}`);
    const targets = bound ? targetsIn(words, bound) : [];
    // With no targets found there is nothing to compare with, so a missing or empty form doesn't
    // bring a warning for each formula.
    if (targetField && targets.length && !targets.includes(`${targetField}`))
      tell(own, `${idOf(bound)} has no such field to show the result${whatExists(`${targetField}`, targets)}`);
    checkTotals(words, own, `${expression}`);
  }
  // The names in a grid's formulas wait for `checkFormulaNames`, which is given rows.
  if (bound && !isGrid(words, bound)) checkNames(element, options, membersOf(bound));
}

/** In a grid the row has more than its columns show. */
export function checkFormulaNames(words: Vocabulary, source: string, rows: readonly Row[]): void {
  for (const element of document.querySelectorAll(classesOf(words, 'fieldonblur'))) {
    const options = written(words, element);
    const bound = document.getElementById(`${options.bindingObject}`);
    // Fields of all the rows and the columns count together: a formula may use `Cost` from the row
    // though no column shows it.
    if (bound && isGrid(words, bound) && written(words, bound).remoteName === source)
      checkNames(element, options, [...rows.flatMap(Object.keys), ...targetsIn(words, bound)]);
  }
}
