// Push messages on phone pages: the user's list, what is sent, and what arrives while a page is open.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { answered, arrived, hold, release, tell } from '../../../test/support/tell';
import * as mobileKit from '../../kit/mobile';
import type { Phone, PushEvents } from '../../platform/phone';
import '../control/enabling';
import '../form';
import '../grid';
import '../pages/helpers';
import { setKit } from '../control/kit';
import '../pages/main';
import '../texts/messages';
import { call, start } from '../control/registry';
import '.';

// Before any test opens a page, since the controls take their loading signs and popups from this
// kit.
setKit(mobileKit);
const port = (globalThis as unknown as { phonePort(): Phone }).phonePort();
let alerts: string[];

beforeEach(async () => {
  localStorage.clear();
  await tell('reset', { user: 'demo' });
  await tell('query', { sql: 'DELETE FROM MESSAGES' });
  alerts = [];
  // Keeps the text and resolves at once, so code that awaits the alert goes on without anybody
  // pressing OK.
  vi.spyOn(port.dialogs, 'alert').mockImplementation(async (text) => void alerts.push(text));
});
afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
});

/**
 * Stores messages for the user demo. Status N, the default, is a new message, and an empty address
 * leads nowhere.
 */
async function store(...messages: [text: string, time: number, status?: string, address?: string][]): Promise<void> {
  for (const [text, time, status = 'N', address = ''] of messages)
    await tell('query', { sql: "INSERT INTO MESSAGES VALUES ('demo', ?, ?, ?, ?)", values: [text, `${time}`, status, address] });
}

const list = (): JQuery => $('#page .tarn-msgpush');
/**
 * A star stands for the picture of a new message. Text and time follow each other without a space:
 * a new message A with time 1 reads "* A1".
 */
const shown = (): string[] =>
  $('#message .link')
    .get()
    .map((link) => `${$(link).find('img').length ? '* ' : ''}${link.textContent}`);

/**
 * The options in the markup matter to the test that sends a message; the list makes no use of
 * them.
 */
function open(): void {
  document.body.innerHTML = `<div data-role="page" id="page"><a class="menu"></a>
    <div class="tarn-msgpush" tarnic-options="users:'anna',body:'old',getBodyFunction:'no'"><ul id="message" data-role="listview"></ul></div></div>`;
  mobileKit.changePage('#page');
  start('msgPush', list());
}

describe('the list', () => {
  test('shows texts as they are, marks the new ones, and opens pages alone', async () => {
    // The script address must not reach the link, which gets "#" instead. The small n of the
    // second message counts as read, so it has no star.
    await store(['<b>A</b>', 20240102030405, 'N', 'javascript:alert(1)'], ['B', 20240102030404, 'n', 'orders.html?a=1&b=2']);
    open();
    await vi.waitFor(() => expect(shown()).toEqual(['* <b>A</b>2024/01/02 03:04:05', 'B2024/01/02 03:04:04']));
    const links = $('#message .link');
    expect(links.get().map((link) => [link.getAttribute('href'), link.getAttribute('rel')])).toEqual([
      ['#', null],
      ['orders.html?a=1&b=2', 'external'],
    ]);
    expect([$('a.menu').text(), $('#message li').first().text()]).toEqual(['Menu', 'Mesage']);
    // Pressing the first link stays on the page, and its star is gone before the server has
    // answered.
    links[0].click();
    expect(shown()[0]).toBe('<b>A</b>2024/01/02 03:04:05');
    await answered('mode=readMessage&datetime=20240102030405');
  });

  test('a message goes when the server has deleted it, one with each tap; a refusal is told', async () => {
    await store(['A', 3], ['B', 2], ['C', 1]);
    open();
    await vi.waitFor(() => expect(shown().length).toBe(3));
    // These two come at once, long after the browser's own press.
    const press = (at: number): JQuery => $('#message .delete').eq(at).trigger('click');
    // The first deletion is refused, so A must still be there for the next press.
    await tell('next', { match: 'deleteMessages', title: 'Not now' });
    $('#message .delete')[0].click();
    await vi.waitFor(() => expect($('#errorPopup').text()).toBe('Not now'));
    press(0);
    // Follows within 400 ms and is taken for the rest of a double tap. B stays on the page and in
    // the table.
    press(1);
    await vi.waitFor(() => expect(shown()).toEqual(['* B2', '* C1']));
    expect(await tell('query', { sql: 'SELECT MESSAGE FROM MESSAGES' })).toEqual([{ MESSAGE: 'B' }, { MESSAGE: 'C' }]);
  });

  test('an older answer is not shown, and neither are those of a user who has gone', async () => {
    await store(['A', 1]);
    await hold('getMessages');
    open();
    // The first read has to be with the server before the text changes and the second one starts.
    await arrived();
    await tell('query', { sql: "UPDATE MESSAGES SET MESSAGE = 'B'" });
    call('msgPush', list(), 'load');
    await vi.waitFor(() => expect(shown()).toEqual(['* B1']));
    await tell('query', { sql: "UPDATE MESSAGES SET MESSAGE = 'C'" }); // for the first one, which is answered only now
    // The first read now brings C. Seeing B afterwards shows that it was dropped, not that it was
    // still on its way.
    await release();
    await answered('getMessages', 2);
    expect(shown()).toEqual(['* B1']);

    await hold('getMessages');
    call('msgPush', list(), 'load');
    // Out of the page the list is no longer connected, which is enough to make the read unwanted,
    // though no newer one was started.
    const former = $('#message').detach();
    await tell('user', { user: 'anna' });
    await release();
    await answered('getMessages', 3);
    // The loading sign must go even when the answer is not shown.
    expect([former.text(), $('.ui-loading').length]).toEqual(['', 0]);
  });
});

test('a message is sent with what the page says and the phone keeps', async () => {
  open();
  localStorage.apn_type = 'production';
  Object.assign(window, { text: () => 'Hello & "you"' });
  // Sets the sources against each other: getBodyFunction given here beats the one in the markup,
  // and its text replaces the body "old". For apn_type the value kept on the phone beats the x
  // given here.
  call('msgPush', list(), 'send', { getBodyFunction: 'text', paras: 'a.html', apn_type: 'x' });
  await answered('PushHandler');
  const log = await tell<{ path: string; fields: [string, string][] }[]>('log');
  // The log holds the fields as pairs; as an object they can be compared by name. A setting that
  // the phone does not have is expected as empty text.
  const sent = Object.fromEntries(log.find(({ path }) => path.includes('PushHandler'))?.fields ?? []);
  expect(sent).toMatchObject({ users: 'anna', body: 'Hello & "you"', paras: 'a.html', apn_type: 'production', p12_file_path: '' });
  expect($('.ui-loading').length).toBe(0);
});

interface PageFunctions {
  registerDevice(): void;
  onNotification(event: object): Promise<void>;
}
/**
 * Importing the push folder has put these functions on the window, where page scripts would call
 * them.
 */
const page = window as unknown as PageFunctions;

/** The page's orvoApp.xml has this one setting; the others are empty. */
function serveSettings(name: string, value: string): void {
  const names = ['server_api_key', 'p12_file_password', 'sender_id', 'p12_file_path', 'apn_acvive', 'apn_type', 'gcm_active'];
  const file = `data:text/xml,<a>${names.map((one) => `<${one}>${one === name ? value : ''}</${one}>`).join('')}</a>`;
  // Taken before the spy is set. Looked up inside it, open would be the spy itself and call itself
  // without end.
  const { open } = XMLHttpRequest.prototype;
  // A function and not an arrow, because this must be the request that is being opened. Other
  // addresses than orvoApp.xml pass unchanged.
  vi.spyOn(XMLHttpRequest.prototype, 'open').mockImplementation(function (this: XMLHttpRequest, method: string, address: string | URL) {
    open.call(this, method, address === 'orvoApp.xml' ? file : address, true);
  });
}

describe('this phone', () => {
  // The last column is what the log-on control is told, or undefined where push must not start.
  // The setting has to be exactly "true", and each platform looks at its own: gcm_active does
  // nothing on iOS.
  test.each([
    ['Android', 'gcm_active', 'true', ['regID', 'id-1']],
    ['Android', 'gcm_active', 'True', undefined],
    ['iOS', 'apn_acvive', 'true', ['tokenID', 'id-1']],
    ['iOS', 'gcm_active', 'true', undefined],
  ])('%s with %s "%s" is registered: %j', async (platform, name, value, sent) => {
    vi.spyOn(port.device, 'platform', 'get').mockReturnValue(platform);
    serveSettings(name, value);
    // Stays undefined if start is not called, and then the optional calls below do nothing and no
    // alert is expected.
    let events: PushEvents | undefined;
    vi.spyOn(port.push, 'start').mockImplementation((given) => {
      events = given;
    });
    const report = vi.fn();
    // The report to the log-on control arrives here, so its arguments can be checked without a
    // log-on page.
    Object.assign($.fn, { logon: (...given: unknown[]) => report(...given) });
    page.registerDevice();
    await vi.waitFor(() => expect(localStorage[name]).toBe(value));
    expect(!!events).toBe(!!sent);
    events?.registration({ registrationId: 'id-1' });
    if (sent) expect(report).toHaveBeenCalledWith('registerDevice', { [sent[0]]: sent[1] });
    events?.error({ message: 'No service' });
    const additionalData = { foreground: false, coldstart: true };
    events?.notification({ message: 'Text', title: 'Title', additionalData });
    // On iOS the alert is the bare message. On Android a cold start outside the foreground puts
    // the words for a started app before title and text.
    const told = platform === 'iOS' ? 'Text' : 'OrvoApp新執行Title:\n\nText';
    expect(alerts).toEqual(sent ? ['errorHandler-error = No service', told] : []);
  });

  test('a message waits until nobody types', async () => {
    serveSettings('gcm_active', 'true');
    vi.spyOn(port.device, 'platform', 'get').mockReturnValue('Android');
    const started = vi.spyOn(port.push, 'start').mockReturnValue();
    page.registerDevice();
    await vi.waitFor(() => expect(started).toHaveBeenCalledOnce());
    const frame = document.body.appendChild(document.createElement('iframe'));
    // Called through the frame's window. As long as it returns 5 the message has to wait, and more
    // than three calls show that it is asked again and again.
    const restOfEntry = vi.fn(() => 5);
    Object.assign(frame.contentWindow as Window, { restOfEntry });
    // The handlers are taken from what start was called with, so the test can play the part of the
    // push service.
    started.mock.calls[0][0].notification({ message: 'New', title: '', additionalData: { foreground: true, coldstart: false } });
    await vi.waitFor(() => expect(restOfEntry.mock.calls.length).toBeGreaterThan(3));
    expect(alerts).toEqual([]);
    // Zero ends the waiting, and the held message is shown once.
    restOfEntry.mockReturnValue(0);
    await vi.waitFor(() => expect(alerts).toHaveLength(1));
  });

  test('a message about an item leaves an open form alone', async () => {
    document.body.innerHTML = `<div data-role="page" id="list"></div><div data-role="page" id="edit"><div class="tarn-form"
      tarnic-options="remoteName:'sBasic.Customers',tableName:'Customers'"><input tarnic-options="field:'City'"></div></div>`;
    const form = $('.tarn-form');
    start('form', form, { viewPage: '#list' });
    // Editing gives the form a status other than view, which is what isFilling looks for.
    call('form', form, 'editRow', { City: 'Kiel' });
    // Both foreground and listID are needed, or onNotification would stop after the alert on
    // either page.
    const message = { event: 'message', foreground: true, payload: { title: 'T', body: 'B', listID: 'L', flowpath: 'F' } };
    mobileKit.changePage('#edit');
    await page.onNotification(message);
    // The message itself is shown over the open form; what must not happen is the move to the
    // item.
    expect(alerts).toEqual(['OrvoApp是目前在前景執行的APP\n\nT:\n\nB']);
    mobileKit.changePage('#list');
    await page.onNotification(message);
    await answered('ToDoList');
    const asked = (await tell<{ path: string }[]>('log')).filter(({ path }) => path.includes('Flow2'));
    // One request for two messages: the one on the list page. With the form open nothing was
    // asked, as openItem returns before it sends.
    expect(asked.length).toBe(1);
  });
});
