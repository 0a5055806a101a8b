/*
 * Saves rows through saveOnce against a server kept in memory, loses or refuses chosen requests,
 * and checks what ends up stored, what was sent and whether the user was asked. A test usually
 * notes a table with show, lines up fates, saves, perhaps changes the table behind the page's
 * back, and saves again. The second try has to pass the same row objects in most tests, since what
 * is known of a lost row is looked up by the row itself. A new server and a new module name for
 * each test keep them apart. The last tests call the comparing and judging functions directly.
 */
import { beforeEach, expect, test } from 'vitest';
import type { FailedRequest } from '../../platform/requests';
import { isUnanswered } from '../answers';
import type { ChangeSet, LoadParams, Row, WhereItem } from '../records';
import { doubtOf, type Resemblance, type Server, saveOnce, seeAnswer, setDoubt } from '.';
import { isSameValue, withoutLost } from './alike';

const KEYS: Record<string, string[]> = { ORDERS: ['NO'], LINES: ['LINE'], CODES: ['CODE'], TOKENS: ['TOKEN'] };

/** What happens to the next save: its answer is lost, or it never arrives, or it is refused. */
type Fate = 'lost' | 'dropped' | 'refused';

/** Numbers the rows of ORDERS and LINES, gives random keys in TOKENS, and leaves those of CODES to the client. */
class Store implements Server {
  tables: Record<string, Row[]> = { ORDERS: [], LINES: [], CODES: [], TOKENS: [] };
  /**
   * Each save takes one from the front; once the list is empty, saves are carried out and
   * answered.
   */
  fates: Fate[] = [];
  offline = false;
  sent: string[] = [];
  asked: Resemblance[] = [];
  says = true;
  /** What the server makes of a new row. */
  alter = (row: Row): Row => row;

  private next(table: string, row: Row): Row {
    const last = KEYS[table][KEYS[table].length - 1];
    if (row[last]) return {};
    const rows = this.tables[table];
    // The leading character keeps these keys from rising with the row count, while the count
    // itself keeps them distinct: the first is f0e-4b, the ninth f8e-4b and the eleventh 310e-4b.
    if (table === 'TOKENS') return { TOKEN: `${'fa3c91b7'[rows.length % 8]}${rows.length}e-4b` };
    return { [last]: Math.max(0, ...rows.map((one) => Number(one[last]))) + 1 };
  }

  add(table: string, row: Row): Row {
    // The key is set before alter runs, so the row that is checked and stored is the altered one.
    // What goes back is a copy, so changes made by the page don't reach the table.
    const stored = this.alter({ ...row, ...this.next(table, row) });
    if (this.find(table, stored)) throw new Error('exists');
    this.tables[table].push(stored);
    return { ...stored };
  }

  private find = (table: string, row: Row): Row | undefined =>
    this.tables[table].find((one) => KEYS[table].every((key) => `${one[key]}` === `${row[key]}`));

  /**
   * Deletions come first, so a key given up in a save can be used by a new row of the same save.
   * Deleting a missing row throws, whereas an update of one is lost on an empty object without an
   * error.
   */
  private save({ table, inserted = [], updated = [], deleted = [] }: ChangeSet, master?: Row) {
    for (const row of deleted) {
      const found = this.find(table, row);
      if (!found) throw new Error('gone');
      this.tables[table].splice(this.tables[table].indexOf(found), 1);
    }
    for (const row of updated) Object.assign(this.find(table, row) ?? {}, row);
    // Lines take the number of the order saved just before them. When LINES is the first change
    // set there is no master, and they keep the NO they came with.
    const parent = table === 'LINES' && master ? { NO: master.NO } : {};
    return { table, inserted: inserted.map((row) => this.add(table, { ...row, ...parent })), updated, deleted };
  }

  updateData: Server['updateData'] = (_name, changes, _check, success, failure, completion) => {
    const fate = this.fates.shift();
    const mark = (sign: string, rows: Row[] = []): string[] => rows.map(({ NAME }) => sign + NAME);
    this.sent.push(changes.flatMap((set) => [...mark('+', set.inserted), ...mark('*', set.updated), ...mark('-', set.deleted)]).join(' '));
    // A later change set may throw after earlier ones were applied; the copy then brings all
    // tables back, so a save is done as a whole or not at all.
    const before = JSON.stringify(this.tables);
    let refusal = fate === 'refused' ? 'no' : '';
    const saved: ReturnType<Store['save']>[] = [];
    // A lost save is carried out and a dropped one is not, yet both report the same empty text and
    // status 0 below. The caller can only find out which it was by reading.
    if (!fate || fate === 'lost')
      try {
        for (const set of changes) saved.push(this.save(set, saved[0]?.inserted[0]));
      } catch (error) {
        this.tables = JSON.parse(before);
        refusal = (error as Error).message;
      }
    if (fate === 'lost' || fate === 'dropped') failure?.({ responseText: '', status: 0 });
    else if (refusal) failure?.({ responseText: refusal, status: 500 });
    else success(saved);
    completion?.();
  };

  loadData: Server['loadData'] = (name, params, success, failure) => {
    // Only reads fail while offline; a save would still get through, so a request sent by mistake
    // would show in sent.
    if (this.offline) failure?.({ responseText: '', status: 0 });
    else success(this.read(name.split('.')[1], params));
  };

  read(table: string, { rows: size = -1, page = 1, whereItems, parentRow, sort, order }: LoadParams) {
    const items: WhereItem[] = JSON.parse(whereItems || '[]');
    const { NO } = JSON.parse(parentRow || '{}');
    // Conditions are compared as text, so "1" finds 1. The filter also makes a new array, which
    // lets the sorting and reversing below leave the table's own order alone.
    const rows = this.tables[table].filter(
      (row) => items.every(({ field, value }) => `${row[field]}` === `${value}`) && (!parentRow || row.NO === NO),
    );
    // Subtracting text keys gives NaN, which counts as false, so those are ordered as text
    // instead.
    if (sort) rows.sort((a, b) => (a[sort] as number) - (b[sort] as number) || (`${a[sort]}` < `${b[sort]}` ? -1 : 1));
    if (order === 'desc') rows.reverse();
    const shown = size < 0 ? rows : rows.slice((page - 1) * size, page * size);
    // The total counts the rows that match, not those on the page, so a read of one row still
    // tells how many there are.
    return { rows: shown.map((row) => ({ ...row })), total: rows.length, keys: KEYS[table].join(','), relationKeys: 'NO;NO' };
  }

  askIfSame: Server['askIfSame'] = (resemblance, answer) => {
    this.asked.push(resemblance);
    answer(this.says);
  };
}

let server: Store;
beforeEach(() => {
  server = new Store();
});

/**
 * The notes in seen.ts are kept by remote name for as long as the module is loaded. A name of its
 * own for each test, such as m1.ORDERS and then m2.ORDERS, keeps one test's ids and totals out of
 * the next.
 */
let module = 0;
beforeEach(() => {
  server = new Store();
  module += 1; // what a page has seen stays with it
  Object.assign(globalThis, { locale: { maybeStored: 'maybe stored', notSent: 'nothing sent' } });
});

/** A control of the page reads the first rows of a table. */
const show = (table: string, size = -1): void => {
  // A size of 1 makes only the first row known but still notes the full total, which is how a test
  // gets older rows that the page has never seen.
  const params = { rows: size, page: 1 };
  seeAnswer(`m${module}.${table}`, params, server.read(table, params));
};

/** Saves change sets as grids and forms do: the same records each time. "ok" or why not; new rows take over what the server made of them. */
const send = (...changes: ChangeSet[]): Promise<string> =>
  new Promise((done) => {
    // Stays if the completion comes without a success or a failure before it.
    let outcome = 'declined';
    const success: Parameters<Server['updateData']>[3] = (saved) => {
      outcome = 'ok';
      changes.forEach(({ inserted = [] }, i) => {
        // The row objects receive their keys here, so a test can read row.NO afterwards, even when
        // the second try sent nothing and the answer was put together from the record found.
        inserted.forEach((row, at) => void Object.assign(row, saved[i].inserted[at]));
      });
    };
    const failure = ({ responseText }: FailedRequest): void => {
      outcome = responseText;
    };
    saveOnce(server, `m${module}.${changes[0].table}`, changes, false, success, failure, () => done(outcome));
  });
const add = (table: string, ...rows: Row[]): Promise<string> => send({ table, inserted: rows });

const stored = (table = 'ORDERS'): string =>
  server.tables[table].map(({ NO, LINE, CODE, NAME }) => [NO, LINE, CODE, NAME].filter(Boolean).join(':')).join(' ');
const order = (NAME: string, more: Row = {}): Row => ({ NO: '', DAY: '2026-03-04', PRICE: 2.5, NAME, ...more });

// The requests tell the cases apart: after a lost answer the second try finds the record and sends
// nothing, after a dropped one it finds none and sends the row again. A refusal is an answer, so
// that row simply goes out once more.
test.each<[what: string, fate: Fate, answers: string[], stored: string, sent: string[]]>([
  ['stored', 'lost', ['maybe stored', 'ok'], '1:a', ['+a']],
  ['not stored', 'dropped', ['maybe stored', 'ok'], '1:a', ['+a', '+a']],
  ['refused', 'refused', ['no', 'ok'], '1:a', ['+a', '+a']],
])('a new row whose first try was %s is stored once', async (_what, fate, answers, expected, sent) => {
  show('ORDERS');
  server.fates = [fate];
  const row = order('a');
  expect([await add('ORDERS', row), await add('ORDERS', row)]).toEqual(answers);
  expect([stored(), server.sent, row.NO, server.asked]).toEqual([expected, sent, 1, []]);
  expect(doubtOf(row)).toBeUndefined();
});

test.each<Fate>(['lost', 'dropped'])('equal rows entered on purpose are stored, each once, when a save of them was %s', async (fate) => {
  show('ORDERS');
  await add('ORDERS', order('a'));
  const rows = [order('a'), order('a')];
  server.fates = [fate];
  await add('ORDERS', ...rows);
  expect(await add('ORDERS', ...rows)).toBe('ok');
  // After the lost save the new records are read newest first, 3 and 2. The first row still has
  // two twins, itself included, so both records fit and it takes the last one, 2; the other row is
  // left with 3.
  expect([stored(), rows.map(({ NO }) => NO), server.asked]).toEqual(['1:a 2:a 3:a', [2, 3], []]);
});

test('what was changed since the row was sent is saved as a change, also when that answer gets lost or the server refuses it', async () => {
  show('ORDERS');
  const row = order('a');
  // The new row and the change to b are stored without an answer, c is refused and d gets through.
  // The record once found must outlast each of these failures, or a later try would insert the row
  // again.
  server.fates = ['lost', 'lost', 'refused'];
  await add('ORDERS', row);
  for (const name of ['b', 'c', 'd']) {
    row.NAME = name;
    await add('ORDERS', row);
  }
  expect([stored(), server.sent, server.asked]).toEqual(['1:d', ['+a', '*b', '*c', '*d'], []]);
});

const nothing = (): void => undefined;
/**
 * Returns a function because the case tables are built before any test runs, when there is no
 * server yet.
 */
const colleague =
  (table: string, ...rows: Row[]) =>
  (): void => {
    for (const row of rows) server.add(table, row);
  };
const alter = (): void => {
  server.alter = (row) => ({ ...row, NAME: `${row.NAME}!` });
};

interface Doubtful {
  what: string;
  before?: () => void;
  fate: Fate;
  between?: () => void;
  /** Whether the user calls the record his own. */
  says: boolean;
  stored: string;
}

// The row is not simply taken over in any of these cases. The older one is no newcomer, since the
// total is still 2; the altered and the similar one only resemble what was sent; and two equal
// newcomers are more than the single lost row accounts for.
test.each<Doubtful>([
  {
    what: 'an older row on a page not seen looks the same',
    before: colleague('ORDERS', order('a')),
    fate: 'dropped',
    says: false,
    stored: '1:x 2:a 3:a',
  },
  { what: 'the server has altered the row', before: alter, fate: 'lost', says: true, stored: '1:x 2:a!' },
  {
    what: 'a colleague has stored a similar row',
    fate: 'dropped',
    between: colleague('ORDERS', order('a', { PRICE: 3 })),
    says: false,
    stored: '1:x 2:a 3:a',
  },
  {
    what: 'a colleague has stored an equal row',
    fate: 'lost',
    between: colleague('ORDERS', order('a')),
    says: true,
    stored: '1:x 2:a 3:a',
  },
])('the user decides when $what', async ({ before = nothing, fate, between = nothing, says, stored: expected }) => {
  server.add('ORDERS', order('x'));
  before();
  show('ORDERS', 1);
  Object.assign(server, { says, fates: [fate] });
  const row = order('a');
  await add('ORDERS', row);
  between();
  // The elements are evaluated from left to right, so the table and the questions are looked at
  // after the second save has finished.
  expect([await add('ORDERS', row), stored(), server.asked.length]).toEqual(['ok', expected, 1]);
});

// Here the record is looked up by the key that was sent. In the second case the row still equals
// what was sent, so there is no change to save and the server's A stays. In the third the user
// says no, the row goes out again and the server refuses the taken key.
test.each<[what: string, fate: Fate, between: () => void, says: boolean, outcome: string, stored: string]>([
  ['is taken over', 'lost', nothing, true, 'ok', 'k:a'],
  [
    'keeps what the server has made of it, once the user has known it again',
    'lost',
    () => void Object.assign(server.tables.CODES[0], { NAME: 'A' }),
    true,
    'ok',
    'k:A',
  ],
  ['overwrites no record that has its key by now', 'dropped', colleague('CODES', { CODE: 'k', NAME: 'other' }), false, 'exists', 'k:other'],
])('a new row with a key of its own %s', async (_what, fate, between, says, outcome, expected) => {
  show('CODES');
  Object.assign(server, { says, fates: [fate] });
  const row = { CODE: 'k', NAME: 'a' };
  await add('CODES', row);
  between();
  expect([await add('CODES', row), stored('CODES')]).toEqual([outcome, expected]);
});

test('a new row whose key was changed after it was lost is stored under the new one alone', async () => {
  show('CODES');
  server.fates = ['lost'];
  const row = { CODE: 'k', NAME: 'a' };
  await add('CODES', row);
  // The record is found under k, the key that was sent. As the row now says l, the plan inserts l
  // and deletes k instead of updating, so exactly one record is left.
  row.CODE = 'l';
  expect([await add('CODES', row), stored('CODES')]).toEqual(['ok', 'l:a']);
});

test('a table that was only read as a bare list is looked through all the same', async () => {
  // On a bare array, keys is a method and not a text, so seeAnswer notes nothing: neither keys nor
  // a total are known from this read.
  seeAnswer(`m${module}.ORDERS`, {}, [order('x')]);
  server.fates = ['lost'];
  const row = order('a');
  expect([await add('ORDERS', row), await add('ORDERS', row), stored()]).toEqual(['maybe stored', 'ok', '1:a']);
});

test('nothing goes out when the look fails', async () => {
  show('ORDERS');
  server.fates = ['lost'];
  const row = order('a');
  await add('ORDERS', row);
  server.offline = true;
  // The failed look must leave the doubt on the row; the third try needs it to find record 1
  // instead of storing a second one.
  expect([await add('ORDERS', row), server.sent]).toEqual(['nothing sent', ['+a']]);
  server.offline = false;
  expect([await add('ORDERS', row), stored()]).toEqual(['ok', '1:a']);
});

test('many rows are each stored once, as few as were known', async () => {
  // The number of lost rows widens the read, so all 50 newcomers come in one answer although the
  // table was empty when it was shown.
  const rows = [...Array(50)].map((_, i) => ({ NO: 7, LINE: '', NAME: `n${i}` }));
  show('LINES');
  server.fates = ['lost'];
  await add('LINES', ...rows);
  expect([await add('LINES', ...rows), server.tables.LINES.length, server.asked]).toEqual(['ok', 50, []]);
});

test('random keys do not tell which row is new: it is found by what it holds', async () => {
  for (let i = 0; i < 40; i += 1) server.add('TOKENS', { NAME: `n${i}` });
  show('TOKENS', 5);
  const row = { TOKEN: '', NAME: 'mine' };
  server.fates = ['lost'];
  await add('TOKENS', row);
  // The digits in these keys don't fall from row to row, so the look goes by fields holding short
  // codes, here NAME. The total has risen from 40 to 41, which makes the one match new without
  // asking.
  expect([await add('TOKENS', row), server.tables.TOKENS.length, server.sent, server.asked]).toEqual(['ok', 41, ['+mine'], []]);
});

const lines = (...names: string[]): Row[] => names.map((NAME) => ({ NO: '', LINE: '', NAME }));

test.each<[what: string, fate: Fate, change: (kept: Row[]) => ChangeSet, stored: string]>([
  ['lost', 'lost', (inserted) => ({ table: 'LINES', inserted }), '1:1:p 1:2:q 1:3:q'],
  ['dropped', 'dropped', (inserted) => ({ table: 'LINES', inserted }), '1:1:p 1:2:q 1:3:q'],
  [
    'lost, then a line was deleted and one added',
    'lost',
    ([p, ...more]) => ({ table: 'LINES', inserted: [...more, ...lines('r')], deleted: [p] }),
    '1:2:q 1:3:q 1:4:r',
  ],
])('an order is stored once with each of its lines when it was %s', async (_what, fate, change, expected) => {
  for (const table of ['ORDERS', 'LINES']) show(table);
  server.fates = [fate];
  const [head, details] = [{ table: 'ORDERS', inserted: [order('a')] }, lines('p', 'q', 'q')];
  await send(head, { table: 'LINES', inserted: details });
  expect([await send(head, change(details)), stored(), stored('LINES'), server.asked]).toEqual(['ok', '1:a', expected, []]);
});

test('an equal order with other lines is another order', async () => {
  server.add('ORDERS', order('x'));
  show('ORDERS');
  server.fates = ['dropped'];
  server.says = false;
  const order1 = [
    { table: 'ORDERS', inserted: [order('a')] },
    { table: 'LINES', inserted: lines('p') },
  ];
  await send(...order1);
  server.add('ORDERS', order('a'));
  server.add('LINES', { NO: 2, NAME: 'other' });
  expect([await send(...order1), stored(), stored('LINES'), server.asked.length]).toEqual(['ok', '1:x 2:a 3:a', '2:1:other 3:2:p', 1]);
});

test('what was deleted without an answer is not deleted again, also when the rest is refused at first', async () => {
  server.add('ORDERS', order('a'));
  server.add('ORDERS', order('b'));
  show('ORDERS');
  const [a, b] = server.read('ORDERS', {}).rows;
  server.fates = ['lost', 'refused'];
  await send({ table: 'ORDERS', deleted: [a] });
  // The copy of a is a new object each time, so the doubt about a deletion has to be found by
  // table and key and not by the row object. Only b goes out, in both tries.
  const both = (): Promise<string> => send({ table: 'ORDERS', deleted: [{ ...a }, b] });
  expect([await both(), await both(), server.sent, stored()]).toEqual(['no', 'ok', ['-a', '-b', '-b'], '']);
});

// Exact equality would fail several pairs that count as the same: 0.1 + 0.2 is 0.30000000000000004
// in floating point, and a stored time may have come back as midnight. A different minute, a
// leading zero or another case still makes a different value.
test.each<[sent: unknown, stored: unknown, same: boolean]>([
  [null, '', true],
  ['', 0, false],
  ['2.50', 2.5, true],
  [10.33333, 10.33, true],
  [5.5, 6, false],
  [10, 10.004, false],
  [0.1 + 0.2, 0.3, true],
  ['007', '7', false],
  [true, 1, true],
  ['2026-03-04', '2026-03-04T00:00:00', true],
  ['2026/03/04 10:20:30', '2026-03-04T10:20:30.123Z', true],
  ['2026-03-04 10:20', '2026-03-04T00:00:00', true],
  ['2026-03-04 10:20', '2026-03-04T10:21:00', false],
  ['two\r\nlines  ', 'two\nlines', true],
  ['a', 'A', false],
])('sent as %j and stored as %j is the same: %s', (sent, kept, same) => {
  expect(isSameValue(sent, kept)).toBe(same);
});

test.each<[what: string, stored: Row, left: string]>([
  ['as it was sent', { LINE: 3, NAME: 'a', PRICE: null }, '1'],
  ['with what the server has filled in', { LINE: 3, NAME: 'a', PRICE: 12 }, '1'],
  ["somebody else's", { LINE: 3, NAME: 'b', PRICE: null }, '1 3'],
  ['known before', { LINE: 2, NAME: 'a', PRICE: null }, '1 2'],
])('a lost new row does not stand beside itself when the rows are read again: one %s', (_what, stored, left) => {
  const own = { LINE: '', NAME: 'a', PRICE: '' };
  setDoubt(own, { keys: 'LINE', ids: ['["1"]', '["2"]'], sent: { ...own } });
  const read = [{ LINE: 1, NAME: 'a' }, stored];
  expect(
    withoutLost(read, [own], 'LINE')
      .map(({ LINE }) => LINE)
      .join(' '),
  ).toBe(left);
});

// The status alone does not decide: 200 occurs with an answer that breaks off, which leaves the
// outcome open, and with a plain refusal, which settles it.
test.each<[what: string, request: FailedRequest, lost: boolean]>([
  ['a broken connection', { responseText: '', status: 0 }, true],
  ['an answer that breaks off', { responseText: '[{"NO":1,"NA', status: 200 }, true],
  ['a gateway that has waited in vain', { responseText: '<title>Gateway Time-out</title>', status: 504 }, true],
  ['a refusal', { responseText: '<title>Stock is being counted</title>', status: 500 }, false],
  ['a refusal in plain words', { responseText: 'Timeout, relogon please', status: 200 }, false],
])('%s leaves it open whether a request was done: %j', (_what, request, lost) => {
  expect(isUnanswered(request)).toBe(lost);
});

test.each<[what: string, kind: 'updated' | 'deleted', isThere: boolean, sent: string[]]>([
  ['change of it', 'updated', false, ['*a']],
  ['deletion of it', 'deleted', false, ['-a']],
  ['change of one that is still there', 'updated', true, ['*a', '-a']],
])('a row that somebody else has deleted can be deleted here, too, after a refused %s', async (_what, kind, isThere, sent) => {
  const row = { NO: 1, NAME: 'a' };
  server.tables.ORDERS = [row];
  show('ORDERS');
  if (!isThere) server.tables.ORDERS = [];
  server.fates = ['refused'];
  expect(await send({ table: 'ORDERS', [kind]: [row] })).toBe('no');
  expect(await send({ table: 'ORDERS', deleted: [row] })).toBe('ok');
  // The table is empty in all three cases, so the requests are what counts: a second -a goes out
  // only where the row was still there. Sent for a missing row, it would have been answered with
  // gone.
  expect([stored(), server.sent]).toEqual(['', sent]);
});
