// Which row counts as the one in edit. Page scripts ask for its editors while something happens in a row that its user has left.
import { type Edit, type Grid, grids } from './grid';

export function makeCurrent(grid: Grid, edit: Edit | undefined): void {
  grid.edit = edit;
  grid.set.editing = edit?.row;
  grid.options.editIndex = edit && grid.set.rows.indexOf(edit.row);
}

/** For the length of the call this row is the one in edit. Then the place is its user's again, unless a script has opened another row for him. */
export function inRow<T>(grid: Grid, edit: Edit, work: () => T): T {
  const own = grid.edit;
  const phase = own?.phase;
  if (own === edit) return work();
  makeCurrent(grid, edit);
  try {
    return work();
  } finally {
    const isStill = own?.phase === phase && grid.edits.includes(own as Edit);
    if (!grid.edit || grid.edit === edit) makeCurrent(grid, isStill ? own : undefined);
  }
}

/** The same for the row in which a field stands; one that stands in none, or in none any more, only does its work. */
export function inRowOf<T>(field: Element, work: () => T): T {
  const [main] = field.closest('.datagrid')?.querySelectorAll('.datagrid-main') ?? [];
  const grid = main && grids.get(main);
  const edit = grid?.edits.find(({ lines }) => lines.some((line) => line.contains(field)));
  return grid && edit ? inRow(grid, edit, work) : work();
}
