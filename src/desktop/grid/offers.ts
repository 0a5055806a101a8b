// Buttons over a grid that would do nothing can't be pressed.
import type { ButtonOptions } from '../../kit/desktop/button';
import { call, optionsOf } from '../../kit/desktop/control';
import { found } from '../../kit/desktop/grid/grid';
import { marked } from '../../kit/desktop/names';
import { editedIn, type Grid, optionsFor } from './grid';

const CHANGING = ['insert_row', 'edit_row', 'delete_row'];

/** Whether there is a row for the operation; the one that is being edited needs no button for it. */
function hasRow(grid: Grid, operation: string): boolean {
  const [row] = grid.selected;
  return operation === 'insert_row' || (!!row && (operation === 'delete_row' || (row !== grid.edit?.row && row !== editedIn(grid))));
}

export function showOffers(grid: Grid): void {
  for (const button of found(grid.options.toolbar).find(marked('linkbutton')).get()) {
    const { onclick, disabled } = optionsOf<ButtonOptions>(button, 'linkbutton') ?? {};
    const operation = `${onclick}`;
    if (!CHANGING.includes(operation)) continue;
    const isOffered = !optionsFor(grid).readonly && hasRow(grid, operation);
    if (isOffered === !!disabled) call('linkbutton', button, isOffered ? 'enable' : 'disable');
  }
}
