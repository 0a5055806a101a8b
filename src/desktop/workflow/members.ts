// `flow`: what desktop pages do with workflow items, one open record. Page scripts and later parts may replace its members, so these are
// always called from here, by name.
import type { Action, FlowRow } from '../../data/workflow/item';
import type { Done, FlowCallResult, FlowItem } from './types';

/** Without `done` nobody waits for the outcome; in a batch no progress box opens, and a failure is an answer too. */
export type FlowAction = (item: FlowItem, done?: Done, inBatch?: boolean) => void;
type Formatter = (value: unknown, row?: FlowRow, index?: number) => string;

export interface DialogMembers {
  /** `closed` hears whether the item has gone on its way. */
  showDialog(item: FlowItem, action: 'submit' | 'approve' | 'return', closed?: (finished?: true) => void): void;
  /** `done` hears of each item that has gone on its way. */
  showBatDialog(items: FlowItem[], action: 'approve' | 'return', done?: (item: FlowItem) => void): void;
  showUserRoleDialog(item: FlowItem, action: 'notify' | 'plus'): void;
  showCommentDialog(item: FlowItem): void;
  showUploadDialog(item: FlowItem): void;
  showRemarkDialog(item: FlowItem, action: 'hasten'): void;
  initCommentGrid(grid: JQuery, item: FlowItem): void;
  initAttachmentGrid(grid: JQuery, item: FlowItem): void;
}

/** For columns and rows of work lists. What a formatter answers is markup. */
export interface CellMembers {
  styleDelay(index: number, row: FlowRow): string;
  formatDelay: Formatter;
  formatStatus: Formatter;
  styleStatus(value: unknown, row: FlowRow, index?: number): string;
  formatImportant: Formatter;
  formatUrgent: Formatter;
  formatDatetime: Formatter;
  formatAttachment: Formatter;
  formatSize: Formatter;
}

export interface ActionMembers {
  submitFlow: FlowAction;
  /** One item after another. A false answer of `ended` stops the run. */
  batFlow(
    action: FlowAction,
    items: readonly FlowItem[],
    index?: number,
    begun?: (index: number) => void,
    ended?: (index: number, result: FlowCallResult) => unknown,
  ): void;
  approveFlow: FlowAction;
  returnFlow: FlowAction;
  retakeFlow: FlowAction;
  hastenFlow: FlowAction;
  pauseFlow: FlowAction;
  deleteFlow: FlowAction;
  commentFlow: FlowAction;
  plusFlow: FlowAction;
  notifyFlow: FlowAction;
  previewFlow: FlowAction;
  rejectFlow: FlowAction;
  callMethod: FlowAction;
}

export interface ToolbarMembers {
  /** Adds the buttons of the page's item to a form's toolbar. */
  showToolItems(toolbar: JQuery | HTMLElement, form: JQuery | HTMLElement): void;
  hideToolItems(names: readonly Action[]): void;
  getVisibleItems(): Action[];
}

export interface LinkMembers {
  /** Reads work lists of the main page again: "#gridTodo", "#gridHistory", "#gridNotify". */
  reloadGrid(grids: readonly string[]): void;
  /** Closes the page where it stands in a tab of the main page. */
  closeCurrentTab(): void;
}

export interface Flow extends ToolbarMembers, LinkMembers, DialogMembers, ActionMembers, CellMembers {}

export const flow = {} as Flow;
Object.assign(window, { flow });
