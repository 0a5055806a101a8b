// Code in colours, with its brackets matched: the text area that it was typed in until now is hidden behind it.

import { indentWithTab } from '@codemirror/commands';
import { html, htmlLanguage } from '@codemirror/lang-html';
import { javascript, javascriptLanguage } from '@codemirror/lang-javascript';
import { indentUnit, syntaxHighlighting } from '@codemirror/language';
import { EditorState, type Extension } from '@codemirror/state';
import { EditorView, keymap } from '@codemirror/view';
import { classHighlighter } from '@lezer/highlight';
import { basicSetup } from 'codemirror';
import { codeWords } from './codeWords';

export type CodeLanguage = 'script' | 'markup';

export interface CodeView {
  /** With one kind of line end. */
  read(): string;
  /** As the user would: it can be taken back. */
  write(text: string): void;
  /** Shows a text that nobody has typed. */
  fill(text: string): void;
  goTo(position: number): void;
  refit(): void;
}

const languages = {
  script: { support: javascript, parser: javascriptLanguage.parser },
  // Whoever types the end of an element by hand would have it twice.
  markup: { support: () => html({ autoCloseTags: false }), parser: htmlLanguage.parser },
};

/** What differs between two texts, so that all else keeps its place, and the cursor with it. */
function difference(former: string, text: string): { from: number; to: number; insert: string } {
  let from = 0;
  while (from < former.length && former[from] === text[from]) from += 1;
  let end = 0;
  const most = Math.min(former.length, text.length) - from;
  while (end < most && former[former.length - 1 - end] === text[text.length - 1 - end]) end += 1;
  return { from, to: former.length - end, insert: text.slice(from, text.length - end) };
}

function extensions(area: HTMLTextAreaElement, language: CodeLanguage, onChange: () => void): Extension {
  return [
    basicSetup,
    keymap.of([indentWithTab]),
    indentUnit.of('\t'),
    EditorState.tabSize.of(2),
    EditorState.phrases.of(codeWords()),
    languages[language].support(),
    syntaxHighlighting(classHighlighter),
    EditorView.contentAttributes.of({ 'aria-label': area.getAttribute('aria-label') ?? '', tabindex: '0' }),
    EditorView.updateListener.of(({ docChanged }) => {
      if (docChanged) onChange();
    }),
  ];
}

/** Takes the place of the text area, with its text and its cursor. */
export function startCode(area: HTMLTextAreaElement, language: CodeLanguage, onChange: () => void): CodeView {
  const setup = extensions(area, language, onChange);
  const { value: doc, selectionStart: anchor, selectionEnd: head } = area;
  const hadFocus = document.activeElement === area;
  const view = new EditorView({ state: EditorState.create({ doc, selection: { anchor, head }, extensions: setup }) });
  // Escape lets the tab key leave the text; what lies around it must not close by it.
  view.dom.addEventListener('keydown', (event) => {
    if (event.key === 'Escape') event.preventDefault();
  });
  area.after(view.dom);
  area.hidden = true;
  if (hadFocus) view.focus();
  const read = (): string => view.state.doc.toString();
  return {
    read,
    write: (text) => view.dispatch({ changes: difference(read(), text) }),
    fill: (text) => view.setState(EditorState.create({ doc: text, extensions: setup })),
    goTo(position) {
      view.dispatch({ selection: { anchor: position }, effects: EditorView.scrollIntoView(position, { y: 'center' }) });
      view.focus();
    },
    refit: () => view.requestMeasure(),
  };
}

/** A place at which a text can't be read on. */
export interface Fault {
  /** From 1. */
  line: number;
  /** What stands there. */
  message: string;
}

/** The lines in which the language's parser can't read on. Nothing of the text is run. */
export function faultsIn(text: string, language: CodeLanguage): Fault[] {
  const lines = text.split('\n');
  const found = new Set<number>();
  languages[language].parser.parse(text).iterate({
    enter({ type, from }) {
      if (type.isError) found.add(text.slice(0, from).split('\n').length);
    },
  });
  return [...found].map((line) => ({ line, message: lines[line - 1].trim() }));
}
