/*
 * Drives the push message list and the sending of one in a browser page, with `tell` preparing the
 * server's table and answers and reading its log. Before every test the server is reset for one
 * user. The list tests go through `show`, which fills the table and waits until the dialog has its
 * entries; what a click does is then checked in the document and, through `left`, in the table.
 * Requests run on after a call returns, so most outcomes are polled with `vi.waitFor`.
 */
import $ from 'jquery';
import { beforeEach, expect, test, vi } from 'vitest';
import { tell } from '../../../test/support/tell';
import '../../shell/handlers';
import type { Phone } from '../../platform/phone';
import './index';

/**
 * Taken through the page's own global function, so that a spy on its dialogs sees the calls of the
 * code under test.
 */
const port = (globalThis as unknown as { phonePort(): Phone }).phonePort();
beforeEach(() => tell('reset', { user: 'demo' }));

const left = () =>
  tell<{ MESSAGE: string; STATUS: string }[]>('query', { sql: "SELECT MESSAGE, STATUS FROM MESSAGES WHERE USERID = 'demo'" });

async function show(messages: unknown[][]): Promise<JQuery> {
  await tell('query', { sql: 'DELETE FROM MESSAGES' });
  for (const [text, time, address] of messages) {
    await tell('query', { sql: "INSERT INTO MESSAGES VALUES ('demo', ?, ?, 'N', ?)", values: [text, time, address] });
  }
  // `load` empties the list before it asks, so the count below can't be met by entries of an
  // earlier test. With no messages it would be met at once, before any answer.
  $('<p>').msgPush('load');
  await vi.waitFor(() => expect($('#message > li').length).toBe(messages.length));
  return $('#message > li');
}

test('messages are text with their time; only an address of a page is opened', async () => {
  const entries = await show(
    [
      ['<b>A</b> & "B"', '20240102030405', 'javascript:document.title="run"//'],
      ['No time', '', 'data:text/html,x'],
      ['Page', '20240102030404', 'PVQ/a.html?x=1&y=2'],
      ['Site', '20240102030403', 'https://x.test/'],
    ].sort(([, a], [, b]) => (a < b ? 1 : -1)),
  );
  // Had the text been put in as markup, the tags would be missing here. The time 20240102030405 is
  // shown as 2024/01/02 03:04:05, and an empty one adds nothing.
  expect(entries.get().map((entry) => entry.textContent?.trim())).toEqual([
    '<b>A</b> & "B" 2024/01/02 03:04:05',
    'Page 2024/01/02 03:04:04',
    'Site 2024/01/02 03:04:03',
    'No time',
  ]);
  expect(
    entries
      .find('a')
      .get()
      .map((link) => link.getAttribute('href')),
  ).toEqual(['#', 'PVQ/a.html?x=1&y=2', 'https://x.test/', '#']);

  const address = window.location.href;
  // The link of this entry is "#", so following it would change the address; the click may do no
  // more than mark the message as read.
  entries.first().find('a').get(0)?.click();
  await vi.waitFor(async () => expect(await left()).toContainEqual({ MESSAGE: '<b>A</b> & "B"', STATUS: 'Y' }));
  expect([document.title === 'run', window.location.href]).toEqual([false, address]);
  expect(entries.get().map((entry) => entry.className)).toEqual(['', 'is-new', 'is-new', 'is-new']);
});

test('a message leaves the list when the server has deleted it; without messages the dialog stays closed', async () => {
  const entries = await show([
    ['One', '20240102030405', ''],
    ['Two', '20240102030404', ''],
  ]);
  const told = vi.spyOn(port.dialogs, 'alert').mockResolvedValue();
  // Matches the request that names the time of "One", so that deletion fails while the one of
  // "Two" goes through.
  await tell('next', { match: 'datetimes=20240102030405', title: 'No' });
  entries.first().find('button').trigger('click');
  // The button has the focus when it disappears with its entry, which by itself would leave the
  // focus on the body.
  entries.last().find('button').trigger('focus').trigger('click');
  await vi.waitFor(() => expect($('#message').text()).toContain('One'));
  await vi.waitFor(() => expect($('#message').text()).not.toContain('Two'));
  await vi.waitFor(() => expect(told.mock.calls).toEqual([['No']]));
  expect($('#messageModal').has(document.activeElement as Element).length).toBe(1); // so that Escape still closes it
  expect((await left()).map(({ MESSAGE }) => MESSAGE)).toEqual(['One']);
  entries.first().find('button').trigger('click');
  await vi.waitFor(() => expect($('#messageModal:visible').length).toBe(0));
  $('<p>').msgPush('load');
  // The first request came from `show`. A closed dialog says nothing until the second has been
  // made.
  await vi.waitFor(async () => expect(JSON.stringify(await tell('log'))).toMatch(/getMessages.*getMessages/));
  expect($('#messageModal:visible').length).toBe(0);
});

test('the page may hand over the function that writes the message; functions travel by their names', async () => {
  Object.assign(window, { whenDone: function whenDone() {} });
  $('<p data-options="users:\'anna\',onDone:whenDone">').msgPush('send', {
    getBodyFunction: function writeText() {
      return 'Hello';
    },
  });
  await vi.waitFor(async () => {
    const log = await tell<{ path: string; fields: [string, string][] }[]>('log');
    // Until the request is in the log this is an empty object, which fails the match and lets
    // `waitFor` try again.
    const sent = Object.fromEntries(log.find(({ path }) => path.includes('PushHandler'))?.fields ?? []);
    expect(sent).toMatchObject({ users: 'anna', onDone: 'whenDone', getBodyFunction: 'writeText', body: 'Hello' });
  });
  const reported = vi.spyOn(console, 'error').mockReturnValue();
  await tell('next', { match: 'PushHandler', title: 'No service' });
  $('<p data-options="users:\'anna\'">').msgPush('send');
  await vi.waitFor(() => expect(reported).toHaveBeenCalledWith('Push message: No service'));
  reported.mockRestore();
});
