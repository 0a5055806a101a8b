// What a family may do in its own way, and what the kit does otherwise.
import { text } from '../../../data/texts';
import { contextOf } from '../../control/registry';
import { alert } from '../messages';
import { beginEdit, whenClosed } from './closing';
import { editable } from './editing';
import { setSpot } from './focus';
import type { Grid } from './grid';
import { whenRead } from './reading';
import type { GridSteps, RowPlace } from './types';

/** Before other rows take the place of these, the row in edit ends. While changes wait, nothing is read, and the user is told so. */
const usual = (grid: Grid): Pick<GridSteps, 'edit' | 'leave'> => ({
  edit(place) {
    const isEditable = editable(grid, grid.set.rows[place.index]).length > 0;
    if (isEditable) beginEdit(grid, place);
    return isEditable;
  },
  leave: (then) =>
    void whenClosed(grid, () => {
      if (grid.set.waits) void alert(text('saveData'), { icon: 'warning' });
      else then();
    }),
});

/** Opens a row for editing, if it can be edited; while rows are being read, that is the one that comes in its place. */
export function edit(grid: Grid, place: RowPlace): boolean {
  const { index, field } = place;
  const { set } = grid;
  const row = set.rows[index];
  if (!row) return false;
  if (set.reading) {
    whenRead(grid, () => edit(grid, { ...place, index: grid.set.indexOf(row) }));
    return true;
  }
  if (field) setSpot(grid, { ...place, field }); // there the edit begins, however long a lock takes
  return (grid.options.steps?.edit ?? usual(grid).edit).call(contextOf(grid.element), place);
}

export const leave = (grid: Grid, then: () => void, isRefresh = false): void =>
  (grid.options.steps?.leave ?? usual(grid).leave).call(contextOf(grid.element), then, isRefresh);
