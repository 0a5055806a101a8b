// The buttons of a work item on its form. Each first saves what was typed, then acts; the item is read anew every time.
import $ from 'jquery';
import { markerOf } from '../../core/family';
import { formOf } from '../../core/form/form';
import { isOnScreen } from '../../core/form/unsaved';
import { presentationOf } from '../../data/conditions';
import { keyFields, type Row, type SavedSet } from '../../data/records';
import { text } from '../../data/texts';
import { leavingQuestion, mayHoldUnsaved } from '../../data/unsaved';
import { type Action, type FlowRow, hasActions } from '../../data/workflow/item';
import { getPageParameters } from '../../platform/address';
import { caption } from '../captions';
import { flow } from '../flow';
import { type FlowCallResult, isActing, isException, refusalOf, tellFailed, unsent } from '../send';

/** In the order in which they are put in front of each other; the captions are keys of texts. */
const ACTIONS: Record<Action, readonly string[]> = {
  pause: ['draft'],
  plus: ['plus'],
  notify: ['notify'],
  delete: ['remove', 'notify'],
  comment: ['comment'],
  reject: ['reject'],
  submit: ['submit'],
  approve: ['approve'],
  return: ['back'],
};
const EASY: readonly Action[] = ['submit', 'approve'];

const itemNow = (): FlowRow => getPageParameters() ?? {};

/** What is told after an action; a failure keeps everything as it is. */
interface Outcome {
  message: readonly string[];
  hides: readonly Action[];
  reloads: string;
}
const OUTCOMES: Partial<Record<Action, Outcome>> = {
  pause: { message: ['pause', 'success'], hides: ['pause', 'submit'], reloads: '#dgTodo' },
  delete: { message: ['remove', 'notify', 'success'], hides: ['delete'], reloads: '#dgNotify' },
  reject: { message: ['reject', 'success'], hides: ['submit', 'reject'], reloads: '#dgTodo' },
};

function answered(form: JQuery, action: Action, item: FlowRow, result: FlowCallResult, note?: string): void {
  const outcome = OUTCOMES[action];
  if (!outcome) return;
  if (isException(result)) {
    tellFailed(refusalOf(result, note));
    return;
  }
  unsent.delete(item.FORM_PRESENTATION);
  flow.hideToolItems(outcome.hides);
  flow.reloadGrid([outcome.reloads]);
  const { isAutoPageClose, autoSubmit } = form.form('options');
  const goesOn = action === 'pause' && autoSubmit;
  if (goesOn) form.find('.flow-submit').first().trigger('click'); // its dialog stands below the message
  // A deletion that is answered with a text alone goes without a word.
  if (action === 'delete' && !(typeof result === 'object' && result?.Status === 'Normal')) return;
  $.alert(caption(...outcome.message), 'danger');
  // The dialog that follows a draft ends the page itself. The message may not show before its user has ended a word.
  if (action === 'pause' && isAutoPageClose && !goesOn) $('.modal[id="alertModal"]').last().data({ isAutoPageClose: true, form });
}

/** The keys of the record that was saved, not of what its fields show. */
function describeRecord(form: JQuery, item: FlowRow, row: Row): FlowRow {
  const { keys, remoteName } = form.form('options');
  const names = keyFields(keys);
  return {
    ...item,
    FORM_KEYS: names.join(';'),
    FORM_PRESENTATION: presentationOf(names, row),
    PROVIDER_NAME: remoteName,
    ...(item.XomlName ? { FLOWFILENAME: item.XomlName } : {}),
  };
}

interface Saved {
  /** Whoever was in edit goes on with it when nothing is sent. */
  wasEdited: boolean;
  isNew: boolean;
  /** Goes with a refusal: the item may have moved on, and has what was typed here. */
  note?: string;
}

function act(form: JQuery, action: Action, row: Row, saved?: Saved): void {
  const note = saved?.note;
  const item = ['submit', 'pause'].includes(action) ? describeRecord(form, itemNow(), row) : itemNow();
  if (action === 'submit' || action === 'approve' || action === 'return') flow.openSend({ action, item, form, ...saved });
  else if (action === 'notify' || action === 'plus') flow.openNotify({ action, item, note });
  else flow[`${action}Flow`](item, (result) => answered(form, action, item, result, note));
}

/** Whoever forgets such a request, and begins it anew, has it twice. */
const waitsToGo = (element: HTMLElement): boolean => {
  const form = formOf(element);
  return !!form && isOnScreen(form) && unsent.has(describeRecord(form.set, {}, form.record.opened).FORM_PRESENTATION);
};
mayHoldUnsaved(() => !!unsent.size && $(markerOf('form')).get().some(waitsToGo), 'leaveUnsent');

/** The row as it was stored, under the keys that the server has given. */
const storedRow = ([master]: readonly SavedSet[], opened: Row): Row => master?.updated[0] ?? master?.inserted[0] ?? opened;

/** The action belongs to the save that its button started: after a refused one, a later save by other means runs none. */
function press(element: HTMLElement, action: Action): void {
  const form = $(element);
  if (isActing()) return;
  const opened = formOf(element)?.record.opened ?? {};
  form.data('flowIconName', action);
  const status = `${form.form('status')}`;
  const isSaved = !['updated', 'inserted'].includes(status);
  if (isSaved || action === 'comment' || action === 'reject') {
    act(form, action, opened);
    return;
  }
  // Only a stored record can go on: its grid can't keep the changes for later.
  for (const grid of form.form('getViewGrid').get()) $(grid).datagrid('options').autoApply = true;
  const note = leavingQuestion() === 'leaveUnsaved' ? text('changesSaved') : undefined;
  form.form('submit', (saved) => act(form, action, storedRow(saved, opened), { wasEdited: true, isNew: status === 'inserted', note }));
}

/** Puts the buttons in the place of the form's own OK. */
function showFlowIcons(form: JQuery): void {
  const item = itemNow();
  if (!$.getParameter('p') || !form.form('options').isShowFlowIcon || !hasActions(item)) return;
  const submit = form.find('.form-submit').hide();
  const block = submit.parent().addClass('flow-toolbar');
  const visible = flow.getVisibleItems(item);
  block.children('[class*="flow-"]').remove();
  for (const [action, keys] of Object.entries(ACTIONS) as [Action, readonly string[]][]) {
    const look = EASY.includes(action) ? 'btn-primary' : 'btn-default';
    $(`<button type="button" class="btn ${look} flow-${action}"></button>`)
      .text(caption(...keys))
      .toggle(visible.includes(action))
      .on('click', () => press(form[0], action))
      .prependTo(block);
  }
  if (!item.XomlName) return;
  // A page that starts flows starts one for each record: what the last one has hidden is there again for the next.
  form.off('.flowIcons').on('show.bs.modal.flowIcons', ({ target }) => {
    if (target === form[0]) flow.showFlowIcons(form);
  });
}

const hideToolItems = (actions: readonly string[]): void => void $(actions.map((action) => `.flow-${action}`).join()).hide();

export const toolbarMembers = { showFlowIcons, hideToolItems };
