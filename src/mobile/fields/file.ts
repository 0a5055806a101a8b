// A file field: what is picked goes to the server at once, and the field then holds the name under which it is stored.
import $ from 'jquery';
import { noteWaiting } from '../../kit/waiting';
import { encodePath } from '../../platform/address';
import { baseAddress } from '../../platform/settings';
import { kit } from '../control/kit';
import { call, createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import type { FormFieldOptions } from '../form/fields';
import { page } from '../pages/helpers';
import { showFailure, tell } from '../texts/messages';
import type { UploadSettings } from './upload';

export interface FileOptions extends Pick<FormFieldOptions, 'readOnly'> {
  /** The extensions that are taken: "jpg|png|pdf". */
  filter?: string;
  /** The folder for the files on the server. */
  directory?: string;
  /** How large a file may be, in kilobytes. */
  fileSizeLimited?: number | string;
  /** @internal */
  size?: number;
}

interface FileAnswer {
  result?: string;
  message?: string;
  size?: number;
}

const defaults = { uploadingMessage: 'Uploading file', ExtensionNotMatchMessage: 'File does not have extension in' };

const inputs = (set: JQuery): HTMLInputElement[] => set.get() as HTMLElement[] as HTMLInputElement[];
const optionsFor = (input: HTMLElement): FileOptions => optionsOf<FileOptions>($(input));

/** The stored names. A new one also tells an upload under way that its field has gone on. */
const stored = new WeakMap<Element, { name: string }>();
const nameIn = (input: Element | undefined): string => (input && stored.get(input)?.name) || '';

function isTaken(file: string, filter: string): boolean {
  const extension = file.split('.').pop()?.toLowerCase();
  return ['|', ';'].some((sign) => filter.split(sign).some((one) => one.toLowerCase() === extension));
}

function upload(input: HTMLInputElement): void {
  const { directory, fileSizeLimited } = optionsFor(input);
  const before = stored.get(input);
  const end = kit().showLoading({ text: defaults.uploadingMessage });
  let isWanted = (): boolean => true;
  const taken = new Promise<boolean>((done) => {
    const settle = (isStored: boolean): void => {
      end();
      input.value = ''; // the next pick counts, also of the same file
      done(isStored);
    };
    const settings: UploadSettings = {
      url: page.getUploadUrl(),
      secureuri: false,
      fileElementId: input.id,
      dataType: 'json',
      data: { filter: '', isAutoNum: false, UpLoadFolder: directory ?? '', fileSizeLimited: fileSizeLimited ?? '' },
      success(answer) {
        const { result, message = '', size } = (answer ?? {}) as FileAnswer;
        const isStored = result === 'success';
        if (isStored && isWanted()) {
          call('file', input, 'setValue', message);
          optionsFor(input).size = size;
        }
        settle(isStored);
        if (result === 'error') tell(message);
      },
      error(failure) {
        settle(false);
        showFailure({ responseText: failure instanceof Error ? failure.message : '' }, tell);
      },
    };
    ($ as unknown as { ajaxFileUpload(settings: UploadSettings): void }).ajaxFileUpload(settings);
  });
  isWanted = noteWaiting(input, taken, () => stored.get(input) === before);
}

function picked(input: HTMLInputElement): void {
  const { filter } = optionsFor(input);
  if (!input.value) return;
  if (!filter || isTaken(input.value, filter)) upload(input);
  else {
    const form = input.closest<HTMLElement>('.tarn-form');
    if (form) call('form', form, 'warning', `${defaults.ExtensionNotMatchMessage} (${filter.split(';').join(',')})`);
  }
}

/** Also those whose file can still be opened. */
const locked = new WeakSet<Element>();

function mayChange(input: HTMLInputElement): boolean {
  const form = input.closest<HTMLElement>('.tarn-form');
  const status = form && call('form', form, 'status');
  return (status === 'insert' || status === 'edit') && !optionsFor(input).readOnly && !locked.has(input);
}

/** Shows whether a press empties the field or opens its file. */
const sign = (input: HTMLInputElement): void =>
  void $(input.parentElement ?? [])
    .children('.file-container')
    .toggleClass('ui-icon-delete', mayChange(input));

/** The link to the file stands in the place of the field. While the row is edited, a press on it empties the field. */
function showFile(input: HTMLInputElement, name: string): void {
  const { directory } = optionsFor(input);
  const parent = $(input.parentElement ?? []);
  parent.children('.file-container').remove();
  $(input).toggle(!name);
  if (!name) return;
  const href = `${baseAddress()}/${directory ? `${encodePath(directory)}/` : ''}${encodePath(name)}`;
  const link = $('<a target="_blank" rel="external"></a>').attr({ href }).text(name);
  const box = $('<div class="file-container"></div>').append(link).prependTo(parent);
  sign(input);
  box.on('click', (event) => {
    if (!mayChange(input)) return;
    event.preventDefault();
    call('file', input, 'setValue', '');
    input.focus();
  });
}

const control = createControl('file', {
  marker: 'tarn-file',
  defaults,
  methods: {
    initialize(set, options) {
      keepOptions<FileOptions>(set, readMarkup(set[0]), options);
      kit().enhance(set[0]);
      call('file', set, 'load');
    },
    load(set) {
      for (const input of inputs(set))
        $(input)
          .off()
          .on('change', () => picked(input));
    },
    options: (set) => optionsOf(set),
    getValue: (set) => nameIn(set[0]),
    setValue(set, value?: unknown) {
      for (const input of inputs(set)) {
        const name = `${value ?? ''}`;
        stored.set(input, { name });
        if (!name) input.value = '';
        showFile(input, name);
      }
    },
    enable(set) {
      for (const input of inputs(set)) {
        locked.delete(input);
        kit().enable(input);
        sign(input);
      }
    },
    disable(set) {
      for (const input of inputs(set)) {
        locked.add(input);
        if (!nameIn(input)) kit().disable(input);
        sign(input);
      }
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    file: typeof control;
  }
}
