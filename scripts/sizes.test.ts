/*
 * Weighs made-up pages against the budget that budgets.json holds now, so a new figure there needs
 * no change here.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { findFaults } from './sizes.mjs';

test('a page above its budget is told, and only one of the product refuses it', () => {
  // The page list in budgets.json decides `isOurs`: this path has to stand there, the next must
  // not.
  const ours = 'server/pages/mobile/sample.html';
  const theirs = 'server/pages/mobile/copy.html';
  const { mobile } = JSON.parse(readFileSync('scripts/budgets.json', 'utf8')).kinds;
  const page = (file: string, more: number) => ({ file, names: ['base', 'mobilecharts'], bytes: (mobile + more) * 1024 });
  const refusals = (...pages: ReturnType<typeof page>[]) => {
    // The kind itself weighs 0: if it were too heavy, it would be told once instead of its pages.
    const kinds = [{ kind: 'mobile', names: ['base'], bytes: 0, pages }];
    return findFaults([], { kinds, files: [] }, {}).map(({ text, isOurs }) => [text.split(' ')[0], isOurs]);
  };
  expect(refusals(page(ours, 0), page(theirs, 0))).toEqual([]);
  expect(refusals(page(ours, 1), page(theirs, 1))).toEqual([
    [ours, true],
    [theirs, false],
  ]);
});
