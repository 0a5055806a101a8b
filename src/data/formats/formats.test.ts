import { describe, expect, it } from 'vitest';
import { formatDate, readDate } from './dates';
import { toMarkup } from './pieces';
import { fillText } from './texts';
import * as words from './words';

/**
 * Months count from 0, so this is February 7. Month, day, hour, minute and second all differ, so a
 * mixed-up letter shows in the result.
 */
const day = new Date(2018, 1, 7, 4, 5, 9, 45);

// A short run keeps the year's last digits, "yy" giving 18, while "MMM" is still padded to two. A
// letter's second run stays as written, hence "01 q".
describe('date patterns', () => {
  it.each([
    ['yyyy/MM/dd', '2018/02/07'],
    ['yy-M-d', '18-2-7'],
    ['YYY/MM/dd', '107/02/07'],
    ['yyyyMMdd hhmm', '20180207 0405'],
    ['yyyy-MM-dd hh:mm:00', '2018-02-07 04:05:00'],
    ['yyyy-mm-dd', '2018-05-07'],
    ['hh:ii:ss SSS', '04:05:09 450'],
    ['qq q', '01 q'],
    ['yyyyMMdd MM', '20180207 MM'],
    ['MMM', '02'],
  ])('%s gives %s', (pattern, text) => expect(formatDate(day, pattern)).toBe(text));

  it('reads "mm" as the month and "ii" as the minutes for date pickers', () => {
    expect(formatDate(day, 'yyyy-mm-dd hh:ii', true)).toBe('2018-02-07 04:05');
  });

  // 2010 - 1911 = 99, and "YY" takes the last two digits. The later "YYY" stays, because the
  // letter was already used.
  it('keeps both digits of a year before 2011 in the Republic', () => {
    expect(formatDate(new Date(2010, 0, 2), 'YY.MM.dd YYY')).toBe('99.01.02 YYY');
  });
});

describe('stored dates', () => {
  // Times are compared as numbers, since toBe tells two equal Date objects apart. The year 99
  // below needs setFullYear, as the constructor would take it for 1999.
  const local = (...parts: [number, number, number, number?, number?, number?, number?]) => new Date(...parts).getTime();
  it.each([
    ['2018-02-27', local(2018, 1, 27)],
    ['2018/2/7', local(2018, 1, 7)],
    ['20180227', local(2018, 1, 27)],
    ['2018-02-27T14:05:09', local(2018, 1, 27, 14, 5, 9)],
    ['2018-02-27 14:05:09.123456', local(2018, 1, 27, 14, 5, 9, 123)],
    ['2018-02-27T14:05:00Z', local(2018, 1, 27, 14, 5)],
    ['2018-02-27T14:05:00+08:00', local(2018, 1, 27, 14, 5)],
    ['2/27/2018', local(2018, 1, 27)],
    ['0099-01-05', new Date(new Date(2000, 0, 5).setFullYear(99)).getTime()],
    ['2018-02-30', undefined],
    ['Order 12', undefined],
    ['', undefined],
    [null, undefined],
  ])('%s', (text, time) => expect(readDate(text)?.getTime()).toBe(time));
});

it('fills placeholders by a record, or by position', () => {
  expect(fillText('{0} {1}', 'a')).toBe('a {1}');
  expect(fillText('{0} {1}', { 0: 'a', 1: null })).toBe('a {1}');
  // Filled text is not searched again, so the "{name}" that came from a value stays; 0 counts as a
  // value.
  expect(fillText('{0}{0} {name}', { 0: '{name}', name: 0 })).toBe('{name}{name} 0');
  // The replacement comes from a function, so "$&" has no special meaning in it.
  expect(fillText('{0}-{1}', 1, '$&')).toBe('1-$&');
  expect(fillText('{0}-{1}', ['x', 'y'])).toBe('x-y');
});

const files: words.FileAddresses = {
  address: (file, folder) => `/${folder ?? ''}/${encodeURIComponent(file)}`,
  preview: (file, folder) => [file, folder],
};
/**
 * The order matters where words overlap: `number` takes whatever begins with "N" or "C", so "Call"
 * is shown as an amount, while "call" passes on to the telephone format.
 */
const list = [
  words.checkbox,
  words.logic,
  words.mask,
  words.number,
  words.fileLink(['file', 'download'], files),
  words.image(files),
  words.barcode,
  words.qrcode(),
  words.map,
  words.signature,
  words.flowflag((state) => `<${state}>`),
  words.call,
  words.sms,
  words.date,
];
const shown = (word: string, value: unknown): string => toMarkup(words.show(list, value, word));

// Decimals are held between 0 and 20, so "N-3" rounds 12.5 to 13 and "N25" writes twenty zeros. A
// mask is cut to the value's length, which leaves "01" whole. "2018-02" is no stored date until
// "-01" is put behind it.
describe('format words', () => {
  it.each([
    ['logic:Yes,No', true, 'Yes'],
    ['logic:Yes,No', 0, 'No'],
    ['logic:Yes', 0, ''],
    ['logic', 'Y', 'true'],
    ['???*******', '0123456789', '012*******'],
    ['???*******', '01', '01'],
    ['N2', 1234.5, '1,234.50'],
    ['N0', 2.5, '3'],
    ['N0', '-2.5', '-3'],
    ['N', '1234.5678', '1,234.5678'],
    ['N', -123, '-123'],
    ['N', '0x10', '16'],
    ['N', 1e-7, '0.0000001'],
    ['N', 1.5e21, '1,500,000,000,000,000,000,000'],
    ['N2', 'none', ''],
    ['N2', 0, '0.00'],
    ['N-3', 12.5, '13'],
    ['N25', 1, '1.00000000000000000000'],
    ['C2', -1234.5, '$-1,234.50'],
    ['Call', '0912345678', '$912,345,678'],
    ['yyyy/MM/dd', '20180227', '2018/02/27'],
    ['yyyy/MM/dd', 'soon', 'soon'],
    ['YYY/MM', '2018-02', '107/02'],
    ['flowflag', 'Z:1', '<span class="flow-status flow-approved">&lt;approved&gt;</span>'],
    ['flowflag', 'Z', ''],
    ['unknown', 'x', ''],
  ])('%s of %s', (word, value, text) => expect(shown(word, value)).toBe(text));

  // `show` returns before it asks a format, so formats may count on a text that is not empty.
  it('shows an empty value as nothing under every word', () => {
    for (const word of ['checkbox', 'logic', '??', 'N2', 'image', 'yyyy', 'call']) {
      for (const value of [null, undefined, '']) expect(shown(word, value)).toBe('');
    }
  });

  it('ticks the box of a true value', () => {
    expect(shown('checkbox', 'Y')).toContain(' checked');
    expect(shown('checkbox:On', 'ON')).toContain(' checked');
    // A false attribute is left out altogether; written as checked="false" it would still tick the
    // box.
    expect(shown('checkbox', 0)).not.toContain(' checked');
  });

  it('takes the settings of files, pictures and codes by their place', () => {
    expect(shown('file,folder:docs', 'a b&.txt')).toBe('<a href="/docs/a%20b%26.txt" target="_blank" rel="noopener">a b&amp;.txt</a>');
    expect(shown('image,folder:x;height:40px', 'p.png')).toMatch(/src="\/x\/p.png".* height="40"/);
    expect(shown('image', 'p.png')).toContain('img-responsive');
    // The options are JSON without its braces, with quotes escaped for the attribute. The replace
    // escapes the first quote of the expected text, the one that was left plain.
    expect(shown('barcode,type:code128', '123')).toContain('"height&quot;:30,&quot;type&quot;:&quot;code128&quot;'.replace('"', '&quot;'));
    expect(shown('qrcode', 'x')).toContain('&quot;height&quot;:60');
    expect(shown('qrcode,height:90', 'x')).toContain('&quot;height&quot;:90');
  });

  it('lets no value become markup', () => {
    const payload = `"><img src=x onerror='alert(1)'>`;
    // Twenty question marks show the first twenty characters of the value, enough to hold both
    // patterns searched for. The date word belongs here too, because it shows an unreadable value
    // as it came.
    for (const word of ['????????????????????', 'file', 'image', 'barcode', 'qrcode', 'map', 'signature', 'call', 'sms', 'yyyy/MM/dd']) {
      expect(shown(word, payload)).not.toMatch(/"><img|<img src=x/);
    }
  });
});
