// Code that is typed: with the library and before it has come.
import $ from 'jquery';
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { withKeys } from '../../../test/support/keys';
import { codeText } from './codeText';

// Takes away the editor of the test before, since `stands` waits for exactly one on the page.
afterEach(() => {
  document.body.textContent = '';
});

const area = (text: string): JQuery => $('<textarea></textarea>').val(text).appendTo(document.body);
const stands = (): Promise<void> => vi.waitFor(() => expect($('.cm-editor').length).toBe(1));

// The mixed line ends show that none is rewritten. The counts show that `setValue` tells a change
// and `fill` does not.
it('a text is read, replaced and kept to the letter before the library has come and after it', async () => {
  const onChange = vi.fn();
  const code = codeText(area(''), { language: 'script', onChange });
  code.fill('a\r\nb\nc');
  expect([code.getValue(), onChange.mock.calls.length]).toEqual(['a\r\nb\nc', 0]);
  code.refresh();
  // Set before the wait for the library's editor, so this text has to be carried over into it,
  // without a second change being told.
  code.setValue('one\r\ntwo');
  await stands();
  expect([code.getValue(), onChange.mock.calls.length]).toEqual(['one\r\ntwo', 1]);
  code.setValue('one\r\ntwo\r\nthree');
  // A `\r\n` is one line break on the screen, hence three lines, though both characters stay in
  // the value.
  expect([code.getValue(), $('.cm-line').length, onChange.mock.calls.length]).toEqual(['one\r\ntwo\r\nthree', 3, 2]);
  code.fill('function a( {\n}\nvar b = 1;\nb ) 2');
  expect(await code.faults()).toEqual([
    { line: 3, message: 'var b = 1;' },
    { line: 4, message: 'b ) 2' },
  ]);
  expect(onChange).toHaveBeenCalledTimes(2);
});

withKeys('typing can be taken back as far as the text that was loaded; Escape does not leave the text, but lets Tab do so', async () => {
  const code = codeText(area(''), { language: 'markup' });
  code.fill('<p>\r\n</p>');
  code.refresh();
  await stands();
  $('<button>next</button>').appendTo(document.body);
  const escapes = vi.fn((event: KeyboardEvent) => event.key === 'Escape' && event.defaultPrevented);
  document.addEventListener('keydown', escapes, { once: true });
  code.goTo(5);
  await userEvent.keyboard('<b></b>');
  expect(code.getValue()).toBe('<p>\r\n<b></b></p>');
  // Nine presses for seven typed characters: the spare ones must not take back the loaded text.
  await userEvent.keyboard('{Control>}zzzzzzzzz{/Control}'); // what is typed slowly is taken back letter by letter
  expect(code.getValue()).toBe('<p>\r\n</p>');
  await userEvent.keyboard('{Escape}{Tab}');
  expect(document.activeElement?.textContent).toBe('next');
});
