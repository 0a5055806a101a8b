// What the older build does otherwise than the live one, over the development server.
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { tell } from '../../../test/support/tell';
import { home } from '../../core/adapter/home';
import { startAdapter } from '../../core/adapter/start';
import type { Phone } from '../../platform/phone';
import '../../bundles/core';
import '../../bundles/older';

interface Sent {
  path: string;
  fields: [string, string][];
}
const page = window as unknown as { getClientInfo(key: string): unknown; databaseType: string; phonePort(): Phone };
/**
 * The path is set last, so a field of the same name can't replace it. Of fields sent twice under
 * one name the last one counts.
 */
const requests = async (): Promise<{ path: string; [field: string]: string }[]> =>
  (await tell<Sent[]>('log')).map(({ path, fields }) => ({ ...Object.fromEntries(fields), path }));
const client = (record: object): void => sessionStorage.setItem('clientInfo', JSON.stringify(record));

beforeEach(() => tell('reset', { user: 'demo' }));
// The device's data come from `localStorage` and the client record from `sessionStorage`; what one
// test leaves there would change the requests and answers of the next.
afterEach(() => {
  vi.restoreAllMocks();
  sessionStorage.clear();
  localStorage.clear();
  document.body.textContent = '';
});

it('every data request names the device, also when nothing is known of it', async () => {
  const customer = { CustomerID: 'NEW1', CompanyName: 'New' };
  // Turns a call with a final callback into a promise, so that the requests go out one after
  // another and the log has a fixed order.
  const run = (work: (end: () => void) => void): Promise<void> => new Promise(work);
  const all = async (): Promise<void> => {
    await run((end) => $.loadData('sBasic.Region', {}, undefined, undefined, end));
    await run((end) => $.exportData('sBasic.Region', { columns: '[]' }, undefined, undefined, end));
    await run((end) => $.updateData('sBasic.Customers', [{ table: 'Customers', inserted: [customer] }], true, undefined, undefined, end));
    await run((end) => $.addLock('sBasic.Region', 'RegionID', { RegionID: 1 }, 'edit', () => end()));
    await run((end) => $.removeLock('sBasic.Region', 'RegionID', [{ RegionID: 1 }], end));
    $.callSyncMethod('sBasic', 'echo', { a: 1 });
  };
  await all();
  // Six calls make seven requests, because `updateData` asks about duplicates before it updates.
  // `loadData` sends no mode, hence "undefined". The three commas separate four device values, all
  // of them unknown here.
  expect((await requests()).map(({ mode, cordovaP }) => `${mode} ${cordovaP}`)).toEqual([
    'undefined ,,,',
    'export ,,,',
    'duplicate ,,,',
    'update ,,,',
    'addLock ,,,',
    'removerecordlock ,,,',
    'method ,,,',
  ]);
  // Three of the four values are now known; the third place stays empty but keeps its comma, which
  // gives "u1,demo,,S".
  for (const [name, value] of Object.entries({ uuid: 'u1', userID: 'demo', solution: 'S' })) localStorage.setItem(name, value);
  $.callSyncMethod('sBasic', 'echo', {});
  expect((await requests()).pop()?.cordovaP).toBe('u1,demo,,S');
});

it('of a condition the given text and what is contained travel encoded', () => {
  const item = (field: string, operator: string, value: string) => ({ field, operator, value, dataType: 'string' });
  // For B the whole pattern %5%% is encoded, its own percent signs included: each becomes %25,
  // which gives %255%25%25. C, which looks for a beginning, keeps 5%% as it is, and D only has its
  // quote doubled. The given text is encoded inside its brackets.
  expect($.getWhereStr('A = 1', [item('B', '%%', '5%'), item('C', '%', '5%'), item('D', '=', "O'Neil")] as never)).toBe(
    "(A%20%3D%201) AND B like '%255%25%25' AND C like '5%%' AND D='O''Neil'",
  );
});

it('client information comes from the stored record, and from the server only without one', async () => {
  client({ UserID: 'demo', firm: { name: 'Pine' } });
  // "firm.name" is followed step by step into the record. For "firm.a.b" the step to `a` finds
  // nothing, and the next one answers undefined instead of throwing. A key that the record lacks
  // is undefined too and isn't asked of the server, as the empty log shows.
  expect(['UserID', 'firm.name', 'firm.a.b', '_USERCODE'].map(page.getClientInfo)).toEqual(['demo', 'Pine', undefined, undefined]);
  expect(await requests()).toEqual([]);
  sessionStorage.clear();
  expect(page.getClientInfo('_USERCODE')).toBe('demo');
  expect(await requests()).toMatchObject([{ type: 'clientinfo', key: '_USERCODE' }]);
});

it('the data handler computes default values and checks', async () => {
  expect($.getDefaultValue("remote['currentUser']")).toBe('demo');
  expect($.validate("remote['checkCity','']", 'Bad Ö')).toBeTypeOf('string');
  // The values are encoded with `encodeURI`, which leaves the colon between name and value alone;
  // `encodeURIComponent` would make it %3A. The Ö travels as its two UTF-8 bytes, %C3%96.
  expect(await requests()).toMatchObject([
    { path: '/handler/JqDataHandle.ashx', mode: 'default', method: '%7B%22field%22:%22currentUser%22%7D' },
    { path: '/handler/JqDataHandle.ashx', mode: 'validate', method: 'checkCity', value: 'Bad%20%C3%96' },
  ]);
});

it('asks for the kind of database at every start, and keeps what it knows without an answer', async () => {
  client({ DatabaseType: 'oracle' });
  page.databaseType = 'oracle';
  // Makes the first start's question fail, so `learnDatabaseType` falls back on the value already
  // there. The second start gets a real answer, which replaces it.
  await tell('next', { match: 'databasetype', title: 'Gone' });
  startAdapter();
  expect(page.databaseType).toBe('oracle');
  startAdapter();
  expect(page.databaseType).toBe('sqlite');
  expect(home.address()).toBe(`../main.html?${window.top?.location.search}`);
});

it('device fields take larger pictures under their own name, and fewer kinds of code', async () => {
  const port = page.phonePort();
  // The picture comes back without a name, so the name sent with the upload has to come from the
  // text of the field.
  const take = vi.spyOn(port.camera, 'take').mockResolvedValue({ address: '', name: '', content: new Blob(['x']) });
  const upload = vi.spyOn(port.transfer, 'upload').mockResolvedValue('{"ret":1,"message":"No"}');
  const scan = vi.spyOn(port.scanner, 'scan').mockResolvedValue({ text: '', cancelled: true });
  const alert = vi.spyOn(window, 'alert').mockReturnValue();
  const fields = $('<p><input value="C:\\fakepath\\desk.jpg"></p><p><input></p><p><input></p>').appendTo(document.body).find('input');
  fields.eq(0).capture({});
  fields.eq(1).scan({});
  fields.eq(2).call({});
  // The first two buttons belong to capture and scan; the third, of the call field, is left for
  // the end.
  const press = () => $('.input-group-btn button').slice(0, 2).trigger('click');
  const address = window.location.href;
  window.history.replaceState(null, '', '?localhost:'); // as in an emulator
  press();
  // The address is put back before anything is expected, so that a failure here doesn't leave
  // later tests in an emulator.
  window.history.replaceState(null, '', address);
  expect(alert.mock.calls).toEqual([["Web browser or Chrome/Ripple emulator don't support capture."]]);
  // An empty text means that nothing stands in the way, so this press reaches the camera whatever
  // the test browser is taken for.
  vi.spyOn($.fn.capture.defaults, 'unsupported').mockReturnValue('');
  press();
  await vi.waitFor(() => expect(upload).toHaveBeenCalled());
  expect(take.mock.calls[0][0]).toEqual({ quality: 100, width: 800, height: 800, allowEdit: false, saveToAlbum: false });
  // The default `fileName` cuts "C:\fakepath\" off the field's text and leaves "desk.jpg"; an
  // empty field would give "test".
  expect(upload.mock.calls[0][2]).toEqual({ fileName: 'desk.jpg' });
  expect(scan.mock.calls[0][1]).toEqual(['QR_CODE', 'PDF_417', 'CODE_128', 'CODABAR']);
  const call = $('.input-group-btn button').eq(2);
  fields.eq(2).call('readonly', true);
  expect(call.is(':visible')).toBe(false);
  fields.eq(2).call('readonly', false);
  expect(call.is(':visible')).toBe(true);
});

it('an item may be edited only when it was opened from the to-do list', () => {
  vi.spyOn($, 'loadData').mockReturnValue();
  const grid = $(
    '<div class="table-responsive"><table data-options="remoteName:\'sBasic.Region\',parentObject:\'x\'"><thead><tr><th></th></tr></thead></table></div>',
  )
    .appendTo(document.body)
    .find('table');
  grid.datagrid('init');
  const edits = (openStatus?: string): unknown => {
    // The address carries only a key; the parameters themselves, `openStatus` among them, lie in
    // `sessionStorage` under it.
    window.history.replaceState(null, '', '?p=0a0a0a0a');
    sessionStorage.setItem('0a0a0a0a', JSON.stringify({ NAVIGATOR_MODE: '2', openStatus }));
    grid.datagrid('flowOpened', {});
    return grid.datagrid('options').editCommandVisible;
  };
  const address = window.location.href;
  expect([edits('todo'), edits('history'), edits()]).toEqual([true, false, false]);
  window.history.replaceState(null, '', address);
});

it('all push messages can be deleted at once; carousels take their pictures from the files folder', async () => {
  const confirm = vi.spyOn(window, 'confirm').mockReturnValue(true);
  await tell('query', { sql: "INSERT INTO MESSAGES VALUES ('demo', 'Text', '20240102030405', 'N', 'PVQ/a.html')" });
  const control = $('<p>');
  control.msgPush('init');
  control.msgPush('load');
  await vi.waitFor(() => expect($('#message').text()).toContain('PVQ/a.html 2024/01/02 03:04:05'));
  expect($('#btnRemoveAll').text()).toBe('Delete All ');
  $('#btnRemoveAll').trigger('click');
  await vi.waitFor(() => expect($('#message').children().length).toBe(0));
  // Deleting loads the list again, and the older `load` opens the dialog for an empty list too, so
  // it is still visible.
  expect([confirm.mock.calls, $('#messageModal').is(':visible')]).toEqual([[['Do?']], true]);
  // Without a folder its place between the slashes is empty, hence two in a row; the space in the
  // name becomes %20.
  expect($.fn.carousels.defaults.imageAddress('a b.png')).toBe('../Files//a%20b.png');
});
