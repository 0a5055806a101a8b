// What the app's own pages may say in their markup, and those that the server delivers in its handler edition and its alternate style.
import $ from 'jquery';
import { family } from '../core/family';
import { meant } from '../data/meant';
import type { Options } from '../data/options';
import type { Row } from '../data/records';
import sentences from '../reference/app.json';
import { checkCalls } from './advice/calls';
import { checkFormulaNames, checkFormulas } from './advice/formulas';
import { checkMarkup, checkOptions, lacks, misplaced, written } from './advice/markup';
import { checkMatches } from './advice/matches';
import { checkTies, type Ties } from './advice/missing';
import { checkRows } from './advice/rows';
import { checkButton, checkFormat, checkLabel, checkNeeds, rulesOf } from './advice/rules';
import { idOf, tell, whatExists } from './advice/tell';
import { byId, knownOf, ofControls, untold, type Vocabulary } from './advice/vocabulary';

/**
 * Taken once, when this module loads, so the family must be settled before that. The skin is asked
 * for anew at each check.
 */
const { edition = 'app', marker } = family();
const CONTROLS = ofControls(sentences, edition);
/**
 * Depends on the edition; the datagrid check below asks it whether columns have a total at all.
 */
const COLUMN = knownOf(sentences, 'datagrid column', edition);
const { title, required, validType, readonly } = sentences['form field'];
/**
 * Options that belong to a field's label. The vocabulary and the form check both use this list to
 * tell an author who wrote them at the control.
 */
const AT_LABEL = ['defaultValue', 'required', 'validType'];
const FORMATS = sentences['column format'];
const OPERATIONS = { datagrid: sentences['datagrid operation'], form: sentences['form operation'] };

const checkRules = rulesOf(sentences);

/**
 * Checks the editor of one column. `fields` are the columns of its grid, the only places that a
 * lookup in the editor can fill.
 */
function checkEditor(
  where: string,
  element: Element,
  editor: { type?: string; options?: Options } | string | undefined,
  fields: string[],
): void {
  // A text such as 'numberbox' gets this one message; the next line then treats it as an editor
  // without type and options, so nothing more follows.
  if (typeof editor === 'string') tell(where, `editor is the text "${editor}"; it is written editor:{type:'${editor}'}`);
  const { type = '', options } = typeof editor === 'object' ? editor : {};
  const near = meant(type, Object.keys($.fn.datagrid.defaults.editors ?? {})); // any other word stands for none
  if (near) tell(where, `there is no editor "${type}"; did you mean "${near}"?`);
  // Only types that the vocabulary describes can have their options checked. The matches below are
  // looked at for any type, as they depend on the options alone.
  if (options && CONTROLS[type]) checkOptions(words, element, `${where} editor`, CONTROLS[type], options);
  if (options) checkMatches(`${where} editor`, options, fields);
}

function checkButtons(type: 'datagrid' | 'form', where: string, buttons: JQuery): void {
  // The names come from the plug-in as it is loaded, and the sentences from the JSON. Both are
  // passed on, as a method may exist without being meant for authors: insertRow is reported in
  // favour of insert_row.
  const operations = Object.keys($.fn[type].methods);
  for (const button of buttons.get()) checkButton(where, type, $(button).text(), read(button).onclick, operations, OPERATIONS[type]);
}

/**
 * The checks here read options through this and not with $.parseOptions directly. `words` is
 * declared further down, which works because nothing calls this while the module loads.
 */
const read = (element: Element): Options => written(words, element);

const namesIn = (form: Element): string[] => [...form.querySelectorAll('[name]')].map((field) => `${field.getAttribute('name')}`);

/** The members of the record that a form shows. */
const membersOf = (form: Element): string[] => [
  ...namesIn(form),
  ...[...form.querySelectorAll('.form-field')].flatMap((label) => (read(label).field as string | undefined) ?? []),
];

/** A new row takes values from the record whose details it belongs to: `masters` are the ids of the forms that show this. */
function checkParent(where: string, rule: unknown, masters: unknown[]): void {
  // For parent['Nmae'] this gives "Nmae". Any other rule, or none, leaves the field empty, and
  // then nothing is told.
  const [, field = ''] = /^parent\[\s*['"]([^'"]*)/.exec(`${rule ?? ''}`) ?? [];
  // Ids without an element fall out, and so do elements that aren't forms: parentObject may also
  // name a grid.
  const forms = masters.flatMap((id) => document.getElementById(`${id}`) ?? []).filter((one) => one.matches(`.${marker}form`));
  const known = forms.flatMap(membersOf);
  // Without a form there is nothing to compare with, so it stays silent. If #df holds an input
  // Name and a label for CITY, parent['Town'] is told and parent['CITY'] isn't; the message lists
  // names of controls before those of labels.
  if (field && forms.length && !known.includes(field))
    tell(where, `defaultValue takes "${field}" from ${idOf(forms[0])}, which has no such field${whatExists(field, known)}`);
}

/** The options of the grids that open a form. */
const openersOf = ({ id }: Element): Options[] =>
  [...document.querySelectorAll(`.${marker}datagrid`)].map(read).filter(({ editForm }) => editForm === id);

/**
 * What the shared checks need to know about these pages: how options are read, which ones exist,
 * what their values refer to, and a check of its own for some controls. The functions in it use
 * `words` themselves, which is fine as they run only later.
 */
const words: Vocabulary = {
  ...byId,
  marker,
  attribute: 'data-options',
  /** Work lists and the maps in rows have options of their own, and cards and push messages a class of their own. */
  except: '.flowgrid, .tarn-card, .tarn-msgpush, td .bootstrap-geomap:not([name])',
  read: (element) => $.parseOptions(element),
  controls: CONTROLS,
  any: {
    options: { ...untold('width height left top minWidth maxWidth minHeight maxHeight onclick'), title, required, validType, readonly },
  },
  condition: knownOf(sentences, 'condition record'),
  parts: {
    datagrid: {
      find: 'thead th[data-options]',
      called: 'column',
      known: COLUMN,
    },
    form: {
      find: 'label.form-field',
      called: 'field',
      known: knownOf(sentences, 'form field', edition),
    },
  },
  // Concerns only the three options of labels, and only at a form control; elsewhere such a name
  // is judged like any other.
  placeOf: (name, element) => (AT_LABEL.includes(name) && element.matches('.form-control') ? 'label' : undefined),
  functions: Object.fromEntries(
    ['formatValue', 'formatDisplay'].map((name) => [name, `it is written formatter:$.fn.datagrid.methods.${name},`]),
  ),
  links: {
    editForm: 'form',
    queryObj: 'form',
    parentObject: 'form datagrid',
    bindingObject: 'form datagrid',
    targetDataGrid: 'datagrid',
  },
  needs: marker === 'semantic-' ? ['valueField'] : ['valueField', 'textField'], // there lookups show the value itself
  fields: /Field$/,
  checks: {
    fieldonblur: (element, where, options) => checkFormulas(words, element, where, options, membersOf),
    datagrid(grid, where, all) {
      const { pagination, pageSize } = all;
      const cells = [...grid.querySelectorAll(words.parts.datagrid.find)];
      // Asks `lacks` and not `all.totalMode`: if the grid's text can't be read, the option is
      // absent from `all` though the author may have written it.
      const isTotalled = !lacks(words, grid, 'totalMode');
      const fields = cells.map((cell) => `${read(cell).field}`);
      for (const cell of cells) {
        const options = read(cell);
        const column = `${where} column "${options.field}"`;
        checkRules(column, options);
        checkParent(column, options.defaultValue, [all.parentObject]);
        // In an edition whose columns have no total, the option is blanked first, so that nobody
        // is told what a total needs.
        checkNeeds(
          column,
          'total' in COLUMN.options ? options : { ...options, total: undefined },
          isTotalled,
          sentences['datagrid column'],
        );
        // Only formatValue reads the format as checkFormat understands it, so a column with a
        // function of its own may write there what it likes.
        if (options.formatter === $.fn.datagrid.methods.formatValue)
          checkFormat(column, options.format, FORMATS, (value) => $.getFormatValue(value, {}, `${options.format}`));
        checkEditor(column, cell, options.editor as object | string | undefined, fields);
        // The first condition matters where the method doesn't exist: a column without a formatter
        // would then equal it, undefined being the same as undefined.
        if (options.formatter && options.formatter === $.fn.datagrid.methods.formatDisplay && !options.relation)
          tell(column, `formatDisplay needs a relation. ${sentences['datagrid column'].relation}`);
      }
      if (pagination && !pageSize) tell(where, 'pagination needs a pageSize; without one all rows are read');
      const { toolbar, tool } = family().skin.grid;
      checkButtons('datagrid', where, toolbar(grid as HTMLElement).find(tool));
    },
    // Outside a form there is no record whose controls could be compared, so such a lookup is
    // passed over.
    refval(field, where, options) {
      const form = field.closest(`.${words.marker}form`);
      if (form) checkMatches(where, options, namesIn(form));
    },
    form(form, where) {
      // A form gets its master by way of the grid that opens it: if #dg has parentObject:'df' and
      // editForm:'dfLine', the values of parent[...] in #dfLine come from #df.
      const masters = openersOf(form).map(({ parentObject }) => parentObject);
      for (const label of form.querySelectorAll(words.parts.form.find)) {
        const options = read(label);
        checkRules(`${where} field "${options.field}"`, options);
        checkParent(`${where} field "${options.field}"`, options.defaultValue, masters);
        checkLabel(where, form, options);
      }
      for (const control of form.querySelectorAll('[name][data-options]')) {
        const own = read(control);
        const [label] = family().skin.form.labelOf(control);
        const isPlain = !control.matches(`[class*="${marker}"]`); // of others their own options are looked at
        // A defaultValue is told here only for plain controls, as placeOf covers the others. The
        // other two are told for both kinds, but only if there is a label that doesn't have them
        // already; a control without a label may carry required itself.
        for (const name of AT_LABEL)
          if (name in own && (name === 'defaultValue' ? isPlain : label && !(name in read(label))))
            tell(`${where} field "${control.getAttribute('name')}"`, misplaced(name, 'label'));
      }
      for (const place of form.querySelectorAll('.form-editor')) {
        // One control with the class is enough for the whole place, so additional inputs beside it
        // aren't reported.
        const field = place.querySelector('.form-control') ? undefined : place.querySelector('input, select, textarea');
        if (field)
          tell(where, `the field "${field.getAttribute('name') ?? field.id}" lacks the class "form-control": nobody fills or stores it`);
      }
      for (const label of form.querySelectorAll('label[data-options]:not(.form-field)'))
        tell(where, `the label "${label.textContent?.trim()}" lacks the class "form-field": its data-options are read by nothing`);
      const { toolbar, isDialog } = family().skin.form;
      checkButtons('form', where, $(form).find(toolbar).find(family().skin.grid.tool));
      if (form.querySelector('.modal-dialog') && !isDialog(form)) tell(where, 'a dialog needs the class "modal"');
    },
  },
};

const CHANGES = ['editForm', 'editOnEnter', 'editCommandVisible', 'deleteCommandVisible'];

/**
 * Compares the whole onclick with the names, so a button that runs a function of the page doesn't
 * count as one that saves or changes.
 */
const runs = (buttons: JQuery, ...operations: string[]): boolean =>
  buttons
    .find(family().skin.grid.tool)
    .get()
    .some((button) => operations.includes(`${read(button).onclick}`));

const ties: Ties = {
  // A readonly grid never counts as changeable, whatever else it has. grid('autoApply:false') in
  // the tests has none of the CHANGES, but its insert_row button makes it changeable; as no button
  // runs submit, its author is told that nobody saves.
  changes: (grid, options) =>
    !options.readonly &&
    (CHANGES.some((name) => options[name]) ||
      runs(family().skin.grid.toolbar(grid as HTMLElement), 'insert_row', 'edit_row', 'delete_row')),
  saves: (grid) => runs(family().skin.grid.toolbar(grid as HTMLElement), 'submit'),
  isHidden: (form) => family().skin.form.isDialog(form),
  // Any one of the three will do: the icons of a flow, an element with the class form-submit, or a
  // toolbar button that runs submit.
  hasSubmit: (form, { isShowFlowIcon }) =>
    !!isShowFlowIcon || !!form.querySelector('.form-submit') || runs($(form).find(family().skin.form.toolbar), 'submit'),
};

/**
 * The order decides in which order messages appear, and the tests compare that order.
 */
export function checkPage(): void {
  checkMarkup(words);
  checkTies(words, ties);
  // A name without a plug-in, or a plug-in without methods, yields an empty list and no error.
  checkCalls((name) => Object.keys(($.fn as unknown as Record<string, { methods?: object } | undefined>)[name]?.methods ?? {}));
}

/**
 * For the moment when rows of a source are there: only they show which fields exist, so checkPage
 * can't judge these names.
 */
export function checkFields(source: string, rows: readonly Row[]): void {
  checkRows(words, source, rows);
  checkFormulaNames(words, source, rows);
}
