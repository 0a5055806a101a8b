// What users do with the items of a work list: open one, decide, take it back, remind, hand it on.
import $ from 'jquery';
import type { GridOptions } from '../../core/datagrid/types';
import { noteList } from '../../core/workItems';
import { text } from '../../data/texts';
import { leftOut } from '../../data/workflow/batch';
import type { FlowRow } from '../../data/workflow/item';
import { commandsFor, openedItem } from '../../data/workflow/lists';
import { noPage, pageOf } from '../../data/workflow/page';
import { leaveFor } from '../../kit/leaving';
import { storePageParameters } from '../../platform/address';
import { session } from '../../platform/storage';
import { flow } from '../flow';
import { type FlowCallResult, isActing, isException, messageOf } from '../send';

export interface FlowGridOptions extends GridOptions {
  /** Which items: "todo", "history", "end", "notify" or "delay". */
  flowType?: string;
  showCommand?: boolean;
  /** The item whose remarks the table shows. */
  row?: FlowRow;
  /** What the user has chosen or searched for, and whether that has found something. */
  search?: { whereStr: string; hasFound?: boolean };
}

/** Shows the items that the user looks for. */
export function searchFor(grid: JQuery, whereStr: string): void {
  (grid.flowgrid('options') as FlowGridOptions).search = { whereStr };
  grid.flowgrid('setWhere', whereStr);
}

/** How the list stood from which an item was opened last. */
export const LEFT = 'worklist.left';
export type LeftList = Pick<FlowGridOptions, 'flowType' | 'page' | 'whereStr' | 'whereItems' | 'search'>;

const rowOf = (set: JQuery, index?: number): FlowRow | undefined =>
  set.flowgrid('getRows')[index ?? set.flowgrid('getSelectedIndex')] as FlowRow | undefined;

const listed = (id: string): JQuery => $(document.getElementById(id) ?? []);

/** The page of the item takes the place of the list. */
function open(set: JQuery, index?: number): void {
  const row = rowOf(set, index);
  if (!row) return;
  const page = pageOf(row, 'm:');
  if (!page) {
    console.error(`${set.attr('id')}: ${noPage(row)}`);
    $.alert(text('noItemPage'), 'warning');
    return;
  }
  const { flowType = '', page: at, whereStr, whereItems, search } = set.flowgrid('options') as FlowGridOptions;
  const key = storePageParameters(openedItem(row, flowType));
  window.history.replaceState(window.history.state, '', `#${flowType}`); // whoever comes back finds this list on screen, as he has left it
  session.set(LEFT, JSON.stringify({ flowType, page: at, whereStr, whereItems, search } satisfies LeftList));
  noteList(key);
  leaveFor(`${page}?p=${key}`);
}

/** Runs a command on the row that is meant. */
const onRow =
  (work: (item: FlowRow) => void) =>
  (set: JQuery, index?: number): void => {
    const item = rowOf(set, index);
    if (item && !isActing()) work(item);
  };

/** Tells what an action did, and reads the lists that it changed. */
const tell =
  (message: () => string, ...lists: string[]) =>
  (result: FlowCallResult): void => {
    if (isException(result)) {
      $.alert(messageOf(result), 'danger');
      return;
    }
    $.alert(message(), 'danger');
    flow.reloadGrid(lists);
  };

const deleted = (): string => text('deleted');

function getCheckedRows(set: JQuery): FlowRow[] {
  const rows = set.flowgrid('getRows') as FlowRow[];
  const boxes = set.find<HTMLInputElement>('tbody input[name=todoCheckbox]').get();
  return rows.filter((_, i) => boxes[i]?.checked);
}

/** Only those items take part whose row offers the same; the others are named first. */
const decideAll = (action: 'approve' | 'return') => (): void => {
  const ticked = (listed('dgTodo').flowgrid('getCheckedRows') ?? []) as FlowRow[];
  if (isActing()) return;
  const isOffered = (item: FlowRow): boolean => commandsFor('todo', item, () => false).some(({ command }) => command === action);
  const left = ticked.filter((item) => !isOffered(item)).map((item) => leftOut(item, action === 'return' ? 'back' : action));
  const decide = (): void => flow.openAll(action, ticked.filter(isOffered));
  if (left.length) $.alert(left.join('\n'), 'warning', null, decide);
  else decide();
};

/** Goes on to the end; what could not be deleted is named with the reason. */
function deleteAll(): void {
  const items = (listed('dgNotify').flowgrid('getCheckedRows') ?? []) as FlowRow[];
  if (!items.length || isActing()) return;
  $.confirm(text('confirm') + text('remove'), () => {
    const left: string[] = [];
    flow.batFlow(flow.deleteFlow, items, 0, undefined, (index, result) => {
      if (isException(result)) left.push(`${items[index].FORM_PRESENT_CT ?? ''}: ${messageOf(result)}`);
      if (index === items.length - 1) {
        $.alert(left.length ? left.join('\n') : deleted(), 'danger');
        flow.reloadGrid(['#dgNotify']);
      }
      return true;
    });
  });
}

/** Two sections of the page share one place. */
const goTo = (list: string, shown: string, hidden: string) => (): void => {
  listed(list).flowgrid('load');
  for (const kind of ['div', 'p']) {
    listed(kind + hidden).hide();
    listed(kind + shown).show();
  }
  for (const button of $('[data-section]').get()) $(button).toggleClass('active', button.dataset.section === `goto${shown}`);
};

export const listOperations = {
  open,
  approve: onRow((item) => flow.openSend({ action: 'approve', item })),
  return: onRow((item) => flow.openSend({ action: 'return', item })),
  retake: onRow((item) =>
    flow.retakeFlow(
      item,
      tell(() => text('retake') + text('success'), '#dgTodo', '#dgHistory'),
    ),
  ),
  hasten: onRow((item) => flow.openHasten(item)),
  deleteNotify: onRow((item) => flow.deleteFlow(item, tell(deleted, '#dgNotify'))),
  transfer: onRow((item) => flow.openTransfer(item)),
  refresh: (_set: JQuery, grid?: string): void => flow.reloadGrid(grid ? [grid] : []),
  gotoHistory: goTo('dgHistory', 'History', 'End'),
  gotoEnd: goTo('dgFlowRunOver', 'End', 'History'),
  openQuery: (set: JQuery): void => flow.openQuery(set),
  getCheckedRows,
  approveAll: decideAll('approve'),
  returnAll: decideAll('return'),
  deleteAll,
};
