// A row is in edit before it is known whether its record may be changed: the user types on while that is asked.
import type { Row } from '../../../data/records';
import { dropEdit } from './editing';
import { spotOf } from './focus';
import type { Edit, Grid } from './grid';

type Answer = (fresh: Row | null, isOpen?: boolean) => void;

/**
 * The record is asked for while its row is in edit already: `ask` gets it as it stands now, or nothing when it may not be changed. Then the
 * edit ends without a change. While that is open it goes on, but does not end.
 */
export function awaitRecord(grid: Grid, ask: (answer: Answer) => void): void {
  const { edit } = grid;
  if (!edit) return;
  let isAnswered = false;
  edit.askAgain = undefined;
  const lock = new Promise<void>((done) =>
    ask((fresh, isOpen) => {
      isAnswered = true;
      edit.lock = undefined;
      if (isOpen) edit.askAgain = () => awaitRecord(grid, ask);
      else edit.isRefused = !fresh;
      if (edit.isRefused && grid.edit === edit && !grid.ending) refuseEdit(grid);
      done();
    }),
  );
  if (!isAnswered) edit.lock = lock;
}

/** Whoever types on in a row that may not be changed finds the next one by the same keys. */
function refuseEdit(grid: Grid): void {
  const { row } = grid.edit as Edit;
  dropEdit(grid);
  if (spotOf(grid)) grid.barred = row;
}
