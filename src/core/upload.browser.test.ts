import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import './dialogs';
import type { UploadOptions } from '../data/records';
import { handlerDialect } from '../data/wire/handler';
import { mainDialect } from '../data/wire/main';
import { createSubmitFile } from './upload';

const types = $.fn as unknown as Record<string, unknown>;
/**
 * The plugins as the imports left them. afterEach puts them back, since beforeEach overwrites both
 * on the shared $.fn.
 */
const standing = { form: types.form, fileupload: types.fileupload };
let options: Record<string, unknown>;
let sent: UploadOptions | undefined;
const showError = vi.fn();

beforeEach(() => {
  sent = undefined;
  showError.mockReset();
  Object.assign($, { showError });
  Object.assign($.fn, {
    form(_operation: string, upload: UploadOptions) {
      sent = upload;
    },
    fileupload(this: JQuery, operation: string, value?: string) {
      // Any operation but 'options' counts as setValue, so the stored name lands in the input's
      // own value.
      return operation === 'options' ? options : this.val(value ?? '');
    },
  });
  document.body.innerHTML = `<form><div class="input-group"><input id="field"><span class="input-group-btn">
    <button data-loading-text="Saving..."><i class="glyphicon glyphicon-folder-open"></i></button></span></div></form>`;
});
afterEach(() => {
  Object.assign($.fn, standing);
  document.body.innerHTML = '';
});

const handler = createSubmitFile({ wire: handlerDialect.upload, address: () => '/upload' });
const field = (): JQuery => $('#field');
const hidden = (): JQuery => $('form.upload-form');
const button = (): JQuery => $('.input-group-btn button');

function pick(name: string, submitFile = handler): void {
  submitFile(field());
  // A file input takes no path from script, but it does take a FileList, and a DataTransfer can
  // supply one.
  const files = new DataTransfer();
  files.items.add(new File(['x'], name));
  const input = hidden().find<HTMLInputElement>('input[name=file]')[0];
  input.files = files.files;
  input.dispatchEvent(new Event('change', { bubbles: true }));
}

it('stores the picked file and writes its name into the field', async () => {
  const onBeforeUpLoad = vi.fn();
  const onSuccess = vi.fn();
  options = { filter: 'jpg|png', folder: 'photos', fileSizeLimited: 5, isAutoNum: true, onBeforeUpLoad, onSuccess };
  pick('photo.JPG');
  const record = {};
  expect(sent).toMatchObject({ url: '/upload', fileOpts: options });
  expect([sent?.onSubmit?.(record), record]).toEqual([true, { type: 'pvqFile', limited: 5, isAutoNum: true, folder: 'photos' }]);
  expect(onBeforeUpLoad).toHaveBeenCalledWith(options);
  await vi.waitFor(() => expect(button().text()).toBe('Saving...'));
  // Two files are answered: onSuccess gets both, the field just the first name. The hidden form
  // stays until completion.
  sent?.success?.('[{"name":"7.jpg","size":1},{"name":"8.jpg"}]');
  sent?.completion?.();
  expect(field().val()).toBe('7.jpg');
  expect(onSuccess).toHaveBeenCalledWith([{ name: '7.jpg', size: 1 }, { name: '8.jpg' }]);
  await vi.waitFor(() => expect(button().find('i.glyphicon-folder-open')).toHaveLength(1));
  expect(hidden()).toHaveLength(0);
});

// 'jpg' has no dot and therefore no extension, so it fails although the name equals an accepted
// kind.
it.each([['photo.gif'], ['jpg']])('refuses %s by the filter', (name) => {
  const alert = vi.spyOn(window, 'alert').mockImplementation(() => {});
  options = { filter: 'jpg|png' };
  pick(name);
  expect(alert).toHaveBeenCalledWith('File does not have text(jpg,png) extension');
  expect([sent, hidden().length]).toEqual([undefined, 0]);
  alert.mockRestore();
});

it.each([
  ['Folder invalid', 'Folder invalid'],
  ['Error: File size is over limited (5)', 'Error: File size is over limited (5)'],
  ['<html>broken', '<html>broken'],
])('shows the refusal %s and leaves the field', (answer, message) => {
  options = {};
  field().val('old.jpg');
  pick('a.txt');
  sent?.success?.(answer);
  sent?.completion?.();
  expect(showError.mock.calls).toEqual([[{ responseText: message }]]);
  expect([field().val(), hidden().length]).toEqual(['old.jpg', 0]);
});

// This dialect does not list the filter among its handlers, so a.txt passes in spite of 'jpg'.
it('on pages of the server any file goes, and no page handler runs', () => {
  options = { filter: 'jpg', onBeforeUpLoad: vi.fn(), folder: 'f' };
  pick('a.txt', createSubmitFile({ wire: mainDialect.upload, address: () => '/file' }));
  expect(options.onBeforeUpLoad).not.toHaveBeenCalled();
  sent?.success?.('{"error":"full"}');
  expect(showError).toHaveBeenCalledWith({ responseText: 'full' });
});
