// A page that was opened for a workflow item reads that item's row and opens its form. Families differ in how and when it opens.
import $ from 'jquery';
import { allHold, presentationText } from '../data/conditions';
import type { LoadParams } from '../data/records';
import { text } from '../data/texts';
import type { ItemStatus } from '../data/workflow/opening';
import { contextOf, guard } from '../kit/control/registry';
import { getPageParameters, type PageParameters } from '../platform/address';
import { session } from '../platform/storage';
import { callWindow } from '../platform/windows';
import { lockBeside } from './form/locking';

export interface ItemProfile {
  /** For editing, with a new row, or to look at. */
  status(item: PageParameters): ItemStatus;
  /** What the item changes at its grid before the row is read. */
  prepare?(grid: JQuery, item: PageParameters): void;
  /** Milliseconds between the row and its form. */
  delay: number;
  /** The read as the page's handler gets it. */
  members?(params: LoadParams): LoadParams;
}

/** An item without keys finds no row. */
const itemCondition = ({ FORM_PRESENTATION: keys }: PageParameters): string => (keys ? presentationText(`${keys}`) : '1=0');

const form = (id?: string): JQuery => $((id ? document.getElementById(id) : null) ?? []);

function openForm(grid: JQuery, item: PageParameters, wanted: ItemStatus, delay: number): void {
  const { editForm, keys } = grid.datagrid('options');
  if (!editForm) return;
  const [first] = grid.datagrid('getRows');
  const status = first || wanted === 'inserted' ? wanted : 'view'; // nothing that is typed could be stored without a row
  const row = status === 'inserted' ? (form(editForm).form('getDefaultValues', {}) ?? {}) : (first ?? {});
  const isGone = !first && status === 'view' && item.FORM_PRESENTATION;
  window.setTimeout(() => {
    form(editForm).form('open', { row, status, keys });
    if (isGone) $.alert(text('lockDelete'), 'warning');
    // Who finds somebody else at the record looks at it, and can decide the item all the same.
    if (status === 'updated') lockBeside(form(editForm)[0]);
  }, delay);
}

const listKey = (key: string): string => `${key}.list`;

/** The page remembers for an item that it opens where the item came from. */
export const noteList = (key: string): void => session.set(listKey(key), window.location.href);

/** The list from which this page's item was opened, if any. */
export const listBehind = (): string => session.get(listKey($.getParameter('p')));

/**
 * An item that has been dealt with: its tab of the main page closes, unless it `keepsTab`. Where there is none, the list comes back and is
 * read anew. False when there is nothing to go back to.
 */
export function leaveItem(keepsTab = false): boolean {
  if (!keepsTab) callWindow('top', 'closeCurrentTab', window);
  const list = listBehind();
  if (list) window.location.replace(list);
  return !!list || !window.top; // the window of a closed tab has none
}

/** The page ends after its last action. A form that has nowhere to go back to closes. */
export function endPage(form?: JQuery): void {
  if (!leaveItem()) form?.form('close');
}

/** Makes the `flowOpened` operation of grids. */
export const itemOpener =
  ({ status, prepare, delay, members = (params) => params }: ItemProfile) =>
  (set: JQuery, to?: { page?: number }): void => {
    for (const element of set.get()) {
      const grid = $(element);
      const options = grid.datagrid('options');
      const item = getPageParameters() ?? {};
      prepare?.(grid, item);
      options.page = to?.page || 1;
      const { pagination, pageSize, page, whereItems, parentTable, parentRow, onBeforeLoad } = options;
      const params = members({
        rows: pagination ? pageSize : -1,
        page,
        whereStr: itemCondition(item),
        whereItems: whereItems ? JSON.stringify(whereItems) : null,
        parentTable: parentTable || null,
        parentRow: parentRow ? JSON.stringify(parentRow) : null,
      });
      const { whereStr } = params;
      guard('datagrid onBeforeLoad', element, () => onBeforeLoad?.call(contextOf(element), params), undefined);
      params.whereStr = allHold(whereStr, params.whereStr); // what it writes there holds beside the item's keys
      $.fn.datagrid.engine.read(grid, params, () => openForm(grid, item, status(item), delay));
    }
  };
