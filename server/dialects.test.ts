// One suite over both wire dialects: each is a few functions that write requests and read answers.
import { unzipSync } from 'fflate';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { type RunningServer, startServer } from './app.ts';
import type { Row } from './database.ts';
import { type Answer, Visitor } from './testClient.ts';

/**
 * What a test may ask of a read, in words of neither dialect; each load turns it into its own
 * field names.
 */
interface Load {
  where?: string;
  /**
   * The master's table and one of its rows, for reading only the details that belong to it.
   */
  parent?: [table: string, row: Row];
  page?: number;
  rows?: number;
  sort?: string;
  order?: string;
  totals?: Record<string, string>;
  /**
   * Asks for the rows alone: the answer is then a plain array instead of an object with total and
   * keys. The rows helper depends on this.
   */
  bare?: boolean;
}
/**
 * The changes to one table. A save takes several of these, and they succeed or fail together.
 */
interface Changes {
  table: string;
  inserted?: Row[];
  updated?: Row[];
  deleted?: Row[];
}
/**
 * Hides how requests are written and answers are read, so that each test below can state one
 * expectation for both dialects. A new dialect has to turn its own answers into these results.
 */
interface Dialect {
  load(who: Visitor, remoteName: string, load: Load): Promise<Answer>;
  save(who: Visitor, remoteName: string, sets: Changes[]): Promise<Answer>;
  /** The saved rows of the first set. */
  saved(answer: Answer): Row[];
  /**
   * 'held' when somebody else has the lock, 'gone' when there is no such record, otherwise the
   * record as the server has it now, which may differ from the row passed in.
   */
  lock(who: Visitor, remoteName: string, keys: string[], row: Row): Promise<'held' | 'gone' | Row>;
  unlock(who: Visitor, remoteName: string, keys: string[], row: Row): Promise<Answer>;
  isDuplicate(who: Visitor, remoteName: string, sets: Changes[]): Promise<boolean>;
  exported(who: Visitor, remoteName: string, columns: object[], where: string): Promise<ArrayBuffer>;
}

/**
 * Cuts a row down to its key columns, for requests that need only to say which record is meant.
 */
const only = (row: Row, keys: string[]): Row => Object.fromEntries(keys.map((key) => [key, row[key]]));
const H = '/handler/JqDataHandle.ashx';

const handler: Dialect = {
  // With a parent, RemoteName names the master and TableName the detail: ORDER_LINES under ORDERS
  // is sent as "sOrders.ORDERS" and "ORDER_LINES". Without one, both name the same table.
  load: (who, remoteName, { where = '', parent, page, rows, sort, order, totals, bare }) => {
    const [module, TableName] = remoteName.split('.');
    const queryWord = { whereString: where, ...(parent && { parentTableName: parent[0], parentRow: parent[1] }) };
    const RemoteName = parent ? `${module}.${parent[0]}` : remoteName;
    return who.post(H, { RemoteName, TableName, includeRows: String(!bare), queryWord, page, sort, order, rows, totalColumn: totals });
  },
  // Lists that a set leaves out are sent as empty ones, and the sets keep the order the test gave
  // them.
  save: (who, remoteName, sets) => {
    const data = sets.map(({ table, inserted = [], deleted = [], updated = [] }) => ({ tableName: table, inserted, deleted, updated }));
    return who.post(H, { mode: 'update', remoteName, tableName: remoteName.split('.')[1], data });
  },
  saved: (answer) => answer.json<Row[]>(),
  // Sends the whole row, unlike unlock, which sends the keys alone.
  lock: async (who, RemoteName, keys, row) => {
    const fields = {
      mode: 'addLock',
      RemoteName,
      tableName: RemoteName.split('.')[1],
      keys,
      rows: [row],
      lockType: 'updating',
      lockmode: 'reload',
    };
    const { result, rows } = (await who.post(H, fields)).json<{ result: string; rows: Row[] }>();
    // 'idle' means that the lock was obtained. If no row comes with it, the record doesn't exist.
    return result === 'idle' ? (rows[0] ?? 'gone') : 'held';
  },
  unlock: (who, RemoteName, keys, row) =>
    who.post(H, {
      mode: 'removerecordlock',
      RemoteName,
      tableName: RemoteName.split('.')[1],
      keys,
      rows: [only(row, keys)],
      locktype: 'idle',
    }),
  // The answer says whether the key may be used, so 'false' is what counts as a duplicate.
  isDuplicate: async (who, remoteName, sets) => {
    const data = sets.map(({ table, inserted = [] }) => ({ tableName: table, inserted, deleted: [], updated: [] }));
    return (await who.post(H, { mode: 'duplicate', remoteName, tableName: remoteName.split('.')[1], data })).text === 'false';
  },
  // Takes two requests: the first answers with the name of a file, the second fetches it.
  exported: async (who, RemoteName, columns, whereString) => {
    const fields = { mode: 'export', RemoteName, TableName: RemoteName.split('.')[1], columns, queryWord: { whereString } };
    return (await who.fetch(`/Files/${(await who.post(H, fields)).text}`)).arrayBuffer();
  },
};

const main: Dialect = {
  load: (who, remoteName, { where, parent, page, rows, sort, order, totals, bare }) => {
    const [module, command] = remoteName.split('.');
    const relation = { parentTable: parent?.[0], parentRow: parent?.[1], totalColumns: totals };
    return who.post('/main', {
      mode: 'getDataset',
      module,
      command,
      rows,
      page,
      whereStr: where,
      ...relation,
      sort,
      order,
      ...(bare && { total: false }),
    });
  },
  // The sets go out unchanged, as Changes already uses this dialect's names. isDuplicate sends the
  // same mode, and duplicateCheck alone tells the two apart.
  save: (who, remoteName, datas) => {
    const [module, command] = remoteName.split('.');
    return who.post('/main', { mode: 'updateDataset', module, command, duplicateCheck: false, datas });
  },
  // The answer repeats the sets, and only the first is read: its inserted rows, then its updated
  // ones. A test that wants the saved order must therefore put ORDERS first.
  saved: (answer) => {
    const [first] = answer.json<Required<Changes>[]>();
    return [...first.inserted, ...first.updated];
  },
  lock: async (who, remoteName, keys, row) => {
    const [module, command] = remoteName.split('.');
    const answer = await who.post('/main', { mode: 'addLock', module, command, row: only(row, keys), lockType: 'edit' });
    // The refusal is bare text and not JSON, so it has to be compared before anything is parsed.
    return answer.text === 'lockEdit' ? 'held' : (answer.json<Row[]>()[0] ?? 'gone');
  },
  unlock: (who, remoteName, keys, row) => {
    const [module, command] = remoteName.split('.');
    return who.post('/main', { mode: 'removeLock', module, command, rows: [only(row, keys)] });
  },
  // The answer names the key that is taken, as in "duplicate:OHARA". The comparison reads
  // CustomerID from the first inserted row, so it suits only sets of customers.
  isDuplicate: async (who, remoteName, datas) => {
    const [module, command] = remoteName.split('.');
    const answer = await who.post('/main', { mode: 'updateDataset', module, command, duplicateCheck: true, datas });
    return answer.text === `duplicate:${datas[0].inserted?.[0].CustomerID}`;
  },
  exported: async (who, remoteName, columns, whereStr) => {
    const [module, command] = remoteName.split('.');
    const id = (await who.post('/main', { mode: 'exportDataset', module, command, fileType: 'excel', columns, whereStr })).text;
    return (await who.fetch(`/file?q=${id}&n=${command}`)).arrayBuffer();
  },
};

let server: RunningServer;
let demo: Visitor;
beforeAll(async () => {
  server = await startServer({ port: 0, testMode: true });
});
afterAll(() => server.close());
// Tests here delete orders and use up numbers, so each one begins with a reset and a fresh
// visitor.
beforeEach(async () => {
  demo = new Visitor(server.url);
  await demo.test('reset', { user: 'demo' });
});

// Every test runs once for each dialect, with wire as the dialect in use, so an expectation has to
// hold for both.
describe.each([
  ['handler', handler],
  ['main endpoint', main],
])('%s', (_name, wire) => {
  const rows = async (remoteName: string, load: Load): Promise<Row[]> =>
    (await wire.load(demo, remoteName, { ...load, bare: true })).json();

  test('reads a page with its count, keys, relation and totals', async () => {
    const load = {
      where: 'QUANTITY > 50',
      page: 2,
      rows: 20,
      sort: 'AMOUNT',
      order: 'desc',
      totals: { AMOUNT: 'max', QUANTITY: 'min', NOTE: 'count' },
    };
    const result = (await wire.load(demo, 'sOrders.MOVEMENTS', load)).json<{ rows: Row[]; total: number; keys: string; footer: Row[] }>();
    // The expected figures come straight from the database. COUNT(NOTE) leaves out nulls, so it
    // can be lower than the number of rows.
    const [all] = (
      await demo.test('query', { sql: 'SELECT COUNT(*) N, MAX(AMOUNT) M, COUNT(NOTE) C FROM MOVEMENTS WHERE QUANTITY > 50' })
    ).json<Row[]>();
    expect(result).toMatchObject({ total: all.N, keys: 'MOVE_NO', footer: [{ AMOUNT: all.M, QUANTITY: 51, NOTE: all.C }] });
    const amounts = result.rows.map((row) => Number(row.AMOUNT));
    expect(amounts).toHaveLength(20);
    expect(amounts).toEqual([...amounts].sort((a, b) => b - a));
    // Page 2 of 20 starts at the 21st row. If the page were ignored, the first amount would equal
    // the maximum.
    expect(amounts[0]).toBeLessThan(Number(all.M));
  });

  test('reads details by the master row, on both levels', async () => {
    // The master row carries a TOTAL as well. Only the columns of the relation may choose the
    // details, so it must make no difference.
    const lines = (await wire.load(demo, 'sOrders.ORDER_LINES', { parent: ['ORDERS', { ORDER_NO: 24001, TOTAL: 1 }] })).json<
      Record<string, unknown>
    >();
    expect(lines).toMatchObject({ keys: 'ORDER_NO,LINE_NO', relationKeys: 'ORDER_NO;ORDER_NO' });
    // A line is the master now, and its deliveries are found by order number and line number
    // together.
    const deliveries = await rows('sOrders.DELIVERIES', { parent: ['ORDER_LINES', (lines.rows as Row[])[0]] });
    expect(deliveries[0]).toMatchObject({ ORDER_NO: 24001, LINE_NO: 1, DELIVERY_NO: 1 });
  });

  test("an order's total follows its lines, down to none", async () => {
    const save = (changes: object) => wire.save(demo, 'sOrders.ORDERS', [{ table: 'ORDER_LINES', ...changes }]);
    const total = async () => (await rows('sOrders.ORDERS', { where: 'ORDER_NO=24001' }))[0].TOTAL;
    // Takes away all the lines but sends no change for the order itself, so the new total has to
    // be the server's own work. With no lines left it is 0, not null.
    await save({ deleted: await rows('sOrders.ORDER_LINES', { parent: ['ORDERS', { ORDER_NO: 24001 }] }) });
    expect(await total()).toBe(0);
    // The empty LINE_NO leaves the numbering to the server; the total is then 2.5 + 4 = 6.5.
    await save({ inserted: [2.5, 4].map((AMOUNT) => ({ ORDER_NO: 24001, LINE_NO: '', PRODUCT_ID: 3, AMOUNT })) });
    expect(await total()).toBe(6.5);
  });

  test('saves a new order with new lines: the server numbers both and joins them', async () => {
    // The remark mixes a percent sign, quotes, markup, an apostrophe and a Chinese character,
    // which a mistake in encoding or quoting would spoil. QUANTITY goes in as text and comes back
    // as the number 2.
    const line = { ORDER_NO: '', LINE_NO: '', PRODUCT_ID: 3, QUANTITY: '2', REMARK: `50% "<b>" & O'Hara 陳` };
    const answer = await wire.save(demo, 'sOrders.ORDERS', [
      { table: 'ORDERS', inserted: [{ ORDER_NO: '', CUSTOMER_ID: 'OHARA', ORDER_DATE: '2026/05/06' }] },
      { table: 'ORDER_LINES', inserted: [line, { ...line, PRODUCT_ID: 4 }] },
    ]);
    const [order] = wire.saved(answer);
    expect(order).toMatchObject({ ORDER_NO: 24161, ORDER_DATE: '2026-05-06T00:00:00', TOTAL: null });
    // Uses the order as the server returned it, so the lines are found only if they received its
    // new number 24161.
    const lines = await rows('sOrders.ORDER_LINES', { parent: ['ORDERS', order] });
    expect(lines.map((row) => [row.ORDER_NO, row.LINE_NO, row.PRODUCT_ID, row.QUANTITY, row.REMARK])).toEqual([
      [24161, 1, 3, 2, line.REMARK],
      [24161, 2, 4, 2, line.REMARK],
    ]);
    // An apostrophe inside an SQL text is written twice, so O'Hara becomes O''Hara in the
    // condition.
    const quoted = `REMARK='${line.REMARK.replace(/'/g, "''")}'`;
    expect(await rows('sOrders.ORDER_LINES', { where: quoted })).toHaveLength(2);
  });

  test('stores all of a save or nothing', async () => {
    // The first change is valid and the second names a line that doesn't exist. The failure must
    // also undo the remark.
    const answer = await wire.save(demo, 'sOrders.ORDERS', [
      { table: 'ORDERS', updated: [{ ORDER_NO: 24001, REMARK: 'changed' }] },
      { table: 'ORDER_LINES', deleted: [{ ORDER_NO: 24001, LINE_NO: 99 }] },
    ]);
    expect([answer.status, answer.message]).toEqual([500, 'ORDER_LINES 24001, 99 no longer exists.']);
    expect((await rows('sOrders.ORDERS', { where: 'ORDER_NO=24001' }))[0].REMARK).not.toBe('changed');
  });

  test('deletes an order with everything under it, takes no more lines without it, and never gives its number again', async () => {
    // This order takes the newest number and is deleted below, which prepares the check at the
    // end.
    const [{ ORDER_NO }] = wire.saved(await wire.save(demo, 'sOrders.ORDERS', [{ table: 'ORDERS', inserted: [{ CUSTOMER_ID: 'ALDER' }] }]));
    const under = await rows('sOrders.ORDER_LINES', { parent: ['ORDERS', { ORDER_NO: 24001 }] });
    // The lines are deleted by name along with their order. That must not fail as if they were
    // already gone, although deleting the order removes them too.
    await wire.save(demo, 'sOrders.ORDERS', [
      { table: 'ORDERS', deleted: [{ ORDER_NO: 24001 }, { ORDER_NO }] },
      { table: 'ORDER_LINES', deleted: under },
    ]);
    // A line or a delivery left behind would add a row, so an empty answer covers both levels.
    const sql = 'SELECT 1 FROM ORDER_LINES WHERE ORDER_NO = 24001 UNION ALL SELECT 1 FROM DELIVERIES WHERE ORDER_NO = 24001';
    expect((await demo.test('query', { sql })).json()).toEqual([]);
    const late = { table: 'ORDER_LINES', inserted: [{ ORDER_NO: 24001, LINE_NO: 9, PRODUCT_ID: 3 }] };
    expect((await wire.save(demo, 'sOrders.ORDER_LINES', [late])).message).toBe('ORDERS 24001 no longer exists.');
    // The line stands before its order in the list, yet the save succeeds: the server can't simply
    // work through the sets in the order given.
    const again = await wire.save(demo, 'sOrders.ORDERS', [late, { table: 'ORDERS', inserted: [{ ORDER_NO: 24001 }] }]);
    expect(again.status).toBe(200);
    const [next] = wire.saved(await wire.save(demo, 'sOrders.ORDERS', [{ table: 'ORDERS', inserted: [{ CUSTOMER_ID: 'ALDER' }] }]));
    // The highest number was deleted, so counting on from the highest one still stored would give
    // it out again. The next one must be one higher.
    expect(next.ORDER_NO).toBe(Number(ORDER_NO) + 1);
  });

  test('a record lock keeps the other user out until a save, an unlock or the end of the session', async () => {
    const anna = demo.copy();
    await anna.logon('anna');
    // The remark differs from the stored one on purpose, to show that a lock returns the server's
    // row and not the one sent.
    const order = { ORDER_NO: 24001, REMARK: 'old' };
    const lock = (who: Visitor) => wire.lock(who, 'sOrders.ORDERS', ['ORDER_NO'], order);
    const change = (who: Visitor, ORDER_NO: number | string = 24001) =>
      wire.save(who, 'sOrders.ORDERS', [{ table: 'ORDERS', updated: [{ ORDER_NO, REMARK: 'new' }] }]);
    expect(await lock(demo)).toMatchObject({ ORDER_NO: 24001, STATUS: 'paid' });
    expect(await lock(anna)).toBe('held');
    // Three spellings of the same number. The lock has to hold for each, or another way of writing
    // the key would get past it.
    for (const key of [24001, '24001 ', '024001.0'])
      expect((await change(anna, key)).message).toBe('ORDERS 24001 is being edited by demo.');
    expect((await change(demo)).status).toBe(200);
    // demo's save released the lock without an unlock, and anna receives the record with the saved
    // remark.
    expect(await lock(anna)).toMatchObject({ REMARK: 'new' });
    // The lock is anna's by now, so demo's unlock must change nothing.
    await wire.unlock(demo, 'sOrders.ORDERS', ['ORDER_NO'], order);
    expect(await lock(demo)).toBe('held');
    await wire.unlock(anna, 'sOrders.ORDERS', ['ORDER_NO'], order);
    expect(await lock(demo)).toMatchObject(only(order, ['ORDER_NO']));
    // Logging off gives back the lock that demo has just obtained.
    await demo.post('/logon', { mode: 'logoff' });
    expect(await lock(anna)).toMatchObject(only(order, ['ORDER_NO']));
    expect(await wire.lock(anna, 'sOrders.ORDERS', ['ORDER_NO'], { ORDER_NO: 1 })).toBe('gone');
  });

  test('finds a key that is taken', async () => {
    const sets = (CustomerID: string) => [{ table: 'Customers', inserted: [{ CustomerID, CompanyName: 'Twice' }] }];
    expect(await wire.isDuplicate(demo, 'sBasic.Customers', sets('OHARA'))).toBe(true);
    expect(await wire.isDuplicate(demo, 'sBasic.Customers', sets('OTHER'))).toBe(false);
  });

  test('exports a workbook of the wanted rows and columns', async () => {
    // The last column has neither title nor width, and its heading is still expected to read
    // "Birth date". The first title has characters that must be escaped in XML.
    const columns = [
      { field: 'CompanyName', title: 'Name <&>', width: 120 },
      { field: 'CreditAmount', title: 'Credit', width: 80 },
      { field: 'BirthDate' },
    ];
    // A workbook is a zip archive of XML files, so it can be checked without a spreadsheet
    // library.
    const files = unzipSync(new Uint8Array(await wire.exported(demo, 'sBasic.Customers', columns, "CustomerID in ('GREEN','CHENG')")));
    const text = (path: string): string => Buffer.from(files[path]).toString('utf8');
    expect(Object.keys(files)).toEqual(expect.arrayContaining(['[Content_Types].xml', '_rels/.rels', 'xl/workbook.xml', 'xl/styles.xml']));
    const sheet = text('xl/worksheets/sheet1.xml');
    // Takes each cell's address with its content, whether that is inline text or a number, and
    // leaves the XML escapes as they are.
    const cells = [...sheet.matchAll(/<c r="(\w+)"[^>]*>(?:<is><t[^>]*>|<v>)([^<]*)/g)].map(([, at, value]) => `${at} ${value}`);
    // Dates are stored as day numbers, as is usual in workbooks: 28981 is 6 May 1979. CHENG comes
    // before GREEN although the condition names it second.
    expect(cells).toEqual([
      'A1 Name &lt;&amp;&gt;',
      'B1 Credit',
      'C1 Birth date',
      'A2 誠泰辦公家具股份有限公司',
      'B2 26000',
      'C2 28981',
      'A3 Greenfield &lt;Garden &amp; Yard&gt;',
      'B3 410',
      'C3 30701',
    ]);
  });
});
