// The form as the steps of a save see it.
import type { FormPage, GridPort } from '../../data/recordform/ports';
import { rowToSave } from '../../data/recordform/record';
import type { Steps } from '../../data/recordform/recordForm';
import { coreSteps, inForm } from '../../data/recordform/submit';
import { type Row, splitRemoteName } from '../../data/records';
import { watchMissed } from '../../data/rowset/missed';
import { text } from '../../data/texts';
import { call } from '../../kit/desktop/control';
import { pendingIn as rowPending } from '../../kit/desktop/grid/closing';
import { showRow } from '../../kit/desktop/grid/focus';
import { found } from '../../kit/desktop/grid/grid';
import { redrawRow } from '../../kit/desktop/grid/rows';
import { select } from '../../kit/desktop/grid/selection';
import { progress } from '../../kit/desktop/progress';
import { tellChange } from '../../kit/typing';

import type { FailedRequest } from '../../platform/requests';
import { endFailures, tellFailure } from '../failures';
import { isMiscounted } from '../grid/following';
import { appliesAtOnce, detailsOf, type Grid, gridsOf, tableOf, withDetails } from '../grid/grid';
import { renewed } from '../grid/renewing';
import { accepted, showRestored, showSigns } from '../grid/saving';
import { bindDetails } from '../grid/showing';
import { holdsUnsaved } from '../grid/unsaved';
import { page } from '../page';
import { besideWork } from '../wire';
import { closeForm, editedIn, isLocking, release } from './closing';
import { type Form, fieldsOf, isDialog, related, tell } from './form';
import { awaitRecord, takeNews } from './opening';
import { noteStored } from './paging';

const portOf = (grid: Grid): GridPort => {
  const { element, set, options } = grid;
  return {
    sendsAtOnce: appliesAtOnce(grid),
    table: tableOf(grid),
    relationKeys: options.relationKeys,
    busy: set.saves.busy,
    rows: () => set.rows,
    isNew: (row) => set.isNew(row),
    whenIdle: (then) => set.saves.whenIdle(then),
    endEdit: () => call('datagrid', element, 'endEditAll'),
    renewed: (...given) => renewed([grid], ...given),
    isClosing: withDetails(grid).some(({ edits }) => edits.some(({ answer }) => answer)),
    changes: () => call('datagrid', element, 'getChangedDatas'),
    keepsLock: (row) => set.keepsLock(row),
    accept: (sent) => accepted(grid, sent),
    showSigns: () => showSigns(grid),
    showRestored: (restore) => showRestored(grid, restore),
    update(index, row) {
      set.update(set.rows[index], row);
      redrawRow(grid, index);
      call('datagrid', element, 'createPageTotal');
    },
    append(row) {
      call('datagrid', element, 'appendRow', row);
      call('datagrid', element, 'createPageTotal');
      select(grid, [row]);
      showRow(grid, set.rows.indexOf(row));
      if (!gridsOf(detailsOf(element.id)).some(holdsUnsaved)) bindDetails(grid, row);
    },
  };
};

const portsOf = (grids: JQuery): GridPort[] => gridsOf(grids).map(portOf);

/** What the details' rows in edit still wait for counts too, and what the page makes of a record may count their rows. */
function pendingIn(form: Form): Promise<unknown> | undefined {
  const details = gridsOf(related(form, 'getDetailGrid')).flatMap(withDetails);
  tellChange(form.set);
  const answers = [
    fieldsOf(form).flatMap(({ pending }) => pending?.() ?? []),
    details.flatMap(rowPending),
    form.options.onApply ? details.flatMap(({ set }) => set.coming ?? []) : [],
    form.lock?.pending() ?? [],
  ].flat();
  return answers.length ? Promise.allSettled(answers) : undefined;
}

/** A server may free what it has stored, so the lock of a record that stays open is taken anew, while its user goes on. */
function lock(form: Form, row: Row): void {
  const { remoteName, keys = '' } = form.options;
  const { opened } = form.record;
  if (!isLocking(form)) return;
  awaitRecord(form, (answer) =>
    besideWork(() =>
      page.addLock(remoteName, keys, row, 'edit', (fresh, ...why) => {
        answer(fresh, ...why);
        if (fresh && editedIn(form) !== opened) page.removeLock(remoteName, keys, [row], () => undefined); // too late
      }),
    ),
  );
}

export const pageOf = (form: Form): FormPage => ({
  options: form.options,
  get table() {
    return splitRemoteName(form.options.remoteName ?? '').command;
  },
  sender: Object.create(page, { showError: { value: (request: FailedRequest) => tellFailure(form, request) } }),
  pending: () => pendingIn(form),
  read(stored) {
    const row = call('form', form.set, 'getRow');
    return stored ? rowToSave(fieldsOf(form), row, stored) : row;
  },
  validate: () => call('form', form.set, 'validateForm'),
  viewGrids: () => portsOf(related(form, 'getViewGrid')),
  details: () => portsOf(related(form, 'getDetailGrid')),
  reloadLists: () => undefined,
  shownAs: () => gridsOf(related(form, 'getViewGrid')).map(({ options }) => options.remoteName ?? ''),
  readAgain() {
    const grids = gridsOf(related(form, 'getViewGrid'));
    for (const grid of grids) if (!grid.set.waits && !grid.edits.length) call('datagrid', grid.element, 'reload');
    if (!grids.length) call('form', form.set, 'reload');
  },
  takeNews: (fresh) => takeNews(form, fresh),
  isLocking: () => isLocking(form),
  unlock: () => release(form),
  free(row) {
    const { remoteName, keys } = form.options;
    if (isLocking(form)) page.removeLock(remoteName, keys, [row], () => undefined);
  },
  lock(row, then) {
    lock(form, row);
    then();
  },
  setStatus: (status) => void call('form', form.set, 'status', status),
  show(row, details) {
    if (details) call('form', form.set, 'loadRow', row);
    else {
      call('form', form.set, 'load', row);
      for (const { options } of gridsOf(related(form, 'getDetailGrid'))) options.parentRow = row; // a new one had no keys yet
    }
  },
  write: (row) => void call('form', form.set, 'load', row),
  hide: () => closeForm(form),
  staysOpen: () => !!form.applies || !!form.options.showFlowItems || !(isDialog(form) || form.options.mode === 'switch'),
  cover() {
    // While it still waits for answers, Escape gives it up.
    form.uncover ??= progress(text('saving').trim(), undefined, () => form.record.giveUp()).close;
  },
  uncover() {
    form.uncover?.();
    form.uncover = undefined;
  },
  refuse: (message) => page.alert(message, 'warning'),
  agrees() {
    const [agrees, lists] = watchMissed(() => !form.options.onApply || !!tell(form, 'onApply'));
    const isUnread = lists.length > 0 || gridsOf(related(form, 'getDetailGrid')).some(isMiscounted);
    if (agrees && isUnread) page.alert(text('unread'), 'warning');
    return agrees && !isUnread;
  },
  notify(saved) {
    endFailures(form);
    tell(form, 'onApplied', saved);
  },
});

const { awaitFields, leaveView, ask, validate, awaitDetails, endDetails, keepInGrid, save, showInGrids, notify } = coreSteps;

/** One of these is pressed after a save, where the item's buttons stand in the toolbar. */
function pressNext({ options: { showFlowItems, autoPause, autoSubmit, toolbar } }: Form): void {
  const buttons = autoPause ? '.flow_pause' : autoSubmit ? '.flow_submit, .flow_approve' : '';
  if (showFlowItems && buttons) found(toolbar).find(buttons).filter(':visible').first().trigger('click');
}

/** The record stays open for editing. */
function editOn(form: Form, row: Row): void {
  call('form', form.set, 'status', 'updated');
  lock(form, row);
}

/** What is only looked at is closed before anybody is asked; a grid that collects changes refuses a key that it has. */
export const stepsOf = (form: Form): Steps => ({
  /** Without an answer about its lock the record waits for another try; the user has been told why. */
  awaitFields: (record, submission, next) => awaitFields(record, submission, () => void (form.lock?.fault() || next())),
  leaveView,
  awaitDetails,
  endDetails,
  ask,
  validate,
  keepInGrid(record, submission, next) {
    const [grid] = gridsOf(related(form, 'getViewGrid'));
    const collects = !!grid && !appliesAtOnce(grid);
    const isAdded = collects && form.options.status !== 'updated' && !!form.options.duplicateCheck;
    const twice = isAdded && call('datagrid', grid.element, 'findRow', record.read());
    if (twice)
      page.alert(
        text('validateDuplicate').replace('{0}', () => twice),
        'warning',
      );
    else keepInGrid(record, submission, next);
  },
  save,
  showInGrids,
  show: inForm((record, { row, saved }, next) => {
    const stays = record.page.staysOpen();
    const stored = saved[0]?.updated[0] ?? saved[0]?.inserted[0] ?? row;
    if (!form.applies) record.page.unlock();
    if (stays) {
      record.opened = sourceOf(form, stored);
      noteStored(form, stored);
      record.page.show(stored, true);
      if (form.applies) editOn(form, stored);
      else record.page.setStatus('view');
    } else {
      record.page.write(stored); // for the page, which hears of the save next
      closeForm(form);
    }
    next();
  }),
  /** The save is over before the item goes on its way, and before the page hears of it. */
  goOn: inForm((record, submission, next) => {
    record.end(submission);
    if (!form.applies) pressNext(form);
    next();
  }),
  notify,
});

/** The record in the grid that shows the saved row: further changes belong to it. */
function sourceOf(form: Form, row: Row): Row {
  const [grid] = gridsOf(related(form, 'getViewGrid'));
  const at = grid?.set.indexOf(row) ?? -1;
  return at < 0 ? row : grid.set.rows[at];
}
