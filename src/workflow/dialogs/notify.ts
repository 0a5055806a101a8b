// Tells users and roles of an item, or asks them for an approval as well.
import $ from 'jquery';
import { text } from '../../data/texts';
import type { FlowRow } from '../../data/workflow/item';
import { receiversOf } from '../../data/workflow/words';
import { caption } from '../captions';
import { flow } from '../flow';
import { isActing } from '../send';
import { buildDialog, closeButton, messageLine, okButton, say, tell, textArea } from './builder';
import { chooseNobody, chosen, peopleTabs, readPeople, selectionField } from './people';

/**
 * Builds the dialog that picks people and sends an item to them, for a plain notice or an added
 * approval. The choice is kept with the selection field of the people panes; OK reads it, turns it
 * into receivers and calls `notifyFlow` or `plusFlow`. After a success the grids are reloaded.
 */
type Type = 'notify' | 'plus';

function send(dialog: JQuery, item: FlowRow, type: Type): void {
  if (isActing()) return;
  const { userValues, roleValues } = chosen();
  const receivers = receiversOf(type, item, userValues, roleValues);
  // Without a receiver nothing is sent; the dialog stays open with a message.
  if (!receivers) {
    say(dialog, text('selectRoleUser'), true);
    return;
  }
  const said = `${dialog.find('.flow-remark').val() ?? ''}`;
  flow[`${type}Flow`]({ ...item, ...receivers, suggest: said, Remark: said }, (result) => {
    if (!tell(dialog, result)) return;
    if (type === 'plus') flow.hideToolItems(['approve', 'return']);
    flow.reloadGrid(['#dgTodo', '#dgHistory']);
  });
}

function createNotifyForm(item: FlowRow, type: Type): void {
  // Built anew each time, because the OK handler holds the item and type it was made with.
  $('#flowNotifyModal').remove();
  const remark = { id: 'remark', title: caption('remark'), body: textArea('taNotify', caption('remark'), 'flow-remark') };
  const dialog: JQuery = buildDialog({
    id: 'flowNotifyModal',
    title: caption(type),
    parts: [selectionField(), messageLine(), [...peopleTabs('checkBox', () => dialog), remark]],
    buttons: [okButton((one) => send(one, item, type)), closeButton()],
  });
  // The choice is stored on the selection field, which exists only once the dialog is built.
  chooseNobody();
  readPeople(dialog);
}

function openNotify({ action, item, note }: { action: Type; item: FlowRow; note?: string }): void {
  flow.createNotifyForm(item, action);
  $('#flowNotifyModal').data({ flowStatus: action, note }).modal('show');
}

export const notifyMembers = { createNotifyForm, openNotify };
