// The console's editors in browser tests: each stands alone on the page, and what it tells its tab is noted.
import $ from 'jquery';
import { expect, vi } from 'vitest';
import '../../src/bundles/desktopkit';
import '../../src/bundles/desktoptree';
import '../../src/designer/support/helpers';
import '../../src/designer/support/kit';
import '../../app/styles/desktop.css';
import { type EditorName, startEditor } from '../../src/designer/support/control';
import { tell } from './tell';

export const until = (check: () => unknown): Promise<void> => vi.waitFor(async () => expect(await check()).toBeTruthy());
export const idle = (): Promise<void> => until(() => !$('.datagrid-mask, dialog.progress, .tree [role=status]').length);

// Dialogs fetch this script for their handlers, which the tests import themselves.
$('<script type="text/plain" src="/scripts/consoleadmin.js"></script>').appendTo(document.head);

/** The design endpoint is one step up from the console's pages. */
const place = $('<base href="/console/">');

/** Starts an editor. `told` gives what its tab has heard: "*" for a change, "." when all is saved. */
export async function openEditor(name: EditorName, options: object): Promise<{ element: JQuery; told: () => string }> {
  place.prependTo(document.head);
  $('dialog, .editor').remove();
  let told = '';
  const note = (sign: string) => (): void => {
    if (!told.endsWith(sign)) told += sign;
  };
  const element = $('<div class="editor" style="height: 500px"></div>').appendTo(document.body);
  startEditor(name, element, { ...options, onChange: note('*'), onSaveSuccess: note('.') });
  await idle();
  return { element, told: () => told };
}

export const resetServer = (): Promise<unknown> => tell('reset', { user: 'demo' });

/** Presses a button by its word. */
export function press(word: string, within: JQuery | string = 'body'): void {
  const buttons = $(within as string)
    .find('button')
    .get();
  const found = buttons.filter((button) => (button.textContent?.trim() || button.title) === word);
  expect(found.length, `buttons "${word}"`).toBe(1);
  found[0].click();
}

/** The rows of the grid as text: cells joined by ":", rows by blanks; the row numbers are left out. */
export const rows = (within: JQuery): string[] =>
  within
    .find('tbody > tr')
    .get()
    .map((row) => [...row.querySelectorAll('td:not(.datagrid-number)')].map((cell) => cell.textContent).join(':'));

/** Opens a cell by a press and types into it; the edit goes on. */
export function typeInto(within: JQuery, row: number, column: number, value: string): void {
  const cell = (): JQuery => within.find('tbody > tr').eq(row).children('td:not(.datagrid-number)').eq(column);
  if (!cell().hasClass('is-edited')) cell().trigger('click');
  const input = cell().find<HTMLInputElement>('input:visible, textarea')[0];
  input.focus();
  input.value = value;
  input.dispatchEvent(new Event('input', { bubbles: true }));
}

interface Sent {
  fields: [string, string][];
}
/** The console's requests of a mode, each as the record of its fields. */
export const sent = async (mode: string): Promise<Record<string, string>[]> =>
  (await tell<Sent[]>('log')).map(({ fields }) => Object.fromEntries(fields)).filter((fields) => fields.mode === mode);

export const messages = (): string =>
  $('dialog[open] .message-text')
    .get()
    .map((message) => message.textContent)
    .join('|');

/** Waits for a message that has this in it, and answers it. */
export async function answer(message: string, word = 'OK'): Promise<void> {
  await until(() => messages().includes(message));
  press(word, $('dialog[open]').last());
  await until(() => !messages().includes(message));
}
