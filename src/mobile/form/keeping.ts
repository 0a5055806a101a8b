// A confirmed row that waits on the device. The form closes when it is stored there, and not before.
import { pick } from '../../data/records';
import { sentOf } from '../../data/rowset/ownChanges';
import { doubtOf } from '../../data/unanswered';
import { kit } from '../control/kit';
import { call, textOf } from '../control/registry';
import { stateOf } from '../grid/model';
import { keepAndSend } from '../offline/cache';
import type { Made, Mark } from '../offline/entries';
import { type Edit, isCutOff, isTaken, mustTry, mustWait } from '../offline/keeping';
import { type Unasked, unaskedFor } from '../offline/unasked';
import { serverChecks } from './checks';
import { madeFields } from './making';
import { untouchedNumbers } from './refresh';
import { missedRules } from './rows';
import { showChanged, showNew } from './saved';
import { formOptions, gridsOf, keysOf, openingFor, type Shown, shownIn } from './state';

/** What went out before and got no answer, and what stood there then. */
function markOf({ status, tried, row, isUnsure }: Shown): Mark | undefined {
  // After an insert without an answer, the doubt about it goes along. An edit is marked only while
  // it is unsure, with the row as it stood before and what was sent.
  const doubt = tried && doubtOf(tried);
  if (status === 'insert') return doubt && { doubt };
  return tried && isUnsure ? { before: row, sent: tried } : undefined;
}

/** What could not be asked of the server. */
function unaskedOf(form: HTMLElement, shown: Shown): Unasked | undefined {
  // With a connection nothing was skipped, so there is nothing to ask later.
  if (!isCutOff(gridsOf(form)[0])) return undefined;
  // Each missed rule becomes a pair of its field and the first of its values, or undefined where
  // it has none.
  const defaults = missedRules(form, shown).map(([field, { value = [] }]) => [field, value[0]]);
  return unaskedFor({ defaults: Object.fromEntries(defaults), checks: serverChecks(form) });
}

function editOf(form: HTMLElement, shown: Shown, made: Made): Edit {
  const { given, row } = made;
  const isNew = shown.status === 'insert';
  // The opener's record comes first, so that the edit points at the grid's own object; a form
  // opened without one falls back on its row.
  const record = isNew ? undefined : (openingFor(form).record ?? shown.row);
  const fields = isNew ? [] : madeFields(made); // a new row is nobody else's yet
  const counted = isNew ? untouchedNumbers(form, gridsOf(form)[0]) : undefined;
  return {
    kind: isNew ? 'inserted' : 'updated',
    record,
    row,
    mark: markOf(shown),
    counted,
    made: fields.length ? { given, row: pick(row, fields) } : undefined,
    unasked: unaskedOf(form, shown),
    unsure: sentOf(shown.row),
  };
}

/**
 * Decides only, and changes nothing here; keepRow builds the same edit anew.
 */
export const isKept = (form: HTMLElement, shown: Shown, made: Made): boolean => mustWait(gridsOf(form)[0], editOf(form, shown, made));

/** Answers whether the row is to be sent instead. */
export async function keepRow(form: HTMLElement, shown: Shown, made: Made): Promise<boolean> {
  const { row } = made;
  // Taken before the wait, since the form may show another row by the time close runs.
  const [grids, keys, opening, { rowIndex }] = [gridsOf(form), keysOf(form), openingFor(form), formOptions(form)];
  const edit = editOf(form, shown, made);
  const isNew = edit.kind === 'inserted';
  // Asked before the page is covered: a duplicate leaves the form open with what was entered.
  if (isTaken(grids[0], edit)) {
    call('form', form, 'warning', textOf('validate', 'valueDuplicateMessage'));
    return false;
  }
  const uncover = kit().showLoading({ text: textOf('form', 'updatingMessage'), isBlocking: true });
  // Handed to keepAndSend to be run there. The grids are updated even if the form has moved on to
  // another row; only the form itself is then left alone.
  const close = (): void => {
    uncover();
    // With "view", isHalfFilled no longer counts this row as unsaved input.
    Object.assign(shown, { status: 'view', isUnsure: false });
    if (shownIn(form) === shown) {
      call('form', form, 'status', 'view');
      call('form', form, 'close');
    }
    // Set before showNew reloads the grid, and set back to false for an edit or with a connection.
    for (const grid of grids) stateOf(grid).mayGuess = isNew && isCutOff(grid);
    if (isNew) showNew(grids, row);
    else showChanged(grids, opening, keys, row, rowIndex);
  };
  // The change names these two differently: "inserted" goes as status "insert", and the row as
  // changeRow.
  const { kind: _kind, row: _row, ...more } = edit;
  const change = { status: isNew ? 'insert' : 'edit', changeRow: row, ...more } as const;
  const stored = await keepAndSend(grids[0], change, close);
  if (stored) return false;
  uncover();
  // Not stored: true hands the row back to the caller for sending, otherwise the user is told and
  // the form stays open.
  if (mustTry(grids[0])) return true;
  call('form', form, 'warning', textOf('datagrid', 'notKeptMessage'));
  return false;
}
