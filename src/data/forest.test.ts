/*
 * Runs forestOf on rows spelled as short texts and spells its trees back in a like notation, so
 * one table line holds both input and result.
 */
import { expect, it } from 'vitest';
import { forestOf, type TreeNode } from './forest';

/** "id<parent id<parent" as rows; the trees come back as "a(b c(d))". */
const rows = (text: string) =>
  text.split(' ').map((one) => {
    const [ID, UP] = one.split('<');
    return { ID: ID || null, UP: UP || null, NAME: one };
  });
const written = (nodes: TreeNode[] | null): string =>
  (nodes ?? []).map(({ row, nodes: inside }) => `${row.ID ?? '-'}${inside ? `(${written(inside)})` : ''}`).join(' ');
const fields = { idField: 'ID', parentField: 'UP', textField: 'NAME' };

// In "1 2<1 1<2 3<1" the id 1 stands twice, so ancestors are climbed: 2 and the second 1 reach
// themselves and drop out, while 3 hangs from the first 1.
it.each([
  ['1 2<1 3<2 4 5<1', '1(2(3) 5) 4'],
  ['3<2 2<1 1', '1(2(3))'],
  ['1 2<9', '1'],
  ['1 < 2<1', '1(2) -'],
  ['1 2<3 3<2', '1'],
  ['1 2<2', '1'],
  ['1 1<1 2<1', '1(2)'],
  ['1 2<1 1<2 3<1', '1(3)'],
  ['1 1 2<1', '1(2) 1(2)'],
])('%s hangs as %s', (text, trees) => expect(written(forestOf(rows(text), fields))).toBe(trees));

it('compares ids as texts, and stands every row at the top without a parent field', () => {
  expect(forestOf([{ ID: 10 }, { ID: 11, UP: '10' }], fields)[0].nodes).toHaveLength(1);
  expect(written(forestOf(rows('1 2<1'), { idField: 'ID' }))).toBe('1 2');
  expect(forestOf([], fields)).toEqual([]);
});

it('ends for a chain of any length', () => {
  // The first row gets null, as 0 is falsy. Only the top is counted, since `written` would call
  // itself 50,000 levels deep.
  const chain = Array.from({ length: 50_000 }, (_, i) => ({ ID: i + 1, UP: i || null }));
  expect(forestOf(chain, fields)).toHaveLength(1);
});
