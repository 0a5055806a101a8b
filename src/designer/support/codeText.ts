// A script, or markup, that is typed. The text is there before the library that colours it has come, and stays when that can't be had.
import $ from 'jquery';

/** The data `editor` of the text area that it stands in. */
export interface CodeText {
  getValue(): string;
  /** Puts another text in the place of the whole; the user can take that back. */
  setValue(text: string): void;
  /** The cursor goes there, and comes into sight. */
  goTo(position: number): void;
  /** What it stands in has been shown or got another size. */
  refresh(): void;
}

export interface CodeOptions {
  language: 'script' | 'markup';
  /** Runs when the text has changed, but not when `fill` has shown another one. */
  onChange?(): void;
}

export interface OwnedCodeText extends CodeText {
  /** Shows a text that nobody has typed: there is nothing to take back. */
  fill(text: string): void;
}

/** Makes a text area one for code. */
export function codeText(area: JQuery, { onChange }: CodeOptions): OwnedCodeText {
  const field = area.get(0) as HTMLTextAreaElement;
  const editor: OwnedCodeText = {
    getValue: () => field.value,
    setValue(text) {
      if (text === field.value) return;
      field.value = text;
      onChange?.();
    },
    fill(text) {
      field.value = text;
    },
    goTo(position) {
      field.focus();
      field.setSelectionRange(position, position);
    },
    refresh: () => undefined,
  };
  $(field)
    .addClass('code-text')
    .attr('spellcheck', 'false')
    .on('input', () => onChange?.())
    .data('editor', editor);
  return editor;
}
