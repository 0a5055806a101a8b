import { afterEach, expect, test, vi } from 'vitest';
import { isText, readKeys } from '../../data/conditions';
import { builders } from '../control/markup';
import { parseOption, quotedOption } from '../control/options';
import { endpointOf } from '../server/address';
import { convertRemark, markSpaces, utf16to8 } from '../server/encoding';
import { toJSONString } from '../server/json';

afterEach(() => vi.restoreAllMocks());

test.each([
  ["a:1,b:{k:'x,y',m:[1,2]},e:{}", { a: 1, b: { k: 'x,y', m: [1, 2] }, e: {} }],
  ['', {}],
  ['a:, b', { a: undefined }],
  [`a:"x,}'y",b:'{',c:'O\\'Brien'`, { a: "x,}'y", b: '{', c: "O'Brien" }],
  ['a:1,a:2,f:page.load', { a: 2, f: 'loaded' }],
  [`v:${quotedOption(`O'Brien, "{[" \\n`)}`, { v: `O'Brien, "{[" \\n` }],
])('options %s', (text, record) => {
  expect(parseOption(text, { page: { load: 'loaded' } })).toEqual(record);
});

test('an option that never ends is left out with all behind it; one that cannot be read throws', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  expect(parseOption('a:1,b:{c:2,d:3')).toEqual({ a: 1 });
  expect(warn).toHaveBeenCalledOnce();
  expect(() => parseOption('a:alert(1)', {})).toThrow();
});

test.each([
  [{ a: 1, b: null, e: undefined, d: 'say "hi"\u0001\n' }, '{"a":1,"d":"say \\"hi\\"\\u0001\\n"}'],
  [[1, undefined, 3], '[1,3]'],
  [[null, Number.NaN, true], '[null,null,true]'],
])('JSON text %#', (value, text) => {
  expect(toJSONString(value)).toBe(text);
});

test.each([
  ["ORDER_NO=5;NAME='O''Brien; and co'", "ORDER_NO = 5 and NAME = 'O''Brien; and co'"],
  ["o.NAME = N'%30%' and A=-1.5", "o.NAME = N'%2530%' and A = -1.5"],
  ['A=1 or 1=1', undefined],
  ["A='x') or ('1'='1'", undefined],
  ['A=1 and', undefined],
  ['', undefined],
])('keys in an address: %s', (text, condition) => {
  expect(readKeys(text)).toBe(condition);
});

test('texts on their way to the server', () => {
  expect(markSpaces(isText('NAME', "O'Brien\t%41"))).toBe("NAMEmarkspace=markspace'O''Brienmarkspace%2541'");
  expect([convertRemark('a?b', true), convertRemark('agimonnhub'), convertRemark(undefined)]).toEqual(['agimonnhub', 'a%3Fb', undefined]);
  expect(Array.from(utf16to8('中é\0'), (sign) => sign.charCodeAt(0))).toEqual([228, 184, 173, 195, 169, 192, 128]);
  expect(endpointOf('http://h/mobile/orders.list.html?a=/b', 'http://s')).toBe('http://s/mobile/orders.aspx');
  expect(endpointOf('http://h/www/mobile/orders.html?a=1', 'http://s', '7')).toBe('http://s/previewmobile/SD_7_orders.aspx?a=1');
});

test.each([
  [builders.createOption("O'Brien <b>", "O'Brien"), "<option value='O&#39;Brien'>O&#39;Brien &lt;b&gt;</option>"],
  [builders.createCheckbox('&', 1, 'c1', 'c'), "<input id='c1' name='c' type='checkbox' value='1'><label for='c1'>&amp;</label>"],
  [builders.createTextButton('OK', 'b', 'form-ok'), "<a class='form-ok' data-mini='true' data-role='button' data-theme='b'>OK</a>"],
  [builders.createListDivide('Sales\n<i>'), "<li data-role='list-divider'>Sales<br>&lt;i&gt;</li>"],
])('markup %#', (markup, expected) => {
  expect(markup).toBe(expected);
});

test('a menu entry loads its page in full, with a picture when it has one', () => {
  const entry = builders.createListItem('Orders', "../a/b.html?x='1'", 'box 1.png');
  expect(entry).toContain("href='../a/b.html?x=&#39;1&#39;'");
  expect(entry).toContain("rel='external'");
  expect(entry).toContain("/Image/MenuTree/box%201.png' alt='Orders' class='ui-li-icon'>Orders</a></li>");
  expect(builders.createListItem('Orders', 'b.html')).not.toContain('<img');
});
