import { beforeEach, expect, test, vi } from 'vitest';
import { tell } from '../../../test/support/tell';
import '../handlers';
import { installWebLogon } from '../weblogon';
import { installLogonPage } from './page';

beforeEach(async () => {
  await tell('reset', {});
  sessionStorage.clear();
  localStorage.clear();
});

const sent = async () =>
  (await tell<{ path: string; fields: [string, string][] }[]>('log')).filter(({ path }) => !path.startsWith('/test'));

test('a developer chooses a database; a log-on that is refused tells why, and an incomplete form sends nothing', async () => {
  document.body.innerHTML = `<form id="devlogon"><input id="user" name="user" required><input id="password" name="password" type="password">
    <input name="company" value="A"><select id="database" name="database"></select></form><div id="result"></div>`;
  installLogonPage();
  const form = document.querySelector('form') as HTMLFormElement;
  await vi.waitFor(() => expect(form.database).toHaveTextContent('DW_CRUDDW_ARCHIVE'));
  form.database.value = 'DW_ARCHIVE';
  window.devlogon();
  expect(document.querySelector('.progress-box')).toBeNull();
  expect((await sent()).some(({ fields }) => fields.some(([name]) => name === 'dev'))).toBe(false);
  form.user.value = 'Dev';
  const result = document.getElementById('result');
  for (const [message, shown] of [
    ['userNotFound', 'User not found'],
    ['No <licence>', 'No <licence>'],
  ]) {
    await tell('next', { match: 'dev=true', text: JSON.stringify({ message }) });
    form.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    expect(document.querySelector('.progress-box')?.textContent).toBe('Please wait Logoning...');
    await vi.waitFor(() => expect(result?.textContent).toBe(shown));
    expect(document.querySelector('.progress-box')).toBeNull();
  }
  const request = (await sent()).find(({ fields }) => fields.some(([name]) => name === 'dev'));
  expect(request?.fields.map(([name]) => name)).toEqual(expect.arrayContaining(['user', 'company', 'mode', 'dev', 'locale']));
  expect(request?.fields).toContainEqual(['database', 'DW_ARCHIVE']);
  expect(sessionStorage.getItem('clientInfo')).toBeNull();
});

test('a device logs on by itself only when its user is known', async () => {
  const send = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(() => undefined);
  window.deviceLogon('D1');
  expect(send).not.toHaveBeenCalled();
  Object.assign(localStorage, { userID: 'DEMO', database: 'DW_CRUD', solution: 'S' });
  window.deviceLogon('D1');
  expect(send.mock.calls).toEqual([['mode=checkDevice&userID=demo&deviceID=D1&database=DW_CRUD&solution=S&developerID=']]);
  send.mockRestore();
});

test('a new captcha empties its field; a server page ends the session when it opens', async () => {
  document.body.innerHTML = '<form id="logon"><img id="captchaImg" alt=""><input id="captcha" value="old"></form>';
  window.changecCaptcha();
  expect(document.querySelector('img')?.src).toMatch(/\/captcha\.png\?_\d+$/);
  expect(document.querySelector('input')?.value).toBe('');

  sessionStorage.setItem('clientInfo', '{}');
  const requests: [string, unknown][] = [];
  const open = vi
    .spyOn(XMLHttpRequest.prototype, 'open')
    .mockImplementation((_method: string, url: string | URL) => void requests.push([`${url}`, 0]));
  vi.spyOn(XMLHttpRequest.prototype, 'setRequestHeader').mockImplementation(() => undefined);
  const send = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest, body) {
    requests[requests.length - 1][1] = body;
    Object.defineProperties(this, { status: { value: requests.length === 1 ? 500 : 200 }, responseText: { value: '' } });
    this.onload?.(new ProgressEvent('load'));
  });
  installWebLogon();
  await vi.waitFor(() => expect(requests).toEqual([['../logon', 'mode=logoff']]));
  expect(sessionStorage.getItem('clientInfo')).toBe('{}');
  window.logoff();
  expect(sessionStorage.getItem('clientInfo')).toBeNull();
  for (const spy of [open, send]) spy.mockRestore();
  vi.restoreAllMocks();
});
