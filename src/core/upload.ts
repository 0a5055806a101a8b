// The upload of an upload field: a hidden form with a file input, and the form's transport to send it.

import $ from 'jquery';
import type { UploadOptions } from '../data/records';
import { text } from '../data/texts';
import type { UploadWire } from '../data/wire/dialect';
import { contextOf, guard } from '../kit/control/registry';
import { noteWaiting, waitingIn } from '../kit/waiting';
import { family } from './family';
import { buttonOf } from './inputButton';

export interface UploadFieldOptions {
  /** The kinds of files that are accepted, joined by "|": "jpg|png|pdf". */
  filter?: string;
  /** The server's folder for the files. */
  folder?: string;
  /** The largest size that is accepted, in kilobytes. */
  fileSizeLimited?: number;
  /** Has the server give each file a name of its own, so that none takes the place of another. */
  isAutoNum?: boolean;
  /** Before a file is sent. May change the options, such as `options.folder`. */
  onBeforeUpLoad?: (this: JQuery, options: UploadFieldOptions) => void;
  /** The file is on the server: `files[0].name` is its name there. */
  onSuccess?: (this: JQuery, files: object[]) => void;
  [name: string]: unknown;
}

/** What an upload field keeps on its element. */
export interface UploadState {
  options: UploadFieldOptions;
  /** Another one as soon as the field shows another row's file: what was picked before belongs to the former row. */
  row?: object;
}

/** Ends with the upload that the field waits for, and answers whether the file has arrived. */
export const uploadTo = (field: JQuery): Promise<boolean> | undefined => (field.length ? waitingIn(field[0]) : undefined);

interface UploadPoint {
  wire: UploadWire;
  address(): string;
  /** The control type of the fields. */
  type?: string;
  send?(options: UploadOptions): void;
}

/** The form and the field are other files' controls: they are called by name. */
type Named = JQuery & Record<string, (operation: string, value?: unknown) => unknown>;

const sendOnForm = (options: UploadOptions): unknown => ($('<form>') as Named).form('ajaxSubmit', options);

function accepts(file: File, filter?: string): boolean {
  const extensions = filter?.split('|') ?? [];
  const own = file.name.includes('.') ? file.name.slice(file.name.lastIndexOf('.') + 1).toLowerCase() : undefined;
  if (!filter || extensions.some((extension) => extension.toLowerCase() === own)) return true;
  window.alert(text('wrongFile').replace('{0}', extensions.join()));
  return false;
}

/** Makes `submitFile`: lets the user pick a file for a field, sends it, and writes the stored name into the field. */
export function createSubmitFile({ wire, address, type = 'fileupload', send = sendOnForm }: UploadPoint): (field: JQuery) => void {
  const optionsFor = (field: Named): UploadFieldOptions => field[type]('options') as UploadFieldOptions;
  const handles = (name: UploadWire['handlers'][number]): boolean => wire.handlers.includes(name);

  function readResult(answer: string): ReturnType<UploadWire['result']> {
    try {
      return wire.result(answer);
    } catch {
      return { error: answer };
    }
  }

  /** False when the server has not stored the file. */
  function finish(field: Named, answer: string, isShown: boolean): boolean {
    const result = readResult(answer);
    if ('error' in result) {
      $.showError({ responseText: result.error });
      return false;
    }
    if (!isShown) return true;
    const { onSuccess } = optionsFor(field);
    if (onSuccess && handles('onSuccess'))
      guard(`${type} onSuccess`, field.get(0), () => onSuccess.call(contextOf(field[0]), result.files), undefined);
    const { name = '' } = result.files[0] ?? {};
    field[type]('setValue', name);
    return !!name;
  }

  function upload(field: Named, hidden: JQuery, file: File): void {
    const options = optionsFor(field);
    const button = buttonOf(field);
    const { onBeforeUpLoad } = options;
    const { setBusy } = family().skin.field;
    setBusy(button, true);
    if (onBeforeUpLoad && handles('onBeforeUpLoad')) {
      guard(`${type} onBeforeUpLoad`, field.get(0), () => onBeforeUpLoad.call(contextOf(field[0]), options), undefined);
    }
    const state: Partial<UploadState> = field.data(type) ?? {};
    const { row } = state;
    const text = field.val();
    let isStored = false;
    let ended = (_isStored: boolean): void => undefined;
    const arrival = new Promise<boolean>((done) => {
      ended = done;
    });
    const isWanted = noteWaiting(field[0], arrival, () => state.row === row && field.val() === text);
    send({
      url: address(),
      uploadFile: file,
      localFilePath: `${hidden.find('input').val()}`,
      fileOpts: options,
      onSubmit: (record) => !!Object.assign(record, wire.fields(options)),
      success(answer) {
        isStored = finish(field, answer, isWanted());
      },
      completion() {
        setBusy(button, false);
        hidden.remove();
        ended(isStored);
      },
    });
  }

  return (field) => {
    const owner = $(field) as Named;
    owner.nextAll('form.upload-form').remove(); // one that the user left without picking a file
    const hidden = $('<form class="upload-form" method="post" enctype="multipart/form-data" hidden><input type="file" name="file"></form>');
    hidden.insertAfter(owner);
    const input = hidden.find<HTMLInputElement>('input');
    input.on('change', () => {
      const file = input.get(0)?.files?.[0];
      if (!file) return;
      if (handles('filter') && !accepts(file, optionsFor(owner).filter)) hidden.remove();
      else upload(owner, hidden, file);
    });
    input.on('cancel', () => hidden.remove());
    input.trigger('click');
  };
}

declare global {
  interface JQueryStatic {
    /** @internal Lets the user pick a file for an upload field and stores it on the server. */
    submitFile(field: JQuery): void;
  }
}
