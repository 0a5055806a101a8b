import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import './model';
import './dialogs';
import './formats';
import './rules';

const place = (markup: unknown): HTMLElement => $('<div>').html(`${markup}`).appendTo(document.body).get(0) as HTMLElement;

beforeEach(() => Object.assign(window, { locale: { validateLength: 'Please enter a value between {0} and {1}.', approved: 'approved' } }));
afterEach(() => {
  vi.restoreAllMocks();
  sessionStorage.clear();
  document.body.textContent = '';
});

it('formats dates and texts by their own operation', () => {
  expect(new Date(2018, 1, 27, 14, 5).Format('yyyy-mm-dd hh:ii', true)).toBe('2018-02-27 14:05');
  expect('Wait {0}'.Format('Ann')).toBe('Wait Ann');
});

it('shows a value without a word as it is', () => {
  expect([$.getFormatValue(0), $.getFormatValue('<b>', {}, ''), $.getFormatValue(null)]).toEqual([0, '<b>', null]);
});

it('keeps a formatted check box as it is when it is clicked', () => {
  const box = place($.getFormatValue('y', {}, 'checkbox')).querySelector('input') as HTMLInputElement;
  box.click();
  expect(box.checked).toBe(true);
});

it('opens the preview of a picture, on app pages from the file folder', async () => {
  const preview = vi.spyOn($, 'showPreviewDialog').mockImplementation(() => undefined);
  place($.getFormatValue('a b.png', {}, 'image,folder:up'))
    .querySelector('img')
    ?.click();
  expect(preview).toHaveBeenLastCalledWith('a b.png', '&f=up');
  await import('./adapter/formats');
  const picture = place($.getFormatValue('x/a b.png', {}, 'image,folder:up')).querySelector('img');
  picture?.click();
  expect(preview.mock.lastCall?.[0]).toBe(`${window.location.origin}/Files/up/x/a%20b.png`);
  expect(picture?.src).toBe(preview.mock.lastCall?.[0]);
  expect([$.getFormatValue('Z:1', {}, 'flowflag'), $.getFormatValue('20180227', {}, 'yyyy/MM/dd')]).toEqual(['', '2018/02/27']);
  const clickSMS = vi.fn();
  Object.assign(window, { clickSMS });
  const button = place($.getFormatValue('0912', {}, 'sms')).querySelector('button');
  button?.click();
  expect(clickSMS).toHaveBeenCalledWith(button);
  expect(button?.getAttribute('phoneNumber')).toBe('0912');
});

it('takes default values from the session, page functions and the context', () => {
  sessionStorage.setItem('clientInfo', '{"UserID":"demo"}');
  Object.assign(window, { double: (value: number) => value * 2 });
  $.fn.defaultValue.defaults.row = { CITY: 'Graz' };
  expect(
    [`varaible['UserID']`, `varaible['Nothing']`, `function['double',4]`, `function['none']`, `row['CITY']`].map($.getDefaultValue),
  ).toEqual(['demo', undefined, 8, undefined, 'Graz']);
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  expect($.getDefaultValue('constant[document.title]')).toBeUndefined();
  expect(error).toHaveBeenCalled();
});

it('validates by rules that a later script adds or replaces', () => {
  expect($.validate('length[2,10]', 'a')).toBe('Please enter a value between 2 and 10.');
  expect($.validate(`function['checkCode','Code not valid']`, '')).toBe('Code not valid');
  $.fn.validatebox.defaults.rules.even = { validator: (value) => Number(value) % 2 === 0, message: 'odd' };
  expect([$.validate('even', 3), $.validate('even', 4)]).toEqual(['odd', '']);
});
