/*
 * Runs the development server in test mode on a free port and talks to it over HTTP, as its
 * clients do. One server lasts for the whole run, while a new visitor and a reset before each test
 * keep changes of one test out of the next. Tests of a restart start servers of their own on a
 * data file. Expected values are mostly exact texts, because clients compare them word by word.
 */
import { constants, publicEncrypt } from 'node:crypto';
import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { type RunningServer, startServer } from './app.ts';
import type { Row } from './database.ts';
import { Visitor } from './testClient.ts';

const P = '/handler/PVQHandler.ashx';
const Y = '/handler/SystemHandle.ashx';
const H = '/handler/JqDataHandle.ashx';
/**
 * Stands in for the built app, and later also holds the data file of the restart test and the
 * style sheet of the compression test.
 */
const folder = mkdtempSync(join(tmpdir(), 'server-test-'));
let server: RunningServer;
let demo: Visitor;

// The log-on page is made from index.html, so a bare one must lie there. The origins given here
// replace the default ones.
beforeAll(async () => {
  writeFileSync(join(folder, 'index.html'), '<form id="logon"></form>');
  server = await startServer({ port: 0, testMode: true, www: folder, origins: ['http://phone.test'] });
});
// The server goes first, so that nothing is served from the folder while it is removed.
afterAll(async () => {
  await server.close();
  rmSync(folder, { recursive: true });
});
// Most tests go straight on as "demo" without a log-on, so the reset has to leave this visitor
// with a session of that user.
beforeEach(async () => {
  demo = new Visitor(server.url);
  await demo.test('reset', { user: 'demo' });
});

describe('log-on', () => {
  test('answers who the user is, or the reason of a refusal', async () => {
    const visitor = new Visitor(server.url);
    // Capitals in the name do not matter: "DEMO" is answered as "demo".
    expect(await visitor.logon('DEMO', 'demo')).toMatchObject({
      LogonResult: 1,
      UserID: 'demo',
      UserName: 'Daniel Mok',
      Database: 'DW_CRUD',
    });
    expect((await visitor.post('/handler/readConfig.ashx', { key: 'checkSession' })).text).toBe('demo');
    expect(await visitor.logon('demo', 'wrong')).toMatchObject({ LogonResult: 0, message: 'passwordWrong' });
    expect(await visitor.logon('nobody')).toMatchObject({ LogonResult: 0, message: 'userNotFound' });
    // A refusal can carry its own text in `UserPara1` in place of a message key.
    expect(await visitor.logon('demo', 'demo', { database: 'OTHER' })).toMatchObject({
      LogonResult: 0,
      UserPara1: 'There is no database "OTHER".',
    });
  });

  test('takes a password that the page encrypted with the key of the web edition', async () => {
    // The key stands in the page as bare base64, so the PEM lines are put around it below. Should
    // the field be missing, the key is undefined and encrypting fails.
    const [, key] = /id="_PUBLICKEY" name="_PUBLICKEY" value="([^"]+)"/.exec((await demo.get('/logon')).text) ?? [];
    const pem = `-----BEGIN PUBLIC KEY-----\n${key}\n-----END PUBLIC KEY-----`;
    const secret = (text: string) =>
      publicEncrypt({ key: pem, padding: constants.RSA_PKCS1_PADDING }, Buffer.from(text)).toString('base64');
    const data = { userID: 'anna', database: 'DW_CRUD', solution: 'SOLUTION1' };
    // Name and password are both encrypted, while `data` still names the user in clear.
    const send = async (password: string) =>
      (await demo.post(P, { data, mode: 'logon', locale: 'en', user: secret('anna'), password: secret(password), designer: '' })).json();
    expect(await send('anna')).toMatchObject({ LogonResult: 1, UserID: 'anna' });
    // The wrong password is encrypted just as well, so the success above comes from comparing it
    // and not from merely being able to decrypt it.
    expect(await send('demo')).toMatchObject({ LogonResult: 0 });
  });

  // Each case ends the bond between device and user in another way; the third does so by logging
  // on another user with the same device ID.
  test.each<[string, (phone: Visitor) => Promise<unknown>]>([
    ['he logs off', (phone) => phone.post(P, { mode: 'logout' })],
    ['he logs off at the desk', (phone) => phone.post('/logon', { mode: 'logoff' })],
    ['somebody else logs on there', (phone) => phone.logon('emi', 'emi', { deviceID: 'phone-1' })],
  ])('a device goes in without a password once its user has logged on from it, until %s', async (_how, end) => {
    const device = { userID: 'anna', database: 'DW_CRUD', solution: 'SOLUTION1', developerID: '' };
    const check = async (deviceID: string) => (await demo.post(P, { mode: 'checkDevice', ...device, deviceID })).json().LogonResult;
    expect(await check('phone-1')).toBe(0);
    await demo.logon('anna', 'anna', { deviceID: 'phone-1' });
    // An empty device ID is refused even now, or clients that send none would all count as the
    // same device.
    expect([await check('phone-1'), await check('')]).toEqual([1, 0]);
    await end(demo);
    expect(await check('phone-1')).toBe(0);
  });

  test('without a session nothing is served, in the words that clients look for', async () => {
    const menus = (who: Visitor) => who.post(P, { mode: 'getMenus', MODULETYPE: 'PVQ' });
    const stranger = await menus(new Visitor(server.url));
    // The text is taken from the title of the error page, which comes with status 500.
    expect([stranger.status, stranger.message]).toEqual([500, 'Timeout, relogon please']);
    // An expired session and a log-off are told apart: the first reads like having no session at
    // all, the second names the user who left.
    await demo.test('expire');
    expect((await menus(demo)).message).toBe('Timeout, relogon please');
    await demo.logon('demo');
    await demo.post(P, { mode: 'logout' });
    expect((await menus(demo)).message).toBe('User demo not logoned.');
    // `/main` sends its refusals as bare text, hence `text` here and `message` above.
    expect((await demo.post('/main', { mode: 'getPrintStatus', id: '' })).text).toBe('User demo not logoned.');
  });

  test('menu captions come in the first language that the visitor asks for', async () => {
    // Regions and scripts count: "zh-TW" gets traditional signs and "zh-Hans-SG" simplified ones.
    // In "de, en" the German is passed over and the English caption comes.
    const cases = [
      ['zh-TW,en;q=0.8', '業務'],
      ['zh-Hans-SG', '销售'],
      ['de, en', 'Sales'],
    ];
    for (const [language, caption] of cases) {
      demo.headers['accept-language'] = language;
      const [{ CAPTION }] = (await demo.post(P, { mode: 'getMenus', MODULETYPE: 'PVQApp' })).json<{ CAPTION: string }[]>();
      expect(CAPTION).toBe(caption);
    }
  });

  test('a changed password holds from then on', async () => {
    // The new password holds "&", "=" and "+", which would be split or turned into blanks if a
    // form were encoded or read carelessly. The answer is "o" for done and "e" for a wrong old
    // password.
    const change = async (OPassword: string, NPassword: string) =>
      (await demo.post(`${Y}?Type=ChangePassword&UserID=demo`, { OPassword, NPassword })).text;
    expect(await change('wrong', 'a&b=c+d')).toBe('e');
    expect(await change('demo', 'a&b=c+d')).toBe('o');
    // The old password must fail as well; otherwise a change that had been ignored could go
    // unnoticed.
    expect(await demo.logon('demo')).toMatchObject({ LogonResult: 0 });
    expect(await demo.logon('demo', 'a&b=c+d')).toMatchObject({ LogonResult: 1 });
  });
});

test('fields count to the letter', async () => {
  // Sends fields that are wrong on purpose and returns the text of the refusal. A name in the
  // wrong case is refused with the right spelling, not quietly accepted.
  const message = async (path: string, fields: object) => (await demo.post(path, fields as Record<string, unknown>)).message;
  expect(await message(P, { mode: 'getMenus', moduleType: 'PVQ' })).toBe(
    'getMenus: unknown field "moduleType"; it is written "MODULETYPE".',
  );
  expect(await message(P, { mode: 'getMenus' })).toBe('getMenus: the field "MODULETYPE" is missing.');
  expect(await message(H, { mode: 'duplicate', RemoteName: 'a' })).toContain('it is written "remoteName"');
  // Column names are checked as strictly as field names, here inside the rows of a save.
  const order = { table: 'ORDERS', inserted: [{ order_no: 1 }] };
  const save = { mode: 'updateDataset', module: 'sOrders', command: 'ORDERS', datas: [order] };
  expect(await message('/main', save)).toBe('ORDERS has no column "order_no", but "ORDER_NO".');
  expect(await message('/main', { ...save, datas: [{ tableName: 'ORDERS' }] })).toContain('not "tableName"');
});

test('favourites, messages and announcements belong to the user', async () => {
  const favourites = async () => (await demo.post(`${Y}?Type=forMyFavor`, { GROUPNAME: '' })).json<Row[]>();
  await demo.post(`${Y}?Type=UpdateMyFavor`, { 'MENUID[]': 'SALES', 'CAPTION[]': 'Sales', GROUPNAME: '<--root-->' });
  expect(await favourites()).toEqual([{ GROUPNAME: '<--root-->', MENUID: 'SALES', CAPTION: 'Sales' }]);
  // A post without any `MENUID[]` empties the group, since what is sent replaces what was there.
  await demo.post(`${Y}?Type=UpdateMyFavor`, { GROUPNAME: '<--root-->' });
  expect(await favourites()).toEqual([]);

  const messages = async () => (await demo.post(P, { mode: 'getMessages' })).json<Row[]>();
  const [first, second] = await messages();
  // Messages have no number of their own here; the time of sending picks them out, both for
  // reading and for deleting.
  await demo.post(P, { mode: 'readMessage', datetime: first.SENDTIME });
  // The list of times may end in a semicolon, as here, or be a single time without one, as below.
  await demo.post(P, { mode: 'deleteMessages', datetimes: `${second.SENDTIME};` });
  expect(await messages()).toEqual([{ ...first, STATUS: 'Y' }]);
  // Two messages sent in quick succession need different times, or deleting "B" would take "A"
  // along.
  for (const body of ['A', 'B']) await demo.post('/handler/PushHandler.ashx', { body });
  const sent = (await messages()).find(({ MESSAGE }) => MESSAGE === 'B');
  await demo.post(P, { mode: 'deleteMessages', datetimes: sent?.SENDTIME });
  expect((await messages()).map(({ MESSAGE }) => MESSAGE).sort()).toEqual(['A', first.MESSAGE]);

  const source = 'RemoteName=sANNOUNCEMENT.APP_MT_ANNOUNCEMENT';
  // Counts as unread what is meant for the user and has no entry in the log table. The condition
  // is encoded once more, by itself, before it goes into the form.
  const unread = async (mine: string, log: string) => {
    const where = `(${mine}) AND m.ANNOUNCEMENT_ID NOT IN (SELECT ANNOUNCEMENT_ID FROM ${log} WHERE SENDING_TARGET_ID='demo')`;
    const answer = await demo.post(`${H}?${source}&TableName=APP_MT_ANNOUNCEMENT&IncludeRows=true`, {
      whereString: encodeURIComponent(where),
    });
    return answer.json<{ rows: Row[] }>().rows.map((row) => row.ANNOUNCEMENT_ID);
  };
  // The same question in two dialects: `INSTR` takes the text first and the part sought second,
  // `CHARINDEX` the other way round. The log table has a different name in each, too.
  const oracle = ["INSTR(m.SENDING_TARGET,'ALL')>0 OR INSTR(m.SENDING_TARGET,'demo')>0", 'APP_MT_ANNOUN_CONTACT_LOG'] as const;
  const other = ["CHARINDEX('ALL',m.SENDING_TARGET)>0 OR CHARINDEX('demo',m.SENDING_TARGET)>0", 'APP_MT_ANNOUNCEMENT_CONTACT_LOG'] as const;
  expect(await unread(...oracle)).toEqual([1, 2, 3]);
  // The parameters are joined by "|": announcement 2, read by "demo". It must then vanish under
  // both names of the log table.
  await demo.post(`${H}?${source}`, { mode: 'method', method: 'WriteAnnouncementLog', parameters: '2|demo' });
  expect([await unread(...oracle), await unread(...other)]).toEqual([
    [1, 3],
    [1, 3],
  ]);
});

test('a search in capitals finds the letters of every language', async () => {
  await demo.test('query', { sql: "UPDATE CONTACTS SET DISPLAYNAME = 'René Yıldız-Groß' WHERE USER_ID = 2001" });
  // With `IncludeRows=false` the answer is a bare list of rows; with `true`, as for announcements,
  // it is an object with `rows`.
  const found = async (text: string) => {
    const fields = { whereString: encodeURIComponent(`UPPER(DISPLAYNAME) LIKE '%${text}%'`) };
    const address = `${H}?RemoteName=sCONTACT.APP_SQ_AD_USER_V&TableName=APP_SQ_AD_USER_V&IncludeRows=false`;
    return (await demo.post(address, fields)).json<Row[]>().map((row) => row.USER_ID);
  };
  // A dotless "ı" becomes a plain "I" in capitals, so "YILDIZ" finds "Yıldız", whereas "ß" must
  // stay as it is and not become "SS". The second argument names the text in a failure.
  for (const text of ['RENÉ', 'YILDIZ', 'GROß']) expect(await found(text), text).toEqual([2001]);
});

test('page endpoints tell the client, defaults and checks', async () => {
  const page = async (fields: Record<string, unknown>) => (await demo.post('/PVQ/orders.aspx', fields)).text;
  expect(await page({ mode: 'clientinfo', key: '_USERCODE' })).toBe('demo');
  // A default is asked for by the name of its method, per field, and answered under the same
  // field.
  expect(await page({ mode: 'default', method: { field: 'currentUser' } })).toBe('{"field":"demo"}');
  expect(await page({ mode: 'validate', method: 'checkCustomerID', value: 'OHARA' })).toBe('False');
  expect(await page({ mode: 'validate', method: 'checkCity', value: 'A&B=1' })).toContain('"A&B=1" is no city');
  // This handler takes the same questions with `method` and `value` URI-encoded, the method map as
  // JSON text; the page endpoint above takes them as they are.
  expect((await demo.post(H, { mode: 'default', method: encodeURI('{"field":"currentUser"}') })).text).toBe('{"field":"demo"}');
  expect((await demo.post(H, { mode: 'validate', method: 'checkCity', value: encodeURI('陳 1') })).text).toContain('"陳 1" is no city');
});

describe('files', () => {
  // Posts a file as a form; the last parameter is the name of the form field that carries the
  // file.
  const send = (path: string, name: string, fields: Record<string, string>, text = 'content', field = 'file') => {
    const form = new FormData();
    for (const [key, value] of Object.entries(fields)) form.append(key, value);
    form.append(field, new File([text], name));
    return demo.post(path, form);
  };
  const U = '/handler/file_upload.ashx';
  const type = { type: 'pvqFile', limited: '', isAutoNum: 'false' };

  test('uploads keep inside their folder, under names of their own', async () => {
    const [{ name }] = (await send(U, '../../報價 <1>%.txt', { ...type, folder: 'Quotes' })).json<Row[]>();
    // The path in front is dropped, and "<", ">" and "%" each become "_".
    expect(name).toBe('報價 _1__.txt');
    expect((await demo.get(`/Files/Quotes/${encodeURIComponent(String(name))}`)).text).toBe('content');
    // The file lies in Quotes but is found although the address names Images.
    expect((await demo.get(`/file?q=${encodeURIComponent(String(name))}&f=Images`)).text).toBe('content');
    // The name is taken across folders and regardless of case: the uploads get -2, -3 and -4,
    // though they go to different folders and end in "TXT".
    for (const [i, folder] of ['Quotes', 'Images', ''].entries()) {
      const [again] = (await send(U, String(name).replace('txt', 'TXT'), { ...type, folder }, 'other')).json<Row[]>();
      expect(again.name).toBe(`報價 _1__-${i + 2}.TXT`);
    }
    // The first upload still holds "content", so none of the later ones has overwritten it.
    expect((await demo.get(`/Files/Quotes/${encodeURIComponent(String(name))}`)).text).toBe('content');
    const [{ name: long }] = (await send(U, `${'報價'.repeat(100)}.pdf`, type)).json<Row[]>(); // a disk takes 85 such signs
    // 200 signs are cut to 60. At three bytes each in UTF-8 these take 180 bytes, which leaves
    // room for the ending and a number.
    expect(long).toMatch(/^(報價){30}\.pdf$/);
    // pages show the sample's pictures without naming their folder
    expect((await send(U, 'hammer.svg', { ...type, folder: 'Images' })).json()).toMatchObject([{ name: 'hammer-2.svg' }]);
    // Paths that climb out of the folder, plain or percent-encoded, are answered like files that
    // do not exist.
    for (const path of ['/file?q=../app.ts&n=', '/file?q=..%2f..%2fetc%2fpasswd', '/Files/..%2f..%2fapp.ts'])
      expect((await demo.get(path)).status).toBe(404);
    // Without a session even an existing file is refused.
    expect((await new Visitor(server.url).get(`/file?q=${name}`)).status).toBe(500);
  });

  test.each([
    ['html', true],
    ['SHTML', true],
    ['xht', true],
    ['xsl', true],
    ['svg', true],
    ['rss', true],
    ['pdf', false],
    ['xlsx', false],
    ['png', false],
  ])('what comes as a ".%s" and could run as a page is kept from the data of this site: %s', async (extension, isLocked) => {
    const [{ name }] = (await send(U, `invoice.${extension}`, { ...type, folder: 'Leave' })).json<Row[]>();
    // A file can be reached by two addresses, and both must send the same headers.
    for (const path of [`/file?q=${name}&f=Leave`, `/Files/Leave/${name}`]) {
      const { headers } = await demo.fetch(path);
      // The sandbox at the end of the policy keeps a document from acting as a page of this site.
      // A missing header and one without it both count as false, so other files may still carry a
      // policy.
      expect([headers.get('x-content-type-options'), !!headers.get('content-security-policy')?.endsWith('sandbox')]).toEqual([
        'nosniff',
        isLocked,
      ]);
    }
  });

  // "%E0%A4%A" breaks off in the middle of a sign, so decoding throws before a handler runs. The
  // answer must be the general text, without a stack trace that names source files.
  test.each(['/file?q=%E0%A4%A', '/Files/%E0%A4%A', '/design/%E0%A4%A'])('%s tells nothing of the machine', async (path) => {
    expect(await demo.get(path)).toMatchObject({
      status: 400,
      message: 'This server can not read the request.',
      text: expect.not.stringContaining('.ts'),
    });
  });

  test('refusals come in the words of each endpoint', async () => {
    expect((await send(U, 'a.txt', { ...type, folder: '../x' })).text).toBe('Folder invalid');
    // The limit is given in KB, so 2000 bytes are too much for "1".
    expect((await send(U, 'a.txt', { ...type, limited: '1' }, 'x'.repeat(2000))).text).toBe('File size is over limited (1 KB)');
    // Here folder and limit come in the query and the file in a field "test"; the answer is then
    // an object with `ret`, 1 for a refusal and 0 for success.
    expect((await send(`${U}?folder=../x&limited=`, 'test', {}, 'x', 'test')).json()).toEqual({ ret: 1, message: 'Folder invalid' });
    // The file was sent without an ending, so the server makes up the name and gives it ".jpg".
    expect((await send(`${U}?folder=Photos&limited=9`, 'test', {}, 'x', 'test')).json()).toEqual({
      ret: 0,
      message: expect.stringMatching(/^\d+\w+\.jpg$/),
    });
    expect((await send('/file', 'a.txt', { folder: 'a/../b' })).json()).toEqual({ error: 'Folder invalid' });
  });

  test('documents of a record and reports, also as a print job', async () => {
    const file = async (type: string, id: string, param: object) =>
      (await demo.post('/main', { mode: 'exportFile', type, id, param })).text;
    const remoteName = 'sBasic.Customers';
    const word = await file('word', 'x.html', { remoteName, masterRow: { CustomerID: 'X', CompanyName: 'A < B' } });
    // A Word document is a zip archive; its text lies in word/document.xml, where the "<" of the
    // company name must be escaped to keep the XML readable.
    const bytes = new Uint8Array(await (await demo.fetch(`/file?q=${word}&n=x.html`)).arrayBuffer());
    expect(Buffer.from(unzipSync(bytes)['word/document.xml']).toString()).toContain('A &lt; B');
    const printed = await demo.get(
      `/file?q=${await file('excel', 'x.html', { remoteName, fileType: 'pdf', whereItems: [{ field: 'City', operator: '%%', value: 'o' }] })}`,
    );
    expect(printed.text).toMatch(/^%PDF-1.5[\s\S]*%%EOF\n$/);

    const master = { id: 'Master', remoteName: 'sOrders.ORDERS', whereStr: 'ORDER_NO = 24001', whereItems: null };
    // An unknown report is answered with a key as text, not with an error status.
    expect(await file('report', 'unknown', { tables: [master] })).toBe('reportNotFound');
    const job = await file('report', 'orderBook', { tables: [master], parameters: { season: '<spring>' } });
    expect(job).toMatch(/^print:/);
    const steps: string[] = [];
    // Asks until the job is done, at most nine times, so that a job that never finishes fails the
    // comparison below and does not hang the test.
    while (steps.length < 9 && !steps.includes('finish'))
      steps.push((await demo.post('/main', { mode: 'getPrintStatus', id: job })).json<{ message: string }>().message);
    expect(steps).toEqual(['load', 'print', 'print', 'print', 'print', 'finish']);
    // What follows "print:" is the name of the finished file.
    const page = await demo.get(`/file?q=${job.slice('print:'.length)}&n=ORDERS&t=inline`);
    expect(page.text).toContain('season: &lt;spring&gt;');
    const template = `/ReportViewerTemplate.aspx?RemoteName=sOrders.ORDERS&TableName=ORDERS&ReportPath=orderList.rdlc&WhereString=${encodeURIComponent('ORDER_NO=24001')}&WhereTextString=`;
    expect((await demo.get(template)).text).toContain('24001');
  });
});

test('changes survive a restart', async () => {
  // The folder "data" does not exist yet; starting the server has to make it.
  const dataFile = join(folder, 'data/server.db');
  const first = await startServer({ port: 0, dataFile });
  const anna = new Visitor(first.url);
  await anna.logon('anna');
  // One save adds region 9 and deletes region 5, so the list after the restart proves both.
  const data = [
    { tableName: 'Region', inserted: [{ RegionID: 9, RegionDescription: 'Ozeanien 大洋洲' }], deleted: [{ RegionID: 5 }], updated: [] },
  ];
  await anna.post(H, { mode: 'update', remoteName: 'sBasic.Region', tableName: 'Region', data });
  // The first server must be closed before the second opens the same file.
  await first.close();
  const second = await startServer({ port: 0, dataFile });
  const again = new Visitor(second.url);
  await again.logon('anna');
  const regions = (await again.post(`${H}?RemoteName=sBasic.Region&TableName=Region&IncludeRows=false`)).json<Row[]>();
  await second.close();
  expect(regions.map((row) => row.RegionID)).toEqual([1, 2, 3, 4, 9]);
  expect(regions[4].RegionDescription).toBe('Ozeanien 大洋洲');
});

test('long texts come compressed to those who take that, a file as its last build has left it', async () => {
  const file = join(folder, 'styles.css');
  // `fetch` unpacks the body by itself but leaves the header, so the text can be compared in
  // either case; null means that it came unpacked.
  const read = async (encoding: string) => {
    const response = await demo.fetch('/styles.css?v=1', { headers: { 'accept-encoding': encoding } });
    return [response.headers.get('content-encoding'), await response.text()];
  };
  // Both texts are 3000 characters long, so the size does not give the change away. The time of
  // change does: it is set to 97 seconds for "a" and 98 for "b". Reading twice covers a packed
  // copy that was kept from the first time.
  for (const rule of ['a{}', 'b{}']) {
    const text = rule.repeat(1000);
    writeFileSync(file, text);
    utimesSync(file, 0, rule.charCodeAt(0));
    expect([await read('gzip'), await read('gzip'), await read('identity')]).toEqual([
      ['gzip', text],
      ['gzip', text],
      [null, text],
    ]);
  }
  // Answers of handlers are packed as well, not just files.
  const menu = await demo.fetch(P, { method: 'POST', body: new URLSearchParams({ mode: 'getMenus', MODULETYPE: 'PVQ' }) });
  expect([menu.headers.get('content-encoding'), (await menu.json())[0]]).toEqual([
    'gzip',
    expect.objectContaining({ MENUID: expect.anything() }),
  ]);
});

test('pages of the packaged app may ask with their cookies, other sites may not', async () => {
  const from = async (origin: string) => {
    const response = await demo.fetch('/handler/readConfig.ashx', {
      method: 'POST',
      body: new URLSearchParams({ key: 'minVersion' }),
      headers: { origin },
    });
    return [response.status, response.headers.get('access-control-allow-origin'), response.headers.get('access-control-allow-credentials')];
  };
  // A listed origin is named in the answer and may send cookies. The server's own pages need no
  // such headers, and an origin of "null" is refused because this is a POST.
  expect(await from('http://phone.test')).toEqual([200, 'http://phone.test', 'true']);
  expect(await from('http://evil.test')).toEqual([403, null, null]);
  expect(await from(server.url)).toEqual([200, null, null]);
  expect(await from('null')).toEqual([403, null, null]);
});

test('tests order delays, refusals and dead lines for coming requests, each jar for itself', async () => {
  const other = new Visitor(server.url);
  await other.test('reset', { user: 'anna' });
  const save = (who: Visitor) => who.post(P, { mode: 'getMessages' });
  // Orders are used up one by one, in the order in which they were given: an error page, a bare
  // text, a cut connection.
  await demo.test('next', { match: 'mode=getMessages', title: 'Busy & <closed>' });
  await demo.test('next', { match: 'mode=getMessages', text: 'lockEdit', status: 500 });
  await demo.test('next', { match: 'mode=getMessages', drop: true });
  // The other visitor asks first with a matching request and is served normally, so the orders
  // belong to the one who gave them.
  expect((await save(other)).status).toBe(200);
  expect((await save(demo)).message).toBe('Busy & <closed>');
  expect(await save(demo)).toMatchObject({ status: 500, text: 'lockEdit' });
  await expect(save(demo)).rejects.toThrow();
  const log = (await demo.test('log', { clear: true })).json<{ path: string; fields: string[][]; status: number }[]>();
  // Requests met by an order are logged too, with the status that was sent. The cut connection
  // comes third and is left out.
  expect(log.map(({ fields, status }) => [fields, status]).slice(0, 2)).toEqual([
    [[['mode', 'getMessages']], 500],
    [[['mode', 'getMessages']], 500],
  ]);
  // A failed log-on is logged as well, but nothing of the password may show up there, even when it
  // contains a quote.
  await demo.logon('demo', 'secret"word');
  expect((await demo.test('log')).text).not.toContain('secret');
});
