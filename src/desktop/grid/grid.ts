// How a data grid finds what belongs to it, and asks its page.
import $ from 'jquery';
import { type Row, splitRemoteName } from '../../data/records';
import { call, optionsOf } from '../../kit/desktop/control';
import { type Grid, gridsOf, handle } from '../../kit/desktop/grid/grid';
import { marked } from '../../kit/desktop/names';
import type { DataOptions } from './types';

export { type Grid, gridsOf, handle };

export const optionsFor = ({ options }: Grid): DataOptions => options as DataOptions;

export const byId = (id: string | undefined): JQuery => $((id ? document.getElementById(id) : null) ?? []);
export const formOf = (grid: Grid): JQuery => byId(optionsFor(grid).editForm);
export const masterOf = (grid: Grid): JQuery => byId(optionsFor(grid).parentObject);
export const isForm = (control: JQuery): boolean => control.is(marked('form'));

export const tableOf = ({ options }: Grid): string => splitRemoteName(options.remoteName ?? '').command;

/** The grids whose master is the element with that id, in page order. */
export const detailsOf = (id: string | undefined): JQuery =>
  $(marked('datagrid')).filter((_, grid) => !!id && optionsOf<DataOptions>(grid, 'datagrid')?.parentObject === id);

/** Neither a detail nor the list of a lookup: what the page was opened for is meant for such a grid. */
export const isMain = (grid: Grid): boolean => !optionsFor(grid).parentObject && !grid.element.classList.contains('refval-grid');

/** The position that an operation means: the one given, else that of the selected row. */
export const meant = ({ element }: Grid, index?: number): number => index ?? call('datagrid', element, 'getSelectedIndex');

/** Without a handler a change may go on; with one only a true answer lets it. */
export const allows = (grid: Grid, name: 'onInsert' | 'onUpdate' | 'onDelete' | 'onInit', given: object): boolean =>
  !grid.options[name] || !!handle(grid, name, given);

/** Whether changes go to the server by themselves. While their master is new or being saved, it takes them along. */
export const appliesAtOnce = (grid: Grid): boolean => !!optionsFor(grid).autoApply && !isCollected(grid);

export const isCollected = (grid: Grid): boolean =>
  !!optionsOf<{ collects?: boolean }>(masterOf(grid), 'form')?.collects || isBelowNew(grid);

/** Whether its master is a row of a list that is not stored yet. */
export const isBelowNew = (grid: Grid): boolean => {
  const { parentRow } = grid.options;
  return !!parentRow && gridsOf(masterOf(grid)).some(({ set }) => set.isNew(parentRow));
};

/** A grid and all that hang below it. */
export const withDetails = (grid: Grid): Grid[] => [grid, ...gridsOf(detailsOf(grid.element.id)).flatMap(withDetails)];

/** The row of the grid that its form edits. */
export function editedIn(grid: Grid): Row | undefined {
  const form = formOf(grid);
  const edited = form.length ? call('form', form, 'edited') : undefined;
  return edited && (grid.set.rows[grid.set.indexOf(edited)] ?? edited);
}
