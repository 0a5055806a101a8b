// What the app's own pages may say in their markup, and those that the server delivers in its handler edition and its alternate style.
import $ from 'jquery';
import { family } from '../core/family';
import { meant } from '../data/meant';
import type { Options } from '../data/options';
import type { Row } from '../data/records';
import sentences from '../reference/app.json';
import { checkCalls } from './advice/calls';
import { checkFormulaNames, checkFormulas } from './advice/formulas';
import { checkMarkup, checkOptions } from './advice/markup';
import { checkRows } from './advice/rows';
import { checkButton, checkFormat, checkLabel, checkNeeds, rulesOf } from './advice/rules';
import { tell } from './advice/tell';
import { byId, knownOf, ofControls, untold, type Vocabulary } from './advice/vocabulary';

const { title, required, validType, readonly } = sentences['form field'];
const CONTROLS = ofControls(sentences);
const FORMATS = sentences['column format'];
const OPERATIONS = { datagrid: sentences['datagrid operation'], form: sentences['form operation'] };

const checkRules = rulesOf(sentences);

function checkEditor(where: string, element: Element, editor?: { type?: string; options?: Options }): void {
  const { type = '', options } = editor ?? {};
  const near = meant(type, Object.keys($.fn.datagrid.defaults.editors ?? {})); // any other word stands for none
  if (near) tell(where, `there is no editor "${type}"; did you mean "${near}"?`);
  if (options && CONTROLS[type]) checkOptions(words, element, `${where} editor`, CONTROLS[type], options);
}

function checkButtons(type: 'datagrid' | 'form', where: string, buttons: JQuery): void {
  const operations = Object.keys($.fn[type].methods);
  for (const button of buttons.get()) checkButton(where, type, $(button).text(), read(button).onclick, operations, OPERATIONS[type]);
}

function read(element: Element): Options {
  try {
    return $.parseOptions(element);
  } catch {
    return {};
  }
}

const words: Vocabulary = {
  ...byId,
  marker: '',
  attribute: 'data-options',
  /** Work lists have operations and options of their own, and cards their own class. */
  except: '.flowgrid, .tarn-card',
  read,
  controls: CONTROLS,
  any: {
    options: { ...untold('width height left top minWidth maxWidth minHeight maxHeight onclick'), title, required, validType, readonly },
  },
  condition: knownOf(sentences, 'condition record'),
  parts: {
    datagrid: {
      find: 'thead th[data-options]',
      called: 'column',
      known: knownOf(sentences, 'datagrid column'),
    },
    form: {
      find: 'label.form-field',
      called: 'field',
      known: knownOf(sentences, 'form field'),
    },
  },
  links: {
    editForm: 'form',
    queryObj: 'form',
    parentObject: 'form datagrid',
    bindingObject: 'form datagrid',
    targetDataGrid: 'datagrid',
  },
  fields: /Field$/,
  checks: {
    fieldonblur: (_, where, options) => checkFormulas(words, where, options),
    datagrid(grid, where, all) {
      const { pagination, pageSize } = all;
      for (const cell of grid.querySelectorAll(words.parts.datagrid.find)) {
        const options = read(cell);
        const column = `${where} column "${options.field}"`;
        checkRules(column, options);
        checkNeeds(column, options, all, sentences['datagrid column']);
        if (options.formatter === $.fn.datagrid.methods.formatValue)
          checkFormat(column, options.format, FORMATS, (value) => $.getFormatValue(value, {}, `${options.format}`));
        checkEditor(column, cell, options.editor as object | undefined);
      }
      if (pagination && !pageSize) tell(where, 'pagination needs a pageSize; without one all rows are read');
      const { toolbar, tool } = family().skin.grid;
      checkButtons('datagrid', where, toolbar(grid as HTMLElement).find(tool));
    },
    form(form, where) {
      for (const label of form.querySelectorAll(words.parts.form.find)) {
        const options = read(label);
        checkRules(`${where} field "${options.field}"`, options);
        checkLabel(where, form, options);
      }
      const { toolbar, isDialog } = family().skin.form;
      checkButtons('form', where, $(form).find(toolbar).find(family().skin.grid.tool));
      if (form.querySelector('.modal-dialog') && !isDialog(form)) tell(where, 'a dialog needs the class "modal"');
    },
  },
};

export function checkPage(): void {
  words.marker = family().marker;
  checkMarkup(words);
  checkCalls((name) => Object.keys(($.fn as unknown as Record<string, { methods?: object } | undefined>)[name]?.methods ?? {}));
}

export function checkFields(source: string, rows: readonly Row[]): void {
  words.marker = family().marker;
  checkRows(words, source, rows);
  checkFormulaNames(words, source, rows);
}
