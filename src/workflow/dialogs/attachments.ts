// The files that go with an item: their list in the dialog, and the dialog in which further ones are uploaded.
import $ from 'jquery';
import { upload } from '../../core/form/upload';
import type { UploadOptions } from '../../data/records';
import { text } from '../../data/texts';
import { fileNames } from '../../data/workflow/receivers';
import { attachmentAddress } from '../cells';
import { flow } from '../flow';
import { buildDialog, caption, closeButton, line, okButton, onceBuilt, type Tab } from './builder';

const filesIn = (dialog: JQuery): JQuery => dialog.find('.list-group');

export const listedFiles = (dialog: JQuery): string[] =>
  filesIn(dialog)
    .children()
    .get()
    .map((entry) => `${$(entry).data('value')}`);

/** Lists the files of an item in the dialog that sends it on. */
function loadAttachment(attachments?: string): void {
  const entries = fileNames(attachments).map((name) => {
    const remove = $('<button type="button" class="btn btn-link btn-sm flow-remove"></button>').text(text('remove').trim());
    const link = $('<a target="_blank" rel="noopener"></a>').attr('href', attachmentAddress(name)).text(name);
    const entry = $('<li class="list-group-item"></li>').data('value', name).append(link, remove);
    remove.on('click', () => {
      if (window.confirm(caption('confirm', 'remove'))) entry.remove();
    });
    return entry;
  });
  filesIn($('#flowSARModal')).empty().append(entries);
}

const FIELDS = ['flowUpload1', 'flowUpload2', 'flowUpload3'];

/** Names are compared whole: "b.pdf" can join "ab.pdf". Files that are still on their way come first. */
async function addFiles(dialog: JQuery): Promise<void> {
  const fields = dialog.find<HTMLInputElement>('.flow-upload');
  await Promise.all(fields.get().map((field) => $(field).flowfileupload('pending')));
  const sender = $('#flowSARModal');
  const names = [...listedFiles(sender), ...fields.get().map((field) => `${$(field).flowfileupload('getValue') ?? ''}`)];
  flow.loadAttachment([...new Set(names)].join(';'));
  dialog.modal('hide');
}

function buildUploads(): JQuery {
  const fields = FIELDS.map((id, i) => line(`${i + 1}`, $('<input type="text" class="form-control flow-upload" readonly>').attr('id', id)));
  const dialog = buildDialog({
    id: 'flowUploadModal',
    title: caption('upload'),
    parts: fields,
    buttons: [okButton((one) => void addFiles(one)), closeButton()],
  });
  dialog.find('.flow-upload').flowfileupload({ folder: 'WorkFlow', readonly: true });
  return dialog;
}

function openUploads(): void {
  const dialog = onceBuilt('flowUploadModal', buildUploads);
  dialog.find('.flow-upload').flowfileupload('setValue', '');
  dialog.modal('show');
}

export const attachmentTab = (): Tab => ({
  id: 'flowAttachments',
  title: caption('attachment'),
  body: $('<div></div>').append(
    $('<button type="button" class="btn btn-default" id="btnUpload"></button>').text(caption('upload')).on('click', openUploads),
    '<ul class="list-group flow-files"></ul>',
  ),
});

/** Files of work items may be large, and get names of their own on the server. */
const sendFile = (_: JQuery, options: UploadOptions): void =>
  upload(options, (_options, fileName) => ({ type: 'pvqFlow', fileName, limited: 100000, isAutoNum: true }));

export const attachmentMembers = { loadAttachment, upload: sendFile };
