// `flow`: the operations of the workflow client, one open record. Page scripts and later parts may replace its members, so all calls go by name.
import $ from 'jquery';
import { itemOpener } from '../core/workItems';
import { text } from '../data/texts';
import { certainClientInfo } from '../data/user';
import { batFlow } from '../data/workflow/batch';
import { type FlowRow, visibleActions } from '../data/workflow/item';
import { openingStatus } from '../data/workflow/opening';
import { itemFor, mayRetake } from '../data/workflow/words';
import { getRandomId } from '../platform/address';
import { callWindow } from '../platform/windows';
import { cells } from './cells';
import { callMethod, type FlowCallResult } from './send';

type Then = (result: FlowCallResult) => void;
type Action = (item: FlowRow, then?: Then, inBatch?: boolean) => void;

/** Actions that the server calls by another word than their member. */
const send =
  (action: string, takesBatch = false): Action =>
  (item, then, inBatch) =>
    flow.callMethod(itemFor(action, item), then, takesBatch && !!inBatch);

const reject: Action = (item, then) => $.confirm(text('confirm') + text('reject'), () => send('reject')(item, then));

/** Reads work lists again, those of the main page and of this one: "#dgTodo" names one. */
function reloadGrid(grids: readonly string[]): void {
  callWindow('top', 'reloadFlowGrid', grids);
  if ('reloadFlowGrid' in window) return; // this page is the main page
  for (const list of $(grids.join()).filter('.flowgrid').get()) $(list).flowgrid('load', { page: $(list).flowgrid('options').page });
}

/** Covers a part of the page with a message, once. */
function loading(message: string, part: HTMLElement = document.body): void {
  if ($(part).children('.flow-mask').length) return;
  $(part).attr('aria-busy', 'true').children().prop('inert', true);
  $('<div class="flow-mask"></div>').appendTo(part);
  $('<p class="flow-mask-msg alert alert-info" role="status"></p>').text(message.trim()).appendTo(part);
}

function loaded(part: HTMLElement = document.body): void {
  $(part).removeAttr('aria-busy').children('.flow-mask, .flow-mask-msg').remove();
  $(part).children().prop('inert', false);
}

const members = {
  callMethod,
  submitFlow: send('submit'),
  approveFlow: send('approve', true),
  returnFlow: send('return', true),
  previewFlow: send('preview'),
  pauseFlow: send('pause'),
  retakeFlow: send('retake'),
  hastenFlow: send('hasten'),
  rejectFlow: reject,
  deleteFlow: send('delete', true),
  notifyFlow: send('notify'),
  plusFlow: send('plus'),
  batFlow,
  reloadGrid,
  getNewID: getRandomId,
  getVisibleItems: (item: FlowRow) => visibleActions(item),
  retakeVisible: (item: FlowRow): boolean => mayRetake(item, `${certainClientInfo()?.UserID ?? ''}`),
  flowOpened: itemOpener({ status: openingStatus, delay: 0 }),
  loading,
  loaded,
  ...cells,
};
type FlowMembers = typeof members;

declare global {
  /** Later parts add their members here. */
  interface Flow extends FlowMembers {}
  interface Window {
    flow: Flow;
  }
}

export const flow = members as Flow;
window.flow = flow;
