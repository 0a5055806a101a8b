/*
 * Checks that the paths quoted in CONTRIBUTING.md exist, relative to the working directory.
 */
import { existsSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

test('the guide names only files and folders that are there', () => {
  const named = [...readFileSync('CONTRIBUTING.md', 'utf8').matchAll(/`((?:app|docs|scripts|server|src|test)\/[\w./-]*)`/g)].map(
    ([, path]) => path,
  );
  // Without this, a pattern that matched nothing would pass below.
  expect(named.length).toBeGreaterThan(50);
  expect(named.filter((path) => !path.includes('NAME') && !existsSync(path))).toEqual([]);
});
