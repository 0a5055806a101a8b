// Deletes a row at the server, and then on the page.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import { type Row, splitRemoteName } from '../../data/records';
import { beginSave } from '../../data/rowset/turns';
import { keepStill } from '../../kit/still';
import type { FailedRequest } from '../../platform/requests';
import { kit } from '../control/kit';
import { call, controlNamed } from '../control/registry';
import { mastersOf, nearestMaster, pageAround } from '../control/surroundings';
import { noteSaved } from '../offline/answers';
import { keepAndSend } from '../offline/cache';
import { noteSilence } from '../offline/flag';
import { isCutOff, mustTry, mustWait } from '../offline/keeping';
import { withKeys } from '../server/currentRows';
import { changesOf, type Master, type Source, saveChanges } from '../server/requests';
import { messageOf } from '../texts/messages';
import { drawnIn, getRow, removeRecord } from './drawn';
import { defaults, optionsOfGrid, runHandler } from './model';

/**
 * Known by the object, not by its key. A record stays in here once its delete is kept or done, and
 * leaves it on failure, so that the user can try again.
 */
const going = new WeakSet<Row>();

/** The others move up while somebody may be about to press one of them. */
function takeAway(grid: HTMLElement, record: Row): void {
  removeRecord(grid, record);
  if (pageAround(grid) === kit().activePage()) keepStill(document.body);
}

/** The rows that follow move up from the next page; a page without any gives way to the one before. */
function fillPage(grid: HTMLElement): void {
  // On page 2 of 3 the grid is read again to fill the gap. On page 3 of 3 that happens only when
  // the last row has gone, and on page 1 of 1 never. A grid that is cut off can't read, and just
  // turns back from an empty page.
  const { pageNumber, pageCount = 1 } = optionsOfGrid(grid);
  const isEmpty = !drawnIn(grid).length;
  if (isCutOff(grid)) isEmpty && call('datagrid', grid, 'previousPage');
  else if (pageNumber < pageCount || (isEmpty && pageNumber > 1)) call('datagrid', grid, 'load');
}

async function keep(grid: HTMLElement, record: Row): Promise<void> {
  going.add(record);
  const show = (): void => {
    takeAway(grid, record);
    if (isCutOff(grid)) fillPage(grid);
  };
  const isKept = await keepAndSend(grid, { status: 'delete', record, changeRow: record }, show);
  if (isKept) return;
  // `send` returns at once for a record in `going`, so it has to be taken out before the direct
  // try.
  going.delete(record);
  if (mustTry(grid)) void send(grid, record);
  else call('datagrid', grid, 'warning', defaults.notKeptMessage);
}

async function send(grid: HTMLElement, record: Row): Promise<void> {
  // Asked again although `deleteRow` has done so: two questions for the same row may have been
  // open, and both answered with yes.
  if (going.has(record)) return;
  if (mustWait(grid, { kind: 'deleted', record, row: record })) {
    void keep(grid, record);
    return;
  }
  const { remoteName, tableName, parentObjectID } = optionsOfGrid(grid);
  const master = parentObjectID ? nearestMaster(grid, parentObjectID) : undefined;
  // A detail row is deleted through its master's source, while the change itself still names the
  // detail's own table.
  const target: Source = master ? optionsOfGrid(master) : { remoteName, tableName };
  const endLoading = kit().showLoading({ text: `${controlNamed('form')?.defaults.updatingMessage ?? defaults.updatingMessage}` });
  const endSave = beginSave([splitRemoteName(remoteName).command]);
  going.add(record);
  const failure = (request: FailedRequest): void => {
    going.delete(record);
    if (isUnanswered(request)) noteSilence();
    call('datagrid', grid, 'load'); // the row may have gone
    call('datagrid', grid, 'warning', messageOf(request));
  };
  const completion = (): void => {
    endLoading();
    endSave();
  };
  const [nearest] = mastersOf(grid).rows;
  let above: readonly Master[] = [];
  try {
    // The nearest master's row goes along with its keys, and those may have to be fetched first.
    // If that fails, nothing has been sent.
    if (nearest) above = await withKeys([nearest]);
  } catch (fault) {
    failure(fault as FailedRequest);
    // `saveChanges` was never reached and can't call this, so the cover and the turn begun above
    // are ended here.
    completion();
    return;
  }
  saveChanges(target, changesOf(tableName, 'deleted', record, above), {
    success() {
      // The row must be off the page before `fillPage` counts what is left.
      takeAway(grid, record);
      noteSaved({ remoteName, tableName }, 'deleted', record);
      fillPage(grid);
    },
    failure,
    completion,
  });
}

const { messager } = $ as unknown as { messager: { confirm(title: string, question: string, step: (agreed?: true) => void): void } };

export function deleteRow(set: JQuery, index: number): void {
  for (const grid of set.get()) {
    const record = getRow($(grid), index);
    // The order matters: `onDelete` isn't run for a missing row or one already on its way. Only
    // `false` stops the delete; a handler that returns nothing lets it go on.
    if (!record || going.has(record) || runHandler(grid, 'onDelete', record) === false) continue;
    // Rows shown as list items go without a question here; all others wait for the user's yes.
    if (optionsOfGrid(grid).gridViewType === 'listitem') void send(grid, record);
    else messager.confirm('', defaults.confirmDeleteText, (agreed) => void (agreed && send(grid, record)));
  }
}
