// The work lists, and what can be done with one of their items.
import $ from 'jquery';
import { text } from '../../data/texts';
import { clientInfo } from '../../data/user';
import { isEmpty } from '../../data/values';
import type { FlowRow } from '../../data/workflow/item';
import { mayRetake } from '../../data/workflow/words';
import { call, start } from '../../kit/desktop/control';
import type { RowTool } from '../../kit/desktop/grid/types';
import { page } from '../page';
import { flow } from '../workflow/members';
import type { FlowCallResult } from '../workflow/types';
import { desktopWords } from '../workflow/words';
import { endItem, withSaved } from './decided';
import { main } from './functions';

/** A copy: what is done with an item leaves the list as it was read. */
export const rowAt = (grid: JQuery, index: number): FlowRow => page.cloneObj(call('datagrid', grid, 'getRows')[index] ?? {});

export const flowTypeOf = (grid: JQuery): string | undefined =>
  call('datagrid', grid, 'options').queryParams?.flowType as string | undefined;

/** When a tool is missing; those of other names never are. */
const MISSING: Record<string, (row: FlowRow) => boolean> = {
  approve: ({ FLNAVIGATOR_MODE: mode, STATUS, PLUSROLES }) => (`${mode}` === '5' && STATUS === 'NR') || !isEmpty(PLUSROLES),
  return: ({ FLNAVIGATOR_MODE: mode, STATUS, PLUSROLES }) =>
    `${mode}` === '0' || (`${mode}` === '5' && STATUS === 'N') || !isEmpty(PLUSROLES),
  retake: (row) => !mayRetake(row, `${clientInfo()?.user ?? row.S_USER_ID ?? ''}`, desktopWords),
};

export const onRenderRowToolItem = ({ name = '' }: RowTool, _index: number, row: FlowRow): boolean =>
  !(Object.prototype.hasOwnProperty.call(MISSING, name) && MISSING[name](row));

/** Tells how an action has ended, and reads the lists that it has changed. */
const after =
  (word: string, ...grids: (string | JQuery)[]) =>
  ({ Status, Message }: FlowCallResult): void => {
    if (Status === 'Normal') page.alert(`${text(word)}${text('success')}`, 'info');
    else page.alert(Message, 'danger');
    for (const grid of grids) main.reloadGrid(grid);
  };

function decide(item: FlowRow, action: 'approve' | 'return'): void {
  withSaved([item], () => flow.showDialog(item, action, (finished) => finished && endItem(item)));
}

export function approveFlow(this: JQuery, index: number): void {
  decide(rowAt(this, index), 'approve');
}

export function returnFlow(this: JQuery, index: number): void {
  decide(rowAt(this, index), 'return');
}

export function deleteFlow(this: JQuery, index: number): void {
  flow.deleteFlow(rowAt(this, index), after('remove', this));
}

export function retakeFlow(this: JQuery, index: number): void {
  flow.retakeFlow(rowAt(this, index), after('retake', this, '#gridTodo'));
}

export function hastenFlow(this: JQuery, index: number): void {
  flow.showRemarkDialog(rowAt(this, index), 'hasten');
}

export function commentFlow(this: JQuery, index: number): void {
  flow.showCommentDialog(rowAt(this, index));
}

export const reloadGrid = (grid: string | JQuery): void => call('datagrid', $(grid as string), 'reload');

/** For pages of the app, which know these lists under names of their own. */
export const reloadFlowGrid = (lists: readonly string[]): void => {
  for (const list of lists) main.reloadGrid(list.replace(/^#dg/, '#grid'));
};

/** Where the list of finished items is wanted alone, the other one makes room. */
export function showHistory(end?: boolean): false {
  const grid = $('#gridHistory');
  if (end) call('datagrid', grid, 'hide');
  else {
    call('datagrid', grid, 'show');
    start('datagrid', grid, { fit: false, height: 'auto' });
  }
  return false;
}
