// What a page has before its own scripts: the settings, the global kit and the texts.
import $ from 'jquery';
import { afterAll, afterEach, beforeEach, vi } from 'vitest';
import '../../src/bundles/jquery';
import '../../src/bundles/bootstrap';
import '../../src/bundles/strings';
import '../../src/core/responsive';
import { patience } from '../../src/platform/leaving';
import { forgetRequests, onTheirWay } from './tell';

// One browser runs many files: what one has stored must not meet the next.
localStorage.clear();
sessionStorage.clear();

Object.assign(window, {
  webSiteUrl: window.location.origin,
  defaultDatabase: 'DW_CRUD',
  defaultSolution: 'SOLUTION1',
  isFlow: false,
  currentVersion: '1.1.8',
});

const ask = window.fetch.bind(window);
// What a failed test has begun ends before its second try, or the next test, finds fresh data: it would go on there.
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return forgetRequests();
  vi.useRealTimers();
  await ask('/test/release', { method: 'POST' });
  for (let quiet = 0; quiet < 5; quiet = onTheirWay() ? 0 : quiet + 1) await new Promise((done) => setTimeout(done, 50));
  forgetRequests();
});

// WebKit takes a hundred changes of the address in ten seconds, of all files that one browser runs: before that, a test waits.
if (navigator.vendor.startsWith('Apple')) {
  const runner = window.parent as { addressChanges?: number[] };
  runner.addressChanges ??= [];
  const changes = runner.addressChanges;
  for (const name of ['pushState', 'replaceState'] as const) {
    const change = History.prototype[name];
    History.prototype[name] = function (state, unused, address) {
      const { href } = window.location;
      if (name === 'replaceState' && state === this.state && new URL(address ?? '', href).href === href) return;
      changes.push(Date.now());
      change.call(this, state, unused, address);
    };
  }
  beforeEach(async () => {
    const wait = (changes.at(-70) ?? 0) + 10000 - Date.now();
    if (wait > 0) await new Promise((done) => setTimeout(done, wait));
  });
}

// In the back a page has no keyboard and hardly any time, and neither have the files that come after it.
afterAll(() => {
  if (document.hidden) throw new Error('Something has opened in front of the tests, such as a file that was fetched.');
});

// What the app waits for is waited for here too, but no longer than it takes to see that it waits: a lost answer that may come from leaving
// the page, and the end of a dialog's fade.
patience.moment = 50;
const { emulateTransitionEnd } = $.fn;
$.fn.emulateTransitionEnd = function (milliseconds) {
  return emulateTransitionEnd.call(this, milliseconds / 10);
};

// A busy machine may take longer than the usual second: the limit only ends what would never come.
const { waitFor } = vi;
vi.waitFor = (check, options) => waitFor(check, typeof options === 'number' ? options : { timeout: 30_000, interval: 15, ...options });

// A late answer that finds the log-on ended leads the parent window to the time-out page. Here that is the window of the whole run: it is
// shown as it is, but for its address.
const { parent } = window;
const outside = new Proxy({} as Record<string, unknown>, {
  get: (own, name: string) => own[name] ?? (name === 'location' ? { href: '' } : (parent as unknown as typeof own)[name]),
});
Object.defineProperty(window, 'parent', { configurable: true, writable: true, value: outside });
