// How a grid comes to its rows: by its markup, by its master, by the page that has opened this one.
import { presentationText } from '../../data/conditions';
import type { Row, WhereItem } from '../../data/records';
import { relatedValues } from '../../data/rowset/figures';
import { nameOf } from '../../kit/control/registry';
import { call, start } from '../../kit/desktop/control';
import { columnsOf, found } from '../../kit/desktop/grid/grid';
import { rowToolView } from '../../kit/desktop/grid/rowTools';
import { select } from '../../kit/desktop/grid/selection';
import { page } from '../page';
import { bindToolbar } from '../toolbar';
import { allows, byId, detailsOf, editedIn, formOf, type Grid, gridsOf, isForm, masterOf, meant, optionsFor, tableOf } from './grid';
import { leaveForm, leaveRows, leaveShown } from './leaving';
import { freeRows, saveEdited } from './saving';
import type { Binding, DataOptions, RowTool } from './types';

/** The grid in which a lookup shows its rows. */
const isLookup = ({ element }: Grid): boolean => element.classList.contains('refval-grid');
const isDetail = (grid: Grid): boolean => !!optionsFor(grid).parentObject;

/** The condition of the page's own markup, which a later one replaces for a while. */
const written = new WeakMap<Element, string | null | undefined>();

function conditions(grid: Grid, given: Binding): Pick<Binding, 'whereStr' | 'whereItems'> {
  const { element, options } = grid;
  if (!written.has(element)) written.set(element, options.whereStr);
  const own = { whereStr: written.get(element) ?? null, whereItems: given.whereItems ?? null };
  if (isLookup(grid) || isDetail(grid)) return own;
  const { targetRemoteName, whereItems, FORM_PRESENTATION: keys } = page.getEncryptParameters() ?? {};
  if (targetRemoteName && targetRemoteName === options.remoteName) return { ...own, whereItems: whereItems as WhereItem[] };
  return keys ? { ...own, whereStr: presentationText(`${keys}`) } : own;
}

/** The totalled columns with their kinds; nothing when there are none. */
export function totalKinds(grid: Grid): Record<string, string> | undefined {
  const kinds = columnsOf(grid).flatMap(({ field, total }) => (total && total !== 'none' ? [[field, `${total}`]] : []));
  return kinds.length ? Object.fromEntries(kinds) : undefined;
}

const COMMANDS = [
  ['viewCommandVisible', { iconCls: 'icon-select', onclick: 'viewRow' }],
  ['editCommandVisible', { iconCls: 'icon-edit', onclick: 'edit_row' }],
  ['deleteCommandVisible', { iconCls: 'icon-remove', onclick: 'delete_row' }],
] as const;

/** An empty list of row tools is filled with the commands that the options show. */
const toolsOf = (options: DataOptions): RowTool[] | undefined =>
  options.rowToolItems?.length === 0 ? COMMANDS.flatMap(([visible, tool]) => (options[visible] ? [tool] : [])) : options.rowToolItems;

const stepsOf = (grid: Grid): DataOptions['steps'] => ({
  edit: ({ index }) => call('datagrid', grid.element, 'edit_row', index),
  leave: (then) => leaveRows(grid, then),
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
    // Whoever goes through the rows by keys says when one is to be edited.
    if (!byPress && optionsFor(grid).editOnEnter && !formOf(grid).length) bindDetails(grid, grid.set.rows[index]);
    else call('datagrid', grid.element, 'select_row', index);
  },
  edited: (...given) => saveEdited(grid, ...given),
  givenUp(row) {
    freeRows(grid);
    if (!grid.set.rows.includes(row)) showNext(grid, grid.set.rows.length);
  },
  loaded(answer) {
    freeRows(grid);
    call('datagrid', grid.element, 'createPageTotal', answer.rows);
    call('datagrid', grid.element, 'openFlow', answer);
  },
  failed: (request) => page.showError(request),
});

export function init(set: JQuery, given: Binding = {}): void {
  for (const grid of gridsOf(set)) {
    const { element } = grid;
    const options = optionsFor(grid);
    bindToolbar(found(options.toolbar), 'datagrid', set.filter(element));
    if (options.parentObject && !given.parentTable) continue; // its master gives it a row to belong to
    if (options.url || options.data) continue; // the kit shows them by itself
    if (!options.remoteName) {
      if (!options.url && !options.data) console.error(`${nameOf('datagrid', element)} has no remoteName: it can't read any rows`);
      continue;
    }
    const totalColumns = (options.totalMode === 'all' && totalKinds(grid)) || null;
    const binding: Binding = { ...given, ...conditions(grid, given), totalColumns };
    if (!allows(grid, 'onInit', binding)) continue;
    const rowToolItems = toolsOf(options);
    const view = rowToolItems?.length ? rowToolView : options.view;
    start('datagrid', element, { ...binding, page: 1, rowToolItems, view, steps: stepsOf(grid), source: page });
    if (options.queryMode === 'panel') fillQuery(byId(options.queryObj));
  }
}

/** Shows the default values of a query form in it. */
export function fillQuery(form: JQuery): void {
  if (!form.length) return;
  call('form', form, 'clear');
  call('form', form, 'load', call('form', form, 'getDefaultValues'));
}

export const getDetailGrid = (set: JQuery): JQuery => detailsOf(set.attr('id'));

export function getParentValues(set: JQuery): Row {
  const [grid] = gridsOf(set);
  const master = grid && masterOf(grid);
  if (!master || !isForm(master)) return {};
  const { relationKeys, parentRow } = grid.options;
  // A field that the form does not have is as it was when the form was opened.
  return relatedValues(relationKeys, { ...parentRow, ...call('form', master, 'getRow') });
}

/** Each detail reads the rows that belong to this one. One in which the user is at work already shows them. */
export function bindDetails(grid: Grid, row: Row): void {
  for (const detail of gridsOf(detailsOf(grid.element.id))) {
    const { edit, set, options } = detail;
    if (options.parentRow === row && (edit || set.waits || set.saves.busy)) continue;
    call('datagrid', detail.element, 'init', { parentTable: tableOf(grid), parentRow: row });
  }
}

export const openForm = (grid: Grid, row: Row, status: string, source = row): void =>
  call('form', formOf(grid), 'open', { row, status, source, keys: grid.options.keys, index: grid.set.rows.indexOf(source) });

export function selectRow(set: JQuery, index?: number): void {
  for (const grid of gridsOf(set)) {
    const at = meant(grid, index);
    const row = grid.set.rows[at];
    if (!row) continue;
    if (formOf(grid).length) {
      if (editedIn(grid) !== row) leaveForm(grid, () => openForm(grid, row, 'select'));
    } else if (optionsFor(grid).editOnEnter) call('datagrid', grid.element, 'edit_row', at);
    bindDetails(grid, row);
  }
}

/** After a row has gone, what showed it turns to the row that took its place. */
export function showNext(grid: Grid, index: number): void {
  const { rows } = grid.set;
  const next = rows[Math.min(index, rows.length - 1)];
  select(grid, next ? [next] : []);
  if (formOf(grid).length) openForm(grid, next ?? {}, 'select');
  bindDetails(grid, next ?? {});
}

/** A list of conditions or a text takes the place of the former condition, whichever that was. */
export function setWhere(set: JQuery, where?: string | WhereItem[]): void {
  for (const grid of gridsOf(set)) {
    leaveRows(grid, () => {
      if (Array.isArray(where)) Object.assign(grid.options, { whereItems: where, whereStr: null });
      else if (typeof where === 'string') Object.assign(grid.options, { whereStr: where, whereItems: null });
      call('datagrid', grid.element, 'load');
    });
  }
}

/** A page that was opened for a workflow item opens the item's row after its first read, or a new one. */
export function openFlow(set: JQuery, { rows = [] }: { rows?: Row[] } = {}): void {
  for (const grid of gridsOf(set)) {
    const options = optionsFor(grid);
    if (isLookup(grid) || isDetail(grid) || options.flowOpened) continue;
    options.flowOpened = true;
    const { FORM_PRESENTATION: keys, NAVIGATOR_MODE: mode, FLNAVIGATOR_MODE: past } = page.getEncryptParameters() ?? {};
    const own = set.filter(grid.element);
    if (keys && rows.length) {
      select(grid, [grid.set.rows[0]]);
      bindDetails(grid, grid.set.rows[0]);
      call('datagrid', own, `${mode}` === '0' || `${past}` === '6' ? 'viewRow' : 'edit_row', 0);
    } else if (!keys && `${mode}` === '1') call('datagrid', own, 'insert_row');
  }
}
