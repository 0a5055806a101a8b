// A field that stores a file on the server and keeps its name.
import $ from 'jquery';
import { text } from '../../data/texts';
import { optionsOf } from '../../kit/control/registry';
import { call, start } from '../../kit/desktop/control';
import { openDialog } from '../../kit/desktop/dialog';
import { refuseEntry, type TextOptions } from '../../kit/desktop/fields/frame';
import { inRowOf } from '../../kit/desktop/grid/current';
import { postFiles } from '../uploads';
import { common, handedOn, installField } from './group';

export interface UploadOptions extends TextOptions {
  /** Asks for the file in a dialog, in which the user can also take the present one away. */
  showDialog?: boolean;
  /** The server's folder for the files. */
  folder?: string;
}

const optionsFor = (source: Element): UploadOptions => optionsOf<UploadOptions>($(source as HTMLElement), 'fileupload');

/** Of the files on their way to a field, the newest one counts; whoever saves waits for it. */
const waiting = new WeakMap<Element, Promise<void>>();

function upload(source: HTMLElement, form: JQuery, done: (isStored: boolean) => void): void {
  const [chosen] = form.find<HTMLInputElement>('[type=file]' as never).get() as HTMLInputElement[];
  const name = chosen?.files?.[0]?.name ?? '';
  const answer = new Promise<void>((ended) => {
    postFiles(form, optionsFor(source), ([file]) => {
      if (waiting.get(source) === answer)
        inRowOf(source, () => (file ? call('textbox', source, 'setValue', file.name) : refuseEntry(source, name)));
      ended();
      done(!!file);
    });
  });
  waiting.set(source, answer);
  void answer.then(() => waiting.get(source) === answer && waiting.delete(source));
}

function chooseFile(source: HTMLElement): void {
  $(source).siblings('form.upload').remove();
  const form = $('<form class="upload" hidden><input type="file" name="file"></form>').insertAfter(source);
  form.children().on('change', () => upload(source, form, () => void form.remove()));
  form.children().trigger('click');
}

function showUploadDialog(source: HTMLElement): void {
  const form = $('<form id="ff"><input name="file" class="upload"></form>').on('submit', (event) => event.preventDefault());
  const field = form.children();
  const close = (): void => call('dialog', dialog, 'close');
  const onclick = (): void => {
    if (call('filebox', field, 'files').length) upload(source, form, (isStored) => void (isStored && close()));
    else {
      call('textbox', source, 'setValue', '');
      close();
    }
  };
  const buttons = [{ text: text('ok').trim(), iconCls: 'icon-ok', main: true, width: 80, onclick }];
  const dialog = openDialog({ title: text('upload').trim(), width: 280, content: form, buttons });
  start('filebox', field, { width: 250, prompt: text('select').trim() });
}

const methods = {
  ...common<UploadOptions>('fileupload', (source, options) => {
    const handler = (): void => {
      if (optionsFor(source).readonly) return; // a locked field takes no file
      if (options.showDialog) methods.showUploadDialog($(source));
      else chooseFile(source);
    };
    start('textbox', source, { ...options, icons: [{ iconCls: 'icon-folder', text: text('upload'), handler }] });
  }),
  ...handedOn('fileupload', 'textbox', (set) => set),
  /** Opens the dialog that asks for a file. */
  showUploadDialog: (set: JQuery): void => set.get().forEach(showUploadDialog),
  setValue(set: JQuery, value?: unknown): void {
    for (const source of set.get()) waiting.delete(source); // a late file belongs to the row that was there
    call('textbox', set, 'setValue', value);
  },
  getValue: (set: JQuery): string => call('textbox', set, 'getValue'),
  /** @internal */
  pending: (set: JQuery): Promise<void> | undefined => waiting.get(set[0]),
};

installField('fileupload', methods);

declare module '../../kit/desktop/control' {
  interface Controls {
    fileupload: typeof methods;
  }
}
