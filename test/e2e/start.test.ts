/*
 * Checks where the app goes when it starts at /default.htm, with one test per row of a table. A
 * row pairs a Situation, meaning what the device has stored and how the server behaves, with the
 * Outcome. prepare turns the situation into routes, stored entries and arranged answers, and has
 * to run before start opens the page. start then races the possible ends against each other, and
 * the test compares the winner and the storage left behind with the row.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * Compared whole with the first line of a dialog, so these texts have to match character for
 * character.
 */
const IIS = '無法連接至 IIS 伺服器，請冾詢系統管理員。';
const ORVO = '無法連接至 Orvo 伺服器，請冾詢系統管理員。';
const UPDATE = 'Current version number: 1.1.8 ,Minimum version number required: 2 ,Do you want to update now?';
/**
 * The phrase stands between other characters, so it has to be recognised inside a longer answer.
 */
const remoteLost = { text: 'x 無法連接至遠端伺服器 x', status: 500 };

/**
 * Anything left out means the ordinary case: online, nothing stored, and the server giving its own
 * answers.
 */
interface Situation {
  offline?: boolean;
  /** Credentials of an earlier log-on are stored. */
  known?: boolean;
  /** The server has seen this device with that user. */
  device?: boolean;
  /**
   * The number of failures stored before the start, as text; '0' is not an empty string and is
   * therefore stored, too.
   */
  count?: string;
  /**
   * An empty text counts as given and replaces the version; undefined leaves the settings alone.
   */
  version?: string;
  /** What the server answers to the requests for its lowest version and for the device check. */
  lowest?: object;
  check?: object;
  /**
   * Concerns the bare address of the app only: 'dropped' breaks the connection, 'broken' answers
   * with status 500.
   */
  probe?: 'dropped' | 'broken';
  /** The button pressed in the dialogs that come up. */
  press?: 'ok' | 'cancel';
}

interface Outcome {
  /** Where the app goes, or the text of the dialog that it stops with. */
  end: string;
  /**
   * null demands that no count is stored; leaving it out means that it is not checked.
   */
  count?: string | null;
  /**
   * An empty list demands that no dialog came up; leaving it out means that they are not checked.
   */
  dialogs?: string[];
}

const device = { known: true, device: true };
/**
 * The row on comparing as texts uses '1.1.10' against the current '1.1.8': at the fifth character
 * '1' sorts before '8', so the required version counts as lower and no question comes.
 */
const table: [name: string, Situation, Outcome][] = [
  ['offline, nobody known', { offline: true }, { end: 'waits' }],
  ['offline, user known', { offline: true, known: true }, { end: 'main.html' }],
  ['nobody known', {}, { end: 'index.html' }],
  ['device known', device, { end: 'main.html', count: null }],
  ['count of zero', { ...device, count: '0' }, { end: 'main.html', count: '0' }],
  ['earlier failure', { ...device, count: '2' }, { end: 'index.html?relogin', count: '2' }],
  ['device refused', { known: true }, { end: 'index.html', count: '1' }],
  ['device check fails', { ...device, check: { title: 'Away' } }, { end: 'index.html', count: '1' }],
  ['device check finds no remote server', { ...device, check: remoteLost }, { end: ORVO, count: null }],
  ['server broken but there', { ...device, probe: 'broken' }, { end: 'main.html' }],
  ['server gone', { ...device, probe: 'dropped' }, { end: IIS }],
  ['too old, update declined', { ...device, lowest: { text: '2' }, press: 'cancel' }, { end: 'main.html', dialogs: [UPDATE] }],
  ['too old, update accepted', { ...device, lowest: { text: '2' }, press: 'ok' }, { end: UPDATE }],
  ['versions compare as texts', { ...device, lowest: { text: '1.1.10' } }, { end: 'main.html', dialogs: [] }],
  ['no version, no question', { ...device, lowest: { text: '2' }, version: '' }, { end: 'main.html', dialogs: [] }],
  ['version unknown, device known', { ...device, count: '2', lowest: { title: 'Away' } }, { end: 'main.html', count: '2' }],
  ['version unknown, device refused', { known: true, lowest: { title: 'Away' } }, { end: 'index.html', count: null }],
  ['version unknown, nobody known', { lowest: { title: 'Away' } }, { end: IIS }],
  ['version request cut off', { ...device, lowest: { drop: true, times: 9 } }, { end: IIS }],
];

async function prepare(page: Page, { offline, known, device, count, version, lowest, check, probe }: Situation): Promise<void> {
  const user = known ? { userID: 'Demo', database: 'DW_CRUD', solution: 'SOLUTION1' } : {};
  const stored = { browserID: 'phone-1', ...user, ...(count ? { LogonErrorCount: count } : {}) };
  await page.addInitScript(
    ([entries, away]) => {
      // An init script runs in each document before its own scripts, so the browser stays offline
      // on the next page as well.
      if (away) Object.defineProperty(Navigator.prototype, 'onLine', { get: () => false });
      // Limited to the start page: on the page that follows, the entries would be written again
      // and hide that the app has removed userID.
      if (location.pathname === '/default.htm') Object.assign(localStorage, entries);
    },
    [stored, offline] as const,
  );
  // The pages at the end are empty, so no script of theirs changes the storage before it is read.
  for (const place of ['**/main.html', '**/index.html*'])
    await page.route(place, (route) => route.fulfill({ contentType: 'text/html', body: '' }));
  if (device) await tell(page, 'query', { sql: "INSERT INTO DEVICES (USERID, DEVICEID) VALUES ('demo', 'phone-1')" });
  if (lowest) await tell(page, 'next', { match: 'key=minVersion', ...lowest });
  if (check) await tell(page, 'next', { match: 'mode=checkDevice', ...check });
  if (probe) await page.route(`${app.url}/`, (route) => (probe === 'dropped' ? route.abort() : route.fulfill({ status: 500 })));
  if (version !== undefined)
    await page.route('**/settings.js', async (route) => {
      const body = await (await route.fetch()).text();
      // The assignment is appended to the real settings, so it wins over the value set there.
      await route.fulfill({ contentType: 'text/javascript', body: `${body};currentVersion='${version}'` });
    });
}

/** Starts the app and answers where it ends: a page, a dialog, or the waiting screen. */
async function start(page: Page, situation: Situation): Promise<{ end: string; dialogs: string[] }> {
  const dialogs: string[] = [];
  // Settles at the first dialog that stops the start. A cancelled one is noted but does not settle
  // it, as the app goes on; with no press given, the dialog stays open and is the end.
  const stopped = new Promise<string>((done) => {
    page.on('dialog', async (dialog) => {
      const [message] = dialog.message().split('\n');
      dialogs.push(message);
      if (situation.press === 'cancel') return dialog.dismiss();
      if (situation.press === 'ok') await dialog.accept();
      done(message);
    });
  });
  // Not awaited, because a dialog or a move to another page can keep this load from finishing; its
  // failure is of no interest.
  page.goto('/default.htm').catch(() => undefined);
  const moved = page.waitForURL(/main|index/, { waitUntil: 'commit' }).then(() => page.url().replace(`${app.url}/`, ''));
  // Marks a rejection as handled for the case that another end has won and the page is closed
  // later; the race still sees it.
  moved.catch(() => undefined);
  // The wait for uuid joins the race only here, since the app stores uuid in other situations,
  // too, and idle could win too early.
  const waits = situation.offline && !situation.known;
  const idle = () => page.waitForFunction(() => localStorage.uuid).then(() => 'waits');
  return { end: await Promise.race([moved, stopped, ...(waits ? [idle()] : [])]), dialogs };
}

test.each(table)('start: %s', async (_name, situation, { end, count, dialogs }) => {
  const page = await app.newPage({ locale: 'en-US' });
  await prepare(page, situation);
  const outcome = await start(page, situation);
  expect(outcome.end).toBe(end);
  if (dialogs) expect(outcome.dialogs).toEqual(dialogs);
  // A dialog may still be open at such an end and would block evaluate, so the storage is not
  // read.
  if (!/^(main|index|waits)/.test(end)) return void (await page.context().close());
  const stored = await page.evaluate(
    (): Record<string, string> => Object.fromEntries([...Object.entries(localStorage), ...Object.entries(sessionStorage)]),
  );
  if (count !== undefined) expect(stored.LogonErrorCount ?? null).toBe(count);
  expect(stored).toMatchObject({ uuid: 'phone-1', platform: 'browser' });
  expect(stored.onLineState).toBe(situation.offline ? undefined : 'true');
  // The name survives in every known case but one: after an earlier failure the app goes to
  // index.html?relogin without it.
  expect(stored.userID).toBe(situation.known && end !== 'index.html?relogin' ? 'Demo' : undefined);
  expect(stored.database).toBe(situation.known ? 'DW_CRUD' : undefined);
  expect(Boolean(stored.clientInfo)).toBe(end === 'main.html' && !situation.offline);
  await page.context().close();
});
