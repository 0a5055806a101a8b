// The dialog that submits, approves or returns one item. Every press sends a copy of the item as it was given, with what is on screen now.
import $ from 'jquery';
import { isSentAgain } from '../../../data/workflow/item';
import { call } from '../../../kit/desktop/control';
import { openDialog } from '../../../kit/desktop/dialog';
import { type DialogMembers, flow } from '../members';
import type { FlowItem } from '../types';
import { buttonsIn, caption, close, closeButton, finish, openFlowDialog, region, remarkBox, tabsOf, tell } from './builder';
import { attachmentsIn, fileAddress } from './grids';
import { roleField, stepField, whenRead } from './lists';

type Decision = Parameters<DialogMembers['showDialog']>[1];

/** The texts on titles and buttons, by action. */
export const TITLES = { submit: 'submit', approve: 'approve', return: 'back' };

/**
 * The flag may come as a number or as a string: 1 and '1' are on, while '0', null and a missing
 * value are off.
 */
const isOn = (value: unknown): boolean => `${value}` === '1';

/**
 * The box is read when something is sent, not when it is built, and gives '1' or '0' in the form
 * that isOn understands.
 */
function flagBox(key: string, value: unknown): { line: JQuery; read(): string } {
  const box = $('<input type="checkbox" class="checkbox-text">').prop('checked', isOn(value));
  const line = $('<label></label>').append(box, document.createTextNode(caption(key)));
  return { line, read: () => (box.prop('checked') ? '1' : '0') };
}

/** The parts of the dialog, and what they say together. */
function buildParts(item: FlowItem, action: Decision) {
  const important = flagBox('important', item.FLOWIMPORTANT);
  const urgent = flagBox('urgent', item.FLOWURGENT);
  const name = `${item.FORM_PRESENT_CT ?? ''}`; // the dialog covers its row in the list
  const subject = $('<strong class="flow-subject"></strong>').text(name).attr('title', name);
  const { line: roleLine, role } = roleField(item);
  // Only a return has a list of steps. For the other actions the key ReturnToStep is not added at
  // all.
  const steps = action === 'return' ? stepField(item) : undefined;
  const remark = remarkBox();
  const [history, files] = [$('<table></table>'), $('<table></table>')];
  // An item that is submitted for the first time has no remarks to look back on, so its dialog
  // goes without that tab.
  const hasHistory = action !== 'submit' || isSentAgain(item);
  const tabs = tabsOf([['remark', remark], ...(hasHistory ? [['historyRemark', history] as const] : []), ['attachment', files]]);
  if (hasHistory) flow.initCommentGrid(history, item);
  flow.initAttachmentGrid(files, item);

  // Lays what is on screen over a new object, so a refused try leaves no trace in the item.
  // ATTACHMENTS comes from the grid and replaces the item's own list: read before that grid is
  // filled, it would drop files. That is why the grid is among the lists that the main button
  // waits for.
  const read = (): FlowItem => ({
    ...item,
    Remark: `${remark.val()}`,
    RoleID: call('combobox', role, 'getValue'),
    FLOWIMPORTANT: important.read(),
    FLOWURGENT: urgent.read(),
    ATTACHMENTS: attachmentsIn(files),
    ...(steps && { ReturnToStep: steps.chosen() }),
  });
  return {
    regions: [region('flags', important.line, urgent.line, subject), tabs, region('fields', roleLine, ...(steps ? [steps.line] : []))],
    lists: role.add(steps?.step ?? []).add(files),
    read,
  };
}

/**
 * The preview shows the item as it was handed over; the remark and the flags on screen play no
 * part in it.
 */
function showPreview(dialog: JQuery, item: FlowItem): void {
  flow.previewFlow({ ...item }, (result) => {
    // An empty message for a preview that worked clears the line of an earlier refusal. Without a
    // file there is nothing to open.
    if (!tell(dialog, { ...result, Message: result.Status === 'Exception' ? result.Message : '' }) || !result.File) return;
    const picture = $('<img>').attr({ src: `${fileAddress(result.File)}&n=flow`, alt: caption('preview') });
    openDialog({ title: caption('preview'), width: 800, height: 650, content: picture }).addClass('flow-preview');
  });
}

export function showDialog(item: FlowItem, action: Decision, closed?: (finished?: true) => void): void {
  const { regions, lists, read } = buildParts(item, action);
  // Set by an accepted answer and read on closing: the caller hears true after a success, and
  // undefined when the dialog was left or the action refused.
  let finished: true | undefined;
  const send = (): void =>
    flow[`${action}Flow`](read(), (result) => {
      flow.reloadGrid(['#gridTodo', '#gridHistory']); // also when it was refused: somebody else may have been quicker
      // After a refusal the buttons and the remark stay usable, so the user can change something
      // and press again.
      if (!tell(dialog, result)) return;
      finished = true;
      // Counts on the order of the buttons below: 0 is the preview, 1 the upload, 2 the action, 3
      // closing. Numbers 1 and 2 go and the preview stays. Whoever adds or moves a button must
      // adapt this range.
      finish(dialog, buttonsIn(dialog).slice(1, 3));
      flow.hideToolItems(['pause', 'submit', 'approve', 'return']);
    });
  const title = caption(TITLES[action]);
  const dialog = openFlowDialog({
    title,
    width: 550,
    height: 450,
    regions,
    buttons: [
      { text: caption('preview'), iconCls: 'icon-view', onclick: () => showPreview(dialog, item) },
      { text: caption('upload'), iconCls: 'icon-upload', onclick: () => flow.showUploadDialog(item) },
      { text: title, iconCls: `icon-flow-${action}`, main: true, onclick: () => void whenRead(dialog, lists, send) },
      closeButton(() => close(dialog)),
    ],
    onClose: () => closed?.(finished),
  });
  dialog.addClass('flow-window');
}
