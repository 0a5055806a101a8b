/*
 * Tests a row set, with its saves, reads, locks and figures, against a server in memory. Requests
 * pile up in `waiting` until a test calls `answer`, which carries out the oldest one and returns a
 * short text of it: `+` for inserted, `*` for updated, `-` for deleted rows, or `read` with the
 * page. A list of such texts thus shows what went out and in which order, and `nothing` shows that
 * no request was left. Before each test a new set shows copies of two stored rows. Where timing
 * doesn't matter, tests replace methods of the server with ones that answer at once.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ChangeSet, DatasetResult, LoadParams, Row } from '../records';
import { detailsOf, keepDetails, pageWindow, RowSet, relatedValues, rounded, sendChanges, type Transport, totalsOf } from '.';
import { requestsOf } from './division';
import { newsFor } from './outdated';
import { noteRead } from './ownChanges';
import { renewRows } from './renewal';
import { reasonFor } from './unstored';

/** A server with one table, that answers when the test says so: to which request, and how. */
class Server implements Transport {
  /**
   * These are the server's own rows. They change only when a save is answered, not when it is
   * sent, so a test can look at them in between.
   */
  stored: Row[] = [
    { ID: '1', NAME: 'one' },
    { ID: '2', NAME: 'two' },
  ];
  unlocked: Row[] = [];
  /** Requests that wait for their answer. */
  waiting: { sent: string; answer: (refuse?: boolean) => void }[] = [];
  /**
   * New keys start at 10, clear of the stored 1 and 2, and are given in the order in which saves
   * are answered. Expected texts such as `10:a 11:b` rest on that.
   */
  private next = 10;

  /**
   * Carries out one change set and answers it with copies of the new rows that have their keys.
   * The row set can learn the key of a new row only from this answer.
   */
  private save({ inserted = [], updated = [], deleted = [] }: ChangeSet): ChangeSet {
    const at = (row: Row): number => this.stored.findIndex(({ ID }) => ID === row.ID);
    // An empty key counts as none, so that such a row gets a number too.
    const added = inserted.map((row) => ({ ...row, ID: row.ID || `${this.next++}` }));
    this.stored.push(...added);
    // A change of a row that isn't stored goes into a throwaway object and adds nothing.
    for (const row of updated) Object.assign(this.stored[at(row)] ?? {}, row);
    // The check matters: for a row that isn't stored the index is -1, and `splice(-1, 1)` would
    // take out the last row instead.
    for (const row of deleted) if (at(row) >= 0) this.stored.splice(at(row), 1);
    return { table: 'T', inserted: added, updated, deleted };
  }

  loadData: Transport['loadData'] = (_name, params, success, failure, completion) => {
    const answer = (refuse?: boolean): void => {
      // The single row carries the page in its key, as in `page 2`, so that a test can tell which
      // of several reads has been shown.
      if (refuse) failure?.({ responseText: 'no' });
      else success({ rows: [{ ID: `page ${params.page}` }], total: 1, keys: 'ID' });
      // Completion follows success and failure alike, as code that ends a mask or starts the next
      // request depends on it.
      completion?.();
    };
    this.waiting.push({ sent: `read ${params.page}`, answer });
  };
  updateData: Transport['updateData'] = (_name, changes, _check, success, failure, completion) => {
    // The changes are copied when they are sent. Rows that a test changes while the request waits
    // must not alter what the server stores, or the tests of changes made during a save would
    // prove nothing.
    const written = JSON.parse(JSON.stringify(changes)) as ChangeSet[];
    const answer = (refuse?: boolean): void => {
      if (refuse) failure?.({ responseText: 'no' });
      else success(written.map((set) => this.save(set)) as never);
      completion?.();
    };
    const names = written.flatMap(({ inserted = [], updated = [], deleted = [] }) => [
      ...inserted.map(({ NAME }) => `+${NAME}`),
      ...updated.map(({ NAME }) => `*${NAME}`),
      ...deleted.map(({ NAME }) => `-${NAME}`),
    ]);
    this.waiting.push({ sent: names.join(' '), answer });
  };
  /**
   * With a lock type the answer is a copy with another name, as if the row had changed on the
   * server; without one the row itself comes back.
   */
  addLock: Transport['addLock'] = (_name, _keys, row, type, result) => result(type ? { ...row, NAME: 'fresh' } : row);
  askIfSame: Transport['askIfSame'] = () => undefined;
  removeLock: Transport['removeLock'] = (_name, _keys, rows) => void this.unlocked.push(...rows);

  /** Answers the oldest request and tells what it had sent. */
  answer(refuse?: boolean): string {
    // The request leaves the queue before it is answered, since the answer may itself send the
    // next one, which then lines up at the end.
    const request = this.waiting.shift();
    request?.answer(refuse);
    return request?.sent ?? 'nothing';
  }
}

let server: Server;
let set: RowSet;
let done: string[];
let page = 0;

beforeEach(() => {
  server = new Server();
  page += 1; // what it has been refused stays with it
  set = new RowSet({ remoteName: `M${page}.T`, page: 1 }, server);
  // The set gets copies, so that changes made in it reach the stored rows only by way of a save.
  set.show({ rows: server.stored.map((row) => ({ ...row })), total: 2, keys: 'ID' });
  done = [];
});

/**
 * A row without a key shows as `:name`, which tells new rows from stored ones in the expected
 * texts.
 */
const names = (rows: Row[]): string => rows.map(({ ID, NAME }) => `${ID ?? ''}:${NAME}`).join(' ');
/**
 * Asks for a save as a page would. `isApart` follows `isAutomatic` unless it is given, and `done`
 * gets the name only when the save has ended well, so a refused save leaves no trace there.
 */
const save = (name = 'saved', isAutomatic = false, isApart = isAutomatic): void =>
  set.saves.add({
    isApart,
    isAutomatic,
    // What waits is looked up only when this function is called, so that a save that had to queue
    // also takes rows that came after it was asked for. `flat` makes an empty list of no changes,
    // and a list of one from a change set.
    requests: () => requestsOf(() => [set.changes() ?? []].flat()),
    saved: (sent) => void set.accept(sent),
    failed: (_request, sent) => set.saveFailed(sent),
    ended: (ok) => ok && done.push(name),
  });
/**
 * Gives back the very object that was appended, so that a test can go on changing that row after
 * it has been sent.
 */
const add = (NAME: string): Row => {
  const row = { NAME };
  set.append(row);
  return row;
};

test('of two reads only the newer one is shown, and only it ends the mask', () => {
  const seen: string[] = [];
  const read = (page: number): boolean =>
    set.read<DatasetResult>({ page }, { success: ({ rows }) => seen.push(`${rows[0].ID}`), completion: () => seen.push(`end ${page}`) });
  read(1);
  read(2);
  // These answers are called directly and stay in the queue, which lets the newer read be answered
  // first. That is also why the third read is found at index 2 below.
  const [first, second] = server.waiting;
  second.answer();
  first.answer();
  expect(seen).toEqual(['page 2', 'end 2']);
  read(3);
  // A forgotten read shows nothing when its answer comes, but still completes: only `end 3` is
  // added.
  set.forget();
  server.waiting[2].answer();
  expect(seen).toEqual(['page 2', 'end 2', 'end 3']);
  set.state.remoteName = '';
  // Without a remote name there is nothing to ask, and the result says so.
  expect(read(4)).toBe(false);
});

/** Another control of the page saves rows of the table, a form for example. */
const saveElsewhere = (shownAs?: string[]): void =>
  sendChanges(server, shownAs ? `M${page}.FORM` : `M${page}.T`, [{ table: shownAs ? 'FORM' : 'T', updated: [{ ID: '2', NAME: 'zwei' }] }], {
    success: () => undefined,
    shownAs,
  });
const saveHere = (): void => {
  // The test below calls this several times. The name is put back first, since after the first
  // round it is already `uno` and setting it again would be no change.
  set.rows[0].NAME = 'one';
  noteRead(set.rows[0]); // only what has changed goes out
  set.update(set.rows[0], { NAME: 'uno' });
  save();
};

test.each<[string, () => void, string]>([
  ['the set’s own save', saveHere, '*uno'],
  ['a save of the same table', saveElsewhere, '*zwei'],
  ['a form that the rows are opened in', () => saveElsewhere([`M${page}.T`]), '*zwei'],
])('a read waits for %s, refused or not, and then only the newest goes out', (_what, change, sent) => {
  const seen: string[] = [];
  const read = (page: number): boolean =>
    set.read<DatasetResult>({ page }, { success: ({ rows }) => seen.push(`${rows[0].ID}`), completion: () => seen.push('end') });
  // The same set goes through a refused save and then a stored one, as a refusal must release the
  // waiting read too.
  for (const refuse of [true, false]) {
    change();
    read(1);
    read(2);
    // The read of page 1 never goes out, because that of page 2 has replaced it while both waited.
    expect([server.answer(refuse), server.answer(), server.answer()]).toEqual([sent, 'read 2', 'nothing']);
  }
  expect(seen).toEqual(['page 2', 'end', 'page 2', 'end']);
  change();
  read(3);
  set.forget();
  // The read of page 3 is forgotten before it could go out. It is never sent, yet its completion
  // runs: the four entries become five.
  expect([server.answer(), server.answer(), seen.length]).toEqual([sent, 'nothing', 5]);
});

test('a read that a save has overtaken is sent again, since its answer may be older than the save', () => {
  const seen: string[] = [];
  set.read<DatasetResult>({ page: 1 }, { success: () => seen.push('shown'), completion: () => seen.push('end') });
  saveHere();
  // The list is worked out from left to right, so `seen.length` is taken right after the first
  // answer: 0 means that this answer was dropped without showing or completing anything.
  expect([server.answer(), seen.length, server.answer(), server.answer()]).toEqual(['read 1', 0, '*uno', 'read 1']);
  expect(seen).toEqual(['shown', 'end']);
});

test('what cannot be sent holds nothing back', () => {
  server.updateData = () => {
    throw new Error('no text for this row');
  };
  // The error reaches the caller. The read after it must go out at once, as a save that never left
  // can't be answered and would block reads for good.
  expect(saveElsewhere).toThrow('no text');
  set.read({ page: 1 }, { success: () => undefined });
  expect(server.answer()).toBe('read 1');
});

test('rows added while a save runs follow in one more save, and each is stored once', () => {
  for (const name of ['a', 'b', 'c']) {
    add(name);
    save(name);
  }
  // The first save leaves at once with `a`. Those of `b` and `c` are asked for while it runs and
  // share one request, but each still reports its own end in `done`.
  expect([server.answer(), server.answer(), server.answer()]).toEqual(['+a', '+b +c', 'nothing']);
  expect(names(server.stored)).toBe('1:one 2:two 10:a 11:b 12:c');
  expect(names(set.rows)).toBe(names(server.stored));
  expect(done).toEqual(['a', 'b', 'c']);
  expect(set.waits).toBe(false);
});

test('what is changed during a save is not lost with it, and does not lose its new key', () => {
  const fresh = add('new');
  set.update(set.rows[0], { NAME: 'uno' });
  save();
  set.update(set.rows[0], { NAME: 'eins' });
  set.update(fresh, { NAME: 'newer' });
  server.answer();
  expect(names(server.stored)).toBe('1:uno 2:two 10:new');
  // The new row got its key from the answer although it had changed meanwhile. It therefore waits
  // as an updated row now; left among the inserted ones it would be stored twice.
  expect(names(set.state.updatedRows ?? [])).toBe('1:eins 10:newer');
  expect(set.state.insertedRows).toEqual([]);
  save();
  server.answer();
  expect(names(server.stored)).toBe('1:eins 2:two 10:newer');
  expect(set.waits).toBe(false);
});

test('a refused save keeps its rows; what was asked for meanwhile goes without them, and they go with the next', () => {
  add('bad');
  save('first');
  add('good');
  save('second');
  // The second save leaves out the refused row, so `good` is stored first and gets 10. The mended
  // row comes later and gets 11.
  expect([server.answer(true), server.answer()]).toEqual(['+bad', '+good']);
  expect(done).toEqual(['second']);
  expect(names(server.stored)).toBe('1:one 2:two 10:good');
  set.update(set.rows[2], { NAME: 'mended' });
  save('third');
  expect(server.answer()).toBe('+mended');
  expect(names(server.stored)).toBe('1:one 2:two 10:good 11:mended');
});

test('a row that was refused and mended meanwhile is sent again', () => {
  const row = add('bad');
  save('first');
  set.update(row, { NAME: 'mended' });
  save('second');
  // The change made while the request was out lifts the refusal that comes afterwards, since that
  // refusal was about the old values.
  expect([server.answer(true), server.answer(), server.answer()]).toEqual(['+bad', '+mended', 'nothing']);
  expect(names(server.stored)).toBe('1:one 2:two 10:mended');
  expect(done).toEqual(['second']);
});

test('where rows are saved as they are changed, a refused one holds up no other, until it is changed again or somebody asks for it', () => {
  const row = add('bad');
  save('first', true);
  expect([server.answer(true), reasonFor(row)]).toEqual(['+bad', { text: 'no', isRefused: true }]);
  set.update(set.rows[0], { NAME: 'uno' });
  save('second', true);
  expect([server.answer(), done]).toEqual(['*uno', ['second']]);
  // Giving the same value again is no change, so the automatic save still passes over the row. It
  // sends nothing and ends well all the same.
  set.update(row, { NAME: 'bad' });
  save('untouched', true);
  expect([server.answer(), done]).toEqual(['nothing', ['second', 'untouched']]);
  // A save that isn't automatic takes refused rows along again.
  save('asked for');
  expect(server.answer(true)).toBe('+bad');
  set.update(row, { NAME: 'mended' });
  expect(reasonFor(row)).toBeUndefined();
  save('changed', true);
  expect([server.answer(), set.waits]).toEqual(['+mended', false]);
});

test('where rows are saved as they are changed, those that are refused together are tried one by one', () => {
  set.update(set.rows[0], { NAME: 'uno' });
  save('first', true);
  for (const name of ['a', 'bad', 'b']) add(name);
  save('second', true);
  // The refusal of three rows doesn't tell which is at fault. Each is then sent alone, so that
  // only `bad` stays behind and `a` and `b` get the keys 10 and 11.
  expect([server.answer(), server.answer(true), server.answer(), server.answer(true), server.answer(), server.answer()]).toEqual([
    '*uno',
    '+a +bad +b',
    '+a',
    '+bad',
    '+b',
    'nothing',
  ]);
  expect([names(server.stored), set.rows.filter(reasonFor)]).toEqual(['1:uno 2:two 10:a 11:b', [{ NAME: 'bad' }]]);
  add('c');
  // Not automatic but apart: the refused row is sent along again, and after the refusal both rows
  // are tried singly.
  save('asked for', false, true);
  expect([server.answer(true), server.answer(true), server.answer()]).toEqual(['+bad +c', '+bad', '+c']);
});

/** Lines of an order, each with its parcels. */
const below = (master: Row, table: string, ...rows: Row[]): void =>
  keepDetails(master, [...detailsOf(master), { table, inserted: rows, relationKeys: 'ID;ORDER' }]);
/**
 * Builds three levels: `deepOrder('a')` gives the order `a`, its lines `a1` and `a2`, and the
 * parcels `a1p` and `a2p`.
 */
const deepOrder = (name: string): Row => {
  const order = add(name);
  const lines = [1, 2].map((line) => ({ NAME: `${name}${line}` }));
  for (const line of lines) below(line, 'PARCELS', { NAME: `${line.NAME}p` });
  below(order, 'LINES', ...lines);
  return order;
};

test('what waits below a new row that is refused waits on with it, and comes below no other', () => {
  const order = deepOrder('a');
  below(add('b'), 'NOTES', { NAME: 'note' });
  save('first', true);
  // Once the order is refused, the request for `a2` isn't sent: without a stored order there is no
  // key that the line could relate to.
  expect([server.answer(true), server.answer(), server.answer()]).toEqual(['+a +a1 +a1p', '+b +note', 'nothing']);
  below(order, 'LINES', { NAME: 'later' });
  change();
  save('second', true);
  expect([server.answer(), server.answer()]).toEqual(['*uno', 'nothing']);
  set.update(order, { NAME: 'mended' });
  save('third', true);
  // The line without parcels goes with the order, and each line with parcels then has a request of
  // its own. In the first try there was no such plain line, and `a1` went along with the order.
  expect([server.answer(), server.answer(), server.answer()]).toEqual(['+mended +later', '+a1 +a1p', '+a2 +a2p']);
});

test('rows of a table that is its own detail go out level by level', () => {
  const [head, part] = [add('head'), { NAME: 'part' }];
  below(part, 'T', { NAME: 'piece' });
  below(head, 'T', part, { NAME: 'other' });
  save();
  expect([1, 2, 3, 4, 5].map(() => server.answer())).toEqual(['+head', '+other', '+part', '+piece', 'nothing']);
  // `ORDER` holds the key of the row above: `other` and `part` have 10 from `head`, and `piece`
  // has 12 from `part`. A level can go out only when the one above has its keys.
  expect(server.stored.slice(2).map(({ ID, ORDER = '' }) => `${ID}:${ORDER}`)).toEqual(['10:', '11:10', '12:10', '13:12']);
  expect(set.waits).toBe(false);
});

const change = (): void => set.update(set.rows[0], { NAME: 'uno' });
/**
 * The row is looked up when the step runs, not when the table of cases is built, as the set
 * doesn't exist by then.
 */
const remove = (at: number) => (): void => set.remove(set.rows[at]);
const insert = (): void => void add('a');

// A new row deleted before any save needs no request. One that is deleted while it is being stored
// does, and that deletion must wait for the key, by which the server finds the row.
test.each<[string, (() => void)[], string[], string]>([
  ['a changed row', [change, remove(0), save], ['-uno'], '2:two'],
  ['a new row', [insert, remove(2), save], ['nothing'], '1:one 2:two'],
  ['a new row while it is being stored', [insert, save, remove(2), save], ['+a', '-a'], '1:one 2:two'],
  ['a changed row while it is being stored', [change, save, remove(0), save], ['*uno', '-uno'], '2:two'],
])('deleting %s', (_what, steps, sent, stored) => {
  for (const step of steps) step();
  expect(sent.map(() => server.answer())).toEqual(sent);
  expect(names(server.stored)).toBe(stored);
  expect(names(set.rows)).toBe(stored);
  expect(set.waits).toBe(false);
});

test('a refused deletion gives the row back where it stood, with the change that waited', () => {
  const [one] = set.rows;
  set.update(one, { NAME: 'uno' });
  set.remove(one, { ID: '1', NAME: 'fresh' });
  save();
  // The list is copied before the answer comes, so that `restore` gets what was sent even if the
  // set's own list changes.
  const sent = [{ table: 'T', deleted: [...(set.state.deletedRows ?? [])] }];
  server.answer(true);
  // The row itself comes back, not the record `fresh` that was given with the deletion, so the
  // waiting `uno` survives.
  expect(set.restore(sent)).toEqual([one]);
  expect(names(set.rows)).toBe('1:uno 2:two');
  expect(set.state).toMatchObject({ deletedRows: [], updatedRows: [one] });
});

test.each<[string, (row: Row) => void]>([
  ['of the row itself', (row) => set.remove(row)],
  ['of the record that its lock answered', (row) => set.remove(row, { ...row })],
])('where rows are saved as they are changed, a refused deletion goes out again when somebody deletes once more: %s', (_what, erase) => {
  const [one] = set.rows;
  for (const refuse of [true, false]) {
    erase(one);
    const sent = [{ table: 'T', deleted: [...(set.state.deletedRows ?? [])] }];
    // An automatic save passes over what was refused, but deleting once more counts as a new wish,
    // so the second round sends `-one` again.
    save('', true);
    expect(server.answer(refuse)).toBe('-one');
    if (refuse) set.restore(sent);
  }
  expect([names(server.stored), set.waits]).toEqual(['2:two', false]);
});

test('no save sends a new row that is in edit or at fault', () => {
  set.editing = add('in edit');
  set.faulty.add(add('at fault'));
  add('ready');
  // Both rows are held back from the save, yet `waits` stays true, so that nobody takes the set
  // for fully saved.
  expect(names(set.changes()?.inserted ?? [])).toBe(':ready');
  expect(set.waits).toBe(true);
});

test('keys that did not arrive ask for a new read', () => {
  add('a');
  server.updateData = (_name, changes, _check, success, _failure, completion) => {
    // The changes come back just as they were sent, without a key for the new row. It counts as
    // stored, but only a new read can tell its key.
    success(changes as never); // no news of the rows
    completion?.();
  };
  save();
  expect(set.needsReload).toBe(true);
  expect(set.waits).toBe(false);
});

test('a page script that writes into a row itself, and gives that, has it saved', () => {
  const [one] = set.rows;
  one.NAME = 'uno';
  // The values given are the row's own, so comparing them with the row finds no difference. The
  // change must be noticed all the same.
  set.update(one, one);
  save();
  server.answer();
  expect(names(server.stored)).toBe('1:uno 2:two');
});

test('a lock shows the server’s row, but not over a waiting change, and lasts as long as the change', () => {
  const got: Row[] = [];
  const lock = (row: Row): void => set.lock(row, 'edit', (fresh) => fresh && got.push(fresh));
  const [one, two] = set.rows;
  lock(one);
  set.update(one, { NAME: 'uno' });
  lock(one);
  lock(two);
  expect(names(got)).toBe('1:fresh 1:uno 2:fresh');
  expect([set.keepsLock(one), set.keepsLock(two)]).toEqual([true, false]);
  set.unlock();
  expect(server.unlocked).toEqual([one]);
  // A colleague has changed another field meanwhile.
  server.addLock = (_name, _keys, row, _type, result) => result({ ...row, NAME: 'fresh', CITY: 'Kiel' });
  lock(one);
  // Both sides come together: the city is taken from the server, while the name with its waiting
  // change stays `uno`.
  expect([got.pop(), one]).toEqual([
    { ID: '1', NAME: 'uno', CITY: 'Kiel' },
    { ID: '1', NAME: 'uno', CITY: 'Kiel' },
  ]);
});

test('a row that is locked anew keeps what was changed while it was being saved', () => {
  const [one] = set.rows;
  const two = add('new');
  for (const [NAME, NOTE] of [
    ['a', 1],
    ['b', 2],
    ['one', 3], // as before the first change
  ]) {
    set.update(one, { NAME, NOTE });
    set.update(two, { NAME });
    set.update(two, { NOTE });
    // Only the first values are sent, `a` and 1; the other two rounds fall into the time while
    // that save is out.
    if (NOTE === 1) save();
  }
  server.answer();
  server.addLock = (_name, _keys, row, _type, result) => result({ ...server.stored.find(({ ID }) => ID === row.ID) });
  for (const row of [one, two]) set.lock(row, 'edit', () => undefined);
  // The server now has `a`, so `one` is a change against it although it is what was first read.
  // Measured against that first value it would look unchanged, and the lock would bring `a` back.
  expect([one, two]).toMatchObject([
    { ID: '1', NAME: 'one', NOTE: 3 },
    { ID: '10', NAME: 'one', NOTE: 3 },
  ]);
});

test('changes that waited elsewhere are laid over the rows that were read', () => {
  // These are other objects than those in the set, so the rows have to be matched by their key.
  set.layOver({ table: 'T', inserted: [{ NAME: 'new' }], updated: [{ ID: '2', NAME: 'zwei' }], deleted: [{ ID: '1', NAME: 'one' }] });
  expect(names(set.rows)).toBe('2:zwei :new');
  save();
  server.answer();
  expect(names(server.stored)).toBe('2:zwei 10:new');
});

test.each([
  ['each by its keys', 2, 'ID', 2],
  ['many with one read of the list', 7, 'ID', 1],
  ['none whose keys are not known', 2, '', 0],
])('before they are saved, changed rows take over what others have changed beside: %s', async (_how, count, keys, reads) => {
  const rows = Array.from({ length: count }, (_, i) => ({ ID: `${i}`, PRICE: 2, QUANTITY: 1, AMOUNT: 2 }));
  const asked: LoadParams[] = [];
  server.loadData = (_name, params, success) => {
    asked.push(params);
    // A read by key carries the key as a value and gets one row; a read of the list has none and
    // gets them all. Keys are texts, so even `'0'` counts as a value.
    const [{ value = '' } = {}] = JSON.parse(params.whereItems ?? '[]');
    success({ rows: rows.filter(({ ID }) => !value || ID === value).map((row) => ({ ...row, PRICE: 3 })), total: count, keys });
  };
  // The rows come through a read, not just `show`, because a set can read its list again only with
  // the parameters it last asked with.
  set.read<DatasetResult>({ rows: -1 }, { success: () => set.show({ rows: rows.map((row) => ({ ...row })), total: count, keys }) });
  for (const row of set.rows) set.update(row, { QUANTITY: 5, AMOUNT: 10 });
  // Plays the page's part, which works out the amount from the price that came in and the quantity
  // entered here: 3 * 5 = 15, where it was 2 * 5 = 10.
  const refreshed = (index: number): void => set.update(set.rows[index], { AMOUNT: Number(set.rows[index].PRICE) * 5 });
  await newsFor([set.changes() ?? []].flat(), [{ set, refreshed }]);
  // The first read filled the set and isn't counted. Without keys no row can be found again, so
  // price and amount stay at 2 and 10.
  expect([asked.length - 1, set.rows.at(-1)]).toMatchObject([reads, reads ? { PRICE: 3, AMOUNT: 15 } : { PRICE: 2, AMOUNT: 10 }]);
  // With no changed rows there is no promise at all, so a caller needn't wait.
  expect(newsFor([{ table: 'T', updated: [] }], [{ set, refreshed }])).toBeUndefined();
});

test('rows that somebody else has changed are read again, and keep what waits here', async () => {
  const stored = [
    { ID: '1', NAME: 'one', CITY: 'Ulm' },
    { ID: '2', NAME: 'two', CITY: 'Ulm' },
    { ID: '3', NAME: 'three', CITY: 'Ulm' },
  ];
  const answers = [
    stored,
    [
      { ...stored[0], CITY: 'Kiel' },
      { ...stored[1], CITY: 'Kiel' },
      { ID: '4', NAME: 'four' },
    ],
  ];
  server.loadData = (_name, _params, success, _failure, completion) => {
    success({ rows: answers.shift(), total: 3, keys: 'ID' });
    completion?.();
  };
  set.read<DatasetResult>({}, { success: (answer) => set.show(answer) });
  const [one, two] = set.rows;
  set.update(one, { NAME: 'uno' });
  add('new');
  // Marks the set as outdated; otherwise `renewRows` would end with true without reading.
  set.news += 1;
  const draw = (rows: readonly Row[]): void => void done.push(names([...rows]));
  expect(await renewRows({ set, draw }, () => undefined)).toBe(true);
  // Row 3 has gone from the server and nothing of it waits here, so it goes; the new row stays at
  // the end. Only rows 1 and 2 are told as changed, since row 4 has come in whole.
  expect([set.rows, set.isOutdated, done]).toEqual([
    [{ ID: '1', NAME: 'uno', CITY: 'Kiel' }, { ID: '2', NAME: 'two', CITY: 'Kiel' }, { ID: '4', NAME: 'four' }, { NAME: 'new' }],
    false,
    ['1:uno 2:two'],
  ]);
  expect([set.rows[0], set.rows[1]]).toEqual([one, two]);
});

test('figures', () => {
  const rows = ['1', 2, '', 'x', null, 0.1].map((A) => ({ A, B: -Number(A) }));
  // Text that is a number counts, while empty, null and other text don't: 1 + 2 + 0.1 = 3.1.
  expect(totalsOf(rows, { A: 'sum' })).toEqual({ A: 3.1 });
  expect(totalsOf([{ A: 5 }, { A: 7 }], { A: 'min' })).toEqual({ A: 5 });
  // With negative values only, a maximum that started from 0 would be wrong.
  expect(totalsOf([{ A: -5 }, { A: -7 }], { A: 'max' })).toEqual({ A: -5 });
  expect(totalsOf([{ A: 'x' }], { A: 'min' })).toEqual({ A: 0 });
  expect(totalsOf([{ A: 5 }], { A: 'count' })).toEqual({ A: 0 });
  expect(rounded(19.9 * 3)).toBe(59.7);
  // So large a number must come through unharmed, although scaling it for rounding could go beyond
  // what a double holds exactly.
  expect(rounded(2 ** 60)).toBe(2 ** 60);
  const window = (page: number, count: number): string => pageWindow(page, count).join('');
  expect([window(1, 9), window(7, 9), window(9, 9), window(2, 3), window(1, 0), window(12, 9)]).toEqual([
    '12345',
    '56789',
    '56789',
    '123',
    '',
    '56789',
  ]);
  // The third argument is the number of pages on either side. By default it is 2, and near the
  // ends the window shifts to stay at five pages as long as there are that many.
  expect(pageWindow(5, 10, 1)).toEqual([4, 5, 6]);
  expect(relatedValues('K1,K2;P1,P2', { K1: 7, K2: 'x' })).toEqual({ P1: 7, P2: 'x' });
  expect(relatedValues('K1', { K1: 7 })).toEqual({});
});

test('nothing goes out before what has to be read for it has come; when it does not, the rows wait for another try', async () => {
  const told: unknown[] = [];
  const saveWhen = (prepared: () => Promise<void>): Promise<boolean> =>
    new Promise((ended) =>
      set.saves.add({
        requests: () => requestsOf(() => [set.changes() ?? []].flat()),
        prepared,
        saved: (sent) => void set.accept(sent),
        failed: ({ responseText }) => told.push(responseText),
        ended,
      }),
    );
  set.update(set.rows[0], { NAME: 'uno' });
  // A failed preparation is reported like a refused request, but nothing has been sent and the
  // change still waits.
  expect([await saveWhen(() => Promise.reject({ responseText: 'busy', status: 500 })), told, server.answer()]).toEqual([
    false,
    ['busy'],
    'nothing',
  ]);
  // The change made in the preparation is part of what is sent, so the requests are put together
  // only after it has ended.
  const saved = saveWhen(async () => set.update(set.rows[0], { NAME: 'eins' }));
  save('after');
  // The request leaves some time after the promise settles. Asking too early is harmless, as
  // `answer` then gives `nothing` and is tried again.
  await vi.waitFor(() => expect(server.answer()).toBe('*eins'));
  expect([await saved, set.waits, done, server.answer()]).toEqual([true, false, ['after'], 'nothing']);
});

test('a step that throws ends its save, and the next one goes out', () => {
  const fault = (): never => {
    throw new Error('not mine');
  };
  const busy: boolean[] = [];
  set.saves.onBusy = (isBusy) => void busy.push(isBusy);
  set.append({ NAME: 'a' });
  set.saves.add({ requests: () => requestsOf(() => [set.changes() ?? []].flat()), saved: (sent) => void set.accept(sent), ended: fault });
  save('after');
  expect(() => server.answer()).toThrow('not mine');
  // The error comes out of the answer, yet the next save has run and the busy state has ended.
  // That save found nothing left to send.
  expect([busy, done]).toEqual([[true, false], ['after']]);
  set.append({ NAME: 'b' });
  // Here the error arises while the requests are put together and reaches whoever added the save;
  // the queue must still take the next one.
  expect(() => set.saves.add({ requests: fault })).toThrow('not mine');
  save('again');
  expect([server.answer(), busy.length]).toEqual(['+b', 4]);
});
