// The dialog that submits, approves or returns one item, and its shorter form for all ticked ones. Every press of OK sends fresh copies of
// the items as the dialog was given them, with what is on screen now.
import $ from 'jquery';
import { lockBeside } from '../../core/form/locking';
import { endPage } from '../../core/workItems';
import { escapeText, messageMarkup } from '../../data/markup';
import { text } from '../../data/texts';
import { type FlowRow, isForRole } from '../../data/workflow/item';
import { fileNames } from '../../data/workflow/receivers';
import { flowWords } from '../../data/workflow/words';
import { caption } from '../captions';
import { flow } from '../flow';
import { type FlowCallResult, isActing, isException, messageOf, unsent } from '../send';
import { attachmentTab, listedFiles } from './attachments';
import { buildDialog, clearMessage, closeButton, finish, line, messageLine, okButton, onOwn, part, tell, textArea } from './builder';
import { whenListed } from './combobox';
import { historyTable, showHistory } from './history';
import { openPreview } from './preview';

/**
 * Builds and opens two modal dialogs, one for a single item and one for several, on the same field
 * builders and the same readers of the screen. Opening puts the item or rows and the action into
 * the dialog's jQuery data and only then shows it, because the show handlers fill the fields from
 * there. OK waits for the lists, lays what `decided` reads over copies of the items and calls the
 * `flow` member named after the action. Success marks the single dialog as `finished`, and its
 * closing handlers decide by that mark what happens to the form.
 */
export type Decision = 'submit' | 'approve' | 'return';

/**
 * These are caption keys: a return takes its title from the key 'back', not from the name of the
 * action.
 */
const TITLES: Record<Decision, string> = { submit: 'submit', approve: 'approve', return: 'back' };
const flag = (id: string, key: string): JQuery =>
  $('<label class="checkbox-inline"></label>').append(
    $('<input type="checkbox">').attr('id', id),
    document.createTextNode(` ${caption(key)}`),
  );

/**
 * Both dialogs use these same ids, so a box has to be looked up within its dialog, not in the
 * whole page.
 */
const flags = (): JQuery =>
  $('<div class="form-group" id="fgImportantUrgent"></div>').append(flag('cbImportant', 'important'), flag('cbUrgent', 'urgent'));
const list = (id: string, key: string): JQuery => line(caption(key), $('<select class="form-control"></select>').attr('id', id));
const remark = () => ({ id: 'flowRremark', title: caption('remark'), body: textArea('taRemark', caption('remark')) });

/** The lists for the first item serve all of a batch. */
function readLists(dialog: JQuery, action: Decision, item: FlowRow): void {
  const { LISTID } = item;
  const roles = { Type: 'ddlRoles', LISTID, parameters: item, valueField: 'GROUPID', textField: 'GROUPNAME' };
  part(dialog, 'ddSender').flowcombobox(roles);
  const steps = part(dialog, 'ddRetunTo');
  // The batch dialog is built once and serves both actions, so the line is switched at each
  // opening; otherwise it would stay visible for an approval that follows a return.
  steps.closest('.flow-line').toggle(action === 'return');
  if (action !== 'return') return;
  const names = { valueField: 'RERURNSTEPID', textField: 'RERURNSTEPNAME' };
  steps.flowcombobox({ Type: 'ddlReturnStep', LISTID, dataType: 'userRole', parameters: item, ...names });
}

/**
 * Must name the same lists that `readLists` fills for the action: the list of steps is read for a
 * return only, so only then is it waited for.
 */
const listsOf = (dialog: JQuery, action: Decision): HTMLElement[] =>
  [part(dialog, 'ddSender'), ...(action === 'return' ? [part(dialog, 'ddRetunTo')] : [])].flatMap((set) => set.get());

/**
 * Compares as text: 1 and '1' count as ticked, while true, 'checked' and a missing value do not.
 */
const isTicked = (...values: unknown[]): boolean => values.some((value) => `${value}` === '1');

/** What the user has decided, under the names that the server knows. Of several items each keeps the marks that it has already. */
function decided(dialog: JQuery, action: Decision, marked: FlowRow = {}): FlowRow {
  const said = `${part(dialog, 'taRemark').val() ?? ''}`;
  const role = part(dialog, 'ddSender').flowcombobox('getValue');
  // A ticked box or the item's own mark is enough. With the box empty, a row with FLOWIMPORTANT
  // '1' still gives 'checked', so a batch can add marks but not take them away. The single dialog
  // passes no `marked`, so there an emptied box gives '0'.
  const isOn = (id: string, ...own: unknown[]): string => (part(dialog, id).prop('checked') || isTicked(...own) ? 'checked' : '0');
  const important = isOn('cbImportant', marked.important, marked.FLOWIMPORTANT);
  const urgent = isOn('cbUrgent', marked.urgent, marked.FLOWURGENT);
  const decision: FlowRow = { suggest: said, Remark: said, roles: role, RoleID: role };
  Object.assign(decision, { FLOWIMPORTANT: important, important, FLOWURGENT: urgent, urgent });
  const steps = part(dialog, 'ddRetunTo');
  const step = steps.flowcombobox('getValue');
  // The last activity is an entry whose value is its own text. For it the three step fields stay
  // out; a step 'S1' is sent in ReturnToStep and returnstep, with its name beside it.
  if (action !== 'return' || step === text('lastActivity')) return decision;
  return { ...decision, ReturnToStep: step, returnstep: step, returnsteptext: steps.flowcombobox('getText') };
}

/** After an action the item has moved on. */
function movedOn(): void {
  flow.hideToolItems(['pause', 'submit', 'approve', 'return']);
  flow.reloadGrid(['#dgTodo', '#dgHistory']);
}

// One item

interface Opened {
  flowStatus: Decision;
  flowData: FlowRow;
  form?: JQuery;
  /** The form's record was in edit, and is stored by now. */
  wasEdited?: boolean;
  finished?: boolean;
}
/**
 * An unchecked cast: `flowStatus` and `flowData` are there only because `openSend` stores them
 * before it shows the dialog.
 */
const openedIn = (dialog: JQuery): Opened => dialog.data() as unknown as Opened;

function send(dialog: JQuery): void {
  const { flowStatus: action, flowData } = openedIn(dialog);
  if (isActing()) return;
  void whenListed(listsOf(dialog, action), () => {
    // Later parts win: the decision covers the item's old fields, and the files now listed replace
    // its ATTACHMENTS. `flowData` itself stays unchanged, so a second try after a refusal starts
    // from the item as it was given.
    const item = { ...flowData, ...decided(dialog, action), ATTACHMENTS: flowWords.files(listedFiles(dialog)) };
    flow[`${action}Flow`]?.(item, (result) => {
      if (!tell(dialog, result)) return;
      // Both steps belong to success alone. If the key stayed in `unsent`, closing would report
      // the item as not submitted; without `finished`, `leave` would put the form back into edit.
      unsent.delete(item.FORM_PRESENTATION);
      dialog.data('finished', true);
      dialog.find('#btnUpload, #btnPreview').hide();
      movedOn();
    });
  });
}

function shown(dialog: JQuery): void {
  const { flowStatus: action, flowData: item } = openedIn(dialog);
  clearMessage(dialog);
  part(dialog, 'cbImportant').prop('checked', isTicked(item.important, item.FLOWIMPORTANT));
  part(dialog, 'cbUrgent').prop('checked', isTicked(item.urgent, item.FLOWURGENT));
  part(dialog, 'taRemark').val(`${item.remark ?? ''}`);
  showHistory(dialog, item);
  readLists(dialog, action, item);
  flow.loadAttachment(`${item.ATTACHMENTS ?? ''}`);
  // The same dialog serves one item after another, so the buttons that a success has hidden and
  // the `finished` mark have to be set back for the next one.
  dialog.find('#btnUpload, #btnOk, #btnPreview').show();
  dialog.data('finished', false);
}

/** Whoever was changing the record goes on with it when the item was not sent on. */
function leave(dialog: JQuery): void {
  const { finished, form, wasEdited } = openedIn(dialog);
  if (finished || !wasEdited || !form) return;
  form.form('status', 'updated');
  lockBeside(form[0]);
}

function createSARForm(): void {
  $('#flowSARModal').remove();
  const dialog = buildDialog({
    id: 'flowSARModal',
    title: '',
    parts: [
      flags(),
      [remark(), { id: 'flowHistoryRemark', title: caption('historyRemark'), body: historyTable() }, attachmentTab()],
      list('ddSender', 'sender'),
      list('ddRetunTo', 'returnTo'),
      messageLine(),
    ],
    buttons: [
      okButton(send),
      closeButton(),
      { id: 'btnPreview', title: caption('preview'), press: () => openPreview(openedIn(dialog).flowData) },
    ],
  });
  onOwn(dialog, 'show', () => shown(dialog));
  onOwn(dialog, 'hide', () => leave(dialog));
  onOwn(dialog, 'hidden', () => {
    const { finished, form, flowData } = openedIn(dialog);
    // Runs once the dialog has gone. The reminder comes when the item's key is still in `unsent`,
    // that is when the form has just stored it and no send has succeeded.
    if (finished && form?.form('options').isAutoPageClose) endPage(form);
    else if (unsent.has(flowData.FORM_PRESENTATION)) $.alert(text('notSubmitted').replace('{0}', caption('submit')));
  });
}

interface SendRequest extends Pick<Opened, 'form' | 'wasEdited'> {
  /** The form has just stored it. */
  isNew?: boolean;
  action: Decision;
  item: FlowRow;
  /** What is told with a refusal. */
  note?: string;
}

/** Opens the dialog for an item, from its form or from a list. */
function openSend({ action, item, form, note = '', wasEdited = false, isNew = false }: SendRequest): void {
  if (isNew) unsent.add(item.FORM_PRESENTATION);
  if (!$('#flowSARModal').length) flow.createSARForm();
  $('#flowSARModalLabel').text(caption(TITLES[action]));
  // `data` merges into what is there. An opening from a list brings no form, so the form of the
  // opening before has to be removed first, or closing would act on it.
  $('#flowSARModal')
    .removeData('form')
    .data({ flowStatus: action, flowData: item, note, wasEdited, ...(form && { form }) })
    .modal('show');
}

// All ticked items

interface Batch {
  /**
   * The rows still to be sent; `sendAll` stores a shorter array here after each answer.
   */
  flowRows: FlowRow[];
  flowStatus: 'approve' | 'return';
}

/** One line for each item, in their order. */
function tellOne(dialog: JQuery, item: FlowRow, result: FlowCallResult): void {
  $('<p></p>')
    .toggleClass('is-failed', isException(result))
    .html(`<b>${escapeText(item.FORM_PRESENT_CT)}:</b> ${messageMarkup(messageOf(result))}`)
    .appendTo(dialog.find('.flow-message'));
}

function sendAll(dialog: JQuery): void {
  const { flowRows, flowStatus: action } = dialog.data() as unknown as Batch;
  if (isActing()) return;
  void whenListed(listsOf(dialog, action), () => {
    clearMessage(dialog);
    // `items` runs parallel to `flowRows`, so an answer's index fits both. The array captured here
    // is not changed during the run; only the one in the dialog's data is replaced.
    const items = flowRows.map((item) => ({
      ...item,
      ...decided(dialog, action, item),
      // An item that waits for a role goes out with that role.
      ...(isForRole(item) && { roles: item.SENDTO_ID, RoleID: item.SENDTO_ID }),
      ATTACHMENTS: flowWords.files(fileNames(item.ATTACHMENTS)),
    }));
    // Of two rows, the first accepted and the second refused, one stays open: the dialog is not
    // finished, `movedOn` runs, and the next OK sends the second row alone. If both are refused,
    // the grids are only reloaded and the tool buttons stay.
    const open = new Set(flowRows);
    flow.batFlow(flow[`${action}Flow`], items, 0, undefined, (index, result) => {
      tellOne(dialog, items[index], result);
      if (!isException(result)) {
        open.delete(flowRows[index]);
        dialog.data('finished', true);
      }
      // After each answer: the run ends early when the session does, and what is done must not go out again.
      dialog.data('flowRows', [...open]);
      if (index === items.length - 1) {
        if (!open.size) finish(dialog);
        if (open.size < items.length) movedOn();
        else flow.reloadGrid(['#dgTodo', '#dgHistory']);
      }
      return true;
    });
  });
}

function createARAllForm(): void {
  // Handlers are bound once, so they read rows and action from the dialog's data at each opening
  // instead of keeping those of the first.
  if ($('#flowARAllModal').length) return;
  const parts = [flags(), [remark()], list('ddSender', 'sender'), list('ddRetunTo', 'returnTo'), messageLine()];
  const dialog = buildDialog({ id: 'flowARAllModal', title: '', parts, buttons: [okButton(sendAll), closeButton()] });
  onOwn(dialog, 'show', () => {
    const { flowRows, flowStatus } = dialog.data() as unknown as Batch;
    clearMessage(dialog);
    // The boxes start empty because the rows may differ in their marks; what a row has already is
    // added in `decided`.
    dialog.find('#cbImportant, #cbUrgent').prop('checked', false);
    part(dialog, 'taRemark').val('');
    readLists(dialog, flowStatus, flowRows[0] ?? {});
    part(dialog, 'btnOk').show();
    dialog.data('finished', false);
  });
}

function openAll(action: 'approve' | 'return', items: readonly FlowRow[]): void {
  if (!items.length) return;
  flow.createARAllForm();
  // The array is copied, so a later change to the caller's list does not alter what goes out.
  const dialog = $('#flowARAllModal').data({ flowRows: [...items], flowStatus: action });
  dialog.find('.modal-title').text(caption(TITLES[action], 'all'));
  dialog.modal('show');
}

export const decisionMembers = { createSARForm, openSend, createARAllForm, openAll };
