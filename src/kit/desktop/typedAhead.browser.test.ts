// Keys that wait, in every engine: what a driver can't press in some of them is written into the field that takes it.
import $ from 'jquery';
import { beforeEach, expect, it, vi } from 'vitest';
import { call, start } from './control';
import './fields/textbox';
import { holdKeys } from './typedAhead';

const pressed = vi.fn();
beforeEach(() => {
  pressed.mockClear();
  $(document.body).html(
    '<input id="first"><input id="second"><label><input id="box" type="checkbox"></label><textarea id="note"></textarea><button id="last"></button>',
  );
  for (const id of ['first', 'second']) start('numberbox', $(`#${id}`), { onChange: (value: string) => pressed(`${id} ${value}`) });
  $('#last').on('click', () => pressed('last'));
});

/** Names of keys with the texts between them; "+Tab" is one with the shift key, and "_" a blank. */
function type(keys: string): void {
  for (const key of keys.split(' ')) {
    const field = document.activeElement as HTMLInputElement;
    const given = { key: key.replace('+', ''), shiftKey: key.startsWith('+'), bubbles: true, cancelable: true };
    if (/^\+?[A-Z]/.test(key)) field.dispatchEvent(new KeyboardEvent('keydown', given));
    else field.value += key.replace('_', ' ');
  }
}

const values = (): unknown[] => [
  ...['#first', '#second'].map((id) => call('numberbox', $(id), 'getValue')),
  $('#box').prop('checked'),
  $('#note').val(),
];

it.each<[what: string, keys: string, stored: unknown[], told: string[]]>([
  ['goes on from field to field', '12 Tab 34 Tab Tab some_words', ['12', '34', false, 'some words'], ['first 12', 'second 34']],
  [
    'goes back, and corrects',
    '12 Tab 34 +Tab 5 Backspace 68 ArrowLeft 7',
    ['678', '34', false, ''],
    ['first 12', 'second 34', 'first 678'],
  ],
  ['empties a field', '1 Backspace Tab', ['', '2', false, ''], ['first ']],
  ['adds to what is there', 'End 4 Tab Home 5 Tab', ['14', '52', false, ''], ['first 14', 'second 52']],
  ['presses what it comes to', 'Tab Tab _ Tab Tab Enter', ['1', '2', true, ''], ['last']],
])('what is typed ahead %s', (_, keys, stored, told) => {
  for (const [i, id] of ['#first', '#second'].entries()) call('numberbox', $(id), 'setValue', i + 1);
  const [first] = call('numberbox', $('#first'), 'textbox').get() as HTMLInputElement[];
  first.focus();
  first.select();
  const release = holdKeys(document.body);
  type(keys);
  expect(values()).toEqual(['1', '2', false, '']);
  release(() => undefined);
  expect([values(), pressed.mock.calls.flat()]).toEqual([stored, told]);
  expect($('.typed-ahead').length).toBe(0);
});
