// What in the page's grids nobody has saved: whoever wants to leave the page asks.
import $ from 'jquery';
import { hasChanged } from '../../data/recordform/filled';
import type { Row } from '../../data/records';
import { isTouched, isUnderWay, rowsOfChanges } from '../../data/rowset/sending';
import { mayHoldUnsaved } from '../../data/unsaved';
import { typingIn } from '../../kit/typing';
import { family } from '../family';
import { applies, gridsOf } from './grid';
import type { Grid } from './model';

/** A closed dialog has given up what its grids hold. */
const isGivenUp = ({ element }: Grid): boolean =>
  $(element)
    .parents('.modal')
    .get()
    .some((dialog) => !family().skin.form.isOpen(dialog));

const isEdited = ({ edit }: Grid): boolean =>
  !!edit?.cells.some((editor) => hasChanged(editor.element[0], editor) || typingIn(editor.element));

/** What is not stored yet, as far as is known. A new row without an entry is none of that. */
function changedRows({ edit, options }: Grid): Row[] {
  const { insertedRows: inserted, updatedRows: updated, deletedRows: deleted } = options;
  return rowsOfChanges([{ table: '', inserted, updated, deleted }]).filter((row) => !(edit?.isNew && edit.row === row));
}

/** Changes that go to the server by themselves follow the save under way; after a refused one they wait for the user. */
const waits = (grid: Grid): boolean =>
  !(applies(grid) && grid.set.saves.busy) && changedRows(grid).some((row) => !isUnderWay(row) || isTouched(row));

export const holdsUnsaved = (grid: Grid): boolean => isEdited(grid) || waits(grid);

/** Nothing follows a save once its page has gone, and nobody would hear of a refusal. */
const isAtRisk = (grid: Grid): boolean => isEdited(grid) || changedRows(grid).length > 0;

mayHoldUnsaved(() => gridsOf($('table')).some((grid) => !isGivenUp(grid) && isAtRisk(grid)));
