/*
 * Runs one table of imports and one page layout through findUsers, then compares the texts that
 * handOn and readThere build for the giving and the reading script.
 */
import { expect, test } from 'vitest';
import { findUsers, handOn, readThere } from './handed.mjs';

const imports = [
  { file: 'grid', from: 'dates', name: 'format' },
  { file: 'report', from: 'dates', name: 'read' },
  { file: 'calendar', from: 'dates', name: 'week' },
  { file: 'logon', from: 'dates', name: 'today' },
  { file: 'index', from: 'dates', name: 'year' },
  { file: 'report', from: 'texts', name: null },
];
/**
 * `index` runs in no script here and so counts as a user everywhere: hence `year` in both results.
 */
const { isIn, isBeside } = findUsers({
  runs: { core: ['grid', 'dates'], views: ['report'], start: ['logon'], lazy: ['calendar'] },
  pages: [['core'], ['core', 'views'], ['start']],
  loads: { views: ['lazy'] },
});

test('a script hands on what the scripts of its pages and their later parts import, by way of another module too', () => {
  // `format` is used only inside `core` and `today` only on the page of `start`, so neither is
  // handed on.
  expect(handOn('dates', 'given0', imports, isBeside('core'))).toBe('{read:given0.read,week:given0.week,year:given0.year}');
  expect(handOn('texts', 'given1', imports, isBeside('core'))).toBe('given1');
  expect(handOn('rules', 'given2', imports, isBeside('core'))).toBeUndefined();
});

test('a script reads what it imports itself', () => {
  expect(readThere('dates', 'modules.given[3]', imports, isIn('views'))).toBe('export const {read,year} = modules.given[3]');
  expect(readThere('texts', 'modules.given[4]', imports, isIn('views'))).toBe('module.exports = modules.given[4]');
});
