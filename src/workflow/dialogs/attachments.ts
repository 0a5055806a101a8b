// The files that go with an item: their list in the dialog, and the dialog in which further ones are uploaded.
import $ from 'jquery';
import { upload } from '../../core/form/upload';
import type { UploadOptions } from '../../data/records';
import { fileNames } from '../../data/workflow/receivers';
import { caption } from '../captions';
import { attachmentAddress } from '../cells';
import { flow } from '../flow';
import { coverWhile } from '../send';
import { buildDialog, closeButton, line, okButton, onceBuilt, type Tab } from './builder';

const filesIn = (dialog: JQuery): JQuery => dialog.find('.list-group');

export const listedFiles = (dialog: JQuery): string[] =>
  filesIn(dialog)
    .children()
    .get()
    .map((entry) => `${$(entry).data('value')}`);

/** Lists the files of an item in the dialog that sends it on. */
function loadAttachment(attachments?: string): void {
  const entries = fileNames(attachments).map((name) => {
    const remove = $('<button type="button" class="btn btn-link btn-sm flow-remove"></button>').text(caption('remove'));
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

/**
 * Files that are still on their way come first, and the dialog stays until then: they belong to this item. Names are compared whole:
 * "b.pdf" can join "ab.pdf".
 */
async function addFiles(dialog: JQuery): Promise<void> {
  const fields = dialog.find('.flow-upload').get();
  const nameIn = (field: HTMLElement): string => `${$(field).flowfileupload('getValue') ?? ''}`;
  const late = fields.map((field) => $(field).flowfileupload('pending'));
  const uncover = coverWhile();
  const haveCome = await Promise.all(late).finally(uncover);
  if (haveCome.includes(false)) return; // the user has read why, and may pick another one
  const names = fields.map(nameIn);
  flow.loadAttachment([...new Set([...listedFiles($('#flowSARModal')), ...names])].join(';'));
  dialog.modal('hide');
}

const buildUploads = (): JQuery =>
  buildDialog({
    id: 'flowUploadModal',
    title: caption('upload'),
    parts: [],
    buttons: [okButton((one) => void addFiles(one)), closeButton()],
  });

/** The fields are new each time: what still comes for the former ones was given up with them. */
function openUploads(): void {
  const dialog = onceBuilt('flowUploadModal', buildUploads);
  const fields = FIELDS.map((id, i) => line(`${i + 1}`, $('<input type="text" class="form-control flow-upload" readonly>').attr('id', id)));
  dialog.find('.flow-dialog').empty().append(fields);
  dialog.find('.flow-upload').flowfileupload({ folder: 'WorkFlow', readonly: true });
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
