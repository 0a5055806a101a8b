// What desktop pages may say in their markup.
import $ from 'jquery';
import type { Options } from '../data/options';
import type { Row } from '../data/records';
import { lookupOf } from '../desktop/grid/cells';
import type { DataColumn } from '../desktop/grid/types';
import { page } from '../desktop/page';
import { parseOptions } from '../kit/control/registry';
import type { ButtonOptions } from '../kit/desktop/button';
import { call, controlNamed, fieldTypes, optionsOf } from '../kit/desktop/control';
import { found } from '../kit/desktop/grid/grid';
import { MARKER, marked } from '../kit/desktop/names';
import sentences from '../reference/desk.json';
import { checkCalls } from './advice/calls';
import { checkMarkup as check, checkOptions, lacks, written } from './advice/markup';
import { checkMatches } from './advice/matches';
import { checkTies, type Ties } from './advice/missing';
import { checkRows } from './advice/rows';
import { checkButton, checkFormat, checkLabel, checkNeeds, rulesOf } from './advice/rules';
import { idOf, tell, whatExists } from './advice/tell';
import { byId, type Known, knownOf, ofControls, type Part, together, untold, type Vocabulary } from './advice/vocabulary';

/**
 * What field controls share is taken out of the table of controls, because it is no control
 * itself. It is joined to an editor's own options in `checkEditor` and tells misplaced label
 * options in `placeOf`.
 */
const { fields: shared, ...CONTROLS } = ofControls(sentences);
/**
 * The keys are the types that `checkButtons` takes, so another control with a bar needs an entry
 * here as well.
 */
const OPERATIONS = { datagrid: sentences['datagrid operation'], form: sentences['form operation'] };
const checkRules = rulesOf(sentences);

/** What the markup within some of them says of its parts. */
const part = (known: Known): Part => ({
  find: ':scope > [data-options], :scope > .region > [data-options]',
  called: 'part',
  known,
});
/**
 * Keyed by the control that the parts belong to. The grid's selector reaches the head within
 * `.datagrid-main` only: frozen columns lie elsewhere, and `checkGrid` checks those itself.
 * Widening the selector would report their mistakes twice.
 */
const PARTS: Record<string, Part> = {
  layout: part(together(CONTROLS.panel, { options: sentences['layout region'] })), // the layout itself names a misspelt region
  tabs: part(knownOf(sentences, 'tabs tab')),
  menu: part(knownOf(sentences, 'menu entry')),
  datagrid: {
    find: '.datagrid-main > thead th[data-options]',
    called: 'column',
    known: knownOf(sentences, 'datagrid column'),
  },
  form: { find: '.form-field[data-options]', called: 'label', known: knownOf(sentences, 'form label') },
};

/**
 * Empty for a type that isn't registered, so callers can search the list without asking first.
 */
const methodsOf = (type: string): string[] => Object.keys(controlNamed(type)?.methods ?? {});

/** A grid's columns that show a field as it is, whether the markup or a script has them. One with a formatter of the page's own need not. */
function plainColumns(grid: Element): Options[] {
  // Formatters are compared by identity with the grid's own methods. A column whose formatter is
  // one of them still shows its field; with another function it may show anything, so it is left
  // out.
  const own: unknown[] = Object.values(controlNamed('datagrid')?.methods ?? {});
  return call('datagrid', grid, 'getColumnFields').flatMap((field) => {
    const { formatter, checkbox, expander, command } = call('datagrid', grid, 'getColumnOption', field) ?? {};
    // An empty list drops the column from the result. Check boxes, expanders and commands show no
    // field; a column without any options found counts as plain.
    return checkbox || expander || command || (formatter && !own.includes(formatter)) ? [] : [{ field }];
  });
}

/** Cells know some fields by other names. */
const EDITORS: Record<string, string> = { datebox: 'datepicker', options: 'selectoptions' };

/**
 * `fields` are the names in the record that the cell belongs to. A column without an editor passes
 * through here silently, since its type is no string.
 */
function checkEditor(where: string, title: Element, editor: unknown, fields: readonly string[]): void {
  // An editor is written as a name or as an object: `'text'` becomes `{ type: 'text' }`, and
  // `null`, whose `typeof` is "object" too, becomes an empty object.
  const { type, options } = (typeof editor === 'object' ? (editor ?? {}) : { type: editor }) as { type?: unknown; options?: Options };
  const known = [...new Set([...Object.keys((controlNamed('datagrid')?.defaults.editors as object | undefined) ?? {}), ...fieldTypes])];
  if (typeof type !== 'string') return;
  if (!known.includes(type)) tell(where, `there is no editor "${type}"${whatExists(type, known)}`);
  // A cell's `datebox` is checked against the options of `datepicker`, by way of `EDITORS`. A type
  // that is not in the table is looked up under its own name, and if nothing is known of it, its
  // options can't be judged below.
  const own = CONTROLS[EDITORS[type] ?? type];
  if (!options) return;
  checkRules(`${where} editor`, options);
  // With no fields to compare with, each target would seem to be lacking, so the matches are left
  // alone.
  if (fields.length) checkMatches(`${where} editor`, options, fields);
  if (own) checkOptions(words, title, `${where} editor`, together(shared, own), options);
}

/** The buttons of a control's own bar. */
function checkButtons(type: 'datagrid' | 'form', where: string, toolbar: unknown): void {
  // A toolbar may also be given as something other than a selector; then there are no buttons to
  // look through here, and no element to miss.
  const buttons = typeof toolbar === 'string' ? $(toolbar).find(marked('linkbutton')).get() : [];
  if (toolbar && typeof toolbar === 'string' && !$(toolbar).length)
    tell(where, `toolbar is "${toolbar}", and this page has no such element`);
  // Operations come from the methods in the code and from the described ones; a button may run one
  // from either list.
  const operations = [...methodsOf(type), ...Object.keys(OPERATIONS[type])];
  for (const button of buttons) {
    const { onclick, text = '' } = optionsOf<ButtonOptions>(button, 'linkbutton') ?? {};
    checkButton(where, type, text, onclick, operations, OPERATIONS[type]);
  }
}

/** What a column with the formatter `formatValue` names: a format, or the drill-down that makes its links. */
function checkFormatOf(column: string, { format, formatter }: Options): void {
  // With another formatter the format isn't judged here, nor is one that is no text.
  if (formatter !== 'formatValue' || typeof format !== 'string') return;
  if (!format.startsWith('drilldown'))
    checkFormat(column, format, sentences['column format'], (value) => page.getFormatValue.call(undefined, value, format));
  else {
    // `'drilldown,#to'` gives "#to". A bare `'drilldown'` has no second piece, so the class of
    // drilldowns is the target, and one such element anywhere on the page is enough.
    const target = format.split(/[;,]/)[1] ?? marked('drilldown');
    // Those without an id are left out, as a format couldn't name them by one.
    const known = [...document.querySelectorAll(marked('drilldown'))].flatMap(({ id }) => (id ? [`#${id}`] : []));
    // An element that exists but is no drilldown is told as well, because `is` tests the class and
    // not mere presence.
    if (!$(target).is(marked('drilldown')))
      tell(column, `its links are made by the drilldown "${target}", and this page has none${whatExists(target, known)}`);
  }
}

function checkGrid(grid: Element, where: string, { toolbar, rowToolItems, ...options }: Options): void {
  const isTotalled = !lacks(words, grid, 'totalMode');
  // One that has not started has its columns to itself.
  for (const title of (grid.closest('.datagrid-parts') ?? grid).querySelectorAll('thead th[data-options]')) {
    // These are the options as the markup has them, so a formatter in quotes is still a text here
    // and can be compared by name.
    const own = written(words, title);
    const column = `${where} column "${own.field}"`;
    // The general check doesn't reach frozen columns, whose heads stand outside `.datagrid-main`.
    if (title.closest('.datagrid-frozen')) checkOptions(words, title, column, PARTS.datagrid.known);
    const { editor, formatter } = own;
    // A source or a fixed list of items is enough for `formatDisplay`; a look-up with neither
    // counts as no relation.
    const lookup = lookupOf(own as unknown as DataColumn);
    if (formatter === 'formatDisplay' && !lookup?.remoteName && !lookup?.items)
      tell(column, `formatDisplay needs a relation. ${sentences['datagrid column'].relation}`);
    checkEditor(column, title, editor, call('datagrid', grid, 'getColumnFields'));
    checkRules(column, own);
    checkFormatOf(column, own);
    checkNeeds(column, own, isTotalled, sentences['datagrid column']);
    const formatters = ['formatValue', 'formatDisplay'];
    if (typeof formatter === 'string' && !methodsOf('datagrid').includes(formatter))
      tell(
        column,
        `there is no formatter "${formatter}"${whatExists(formatter, formatters)} (a function of the page stands without quotes)`,
      );
  }
  checkButtons('datagrid', where, toolbar);
  // Just the first of the commands that are set is named, since one `rowToolItems` serves them
  // together. An empty list is enough: `[]` is truthy.
  const asked = ['viewCommandVisible', 'editCommandVisible', 'deleteCommandVisible'].filter((name) => options[name]);
  if (asked.length && !rowToolItems) tell(where, `${asked[0]} needs rowToolItems:[]`);
}

/** What is named like a field, and is no control: nobody fills it or stores what is typed there. */
const PLAIN = 'input[name]:not(.textbox-value, [type=file]), select[name], textarea[name]';

function checkForm(form: Element, where: string, { remoteName, toolbar, buttons, showFlowItems }: Options): void {
  if (typeof buttons === 'string' && buttons && !$(buttons).length)
    tell(where, `buttons is "${buttons}", and this page has no such element`);
  // Only spans with no class attribute at all are meant. Those with the class `form-field` are
  // checked in the next loop.
  for (const label of form.querySelectorAll('td > span[data-options]:not([class])'))
    tell(where, `the label "${label.textContent?.trim()}" lacks the class "form-field": its data-options are read by nothing`);
  // The buttons of work items come with a script of their own.
  if (showFlowItems && !('flow' in window))
    tell(where, 'showFlowItems needs a page of the kind "desktop-flow": the tag of its scripts says so');
  for (const label of form.querySelectorAll(PARTS.form.find)) {
    checkRules(`${where} label`, written(words, label));
    checkLabel(where, form, written(words, label));
  }
  // Controls are found by `textboxname`, which holds the name of their field; a plain input has
  // none and is dealt with at the end.
  for (const field of form.querySelectorAll('[textboxname][data-options]'))
    checkRules(`${where} field "${field.getAttribute('textboxname')}"`, written(words, field));
  checkButtons('form', where, toolbar);
  // One selector for the marker classes of the field types. It finds controls without a name, and
  // keeps a control that hasn't started from being taken for a plain input.
  const controls = fieldTypes.map(marked).join();
  // A form without `remoteName` has no record to fill or store, so names don't matter and the loop
  // gets an empty list. Fields inside a grid belong to that grid's rows.
  for (const field of remoteName ? form.querySelectorAll(`:is(${controls}):not([name], [textboxname])`) : [])
    if (!field.closest('.datagrid')) tell(where, `a field ${idOf(field)} has no name: a record neither fills it nor stores it`);
  // One whose options can't be read has not started.
  for (const field of remoteName ? form.querySelectorAll<HTMLInputElement>(PLAIN) : [])
    if (!field.closest('.datagrid') && !field.matches(controls))
      tell(where, `the field "${field.name}" is no control: a record neither fills it nor stores it`);
}

/**
 * Inside a grid there is nothing to do: `checkEditor` compares the look-ups of cells with the
 * grid's own columns. In a form the targets must be among the names of its controls.
 */
function checkLookup(field: Element, where: string, options: Options): void {
  const form = field.closest('.datagrid') ? null : field.closest(marked('form'));
  const names = [...(form?.querySelectorAll('[textboxname]') ?? [])].map((one) => `${one.getAttribute('textboxname')}`);
  if (form) checkMatches(where, options, names);
}

/**
 * The functions above use this table although it is set only here, and it names them in turn. That
 * works because none of them runs while the module loads: `checkMarkup` and `checkFields` start
 * them later.
 */
const words: Vocabulary = {
  ...byId,
  marker: MARKER,
  attribute: 'data-options',
  // For a grid, `columns` is replaced by its plain columns, reduced to their fields. Columns that
  // a script made are thus included, and those that the page draws in its own way can't be told to
  // lack a field.
  read(element) {
    const options = parseOptions(element);
    return element.matches(marked('datagrid')) ? { ...options, columns: plainColumns(element) } : options;
  },
  controls: CONTROLS,
  any: { options: untold('width height left top minWidth maxWidth minHeight maxHeight') },
  condition: knownOf(sentences, 'condition record'),
  parts: PARTS,
  // Returns where a misplaced option belongs, or nothing when it isn't misplaced. `defaultValue`
  // at a named control gives "label"; `required` at a label gives "control". `defaultValue` is
  // decided first, so that it is never told at a label, even if fields share it.
  placeOf(name, element) {
    if (name === 'defaultValue') return element.matches('[textboxname]') ? 'label' : undefined;
    return element.matches('.form-field') && name in shared.options ? 'control' : undefined;
  },
  links: { editForm: 'form', queryObj: 'form', parentObject: 'form datagrid' },
  named: ['formatter'],
  needs: ['valueField', 'textField'],
  fields: /Field$/,
  checks: { datagrid: checkGrid, form: checkForm, refval: checkLookup },
};

/**
 * Either of these options lets a user change rows without a button in the bar.
 */
const CHANGES = ['editForm', 'editOnEnter'];

/**
 * The `onclick` is compared as text, so a button without one gives "undefined" and one with a
 * function gives its source; neither equals the name of an operation.
 */
const runs = (bar: unknown, ...operations: string[]): boolean =>
  found(bar)
    .find(marked('linkbutton'))
    .get()
    .some((button) => operations.includes(`${optionsOf<ButtonOptions>(button, 'linkbutton')?.onclick}`));

const ties: Ties = {
  // `readonly` outweighs the rest: such a grid has nothing to save, whatever its bar or form
  // offers.
  changes: (_, options) =>
    !options.readonly && (CHANGES.some((name) => options[name]) || runs(options.toolbar, 'insert_row', 'edit_row', 'delete_row')),
  saves: (_, { toolbar }) => runs(toolbar, 'submit'),
  // A form may be hidden by a dialog element around it or by `closed` in its own options.
  isHidden: (form) => !!form.closest('dialog') || !!written(words, form).closed,
  // Buttons may stand in the form or in a bar elsewhere, hence the form is added to what `buttons`
  // finds. With `showFlowItems` the work items bring their own buttons, so none is looked for.
  hasSubmit: (form, { buttons, toolbar, showFlowItems }) =>
    !!showFlowItems || !!found(buttons).add(form).find('.form-submit').length || runs(toolbar, 'submit', 'apply'),
};

/**
 * To be called after the controls have started, as grids are asked for their columns. Single
 * elements are told first, then how they work together, then what scripts call; the tests compare
 * the warnings in this order.
 */
export function checkMarkup(): void {
  check(words);
  checkTies(words, ties);
  checkCalls(methodsOf);
}

/** Whether the rows of a source hold the fields that are asked for. */
export const checkFields = (source: string, rows: readonly Row[]): void => checkRows(words, source, rows);
