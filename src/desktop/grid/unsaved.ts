// What in the page's grids nobody has saved: whoever wants to leave a row or the page asks.
import $ from 'jquery';
import { hasChanged } from '../../data/recordform/filled';
import { isViewed } from '../../data/recordform/record';
import type { Row } from '../../data/records';
import { isTouched, isUnderWay, rowsOfChanges } from '../../data/rowset/sending';
import { mayHoldUnsaved } from '../../data/unsaved';
import { call } from '../../kit/desktop/control';
import type { CellEditor } from '../../kit/desktop/grid/grid';
import { marked } from '../../kit/desktop/names';
import { typingIn } from '../../kit/typing';
import { appliesAtOnce, type Grid, gridsOf, isForm, masterOf } from './grid';

/** What is still being typed is not asked for: that would end it. */
const isEntered = (editor: CellEditor): boolean => !!typingIn($(editor.cell)) || hasChanged(editor.element[0], editor);

/** The cells of the row in edit in which something has been entered. */
export const enteredIn = (grid: Grid): CellEditor[] => grid.edits.flatMap(({ cells }) => cells.filter(isEntered));

/** What is not stored yet, as far as is known. A new row without an entry is none of that. */
function changedRows({ edits, options }: Grid): Row[] {
  const { insertedRows: inserted, updatedRows: updated, deletedRows: deleted } = options;
  const rows = rowsOfChanges([{ table: '', inserted, updated, deleted }]);
  return rows.filter((row) => !edits.some((edit) => edit.isNew && edit.row === row));
}

/** Changes that go to the server by themselves follow the save under way. */
const waits = (grid: Grid): boolean =>
  !(appliesAtOnce(grid) && grid.set.saves.busy) && changedRows(grid).some((row) => !isUnderWay(row) || isTouched(row));

export const holdsUnsaved = (grid: Grid): boolean => enteredIn(grid).length > 0 || waits(grid);

/** What stands below a form that nobody edits was given up with the form's record, or waits with it elsewhere. */
function isLeftOver(grid: Grid): boolean {
  const master = masterOf(grid);
  if (isForm(master)) return isViewed(call('form', master, 'status') ?? 'view');
  return gridsOf(master).some(isLeftOver);
}

/** Nothing follows a save once its page has gone, and nobody would hear of a refusal. */
const isAtRisk = (grid: Grid): boolean => enteredIn(grid).length > 0 || changedRows(grid).length > 0;

mayHoldUnsaved(() => gridsOf($(marked('datagrid'))).some((grid) => !isLeftOver(grid) && isAtRisk(grid)));
