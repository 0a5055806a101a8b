// A script, or markup, that is typed. The text is there before the library that colours it has come, and stays when that can't be had.
import $ from 'jquery';
import { linesAsGiven, plainLines } from '../../data/lines';
import type { CodeLanguage, CodeView, Fault } from '../../lazy/codeEditor';

export type { Fault };

/** The data `editor` of the text area that it stands in. */
export interface CodeText {
  getValue(): string;
  /** Puts another text in the place of the whole; the user can take that back. */
  setValue(text: string): void;
  /** The cursor goes there, and comes into sight. */
  goTo(position: number): void;
  /** What it stands in has been shown or got another size. The first time the library is fetched. */
  refresh(): void;
  /** The lines in which the language's parser can't read on; fails when the library can't be had. */
  faults(): Promise<Fault[]>;
}

export interface CodeOptions {
  language: CodeLanguage;
  /** Runs when the text has changed, but not when `fill` has shown another one. */
  onChange?(): void;
}

export interface OwnedCodeText extends CodeText {
  /** Shows a text that nobody has typed: there is nothing to take back. */
  fill(text: string): void;
}

const load = (): Promise<typeof import('../../lazy/codeEditor')> => import('../../lazy/codeEditor');

/** The text area by itself. */
const plainView = (field: HTMLTextAreaElement, changed: () => void): CodeView => ({
  read: () => field.value,
  write(text) {
    field.value = text;
    changed();
  },
  fill(text) {
    field.value = text;
    field.setSelectionRange(0, 0);
  },
  goTo(position) {
    field.focus();
    field.setSelectionRange(position, position);
  },
  refit: () => undefined,
});

/** Makes a text area one for code. */
export function codeText(area: JQuery, { language, onChange }: CodeOptions): OwnedCodeText {
  const field = area.get(0) as HTMLTextAreaElement;
  const changed = (): void => onChange?.();
  let view = plainView(field, changed);
  let given = field.value;
  let isFetched = false;
  async function fetchView(): Promise<void> {
    isFetched = true;
    try {
      const { startCode } = await load();
      if (field.isConnected) view = startCode(field, language, changed);
    } catch (error) {
      isFetched = false;
      console.error('The code editor could not be loaded; the text can be edited all the same.', error);
    }
  }
  const getValue = (): string => linesAsGiven(given, view.read());
  const editor: OwnedCodeText = {
    getValue,
    setValue(text) {
      if (text === getValue()) return;
      given = text;
      view.write(plainLines(text));
    },
    fill(text) {
      given = text;
      view.fill(plainLines(text));
    },
    goTo: (position) => view.goTo(plainLines(getValue().slice(0, position)).length),
    refresh() {
      if (isFetched) view.refit();
      else void fetchView();
    },
    faults: async () => (await load()).faultsIn(view.read(), language),
  };
  $(field).addClass('code-text').attr('spellcheck', 'false').on('input', changed).data('editor', editor);
  return editor;
}
