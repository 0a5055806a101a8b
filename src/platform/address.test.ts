import { expect, it } from 'vitest';
import { encodePath, getRandomId, itemParameters, parameterOf, readPairs } from './address';

it.each<[string, string, string]>([
  ['?A=1&URL=x', 'url', 'x'],
  ['?a=&b=2', 'a', ''],
  ['?ab=1', 'b', ''],
  ['?t=a%20b+c%26d%2F', 't', 'a b+c%26d%2F'],
  ['?t=%E7%8E%8B', 't', '王'],
  ['?t=100%&b=1', 't', '100%'],
  ['?a.b=1&axb=2', 'a.b', '1'],
  ['', 'a', ''],
])('the address %s has as %s: %j', (query, name, value) => expect(parameterOf(query, name)).toBe(value));

it('reads pairs as they are written, the last of a name', () => {
  expect(readPairs('A=1&B&C=1=2&A=2&&D=%20')).toEqual({ A: '2', D: '%20' });
  expect(itemParameters({ LISTID: 7, PARAMETERS: 'LISTID=8&X=1' })).toEqual({ LISTID: '8', X: '1' });
});

it('draws keys of eight hexadecimal digits', () => {
  const keys = Array.from({ length: 50 }, getRandomId);
  expect(keys.filter((key) => !/^[\da-f]{8}$/.test(key))).toEqual([]);
  expect(new Set(keys).size).toBe(50);
});

it('leads from stored names to files of their folder alone', () => {
  expect(encodePath('../../up/./a b&c..png')).toBe('up/a%20b%26c..png');
});
