// The form as the steps of a save see it. Every operation is called by name: page scripts may have replaced it.
import $ from 'jquery';
import type { FormPage, GridPort } from '../../data/recordform/ports';
import { rowToSave } from '../../data/recordform/record';
import { changeSetOf, keysOf, type Row, type SavedSet, splitRemoteName } from '../../data/records';
import { type RowSet, type RowSetState, rowSets } from '../../data/rowset';
import { watchMissed } from '../../data/rowset/missed';
import { idOf, knownOf } from '../../data/unanswered/seen';
import { contextOf, optionsOf } from '../../kit/control/registry';
import { byId, call as callGrid, gridOf, gridsOf as runningGrids, withDetails } from '../datagrid/grid';
import type { Grid } from '../datagrid/model';
import { readBelow, workflowItem } from '../datagrid/reading';
import { renewed } from '../datagrid/renewing';
import { accepted, reloadWhenIdle, showRestored, showSigns } from '../datagrid/saving';
import { pendingTotals } from '../datagrid/unread';
import type { ListOptions } from '../datalist/types';
import { leave } from './dialog';
import { fieldsOf, pendingIn } from './fields';
import { call, formOf, related, skin, tell } from './form';
import { clearMessages, cover, uncover } from './messages';
import type { Form } from './model';
import { takeNews } from './news';
import { fillMissed } from './showing';

/** While the form of its own master collects, a grid sends nothing itself, whatever its `autoApply` says. */
const isCollected = (parentObject: string | undefined): boolean =>
  !!parentObject && !!formOf(document.getElementById(parentObject))?.options.collects;

/** Runs `then` when none of these grids has a save under way any more; with false as soon as one has failed. */
function whenIdle([grid, ...others]: readonly Grid[], then: (ok: boolean) => void): void {
  if (grid) grid.set.saves.whenIdle((ok) => (ok ? whenIdle(others, then) : then(false)));
  else then(true);
}

/** Whether the row above a list is still there, on another page perhaps: with it goes what is being typed in the list. */
function hasMaster({ options: { parentObject, parentRow } }: Grid): boolean {
  const set = gridOf(byId(parentObject))?.set;
  const { keys = '', remoteName = '', deletedRows = [] } = set?.state ?? {};
  const isIt = (row: Row): boolean => idOf(row, keys) === idOf({ ...row, ...parentRow }, keys);
  if (!set || set.rows.some((row) => set.isNew(row) || isIt(row))) return true;
  return !deletedRows.some(isIt) && knownOf(remoteName).ids.includes(idOf({ ...parentRow }, keys));
}

const gridPort = (element: HTMLElement): GridPort => {
  const grid = $(element);
  const options = grid.datagrid('options');
  const rows = (): RowSet | undefined => rowSets.get(element);
  /** What hangs below it comes first: its own rows may be made of that. */
  const all = runningGrids(grid).flatMap(withDetails).reverse();
  return {
    sendsAtOnce: !!options.autoApply && !isCollected(options.parentObject),
    table: splitRemoteName(options.remoteName ?? '').command,
    relationKeys: options.relationKeys,
    busy: all.some(({ set }) => set.saves.busy),
    rows: () => grid.datagrid('getRows') ?? [],
    isNew: (row) => !!options.insertedRows?.includes(row),
    whenIdle: (then) => whenIdle(all, then),
    endEdit: () => all.every((one) => !hasMaster(one) || callGrid(one, 'endEdit') !== false),
    renewed: (...given) => renewed(runningGrids(grid), ...given),
    changes: () => (grid.datagrid('getChangedDatas') ?? []).map(changeSetOf),
    keepsLock: (row) => !!rows()?.keepsLock(row),
    accept(sent) {
      for (const one of runningGrids(grid)) accepted(one, sent);
    },
    showSigns: () => runningGrids(grid).forEach(showSigns),
    showRestored(restore) {
      for (const one of runningGrids(grid)) showRestored(one, restore);
    },
    update: (index, row) => grid.datagrid('updateRow', { index, row }),
    append: (row) => grid.datagrid('appendRow', row),
  };
};

const gridsOf = (set: JQuery): GridPort[] => set.get().map(gridPort);

/** What a dialog adds is looked for when the dialog has gone. */
const viewPort = (element: HTMLElement): GridPort => {
  const port = gridPort(element);
  return {
    ...port,
    append(row) {
      port.append(row);
      for (const grid of runningGrids($(element))) grid.added = grid.set.rows[grid.set.rows.length - 1];
    },
  };
};

function reloadLists(form: Form): void {
  for (const list of related(form, 'getViewList').get()) $(list).datalist('load', true);
}

/** They are being read anew: an added row shows then. */
function tellLists(form: Form, [master]: SavedSet[]): void {
  if (master?.updated.length) return;
  for (const list of related(form, 'getViewList').get()) optionsOf<ListOptions>($(list), 'datalist').added = master?.inserted[0];
}

/** A grid reads when nothing that waits there is lost by it. */
function readAgain(form: Form): void {
  const grids = related(form, 'getViewGrid');
  for (const grid of runningGrids(grids)) {
    grid.set.needsReload = true;
    reloadWhenIdle(grid);
  }
  reloadLists(form);
  if (!grids.length && !related(form, 'getViewList').length && form.options.remoteName) call(form, 'reload');
}

/**
 * The record is stored, but not all of its details. The keys of those that are may have to be read; not so while one of the others may be
 * stored, too: it would stand there twice.
 */
function goOn(form: Form, row: Row): void {
  for (const grid of runningGrids(related(form, 'getDetailGrid'))) {
    grid.options.parentRow = { ...row };
    if (grid.set.asked) grid.set.asked.parentRow = JSON.stringify(row); // below a new one there was nothing to read
    if (grid.set.needsReload && !form.record.unsure) readBelow(grid);
  }
}

/** What the page makes of a record may count its details. */
function countedRows(form: Form, details: JQuery): Promise<unknown> | undefined {
  const coming = form.options.onApply ? runningGrids(details).flatMap(({ set }) => set.coming ?? []) : [];
  return coming.length ? Promise.all(coming) : undefined;
}

export const pageOf = (form: Form): FormPage => ({
  options: form.options,
  get table() {
    return form.profile.table(form.options);
  },
  sender: form.profile.source(),
  pending() {
    fillMissed(form);
    const details = related(form, 'getDetailGrid');
    const entered = form.set.add(
      runningGrids(details)
        .flatMap(withDetails)
        .map(({ element }) => element),
    );
    return form.lock?.() ?? pendingIn(entered) ?? pendingTotals(details) ?? countedRows(form, details);
  },
  read(stored) {
    const row = call(form, 'getRow');
    return stored ? rowToSave(fieldsOf(form), row, stored) : row;
  },
  validate: () => call(form, 'validate'),
  viewGrids: () =>
    related(form, 'getViewGrid')
      .get()
      .map(skin().isDialog(form.element) ? viewPort : gridPort),
  details: () => gridsOf(related(form, 'getDetailGrid')),
  reloadLists: () => reloadLists(form),
  shownAs() {
    const names = (controls: JQuery, type: string): string[] =>
      controls.get().map((control) => optionsOf<RowSetState>($(control), type).remoteName ?? '');
    return [...names(related(form, 'getViewGrid'), 'datagrid'), ...names(related(form, 'getViewList'), 'datalist')];
  },
  readAgain: () => readAgain(form),
  setStatus: (status) => void call(form, 'status', status),
  isLocking: () => isLocking(form),
  unlock: () => void call(form, 'removeLock'),
  free(row) {
    const { remoteName = '', keys = '' } = form.options;
    if (isLocking(form)) form.profile.source().removeLock(remoteName, keys, [row], () => undefined);
  },
  lock(row, then) {
    const { remoteName = '', keys = '' } = form.options;
    form.profile.source().addLock(remoteName, keys, row, isLocking(form) ? 'edit' : '', then);
  },
  takeNews: (fresh) => takeNews(form, fresh),
  show(row, details) {
    call(form, 'loadRow', row);
    if (!details) {
      goOn(form, row);
      return;
    }
    call(form, 'loadDetail', form.profile.details({ row, status: 'view' }));
    form.added?.stored();
  },
  write: (row) => void call(form, 'loadRow', row),
  hide: () => leave(form),
  staysOpen: () => !skin().isDialog(form.element) || (!!form.options.isShowFlowIcon && !!workflowItem()),
  cover: () => cover(form),
  uncover: () => uncover(form),
  refuse(message, name) {
    clearMessages(form);
    skin().showMessage(form.set, [message]);
    if (name)
      fieldsOf(form)
        .find((field) => field.name === name)
        ?.element.focus();
  },
  agrees() {
    const { onApply } = form.options;
    const [agrees, lists] = watchMissed(() => !onApply || !!onApply.call(contextOf(form.element)));
    for (const grid of lists as Grid[]) grid.awaited = true; // the check that comes next tells so
    return agrees;
  },
  notify(saved) {
    if (skin().isDialog(form.element)) tellLists(form, saved);
    const applied = form.profile.applied(saved);
    tell(form, 'onApplied', applied);
    tell(form, 'onFlowApplied', applied);
  },
});

/** Whether stored records are locked while the form edits them. */
export function isLocking(form: Form): boolean {
  const grids = related(form, 'getViewGrid');
  return !!(grids.length ? grids.datagrid('options') : form.options).recordLock;
}

export function unlock(form: Form, row?: Row): void {
  const { remoteName = '', keys = '', status } = form.options;
  if (!isLocking(form) || status !== 'updated' || form.record.isNew) return; // one that waits in its grid has no lock
  // The row's keys as they were opened: a field may show them in another form.
  const current = row ?? { ...call(form, 'getRow'), ...keysOf(form.record.opened, keys) };
  form.profile.source().removeLock(remoteName, keys, [current], () => undefined);
}
