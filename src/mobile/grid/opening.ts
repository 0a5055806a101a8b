// Hands a row to the form, the details or the query panel that belong to it. Each learns which grid has opened it.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { kit } from '../control/kit';
import { noteMaster, noteOpening } from '../control/owners';
import { type ControlName, call, controlNamed, start } from '../control/registry';
import { pageAround } from '../control/surroundings';
import { isUnnamed } from '../offline/keeping';
import { getRow } from './drawn';
import { type GridOptions, optionsOfGrid, runHandler } from './model';

/** The elements of a control within the page that an option names. */
function partsOf(control: ControlName, place: string | undefined): HTMLElement[] {
  // A control that isn't registered has no marker, so nothing is found and the loops of the
  // callers do nothing.
  const { marker } = controlNamed(control) ?? {};
  const around = $(place ?? '');
  // `find` looks only below the named element. The `filter` adds that element itself, for an
  // option that names the form, grid or panel directly.
  return marker
    ? around
        .find(`.${marker}`)
        .add(around.filter(`.${marker}`))
        .get()
    : [];
}

const viewPageOf = (grid: HTMLElement): string => `#${pageAround(grid)?.id ?? ''}`;

/** What is shown of the master before goes at once: its rows never stand under another. */
function startDetails(grid: HTMLElement, place: string | undefined, parentRow: Row, options: Partial<GridOptions>, isNew = false): void {
  // The master is noted and the row handed over before `load`, since the read goes by what the
  // grid has been told by then. `options` is spread last, so it wins over `parentRow` and
  // `parentTableName`. A new master has no row to read details for: its detail grids are started
  // but not loaded.
  const { tableName: parentTableName } = optionsOfGrid(grid);
  for (const detail of partsOf('datagrid', place)) {
    noteMaster(detail, grid);
    start('datagrid', detail, { parentRow, parentTableName, ...options });
    if (!isNew) call('datagrid', detail, 'load');
  }
}

interface Way {
  operation: 'editRow' | 'insertRow' | 'viewRow';
  /** The page's own step, which may say no. */
  asks: 'onEdit' | 'onInsert' | 'onSelect';
  mayChangeDetails: boolean;
  /** What the form is told besides the way back. */
  tells(options: GridOptions, index?: number): object;
}

/**
 * Makes the three operations from one sequence: find the row, ask the page, start the forms, start
 * the details, and only then change the page.
 */
const opens =
  ({ operation, asks, mayChangeDetails, tells }: Way) =>
  (set: JQuery, index?: number): void => {
    const [grid] = set.get();
    const options = grid && optionsOfGrid(grid);
    if (!options?.editPage) return;
    const isNew = operation === 'insertRow';
    const record = isNew ? undefined : getRow(set, index ?? -1);
    const given = record ? [record] : [];
    // Only an exact `false` stops here; a handler that answers nothing lets the form open. One
    // that throws counts as `false`, by the fallback in `runHandler`. For a new row `given` is
    // empty, so neither the handler nor the form gets a record.
    if ((!isNew && !record) || runHandler(grid, asks, ...given) === false) return;
    const forms = $(partsOf('form', options.editPage));
    for (const form of forms.get()) {
      noteOpening(form, { grid, record });
      start('form', form, { viewPage: viewPageOf(grid), ...tells(options, index) });
      call('form', form, operation, ...given);
    }
    // Details can be changed only under `editRow`, and there only if `isUnnamed` doesn't hold for
    // the record: true && !true gives `false` for all three permissions.
    const mayChange = mayChangeDetails && !(record && isUnnamed(grid, record));
    const allowed = { allowAdd: mayChange, allowUpdate: mayChange, allowDelete: mayChange };
    startDetails(grid, options.editPage, record ?? {}, allowed, isNew);
    const [page] = $<HTMLElement>(options.editPage).get();
    if (!page) return;
    const role = options.editMode === 'dialog' && !options.parentObjectID ? 'dialog' : 'page';
    kit().changePage(page, { transition: 'pop', role });
    call('form', forms, 'opened');
  };

export const editRow = opens({
  operation: 'editRow',
  asks: 'onEdit',
  mayChangeDetails: true,
  tells: ({ keys }, rowIndex) => ({ rowIndex, keys }),
});
/**
 * The type leaves out the index, which an insert never looks at.
 */
export const insertRow: (set: JQuery) => void = opens({
  operation: 'insertRow',
  asks: 'onInsert',
  mayChangeDetails: false,
  tells: ({ keys }) => ({ keys }),
});
export const viewRow = opens({ operation: 'viewRow', asks: 'onSelect', mayChangeDetails: false, tells: () => ({}) });

export function openDetail(set: JQuery, index: number): void {
  const [grid] = set.get();
  const record = getRow(set, index);
  if (!grid || !record) return;
  const { detailObjectID } = optionsOfGrid(grid);
  const [page] = $<HTMLElement>(detailObjectID ?? '').get();
  if (!page) return;
  // Here the page changes before the details load, unlike in `opens`. A failed read of a detail
  // grid gives no warning while its page isn't the active one.
  kit().changePage(page, { transition: 'slide', role: 'page' });
  startDetails(grid, detailObjectID, record, isUnnamed(grid, record) ? { allowAdd: false } : {});
}

/** A panel that stands on the grid's own page is only made ready. */
export function openQuery(set: JQuery): void {
  const [grid] = set.get();
  if (!grid) return;
  const { queryObjectID, queryMode } = optionsOfGrid(grid);
  // `||` lets an empty selector fall back to `body` as well, which takes in the query panels of
  // the whole document. Line by line below, such panels are made ready, but without a named page
  // none is opened.
  const panels = $(partsOf('query', queryObjectID || 'body'));
  for (const panel of panels.get()) {
    noteOpening(panel, { grid });
    start('query', panel, { viewPage: viewPageOf(grid), queryMode });
  }
  const [page] = $<HTMLElement>(queryObjectID ?? '').get();
  if (queryMode === 'panel' || queryMode === 'fuzzy' || !page) return;
  kit().changePage(page, { transition: 'pop', role: 'dialog' });
  call('query', panels, 'opened');
}
