// Two small dialogs: a word to whoever has an item now, and what has been said about one.
import $ from 'jquery';
import type { FlowRow } from '../../data/workflow/item';
import { flowWords } from '../../data/workflow/words';
import { caption } from '../captions';
import { flow } from '../flow';
import { isActing } from '../send';
import { buildDialog, clearMessage, closeButton, messageLine, okButton, onceBuilt, part, tell, textArea } from './builder';
import { historyTable, showHistory } from './history';
import { openPreview } from './preview';

const itemOf = (dialog: JQuery): FlowRow => (dialog.data('flowData') as FlowRow | undefined) ?? {};

function hasten(dialog: JQuery): void {
  if (isActing()) return;
  const item = itemOf(dialog);
  const suggest = `${part(dialog, 'taHasten').val() ?? ''}`;
  flow.hastenFlow({ ...item, ...flowWords.reminded(item), suggest }, (result) => void tell(dialog, result));
}

function createHastenForm(): void {
  const parts = [textArea('taHasten', caption('hasten')), messageLine()];
  const title = caption('hasten');
  const dialog = onceBuilt('flowHastenModal', () =>
    buildDialog({ id: 'flowHastenModal', title, parts, buttons: [okButton(hasten), closeButton()] }),
  );
  part(dialog, 'taHasten').val('');
  clearMessage(dialog);
  part(dialog, 'btnOk').show();
}

function openHasten(item: FlowRow): void {
  flow.createHastenForm();
  $('#flowHastenModal').data('flowData', item).modal('show');
}

const ENDED = ['Z', 'X'];

function createCommentForm(): void {
  onceBuilt('flowCommentModal', () =>
    buildDialog({
      id: 'flowCommentModal',
      title: caption('comment'),
      parts: [historyTable([{ field: 'ATTACHMENTS', title: caption('attachment'), formatter: 'flow.formatterATTACHMENTS' }])],
      buttons: [{ id: 'btnPreview', title: caption('preview'), press: (dialog) => openPreview(itemOf(dialog)) }, closeButton()],
    }),
  );
}

const hasEnded = ({ STATUS }: FlowRow): boolean => ENDED.includes(`${STATUS}`);

/** A flow that has ended has no picture; that is known at the latest when its steps have arrived. */
function commentFlow(item: FlowRow): void {
  flow.createCommentForm();
  const dialog = $('#flowCommentModal').data('flowData', item);
  part(dialog, 'btnPreview').hide();
  showHistory(dialog, item, (rows) => part(dialog, 'btnPreview').toggle(![item, ...rows].some(hasEnded)));
  dialog.modal('show');
}

export const reminderMembers = { createHastenForm, openHasten, createCommentForm, commentFlow };
