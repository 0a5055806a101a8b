// What data grids do at the moments that the kit tells them of.
import type { ButtonOptions } from '../../kit/desktop/button';
import { call, optionsOf } from '../../kit/desktop/control';
import { editable } from '../../kit/desktop/grid/editing';
import { found } from '../../kit/desktop/grid/grid';
import { select } from '../../kit/desktop/grid/selection';
import { marked } from '../../kit/desktop/names';
import { page } from '../page';
import { isOffered } from '../toolbar';
import { showFilter } from './filter';
import { tellCounted } from './following';
import { formOf, type Grid, isBelowNew, optionsFor } from './grid';
import { leaveRows, leaveShown } from './leaving';
import { holdOpened } from './opened';
import { isEntered } from './renewing';
import { noteLost } from './rows';
import { defersRead, freeRows, reloadWhenIdle, saveEdited } from './saving';
import { bindDetails, clearShown, noteShown, showAgain, showNext } from './showing';
import type { DataOptions } from './types';

/** Whether a button over the grid adds rows now. */
const offersRows = ({ options }: Grid): boolean =>
  found(options.toolbar)
    .find(marked('linkbutton'))
    .get()
    .some((button) => optionsOf<ButtonOptions>(button, 'linkbutton')?.onclick === 'insert_row' && isOffered(button));

export const stepsOf = (grid: Grid): DataOptions['steps'] => ({
  /** The keyboard may be in another row than the selected one. */
  edit({ index }) {
    const row = grid.set.rows[index];
    if (formOf(grid).length ? grid.options.onDblClickRow : !editable(grid, row).length) return false;
    const go = (): void => call('datagrid', grid.element, 'edit_row', grid.set.rows.indexOf(row));
    if (grid.selected.has(row)) go();
    else
      leaveShown(grid, () => {
        select(grid, [row]);
        bindDetails(grid, row);
        go();
      });
    return true;
  },
  defers: () => defersRead(grid),
  asks(params) {
    holdOpened(grid, params);
    if (isBelowNew(grid)) params.parentRow = '{}'; // what is there under its number is somebody else's
  },
  leave: (then, isRefresh) => leaveRows(grid, then, isRefresh),
  /** What the form and the details still hold ends first. Where that takes a while, the row is chosen later. */
  mayChoose(index) {
    const row = grid.set.rows[index];
    let [isFree, isLate] = [false, false];
    leaveShown(grid, () => {
      isFree = true;
      if (!isLate) return;
      select(grid, [row]);
      call('datagrid', grid.element, 'select_row', grid.set.rows.indexOf(row));
    });
    isLate = true;
    return isFree;
  },
  chosen(index, byPress) {
    const row = grid.set.rows[index];
    // Whoever goes through the rows by keys says when one is to be edited.
    if (!byPress && optionsFor(grid).editOnEnter && !formOf(grid).length) bindDetails(grid, row);
    else {
      if (!byPress) noteShown(grid, row); // what he has begun below since then was not meant for the former one
      call('datagrid', grid.element, 'select_row', index);
    }
  },
  follow() {
    if (!offersRows(grid)) return;
    call('datagrid', grid.element, 'insert_row');
    if (grid.edit?.isNew) grid.edit.isOffered = true;
  },
  lost: (row) => noteLost(grid, row),
  edited: (...given) => saveEdited(grid, ...given),
  givenUp(row) {
    freeRows(grid);
    if (!grid.set.rows.includes(row)) showNext(grid, grid.set.rows.length);
    reloadWhenIdle(grid);
  },
  returned: (row) => showAgain(grid, row),
  rewritten: () => call('datagrid', grid.element, 'createPageTotal'),
  loaded(answer) {
    freeRows(grid);
    clearShown(grid);
    showFilter(grid);
    tellCounted(grid, isEntered(grid));
    call('datagrid', grid.element, 'createPageTotal');
    call('datagrid', grid.element, 'openFlow', answer);
  },
  failed(request) {
    showFilter(grid);
    clearShown(grid); // where nothing has taken the place of a former master's rows
    page.showError(request);
  },
});
