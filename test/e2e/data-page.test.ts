/*
 * Drives the client scripts in a small data page of its own, which sits in an iframe of an outer
 * window that can count log-ons. The tests share one app, but openDataPage gives them a new page
 * with its own stored log-on. From there they call functions in the frame with evaluate, and use
 * `tell` to arrange the server's next answer beforehand or to read its log afterwards. That order
 * matters: an answer has to be arranged before the call that is to meet it.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const script = (name: string): string => `<script src="../scripts/${name}.js"></script>`;
const scripts = ['base', 'lib', 'strings', 'core', 'adapter'].map(script).join('');
/**
 * `started` keeps databaseType as it stands right after the scripts have run, so that a test can
 * tell a value known at once from one that came later. The anchor is empty here; openDataPage
 * waits until something has written into it.
 */
const DATA_PAGE = `<!doctype html><html><body><a id="lhomepage"></a>
  <script src="../settings.js"></script>${scripts}<script>var started = databaseType</script></body></html>`;
/**
 * Declared with `var`, both names are properties of the outer window, where the frame and evaluate
 * can reach them. `again` counts how often a new log-on was asked for.
 */
const OUTER = `<!doctype html><script>var again = 0; var autoLogon2 = () => { again++ };</script><iframe src="/VELDMARK/pvqTEST.html"></iframe>`;

/** A data page inside a window that can log on again; `client` is what the log-on stored. */
async function openDataPage(client?: object, before?: (page: Page) => Promise<unknown>) {
  const page = await app.newPage({ user: 'demo' });
  // Routes and the init script must be in place before goto, or the first load would go past them.
  // `before` runs last, when the page exists but has not loaded anything of the test's yet.
  await page.route('**/VELDMARK/pvqTEST.html*', (route) => route.fulfill({ contentType: 'text/html', body: DATA_PAGE }));
  await page.route('**/outer.html', (route) => route.fulfill({ contentType: 'text/html', body: OUTER }));
  // An init script runs before the scripts of a document, in frames too, so the record is there
  // when the data page first looks for it.
  if (client) await page.addInitScript((record) => sessionStorage.setItem('clientInfo', record), JSON.stringify(client));
  await before?.(page);
  await page.goto('/outer.html');
  // Frame 0 is the outer document and 1 its iframe. goto waits for the load event, which includes
  // the iframe, so it exists by now.
  const frame = page.frames()[1];
  await frame.waitForFunction(() => document.querySelector('#lhomepage')?.textContent);
  const modes = async (): Promise<(string | undefined)[]> => {
    const log = await tell<{ fields: [string, string][] }[]>(page, 'log');
    return log.map(({ fields }) => Object.fromEntries(fields).mode);
  };
  return { page, frame, modes };
}

test('the kind of database is known from the log-on, and asked for only without it', async () => {
  const known = await openDataPage({ DatabaseType: 'oracle' });
  expect(await known.frame.evaluate('started')).toBe('oracle');
  expect(await known.frame.evaluate("$.getWhereStr('',[{field:'D',operator:'>',value:'2020-01-02',dataType:'datetime'}])")).toBe(
    "D>to_date('2020-01-02','yyyy-mm-dd')",
  );
  // The kind was in the stored record, so no request with this mode may show up in the log.
  expect(await known.modes()).not.toContain('databasetype');

  const asked = await openDataPage({ DatabaseType: '' });
  expect(await asked.frame.evaluate('databaseType')).toBe('sqlite');
  expect(await asked.page.evaluate('again')).toBe(0);

  // The session ends before the first load, so the page's own question meets it: the outer window
  // is asked for one log-on, and the kind stays empty.
  const ended = await openDataPage(undefined, (page) => tell(page, 'expire'));
  expect(await ended.frame.evaluate('databaseType')).toBe('');
  expect(await ended.page.evaluate('again')).toBe(1);
});

test('in a tab that knows nothing of its user, new records wait for the server to name him, but only once', async () => {
  const { page, frame } = await openDataPage();
  const user = (): Promise<unknown> => frame.evaluate(`$.getDefaultValue("varaible['UserID']")`);
  await tell(page, 'next', { match: 'type=ClientInfo', title: 'Runtime Error' });
  expect(await user()).toBe('');
  // This answer is held back, and `release` comes only after the next call has returned. If that
  // call waited for the server, the test would hang here.
  await tell(page, 'next', { match: 'type=ClientInfo', hold: true });
  expect(await user()).toBe('');
  await tell(page, 'release');
  await expect.poll(user).toBe('demo');
});

test("the server page behind a page gives the client's data, default values and verdicts", async () => {
  const { page, frame } = await openDataPage({ DatabaseType: 'sqlite' });
  expect(await frame.evaluate("[getClientInfo('_USERCODE'), $.getDefaultValue(\"remote['currentUser']\")]")).toEqual(['demo', 'demo']);
  // The value travels as an argument instead of being pasted into the script text, so characters
  // such as & or quotes reach the rule unchanged.
  const check = (value: string): Promise<unknown> =>
    frame.evaluate((given) => (window as unknown as { $: JQueryStatic }).$.validate("remote['checkPhone','Wrong number']", given), value);
  // TRUE passes, False gives the message written in the rule, and another text is itself the
  // message.
  for (const [answer, message] of [
    ['TRUE', ''],
    ['False', 'Wrong number'],
    ['Code exists', 'Code exists'],
  ]) {
    await tell(page, 'next', { match: 'mode=validate', text: answer });
    expect(await check('a&b=c')).toBe(message);
  }
  const log = await tell<{ path: string; fields: string[][] }[]>(page, 'log');
  // The last check sent 'a&b=c'. It must arrive as one field; unencoded it would split into value
  // 'a' and a further field b. toMatchObject compares the length of arrays, so an extra field
  // fails as well.
  expect(log[log.length - 1]).toMatchObject({
    path: '/VELDMARK/pvqTEST.aspx',
    fields: [
      ['mode', 'validate'],
      ['method', 'checkPhone'],
      ['value', 'a&b=c'],
    ],
  });
  // An error page in place of a verdict gives the same empty message as TRUE, so the value is
  // accepted.
  await tell(page, 'next', { match: 'mode=validate', title: 'Runtime Error' });
  expect(await check('1')).toBe('');
});

test('an ended session leads the window around to the time-out page; other failures are told', async () => {
  const { page, frame } = await openDataPage({ DatabaseType: 'sqlite' });
  const show = (responseText: string): Promise<unknown> =>
    frame.evaluate((text) => (window as unknown as { $: JQueryStatic }).$.showError({ responseText: text }), responseText);
  // The words for an ended session stand in the middle here, and the text is shown like another
  // failure. Below, the text ends with them, and the window goes to the time-out page.
  await show('not logoned. at all');
  await show('<html><title>Runtime Error</title></html>');
  expect(await frame.locator('.alert-danger h4').allTextContents()).toEqual(['not logoned. at all', 'Runtime Error']);
  const sent = page.waitForRequest('**/PVQTimeout.aspx');
  // Leaving the page can destroy the frame while evaluate still runs in it, and that rejection is
  // expected. The wait for the request was begun earlier so as not to miss it.
  await Promise.all([sent, show('User A not logoned.').catch(() => {})]);
  expect(new URL((await sent).url()).pathname).toBe('/PVQTimeout.aspx');
});

test('a page without any field of the phone can call and write messages', async () => {
  const { frame } = await openDataPage({ DatabaseType: 'oracle' });
  expect(await frame.evaluate('[typeof makeAPhoneCall, typeof sendAMessage]')).toEqual(['function', 'function']);
  await frame.evaluate("sendAMessage = (...sent) => { $('body').text(sent) }; $('body').html($.getFormatValue('+46 1', {}, 'sms'))");
  await frame.getByRole('button', { name: 'SMS' }).click();
  await frame.getByRole('textbox', { name: 'SMS' }).fill('Here now');
  await frame.getByRole('button', { name: 'OK' }).click();
  await frame.getByText('+46 1,Here now').waitFor();
});
