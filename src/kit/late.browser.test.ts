/*
 * Presses a button whose part is still loading and checks the waiting mask, the failure message
 * and what opens in the end. Each call of load hands its resolve and reject to arrive and fail, so
 * a test decides when and how loading ends. Every test makes its own late(load), so no loaded part
 * carries over.
 */
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../core/dialogs';
import { late } from './late';

let arrive: (part: string) => void;
let fail: (error: Error) => void;
const load = vi.fn(
  () =>
    new Promise<string>((done, no) => {
      arrive = done;
      fail = no;
    }),
);
let button: HTMLElement;
const opened = vi.fn();
const isBusy = (): boolean => $('.input-group > .datagrid-mask').length > 0;

beforeEach(() => {
  // The input matters: the mask goes on the nearest ancestor that contains one, and isBusy looks
  // for it there.
  button = $('<div class="input-group"><input><button>Open</button></div>').appendTo(document.body).find('button').get(0) as HTMLElement;
});
afterEach(() => {
  vi.clearAllMocks();
  vi.restoreAllMocks();
  document.body.textContent = '';
});

it('opens once for presses that come before the part, and at once from then on', async () => {
  const part = late(load);
  for (let i = 0; i < 3; i++) part.press(button, opened);
  expect(isBusy()).toBe(true);
  arrive('part');
  await vi.waitFor(() => expect(opened.mock.calls).toEqual([['part']]));
  expect(isBusy()).toBe(false);
  part.press(button, opened);
  expect(opened).toHaveBeenCalledTimes(2);
});

it('tells that the part cannot be had, and the next press tries again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const showError = vi.spyOn($, 'showError').mockImplementation(() => undefined);
  const part = late(load);
  part.press(button, opened);
  fail(new Error('offline'));
  await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
  expect(isBusy()).toBe(false);
  part.press(button, opened);
  // The second press has called load again, so arrive now settles the new promise, not the failed
  // one.
  arrive('part');
  await vi.waitFor(() => expect(opened).toHaveBeenCalledOnce());
});

it('opens nothing for a form that was closed meanwhile', async () => {
  const part = late(load);
  part.press(button, opened);
  $(button).hide();
  arrive('part');
  // Waiting ends whether or not anything opens; visibility is looked at only once the part has
  // come.
  await vi.waitFor(() => expect(isBusy()).toBe(false));
  expect(opened).not.toHaveBeenCalled();
});
