// Editing in a grid, one row at a time: the row that is pressed opens once the former one has ended well.
import $ from 'jquery';
import { call } from '../../kit/desktop/control';
import type { GridOptions } from '../../kit/desktop/grid';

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

/** True when no row is in edit, or its edit has ended. Where it has to wait for a value, `then` runs later. */
export const endEditing = (grid: JQuery, then?: () => void): boolean => call('datagrid', grid, 'endEdit', then);
