// The editor inside one cell of the row in edit, behind the same port as a form's field.
import $ from 'jquery';
import { fill, hasChanged, valueToSave } from '../../data/recordform/filled';
import { type Row, valueIn } from '../../data/records';
import { fieldPort } from '../form/fields';
import { handle } from './grid';
import type { CellEditor, Column, Grid } from './model';
import type { EditorChoice, GridEditor } from './types';

const editorOf = (type: string): GridEditor | undefined => ($.fn.datagrid.defaults.editors as Record<string, GridEditor | undefined>)[type];

const choiceOf = ({ editor }: Column): EditorChoice => editor ?? { type: 'textbox', options: {} };

/** Whether the column's cells get an editor. */
export const isEditable = (column: Column): boolean => !!editorOf(choiceOf(column).type);

/** Shows the row's value; only what reads otherwise later is a change. */
export const fillEditor = (editor: CellEditor, value: unknown): void => fill(editor.element[0], editor, value);

/** Whether an editor reads otherwise than when it was filled; a page's own checks may have put a value in the place of what it reads. */
export const isChanged = (editor: CellEditor, value = editor.read()): boolean =>
  hasChanged(editor.element[0], { ...editor, read: () => value });

/** An editor that nobody has changed follows its row. */
export function follow(editor: CellEditor, row: Row): void {
  const value = valueIn(row, editor.column.field);
  if (!isChanged(editor) && valueToSave(editor.element[0], editor) !== value) fillEditor(editor, value);
}

/** Puts an editor into a cell; a column whose editor nobody knows stays as it is. */
export function openEditor(grid: Grid, index: number, cell: HTMLTableCellElement, column: Column, width: number): CellEditor | undefined {
  const { field, label, title } = column;
  // What the page or the control changes in the editor's options is meant for this row alone.
  const wanted: EditorChoice = $.extend(true, {}, choiceOf(column));
  const choice = (typeof grid.options.onShowEditor === 'function' && handle(grid, 'onShowEditor', index, field, wanted)) || wanted;
  const { type, options = {} } = choice as EditorChoice;
  const made = editorOf(type);
  if (!made) return undefined;
  if (width) cell.style.width = `${width}px`;
  cell.classList.add('is-edited');
  cell.innerHTML = label;
  const element = made.init($(cell), options);
  element.attr('aria-label', (title ?? field).trim());
  const editor: CellEditor = {
    ...fieldPort(element[0]),
    read: () => editorOf(type)?.getValue(element),
    write: (value) => editorOf(type)?.setValue(element, value),
    column,
    cell,
    element,
  };
  fillEditor(editor, valueIn(grid.set.rows[index], field));
  return editor;
}
