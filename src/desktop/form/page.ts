// The form as the steps of a save see it.
import $ from 'jquery';
import { rowToSave } from '../../data/recordform/record';
import { coreSteps, type FormPage, type GridPort, type Steps } from '../../data/recordform/submit';
import { type Row, splitRemoteName } from '../../data/records';
import { text } from '../../data/texts';
import { call } from '../../kit/desktop/control';
import { redrawRow } from '../../kit/desktop/grid/rows';
import { select } from '../../kit/desktop/grid/selection';
import { progress } from '../../kit/desktop/progress';
import { tellChange } from '../../kit/typing';
import { appliesAtOnce, type Grid, gridsOf } from '../grid/grid';
import { page } from '../page';
import { closeForm, release } from './closing';
import { type Form, fieldsOf, isDialog, related, tell } from './form';

const portOf = (grid: Grid): GridPort => {
  const { element, set, options } = grid;
  return {
    sendsAtOnce: appliesAtOnce(grid),
    relationKeys: options.relationKeys,
    busy: set.saves.busy,
    rows: () => set.rows,
    isNew: (row) => set.isNew(row),
    whenIdle: (then) => set.saves.whenIdle(then),
    endEdit: () => call('datagrid', element, 'endEditAll'),
    changes: () => call('datagrid', element, 'getChangedDatas'),
    keepsLock: (row) => set.keepsLock(row),
    accept: (sent) => call('datagrid', element, 'acceptChanges', sent),
    update(index, row) {
      set.update(set.rows[index], row);
      redrawRow(grid, index);
    },
    append(row) {
      call('datagrid', element, 'appendRow', row);
      select(grid, [row]);
    },
  };
};

const portsOf = (grids: JQuery): GridPort[] => gridsOf(grids).map(portOf);

/** What the details' rows in edit still wait for counts too. */
function pendingIn(form: Form): Promise<unknown> | undefined {
  const details = gridsOf(related(form, 'getDetailGrid'));
  tellChange(form.set);
  const cells = details.flatMap(({ edit }) => edit?.cells ?? []);
  const answers = [...fieldsOf(form), ...cells].flatMap(({ pending }) => pending?.() ?? []);
  return answers.length ? Promise.allSettled(answers) : undefined;
}

export const pageOf = (form: Form): FormPage => ({
  options: form.options,
  get table() {
    return splitRemoteName(form.options.remoteName ?? '').command;
  },
  sender: page,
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
    for (const { element, set, edit } of grids) if (!set.waits && !edit) call('datagrid', element, 'reload');
    if (!grids.length) call('form', form.set, 'reload');
  },
  unlock: () => release(form),
  setStatus: (status) => void call('form', form.set, 'status', status),
  show(row, details) {
    if (details) call('form', form.set, 'loadRow', row);
    else call('form', form.set, 'load', row);
  },
  hide: () => closeForm(form),
  staysOpen: () => !!form.applies || !isDialog(form) || !!form.options.showFlowItems,
  cover() {
    form.uncover ??= progress(text('saving').trim()).close;
  },
  uncover() {
    form.uncover?.();
    form.uncover = undefined;
  },
  refuse: (message) => page.alert(message, 'warning'),
  agrees: () => !form.options.onApply || !!tell(form, 'onApply'),
  notify: (saved) => void tell(form, 'onApplied', saved),
});

const { awaitFields, leaveView, ask, validate, awaitDetails, endDetails, keepInGrid, save, showInGrids, notify } = coreSteps;

/** One of these is pressed after a save, where the item's buttons stand in the toolbar. */
function goOn({ options: { showFlowItems, autoPause, autoSubmit, toolbar } }: Form): void {
  const buttons = autoPause ? '.flow_pause' : autoSubmit ? '.flow_submit, .flow_approve' : '';
  if (showFlowItems && buttons)
    $((toolbar ?? []) as string)
      .find(buttons)
      .filter(':visible')
      .first()
      .trigger('click');
}

/** What is only looked at is closed before anybody is asked; a grid that collects changes refuses a key that it has. */
export const stepsOf = (form: Form): Steps => ({
  awaitFields,
  leaveView,
  ask,
  validate,
  awaitDetails,
  endDetails,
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
  show(record, { saved }, next) {
    const stays = record.page.staysOpen();
    const row: Row = saved[0]?.updated[0] ?? saved[0]?.inserted[0] ?? {};
    if (!form.applies) record.page.unlock();
    if (stays) {
      record.opened = sourceOf(form, row);
      record.page.show(row, true);
      record.page.setStatus(form.applies ? 'updated' : 'view');
    } else closeForm(form);
    next();
  },
  notify,
  goOn(_record, _submission, next) {
    form.applies = false;
    goOn(form);
    next();
  },
});

/** The record in the grid that shows the saved row: further changes belong to it. */
function sourceOf(form: Form, row: Row): Row {
  const [grid] = gridsOf(related(form, 'getViewGrid'));
  const at = grid?.set.indexOf(row) ?? -1;
  return at < 0 ? row : grid.set.rows[at];
}
