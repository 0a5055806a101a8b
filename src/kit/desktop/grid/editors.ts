// The editors that a cell can be edited with. Any field control of the page is one, by its own name; where a page lacks it, the cell gets a plain
// input.
import $ from 'jquery';
import { text } from '../../../data/texts';
import { controlNamed } from '../control';
import type { EditorChoice, GridEditor } from './types';

/** The class of what a cell is edited in. */
export const CELL_INPUT = 'datagrid-input';

const isEmpty = (value: unknown): boolean => `${value ?? ''}` === '';

const plain = (markup: string): GridEditor => ({
  init(cell, options) {
    const input = $(markup).addClass(CELL_INPUT).appendTo(cell);
    input.prop({ readOnly: options.readonly === true, required: options.required === true });
    if (options.maxLength) input.attr('maxlength', Number(options.maxLength));
    return input;
  },
  getValue: (input) => input.val(),
  setValue: (input, value) => void input.val(`${value ?? ''}`),
  check: (input) => (input.prop('required') && isEmpty(input.val()) ? text('validateNull') : undefined),
});

const textbox = plain('<input>');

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
  /** For a text that has several lines, from the first one on. Enter begins another one. */
  lines: {
    ...plain('<textarea></textarea>'),
    setValue: (input, value) => (input.val(`${value ?? ''}`).get(0) as HTMLTextAreaElement).setSelectionRange(0, 0),
  },
  checkbox,
};

/** A text of several lines keeps them only in an editor that has room for them. */
export function choiceFor(editor: string | EditorChoice, value: unknown): EditorChoice {
  const choice = typeof editor === 'string' ? { type: editor } : editor;
  return choice.type === 'text' && `${value}`.includes('\n') ? { ...choice, type: 'lines' } : choice;
}

/** The table's entry, else the field control of that name. */
export const editorNamed = (type: string, table: Record<string, GridEditor>): GridEditor =>
  table[type] ?? field(type === 'validatebox' ? 'textbox' : type) ?? textbox;
