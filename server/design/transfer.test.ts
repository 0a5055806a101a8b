// Pages, tables and spreadsheets as they leave a solution or database and come to another.
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import type { Row } from '../database.ts';
import { workbook } from '../documents/workbook.ts';
import type { Answer } from '../testClient.ts';
import { design, developer, startWork } from './testDeveloper.ts';

// Registers the hooks before any test is defined. The helpers below read developer when they are
// called, not when they are created, so each test works with the visitor made for it.
startWork();

/**
 * Goes straight to the database through the test route, so a check does not depend on the calls
 * being tested.
 */
const sql = async (text: string): Promise<Row[]> => (await developer.test('query', { sql: text })).json();
const names = async (id: string): Promise<string[]> =>
  (await design('menu', 'get', { id })).json<{ text: string }[]>().map(({ text }) => text);
/**
 * Asks for the first 50 rows only; a longer table would be compared in part.
 */
const rowsOf = async (table: string): Promise<Row[]> =>
  (await design('table', 'load', { table, page: 1, rows: 50 })).json<{ rows: Row[] }>().rows;

async function exported(type: string, fields: Record<string, unknown>): Promise<Uint8Array> {
  const { text } = await design(type, 'export', fields);
  // The export answers with a key, not with the file. The key goes into a second request, and the
  // bytes are kept raw so that an import can send back exactly what came out.
  return new Uint8Array(await (await developer.fetch(`/file?q=${encodeURIComponent(text)}&n=table`)).arrayBuffer());
}

async function sendFile(content: Uint8Array | string | object, menuType: string, more: Record<string, string>): Promise<Answer> {
  const form = new FormData();
  // Bytes and text are sent untouched, which lets a test send damaged files; any other object is
  // turned into JSON.
  const bytes = content instanceof Uint8Array || typeof content === 'string' ? content : JSON.stringify(content);
  form.append('file', new Blob([bytes as BlobPart]), 'sent.json');
  // The entries of more come last and therefore win over the defaults, as when a test sets mode to
  // 'importexcel' or names a table.
  for (const [name, value] of Object.entries({ mode: 'import', menuType, table: '', ...more })) form.append(name, value);
  return developer.post('/design', form);
}
/**
 * A failed import still answers with JSON, its reason in error. Without that field the result
 * reads 'done', even if the answer lists missing modules.
 */
const imported = async (...[content, menuType, more = {}]: [Uint8Array | string | object, string, Record<string, string>?]) =>
  (await sendFile(content, menuType, more)).json<{ error?: string }>().error ?? 'done';
const sheet = (table: string, rows: Row[], more = {}) => {
  // The columns come from the first row alone, so there must be at least one row, and a field
  // found only in later rows would be lost.
  const columns = Object.keys(rows[0]).map((field) => ({ field, title: field, width: 80 }));
  return imported(workbook({ title: table, columns, rows }), 'table', { mode: 'importexcel', table, ...more });
};

/**
 * The label takes the page's name as its id, so pages with different names also differ in content.
 */
const page = (text: string, menuType = 'client') =>
  design('menu', 'add', { text, menuType, datas: { controls: [{ id: text, type: 'label' }] }, overwrite: '' });

test('pages go out and come in again, all or none, and replace others only when that was agreed', async () => {
  for (const name of ['One', 'Two']) await page(name);
  const file = await exported('menu', { values: ['One', 'Two'], menuType: 'client' });
  // Removes a semantic page of the same name. The next check still finds the client page "Two", so
  // the removal must have kept to its kind.
  await design('menu', 'remove', { id: (await page('Two', 'semantic')).text, menuType: 'semantic' });
  expect(await imported(file, 'client')).toBe('fileExist\nOne\nTwo');
  expect(await imported(file, 'semantic')).toContain('pages of the kind "client"');
  await design('solution', 'set', { value: 'SOLUTION2' });
  await page('Two');
  // The elements of the array are awaited in turn, so the names are read after the refused import.
  // "One" was free to be added, yet only "Two" is there: a single conflict holds back the whole
  // file.
  expect([await imported(file, 'client'), await names('client')]).toEqual(['fileExist\nTwo', ['Two']]);
  expect([await imported(file, 'client', { overwrite: 'true' }), await names('client')]).toEqual(['done', ['One', 'Two']]);
  // One row for each of the two solutions: the import added to the second and left the first as it
  // was.
  expect(await sql("SELECT DISTINCT SOLUTION, CONTENT FROM PAGES WHERE NAME = 'One'")).toHaveLength(2);
});

test('tables keep every value on their way; when only columns come, rows stay, and columns that hold something', async () => {
  // A name with a blank, a fixed-length text, a decimal and a date, each of which has to survive
  // being written to a file and read again.
  const strange = `("A" int NOT NULL, "B 2" char(10), C decimal(10,2), D datetime)`;
  await sql(`CREATE TABLE ODD ${strange}`);
  await sql('CREATE UNIQUE INDEX ODD_KEY ON ODD (A)');
  // The rows tell apart what a careless format would mix up: empty text and NULL, also in the date
  // column, and a text with a quote, a line break, a character outside ASCII and a blank at its
  // end.
  await sql(`INSERT INTO ODD VALUES (1, '', 0, NULL), (2, 'x"\r\n東 ', -1.5, '2026-03-04T00:00:00'), (3, NULL, NULL, '')`);
  const before = await sql('SELECT * FROM ODD');
  // Both files are made before E and F are added, so neither knows these columns. One carries the
  // rows of two tables, the other only the columns of ODD.
  const [whole, bare] = [
    await exported('table', { values: ['ODD', 'Region'], includeData: 'true' }),
    await exported('table', { values: ['ODD'], includeData: 'false' }),
  ];
  await sql('ALTER TABLE ODD ADD COLUMN E text');
  // The default fills the three existing rows with 'mine', while E stays NULL in all of them. That
  // makes F a column that holds something and E one that does not.
  await sql("ALTER TABLE ODD ADD COLUMN F char(4) NOT NULL DEFAULT 'mine'");
  // Asking for data changes nothing here, as the file has no rows to give.
  expect(await imported(bare, 'table', { includeData: 'true' })).toBe('fileExist\nODD');
  // For each column, a server page has a command that reads it and a client page has a grid on
  // that command. The client pages are what usedBy is expected to name.
  for (const name of ['E', 'F']) {
    const controls = [{ id: 'ODD', type: 'tarncommand', commandText: `SELECT A, ${name} FROM ODD` }];
    await design('menu', 'add', { text: `s${name}`, menuType: 'server', datas: { controls }, overwrite: '' });
    const datas = { controls: [{ id: 'grid', type: 'datagrid', remoteName: `s${name}.ODD` }] };
    await design('menu', 'add', { text: `Of ${name}`, menuType: 'client', datas, overwrite: '' });
  }
  // With columns only, the rows stay and F with them, because it holds values. E is empty and
  // would go, so just its page is named.
  expect((await sendFile(bare, 'table', { mode: 'usedBy' })).json()).toEqual(['Of E']);
  // When rows are replaced too, nothing in F is worth keeping, and both pages would lose their
  // column.
  expect((await sendFile(whole, 'table', { mode: 'usedBy', includeData: 'true' })).json()).toEqual(['Of E', 'Of F']);
  expect(await imported(bare, 'table', { includeData: 'true', overwrite: 'true' })).toBe('done');
  // The old rows are still there, E is gone and F has kept its values.
  expect(await sql('SELECT * FROM ODD')).toEqual(before.map((row) => ({ ...row, F: 'mine' })));
  // The values are for A, B 2, C, D and F. The last is 0: F was NOT NULL before, and the column
  // that was kept no longer demands a value.
  expect((await sql('SELECT "notnull" AS N FROM pragma_table_info(\'ODD\')')).map(({ N }) => N)).toEqual([1, 0, 0, 0, 0]);
  await design('table', 'changeSchema', { changeType: 'drop', table: 'ODD', columns: '[]' });
  // With ODD dropped, only Region is in the way. The refusal must also stop ODD from being
  // created, which the next line checks.
  expect(await imported(whole, 'table', { includeData: 'true' })).toBe('fileExist\nRegion');
  expect(await names('table')).not.toContain('ODD');
  expect(await imported(whole, 'table', { includeData: 'true', overwrite: 'true' })).toBe('done');
  expect(await sql('SELECT * FROM ODD')).toEqual(before);
  // The key of the unique index came along in the file. The empty objects match any column, so
  // they only fix the number of columns at four.
  expect((await design('table', 'loadSchema', { table: 'ODD' })).json()).toMatchObject([
    { key: true, allowNull: 0 },
    { name: 'B 2' },
    {},
    {},
  ]);
  // The other database has no ODD, so nothing has to be agreed. The file does contain rows, but
  // includeData 'false' drops them and the new table is empty.
  await design('database', 'set', { value: 'DW_ARCHIVE' });
  expect([await imported(whole, 'table', { includeData: 'false' }), await rowsOf('ODD')]).toEqual(['done', []]);
});

const column = (name: string, type = 'int') => ({ name, type, required: false });
/**
 * A valid file with one table, in which more replaces one part. table({ keys: ['B'] }), for
 * example, is wrong only in that its key names a column it does not have.
 */
const table = (more: object) => ({ content: 'tables', tables: [{ name: 'NEW', columns: [column('A')], keys: [], rows: [[1]], ...more }] });
const pages = (definition: unknown, name = 'New', kind = 'server') => ({ content: 'pages', kind, pages: [{ name, definition }] });
/**
 * Wraps a table in an otherwise good report, so that a case fails because of the table's header,
 * body or groups.
 */
const report = (table: object) => pages({ controls: [{ type: 'report', body: [{ type: 'table', ...table }] }] }, 'New', 'report');
// Each case gives a title, the content, the kind it is sent as and a part of the expected reason.
test.each([
  ['nothing', '', 'table', 'empty'],
  ['half a file', JSON.stringify(table({})).slice(0, -9), 'table', 'damaged'],
  ['bytes', new Uint8Array([0xff, 0x50]), 'server', 'damaged'],
  ['something else', { tables: [] }, 'table', 'no tables'],
  ['pages for tables', pages({ controls: [] }), 'table', 'no tables'],
  ['a row too long', table({ rows: [[1], [1, 2]] }), 'table', 'damaged'],
  ['a value that is none', table({ rows: [[{}]] }), 'table', 'damaged'],
  ['a key without a column', table({ keys: ['B'] }), 'table', 'damaged'],
  ['a type that does more', table({ columns: [column('A', 'int); DROP TABLE Region; --')] }), 'table', 'damaged'],
  ['a table of the system', table({ name: 'users' }), 'table', 'belongs to the system'],
  [
    'a second table that fails',
    { content: 'tables', tables: [...table({}).tables, ...table({ name: 'sqlite_x' }).tables] },
    'table',
    'reserved',
  ],
  ['a control that is none', pages({ controls: [null] }), 'server', 'damaged'],
  ['a command without a text', pages({ controls: [{ type: 'tarncommand', id: 'A', keys: 5 }] }), 'server', 'damaged'],
  ['a cell far below its table', report({ body: [{ type: 'label', row: 1e9, column: 0 }] }), 'report', 'damaged'],
  ['a column that is none', report({ header: [{ type: 'label', row: 0, column: -1 }] }), 'report', 'damaged'],
  ['a group of nothing', report({ groups: [{ row: [null] }] }), 'report', 'damaged'],
  ['a name that leaves its folder', pages({ controls: [] }, '../x'), 'server', "can't be a name"],
])('a file with %s changes nothing and says why', async (_what, content, menuType, reason) => {
  // Comparing the whole schema shows both a table created and one dropped. In the case of two
  // tables, NEW is good by itself and must still not remain when the second one fails.
  const before = await sql('SELECT name FROM sqlite_master');
  expect(await imported(content, menuType, { includeData: 'true' })).toContain(reason);
  expect([await sql('SELECT name FROM sqlite_master'), await names('server')]).toEqual([before, []]);
});

test('a spreadsheet adds rows to a table, and changes those that are there only when that was agreed', async () => {
  await sql('CREATE TABLE FIRMS (ID int, NAME varchar(20), SINCE datetime, PAID bit)');
  await sql('CREATE UNIQUE INDEX FIRMS_KEY ON FIRMS (ID)');
  // The leading blank and zeros of ' 007' would be lost if the cell were read as a number, and the
  // second date has a time of day that must be kept.
  const [first, second] = [
    { ID: 1, NAME: ' 007', SINCE: '2026-03-04T00:00:00', PAID: null },
    { ID: 2, NAME: '', SINCE: '2026-03-04T12:34:56', PAID: 1 },
  ];
  expect(await sheet('FIRMS', [first, second])).toBe('done');
  const stored = await sql('SELECT * FROM FIRMS');
  // Empty text in a sheet is stored as NULL.
  expect(stored).toEqual([first, { ...second, NAME: null }]);
  // One changed row, one that is the same and one that is new. The refusal counts 1, so neither
  // the new row nor the same one, whose empty NAME is stored as NULL, needs consent.
  const next = [{ ...first, NAME: 'Kaj' }, second, { ...second, ID: 3 }];
  expect([await sheet('FIRMS', next), await sql('SELECT * FROM FIRMS')]).toEqual(['fileExist\nFIRMS 1', stored]);
  expect(await sheet('FIRMS', next, { overwrite: 'true' })).toBe('done');
  expect(await sql('SELECT NAME FROM FIRMS')).toEqual([{ NAME: 'Kaj' }, { NAME: null }, { NAME: null }]);
  expect(await sheet('FIRMS', [{ ID: 4 }, { ID: 'five' }])).toBe('Line 3: "ID" takes a number, not "five".');
  expect(await sheet('FIRMS', [{ ID: 4, TOWN: 'Riga' }])).toContain('names "TOWN"');
  expect(await imported('ID;NAME', 'table', { mode: 'importexcel', table: 'FIRMS' })).toContain('no spreadsheet');
  // Still three rows after the refusals: ID 4 was valid on its own line but was not added, because
  // another line of its sheet failed.
  expect(await sql('SELECT COUNT(*) AS N FROM FIRMS')).toEqual([{ N: 3 }]);
});

test('rows of a table without a key come twice only where a sheet has them twice, and that is asked first', async () => {
  await sql('CREATE TABLE MOVES (WHAT text, N float, AT datetime)');
  const [bread, milk] = [
    { WHAT: 'bread\r\nand butter', N: 0.1, AT: '2026-03-04T12:34:56' },
    { WHAT: 'milk', N: null, AT: null },
  ];
  expect(await sheet('MOVES', [bread, milk])).toBe('done');
  const stored = await sql('SELECT * FROM MOVES');
  // Bread is stored once and comes twice in this sheet. Without consent nothing is written, not
  // even the milk row, which is new because its N differs.
  expect([await sheet('MOVES', [bread, bread, { ...milk, N: 2 }]), await sql('SELECT * FROM MOVES')]).toEqual([
    'fileExist\nMOVES (1)',
    stored,
  ]);
  expect(await sheet('MOVES', [bread, bread, { ...milk, N: 2 }], { overwrite: 'true' })).toBe('done');
  // The stored bread counts for one of the two in the sheet, so one more is added, then the new
  // milk: 0.1 and NULL from before, 0.1 and 2 added.
  expect((await sql('SELECT WHAT, N FROM MOVES')).map(({ N }) => N)).toEqual([0.1, null, 0.1, 2]);
});

test('a cell that holds an error is refused with its line; a time alone is no date', async () => {
  await sql('CREATE TABLE TIMES (ID int, OPENS text)');
  await sql('CREATE UNIQUE INDEX TIMES_KEY ON TIMES (ID)');
  /** The sheet that this server writes, with other cells in its third line. */
  const withCells = (cells: string): Uint8Array => {
    const columns = ['ID', 'OPENS'].map((field) => ({ field, title: field, width: 80 }));
    // A workbook is a zip of XML files. It is unpacked, one cell is exchanged and it is packed
    // again, which gives cells that workbook() is not asked to write here.
    const files = unzipSync(
      workbook({
        title: 'TIMES',
        columns,
        rows: [
          { ID: 1, OPENS: '07:00' },
          { ID: 2, OPENS: 'x' },
        ],
      }),
    );
    const [path] = Object.keys(files).filter((name) => name.includes('/worksheets/'));
    // B3 is the OPENS cell of the row with ID 2. The pattern stops at the first closing tag, so
    // the cells after it stay.
    files[path] = strToU8(strFromU8(files[path]).replace(/<c r="B3".*?<\/c>/, cells));
    return zipSync(files);
  };
  const send = (cells: string): Promise<string> => imported(withCells(cells), 'table', { mode: 'importexcel', table: 'TIMES' });
  // The type "e" marks an error cell; its value is the text of the error, which the refusal
  // repeats.
  expect(await send('<c r="B3" t="e"><f>A1/0</f><v>#DIV/0!</v></c>')).toBe('Line 3: "OPENS" holds #DIV/0!, which is no value.');
  // Spreadsheets store a time as a fraction of a day: 0.3541666666666667 times 24 is 8.5 hours,
  // hence 08:30 without a date. The attribute s points to a style by its position, so it depends
  // on the styles that workbook() writes.
  expect([await send('<c r="B3" s="3"><v>0.3541666666666667</v></c>'), await sql('SELECT * FROM TIMES')]).toEqual([
    'done',
    [
      { ID: 1, OPENS: '07:00' },
      { ID: 2, OPENS: '08:30' },
    ],
  ]);
});

test('pages that come without the module they read are taken, and whoever brings them is told', async () => {
  const command = { id: 'FIRMS', type: 'tarncommand', commandText: 'SELECT * FROM Region' };
  // The first grid reads a module that only the first solution gets in this test. The second reads
  // sBasic.Region, which is not reported as missing.
  const grids = ['sFirms.FIRMS', 'sBasic.Region'].map((remoteName, i) => ({ id: `dg${i}`, type: 'datagrid', remoteName }));
  const add = (text: string, menuType: string, controls: object[]) =>
    design('menu', 'add', { text, menuType, datas: { controls }, overwrite: '' });
  await add('sFirms', 'server', [command]);
  await add('Firms', 'client', grids);
  // A folder ticked without any of its pages stands for all of them. Consent is needed because the
  // client pages are sent twice.
  const deploy = async (id: string) =>
    (
      await design('database', 'deploy', {
        deployType: 'menu',
        from: 'SOLUTION1',
        to: 'SOLUTION2',
        pages: [{ id, type: 'folder' }],
        overwrite: 'true',
      })
    ).text;
  // The order is the point: the client pages arrive and lack their module, the server pages bring
  // it, and the same client pages then lack nothing.
  expect([await deploy('client'), await deploy('server'), await deploy('client')]).toEqual(['missing\nsFirms.FIRMS', '', '']);
});

test('ticked pages and tables are copied elsewhere', async () => {
  const { text: id } = await page('One');
  await page('Two');
  const deploy = (deployType: string, from: string, to: string, list: object[], more = {}) =>
    design('database', 'deploy', { deployType, from, to, pages: list, ...more });
  // The folder is ticked along with one of its pages. The single page decides, so "Two" is not
  // copied.
  expect(
    (
      await deploy('menu', 'SOLUTION1', 'SOLUTION2', [
        { id, type: 'client' },
        { id: 'client', type: 'folder' },
      ])
    ).status,
  ).toBe(200);
  // Now the folder alone stands for both pages. "One" is in the way, and "Two" is held back with
  // it, as the last checks show.
  expect((await deploy('menu', 'SOLUTION1', 'SOLUTION2', [{ id: 'client', type: 'folder' }])).text).toBe('fileExist\nOne');
  expect((await deploy('menu', 'SOLUTION1', 'SOLUTION2', [{ id: 'gone', type: 'client' }])).text).toContain('no longer there');
  const region = [{ id: 'Region', type: 'table' }];
  expect((await deploy('table', 'DW_CRUD', 'DW_ARCHIVE', region, { includeData: 'true' })).status).toBe(200);
  expect((await deploy('table', 'DW_CRUD', 'DW_ARCHIVE', [{ id: 'USERS', type: 'table' }], { includeData: 'true' })).status).toBe(200);
  // Read before the switch, while the developer still works in the source database.
  const expected = await rowsOf('Region');
  await design('solution', 'set', { value: 'SOLUTION2' });
  await design('database', 'set', { value: 'DW_ARCHIVE' });
  // USERS was copied as well but is not listed among the tables; the next line finds its three
  // rows by name.
  expect([await names('client'), await names('table'), await rowsOf('Region')]).toEqual([['One'], ['Region'], expected]);
  expect(await rowsOf('USERS')).toHaveLength(3);
});
