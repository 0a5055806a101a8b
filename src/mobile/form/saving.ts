// What happens when a form is confirmed. One save of a form at a time; its answer touches the form only while that still shows the same row.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import type { Row } from '../../data/records';
import { watchMissed } from '../../data/rowset/missed';
import { toSend } from '../../data/rowset/ownChanges';
import { passDoubt, saveOnce } from '../../data/unanswered';
import { guard } from '../../kit/control/faults';
import { waitingIn } from '../../kit/waiting';
import type { FailedRequest } from '../../platform/requests';
import { giveUp, unlessGivenUp } from '../control/entered';
import { kit } from '../control/kit';
import { call, textOf } from '../control/registry';
import { pageAround } from '../control/surroundings';
import { optionsOfGrid, stateOf } from '../grid/model';
import { noteSaved } from '../offline/answers';
import type { Made } from '../offline/entries';
import { noteSilence } from '../offline/flag';
import { isCutOff } from '../offline/keeping';
import { messageOf, tell } from '../texts/messages';
import { isKept, keepRow } from './keeping';
import { isStop, MOST_TIMES, make, makeAgain } from './making';
import { noteUnsure, refresh } from './refresh';
import { noteRow } from './rows';
import { askIfSame } from './sameRow';
import { readAgain, showChanged, showNew, showStarted, tellDetails } from './saved';
import { commandOf, serverFor } from './server';
import { formOptions, gridsOf, isForWorkflow, keysOf, openingFor, type Shown, shownIn } from './state';

/** The rows that are on their way. */
const saving = new WeakSet<Shown>();

/**
 * Closing a form changes the page, so `stored` asks this first: an answer may come when the user
 * has long gone elsewhere.
 */
const isOnScreen = (form: HTMLElement): boolean => pageAround(form) === kit().activePage();

/**
 * Needs `shown.row` to be merged already, as `stored` does before it calls this; otherwise
 * `noteRow` would be handed the row from before the save.
 */
function stayOpen(form: HTMLElement, shown: Shown, saved?: Row): void {
  if (saved) call('form', form, 'updateRow', saved);
  noteRow(form, shown.row);
  call('form', form, 'status', 'view');
}

/** Whoever goes back after a save without an answer, by whatever way, sees what is stored now. */
function readWhenSeen(grids: readonly HTMLElement[], shown: Shown): void {
  shown.isUnsure = true;
  // The flag is asked when the page is seen, not now. If a second try is stored meanwhile,
  // `stored` clears it and the grids are not read for nothing.
  pageAround(grids[0])?.addEventListener('pageshown', () => shown.isUnsure && readAgain(grids), { once: true });
}

/** `isStored`: of what was sent, something stands there already. */
function tellFailure(form: HTMLElement, shown: Shown, request: FailedRequest, isStored: boolean): void {
  const isLost = request.status === 0 || isUnanswered(request);
  if (isLost) noteSilence();
  // A failure can be certain for this request and still leave a doubt. If the first round of a
  // save went through and the second is refused, `isLost` is false but `isStored` is true, and the
  // user reads the refusal with the hint that something may be saved.
  const isUnsure = isLost || isStored;
  if (isUnsure && shown.status !== 'insert') noteUnsure(form, shown);
  // A flag that still stands means that a listener waits already, so repeated failures don't pile
  // up further ones.
  if (isUnsure && !shown.isUnsure) readWhenSeen(gridsOf(form), shown);
  const more = isUnsure ? `<br/>${textOf('form', 'maybeSavedMessage')}` : '';
  call('form', form, 'warning', messageOf(isLost ? { ...request, responseText: '' } : request) + more);
}

/** `again` is what is left to be sent of a row that has been saved before. */
function send(form: HTMLElement, shown: Shown, made: Made, again?: Row, times = 1): void {
  const { row } = made;
  const options = formOptions(form);
  // Taken before anything goes out: `openingFor` goes by the row that the form shows now, and by
  // the time of the answer that may be another one.
  const [opening, grids, keys] = [openingFor(form), gridsOf(form), keysOf(form)];
  // Has to be remembered, since `stored` sets the status to "view" before it chooses between a new
  // and a changed row.
  const isNew = shown.status === 'insert';
  const cover = (): (() => void) => kit().showLoading({ text: textOf('form', 'updatingMessage'), isBlocking: true });
  let uncover = cover();
  saving.add(shown);
  // Several ways lead to `end`: a refusal, `stored`, a failure, and the completion that follows
  // them. Only the first may count, because a later one could take `shown` out of `saving` while
  // the next save of it is under way.
  let isOver = false;
  const end = (): void => {
    if (isOver) return;
    isOver = true;
    saving.delete(shown);
    uncover();
  };

  const stored = (saved?: Row): void => {
    const isShown = shownIn(form) === shown;
    // Later parts win: the stored row, then what was entered, then what the server answered. From
    // {id: 5, qty: 1}, {qty: 2} and {total: 20} comes {id: 5, qty: 2, total: 20}. Without an
    // answered row the entered values stand.
    noteSaved(options, isNew ? 'inserted' : 'updated', { ...shown.row, ...row, ...saved });
    Object.assign(shown, { status: 'view', row: { ...shown.row, ...row, ...saved }, isUnsure: false });
    if (isShown) tellDetails(form, grids[0], shown.row);
    if (isForWorkflow()) {
      if (isShown) stayOpen(form, shown, saved);
      if (isNew) showStarted(grids, shown.row);
      else showChanged(grids, opening, keys, shown.row, options.rowIndex);
      tell(textOf('form', 'updateSuccessMessage'));
    } else {
      if (isShown) call('form', form, 'status', 'view'); // the forward key leads here again
      if (isShown && isOnScreen(form)) call('form', form, 'close');
      if (isNew) showNew(grids, shown.row);
      else showChanged(grids, opening, keys, row, options.rowIndex);
    }
    end(); // the page's own step may save again
    guard('form onApplied', form, () => options.onApplied?.call(undefined as unknown as HTMLElement), undefined);
  };

  const changed = again ?? toSend(row, keys.join(), shown.row);
  // With the key `id`, a `changed` of {id: 5} or of nothing at all has no news for the server, so
  // the save ends here as a success without a request. A form without keys can't tell, and sends
  // its row anyway.
  if (!isNew && keys.length && Object.keys(changed).every((name) => keys.includes(name))) {
    stored(); // as it is
    return;
  }
  const server = serverFor({
    source: options,
    grid: grids[0],
    isNew: (changes) => call('form', form, 'validateDuplicate', changes) !== false,
    refused: end,
    // The question can't be answered under a blocking cover. It is lifted for that time and laid
    // again before the save goes on, and `uncover` is replaced so that `end` lifts the new one.
    askIfSame(resemblance, answer) {
      uncover();
      askIfSame(form, resemblance, (isSame) => {
        uncover = cover();
        answer(isSame);
      });
    },
  });
  // `shown.tried` is still the row of the attempt before. What is in doubt about it must be handed
  // on before the next line overwrites it.
  if (shown.tried) passDoubt(shown.tried, row);
  shown.tried = row;
  const change = { table: commandOf(options), inserted: isNew ? [row] : [], updated: isNew ? [] : [changed], deleted: [] };
  let isChecked = false;
  const failure = (request: FailedRequest): void => tellFailure(form, shown, request, isChecked || !!again);
  const success = ([{ inserted, updated }]: { inserted: Row[]; updated: Row[] }[]): void => {
    const [saved] = [...inserted, ...updated];
    // Only a changed row with an `onApply` gets a second look, and not without end: in round
    // `MOST_TIMES` the answer is taken as it is.
    if (isNew || !options.onApply || times === MOST_TIMES) {
      stored(saved);
      return;
    }
    // From here on `goOn` or the rejection below ends the save. The completion of `saveOnce` sees
    // the flag and leaves the cover and the lock alone.
    isChecked = true;
    const goOn = (next?: Made & { sent: Row }): void => {
      if (!next) stored(saved);
      // Must come before the next `send`, which takes the lock and lays a cover of its own. After
      // `stored` it does nothing more.
      end();
      if (next) send(form, shown, next, next.sent, times + 1);
    };
    void makeAgain(form, shown, made, saved).then(goOn, (request) => {
      failure(request);
      end();
    });
  };
  try {
    saveOnce(server, options.remoteName, [change], isNew && !!options.duplicateCheck, success, failure, () => isChecked || end());
  } catch (error) {
    // Without this an exception would leave the page covered and `shown` locked, and every later
    // `apply` would return at once.
    end();
    throw error;
  }
}

/** What fields still wait for belongs to the row. Where it doesn't come, the form stays open; until then nothing has been sent. */
function applyLater(form: HTMLElement, shown: Shown, answers: Promise<boolean>): void {
  saving.add(shown);
  const [spares] = $(form).find<HTMLElement>('.form-cancel').get();
  const uncover = kit().showLoading({ text: textOf('form', 'updatingMessage'), isBlocking: !spares, spares });
  void unlessGivenUp(form, answers).then((haveCome) => {
    // The lock goes first, because the `apply` below returns for a row that is still in `saving`.
    saving.delete(shown);
    uncover();
    if (haveCome && shownIn(form) === shown) call('form', form, 'apply');
  });
}

/** What the page makes of a record may count its details. */
const detailsOf = (form: HTMLElement): HTMLElement[] =>
  $(formOptions(form).onApply ? (pageAround(form) ?? []) : [])
    .find<HTMLElement>('.tarn-datagrid')
    .get()
    .filter((grid) => optionsOfGrid(grid).parentObjectID);

function detailsComing(form: HTMLElement): Promise<boolean> | undefined {
  const coming = detailsOf(form).flatMap((grid) => stateOf(grid).reads.coming ?? []);
  return coming.length ? Promise.all(coming).then(() => true) : undefined;
}

/** Without these details nothing goes out, nor before `row` has come. */
async function readDetails(grids: readonly HTMLElement[], shown: Shown, row?: Promise<boolean>): Promise<boolean> {
  const before = grids.map((grid) => stateOf(grid).shown);
  for (const grid of grids) call('datagrid', grid, 'load');
  // The default holds only where no `row` was given. A `row` that resolves to `false` stays
  // `false`, and the details don't count as fresh.
  const [hasRow = true] = await Promise.all([row, ...grids.map((grid) => stateOf(grid).reads.coming)]);
  // Compared by identity: a grid counts as read only if its `shown` is another object than before
  // the load.
  shown.isFresh = !!hasRow && grids.every((grid, at) => stateOf(grid).shown !== before[at]);
  return shown.isFresh;
}

/** What others have changed of a record, and of the details that stand there. */
function readNews(form: HTMLElement, shown: Shown): Promise<boolean> | undefined {
  const row = refresh(form, shown);
  const details = row && shown.status === 'edit' ? detailsOf(form).filter((grid) => !stateOf(grid).isUnread) : [];
  return details.length ? readDetails(details, shown, row) : row;
}

export function apply(form: HTMLElement): void {
  const shown = shownIn(form);
  // Whatever has to be waited for ends this call, and `applyLater` starts a new one from the top.
  // The lock makes further presses during the wait do nothing.
  if (!shown || saving.has(shown)) return;
  if (shown.status === 'view') {
    if (!isForWorkflow()) call('form', form, 'close');
    return;
  }
  // `??` starts the later reads only when the earlier ones have nothing to wait for, so news is
  // read after fields and details have settled. `isFresh` records that it has come.
  const answers = waitingIn(form) ?? detailsComing(form) ?? readNews(form, shown);
  if (answers) {
    applyLater(form, shown, answers);
    return;
  }
  const given = call('form', form, 'validate') as Row | false;
  const [made, lists] = watchMissed(() => given && make(form, given, shown.row));
  if (!made) return;
  const isMissed = (grid: HTMLElement): boolean => !!stateOf(grid).isUnread && !isCutOff(grid);
  const missed = shown.status === 'edit' ? (lists as HTMLElement[]).filter(isMissed) : []; // a new record has no details
  if (missed.length) {
    // `made` is dropped here. The next `apply` validates and makes the row anew, this time with
    // the details in place.
    applyLater(form, shown, readDetails(missed, shown));
    return;
  }
  if (!isKept(form, shown, made)) {
    send(form, shown, made);
    return;
  }
  saving.add(shown);
  // `finally` is part of `kept`, so the lock is gone before the next line may call `apply` again.
  const kept = keepRow(form, shown, made).finally(() => saving.delete(shown));
  void kept.then((mustSend) => mustSend && call('form', form, 'apply'));
}

export function close(form: HTMLElement): void {
  const { viewPage } = formOptions(form);
  if (viewPage) kit().changePage(viewPage, { transition: 'pop', role: 'page' });
}

export function cancel(form: HTMLElement): void {
  const { onCancel } = formOptions(form);
  // Waits are given up before the page is asked, so a save that was held back by them doesn't go
  // out after Cancel, even if `onCancel` keeps the form open.
  giveUp([form]);
  if (!isStop(guard('form onCancel', form, () => onCancel?.call(form), undefined))) call('form', form, 'close');
}
