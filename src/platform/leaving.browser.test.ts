/*
 * Plays through, on a faked clock, when a request that broke off may report it. Each lost request
 * adds two outcomes, `failure` and `completion`, so the totals rise by two or stand still. The
 * steps depend on their order, since the state of leaving lives in the module and carries over.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { noteStay } from './leaving';
import { send } from './requests';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a request that breaks off because its page is being left has no outcome', () => {
  // `Date` is faked along with `setTimeout`, since the wait compares the clock with the time of
  // the announcement.
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] });
  vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest) {
    this.onerror?.(new ProgressEvent('error'));
  });
  const outcome = vi.fn();
  const lose = (): void => send('', {}, { failure: outcome, completion: outcome });
  const outcomesAfter = (seconds: number): number => {
    vi.advanceTimersByTime(seconds * 1000);
    return outcome.mock.calls.length;
  };
  const tell = (event: string) => window.dispatchEvent(new Event(event));
  lose();
  expect([outcomesAfter(0), outcomesAfter(2)]).toEqual([0, 2]);
  tell('beforeunload');
  lose();
  expect(outcomesAfter(10)).toBe(2);
  tell('pagehide');
  expect(outcomesAfter(100)).toBe(2);
  tell('pageshow');
  expect(outcomesAfter(2)).toBe(4);
  tell('beforeunload');
  lose();
  expect(outcomesAfter(40)).toBe(6); // it was a download
  window.addEventListener('beforeunload', (event) => event.preventDefault(), { once: true });
  // Without `cancelable`, `preventDefault` would leave `defaultPrevented` false, and the key press
  // would not count as staying.
  window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  tell('keydown');
  lose();
  expect(outcomesAfter(2)).toBe(8); // he was asked, and has stayed
  noteStay();
  tell('beforeunload');
  lose();
  expect(outcomesAfter(2)).toBe(10); // he has made a call
});
