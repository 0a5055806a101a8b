// The design console's requests, as a developer's browser sends them.
import { expect, test } from 'vitest';
import type { Row } from '../database.ts';
import type { Visitor } from '../testClient.ts';
import { design, developer, newcomer, startWork } from './testDeveloper.ts';

// Several tests create tables and pages under the same names: FIRMS and sFirms turn up in four of
// them, without permission to overwrite. They can only pass if each test starts from fresh data.
startWork();

const empty = { controls: [] };

test('developers alone get in; all others read "Timeout", and their dialogs say so', async () => {
  // Asked three times, before logon, after it and after logoff, so that the same request shows
  // both the refusal and the answer.
  const ask = (visitor: Visitor) => visitor.post('/design', { type: 'solution', mode: 'get' });
  const visitor = newcomer();
  await visitor.test('reset', { user: 'anna' });
  expect(await ask(visitor)).toMatchObject({ status: 500, text: 'Timeout' });
  expect((await visitor.get('/design')).text).toContain('id="_CLIENTINFO" value=""');
  expect((await visitor.get('/design/swizard')).text).toContain('id="error" value="Timeout"');
  const logon = async (user: string) =>
    (await visitor.post('/logon', { mode: 'logon', dev: 'true', locale: 'en', user, password: user })).json();
  // toEqual leaves no room for anything beside the message, so a refused user gets no clientInfo.
  // The success below is compared with toMatchObject, which tolerates further fields.
  expect(await logon('anna')).toEqual({ message: 'accessDenied' });
  expect(await logon('demo')).toMatchObject({
    message: 'LogonSuccess',
    clientInfo: { user: 'demo', userName: 'Daniel Mok', solution: 'SOLUTION1' },
  });
  // In arrays toMatchObject checks the length too: exactly two solutions come back, and the
  // selected one is the solution that the logon reported.
  expect((await ask(visitor)).json()).toMatchObject([{ ITEMTYPE: 'SOLUTION1', selected: true }, { ITEMTYPE: 'SOLUTION2' }]);
  await visitor.post('/logon', { mode: 'logoff' });
  expect((await ask(visitor)).text).toBe('Timeout');
});

test('pages belong to their solution, and none is overwritten unasked', async () => {
  // The fields in "more" are spread last, so they can replace the empty "overwrite", which counts
  // as a no.
  const add = (text: string, more = {}) => design('menu', 'add', { text, menuType: 'client', datas: empty, overwrite: '', ...more });
  const { text: id } = await add('Suppliers');
  // The answer is the bare word here, unlike that of claim in copies.ts, which lists the taken
  // names under it.
  expect(await add('Suppliers')).toMatchObject({ status: 500, text: 'fileExist' });
  // Overwriting keeps the id of the page, so whatever refers to the page by its id still finds it.
  expect((await add('Suppliers', { overwrite: 'true' })).text).toBe(id);
  for (const name of ['a/b', '../x', '', 'PVQOrders']) expect((await add(name)).status).toBe(500);
  // A node of the tree has an id made of kind and name, while the requests that follow take the id
  // of the page, which is in the node's attributes.
  const [page] = (await design('menu', 'tree', { id: 'client' })).json<{ id: string; attributes: { id: string } }[]>();
  expect(page).toMatchObject({ id: 'client_Suppliers', text: 'Suppliers', iconCls: 'icon-client', attributes: { type: 'client' } });
  const copy = { id: page.attributes.id, menuType: 'client', text: 'Firms', overwrite: '' };
  await design('menu', 'copy', copy);
  // The copy made "Firms" out of "Suppliers", so renaming "Suppliers" to "Firms" now meets a taken
  // name. Once overwriting is allowed, the renamed page takes the place of the copy, and a single
  // page is left of the two.
  expect((await design('menu', 'rename', copy)).text).toBe('fileExist');
  await design('menu', 'rename', { ...copy, overwrite: 'true' });
  expect((await design('menu', 'get', { id: 'client' })).json()).toMatchObject([{ text: 'Firms' }]);
  await design('solution', 'set', { value: 'SOLUTION2' });
  expect((await design('menu', 'tree', { id: 'client' })).json()).toEqual([]);
});

test.each(['add', 'copy', 'rename'])('a page that is overwritten by "%s" stays open to its groups alone', async (mode) => {
  const page = (text: string) => ({ text, menuType: 'client', datas: empty });
  const [pay, other] = [(await design('menu', 'add', page('Pay'))).text, (await design('menu', 'add', page('Other'))).text];
  // The groups are tied to the page by solution and id. If an overwritten page got a new id, these
  // rows would no longer apply to it, and the page would open to everybody.
  for (const group of ['', 'OFFICE'])
    await developer.test('query', { sql: 'INSERT INTO MENU_GROUPS VALUES (?, ?)', values: [`SOLUTION1/${pay}`, group] });
  const found = async () => (await developer.post('/handler/PVQHandler.ashx', { mode: 'getMenus', MODULETYPE: 'PVQ' })).text;
  expect(await found()).not.toContain('Pay');
  // "add" brings its own content and gets no id; "copy" and "rename" start from "Other", whose
  // content lands on the name "Pay". The status is compared along with the menu, since a request
  // that failed would leave "Pay" hidden as well and prove nothing.
  const answer = await design('menu', mode, { ...page('Pay'), overwrite: 'true', ...(mode !== 'add' && { id: other }) });
  expect([answer.status, (await found()).includes('Pay')]).toEqual([200, false]);
  // The id from before the overwriting can still be saved to, in all three modes.
  expect((await design('menu', 'save', { id: pay, menuType: 'client', datas: empty })).status).toBe(200);
});

const control = (type: string, id: string, more = {}) => ({ id, type, ...more });
/**
 * The table is the part after the dot, so "sFirms.FIRMS" asks for FIRMS. The defaults fetch the
 * first page of five rows, unsorted and unfiltered; "more" can replace any of them.
 */
const read = (remoteName: string, more = {}) => {
  const fields = {
    RemoteName: remoteName,
    TableName: remoteName.split('.')[1],
    includeRows: 'true',
    queryWord: {},
    page: '1',
    sort: '',
    order: '',
    rows: '5',
  };
  return developer.post('/handler/JqDataHandle.ashx', { ...fields, totalColumn: {}, ...more });
};
/**
 * Each entry of the data names its own table, so a master and its details can go in one request,
 * although the address names the master's command alone.
 */
const save = (remoteName: string, data: unknown) =>
  developer.post('/handler/JqDataHandle.ashx', { mode: 'update', remoteName, tableName: remoteName.split('.')[1], data });

test('a module reads and saves the columns of its tables, in its own solution alone', async () => {
  const sql = (text: string) => developer.test('query', { sql: text });
  // A column name with blanks and parentheses has to survive reading, saving and the search for
  // users. HIDDEN is in the table but in none of the commands.
  await sql('CREATE TABLE FIRMS (NO int, NAME char(10), "IN TOWN (HQ)" text, HIDDEN text)');
  await sql('CREATE TABLE PARTS (FIRM int, PART int, PRICE decimal(10,2), SINCE datetime)');
  // PARTS leaves FIRM out of its SELECT though it is a key and the link to FIRMS; the rows read
  // further down contain it all the same. COUNT, STAFF and WRONG are there for a result without a
  // key, a password column and a table that does not exist.
  const controls = [
    control('tarncommand', 'FIRMS', { commandText: 'SELECT NO,NAME,[IN TOWN (HQ)] FROM FIRMS', keys: 'NO' }),
    control('tarncommand', 'PARTS', { commandText: 'SELECT PART,PRICE,SINCE FROM PARTS', keys: 'FIRM,PART' }),
    control('tarndatasource', 'tdsPARTS', { masterCommand: 'FIRMS', detailCommand: 'PARTS', masterColumns: 'NO', detailColumns: 'FIRM' }),
    control('tarncommand', 'COUNT', { commandText: 'SELECT COUNT(*) AS N FROM FIRMS', keys: '' }),
    control('tarncommand', 'STAFF', { commandText: 'SELECT USERID, PASSWORD AS P FROM USERS', keys: 'USERID' }),
    control('tarncommand', 'WRONG', { commandText: 'SELECT * FROM NOWHERE', keys: '' }),
  ];
  const { text: id } = await design('menu', 'add', { text: 'sFirms', menuType: 'server', datas: { controls }, overwrite: '' });
  const add = (text: string, menuType: string, datas: object) => design('menu', 'add', { text, menuType, datas, overwrite: '' });
  // Three pages test what counts as use. "Firms" names the command in a nested control and "List"
  // within a script, and both count. "Others" does not: its module merely begins with the same
  // letters, and a title that equals the module's name is no reference.
  await add('Firms', 'client', { controls: [{ childrens: [{ remoteName: 'sFirms.FIRMS' }] }] });
  await add('Others', 'bootstrap', { controls: [{ remoteName: 'sFirms2.FIRMS', title: 'sFirms' }] });
  await add('List', 'report', { controls: [], script: 'read("sFirms.FIRMS")' });
  // Each case holds the commands and the pages expected for them. An empty list asks about the
  // whole module; PARTS alone gives nothing, since no page reads it.
  for (const [commands, pages] of [
    [[], ['Firms', 'List']],
    [
      ['PARTS', 'FIRMS'],
      ['Firms', 'List'],
    ],
    [['PARTS'], []],
  ])
    expect((await design('menu', 'usedBy', { id, commands })).json()).toEqual(pages);
  // another module that takes its place may lack some of its commands
  const other = { controls: controls.slice(1) };
  // The same name goes to a second solution, but with a module that lacks the FIRMS command.
  // Deploying it over the first would take that command from "Firms" and "List". The first
  // solution is chosen again afterwards, because the questions concern its pages.
  await design('solution', 'set', { value: 'SOLUTION2' });
  const { text: there } = await add('sFirms', 'server', other);
  await design('solution', 'set', { value: 'SOLUTION1' });
  const deploy = { deployType: 'solution', from: 'SOLUTION2', to: 'SOLUTION1', pages: [{ id: there, type: 'server' }] };
  // Pages are named only when a command they use would be gone. That holds for new content without
  // FIRMS under the old name and for the deployment. A module put in its own place loses nothing,
  // and "sNew" replaces nothing.
  for (const [type, fields, pages] of [
    ['menu', { text: 'sFirms', datas: other }, ['Firms', 'List']],
    ['menu', { text: 'sFirms', id }, []],
    ['menu', { text: 'sNew', datas: other }, []],
    ['database', deploy, ['Firms', 'List']],
  ] as const)
    expect((await design(type, 'usedBy', fields)).json()).toEqual(pages);
  const usedBy = async (table: string, ...columns: string[]) => (await design('table', 'usedBy', { table, columns })).json();
  // Names match in any case. Without columns the question is about the whole table; with several,
  // one that a page shows is enough, so HIDDEN does no harm beside "In town (HQ)".
  expect(await Promise.all([usedBy('firms'), usedBy('FIRMS', 'HIDDEN', 'In town (HQ)')])).toEqual([
    ['Firms', 'List'],
    ['Firms', 'List'],
  ]);
  // Nothing is found for three different reasons: no command selects HIDDEN, no page uses the
  // PARTS command, and FIRM is no table but only the beginning of FIRMS.
  expect(await Promise.all([usedBy('FIRMS', 'HIDDEN'), usedBy('PARTS'), usedBy('FIRM')])).toEqual([[], [], []]);
  const firm = { NAME: 'Kaj & Søn', 'IN TOWN (HQ)': null };
  const part = { PRICE: '12.5', SINCE: '2026/3/4' };
  // Neither row has a key. The server gives the firm number 1, hands that to the part as FIRM
  // through the data source, and numbers the part 1 within the firm.
  const saved = await save('sFirms.FIRMS', [
    { tableName: 'FIRMS', inserted: [firm] },
    { tableName: 'PARTS', inserted: [part] },
  ]);
  // Only the rows of the master come back. The part is read separately, where the text "12.5" has
  // become a number and the date with slashes has its stored form.
  expect(saved.json()).toEqual([{ NO: 1, ...firm }]);
  expect((await read('sFirms.PARTS')).json().rows).toEqual([{ FIRM: 1, PART: 1, PRICE: 12.5, SINCE: '2026-03-04T00:00:00' }]);
  expect((await read('sFirms.COUNT')).json()).toMatchObject({ rows: [{ N: 1 }], total: 1 });
  expect((await save('sFirms.COUNT', [{ tableName: 'COUNT', inserted: [{ N: 2 }] }])).message).toContain('for reading alone');
  // The password comes back as null although the command gives its column another name.
  expect((await read('sFirms.STAFF')).json()).toMatchObject({ rows: [{ USERID: 'anna', P: null }, {}, {}] });
  expect((await read('sFirms.WRONG')).message).toMatch(/^sFirms.WRONG: no such table/);
  await design('solution', 'set', { value: 'SOLUTION2' });
  // SOLUTION2 does have a module sFirms, the one stored above without its first command. The
  // message shows that a missing command is not borrowed from the other solution.
  expect((await read('sFirms.FIRMS')).message).toBe('There is no command "sFirms.FIRMS".');
});

test('who drops a table or a column hears of pages that reach it through a command of the system, or through views', async () => {
  const sql = (text: string) => developer.test('query', { sql: text });
  // Two views in a chain: FEW takes everything from NUMBERS, which passes on RegionID alone. A
  // search that stopped at the first view would miss Region behind it.
  await sql('CREATE VIEW NUMBERS AS SELECT RegionID FROM Region');
  await sql('CREATE VIEW FEW AS SELECT * FROM NUMBERS WHERE 1 = 1');
  const controls = [control('tarncommand', 'FEW', { commandText: 'SELECT * FROM FEW', keys: '' })];
  await design('menu', 'add', { text: 'sFew', menuType: 'server', datas: { controls }, overwrite: '' });
  for (const [text, remoteName] of Object.entries({ Few: 'sFew.FEW', Regions: 'sBasic.Region', Customers: 'sBasic.Customers' }))
    await design('menu', 'add', { text, menuType: 'client', datas: { controls: [{ remoteName }] }, overwrite: '' });
  const usedBy = async (table: string, ...columns: string[]) => (await design('table', 'usedBy', { table, columns })).json();
  // The pages come sorted by name, not in the order in which they were added.
  expect(await usedBy('Region')).toEqual(['Customers', 'Few', 'Regions']);
  expect(await usedBy('Region', 'RegionID')).toEqual(['Customers', 'Few', 'Regions']);
  expect(await usedBy('Region', 'RegionDescription')).toEqual(['Customers']); // which show it
  // A view can be asked about like a table. Only "Few" reaches Region by way of NUMBERS, so the
  // other two pages are not affected.
  expect(await usedBy('NUMBERS')).toEqual(['Few']);
});

test('a page that runs stays in its solution, whichever is chosen in another window meanwhile', async () => {
  const table = (solution: string) => `ITEMS_${solution}`;
  const previews: string[] = [];
  for (const solution of ['SOLUTION1', 'SOLUTION2']) {
    await developer.test('query', { sql: `CREATE TABLE ${table(solution)} (NO int, NAME text)` });
    await design('solution', 'set', { value: solution });
    // Module, command and page have the same names in both solutions; only the table behind them
    // and the title differ. The title therefore tells which solution a page was made from.
    const command = control('tarncommand', 'ITEMS', { commandText: `SELECT NO, NAME FROM ${table(solution)}`, keys: 'NO' });
    await design('menu', 'add', { text: 'sItems', menuType: 'server', datas: { controls: [command] }, overwrite: '' });
    const datas = { controls: [control('datagrid', 'dg', { remoteName: 'sItems.ITEMS', title: solution, columns: [{ field: 'NO' }] })] };
    const { text: id } = await design('menu', 'add', { text: 'My items', menuType: 'client', datas, overwrite: '' });
    previews.push((await design('menu', 'save', { id, menuType: 'client', datas, preview: 'true' })).text);
  }
  const main = await developer.get('/main?solution=SOLUTION1');
  // The loop left SOLUTION2 chosen. The address from the menu, taken with its query up to the next
  // "&" or quote, has to lead to SOLUTION1 nevertheless, while the bare address follows the
  // choice.
  const [first] = /client\/My%20items\.html[^&"]*/.exec(main.text) ?? [];
  const shown = async (address: string) => /class="form-section">(\w+)/.exec((await developer.get(address)).text)?.[1];
  expect([await shown(`/${first}`), await shown('/client/My%20items.html')]).toEqual(['SOLUTION1', 'SOLUTION2']);
  for (const [i, q] of previews.entries()) {
    // The preview answers with a redirect, and its target must show the solution in which the
    // preview was saved, whichever is chosen by now.
    const { headers } = await developer.fetch(`/file?q=${encodeURIComponent(q)}&n=preview&t=inline`);
    expect(await shown(`${headers.get('location')}`)).toBe(`SOLUTION${i + 1}`);
  }
  // Requests for data name no solution themselves; the page they come from does, through the
  // referer. The new row thus lands in ITEMS_SOLUTION1.
  developer.headers.referer = `${developer.url}/${first}&p=key`;
  expect((await save('sItems.ITEMS', [{ tableName: 'ITEMS', inserted: [{ NAME: 'Saw' }] }])).status).toBe(200);
  expect((await read('sItems.ITEMS')).json()).toMatchObject({ rows: [{ NO: 1, NAME: 'Saw' }] });
  // These headers go along with each further request of the developer. Without the referer the
  // choice counts again, and ITEMS_SOLUTION2 is still empty.
  delete developer.headers.referer;
  expect((await read('sItems.ITEMS')).json()).toMatchObject({ rows: [] });
});

// Each case gives the command, its keys and the rows expected in order. Sorted by name, Ann
// precedes Kaj; sorted by N, Kaj with one part precedes Ann with two. The last command does not
// select its key, yet the rows must contain NO, or they could not be saved.
test.each([
  ['SELECT NO, NAME FROM FIRMS;  -- all of them', 'NO', '1 Kaj,2 Ann,3 Old'],
  ["SELECT NO, NAME FROM FIRMS WHERE KIND = 'a' ORDER BY NAME", 'NO', '2 Ann,1 Kaj'],
  [
    "SELECT f.*, (SELECT COUNT(*) FROM PARTS p WHERE p.FIRM = f.NO) AS N FROM FIRMS AS f WHERE f.KIND = 'a' ORDER BY N",
    'NO',
    '1 Kaj,2 Ann',
  ],
  ["SELECT NAME, KIND FROM FIRMS WHERE KIND <> 'b'", 'NO', '1 Kaj,2 Ann'],
])('a module can be saved through: %s', async (commandText, keys, shown) => {
  const sql = (text: string) => developer.test('query', { sql: text });
  await sql('CREATE TABLE FIRMS (NO int, NAME char(10), KIND char(1))');
  await sql('CREATE TABLE PARTS (FIRM int, PART int)');
  await sql("INSERT INTO FIRMS VALUES (1, 'Kaj', 'a'), (2, 'Ann', 'a'), (3, 'Old', 'b')");
  await sql('INSERT INTO PARTS VALUES (1, 1), (2, 1), (2, 2), (3, 1)');
  // PARTS renames a column and filters: of the four parts only (2, 2) is shown, as P 2.
  const controls = [
    control('tarncommand', 'FIRMS', { commandText, keys }),
    control('tarncommand', 'PARTS', { commandText: 'SELECT PART AS P FROM PARTS WHERE PART > 1', keys: 'FIRM,P' }),
    control('tarndatasource', 'tds', { masterCommand: 'FIRMS', detailCommand: 'PARTS', masterColumns: 'NO', detailColumns: 'FIRM' }),
  ];
  await design('menu', 'add', { text: 'sFirms', menuType: 'server', datas: { controls }, overwrite: '' });
  const { rows } = (await read('sFirms.FIRMS')).json<{ rows: Row[] }>();
  expect(rows.map(({ NO, NAME }) => `${NO} ${NAME}`).join()).toBe(shown);
  const ann = rows.find(({ NO }) => NO === 2);
  // Ann goes back as she was read, in the third case including N, which is computed and no column
  // of the table. Saving has to cope with that.
  const changes = { updated: [{ ...ann, NAME: 'Anna' }], inserted: [{ NAME: 'New' }], deleted: [{ NO: 1 }] };
  const saved = await save('sFirms.FIRMS', [
    { tableName: 'FIRMS', ...changes },
    { tableName: 'PARTS', updated: [{ FIRM: 2, P: 2 }] },
  ]);
  // The new firm gets 4, one above the highest number in the table, even where the command hides
  // firm 3. Counting only visible rows would give 3, which is taken. Inserted rows come before
  // updated ones, and deleted ones are not reported.
  expect(saved.json()).toMatchObject([
    { NO: 4, NAME: 'New' },
    { NO: 2, NAME: 'Anna' },
  ]);
  // The condition of a command is not filled in for new rows: KIND stays null, also where the
  // command shows only kind "a".
  expect((await sql('SELECT NO, NAME, KIND FROM FIRMS')).json()).toEqual([
    { NO: 2, NAME: 'Anna', KIND: 'a' },
    { NO: 3, NAME: 'Old', KIND: 'b' },
    { NO: 4, NAME: 'New', KIND: null },
  ]);
  // the parts of who has gone went, too, also those that the module leaves out
  expect((await sql('SELECT FIRM, PART FROM PARTS WHERE FIRM < 3')).json()).toEqual([
    { FIRM: 2, PART: 1 },
    { FIRM: 2, PART: 2 },
  ]);
  // nor does he get new ones, unlike who is only left out
  const add = (FIRM: number) => save('sFirms.PARTS', [{ tableName: 'PARTS', inserted: [{ FIRM, P: 5 }] }]);
  expect((await add(1)).message).toBe('FIRMS 1 no longer exists.');
  expect((await add(3)).status).toBe(200);
  // Only commands with a condition hide firm 3. Changing it through them gives the same message as
  // for a deleted firm, though the row is still in the table.
  if (commandText.includes('WHERE')) {
    const hidden = await save('sFirms.FIRMS', [{ tableName: 'FIRMS', updated: [{ NO: 3, NAME: 'Seen' }] }]);
    expect(hidden.message).toBe('FIRMS 3 no longer exists.');
  }
});

test('a line keeps the code of its firm as a number; the topmost firm, and a bill with a number of its own, name none that is there', async () => {
  const sql = (text: string) => developer.test('query', { sql: text });
  await sql('CREATE TABLE FIRMS (NO char(3), ABOVE char(3))');
  await sql('CREATE TABLE PARTS (FIRM int, PART int)');
  await sql('CREATE TABLE BILLS (BILL int, FIRM text)');
  await sql('CREATE TABLE DAYS (FIRM char(3), DAY datetime, NO int)');
  // The master is FIRMS in each tie, also in the first one, where FIRMS is its own detail through
  // ABOVE.
  const tie = (detailCommand: string, detailColumns: string) =>
    control('tarndatasource', `tds${detailCommand}`, { masterCommand: 'FIRMS', detailCommand, masterColumns: 'NO', detailColumns });
  const controls = [
    control('tarncommand', 'FIRMS', { commandText: 'SELECT * FROM FIRMS', keys: 'NO' }),
    control('tarncommand', 'PARTS', { commandText: 'SELECT * FROM PARTS', keys: 'FIRM,PART' }),
    control('tarncommand', 'BILLS', { commandText: 'SELECT * FROM BILLS', keys: 'BILL' }),
    control('tarncommand', 'DAYS', { commandText: 'SELECT * FROM DAYS', keys: 'FIRM,DAY,NO' }),
    tie('FIRMS', 'ABOVE'),
    ...['PARTS', 'BILLS', 'DAYS'].map((name) => tie(name, 'FIRM')),
  ];
  await design('menu', 'add', { text: 'sFirms', menuType: 'server', datas: { controls }, overwrite: '' });
  const add = async (tableName: string, row: Row) => (await save(`sFirms.${tableName}`, [{ tableName, inserted: [row] }])).json();
  // No firm "0" exists, yet the row is accepted, and so is the bill for "cash". In both the
  // linking column is outside the key, whereas FIRM belongs to the key of PARTS.
  expect(await add('FIRMS', { NO: '007', ABOVE: '0' })).toEqual([{ NO: '007', ABOVE: '0' }]);
  // The text "007" finds its firm although the column keeps it as the number 7.
  expect(await add('PARTS', { FIRM: '007' })).toEqual([{ FIRM: 7, PART: 1 }]);
  expect(await add('BILLS', { FIRM: 'cash' })).toEqual([{ BILL: 1, FIRM: 'cash' }]);
  // Three spellings of one day must count as the same key. NO then runs 1, 2, 3; a spelling taken
  // for another day would start at 1 again.
  const DAY = '2026-01-05T00:00:00';
  for (const [i, day] of ['2026-01-05', DAY, '2026/1/5'].entries())
    expect(await add('DAYS', { FIRM: '007', DAY: day })).toEqual([{ FIRM: '007', DAY, NO: i + 1 }]);
});

test('what can not be shown as a preview is not stored either', async () => {
  const datas = { controls: [control('tarncommand', 'FIRMS', { commandText: 'SELECT RegionID FROM Region', keys: 'RegionID' })] };
  const { text: id } = await design('menu', 'add', { text: 'sFirms', menuType: 'server', datas, overwrite: '' });
  const wrong = { controls: [{ ...datas.controls[0], commandText: 'SELECT Town FROM Region' }] };
  // The preview fails on the unknown column. Loading afterwards must give the former command, so
  // nothing of the failed request may be kept.
  const preview = await design('menu', 'save', { id, menuType: 'server', datas: wrong, preview: 'true' });
  expect(preview.text).toBe('no such column: Town');
  expect((await design('menu', 'load', { id, menuType: 'server' })).json()).toMatchObject(datas);
});

test('the preview of a module tells which rows are for reading alone', async () => {
  // ORDERS can be saved in spite of its alias and condition. The other four join, group, aggregate
  // or remove duplicates, so a row of theirs does not stand for one row of one table. All five
  // declare ORDER_NO as key, so a key alone does not decide it.
  const texts = {
    ORDERS: "SELECT ORDER_NO, STATUS AS S FROM ORDERS WHERE STATUS = 'paid'",
    NAMED: 'SELECT o.ORDER_NO, c.CompanyName FROM ORDERS o JOIN Customers c ON c.CustomerID = o.CUSTOMER_ID',
    SUMS: 'SELECT CUSTOMER_ID, SUM(TOTAL) AS ORDER_NO FROM ORDERS GROUP BY CUSTOMER_ID',
    LAST: 'SELECT MAX(ORDER_NO) AS ORDER_NO FROM ORDERS',
    ONCE: 'SELECT DISTINCT ORDER_NO FROM ORDER_LINES',
  };
  const controls = Object.entries(texts).map(([id, commandText]) => control('tarncommand', id, { commandText, keys: 'ORDER_NO' }));
  const { text: id } = await design('menu', 'add', { text: 'sRead', menuType: 'server', datas: { controls }, overwrite: '' });
  const { text: file } = await design('menu', 'save', { id, menuType: 'server', datas: { controls }, preview: 'true' });
  const { text } = await developer.get(`/file?q=${encodeURIComponent(file)}&t=inline`);
  expect([...text.matchAll(/(\w+) \(for reading alone\)/g)].map(([, name]) => name).join()).toBe('NAMED,SUMS,LAST,ONCE');
});

test('what a table requires is required on its pages, but for what the server gives; a page without it says what is missing', async () => {
  // Columns are required unless the third argument is 1, as for NOTE.
  const column = (name: string, dataType: string, allowNull = 0) => ({ name, dataType, allowNull });
  const create = (table: string, keys: string, ...inserted: object[]) =>
    design('table', 'changeSchema', { changeType: 'create', table, keys, columns: { inserted } });
  await create('GOODS', 'NO', column('NO', 'int'), column('PRICE', 'decimal(10,2)'), column('NOTE', 'text', 1));
  await create('STOCK', 'NO,PLACE', column('NO', 'int'), column('PLACE', 'char(8)'), column('PIECES', 'int'));
  const link = { masterCommand: 'GOODS', detailCommand: 'STOCK', masterColumns: 'NO', detailColumns: 'NO' };
  const commands = [
    control('tarncommand', 'GOODS', { commandText: 'SELECT * FROM GOODS', keys: 'NO' }),
    control('tarncommand', 'STOCK', { commandText: 'SELECT * FROM STOCK', keys: 'NO,PLACE' }),
    control('tarndatasource', 'tds', link),
  ];
  await design('menu', 'add', { text: 'sGoods', menuType: 'server', datas: { controls: commands }, overwrite: '' });
  const fields = (...names: string[]) => names.map((field) => ({ field }));
  const stock = control('datagrid', 'dg', { remoteName: 'sGoods.STOCK', parentObject: 'df', columns: fields('NO', 'PLACE', 'PIECES') });
  // The rules contradict the table on purpose. PRICE becomes required although the page says no,
  // and NO does not although the page says yes, since the server numbers it.
  const rules = [{ field: 'PRICE', required: false }, { field: 'NO', required: true }, { field: 'NOTE' }];
  const form = control('form', 'df', { remoteName: 'sGoods.GOODS', columns: rules, childrens: [stock] });
  await design('menu', 'add', { text: 'Goods', menuType: 'client', datas: { controls: [form] }, overwrite: '' });
  const { text } = await developer.get('/client/Goods.html');
  // The quote before a field name may be written plainly or as an entity, so both are matched. The
  // form's fields come first, then those of the grid within it, where NO is given by the parent
  // row.
  const required = [...text.matchAll(/data-options="\{?field:(?:'|&#39;)(\w+)([^"]*)/g)].map(([, name, more]) => [
    name,
    more.includes('required:true'),
  ]);
  expect(required).toEqual([
    ...[
      ['PRICE', true],
      ['NO', false],
      ['NOTE', false],
    ],
    ...[
      ['NO', false],
      ['PLACE', true],
      ['PIECES', true],
    ],
  ]);
  // This goes past the page straight to the server. Empty text counts as missing for PRICE, while
  // the empty NO is no reason to complain.
  expect((await save('sGoods.GOODS', [{ tableName: 'GOODS', inserted: [{ NO: '', PRICE: '' }] }])).message).toBe(
    '"PRICE" of GOODS needs a value.',
  );
});

test('dates in columns of eight digits are entered and searched as such on made pages', async () => {
  const sql = (text: string) => developer.test('query', { sql: text });
  await sql('CREATE TABLE FAIRS (ID int, SHORT char(8), LONG varchar(20), FREE varchar(20))');
  // Two ways to recognise eight digits: SHORT has no value but is declared as char(8), LONG is
  // wider but holds one. FREE is as wide as LONG, and its dashes rule it out.
  await sql("INSERT INTO FAIRS VALUES (1, NULL, '20260405', '2026-04-05')");
  const command = control('tarncommand', 'FAIRS', { commandText: 'SELECT * FROM FAIRS', keys: 'ID' });
  await design('menu', 'add', { text: 'sFairs', menuType: 'server', datas: { controls: [command] }, overwrite: '' });
  const columns = ['SHORT', 'LONG', 'FREE'].map((field) => ({ field, editor: { type: 'datebox' } }));
  const more = { remoteName: 'sFairs.FAIRS', columns };
  const controls = [control('datagrid', 'dg', { ...more, queryColumns: columns }), control('form', 'df', more)];
  await design('menu', 'add', { text: 'Fairs', menuType: 'client', datas: { controls }, overwrite: '' });
  const { text } = await developer.get('/client/Fairs.html');
  const fields = [...text.matchAll(/bootstrap-datebox" name="(\w+)"[^>]*?data-options="([^"]*)"/g)];
  // The fields of the search come first, with their position after the name, then those of the
  // form. The grid's own editors are counted separately below: two, for SHORT and LONG.
  expect(fields.map(([, name, options]) => `${name} ${options.includes('varchar8')}`)).toEqual([
    ...['SHORT_0 true', 'LONG_1 true', 'FREE_2 false'],
    ...['SHORT true', 'LONG true', 'FREE false'],
  ]);
  expect(text.match(/type:'datebox',options:\{[^}]*varchar8/g)).toHaveLength(2);
});

test('the second database is empty until sample data are asked for; a table goes out as a workbook', async () => {
  const tables = async () => (await design('menu', 'tree', { id: 'table' })).json<{ text: string }[]>().map(({ text }) => text);
  // Dropping Region makes the first database differ from the sample data, so the lists below can
  // tell the two databases apart.
  await design('table', 'changeSchema', { changeType: 'drop', table: 'Region', columns: '[]' });
  const first = await tables();
  expect(first).not.toContain('Region');
  expect(first).not.toContain('USERS');
  await design('database', 'set', { value: 'DW_ARCHIVE' });
  expect(await tables()).toEqual([]);
  expect((await design('table', 'testData')).json()).toEqual({});
  // The expected list is the first one plus Region, sorted without regard to case as the tree is.
  expect(await tables()).toEqual([...first, 'Region'].sort((one, other) => (one.toUpperCase() < other.toUpperCase() ? -1 : 1)));
  const { text: name } = await design('table', 'exportexcel', { table: 'Region' });
  const file = await developer.fetch(`/file?q=${encodeURIComponent(name)}&n=Region`);
  expect(file.headers.get('content-disposition')).toContain('Region.xlsx');
  await design('database', 'set', { value: 'DW_CRUD' });
  // Region is still missing here, so the sample data went into the chosen database alone.
  expect(await tables()).toEqual(first);
});
