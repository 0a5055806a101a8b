// The work lists: what each asks the server for, and what may be done with a row of it.
import { itemParameters } from '../../platform/address';
import { isEmpty } from '../values';
import type { FlowRow } from './item';

export interface ListRequest {
  /** The list's name at the server. */
  Type: string;
  [field: string]: unknown;
}

/** By the grid's `flowType`; `LISTID` names the item whose remarks are wanted. */
export const LISTS: Record<string, (item?: FlowRow) => ListRequest> = {
  todo: () => ({ Type: 'ToDoList' }),
  end: () => ({ Type: 'FlowRunOver' }),
  history: () => ({ Type: 'ToDoHis' }),
  notify: () => ({ Type: 'Notify' }),
  delay: () => ({ Type: 'Delay', Level: 0 }),
  gdvHis: (item) => ({ Type: 'gdvHis', dataType: 'history', LISTID: item?.LISTID }),
  lstUsersFrom: () => ({ Type: 'lstUsersFrom', dataType: 'user' }),
  lstRolesFrom: () => ({ Type: 'lstRolesFrom', dataType: 'role' }),
};

/** A command of a row: the operation, the keys of its texts, and its icon. */
export interface FlowCommand {
  command: string;
  texts: readonly string[];
  icon: string;
}

const command = (name: string, icon: string, ...texts: string[]): FlowCommand => ({
  command: name,
  texts: texts.length ? texts : [name],
  icon,
});
const view = command('open', 'eye-open', 'view');

const COMMANDS: Record<string, (item: FlowRow, mayRetake: (item: FlowRow) => boolean) => FlowCommand[]> = {
  todo(item) {
    const open = command('open', 'eye-open');
    if (!isEmpty(item.PLUSROLES)) return [open];
    const back = ['0', '5'].includes(`${item.FLNAVIGATOR_MODE}`) ? [] : [command('return', 'fast-backward', 'back')];
    return [open, command('approve', 'ok'), ...back];
  },
  history: (item, mayRetake) => [view, ...(mayRetake(item) ? [command('retake', 'circle-arrow-left')] : []), command('hasten', 'bullhorn')],
  end: () => [view],
  notify: () => [view, command('deleteNotify', 'trash', 'remove', 'notify')],
  delay: () => [view, command('transfer', 'share-alt')],
};

export const hasCommands = (flowType: string): boolean => flowType in COMMANDS;

export const commandsFor = (flowType: string, item: FlowRow, mayRetake: (item: FlowRow) => boolean): FlowCommand[] =>
  COMMANDS[flowType]?.(item, mayRetake) ?? [];

/** An item as its page gets it, with its own parameters: one of a list of the past is there to be read. */
export const openedRecord = (row: FlowRow, flowType?: string): FlowRow =>
  itemParameters({ ...row, ...(['history', 'end', 'delay'].includes(`${flowType}`) && { FLNAVIGATOR_MODE: '6' }) });

/** The same for pages that also want to know which list it comes from. */
export const openedItem = (row: FlowRow, flowType: string): FlowRow => openedRecord({ ...row, openStatus: flowType }, flowType);
