// How a grid comes to its rows: by its markup, by its master, by the page that has opened this one.
import type { Row, WhereItem } from '../../data/records';
import { relatedValues } from '../../data/rowset/figures';
import { nameOf } from '../../kit/control/registry';
import { call, start } from '../../kit/desktop/control';
import { found } from '../../kit/desktop/grid/grid';
import { formsOf } from '../form/form';
import { page } from '../page';
import { bindToolbar } from '../toolbar';
import { allows, byId, detailsOf, type Grid, gridsOf, isForm, masterOf, optionsFor } from './grid';
import { leaveRows } from './leaving';
import { openedFor } from './opened';
import { stepsOf } from './steps';
import { kindsOf } from './totals';
import type { Binding, DataOptions, RowTool } from './types';

type Conditions = Pick<Binding, 'whereStr' | 'whereItems'>;

/** The conditions of the page's own markup, which later ones replace for a while. */
const written = new WeakMap<Element, Conditions>();

function conditions(grid: Grid, given: Binding): Conditions {
  const { element } = grid;
  const { whereStr = null, whereItems = null } = written.get(element) ?? grid.options;
  written.set(element, { whereStr, whereItems });
  return { whereStr, whereItems: given.whereItems ?? whereItems, ...openedFor(grid) };
}

const COMMANDS = [
  ['viewCommandVisible', { iconCls: 'icon-select', onclick: 'viewRow' }],
  ['editCommandVisible', { iconCls: 'icon-edit', onclick: 'edit_row' }],
  ['deleteCommandVisible', { iconCls: 'icon-remove', onclick: 'delete_row' }],
] as const;

/** An empty list of row tools is filled with the commands that the options show. */
const toolsOf = (options: DataOptions): RowTool[] | undefined =>
  options.rowToolItems?.length === 0 ? COMMANDS.flatMap(([visible, tool]) => (options[visible] ? [tool] : [])) : options.rowToolItems;

export function init(set: JQuery, given: Binding = {}): void {
  for (const grid of gridsOf(set)) {
    const { element } = grid;
    const options = optionsFor(grid);
    bindToolbar(found(options.toolbar), 'datagrid', set.filter(element));
    if (options.readonly) call('datagrid', element, 'readonly', true);
    if (options.parentObject && !given.parentTable) continue; // its master gives it a row to belong to
    if (options.url || options.data) continue; // the kit shows them by itself
    if (!options.remoteName) {
      console.error(`${nameOf('datagrid', element)} has no remoteName: it can't read any rows`);
      continue;
    }
    const totalColumns = (options.totalMode === 'all' && kindsOf(grid)) || null;
    const binding: Binding = { ...given, ...conditions(grid, given), totalColumns };
    if (!allows(grid, 'onInit', binding)) continue;
    const rowToolItems = toolsOf(options);
    start('datagrid', element, { ...binding, page: 1, rowToolItems, steps: stepsOf(grid), source: page });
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
  return relatedValues(relationKeys, { ...formsOf(master)[0]?.record.opened, ...parentRow, ...call('form', master, 'getRow') });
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
