// A file of the user's, to be posted with the form in which the field stands.
import $ from 'jquery';
import { text } from '../../../data/texts';
import { call, defineControl, optionsOf } from '../control';
import { dressFrame, frameMethods, frameOf, makeFrame, pressByKeys, setValue, type TextOptions, tellValue, type Wording } from './frame';

export interface FileOptions extends TextOptions {
  /** Which files the user is shown, as browsers name them: ".pdf,image/*". */
  accept?: string;
  /** The class of the sign at its end; "icon-folder" without it. */
  buttonIcon?: string;
}

/** The file's name is the value; it can't be typed. */
const names: Wording = { read: () => undefined, write: (value) => value };

const choosers = new WeakMap<Element, HTMLInputElement>();

function dress(source: HTMLElement): void {
  const own = frameOf(source);
  const options = optionsOf<FileOptions>(source, 'filebox') ?? {};
  const handler = (): void => choosers.get(source)?.click();
  if (own)
    dressFrame(own, {
      ...options,
      editable: false,
      icons: [{ iconCls: options.buttonIcon ?? 'icon-folder', text: text('select'), handler }],
    });
}

const shared = frameMethods('filebox', names, dress);
/** A name that a program sets stands for no file of the user's. */
const forget = (set: JQuery): void => set.get().forEach((source) => void Object.assign(choosers.get(source) ?? {}, { value: '' }));

const methods = {
  ...shared,
  setValue(set: JQuery, value: unknown): void {
    forget(set);
    shared.setValue(set, value);
  },
  clear(set: JQuery): void {
    forget(set);
    shared.clear(set);
  },
  /** The files that the user has chosen. */
  files: (set: JQuery): File[] => set.get().flatMap((source) => [...(choosers.get(source)?.files ?? [])]),
};

defineControl<FileOptions>('filebox', {
  show(source, options, standing) {
    const own = frameOf(source) ?? makeFrame(source, 'filebox', options);
    dress(source);
    if (standing) return;
    const name = own.value.name;
    own.value.removeAttribute('name'); // the file goes under it
    const chooser = $<HTMLInputElement>('<input type="file" hidden tabindex="-1">' as never).attr({ name, accept: options.accept ?? null });
    chooser.appendTo(own.frame).on('change', () => {
      const former = own.value.value;
      setValue(own, call('filebox', source, 'files')[0]?.name);
      tellValue(own, 'filebox', former);
    });
    choosers.set(source, chooser[0]);
    pressByKeys(own);
    own.input.addEventListener('click', () => $(own.frame).children('.field-button').get(0)?.click());
  },
  methods,
  isField: true,
});

declare module '../control' {
  interface Controls {
    filebox: typeof methods;
  }
}
