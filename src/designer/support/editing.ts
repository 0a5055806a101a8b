// Editing in a grid, one row at a time: the row that is pressed opens once the former one has ended well.
import $ from 'jquery';
import { hasChanged } from '../../data/recordform/filled';
import type { Row } from '../../data/records';
import { call } from '../../kit/desktop/control';
import type { GridOptions } from '../../kit/desktop/grid';
import { typingIn } from '../../kit/typing';

/**
 * Options for such a grid. `changed` runs as soon as the user enters something, and when a row has been changed. The grid's own `editIndex`
 * tells the row in edit.
 */
export const editRows = (changed?: () => void): Partial<GridOptions> => ({
  onClickCell(index, field) {
    call('datagrid', $(this), 'beginEdit', { index, field });
  },
  onAfterEdit: (_index, _row, changes) => {
    if (Object.keys(changes).length) changed?.();
  },
});

/** Tells of what is typed into a row in edit before that has ended: whoever asks then whether something is unsaved hears of it. */
export const watchTyping = (grid: JQuery, changed: () => void): void =>
  void call('datagrid', grid, 'getPanel').on('input change', '.is-edited', changed);

/**
 * True when no row is in edit, or its edit has ended. Where it has to wait for a value, `then` runs later, and so does the user: what he presses
 * next is meant for what comes then.
 */
export const endEditing = (grid: JQuery, then?: () => void): boolean => call('datagrid', grid, 'settle', then);

/** Opens the row that was pressed, for markup that names what a press does: the grid has ended the former edit by then. */
export function editRow(this: JQuery, index: number): void {
  call('datagrid', $(this), 'beginEdit', index);
}

/** Adds a row and opens it, once the one in edit has ended well. */
export function addRow(grid: JQuery, newRow: () => Row, added?: () => void): void {
  endEditing(grid, () => {
    call('datagrid', grid, 'appendRow', newRow());
    const index = call('datagrid', grid, 'getRows').length - 1;
    call('datagrid', grid, 'selectRow', index);
    call('datagrid', grid, 'beginEdit', { index, isNew: true });
    added?.();
  });
}

/**
 * Takes away the row in edit, or the selected one: whoever works by keyboard has no row in edit when he comes to the tool. False when there is
 * none.
 */
export function removeRow(grid: JQuery): boolean {
  const index = call('datagrid', grid, 'options').editIndex ?? call('datagrid', grid, 'getSelectedIndex');
  if (index >= 0) call('datagrid', grid, 'deleteRow', index);
  return index >= 0;
}

/** Whether a grid holds changes that nobody has saved, or something is typed into its row in edit. */
export function holdsChanges(grid: JQuery): boolean {
  const editors = call('datagrid', grid, 'getColumnFields').flatMap((field) => call('datagrid', grid, 'getEditor', field) ?? []);
  const isTyped = editors.some((editor) => hasChanged(editor.element[0], editor) || typingIn($(editor.cell)));
  return isTyped || call('datagrid', grid, 'getChanges').length > 0;
}
