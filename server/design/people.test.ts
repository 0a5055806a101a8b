// Users, groups and the menu, as the administration pages change them and the app finds them.
import { expect, test } from 'vitest';
import type { MenuItem } from '../data/menus.ts';
import { design, developer, startWork } from './testDeveloper.ts';

// Each test counts on the data as it stood at the beginning: one gives anna another password, a
// later one deletes her, and those that follow still log her on with "anna". So no test may build
// on what an earlier one has stored.
startWork();

type Row = Record<string, unknown>;
/**
 * One entry in the tree that MENUS loads as: the other commands used here answer with rows and a
 * total instead. The record's own columns are in "attributes".
 */
interface Node {
  id: string;
  text: string;
  attributes: Row;
  children?: Node[];
}
/**
 * The type by default is that of a plain list; whoever loads the menu must ask for Node[]. The
 * fields come last in the request, so a filter or a parent row goes beside the command.
 */
const load = async <T = { rows: Row[]; total: number; keys: string }>(command: string, fields: Row = {}): Promise<T> =>
  (await developer.post('/design', { type: 'security', mode: 'load', command, ...fields })).json<T>();
/**
 * Hands back the whole response, since a refusal is plain text and a success is JSON: an array
 * with one element for each table sent. As one table is sent, callers take the first element.
 */
const save = (table: string, changes: Row) =>
  developer.post('/design', { type: 'security', mode: 'save', command: table, datas: [{ table, ...changes }] });
const of = (field: string, value: unknown) => ({ whereItems: [{ field, operator: '=', value }] });

/**
 * The capital in "Mia" matters: the first test expects the name to be stored as "mia". Whoever is
 * inserted from a copy of this record has the password "secret".
 */
const mia = { USERID: 'Mia', USERNAME: 'Mia Berg', EMAIL: '', ROLE: '', PASSWORD: 'secret', USERTYPE: '', EXPIRYDATE: '' };
/** Another browser with the same data. */
const other = () => developer.copy();
/**
 * The captions of the top entries and of those directly below them; anything deeper would not be
 * seen. It logs on anew each time, by default with the user's name as the password.
 */
const menuOf = async (user: string, password = user): Promise<string[]> => {
  const visitor = other();
  await visitor.logon(user, password);
  const items = (await visitor.post('/handler/PVQHandler.ashx', { mode: 'getMenus', MODULETYPE: 'PVQ' })).json<MenuItem[]>();
  return items.flatMap((item) => [item, ...(item.MENUTABLE1 ?? [])]).map(({ CAPTION }) => CAPTION);
};

test('a password is stored as a hash, goes nowhere, and stays when none is typed', async () => {
  // An empty password is refused for a new user, yet in an update further down it means that the
  // old one stays.
  expect((await save('USERS', { inserted: [{ ...mia, PASSWORD: '' }] })).text).toBe('A new user needs a password.');
  const saved = await save('USERS', { inserted: [mia] });
  expect(saved.json<{ inserted: Row[] }[]>()[0].inserted[0]).toMatchObject({ USERID: 'mia', USERNAME: 'Mia Berg' });
  // Looks for the column's name as well as the password, in the answer to the save and in the
  // list, so that a hash under that name would be noticed too.
  expect(saved.text + JSON.stringify(await load('USERS'))).not.toMatch(/PASSWORD|secret/);
  await save('USERS', { updated: [{ USERID: 'mia', USERNAME: 'Mia', PASSWORD: '' }] });
  expect(await other().logon('mia', 'secret')).toMatchObject({ LogonResult: 1, UserName: 'Mia' });
  await save('USERS', { updated: [{ USERID: 'mia', PASSWORD: 'another' }] });
  expect(await other().logon('mia', 'secret')).toMatchObject({ message: 'passwordWrong' });
  expect((await load('USERS', of('USERID', 'mia'))).rows[0].LASTDATE).toMatch(/^\d{8}$/);
});

// There are two ways in without typing a password: a session that is still open, and a device that
// is remembered. A new password has to close both, so each step asks for messages and then checks
// the device.
test('a new password shuts out a lost phone, whoever sets it, and leaves him logged on who sets his own', async () => {
  const device = { userID: 'anna', deviceID: 'phone', database: 'DW_CRUD', solution: 'SOLUTION1', developerID: '' };
  const phone = other();
  await phone.logon('anna', 'anna', { deviceID: 'phone' });
  const messages = (who = phone) => who.post('/handler/PVQHandler.ashx', { mode: 'getMessages' });
  const isKnown = async () => (await phone.post('/handler/PVQHandler.ashx', { mode: 'checkDevice', ...device })).json().LogonResult;
  // With an empty password only the name changes, and the phone's session must survive that.
  await save('USERS', { updated: [{ USERID: 'anna', USERNAME: 'Anna L.', PASSWORD: '' }] });
  expect((await messages()).status).toBe(200);
  // Two users in one save, and demo is the developer who sends it. That the list still loads
  // below, with its three users, shows that his own session has outlived his new password.
  await save('USERS', { updated: ['anna', 'demo'].map((USERID) => ({ USERID, PASSWORD: 'another' })) });
  expect((await messages()).message).toBe('User anna not logoned.');
  expect(await isKnown()).toBe(0);
  expect((await load('USERS')).total).toBe(3);

  const desk = other();
  await desk.logon('anna', 'another');
  await phone.logon('anna', 'another', { deviceID: 'phone' });
  // Now anna changes her password herself, at the desk: that session goes on with status 200,
  // while the phone loses both its session and its place as a known device.
  const change = { OPassword: 'another', NPassword: 'my own' };
  expect((await desk.post('/handler/SystemHandle.ashx?Type=ChangePassword&UserID=anna', change)).text).toBe('o');
  expect([(await messages()).message, (await messages(desk)).status, await isKnown()]).toEqual(['User anna not logoned.', 200, 0]);
});

test("a user's new role counts at once", async () => {
  const emi = other();
  await emi.logon('emi');
  // Asks twice in the same session, without another logon, so a role that was kept from the logon
  // would still read OFFICE the second time.
  const role = async () => (await emi.post('/handler/SystemHandle.ashx?type=ClientInfo')).json().GroupID;
  expect(await role()).toBe('OFFICE');
  await save('USERS', { updated: [{ USERID: 'emi', ROLE: 'SALES' }] });
  expect(await role()).toBe('SALES');
});

test('who gets the name of a deleted user begins with nothing of his, and his flows go on without him', async () => {
  const W = '/handler/SystemHandle_Flow.ashx';
  const favourite = { GROUPNAME: '<--root-->', 'MENUID[]': 'PVQOrders', 'CAPTION[]': 'Orders' };
  // Counts what a user finds under his name: messages, favourites, tasks to do and tasks done. The
  // password is a parameter because the second anna has another one.
  const read = async (password: string) => {
    const user = other();
    await user.logon('anna', password);
    const messages = (await user.post('/handler/PVQHandler.ashx', { mode: 'getMessages' })).json<Row[]>();
    const favourites = (await user.post('/handler/SystemHandle.ashx?Type=forMyFavor', { GROUPNAME: '' })).json<Row[]>();
    const items = async (Type: string) => (await user.post(W, { Type })).json<{ total: number }>().total;
    return [messages.length, favourites.length, await items('ToDoList'), await items('ToDoHis')];
  };
  const leaving = other();
  await leaving.logon('anna');
  await leaving.post('/handler/PushHandler.ashx', { mode: 'send', userID: 'anna', body: 'Your pay', paras: '' });
  await leaving.post('/handler/SystemHandle.ashx?Type=UpdateMyFavor', favourite);
  await developer.test('query', { sql: "UPDATE WORK_ITEMS SET SENDTO_ID = 'anna' WHERE LISTID = 'L1'" });
  // All four must hold something first, or the zeros after the deletion would prove nothing. That
  // is why a message, a favourite and the work item L1 are given to her above.
  expect((await read('anna')).map((count) => count > 0)).toEqual([true, true, true, true]);
  const anna = { ...mia, USERID: 'anna' };
  await save('USERS', { deleted: [{ USERID: 'anna' }] });
  await save('USERS', { inserted: [anna] });
  expect(await read('secret')).toEqual([0, 0, 0, 0]);

  const [order] = (await developer.post(W, { Type: 'ToDoList' })).json<{ rows: Row[] }>().rows.filter(({ LISTID }) => LISTID === 'F24155');
  // Sends the task's whole row back, with the action and its extras last so that they win over
  // columns of the same name.
  const act = async (Active: string, more = {}) => (await developer.post(W, { ...order, Type: 'Workflow', Active, ...more })).text;
  // A new anna exists by now, but the step still belongs to the one who left, so it can't go back
  // there. The refusal leaves the task where it was, and approving it still works.
  expect(await act('ReturnToStep', { ReturnToStep: 'Enter order' })).toContain('is for anna, who is no longer there.');
  expect(await act('Approve')).toBe('The flow is finished.');
});

test.each([
  [{ USERTYPE: 'V' }, 'userInactive'],
  [{ USERTYPE: 'X' }, 'userDisabled'],
  [{ EXPIRYDATE: '2026-01-01' }, 'userDisabled'],
])('a user with %o stays outside', async (changes, message) => {
  // The phone becomes known while anna may still log on. Only then does her record change, so the
  // check of the device has to look at the user's present state.
  const anna = other();
  await anna.logon('anna', 'anna', { deviceID: 'phone' });
  await save('USERS', { updated: [{ USERID: 'anna', ...changes }] });
  const device = { userID: 'anna', deviceID: 'phone', database: 'DW_CRUD', solution: 'SOLUTION1', developerID: '' };
  expect((await anna.post('/handler/PVQHandler.ashx', { mode: 'checkDevice', ...device })).json()).toMatchObject({
    LogonResult: 0,
    message,
  });
  expect(await anna.logon('anna')).toMatchObject({ LogonResult: 0, message });
  // The wrong password is reported before the state of the account: only who knows the password
  // learns that the user is inactive or disabled.
  expect(await anna.logon('anna', 'wrong')).toMatchObject({ message: 'passwordWrong' });
});

test('developers are those of two types, and nobody shuts himself out', async () => {
  const logon = async (user: string) =>
    (await other().post('/logon', { mode: 'logon', dev: 'true', locale: 'en', user, password: user })).json().message;
  await save('USERS', { updated: [{ USERID: 'anna', USERTYPE: 'C' }] });
  expect(await logon('anna')).toBe('LogonSuccess');
  // Both ways of losing the console are tried on demo, whose session sends them: deleting him, and
  // emptying his type. His logon afterwards shows that neither was stored.
  for (const changes of [{ deleted: [{ USERID: 'demo' }] }, { updated: [{ USERID: 'demo', USERTYPE: '' }] }])
    expect((await save('USERS', changes)).text).toMatch('shut yourself out');
  expect(await logon('demo')).toBe('LogonSuccess');
});

test('who is in a group finds what is open to it; a group that comes again begins without members', async () => {
  await save('GROUPS', { inserted: [{ GROUPID: 'NIGHT', GROUPNAME: 'Night shift' }] });
  // Replaces the members as a whole: the deletion names only the group. It has to take effect
  // before the insertion, though it is written second, or the new members would go with the old
  // ones.
  const members = (...users: string[]) =>
    save('GROUPUSERS', {
      inserted: users.map((USERID) => ({ USERID, USERNAME: 'any', GROUPID: 'NIGHT' })),
      deleted: [{ GROUPID: 'NIGHT' }],
    });
  await members('anna', 'emi');
  await members('anna');
  const list = await load('GROUPUSERS', of('GROUPID', 'NIGHT'));
  // Filtered by group, the list still has every user, and GROUPID is empty for those outside, as a
  // list to tick needs it. With a parent row, as below, only the members come.
  expect(list.rows.map(({ USERID, GROUPID }) => `${USERID}:${GROUPID}`)).toEqual(['anna:NIGHT', 'demo:', 'emi:']);
  expect((await load('GROUPUSERS', { parentRow: { GROUPID: 'NIGHT' } })).rows).toHaveLength(1);

  const groups = await load('MENUGROUPS', of('MENUID', 'STAFF'));
  expect(groups.rows.every(({ MENUID }) => MENUID === 'STAFF')).toBe(true);
  expect(await menuOf('emi')).toContain('Staff');
  // Leaves NIGHT as the only group for STAFF. Of the two, anna is a member and emi is not, so the
  // entries in that folder vanish for emi alone.
  await save('MENUGROUPS', { inserted: [{ GROUPID: 'NIGHT', MENUID: 'STAFF' }], deleted: [{ MENUID: 'STAFF' }] });
  expect(await menuOf('emi')).not.toContain('Address book');
  expect(await menuOf('anna')).toContain('Address book');
  await save('MENUGROUPS', { inserted: groups.rows, deleted: [{ MENUID: 'STAFF' }] }); // all are ticked, as at first
  expect(await menuOf('emi')).toContain('Address book');
  await save('MENUGROUPS', { inserted: [{ GROUPID: 'NIGHT', MENUID: 'STAFF' }], deleted: [{ MENUID: 'STAFF' }] });

  await save('GROUPS', { deleted: [{ GROUPID: 'NIGHT', GROUPNAME: 'Night shift' }] });
  expect((await members('emi')).text).toBe('"NIGHT" no longer exists.'); // somebody else was choosing them meanwhile
  await save('GROUPS', { inserted: [{ GROUPID: 'NIGHT', GROUPNAME: 'Night shift' }] });
  // The limit on STAFF outlives its only group: the folder doesn't open to everybody. As the new
  // NIGHT has no members, anna no longer finds it either.
  expect(await menuOf('anna')).not.toContain('Staff');
  expect((await load('GROUPUSERS', { parentRow: { GROUPID: 'NIGHT' } })).rows).toEqual([]);
});

test.each([
  ['bootstrap', 'B'],
  ['semantic', ''],
])(
  'an entry for a page made in the console leads there with the chosen sign, and takes it out of the new pages: %s',
  async (menuType, MODULETYPE) => {
    const page = { type: 'menu', menuType, overwrite: '' };
    const { text: id } = await developer.post('/design', { ...page, mode: 'add', text: 'Vendors', datas: { controls: [] } });
    expect(await menuOf('anna')).toContain('New pages');
    // The second case gives no module type, and the entry must lead to the semantic page all the
    // same.
    const entry = { CAPTION0: 'Who delivers', FORM: 'Vendors', MODULETYPE, IMAGEURL: 'truck', ITEMPARAM: 'a=1', PARENT: 'SALES' };
    const [{ inserted }] = (await save('MENUS', { inserted: [entry] })).json<{ inserted: Row[] }[]>();
    expect(inserted[0].MENUID).toBeTruthy();
    // Renamed after the entry was saved with FORM "Vendors": renamePage has to carry the new name
    // over to the entry, so the address below ends in Suppliers.html.
    await developer.post('/design', { ...page, mode: 'rename', text: 'Suppliers', id });
    const items = async () =>
      (await developer.post('/handler/PVQHandler.ashx', { mode: 'getMenus', MODULETYPE: 'PVQ' })).json<MenuItem[]>();
    const [sales, ...others] = await items();
    expect(others.map(({ MENUID }) => MENUID)).not.toContain('NEWPAGES');
    // "a=1" has no class of its own, so tile adds the sign: "a=1&class=fa fa-truck". The second
    // caption was left empty and takes over the first.
    expect(sales.MENUTABLE1?.at(-1)).toMatchObject({
      ...{ CAPTION: 'Who delivers', CAPTION1: 'Who delivers', FORM: `${developer.url}/${menuType}/Suppliers.html?solution=SOLUTION1` },
      ITEMPARAM: 'a=1&class=fa fa-truck',
    });
    await save('MENUS', { updated: [{ MENUID: 'SALES', CAPTION0: 'Trade' }], deleted: inserted });
    expect((await items())[0]).toMatchObject({ CAPTION: 'Trade', CAPTION1: '業務' });
    expect(await menuOf('anna')).toContain('New pages');
    // Each solution has a menu of its own: SALES was renamed to "Trade" in the first one and is
    // still "Sales" here.
    await developer.post('/design', { type: 'solution', mode: 'set', value: 'SOLUTION2' });
    expect((await load<Node[]>('MENUS'))[0]).toMatchObject({ id: 'SALES', text: 'Sales', attributes: { MENUID: 'SALES' } });
  },
);

test.each([
  ['by its entry, which goes', ['OFFICE'], undefined, { deleted: true }],
  ['by its entry, which gets another page', ['OFFICE'], undefined, { FORM: 'PVQOrders' }],
  ['by the folder of its entry', undefined, ['OFFICE'], { deleted: true }],
  ['by neither, so nobody does', ['OFFICE'], ['SALES'], { deleted: true }],
])('a page that no entry opens any more is found by the same groups as before: %s', async (_by, own, ofFolder, change) => {
  await design('menu', 'add', { menuType: 'client', overwrite: '', text: 'Salaries', datas: { controls: [] } });
  const add = { inserted: [{ CAPTION0: 'Salaries', FORM: 'Salaries', MODULETYPE: 'J', PARENT: 'STAFF' }] };
  const [{ inserted }] = (await save('MENUS', add)).json<{ inserted: Row[] }[]>();
  const { MENUID } = inserted[0];
  // Without groups nothing is saved, and the entry stays as open as it was.
  const limit = async (id: unknown, groups?: string[]): Promise<void> => {
    if (groups) await save('MENUGROUPS', { inserted: groups.map((GROUPID) => ({ GROUPID, MENUID: id })), deleted: [{ MENUID: id }] });
  };
  await limit(MENUID, own);
  await limit('STAFF', ofFolder);
  // Entry and page are both called "Salaries", so the caption is found whether it comes from the
  // entry or from the new pages. The answer is for emi first, then anna: "true,false".
  const seen = async (): Promise<string> => {
    const menus = await Promise.all(['emi', 'anna'].map((user) => menuOf(user)));
    return menus.map((menu) => menu.includes('Salaries')).join();
  };
  const before = await seen();
  // With OFFICE on the entry and SALES on its folder, groupsOf finds no group in both and gives an
  // empty list. That must stay different from no limit at all, which would show the page to
  // everybody.
  expect(before).toBe(`${!(own && ofFolder)},false`);
  // The updated entry is called "Orders" from here on, so "Salaries" can then come from the new
  // pages only.
  await save('MENUS', 'deleted' in change ? { deleted: inserted } : { updated: [{ MENUID, CAPTION0: 'Orders', ...change }] });
  expect(await seen()).toBe(before);
});

test('a folder stays while somebody else has put entries into it', async () => {
  // Names the folder alone, not what is in it. If it went, menusOf would take its entries for top
  // ones, as their PARENT would no longer be found.
  expect((await save('MENUS', { deleted: [{ MENUID: 'STAFF' }] })).text).toMatch('Other entries stand below');
  expect(await menuOf('anna')).toContain('Staff');
});

test('an entry that opens a page has none below it: what is put there stands beside it', async () => {
  const place = { PARENT: 'PVQOrders' };
  const [{ inserted }] = (await save('MENUS', { inserted: [{ CAPTION0: 'New', ...place }] })).json<{ inserted: Row[] }[]>();
  // HELP is moved and the other entry is new, yet both end up under SALES, the parent of
  // PVQOrders.
  const [{ updated }] = (await save('MENUS', { updated: [{ MENUID: 'HELP', ...place }] })).json<{ updated: Row[] }[]>();
  expect([...inserted, ...updated]).toMatchObject([{ PARENT: 'SALES' }, { PARENT: 'SALES' }]);
  expect((await save('MENUS', { updated: [{ MENUID: 'SALES', FORM: 'PVQOrders' }] })).text).toMatch('nobody would find its page');
  expect(await menuOf('anna')).toContain('Orders');
});

test("an entry is named in another language where it has no caption in the reader's", async () => {
  await save('MENUS', { inserted: [{ CAPTION1: '庫存' }] });
  expect((await load<Node[]>('MENUS')).map(({ text }) => text)).toContain('庫存');
});

test('an entry for a report leads to it, and one whose page is gone goes until there is one of its name', async () => {
  const add = async (menuType: string, controls: object[] = []) =>
    (await design('menu', 'add', { menuType, overwrite: '', text: 'Sums', datas: { controls } })).text;
  const entry = { CAPTION0: 'All sums', FORM: 'Sums', PARENT: 'SALES' };
  // Two entries for one name: J opens a client page only, while R looks for a report first, then
  // for a bootstrap page, then for a client page.
  await save('MENUS', { inserted: ['J', 'R'].map((MODULETYPE) => ({ ...entry, MODULETYPE })) });
  const shown = async () => (await menuOf('anna')).filter((caption) => caption === 'All sums').length;
  expect(await shown()).toBe(0);
  const id = await add('client');
  // The client page serves both entries. Once the report exists and the client page is removed, R
  // finds the report and J finds nothing, which leaves one.
  expect(await shown()).toBe(2);
  const total = { type: 'label', left: 0, top: 0, value: '="All: "+$reportName' };
  await add('report', [{ type: 'report', name: '', header: [total], body: [], footer: [] }]);
  await design('menu', 'remove', { id, menuType: 'client' });
  expect(await shown()).toBe(1);
  const items = (await developer.post('/handler/PVQHandler.ashx', { mode: 'getMenus', MODULETYPE: 'PVQ' })).json<MenuItem[]>();
  const { FORM = '' } = items[0].MENUTABLE1?.at(-1) ?? {};
  expect((await developer.get(FORM.replace(developer.url, ''))).text).toContain('All: Sums');
});

test.each([
  ['MENUS', { MENUID: 'SALES', PARENT: 'PVQOrders' }, 'Nothing can stand below itself'],
  ['ORGANISATION', { ORG_NO: 1, UPPER_ORG: 2 }, 'Nothing can stand below itself'],
  ['AGENTS', { ROLE_ID: 'SALES', AGENT: 'emi', FLOW_DESC: '*', END_TIME: '8:00' }, 'Times are written as'],
  ['AGENTS', { ROLE_ID: 'SALES', AGENT: 'emi', FLOW_DESC: '*', END_DATE: '2026-02-28' }, 'until a later time'],
])('%s: a record like %o is refused, and the stored one stays', async (command, row, refusal) => {
  const period = { START_DATE: '2026-03-01', START_TIME: '00:00:00', END_DATE: '2026-03-08', END_TIME: '00:00:00' };
  // Gives the AGENTS cases a valid period to spoil: an END_DATE of 2026-02-28 lies before the
  // stored start, 2026-03-01, though the update itself names no start.
  await save('AGENTS', { inserted: [{ ROLE_ID: 'SALES', AGENT: 'emi', FLOW_DESC: '*', ...period }] });
  const before = await load(command, { parentRow: { GROUPID: 'SALES' } });
  expect((await save(command, { updated: [row] })).text).toMatch(refusal);
  expect(await load(command, { parentRow: { GROUPID: 'SALES' } })).toEqual(before);
});
