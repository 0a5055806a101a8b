// Log-on, menu and password of phone pages, without a page kit.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { answered, tell } from '../../../test/support/tell';
import { noteLogon } from '../../data/reader';
import './helpers';
import { type Kit, setKit } from '../control/kit';
import './logon';
import './main';
import { menuMarkup } from './menu';
import './password';
import { call, start } from '../control/registry';
import type { Entry } from '../offline/entries';
import { owner } from '../offline/owner';
import { changeWaiting } from '../offline/store';

const told: string[] = [];
const visited: string[] = [];
// `showLoading` has to return a function, because the controls call it to end the display.
// `activePage` is the whole body, so a menu list in the document counts as still being looked at
// when its request fails.
setKit({
  activePage: () => document.body,
  changePage: (to) => void visited.push(`${to}`),
  openPopup: (popup) => void told.push(popup.textContent.trim()),
  showLoading: () => () => undefined,
  refresh: () => undefined,
} as Partial<Kit> as Kit);

/**
 * Read while the module loads, before `beforeEach` puts the address of a log-on page in its place.
 */
const here = window.location.href;

beforeEach(async () => {
  await tell('reset');
  told.length = 0;
  visited.length = 0;
  localStorage.clear();
  // The query is there to be seen again: `enter` appends it to the menu's address, hence
  // `main.html?p=1` in the tests.
  window.history.replaceState(null, '', '/mobile/logon.html?p=1');
});
afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
  // A developer ID left over would turn the following tests into previews, which take other
  // requests and skip the stored menu.
  Object.assign(window, { developerID: '' });
  window.history.replaceState(null, '', here);
});

/**
 * The lists are empty on purpose: `fillList` reads only a list without options. The `#error`
 * element makes the log-on page use the kit's pop-up, and so `told`, instead of `warn`.
 */
const LOGON = `<div class="tarn-logon"><label for="userID"></label><input id="userID"><input id="password">
  <div><select id="database"></select></div><div><select id="solution"></select></div></div><a class="logon"></a><div id="error"><p></p></div>`;

async function openLogon(): Promise<JQuery> {
  document.body.innerHTML = LOGON;
  start('logon', $('.tarn-logon'));
  // Both lists together have four options. Before they are there, `readFields` would take the
  // stored names instead of the selected ones.
  await vi.waitFor(() => expect($('#database option, #solution option')).toHaveLength(4));
  return $('.tarn-logon');
}
const type = (userID: string, password: string): void => {
  $('#userID').val(userID);
  $('#password').val(password);
};
/**
 * Keeps the requests whose first field has the value `logon`, and gives the text of their second
 * field.
 */
const logons = async (): Promise<string[]> =>
  (await tell<{ fields: [string, string][] }[]>('log')).flatMap(({ fields }) => (fields[0]?.[1] === 'logon' ? [fields[1][1]] : []));

describe('the log-on', () => {
  it('is refused, repeated and done once; the device keeps who it was, and no password', async () => {
    localStorage.setItem('uuid', 'phone');
    localStorage.setItem('orvo_password', "the former user's");
    const page = await openLogon();
    // Without a user ID this ends in the first message and sends nothing.
    call('logon', page, 'logon');
    type('Demo', 'wrong');
    call('logon', page, 'logon');
    await vi.waitFor(() => expect(told).toEqual(['UserID can not be empty.', 'User and password does not match']));
    expect(localStorage.getItem('userID')).toBe(null);
    type('Demo', 'demo');
    call('logon', page, 'logon');
    // The first call has already set `isUnderWay` before it returns, since no list is missing, so
    // this one does nothing.
    call('logon', page, 'logon');
    await vi.waitFor(() => expect(visited).toEqual(['main.html?p=1']));
    const sent = '{"userID":"Demo","password":"***","deviceID":"phone","database":"DW_CRUD","solution":"SOLUTION1"}';
    // One entry is the wrong attempt and one the right one. They read alike because the password
    // is masked; the empty user ID and the doubled call have left none.
    expect(await logons()).toEqual([sent, sent]);
    expect($('#password').val()).toBe('');
    // The time differs from run to run, so it is only checked to be positive. The rest is compared
    // as a whole, which also shows that `orvo_password` is gone: the stored user was not Demo.
    const { logonTime, ...kept } = { ...localStorage };
    const chosen = { database: 'DW_CRUD', solution: 'SOLUTION1' };
    expect([Number(logonTime) > 0, kept]).toEqual([
      true,
      { uuid: 'phone', onLineState: 'true', userID: 'Demo', logon: JSON.stringify(['demo', 'DW_CRUD', 'SOLUTION1']), ...chosen },
    ]);
  });

  it('goes to the database of the last time when the lists are still on their way', async () => {
    // Both lists stay empty, yet nothing is missing for `withLists`, because each has a stored
    // value that `readFields` falls back on. The failed reads at the start are not told.
    for (const name of ['getDatabases', 'getSolutions']) await tell('next', { match: name, times: 2, drop: true });
    Object.assign(localStorage, { database: 'DW_ARCHIVE', solution: 'SOLUTION1' });
    document.body.innerHTML = LOGON;
    start('logon', $('.tarn-logon'));
    type('demo', 'demo');
    call('logon', $('.tarn-logon'), 'logon');
    await vi.waitFor(() => expect([told, visited]).toEqual([[], ['main.html?p=1']]));
    expect(await logons()).toEqual(['{"userID":"demo","password":"***","database":"DW_ARCHIVE","solution":"SOLUTION1"}']);
  });

  it('asks for lists once more that a new device still lacks, and says why it can not go on without them', async () => {
    // One refusal meets the read at the start, the other the repeated read on log-on. The third
    // request gets the real list.
    await tell('next', { match: 'getDatabases', title: 'Busy', times: 2 });
    document.body.innerHTML = LOGON;
    start('logon', $('.tarn-logon'));
    await answered('getSolutions');
    type('demo', 'demo');
    call('logon', $('.tarn-logon'), 'logon');
    await vi.waitFor(() => expect(told).toEqual(['Busy']));
    // `withLists` goes on only when all missing lists have come. Its failure clears `isUnderWay`,
    // so the next call can try again.
    expect(await logons()).toEqual([]);
    call('logon', $('.tarn-logon'), 'logon');
    await vi.waitFor(() => expect(visited).toEqual(['main.html?p=1']));
    expect(await logons()).toEqual([expect.stringContaining('"database":"DW_CRUD","solution":"SOLUTION1"')]);
  });

  it('lets only the stored user in without a network', async () => {
    const page = await openLogon();
    localStorage.setItem('userID', 'demo');
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    type('anna', 'anna');
    call('logon', page, 'logon');
    expect([told, visited]).toEqual([['Lost Internet connection!'], []]);
    noteLogon(['emi', 'DW_CRUD', 'SOLUTION1']); // a developer, whom the device doesn't keep
    // Case doesn't matter in the comparison: DEMO is let in as the stored demo, whose spelling in
    // the store stays as it was.
    type('DEMO', 'x');
    call('logon', page, 'logon');
    expect([visited, localStorage.getItem('onLineState'), localStorage.getItem('userID')]).toEqual([['main.html?p=1'], 'false', 'demo']);
    expect(owner()).toContain('demo');
  });

  // The columns are the name, the server's answer, the messages told and the resulting
  // `onLineState`. It stays null where the log-on is refused, since `enter` is never reached; then
  // no page change is expected either.
  test.each([
    ['a known device', { text: '' }, [], 'true'],
    ['a device that the server refuses', { text: 'Not known' }, ['Not known'], null],
    ['a refusal as an error page', { title: 'Locked' }, ['Locked'], null],
    ['a server that does not answer', { drop: true }, [], 'false'],
  ])('by device: %s', async (_, answer, messages, state) => {
    const page = await openLogon();
    // No user is stored yet, so this call returns before it asks the server.
    call('logon', page, 'deviceLogon', 'phone');
    localStorage.setItem('userID', 'demo');
    await tell('next', { match: 'checkDevice', times: 2, ...answer }); // browsers ask once more by themselves
    call('logon', page, 'deviceLogon', 'phone');
    await vi.waitFor(() => expect([told, localStorage.getItem('onLineState')]).toEqual([messages, state]));
    expect(visited).toHaveLength(state ? 1 : 0);
  });

  it('of previews goes elsewhere, with the database of the page', async () => {
    Object.assign(window, { developerID: 'dev', database: 'D', solution: 'S' });
    document.body.innerHTML = LOGON;
    start('logon', $('.tarn-logon'));
    expect($('#database').is(':visible')).toBe(false);
    type('demo', 'demo');
    // The match names the fields too: `database` is the page's own global value D, and the device
    // ID is empty because no `uuid` is stored.
    await tell('next', { match: 'SystemHandler.ashx?type=LogOn userID=demo&password=***&deviceID=&database=D', text: '' });
    call('logon', $('.tarn-logon'), 'logon');
    await vi.waitFor(() => expect(visited).toHaveLength(1));
  });
});

test('the menu has groups of one level, entries without a group, and text as text', () => {
  const item = (MENUID: string, PARENT: string | null, more: object = {}) => ({
    MENUID,
    PARENT,
    CAPTION: MENUID,
    PACKAGE: 'a',
    FORM: 'b',
    ...more,
  });
  // Group comes first although Child precedes it, as only entries without a parent start a line or
  // group. Deep is dropped because its parent is itself a child, and Empty because it has neither
  // children nor a package.
  document.body.innerHTML = menuMarkup([
    item('Child', 'Group', { ITEMPARAM: 'a=1&b=x y' }),
    item('Group', '', { PACKAGE: '' }),
    item('Deep', 'Child'),
    item('<i>One</i>', null, { PACKAGE: '..', FORM: "it's?" }),
    item('Empty', '', { PACKAGE: null }),
  ]);
  const shown = $('li')
    .get()
    .map((entry) => [entry.textContent, $(entry).find('a').attr('href')]);
  expect(shown).toEqual([
    ['Group', undefined],
    ['Child', 'a/b.html?a=1&b=x%20y'],
    ['<i>One</i>', "../it's%3F.html"],
  ]);
});

describe('the menu page', () => {
  const openMenu = (): void => {
    document.body.innerHTML = '<div class="tarn-main"><ul id="menu"><li>Own</li></ul></div><a class="btn_message"></a>';
    start('main', $('.tarn-main'));
  };
  const captions = (): string[] =>
    $('#menu li')
      .get()
      .map(({ textContent }) => textContent);
  // Stores who is logged on, then notes it as the log-on page does; the stored menu and `owner()`
  // depend on this reader.
  const keep = (userID: string): void => {
    for (const [name, value] of Object.entries({ userID, database: 'DW_CRUD', solution: 'SOLUTION1' })) localStorage.setItem(name, value);
    noteLogon();
  };

  it('replaces its own entries alone, and keeps them for their reader, not for the next one', async () => {
    await tell('user', { user: 'demo' });
    keep('demo');
    openMenu();
    await vi.waitFor(() => expect(captions()).toContain('Customers'));
    const first = captions();
    // Started again on the same element, the control must replace the entries it added before, not
    // append them twice. Both rounds of answers are awaited before comparing.
    start('main', $('.tarn-main'));
    await answered('getMenus', 2);
    await answered('getMessageCount', 2);
    expect(captions()).toEqual(first);
    expect($('.btn_message span')).toHaveLength(1);

    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    openMenu();
    expect(captions()).toEqual(first);
    keep('anna');
    openMenu();
    expect(captions()).toEqual(['Own']);
    keep('DEMO');
    openMenu();
    expect(captions()).toEqual(first);
  });

  it('says how many changes wait on the device before it logs off', async () => {
    await tell('user', { user: 'demo' });
    const change = { source: { remoteName: '', tableName: '' }, place: '', address: '', kind: 'updated', row: {} } as const;
    const entries: Entry[] = [];
    // `owner()` names the reader noted last, so `keep` has to come first. The loop ends with demo,
    // who therefore has one of the two waiting changes: the question says 1, not 2.
    for (const id of ['anna', 'demo']) {
      keep(id);
      entries.push({ ...change, id, owner: owner(), keys: [], fields: [], masters: [] });
    }
    await changeWaiting(() => entries);
    const asked = vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValue(true);
    openMenu();
    await answered('getMenus'); // one that came after the log-off would lead away from the tests
    const logOut = (): unknown => call('main', $('.tarn-main'), 'logout');
    // The first answer to the question is no and leaves the page as it is; the second is yes and
    // leads to the log-on page.
    for (const _ of 'ab') await logOut();
    await changeWaiting(() => []);
    expect([asked.mock.calls.length, asked.mock.calls[0][0], visited]).toEqual([
      2,
      expect.stringContaining('not sent: 1.'),
      ['logon.html'],
    ]);
    // The request returned here never reports an end. The log-off must get past it, and with no
    // change waiting it asks no question.
    vi.spyOn(IDBObjectStore.prototype, 'get').mockReturnValue({} as IDBRequest); // some browsers' stores hang
    await logOut();
    expect(visited).toHaveLength(2);
  });

  it('of previews comes from elsewhere, and is not kept', async () => {
    Object.assign(window, { developerID: 'dev' });
    const MENUTABLE1 = [{ CAPTION: 'B', FORM: 'b' }];
    // A has entries and becomes a heading above B, C is a link of its own, and D is left out
    // because its `MODULETYPE` is not M.
    const menu = [{ MODULETYPE: 'M', CAPTION: 'A', FORM: 'a', MENUTABLE1 }, { MODULETYPE: 'M', CAPTION: 'C', FORM: 'c' }, { CAPTION: 'D' }];
    await tell('next', { match: 'SystemHandler.ashx?type=MenuTables mode=Runtime', text: JSON.stringify(menu) });
    openMenu();
    await vi.waitFor(() => expect(captions()).toEqual(['Own', 'A', 'B', 'C']));
    expect([$('#menu a').last().attr('href'), localStorage.getItem('MainMenu')]).toEqual(['dev/c.html', null]);
  });

  it('says when the server does not answer, and shows what it has kept', async () => {
    await tell('next', { match: 'getMenus', times: 2, drop: true });
    openMenu();
    await vi.waitFor(() => expect(told).toEqual(['Lost Internet connection!']));
    // `onLineState` stays true, as only a refusal by a server that answers sets it to false and
    // leads to the log-on page.
    expect([captions(), localStorage.getItem('onLineState')]).toEqual([['Own'], 'true']);
  });
});

it('a password is changed once, and every refusal is told', async () => {
  await tell('user', { user: 'demo' });
  localStorage.setItem('userID', 'Demo');
  document.body.innerHTML = '<div class="tarn-password"><input id="opassword"><input id="npassword"><input id="cpassword"></div>';
  const change = (...values: string[]): void => {
    $('input').each((at, field) => void $(field).val(values[at]));
    call('changePassword', $('.tarn-password'), 'change');
  };
  vi.spyOn(window, 'alert').mockImplementation((text) => void told.push(text));
  // Each try takes the latest message out of `told`, so the empty list at the end proves that no
  // message came twice or unexpectedly.
  const said = (text: string) => vi.waitFor(() => expect(told.pop()).toBe(text));
  change('demo', 'other', 'Other');
  await said('Password not match.');
  change('wrong', 'other', 'other');
  await said('Password modified failed.');
  change('demo', 'x', 'x');
  await said('The new password needs at least 4 characters.');
  await tell('next', { match: 'ChangePassword', title: 'Closed' });
  change('demo', 'other', 'other');
  await said('Closed');
  await tell('next', { match: 'ChangePassword', lose: true });
  change('demo', 'other', 'other');
  await said('Lost Internet connection!');
  change('demo', 'other', 'other');
  // Ignored while the first change is under way, so there is one success message and one page
  // change.
  call('changePassword', $('.tarn-password'), 'change');
  await said('Password modified successfully.');
  expect([visited, $('#npassword').val(), told]).toEqual([['main.html'], '', []]);
});
