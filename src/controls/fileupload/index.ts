// The name of a file on the server, with a button that uploads another. A locked field shows the file itself.
import $ from 'jquery';
import { addButton, buttonOf } from '../../core/inputButton';
import { type UploadFieldOptions, type UploadState, uploadTo } from '../../core/upload';
import { text } from '../../data/texts';
import { asText } from '../../data/values';
import { begin, type Control, createObj, optionsOf, stateOf } from '../../kit/control/registry';
import { serverAddress } from '../../platform/settings';

const FOLDER = '&f=Images';

const PICTURE = /\.(jpe?g|png|gif|webp|bmp|svg|avif)$/i;

/** A picture, or a link to any other file. Without a file the picture is hidden, and a hidden one is never asked for. */
function fileOf(file: string): JQuery {
  const address = serverAddress(`../file?q=${encodeURIComponent(file)}${FOLDER}`);
  if (file && !PICTURE.test(file)) return $('<a target="_blank" rel="noopener"></a>').attr('href', address).text(file);
  const image = $('<img height="200" loading="lazy">').attr({ src: address, alt: file });
  return image.on('click', () => $.showPreviewDialog(file, FOLDER));
}

/** Shows the file in place of the field, or the field again. */
function showPicture(element: HTMLElement, isPicture: boolean): void {
  const field = $(element);
  field.nextAll('.fileupload-picture').remove();
  field.add(field.nextAll('.input-group-btn')).add(buttonOf(field)).toggle(!isPicture);
  if (isPicture) field.after($('<p class="fileupload-picture"></p>').append(fileOf(asText(field.val()))));
}

const methods = {
  options: (set: JQuery): UploadFieldOptions => optionsOf<UploadFieldOptions>(set, 'fileupload'),
  init(set: JQuery, given?: UploadFieldOptions): void {
    for (const element of set.get()) {
      begin<UploadFieldOptions>(element, 'fileupload', given);
      addButton(element, { icon: 'folder-open', title: text('upload').trim() });
      $(element).fileupload('bindEvent');
    }
  },
  bindEvent(set: JQuery): void {
    for (const element of set.get()) {
      const button = buttonOf(element).attr('data-loading-text', text('saving').trim());
      button.on('click', () => $.submitFile($(element)));
    }
  },
  getValue: (set: JQuery): unknown => set.val(),
  setValue(set: JQuery, value?: unknown): void {
    for (const element of set.get()) {
      const field = $(element).val(asText(value));
      Object.assign(stateOf<UploadState>(element, 'fileupload') ?? {}, { row: {} });
      if (field.nextAll('.fileupload-picture').length) showPicture(element, true);
    }
  },
  pending: uploadTo,
  readonly(set: JQuery, locked: unknown = false): void {
    set.prop('disabled', !!locked);
    for (const element of set.get()) {
      buttonOf(element).prop('disabled', false);
      showPicture(element, locked === true);
    }
  },
};

$.fn.fileupload = createObj('fileupload', { methods });
type FileuploadMethods = typeof methods;

declare global {
  interface FileuploadOps extends FileuploadMethods {}
  interface JQuery {
    fileupload: Control<FileuploadOps, UploadFieldOptions>;
  }
}
