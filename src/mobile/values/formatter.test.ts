import { describe, expect, test } from 'vitest';
import { parseOption } from '../control/options';
import { getFormatedValue, givesMarkup, shownFor, soughtBy } from './formatter';
import { CheckEmailFormat, CheckURLFormat, IDCheck } from './patterns';

const items = [{ value: 1, text: 'One' }];

test.each([
  [1234567, 'N-N2', '1,234,567.00'],
  [-123456, 'N-N2', '-123,456.00'],
  [1.239, 'N2', '1.23'],
  ['1.5', 'N2', '1.5'],
  ['', 'C2', ''],
  [1234.9, 'N-N0', '1,234'],
  [1234.5, 'N-C', '$1,234.5'],
  [1000, 'C2', '$1,000.00'],
  [1000, 'c2', '1,000.00'],
  ['2015-08-28', 'D-YYY/mm/dd', '104/08/28'],
  ['2015-08-28T10:20:30', 'yy-mm-dd', '15-08-28'],
  ['2015/08/28', 'D-YY.mm.dd mm', '04.08.28 08'],
  ['2011-01-01', 'D-YY', '00'],
  ['1915-03-01', 'D-YYY/mm/dd', '004/03/01'],
  ['20150828', 'yyyy/mm/dd', '2015/08/28'],
  [new Date(2015, 7, 28).getTime(), 'yyyy/mm/dd', '2015/08/28'],
  ['2015-02-30', 'yyyy/mm/dd', '2015-02-30'],
  ['abc', 'yyyy/mm/dd', 'abc'],
  ['2015-08-28', 'S-????/??/??', '2015/08/28'],
  ['ABCDEFGHIJ', '????-???-???', 'ABCD-FGH-J'],
  [123, 'S-???', ''],
  ['TRUE', 'L-Y-N', 'Y'],
  [1, 'l-Y-N', 'Y'],
  ['', 'L-Y-N', 'N'],
  [false, 'L-Y', ''],
  ['1', 'R-list', 'One'],
  ['2', 'R-list', '2'],
  ['x', 'R-sA.B-C-ID-ID', 'x'],
  ['<b>', 'X-1', '<b>'],
  [null, undefined, ''],
])('%j under %s: %s', (value, format, text) => {
  expect(getFormatedValue(value, format, items)).toBe(text);
  expect(givesMarkup(format)).toBe(false);
});

const own = (markup: string): string => markup.replace(/_\d+"/g, '_"');

test.each([
  ['y', 'L-checkbox', '<input type="checkbox" data-role="none" disabled="true" checked="true">'],
  ['n', 'L,checkbox', '<input type="checkbox" data-role="none" disabled="true">'],
  ['a&b 1.pdf', 'A-Papers', '<a href="/Papers/a%26b%201.pdf" target="_blank" rel="external">a&amp;b 1.pdf</a>'],
  ['../x', 'download,folder:In', '<a href="/in/x" target="_blank" rel="external">../x</a>'],
  ['"', 'Q-90', '<div id="qrcode_" class="grid-qrcode" style="display:inline" value="&quot;" size="90"></div>'],
  ['Oslo', 'map,geo:true', 'tarnic-options="height:80,geolocation:false,address:false"'],
  ['Oslo', 'M-60', 'tarnic-options="height:60,geolocation:false,address:true"'],
  ['s', 'signature,height:50,format:base30', 'tarnic-options="height:50,format:&#39;base30&#39;"'],
  ['555', 'Call', '555<a class="ui-input-clear ui-btn ui-icon-phone'],
  ['555', 'SMS', 'phoneNumber="555"'],
  ['a.mp4', 'media,folder:Films,volume:1', 'mediaFileName="a.mp4" data-folder="films" data-volume="1"'],
])('%j under %s is markup', (value, format, markup) => {
  expect(own(getFormatedValue(value, format))).toContain(markup);
  expect(givesMarkup(format)).toBe(true);
  if (!format.startsWith('L')) expect(getFormatedValue('', format)).toBe('');
});

test('pictures whose names begin alike open their own pop-ups', () => {
  const [first, second] = ['2015.08.jpg', '2015.09.jpg'].map((name) => getFormatedValue(name, 'image,folder:Photos,height:60'));
  expect(first).toContain('<img height="60" src="/photos/2015.08.jpg"');
  const [id] = /(?<=popID="#)[^"]+/.exec(first) ?? [];
  expect(first).toContain(`id="${id}"`);
  expect(second).not.toContain(`"${id}"`);
});

test('a drill-down link carries the values of its row as they are', () => {
  const row = { NAME: `O'Brien, "{x" \\`, NO: 5 };
  for (const format of ['W-target-NAME;NO;NONE', 'drilldown,drillObjectID:target,drillFields:NAME;NO;NONE']) {
    const link = shownFor('5', format, row) as { attributes: Record<string, string> };
    expect(parseOption(link.attributes['tarnic-options'])).toEqual({
      drillobjectid: 'target',
      drillfields: [
        { field: 'NAME', value: row.NAME },
        { field: 'NO', value: '5' },
        { field: 'NONE', value: '' },
      ],
    });
  }
});

test('what a cell looks up', () => {
  const lookup = { remoteName: 'sBasic.Customers', tableName: 'Customers', displayMember: 'CompanyName', valueMember: 'CustomerID' };
  expect(soughtBy('A', 'R-sBasic.Customers-Customers-CompanyName-CustomerID-field', 'X = 1')).toEqual({
    lookup,
    value: 'A',
    condition: 'X = 1',
  });
  for (const format of ['R-list', 'N2', undefined, 'R-a.b-c-ID-ID']) expect(soughtBy('A', format)).toBeUndefined();
});

describe('checks', () => {
  test.each([
    ['A123456789', true],
    ['A123456788', false],
    ['a123456789', false],
    ['1123456789', false],
    ['A12345678x', false],
    ['A1234567890', false],
  ])('identity number %s: %s', (text, valid) => expect(IDCheck(text)).toBe(valid));

  test.each([
    ['10.0.0.1/a/b?x=1', true],
    ['https://user:pass@www.example.com:8080/', true],
    ['://example.com', true],
    ['example.com', true],
    ['Example.com', false],
    ['http://localhost/', false],
    ['example.com:12345', false],
    ['example.com//a', false],
    ['a b.com', false],
    ['-a.com', false],
  ])('web address %s: %s', (text, valid) => expect(CheckURLFormat(text)).toBe(valid));

  test.each([
    ['a.b-c_d@mail.example.com', true],
    ['A1@b.tw', true],
    ['a@b.info', false],
    ['a+b@c.com', false],
    ['a..b@c.com', false],
    ['a@b@c.com', false],
    ['a@com', false],
    ['.a@c.com', false],
  ])('e-mail address %s: %s', (text, valid) => expect(CheckEmailFormat(text)).toBe(valid));

  test('long texts are read once', () => {
    const long = 'a.'.repeat(200_000);
    for (const check of [CheckURLFormat, CheckEmailFormat])
      for (const text of [long, `x.com/${long} `, `${long}@`]) expect(check(text)).toBe(false);
  });
});
