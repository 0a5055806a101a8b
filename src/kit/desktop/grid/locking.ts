// A row is in edit before it is known whether its record may be changed.
import { askBeside, type LockAnswer } from '../lock';
import { inRow } from './current';
import { dropEdit } from './editing';
import { spotOf } from './focus';
import type { Edit, Grid } from './grid';

/** The record is asked for while its row is in edit already. Refused, the edit ends without a change; while that is open it does not end. */
export function awaitRecord(grid: Grid, edit: Edit, ask: (answer: LockAnswer) => void): void {
  edit.lock = askBeside(grid.element, ask, () => {
    if (edit.phase !== 'open' || !grid.edits.includes(edit)) return; // a row that is closing ends by itself
    inRow(grid, edit, () => dropEdit(grid));
    if (spotOf(grid)) grid.barred = edit.row; // who types on there finds the next row by the same keys
  });
}
