// What the console and its editors stand on.
import $ from 'jquery';
import { afterEach, expect, it, test, vi } from 'vitest';
import '../../bundles/desktopkit';
import './helpers';
import { answer, messages, press, until } from '../../../test/support/console';
import { answered, arrived, hold, release, tell } from '../../../test/support/tell';
import { call, start } from '../../kit/desktop/control';
import { check } from '../../kit/desktop/fields/rules';
import { page } from './page';
import { askServer } from './request';
import { using } from './using';
import './kit';

const SCRIPT = '/app/captions.js';
const scripts = (): number => document.querySelectorAll(`script[src*="${SCRIPT}"]`).length;

afterEach(() => {
  Object.assign(globalThis, { design: undefined });
  document.body.textContent = '';
});

it('fetches a script once, however often it is asked for, and runs all that wait for it', async () => {
  const told: string[] = [];
  using(SCRIPT, () => told.push('first'));
  using(SCRIPT, () => told.push('second'));
  expect([scripts(), told]).toEqual([1, []]);
  await vi.waitFor(() => expect(told).toEqual(['first', 'second']));
  using(SCRIPT, () => told.push('at once'));
  expect([scripts(), told.length]).toEqual([1, 3]);
});

it('tells that a script can not be had, and tries again when it is asked for again', async () => {
  const failed = vi.fn();
  for (const time of [1, 2]) {
    using('/app/nowhere.js', undefined, failed);
    await until(() => failed.mock.calls.length === time);
    await answer('Lost Internet connection!');
  }
  expect(document.querySelector('script[src*=nowhere]')).toBeNull();
});

it('asks for a log-on when the session has ended, and shows any other failure as it came', async () => {
  const openLogonDialog = vi.fn();
  Object.assign(globalThis, { design: { openLogonDialog } });
  page.showError({ responseText: 'Timeout' });
  expect([openLogonDialog.mock.calls.length, messages()]).toEqual([1, '']);
  page.showError({ responseText: '<b>Timeout</b>, relogon please' });
  await answer('<b>Timeout</b>, relogon please');
  page.showError({ responseText: '', status: 0 });
  await answer('Lost Internet connection!');
  page.showError({ responseText: '<html>\n<head><title>502 Bad Gateway</title></head>\n<body>…</body></html>', status: 502 });
  await until(() => messages() === '502 Bad Gateway');
  press('OK');
  expect(openLogonDialog).toHaveBeenCalledOnce();
});

it('a read that gets no answer ends by Escape, and its late answer changes nothing; a save goes on', async () => {
  await tell('reset', { user: 'demo' });
  $('<base href="/console/">').prependTo(document.head);
  const told: string[] = [];
  const note = (word: string) => (): void => void told.push(word);
  const steps = { progress: 'loading', done: note('done'), failed: page.showError, ended: note('ended') };
  const pressEscape = (): boolean =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  for (const isRead of [true, false]) {
    await hold('mode=tree');
    askServer({ type: 'menu', mode: 'tree' }, { ...steps, isRead });
    await arrived();
    pressEscape();
    expect([$('dialog.progress').length, told.splice(0)]).toEqual(isRead ? [0, ['ended']] : [1, []]);
    await release();
    await answered('mode=tree');
    expect([told.splice(0), messages()]).toEqual([isRead ? [] : ['done', 'ended'], '']);
  }
  $('base').remove();
});

test.each([
  ['a < b', true],
  ['a > b < c >', true],
  ['<b>', false],
  ['a <  x\n>', false],
  [0, true],
  [12, true],
  ['', true],
])('crossSiteScript takes %j: %s', (value, passes) => {
  expect(!check('crossSiteScript', value)).toBe(passes);
});

it('copies dates and records, shares functions, and changes nothing else', () => {
  const given = { when: new Date(5), rows: [{ a: 1 }, null], run: () => undefined };
  const copy = page.cloneObj(given);
  expect(copy).toEqual(given);
  expect([copy.when === given.when, copy.rows[0] === given.rows[0], copy.run === given.run]).toEqual([false, false, true]);
});

it('page scripts read the values of properties, and make rows of them', () => {
  const rows = [
    { name: 'wide', editor: { type: 'checkbox', options: { on: true } }, value: 'true' },
    { name: 'width', editor: { type: 'numberbox' }, value: '12.7' },
  ];
  expect(page.getPropertyValues(page.setPropertyValues(rows, { wide: false }))).toEqual({ wide: false, width: 12 });
  expect(page.getPropertyValues(page.setPropertyValues(rows, null))).toEqual({ wide: true, width: 12 });
});

it('closes tabs by their places and by their IDs', () => {
  const tabs = $('<div></div>').appendTo(document.body);
  start('tabs', tabs);
  for (const id of [1, 2, 3, 4]) call('tabs', tabs, 'add', { title: `${id}` }).data('id', id);
  const open = (): unknown[] =>
    call('tabs', tabs, 'panels')
      .get()
      .map((panel) => $(panel).data('id'));
  call('tabs', tabs, 'closeExclude', [0, 2, 3]);
  call('tabs', tabs, 'closeByID', '3');
  call('tabs', tabs, 'closeByID', 'none');
  expect(open()).toEqual([1, 4]);
  call('tabs', tabs, 'closeAll');
  expect(open()).toEqual([]);
});
