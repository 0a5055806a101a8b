// How a grid finds the controls that belong to it. Options are read from the markup of controls that are not started yet.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { relatedValues } from '../../data/rowset';
import { guard, parseOptions, stateOf } from '../../kit/control/registry';
import { family, markerOf } from '../family';
import { formOf } from '../form/form';
import { byId, gridOf, gridsOf } from './grid';
import type { GridOptions } from './types';
import { takesRows } from './unread';

/**
 * Bound to a control's type first, then asked with a set, of which only the first element counts;
 * an empty set gives empty options.
 */
export const options =
  (type: string) =>
  (set: JQuery): GridOptions => {
    const element = set.get(0);
    if (!element) return {};
    // A started grid answers first, whatever `type` says, then the state of a control of that
    // type; the markup is parsed only when neither is there.
    return gridOf(set)?.options ?? stateOf<{ options: GridOptions }>(element, type)?.options ?? parseOptions(element);
  };

/**
 * Looks through the grids of the page for those whose `parentObject` is this id. Without the check
 * of `id`, a set that has none would match each grid that names no parent.
 */
export function getDetailGrid(set: JQuery): JQuery {
  const id = set.attr('id');
  const isDetail = (element: HTMLElement): boolean =>
    !!id && guard('datagrid', element, () => ($(element).datagrid('options') as GridOptions).parentObject === id, false);
  return $($(markerOf('datagrid')).get().filter(isDetail));
}

export function getParentValues(set: JQuery): Row {
  const { relationKeys, parentObject, parentRow } = gridOf(set)?.options ?? {};
  const master = byId(parentObject);
  // A relation without a semicolon, or a master that is no form, gives no values. Of the three
  // sources the later wins: with B as 2 when opened, 3 in `parentRow` and 4 in the form's row, B
  // is 4.
  if (!relationKeys?.includes(';') || !master.is(markerOf('form'))) return {};
  // A field that the form does not have is as it was when the form was opened.
  return relatedValues(relationKeys, { ...formOf(master[0])?.record.opened, ...parentRow, ...master.form('getRow') });
}

/**
 * The defaults are asked for anew at each call, with no values given.
 */
const fillQuery = (form: JQuery): void => void form.form('loadRow', form.form('getDefaultValues', {}));

/**
 * Fills panels only; a query in a dialog gets its defaults in `openQuery`, each time it is opened.
 */
export function initQuery(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const form = byId(grid.options.queryObj);
    if (form.length && grid.options.queryMode === 'panel') fillQuery(form);
  }
}

export function openQuery(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const form = byId(grid.options.queryObj);
    if (!form.length || grid.options.queryMode !== 'dialog') continue;
    fillQuery(form);
    family().skin.form.ask(form[0]);
  }
}

type Move = (this: JQuery, operation: 'options' | 'openMove') => { targetDataGrid?: string } | undefined;

/**
 * Without the `clientmove` plugin the comparison meets undefined and nothing opens. Several move
 * controls may name the same grid: each of them is opened.
 */
export function openMove(set: JQuery): void {
  const { clientmove } = $.fn as unknown as { clientmove?: Move };
  for (const { element } of gridsOf(set).filter(takesRows)) {
    for (const move of $(markerOf('clientmove')).get()) {
      if (clientmove?.call($(move), 'options')?.targetDataGrid === element.id) clientmove.call($(move), 'openMove');
    }
  }
}
