// What a running form keeps on its element beside its options.
import $ from 'jquery';
import { rowToSave } from '../../data/recordform/record';
import { type FormPage, type GridPort, RecordForm } from '../../data/recordform/submit';
import { RowSet, type RowSetState, rowSets } from '../../data/rowset';
import { gridsOf as runningGrids } from '../datagrid/grid';
import { reloadWhenIdle } from '../datagrid/saving';
import { pendingTotals } from '../datagrid/unread';
import { begin, contextOf, guard, optionsOf, stateOf } from '../registry';
import { leave } from './dialog';
import { fieldsOf, pendingIn } from './fields';
import { clearMessages, cover, showMessage, uncover } from './skin';
import { findPage } from './standalone';
import type { FormOptions } from './types';

/**
 * beginForm adds `record` and `reads` only after begin has returned, so code that runs inside
 * begin cannot count on either yet.
 */
interface FormState {
  options: FormOptions;
  record: RecordForm;
  /** Numbers the stand-alone form's reads. */
  reads: RowSet;
  /** The stand-alone form's row was added by the user: no page shows it yet. */
  isAdded?: boolean;
  /** What had the focus before the dialog opened. */
  opener?: Element | null;
}

export const formState = (form: HTMLElement): FormState | undefined => stateOf<FormState>(form, 'form');
/**
 * For an element without form state this gives a fresh empty object. It is good for reading only,
 * as anything written to it is lost.
 */
const optionsFor = (form: HTMLElement): FormOptions => formState(form)?.options ?? {};

export const isDialog = (form: HTMLElement): boolean => form.classList.contains('modal');
/**
 * A form without the class `modal` counts as a panel whatever its `mode` says; one with the class
 * does so only under the mode "panel".
 */
const isPanel = (form: HTMLElement): boolean => optionsFor(form).mode === 'panel' || !isDialog(form);

/** While the form of its own master collects, a grid sends nothing itself, whatever its `autoApply` says. */
const isCollected = (parentObject: string | undefined): boolean =>
  !!parentObject && !!formState(document.getElementById(parentObject) as HTMLElement)?.options.collects;

/**
 * `sendsAtOnce`, `relationKeys` and `busy` are worked out once, when the port is made, while the
 * functions ask the grid at each call. After a wait, take a new port instead of trusting the old
 * values.
 */
const gridPort = (element: HTMLElement): GridPort => {
  const grid = $(element);
  const options = grid.datagrid('options');
  const rows = (): RowSet | undefined => rowSets.get(element);
  return {
    sendsAtOnce: !!options.autoApply && !isCollected(options.parentObject),
    relationKeys: options.relationKeys,
    busy: !!rows()?.saves.busy,
    rows: () => grid.datagrid('getRows') ?? [],
    isNew: (row) => !!options.insertedRows?.includes(row),
    // With no row set there is nothing to wait for, so `then` runs at once, before whenIdle
    // returns.
    whenIdle: (then) => (rows() ? rows()?.saves.whenIdle(then) : then(true)),
    // Only an explicit `false` counts as a refusal; an endEdit that answers nothing lets the save
    // go on.
    endEdit: () => grid.datagrid('endEdit') !== false,
    changes: () => grid.datagrid('getChangedDatas') ?? [],
    keepsLock: (row) => !!rows()?.keepsLock(row),
    accept: (sent) => grid.datagrid('acceptChanges', sent),
    update: (index, row) => grid.datagrid('updateRow', { index, row }),
    append: (row) => grid.datagrid('appendRow', row),
  };
};

/** A grid reads when nothing that waits there is lost by it. */
function readAgain(form: JQuery): void {
  const [grids, lists] = [form.form('getViewGrid'), form.form('getViewList')];
  for (const grid of runningGrids(grids)) {
    grid.set.stale = true;
    reloadWhenIdle(grid);
  }
  for (const list of lists.get()) $(list).datalist('load', true);
  // Only a form that no grid or list names as its `editForm` reads its own source again. The
  // elements found are counted, not the running grids.
  if (!grids.length && !lists.length && optionsFor(form[0]).remoteName) form.form('reload');
}

/**
 * Makes new ports at each call, so every step of a save that asks for grids sees their present
 * state.
 */
const gridsOf = (set: JQuery): GridPort[] => set.get().map(gridPort);

/** The form's element, as the steps of a save see it. Every operation is called by name: page scripts may have replaced it. */
function createRecord(element: HTMLElement): RecordForm {
  const form = $(element);
  const page: FormPage = {
    // A getter, so that each step looks up the options anew and none holds on to an earlier
    // object.
    get options() {
      return optionsFor(element);
    },
    sender: $,
    pending() {
      const details = form.form('getDetailGrid');
      // The fields of the form and of its detail grids are asked first; the totals count only when
      // those have nothing pending.
      return pendingIn(form.add(details)) ?? pendingTotals(details);
    },
    read(stored) {
      const row = form.form('getRow');
      return stored ? rowToSave(fieldsOf(form), row, stored) : row;
    },
    validate: () => form.form('validate'),
    viewGrids: () => gridsOf(form.form('getViewGrid')),
    details: () => gridsOf(form.form('getDetailGrid')),
    reloadLists: () => {
      for (const list of form.form('getViewList').get()) $(list).datalist('load', true);
    },
    shownAs() {
      const names = (controls: JQuery, type: string): string[] =>
        controls.get().map((control) => optionsOf<RowSetState>($(control), type).remoteName ?? '');
      return [...names(form.form('getViewGrid'), 'datagrid'), ...names(form.form('getViewList'), 'datalist')];
    },
    readAgain: () => readAgain(form),
    setStatus: (status) => void form.form('status', status),
    // Without `details` only the fields are filled again: the detail grids keep their rows and no
    // page is looked for. findPage itself returns at once unless the row was added by the user.
    show(row, details) {
      form.form('loadRow', row);
      if (!details) return;
      form.form('loadDetail', { row });
      findPage(element);
    },
    hide: () => leave(element),
    // A form that is no dialog stays in any case. A dialog stays only if the page has the
    // parameter `p` and the form sets `isShowFlowIcon`.
    staysOpen: () => !isDialog(element) || (!!$.getParameter('p') && !!optionsFor(element).isShowFlowIcon),
    cover: () => cover(form, isPanel(element)),
    uncover: () => uncover(form, isPanel(element)),
    refuse(message) {
      clearMessages(form);
      showMessage(form, [message]);
    },
    // Without a handler the save goes ahead. With one, its answer must be truthy, so a handler
    // that forgets to return something stops the save.
    agrees() {
      const { onApply } = optionsFor(element);
      return !onApply || !!onApply.call(contextOf(element));
    },
    notify(saved) {
      const { onApplied } = optionsFor(element);
      guard('form onApplied', element, () => onApplied?.call(contextOf(element), saved), undefined);
      // Has a guard of its own, apart from onApplied, and looks its handler up only now, so one
      // that onApplied has just set is called too.
      guard('form onFlowApplied', element, () => optionsFor(element).onFlowApplied?.call(contextOf(element), saved), undefined);
    },
  };
  // The list of steps is taken when the form begins; a list put in its place later reaches only
  // forms begun after that.
  return new RecordForm(page, $.fn.form.defaults.steps);
}

export function beginForm(element: HTMLElement, given?: Partial<FormOptions>): FormOptions {
  const options = begin<FormOptions>(element, 'form', given);
  // Must follow begin, which sets up the state that is filled here; Object.assign would throw on
  // an undefined target.
  Object.assign(formState(element) as FormState, {
    record: createRecord(element),
    reads: new RowSet({ remoteName: options.remoteName }, $),
  });
  return options;
}
