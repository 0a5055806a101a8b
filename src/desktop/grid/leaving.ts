// Before other rows take the place of these: what is being edited ends, and no change is dropped on the way.
import { text } from '../../data/texts';
import { call } from '../../kit/desktop/control';
import { whenClosed } from '../../kit/desktop/grid/closing';
import { mayDrop } from '../../kit/desktop/messages';
import { pause } from '../../kit/desktop/progress';
import { page } from '../page';
import { appliesAtOnce, detailsOf, formOf, type Grid, gridsOf, masterOf } from './grid';
import { save } from './saving';

function each(grids: readonly Grid[], leave: (grid: Grid, then: () => void) => void, then: () => void): void {
  const [first, ...others] = grids;
  if (first) leave(first, () => each(others, leave, then));
  else then();
}

/** The grids that show what belongs to a master's row, each with its own details. */
export const leaveDetails = (id: string | undefined, then: () => void): void => each(gridsOf(detailsOf(id)), leaveRows, then);

/** Leaves the form that shows and edits the grid's rows. */
export function leaveForm(grid: Grid, then: () => void): void {
  const form = formOf(grid);
  if (form.length) call('form', form, 'leave', then);
  else then();
}

/** Leaves all that shows the row in which the user is; the grid's own rows stay. */
export const leaveShown = (grid: Grid, then: () => void): void => leaveForm(grid, () => leaveDetails(grid.element.id, then));

/** The grid whose save is under way: that of a master takes these changes along. */
function savingFor(grid: Grid): Grid {
  const [master] = gridsOf(masterOf(grid));
  return grid.set.saves.busy || !master ? grid : savingFor(master);
}

/** Changes that go to the server by themselves and could not are tried once more; the others wait for the user. */
function whenSaved(grid: Grid, then: () => void, tryAgain = appliesAtOnce(grid)): void {
  const { saves } = (grid.set.waits && !appliesAtOnce(grid) ? savingFor(grid) : grid).set;
  const goOn = (ok: boolean): void => {
    if (!grid.set.waits) then();
    else if (ok && tryAgain) {
      save(grid);
      whenSaved(grid, then, false);
    } else if (ok || !appliesAtOnce(grid)) page.alert(text('saveData'), 'warning');
  };
  const release = saves.busy ? pause(text('saving').trim()) : undefined;
  saves.whenIdle((ok) => (release ? release(() => goOn(ok)) : goOn(ok)));
}

/**
 * The edit ends, and is saved where changes go to the server at once. While others wait, the user is told, and everything stays; whoever
 * wants the rows as they are stored may give them up.
 */
export function leaveRows(grid: Grid, then: () => void, isRefresh = false): void {
  const go = (): void => {
    if (isRefresh && grid.set.waits && !grid.set.saves.busy) void mayDrop('readAnew').then((agrees) => agrees && then());
    else whenSaved(grid, then);
  };
  leaveShown(grid, () => void whenClosed(grid, go, true));
}
