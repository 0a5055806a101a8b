/*
 * Fakes the platform and the pointer query for each row, then checks whether `advise` calls its
 * loader.
 */
import { expect, it, vi } from 'vitest';
import { advise } from './advice';

// `Linux aarch64` fits the phone pattern just as `Linux armv81` does; only the fine pointer tells
// them apart.
it.each([
  ['a computer', 'Linux x86_64', true, true],
  ["a computer's browser that shows a page as phones do", 'Win32', false, true],
  ['a small computer', 'Linux aarch64', true, true],
  ['an iPhone', 'iPhone', false, false],
  ['an Android phone', 'Linux armv81', false, false],
])('%s is given the advice, or spared it', async (_what, platform, matches, isGiven) => {
  vi.spyOn(Navigator.prototype, 'platform', 'get').mockReturnValue(platform);
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches } as MediaQueryList);
  const load = vi.fn(() => Promise.resolve());
  advise(load, () => undefined);
  expect(load).toHaveBeenCalledTimes(isGiven ? 1 : 0);
});
