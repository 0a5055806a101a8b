// A field for a photo: the camera takes it, the server keeps it, the field holds its name.

import $ from 'jquery';
import { addButton, buttonOf } from '../../core/inputButton';
import { text } from '../../data/texts';
import { type PhotoProfile, prepareCamera, storePhoto } from '../../kit/camera';
import { begin, type Control, createObj, optionsOf } from '../../kit/control/registry';
import { noteWaiting } from '../../kit/waiting';
import { phone } from '../../platform/phone';
import { enter, getText, lock, pendingIn, setText, watchField } from '../deviceField';

export interface CaptureOptions {
  /** The server's folder for the photos. */
  uploadFolder?: string;
  /** The largest size that the server accepts, in kilobytes. */
  fileSizeLimited?: number;
  /** Nothing reads it: all photos are stored small enough for a phone's line. */
  quality?: number;
}

interface CaptureDefaults extends PhotoProfile {
  /** Where a field says what becomes of its photo. */
  optionsOf(field: JQuery): CaptureOptions;
}

const defaults: CaptureDefaults = {
  optionsOf: (field) => field.capture('options'),
  picture: { quality: 25, width: 200, height: 200, allowEdit: true, saveToAlbum: true },
  unsupported: () => '', // a browser without a camera takes a picture file
  fileName: () => 'test',
  failure: ({ code, source, target }) => `An error has occurred: Code = ${code}upload error source ${source}upload error target ${target}`,
  showAnswer: (responseText) => $.showError({ responseText }),
  tellStored: () => void phone().dialogs.alert(text('photoStored'), text('massage').trim()),
};

async function capture(element: HTMLElement): Promise<void> {
  const field = $(element);
  const { uploadFolder: folder, fileSizeLimited: limited } = $.fn.capture.defaults.optionsOf(field);
  const isOpen = watchField(element);
  const button = buttonOf(element).attr('aria-busy', 'true');
  let isStored = false;
  let isWanted = isOpen;
  let end = (_isStored: boolean): void => undefined;
  const taken = (): void => {
    const stored = new Promise<boolean>((done) => {
      end = done;
    });
    isWanted = noteWaiting(element, stored, isOpen);
  };
  try {
    const name = await storePhoto($.fn.capture.defaults, { address: $.url_file_upload, folder, limited }, getText(field), taken);
    isStored = name !== undefined;
    if (name !== undefined && isWanted()) enter(element, () => void field.val(name));
  } catch (error) {
    window.alert(error instanceof Error ? error.message : error);
  } finally {
    button.removeAttr('aria-busy');
    end(isStored);
  }
}

const methods = {
  options: (set: JQuery): CaptureOptions => optionsOf<CaptureOptions>(set, 'capture'),
  init(set: JQuery, given?: CaptureOptions): void {
    for (const element of set.get()) {
      begin<CaptureOptions>(element, 'capture', given);
      addButton(element, { icon: 'camera', title: text('takePicture') });
      $(element).capture('bindEvent');
      prepareCamera();
    }
  },
  bindEvent(set: JQuery): void {
    for (const element of set.get()) buttonOf(element).on('click', () => void capture(element));
  },
  getValue: getText,
  setValue: setText,
  readonly: lock,
  pending: pendingIn,
};

$.fn.capture = createObj('capture', { methods, defaults });
type CaptureMethods = typeof methods;

declare global {
  interface CaptureOps extends CaptureMethods {}
  interface JQuery {
    capture: Control<CaptureOps, CaptureOptions, CaptureDefaults>;
  }
}
