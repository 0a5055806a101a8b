// Before other rows take the place of these: what is being edited ends, and no change is dropped on the way.
import { text } from '../../data/texts';
import { call } from '../../kit/desktop/control';
import { endEdit } from '../../kit/desktop/grid/editing';
import { page } from '../page';
import { appliesAtOnce, detailsOf, formOf, type Grid, gridsOf } from './grid';

const tellUnsaved = (): void => page.alert(text('saveData'), 'warning');

function each(grids: readonly Grid[], leave: (grid: Grid, then: () => void) => void, then: () => void): void {
  const [first, ...others] = grids;
  if (first) leave(first, () => each(others, leave, then));
  else then();
}

/** The grids that show what belongs to a master's row, each with its own details. */
export const leaveDetails = (id: string | undefined, then: () => void): void => each(gridsOf(detailsOf(id)), leaveRows, then);

/** Leaves the form and the details that show the row in which the user is; the grid's own rows stay. */
export function leaveShown(grid: Grid, then: () => void): void {
  const form = formOf(grid);
  const next = (): void => leaveDetails(grid.element.id, then);
  if (form.length) call('form', form, 'leave', next);
  else next();
}

/** The edit ends, and is saved where changes go to the server at once. While others wait, the user is told, and everything stays. */
export function leaveRows(grid: Grid, then: () => void): void {
  leaveShown(grid, () =>
    endEdit(grid, () =>
      grid.set.saves.whenIdle((ok) => {
        if (!grid.set.waits) then();
        else if (ok || !appliesAtOnce(grid)) tellUnsaved();
      }),
    ),
  );
}

const isResting = ({ edit, set }: Grid): boolean => !edit && !set.waits && !set.saves.busy;

/** Whether nothing would have to end first. */
export function isFree(grid: Grid): boolean {
  const form = formOf(grid);
  return (
    (!form.length || call('form', form, 'isFree')) && gridsOf(detailsOf(grid.element.id)).every((one) => isResting(one) && isFree(one))
  );
}
