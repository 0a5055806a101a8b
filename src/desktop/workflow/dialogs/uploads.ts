// The dialog in which files are uploaded that go along with an item.
import $ from 'jquery';
import { call, start } from '../../../kit/desktop/control';
import { postFiles } from '../../uploads';
import { caption, close, HAS_FILES, openFlowDialog } from './builder';
import { addFiles } from './grids';

/** They belong to the item whose dialog is open now, whatever is open when they are there. */
export function showUploadDialog(): void {
  const owner = $('dialog[open] .flow-window').last();
  const fields = [0, 1, 2].map((i) => $(`<input name="file${i}">`).attr('aria-label', `${caption('attachment')} ${i + 1}`));
  const form = $('<form class="flow-uploads"></form>').append(fields);
  for (const field of fields) start('filebox', field, { width: 250, prompt: caption('select') });
  const upload = (): void => {
    if (!fields.some((field) => call('filebox', field, 'files').length)) {
      close(dialog);
      return;
    }
    dialog.addClass(HAS_FILES); // also while they are on their way
    postFiles(form, { words: caption('processing') }, (files) => {
      if (!files.length) return;
      addFiles(owner, files);
      close(dialog);
    });
  };
  const dialog = openFlowDialog({
    title: caption('upload'),
    width: 300,
    height: 220,
    regions: [form.on('submit', (event) => event.preventDefault())],
    buttons: [{ text: caption('ok'), iconCls: 'icon-ok', main: true, onclick: upload }],
  });
  call('filebox', fields[0], 'textbox').trigger('focus'); // the blank opens the file chooser
}
