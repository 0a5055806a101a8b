// The same cases over all dialects, against the development server; then what each sends, field by field.
import $ from 'jquery';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { answered, arrived, hold, release, settled, tell } from '../../test/support/tell';
import type { ChangeSet, DatasetResult, LoadParams, Row, SavedSet } from '../data/records';
import { RowSet, sendChanges } from '../data/rowset';
import type { FailedRequest } from '../platform/requests';
import './model';
import './dialogs';
import './rules';
import { findDisplayRow } from './files';
import './mainEndpoint';

/**
 * Each copy holds what `$` offers at that moment, and each import after it puts its own operations
 * over the earlier ones. The awaits keep this order; with static imports all modules would have
 * run before the first copy, and the four sets would be the same.
 */
const main = { ...$ };
await import('./adapter/handlers');
const handler = { ...$ };
/**
 * Taken between two imports, so that it is the one in force once the data handler has loaded,
 * whatever the later modules put on `window`.
 */
const { formatQueryValue } = window as unknown as Record<string, unknown>;
await import('../variants/edition/transport');
const edition = { ...$ };
await import('../desktop/wire');
const desktop = { ...$ };
Object.assign(window, { formatQueryValue }); // the data handler's conditions are written with its own

interface Logged {
  path: string;
  /**
   * Pairs in a list rather than an object, because the tests below compare the order of the fields
   * as well.
   */
  fields: [string, string][];
  status: number;
}

const alert = vi.fn();
const showError = vi.fn();
beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  alert.mockReset();
  showError.mockReset();
  Object.assign(window, {
    locale: {
      validateDuplicate: 'Value({0}) exists.',
      lockDelete: 'gone',
      lockEdit: 'in use',
      changedMeanwhile: 'changed',
      printing: 'Print... ',
    },
  });
});

/** What the steps were told, in their order. */
interface Outcome<T> {
  answer?: T;
  failed?: string;
  steps: string[];
}
type Steps<T> = [(answer: T) => void, (request: FailedRequest) => void, () => void];
/**
 * Turns the three steps of an operation into one promise. Only the last step resolves it, so an
 * operation that never ends lets its test time out, and one that ends without success or failure
 * gives just ['end'].
 */
const outcome = <T>(start: (...steps: Steps<T>) => void): Promise<Outcome<T>> =>
  new Promise((done) => {
    const result: Outcome<T> = { steps: [] };
    start(
      (answer) => {
        result.answer = answer;
        result.steps.push('success');
      },
      ({ responseText }) => {
        result.failed = responseText;
        result.steps.push('failure');
      },
      () => done({ ...result, steps: [...result.steps, 'end'] }),
    );
  });

/**
 * After a failed read the result is undefined in spite of its type, since only the success step
 * sets `answer`.
 */
const read = async <T = DatasetResult>(name: string, params: LoadParams): Promise<T> =>
  (await outcome<T>((...steps) => $.loadData<T>(name, params, ...steps))).answer as T;
const save = (name: string, changes: ChangeSet[], duplicateCheck = false): Promise<Outcome<SavedSet[]>> =>
  outcome((...steps) => $.updateData(name, changes, duplicateCheck, ...steps));
const lock = (name: string, keys: string, row: Row, type: 'edit' | 'delete' | ''): Promise<Row | null> =>
  new Promise((done) => $.addLock(name, keys, row, type, done));

const CUSTOMERS = 'sBasic.Customers';
const where = (...items: object[]): string => JSON.stringify(items);
/**
 * With `total: false` the answer is the bare list of rows, without the object that holds `rows`,
 * `keys` and `total`; hence the other type argument.
 */
const customer = (id: string): Promise<Row[]> =>
  read<Row[]>(CUSTOMERS, { whereItems: where({ field: 'CustomerID', operator: '=', value: id }), total: false });

describe.each([
  ['the main endpoint', main],
  ['the data handler', handler],
  ['the handler edition', edition],
  ['desktop pages', desktop],
])('%s', (_name, operations) => {
  // The two mocks come last so that they win over the `alert` and `showError` of the copied set.
  // `void` matters: `Object.assign` returns `$`, which is a function, and Vitest would call a
  // function returned from `beforeEach` as its cleanup.
  beforeEach(() => void Object.assign($, operations, { alert, showError }));

  it('reads a page of rows with what grids need to know', async () => {
    const answer = await read('sOrders.ORDERS', { rows: 5, page: 2, sort: 'ORDER_NO', order: 'asc', total: true });
    expect(answer.rows).toHaveLength(5);
    expect(answer.keys).toBe('ORDER_NO');
    expect(answer.total).toBeGreaterThan(10);
    // Page 2 with five rows a page begins with the sixth row, which is the last one of a first
    // page of six.
    const [first] = (await read('sOrders.ORDERS', { rows: 6, page: 1, sort: 'ORDER_NO', order: 'asc' })).rows.slice(-1);
    expect(first).toEqual(answer.rows[0]);
  });

  it('finds what was typed, whatever signs it has, and nothing else', async () => {
    // Quotes, percent signs, markup and comment signs have to reach the condition as plain text.
    // If "%25 fünf" were decoded on its way, it would turn into "% fünf" and no longer find its
    // row T2; a quote that ended the text early would break the condition or let other rows in.
    const names = ["O'Brien 100% & <b>Söhne</b>", "%27 OR '1'='1", '%25 fünf', '"双" ""', 'a;b--'];
    for (const [index, CompanyName] of names.entries()) {
      await save(CUSTOMERS, [{ table: 'Customers', inserted: [{ CustomerID: `T${index}`, CompanyName }] }]);
    }
    for (const [index, value] of names.entries()) {
      for (const operator of ['=', '%%', '%']) {
        const rows = await read<Row[]>(CUSTOMERS, { whereItems: where({ field: 'CompanyName', operator, value }), total: false });
        expect([operator, value, rows.map((row) => row.CustomerID)]).toEqual([operator, value, [`T${index}`]]);
      }
    }
  });

  it('looks up what is wanted in one go with one request; a text with a comma, and what that answer lacks, by itself', async () => {
    const { getDisplayRow } = $;
    // Starts all lookups in the same turn, which is what allows them to share a request. Where
    // there is no row, the result itself is handed on, so that null for "not found" and undefined
    // for "failed" can be told apart below.
    const look = (remoteName: string, valueField: string, values: unknown[]): Promise<unknown[]> =>
      Promise.all(
        values.map(
          (value) => new Promise((done) => findDisplayRow({ remoteName, valueField }, value, (row) => done(row?.[valueField] ?? row))),
        ),
      );
    // Counts the logged requests in which some field mentions the key column, so that the
    // difference between two counts is the number of lookups sent.
    const reads = async (): Promise<number> =>
      (await tell<Logged[]>('log')).filter(({ fields }) => fields.some(([, value]) => value.includes('CustomerID'))).length;
    await save(CUSTOMERS, [{ table: 'Customers', inserted: [{ CustomerID: "%41'", CompanyName: 'New' }] }]);
    expect(await look(CUSTOMERS, 'CustomerID', ['ALDER', "%41'", 'ANKER', 'ALDER'])).toEqual(['ALDER', "%41'", 'ANKER', 'ALDER']);
    const before = await reads();
    expect(await look(CUSTOMERS, 'CustomerID', ['ALDER', 'NOONE', 'ANKER', 'A,B'])).toEqual(['ALDER', null, 'ANKER', null]);
    // One request asks for ALDER, NOONE and ANKER together, one for "A,B" because of its comma,
    // and one more for NOONE, which the shared answer did not contain: three in all.
    expect((await reads()) - before).toBe(3);
    // The text "2" has to find the row whose key is the number 2, so matching rows to wanted
    // values cannot rest on strict equality.
    expect(await look('sBasic.Employees', 'EmployeeID', [1, '2', 3])).toEqual([1, 2, 3]);
    // A page may put its own `getDisplayRow` in place. Lookups then go through it for each value
    // instead of being gathered, so both give "own". The real one returns two lines below, before
    // the failing read.
    $.getDisplayRow = vi.fn((_lookup, _value, result) => result({ CustomerID: 'own' }));
    expect(await look(CUSTOMERS, 'CustomerID', ['ALDER', 'ANKER'])).toEqual(['own', 'own']);
    $.getDisplayRow = getDisplayRow;
    await tell('next', { match: 'Customers', title: 'Busy' });
    // A failed request gives undefined for both values. Null would claim that the server had
    // looked and found no such row.
    expect(await look(CUSTOMERS, 'CustomerID', ['ALDER', 'ANKER'])).toEqual([undefined, undefined]);
  });

  it("reads a master's details, and a detail saves with its master", async () => {
    const [order] = (await read('sOrders.ORDERS', { rows: 1, page: 1, sort: 'ORDER_NO' })).rows;
    const ask = { rows: -1, page: 1, parentTable: 'ORDERS', parentRow: JSON.stringify(order) };
    const details = await read('sOrders.ORDER_LINES', ask);
    expect(details.rows.length).toBeGreaterThan(0);
    expect(new Set(details.rows.map((row) => row.ORDER_NO))).toEqual(new Set([order.ORDER_NO]));
    expect(details.relationKeys).toBe('ORDER_NO;ORDER_NO');
    // One save carries two tables: the master's changed remark and the deletion of one detail. The
    // same question as before then has to find one detail fewer.
    const { answer, steps } = await save('sOrders.ORDERS', [
      { table: 'ORDERS', updated: [{ ...order, REMARK: 'seen' }] },
      { table: 'ORDER_LINES', deleted: details.rows.slice(0, 1) },
    ]);
    expect(steps).toEqual(['success', 'end']);
    expect(answer?.[0].updated[0].REMARK).toBe('seen');
    expect((await read('sOrders.ORDER_LINES', ask)).rows).toHaveLength(details.rows.length - 1);
  });

  it('gives back the rows as the server has them, and leaves the lists of the caller alone', async () => {
    const row: Row = { CUSTOMER_ID: 'ALDER' };
    const changes: ChangeSet[] = [{ table: 'ORDERS', inserted: [row] }];
    const { answer } = await save('sOrders.ORDERS', changes, true);
    expect(answer?.[0].inserted[0].ORDER_NO).toBeTruthy();
    expect(changes).toEqual([{ table: 'ORDERS', inserted: [{ CUSTOMER_ID: 'ALDER' }] }]);
    // Equal content would not be enough here: the caller's list must still hold the very row
    // object it held before, so what is sent or answered may not be written into it or put in its
    // place.
    expect(changes[0].inserted?.[0]).toBe(row);
  });

  // New rows have no key until the server answers, so an answered row is matched to an appended
  // one by its place among the new rows. Where a changed row stands between them does not matter.
  // If "32 newer" comes before "31 new", or one is absent, the places prove nothing, and the set
  // asks to be read again rather than giving a row the wrong key.
  it.each<[string, string[], string]>([
    ['in the order that was sent', ['31 new', '32 newer'], '1:changed 31:new 32:newer'],
    ['after a changed row', ['1 changed', '31 new', '32 newer'], '1:changed 31:new 32:newer'],
    ['before a changed row', ['31 new', '32 newer', '1 changed'], '1:changed 31:new 32:newer'],
    ['in another order', ['32 newer', '1 changed', '31 new'], 'read again'],
    ['without one of them', ['1 changed', '31 new'], 'read again'],
  ])('new rows take their own keys when the server answers them %s', async (_how, answered, expected) => {
    const set = new RowSet({ remoteName: 'sBasic.Products', keys: 'ProductID' }, $);
    set.show({ rows: [{ ProductID: 1, ProductName: 'old' }], total: 1, keys: 'ProductID' });
    set.update(set.rows[0], { ProductName: 'changed' });
    for (const ProductName of ['new', 'newer']) set.append({ ProductName });
    const rows = answered.map((one) => one.split(' ')).map(([ProductID, ProductName]) => ({ ProductID: Number(ProductID), ProductName }));
    // Key 1 belongs to the only row that was there before, so every other key marks a new one.
    const isNew = (row: Row): boolean => row.ProductID !== 1;
    const sets = [{ table: 'Products', inserted: rows.filter(isNew), updated: rows.filter((row) => !isNew(row)), deleted: [] }];
    // The same rows in two shapes: the main endpoint and desktop pages get them sorted into sets
    // by table, the other two as one flat list in the order of the answer. The pattern fits both
    // kinds of save, because `mode=updateDataset` begins with `mode=update`.
    await tell('next', { match: 'mode=update', text: JSON.stringify(operations === main || operations === desktop ? sets : rows) });
    const changes = [set.changes() as ChangeSet];
    await new Promise<void>((done) =>
      sendChanges($, 'sBasic.Products', changes, { success: () => void set.accept(changes), completion: done }),
    );
    expect(set.needsReload ? 'read again' : set.rows.map(({ ProductID, ProductName }) => `${ProductID}:${ProductName}`).join(' ')).toBe(
      expected,
    );
  });

  it('locks a row for one user, and gives it free', async () => {
    const [row] = await customer('ALDER');
    // Without a lock type the very same row object comes back; with "edit" the row only has to be
    // equal, as it may be a fresh one.
    expect(await lock(CUSTOMERS, 'CustomerID', row, '')).toBe(row);
    expect(await lock(CUSTOMERS, 'CustomerID', row, 'edit')).toEqual(row);
    // The own lock goes first, so that the refusal below can come only from the lock that anna
    // holds.
    await new Promise<void>((done) => $.removeLock(CUSTOMERS, 'CustomerID', [row], done));
    await tell('lock', { user: 'anna', remoteName: CUSTOMERS, row: { CustomerID: 'ALDER' } });
    expect(await lock(CUSTOMERS, 'CustomerID', row, 'delete')).toBeNull();
    // Only desktop pages name the holder in the warning. Which set is running is told by the
    // identity of its `addLock`.
    const holder = $.addLock === desktop.addLock ? ' (anna)' : '';
    expect(alert.mock.calls).toEqual([[`in use${holder}`, 'warning']]);
    expect(await lock(CUSTOMERS, 'CustomerID', { CustomerID: 'NOONE' }, 'edit')).toBeNull();
    expect(alert.mock.calls[1]).toEqual(['gone', 'warning']);
    // Refusals are warnings for the user: they pass through `alert` with a null result and do not
    // count as errors.
    expect(showError).not.toHaveBeenCalled();
  });

  const change = (row: Row, values: Row): ChangeSet[] => [{ table: 'Customers', updated: [{ ...row, ...values }] }];
  const free = (elsewhere: typeof main, row: Row): void => elsewhere.removeLock(CUSTOMERS, 'CustomerID', [row]);
  it.each<[string, typeof free, string, boolean]>([
    ['frees it, and somebody else changes it', free, "UPDATE Customers SET City = 'Oslo' WHERE CustomerID = 'ALDER'", true],
    ['frees it, and nobody changes it', free, '', false],
    ['saves it without an answer', (elsewhere, row) => elsewhere.updateData(CUSTOMERS, change(row, { City: 'Oslo' })), '', true],
  ])('a locked record is not overwritten unasked when another tab %s', async (_how, act, sql, isTold) => {
    const [row] = await customer('ALDER');
    await lock(CUSTOMERS, 'CustomerID', row, 'edit');
    // The other tab is played within this page by the functions of another transport: the data
    // handler's when the main endpoint is tested, the main endpoint's for the three others.
    const elsewhere = { ...$, ...(operations === main ? handler : main) };
    await new Promise<unknown>((done) => elsewhere.addLock(CUSTOMERS, 'CustomerID', row, 'edit', done));
    // Only the last case saves in the other tab. Its answer is lost on the way, so neither tab
    // hears from the server whether the record was written.
    if (act !== free) await tell('next', { match: 'mode=update', lose: true });
    // The listener has to stand before the other tab acts, since a broadcast channel keeps no
    // messages for those who join later.
    const told = new Promise((done) => new BroadcastChannel('freed').addEventListener('message', done, { once: true }));
    act(elsewhere, row);
    await Promise.all([told, answered('mode=')]);
    // Changes the row past both tabs, after the lock is free, so that only a comparison with the
    // server's record can reveal it.
    if (sql) await tell('query', { sql });
    // With a change by somebody else the first save fails with "changed" and writes nothing. Where
    // the lock was merely freed, the remark goes through at the first try.
    expect((await save(CUSTOMERS, change(row, { Remark: 'mine' }))).failed).toBe(isTold ? 'changed' : undefined);
    expect((await customer('ALDER'))[0].Remark === 'mine').toBe(!isTold);
    expect((await save(CUSTOMERS, change(row, { Remark: 'mine' }))).failed).toBeUndefined(); // it is told once
  });

  it('tabs that save a record at the same time do so one after the other, and the second is told', async () => {
    const [row] = await customer('ALDER');
    const elsewhere = { ...$, ...(operations === main ? handler : main) };
    for (const tab of [$, elsewhere]) await new Promise<unknown>((done) => tab.addLock(CUSTOMERS, 'CustomerID', row, 'edit', done));
    // The order carries the test: the first save is held, `arrived` waits until it is there, and
    // only then does the second begin. It has to wait for the first to finish; otherwise it would
    // find the record still unchanged and would not be told.
    await hold('mode=update');
    elsewhere.updateData(CUSTOMERS, change(row, { City: 'Oslo' }));
    await arrived();
    const second = save(CUSTOMERS, change(row, { Remark: 'mine' }));
    await settled();
    await release();
    expect((await second).failed).toBe('changed');
    // The city of the first save stands, and the remark is still the one read at the start, so
    // nothing of the second save was written.
    expect((await customer('ALDER')).map(({ City, Remark }) => [City, Remark])).toEqual([['Oslo', row.Remark]]);
  });

  it.each([
    ['somebody else has changed', 'update ORDER_LINES set QUANTITY = 77 where ORDER_NO = 24150', 'changed'],
    ['nobody has changed', '', undefined],
  ])('lines below an order that another tab has freed go out unasked only when %s them', async (_how, sql, told) => {
    const whereItems = [{ field: 'ORDER_NO', operator: '=' as const, value: 24150 }];
    // Hides the outer `read` on purpose of this test: it gives a filled `RowSet`, because the save
    // below needs the line's changes as a row set reports them.
    const read = async (remoteName: string): Promise<RowSet> => {
      const set = new RowSet({ remoteName, whereItems }, $);
      await new Promise<void>((completion) => set.read<DatasetResult>(set.params(), { success: (answer) => set.show(answer), completion }));
      return set;
    };
    const [orders, lines] = [await read('sOrders.ORDERS'), await read('sOrders.ORDER_LINES')];
    const [order] = orders.rows;
    await lock('sOrders.ORDERS', 'ORDER_NO', order, 'edit');
    await new Promise<void>((done) => (operations === main ? handler : main).removeLock('sOrders.ORDERS', 'ORDER_NO', [order], done));
    if (sql) await tell('query', { sql });
    // The price is changed here and the quantity elsewhere. A change to another field of the same
    // line has to be noticed too.
    lines.update(lines.rows[0], { PRICE: 3 });
    // The order goes along exactly as it was read, so a refusal can come only from the line below
    // it.
    const changes = [{ table: 'ORDERS', updated: [order] }, lines.changes() as ChangeSet];
    expect((await save('sOrders.ORDERS', changes)).failed).toBe(told);
  });

  it('exports rows into a file that can be fetched', async () => {
    const params = { fileType: 'excel', columns: JSON.stringify([{ field: 'CustomerID', title: 'ID', width: 120 }]), title: 'Customers' };
    const { answer } = await outcome<string>((...steps) => $.exportData(CUSTOMERS, params, ...steps));
    const file = await fetch(answer ?? '');
    // The answer of an export is an address to fetch, not the file itself; the size rules out an
    // empty or nearly empty body.
    expect([file.status, (await file.arrayBuffer()).byteLength > 500]).toEqual([200, true]);
  });

  it('calls server methods, at once or later', async () => {
    // The synchronous call returns the server's text, hence the parsing. A quote followed by an
    // escape sequence has to come back undecoded.
    expect(JSON.parse($.callSyncMethod('sBasic', 'echo', { text: "'%27" }) ?? '')).toEqual({ text: "'%27" });
    // The later call returns null at once and hands its text to the step; parameters of null
    // arrive at the method as an empty object.
    expect(await new Promise((done) => expect($.callMethod('sBasic', 'echo', null, done)).toBeNull())).toBe('{}');
    expect($.callSyncMethod('sBasic', 'missing')).toBeNull();
    expect(showError).toHaveBeenCalledOnce();
  });

  it('ends every request, also when it fails or its success step throws', async () => {
    // An error page in place of rows leads to the failure step, with its markup as `responseText`,
    // and then to the end. Text that is not JSON, just below, is treated the same way.
    await tell('next', { match: 'Customers', title: 'Runtime Error' });
    const failed = await outcome((...steps) => $.loadData(CUSTOMERS, {}, ...steps));
    expect([failed.steps, failed.failed]).toEqual([['failure', 'end'], expect.stringContaining('<title>Runtime Error</title>')]);
    await tell('next', { match: 'Customers', text: 'no json' });
    expect((await outcome((...steps) => $.loadData(CUSTOMERS, {}, ...steps))).failed).toBe('no json');
    const thrown = new Promise<string>((done) => {
      const hear = (event: ErrorEvent): void => {
        // The fault is expected, so the browser is kept from reporting it as an uncaught error.
        event.preventDefault();
        done(event.message);
      };
      window.addEventListener('error', hear, { once: true });
    });
    const fault = (): void => {
      throw new Error('a page handler broke');
    };
    // The success step throws, yet `end` has to be called, or this promise would never resolve.
    // The error is not swallowed either: it reaches the window, where the listener set above picks
    // it up.
    await new Promise<void>((end) => $.loadData(CUSTOMERS, { rows: 1, page: 1 }, fault, fault, end));
    expect(await thrown).toContain('a page handler broke');
  });

  // Not even the completion step is called, whether the name is empty, undefined or null. Callers
  // that wait for the end must make sure of a name first.
  it('does nothing without a remote name', () => {
    const step = vi.fn();
    $.loadData('', {}, step, step, step);
    $.exportData(undefined, {}, step, step, step);
    $.updateData(null, [], true, step, step, step);
    expect(step).not.toHaveBeenCalled();
  });

  it('looks up the row behind a value, time after time with one condition', async () => {
    const lookup = { remoteName: CUSTOMERS, valueField: 'CustomerID', whereItems: [{ field: 'Active', operator: '!=', value: '?' }] };
    const find = (value: string): Promise<unknown> => new Promise((done) => $.getDisplayRow(lookup, value, done));
    expect(await find('ALDER')).toMatchObject({ CustomerID: 'ALDER' });
    expect(await find('NOONE')).toBeNull();
    // The condition for the value must go into a copy of the list. Added to the caller's own, it
    // would still be there for the next lookup, and the two values would exclude each other.
    expect(lookup.whereItems).toHaveLength(1);
    // Without a remote name the result is undefined, unlike the null for a value that has no row.
    expect(await new Promise((done) => $.getDisplayRow({}, 'x', (row) => done(row === undefined)))).toBe(true);
  });
});

describe('a value that exists already', () => {
  const again = (): ChangeSet[] => [{ table: 'Customers', inserted: [{ CustomerID: 'ALDER', CompanyName: 'Again' }] }];

  it('fails the save of the main endpoint', async () => {
    Object.assign($, main, { alert, showError });
    // Here the server checks during the save itself, so the duplicate comes back as an ordinary
    // failure with the value in its text.
    expect(await save(CUSTOMERS, again(), true)).toEqual({ failed: 'duplicate:ALDER', steps: ['failure', 'end'] });
  });

  it('is found by the data handler before the save', async () => {
    Object.assign($, handler, { alert, showError });
    // The data handler asks first and then drops the save: neither success nor failure is called,
    // only the end. The user is told by `alert`.
    expect((await save(CUSTOMERS, again(), true)).steps).toEqual(['end']);
    // The text "Value({0}) exists." loses its placeholder together with the brackets, since no
    // value is named here.
    expect(alert.mock.calls).toEqual([['Value exists.', 'warning']]);
    await tell('next', { match: 'mode=duplicate', title: 'Runtime Error' });
    // If the question itself fails, nothing is saved either; the log below proves that no update
    // went out in either case.
    expect((await save(CUSTOMERS, again(), true)).steps).toEqual(['end']);
    expect(showError).toHaveBeenCalledOnce();
    const modes = (await tell<Logged[]>('log')).map(({ fields }) => Object.fromEntries(fields).mode);
    expect(modes.filter((mode) => mode === 'update')).toEqual([]);
  });
});

/** "name=value" in the order sent. */
const sent = async (): Promise<string[]> => {
  const { path, fields } = (await tell<Logged[]>('log')).slice(-1)[0];
  return [path, ...fields.map(([name, value]) => `${name}=${value}`)];
};
/**
 * REMARK is no key, which shows who cuts rows down to their keys: the main endpoint does so for
 * locks and unlocks, the data handler and its edition only for unlocks.
 */
const row = { ORDER_NO: 'N1', LINE_NO: 2, REMARK: 'x' };
/**
 * Each entry holds a name, the call, and the fields expected by the main endpoint, the data
 * handler and the handler edition, in that order. Null is sent as an empty field. The data handler
 * puts a condition in brackets, "TOTAL>0" becoming "(TOTAL>0)", and reads details under the remote
 * name of their master.
 */
const calls: [string, () => Promise<unknown>, string[], string[], string[]][] = [
  [
    'a read',
    () => read('sOrders.ORDERS', { rows: -1, page: 1, whereStr: 'TOTAL>0', parentTable: null, total: false }),
    ['mode=getDataset', 'module=sOrders', 'command=ORDERS', 'rows=-1', 'page=1', 'whereStr=TOTAL>0', 'parentTable=', 'total=false'],
    [
      'RemoteName=sOrders.ORDERS',
      'TableName=ORDERS',
      'includeRows=false',
      'queryWord={"whereString":"(TOTAL>0)"}',
      'page=1',
      'sort=',
      'order=',
      'rows=-1',
      'totalColumn=',
    ],
    [
      'mode=getDataset',
      'remoteName=sOrders.ORDERS',
      'tableName=ORDERS',
      'rows=-1',
      'page=1',
      'total=false',
      'whereStr=TOTAL>0',
      'whereString=TOTAL>0',
      'whereItems=',
      'parentTable=',
      'parentRow=',
      'queryWord=',
    ],
  ],
  [
    'a detail read',
    () => read('sOrders.ORDER_LINES', { page: 1, totalColumns: '{"AMOUNT":"sum"}', parentTable: 'ORDERS', parentRow: '{"ORDER_NO":"N1"}' }),
    [
      'mode=getDataset',
      'module=sOrders',
      'command=ORDER_LINES',
      'page=1',
      'totalColumns={"AMOUNT":"sum"}',
      'parentTable=ORDERS',
      'parentRow={"ORDER_NO":"N1"}',
    ],
    [
      'RemoteName=sOrders.ORDERS',
      'TableName=ORDER_LINES',
      'includeRows=true',
      'queryWord={"whereString":"","parentTableName":"ORDERS","parentRow":{"ORDER_NO":"N1"}}',
      'page=1',
      'sort=',
      'order=',
      'rows=',
      'totalColumn={"AMOUNT":"sum"}',
    ],
    [
      'mode=getDataset',
      'remoteName=sOrders.ORDER_LINES',
      'tableName=ORDER_LINES',
      'page=1',
      'includeRows=true',
      'whereStr=',
      'whereString=',
      'whereItems=',
      'parentTable=ORDERS',
      'parentRow={"ORDER_NO":"N1"}',
      'queryWord={"parentTableName":"ORDERS","parentRow":{"ORDER_NO":"N1"}}',
    ],
  ],
  [
    'an export',
    () => outcome((...steps) => $.exportData('sOrders.ORDERS', { fileType: 'excel', columns: '[]', title: 'T' }, ...steps)),
    ['mode=exportDataset', 'module=sOrders', 'command=ORDERS', 'fileType=excel', 'columns=[]', 'title=T'],
    ['mode=export', 'RemoteName=sOrders.ORDERS', 'TableName=ORDERS', 'columns=[]', 'queryWord={"whereString":""}'],
    [
      'mode=export',
      'remoteName=sOrders.ORDERS',
      'tableName=ORDERS',
      'fileType=excel',
      'columns=[]',
      'whereStr=',
      'whereItems=',
      'parentTable=',
      'parentRow=',
      'queryWord={}',
    ],
  ],
  [
    'a save',
    () => save('sOrders.ORDERS', [{ table: 'ORDERS', updated: [{ ORDER_NO: 'N1' }] }], true),
    [
      'mode=updateDataset',
      'module=sOrders',
      'command=ORDERS',
      'duplicateCheck=true',
      'datas=[{"table":"ORDERS","updated":[{"ORDER_NO":"N1"}]}]',
    ],
    [
      'mode=update',
      'remoteName=sOrders.ORDERS',
      'tableName=ORDERS',
      'data=[{"tableName":"ORDERS","inserted":[],"deleted":[],"updated":[{"ORDER_NO":"N1"}]}]',
    ],
    [
      'mode=update',
      'remoteName=sOrders.ORDERS',
      'tableName=ORDERS',
      'duplicateCheck=true',
      'data=[{"tableName":"ORDERS","inserted":[],"deleted":[],"updated":[{"ORDER_NO":"N1"}]}]',
    ],
  ],
  [
    'a lock',
    () => lock('sOrders.ORDER_LINES', 'ORDER_NO,LINE_NO', row, 'edit'),
    ['mode=addLock', 'module=sOrders', 'command=ORDER_LINES', 'row={"ORDER_NO":"N1","LINE_NO":2}', 'lockType=edit'],
    [
      'mode=addLock',
      'RemoteName=sOrders.ORDER_LINES',
      'tableName=ORDER_LINES',
      'keys=["ORDER_NO","LINE_NO"]',
      'rows=[{"ORDER_NO":"N1","LINE_NO":2,"REMARK":"x"}]',
      'lockType=updating',
      'lockmode=reload',
    ],
    [
      'mode=recordlock',
      'remoteName=sOrders.ORDER_LINES',
      'tableName=ORDER_LINES',
      'keys=["ORDER_NO","LINE_NO"]',
      'rows=[{"ORDER_NO":"N1","LINE_NO":2,"REMARK":"x"}]',
      'lockType=updating',
      'lockmode=reload',
    ],
  ],
  [
    'an unlock',
    () => new Promise<void>((done) => $.removeLock('sOrders.ORDER_LINES', 'ORDER_NO,LINE_NO', [row], done)),
    ['mode=removeLock', 'module=sOrders', 'command=ORDER_LINES', 'rows=[{"ORDER_NO":"N1","LINE_NO":2}]'],
    [
      'mode=removerecordlock',
      'RemoteName=sOrders.ORDER_LINES',
      'tableName=ORDER_LINES',
      'keys=["ORDER_NO","LINE_NO"]',
      'rows=[{"ORDER_NO":"N1","LINE_NO":2}]',
      'locktype=idle',
    ],
    [
      'mode=removerecordlock',
      'remoteName=sOrders.ORDER_LINES',
      'tableName=ORDER_LINES',
      'keys=["ORDER_NO","LINE_NO"]',
      'rows=[{"ORDER_NO":"N1","LINE_NO":2}]',
      'locktype=idle',
    ],
  ],
  [
    'a server method',
    async () => $.callSyncMethod('sBasic', 'echo', { a: 1 }),
    ['mode=callMethod', 'module=sBasic', 'method=echo', 'parameters={"a":1}'],
    ['mode=method', 'module=sBasic', 'method=echo', 'parameters={"a":1}'],
    ['mode=method', 'module=sBasic', 'method=echo', 'parameters={"a":1}'],
  ],
];

it.each(calls)('%s sends exactly its fields, in their order', async (_name, call, toMain, toHandler, toEdition) => {
  Object.assign($, main, { alert, showError });
  await call();
  expect(await sent()).toEqual(['/main', ...toMain]);
  Object.assign($, desktop, { alert, showError });
  await call();
  // Desktop pages send what the main endpoint gets, except for the title of an export; for the
  // other calls the filter removes nothing.
  expect(await sent()).toEqual(['/main', ...toMain.filter((field) => field !== 'title=T')]);
  Object.assign($, handler, { alert, showError });
  await call();
  expect(await sent()).toEqual(['/handler/JqDataHandle.ashx', ...toHandler]);
  Object.assign($, edition, { alert, showError });
  await call();
  expect(await sent()).toEqual(['/handler/JqDataHandle.ashx', ...toEdition]);
});

describe('a report that is printed', () => {
  it('shows its steps, and hands on the file', async () => {
    Object.assign($, handler, { alert, showError });
    const box = $('<div>').appendTo(document.body);
    // Consumed one for each status request: 3 of 10 gives 30%, 1 of 3 is rounded up to 34%, and an
    // answer without numbers shows 0%. "finish" ends the asking.
    const answers = [
      '{"message":"print","value":3,"total":10}',
      '{"message":"print","value":1,"total":3}',
      '{"message":"print"}',
      '{"message":"finish"}',
    ];
    const seen: string[] = [];
    const look = new MutationObserver(() =>
      seen.push(`${box.find('p').text()} ${box.find<HTMLElement>('.progress-bar')[0]?.style.width ?? 'gone'}`),
    );
    // Watching starts before the report does, and covers attributes and text too, as a step may
    // change just the width of the bar or the words beside it.
    look.observe(box[0], { childList: true, subtree: true, attributes: true, characterData: true });
    for (const text of answers) await tell('next', { match: 'getPrintStatus', text });
    const file = new Promise((done) => $.showProgressInfo(box, 'print:77', done));
    // The file is what follows the colon in "print:77".
    expect(await file).toBe('77');
    expect(box.children()).toHaveLength(0);
    // Other states in between may be recorded as well, such as "gone" once the bar is removed, so
    // only these three are required.
    expect(seen).toEqual(expect.arrayContaining(['Print... 3/10 30%', 'Print... 1/3 34%', 'Print...  0%']));
  });

  it('leaves no box behind when it fails', async () => {
    Object.assign($, handler, { alert, showError });
    await tell('next', { match: 'getPrintStatus', text: '{"error":"no paper"}' });
    const box = $('<div>');
    $.showProgressInfo(box, 'print:1', () => {});
    await vi.waitFor(() => expect(showError.mock.calls).toEqual([[{ responseText: 'no paper' }]]));
    expect(box.children()).toHaveLength(0);
    await tell('next', { match: 'getPrintStatus', drop: true });
    $.showProgressInfo(box, 'print:2', () => {});
    // The box is there as soon as the call returns, before any answer; when the connection is
    // dropped it has to go again.
    expect(box.children()).toHaveLength(1);
    await vi.waitFor(() => expect(box.children()).toHaveLength(0));
    // Counts both failures of this test, the reported error and the dropped connection.
    expect(showError).toHaveBeenCalledTimes(2);
  });
});
