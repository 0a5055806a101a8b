// The editors that a cell can be edited with. Any field control of the page is one, by its own name; where a page lacks it, the cell gets a plain
// input.
import $ from 'jquery';
import { text } from '../../../data/texts';
import { controlNamed } from '../control';
import type { EditorChoice, GridEditor } from './types';

type Options = Record<string, unknown>;

/** The class of what a cell is edited in. */
export const CELL_INPUT = 'datagrid-input';

const isEmpty = (value: unknown): boolean => `${value ?? ''}` === '';

function plain(type: string, prepare?: (input: JQuery, options: Options) => void): GridEditor {
  return {
    init(cell, options) {
      const input = $(`<input type="${type}" class="${CELL_INPUT}">`).appendTo(cell);
      input.prop({ readOnly: options.readonly === true, required: options.required === true });
      if (options.maxLength) input.attr('maxlength', Number(options.maxLength));
      prepare?.(input, options);
      return input;
    },
    getValue: (input) => input.val(),
    setValue: (input, value) => void input.val(`${value ?? ''}`),
    check: (input) => (input.prop('required') && isEmpty(input.val()) ? text('validateNull') : undefined),
  };
}

const textbox = plain('text');

const checkbox: GridEditor = {
  init: (cell, { on = true, off = false }) => $(`<input type="checkbox" class="${CELL_INPUT}">`).data({ on, off }).appendTo(cell),
  getValue: (input) => input.data(input.prop('checked') ? 'on' : 'off'),
  setValue: (input, value) => void input.prop('checked', `${value ?? ''}` === `${input.data('on')}`),
};

/** Drives a field control by its operations, whichever script brings it. */
function field(name: string): GridEditor | undefined {
  const control = controlNamed(name);
  if (!control) return undefined;
  const run =
    (operation: string) =>
    (element: JQuery, given?: unknown): unknown =>
      operation in control.methods ? control.call(element, operation, given) : undefined;
  return {
    init(cell, options) {
      const input = $(`<input class="${CELL_INPUT}">`).appendTo(cell);
      control.call(input, options);
      return input;
    },
    getValue: run('getValue'),
    setValue: run('setValue'),
    destroy: run('destroy'),
    resize: run('resize'),
    check: (element) => run('fault')(element) as string | undefined,
    pending: run('pending') as GridEditor['pending'],
  };
}

export const editors: Record<string, GridEditor> = {
  text: textbox,
  numberbox: plain('number', (input, { min, max }) => void input.attr({ step: 'any', inputmode: 'decimal', min, max } as object)),
  checkbox,
};

export const asChoice = (editor: string | EditorChoice): EditorChoice => (typeof editor === 'string' ? { type: editor } : editor);

/** The table's entry, else the field control of that name. */
export const editorNamed = (type: string, table: Record<string, GridEditor>): GridEditor =>
  table[type] ?? field(type === 'validatebox' ? 'textbox' : type) ?? textbox;
