/*
 * Builds pages with combinations, tells findHomes in a terse notation what each script needs, and
 * checks where the modules end up. `read` parses that notation and `brought` writes the answer in
 * it again, so needs and expectations look alike.
 */
import { expect, test } from 'vitest';
import { combinations, findHomes } from './homes.mjs';

/** "core: a b | adapter: b c" names the modules that each script needs. */
const read = (text: string): Record<string, string[]> =>
  Object.fromEntries(
    text.split('|').map((entry) => {
      // An entry with nothing after its colon, such as `start:`, gives an empty list.
      const [name, files = ''] = entry.split(':');
      return [name.trim(), files.trim().split(' ').filter(Boolean)];
    }),
  );

interface Homes {
  scripts: Record<string, { brings: string[]; reads: string[]; gives: string[] }>;
  parts: Record<string, string[]>;
}
/**
 * Sorts names and leaves out scripts that bring nothing, such as `base`.
 */
const brought = ({ scripts }: Homes): string =>
  Object.entries(scripts)
    .filter(([, { brings }]) => brings.length)
    .sort(([one], [other]) => (one < other ? -1 : 1))
    .map(([name, { brings }]) => `${name}: ${[...brings].sort().join(' ')}`)
    .join(' | ');

const framed = combinations({ scripts: ['core', 'adapter'], parts: ['map', 'schedule'] });
const fetched = combinations({
  scripts: ['kit', 'page'],
  parts: ['shell', 'report', 'designer'],
  before: { report: ['shell'], designer: ['shell'] },
});
const edition = combinations({ scripts: ['edition', 'workflow'] });
const start = combinations({ scripts: ['start'] });

// In the third case `schedule` finds `m` in `map` on some pages but not on the one without `map`,
// so `m` moves to `adapter`, the last script before it there.
test.each([
  ['the first script that needs a module brings it', framed, 'core: a | adapter: a b', 'adapter: b | core: a'],
  ['pages without a common script bring their own copies', [...framed, ...start], 'core: a | start: a', 'core: a | start: a'],
  [
    'what two optional parts need stands in the last script that both follow',
    framed,
    'core: a | map: m | schedule: m s',
    'adapter: m | core: a | schedule: s',
  ],
  [
    'what two parts need stands in the one that comes before both',
    fetched,
    'page: a | shell: s | report: m r | designer: m d',
    'designer: d | page: a | report: r | shell: m s',
  ],
  [
    'what a script finds on one page and lacks on another is brought there by the script before it',
    [...edition, ...combinations({ scripts: ['core', 'workflow'] })],
    'core: a c | edition: a e | workflow: a c e w',
    'core: a c e | edition: a c e | workflow: w',
  ],
])('%s', (_, pages, needs, expected) => {
  expect(brought(findHomes({ pages, needs: read(needs) }))).toBe(expected);
});

// Only `adapter` needs `b`, but `core` hands on `a`, which imports it, so `b` moves to `core`.
test('what is handed on comes with all that it imports', () => {
  const homes = findHomes({ pages: framed, needs: read('core: a | adapter: a b'), imports: read('a: b') });
  expect(homes.scripts.core).toEqual({ brings: ['a', 'b'], reads: [], gives: ['a', 'b'] });
});

// `chart` can read `a` on the pages of `core`, so `start`, which loads it too, must also bring
// `a`. No page has `own`.
test('a part that loads later reads what the page has and keeps the rest', () => {
  const given = { needs: read('core: a | start:'), loads: { core: ['chart'], start: ['chart'] }, later: { chart: ['a', 'own'] } };
  const homes = findHomes({ pages: [...framed, ...start], ...given });
  expect(homes.parts).toEqual({ chart: ['a'] });
  expect([homes.scripts.core.gives, homes.scripts.start.gives]).toEqual([['a'], ['a']]);
});
