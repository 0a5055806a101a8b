// `flow`: what desktop pages do with workflow items, one open record. Page scripts and later parts may replace its members, so these are
// always called from here, by name.
import type { Action, FlowRow } from '../../data/workflow/item';
import type { Done, FlowCallResult, FlowItem } from './types';

/** Without `done` nobody waits for the outcome; in a batch no progress box opens, and a failure is an answer too. */
export type FlowAction = (item: FlowItem, done?: Done, inBatch?: boolean) => void;
type Formatter = (value: unknown, row?: FlowRow, index?: number) => string;

export interface DialogMembers {
  /**
   * Opens the dialog in which an item is handed on, "submit", decided, "approve", or sent back, "return". `closed` runs with `true` when that has been
   * done.
   */
  showDialog(item: FlowItem, action: 'submit' | 'approve' | 'return', closed?: (finished?: true) => void): void;
  /** Opens the dialog in which several items are decided, "approve", or sent back, "return". `done` hears of each that is. */
  showBatDialog(items: FlowItem[], action: 'approve' | 'return', done?: (item: FlowItem) => void): void;
  /**
   * Opens the dialog in which those are chosen who are told of an item, "notify", or are to approve it as well, "plus". `sent` runs when that
   * goes out.
   */
  showUserRoleDialog(item: FlowItem, action: 'notify' | 'plus', sent?: () => void): void;
  /** Shows what has been done with an item so far. */
  showCommentDialog(item: FlowItem): void;
  /** Asks for files that go along with the item whose dialog is open. */
  showUploadDialog(item: FlowItem): void;
  /** Opens the dialog with a word to whoever has the item now. */
  showRemarkDialog(item: FlowItem, action: 'hasten'): void;
  /** Fills the list in those dialogs that shows what has been done with an item. */
  initCommentGrid(grid: JQuery, item: FlowItem): void;
  /** Fills the list in those dialogs that shows an item's files. */
  initAttachmentGrid(grid: JQuery, item: FlowItem): void;
}

/** For columns and rows of work lists. What a formatter answers is markup. */
export interface CellMembers {
  /** For the rows of a list of late items. */
  styleDelay(index: number, row: FlowRow): string;
  /** How late an item is, in days, hours and minutes. */
  formatDelay: Formatter;
  /** What an item waits for, or what was done with it. */
  formatStatus: Formatter;
  /** For the cells with what came of each item, when several were decided at once. */
  styleStatus(value: unknown, row: FlowRow, index?: number): string;
  /** The sign of an important item. */
  formatImportant: Formatter;
  /** The sign of an urgent item. */
  formatUrgent: Formatter;
  /** When something was done with an item. */
  formatDatetime: Formatter;
  /** Links to an item's files. */
  formatAttachment: Formatter;
  /** The size of a file. */
  formatSize: Formatter;
}

export interface ActionMembers {
  /** Hands an item on. */
  submitFlow: FlowAction;
  /** Runs an action over several items, one after another. `begun` and `ended` hear of each; `false` as the answer of `ended` stops the run. */
  batFlow(
    action: FlowAction,
    items: readonly FlowItem[],
    index?: number,
    begun?: (index: number) => void,
    ended?: (index: number, result: FlowCallResult) => unknown,
  ): void;
  /** Approves an item. */
  approveFlow: FlowAction;
  /** Sends an item back, to the step `item.ReturnToStep` or to the last one. */
  returnFlow: FlowAction;
  /** Takes an item back that the user has handed on. */
  retakeFlow: FlowAction;
  /** Reminds whoever has the item now. */
  hastenFlow: FlowAction;
  /** Keeps a new item as a draft. */
  pauseFlow: FlowAction;
  /** Deletes a notice. */
  deleteFlow: FlowAction;
  /** Shows what has been done with an item so far. */
  commentFlow: FlowAction;
  /** Has the roles and users of `item.SendToIDs` approve the item as well. */
  plusFlow: FlowAction;
  /** Tells the roles and users of `item.SendToIDs` of an item. */
  notifyFlow: FlowAction;
  /** Has the server draw the way that an item will go; `result.File` is the picture. */
  previewFlow: FlowAction;
  /** Rejects an item for good, once the user has agreed. */
  rejectFlow: FlowAction;
  /** All of these send their item by it; `item.Operation` says what is to be done. */
  callMethod: FlowAction;
}

export interface ToolbarMembers {
  /** Adds the buttons of the page's item to a form's toolbar. */
  showToolItems(toolbar: JQuery | HTMLElement, form: JQuery | HTMLElement): void;
  /** Takes some of them away: `flow.hideToolItems(['delete'])`. */
  hideToolItems(names: readonly Action[]): void;
  /** The names of those that the item allows. */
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
