/*
 * The tests drive a RecordForm through the steps of coreSteps, against a page of spies, grids
 * built on real RowSets and a server that does not answer by itself. A submit that reaches the
 * server leaves an entry in the shared list `sent`; the test then calls store or refuse on it and
 * so decides when, and in which order, saves end. Form and grids send through the same server
 * object, so `sent` shows the order of their requests. The list is emptied and the spies are
 * cleared before each test. Apart from what a test answers late, a submit runs through in one go,
 * so results are checked straight after it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { FailedRequest } from '../../platform/requests';
import type { ChangeSet, Row, SavedSet } from '../records';
import { detailsOf, keepDetails, RowSet, type RowSetState } from '../rowset';
import { reasonFor } from '../rowset/unstored';
import type { FormPage, GridPort, RecordState } from './ports';
import type { Status } from './record';
import { RecordForm } from './recordForm';
import { coreSteps } from './submit';

/**
 * One request that is still open. Until store or refuse is called on it, the form or grid that
 * sent it counts as saving.
 */
interface Sent {
  sets: ChangeSet[];
  /** Answers with the sent rows, the first one of the first set changed by these values. */
  store(values?: Row): void;
  /**
   * Fails the request with this text as its responseText, the one field of the failure that is
   * filled in.
   */
  refuse(text: string): void;
}

let sent: Sent[];
/**
 * Stands in for both the form's sender and the server of the RowSets, so a grid's own save and the
 * form's save land in one list.
 */
const server = {
  updateData(
    _: string,
    sets: ChangeSet[],
    __: boolean,
    ok: (saved: SavedSet[]) => void,
    fail?: (r: FailedRequest) => void,
    end?: () => void,
  ) {
    // The answer is made of new row objects. With the same objects, values written into the answer
    // would already stand in the sender's rows before it took them over.
    const copy = (rows: Row[] = []): Row[] => rows.map((row) => ({ ...row }));
    // The sets are recorded as JSON copies because the rows are live objects: a later change on
    // screen or an accepted answer would otherwise alter what the test believes was sent. Fields
    // that are undefined drop out on the way.
    sent.push({
      sets: JSON.parse(JSON.stringify(sets)),
      store(values = {}) {
        const saved = sets.map((set) => ({ table: set.table, inserted: copy(set.inserted), updated: copy(set.updated), deleted: [] }));
        // The values go to the first inserted row, or to the first updated one when nothing was
        // inserted: store({ NO: 7 }) plays a server that gives a new order its number. The first
        // set must hold one such row, else Object.assign throws.
        Object.assign(saved[0].inserted[0] ?? saved[0].updated[0], values);
        // Success is told before the end of the request, so the sender has taken over the rows by
        // the time that `end` runs.
        ok(saved);
        end?.();
      },
      refuse(responseText) {
        fail?.({ responseText });
        end?.();
      },
    });
  },
  showError: vi.fn(),
  loadData: vi.fn(),
  askIfSame: vi.fn(),
  addLock: vi.fn(),
  removeLock: vi.fn(),
};

interface Grid extends GridPort {
  set: RowSet;
}

/**
 * Puts the port that a form expects over a real RowSet, so change lists, accepted rows and queued
 * saves behave as in a grid. The table is the part of remoteName after the dot: "sOrders.LINES"
 * gives "LINES".
 */
function grid(state: RowSetState, rows: Row[] = [], sendsAtOnce = true): Grid {
  const set = new RowSet(state, server as never);
  set.show({ rows, total: rows.length, keys: state.keys });
  return {
    set,
    sendsAtOnce,
    table: `${state.remoteName}`.split('.')[1],
    relationKeys: state.relationKeys,
    // A getter, since the form asks again at each submit; a plain value would keep what held when
    // the grid was made.
    get busy() {
      return set.saves.busy;
    },
    rows: () => set.rows,
    isNew: (row) => set.isNew(row),
    whenIdle: (then) => set.saves.whenIdle(then),
    endEdit: () => true,
    // Nothing is read anew, so whenRenewed has no answer of a grid to wait for and can go on at
    // once.
    renewed: () => undefined,
    changes() {
      const own = set.changes();
      // The grid's own changes come first, then the details kept for its inserted and updated
      // rows. Without changes of its own it hands over an empty list.
      return own ? [own, ...[...(own.inserted ?? []), ...(own.updated ?? [])].flatMap(detailsOf)] : [];
    },
    keepsLock: () => false,
    accept: (changes) => set.accept(changes),
    showSigns: () => undefined,
    showRestored: (restore) => void restore(set),
    update: (index, row) => set.update(set.rows[index], row),
    append: (row) => set.append(row),
  };
}

const orders = (rows: Row[] = [], sendsAtOnce = true): Grid => grid({ remoteName: 'sOrders.ORDERS', keys: 'NO' }, rows, sendsAtOnce);
/**
 * The master's field stands before the semicolon and the matching field of the line after it; here
 * both are NO.
 */
const lines = (): Grid => grid({ remoteName: 'sOrders.LINES', keys: 'NO,LINE', relationKeys: 'NO;NO' });

interface Made {
  form: RecordForm;
  options: RecordState;
  page: Record<
    'hide' | 'show' | 'write' | 'notify' | 'refuse' | 'cover' | 'uncover' | 'lock' | 'free' | 'takeNews',
    ReturnType<typeof vi.fn>
  >;
  /**
   * The values that the form reads. A test may change them between two submits, as a user would by
   * typing.
   */
  fields: Row;
}

function make(
  status: Status,
  fields: Row,
  parts: {
    view?: Grid;
    details?: Grid[];
    opened?: Row;
    stays?: boolean;
    agrees?: () => boolean;
    pending?: () => Promise<unknown> | undefined;
  } = {},
): Made {
  // The steps read this very object and setStatus writes to it, so a test sees the status that a
  // save left behind and can set another one.
  const options: RecordState = { remoteName: 'sOrders.ORDERS', keys: 'NO', status };
  const spies = {
    hide: vi.fn(),
    show: vi.fn(),
    write: vi.fn(),
    notify: vi.fn(),
    refuse: vi.fn(),
    cover: vi.fn(),
    uncover: vi.fn(),
    lock: vi.fn((_row, then: () => void) => then()),
    free: vi.fn(),
    takeNews: vi.fn(),
  };
  const page: FormPage = {
    options,
    table: 'ORDERS',
    sender: server,
    pending: parts.pending ?? (() => undefined),
    // A new object for each read: what a save writes into its row must not get into the fields.
    read: () => ({ ...fields }),
    validate: () => true,
    viewGrids: () => (parts.view ? [parts.view] : []),
    details: () => parts.details ?? [],
    reloadLists: () => undefined,
    shownAs: () => [],
    readAgain: () => undefined,
    setStatus: (next) => {
      options.status = next;
    },
    isLocking: () => true,
    unlock: () => undefined,
    staysOpen: () => !!parts.stays,
    agrees: parts.agrees ?? (() => true),
    ...spies,
  };
  const form = new RecordForm(page, coreSteps);
  form.opened = parts.opened ?? {};
  return { form, options, page: spies, fields };
}

/**
 * What a grid has yet to save, as one list: new, changed and deleted rows. An empty result proves
 * that a save has cleared up after itself.
 */
const waiting = ({ set }: Grid): Row[] =>
  [set.state.insertedRows, set.state.updatedRows, set.state.deletedRows].flatMap((list) => list ?? []);

beforeEach(() => {
  sent = [];
  vi.clearAllMocks();
  Object.assign(globalThis, { locale: { validateDuplicate: 'Value({0}) exists in database.', lockDelete: 'Data is deleted' } });
});

test('a stored row keeps its keys when the form has no field for them', () => {
  const { form } = make('updated', { NAME: 'a' }, { opened: { NO: 7, NAME: 'b', OTHER: 'c' } });
  form.submit();
  expect(sent[0].sets[0].updated).toEqual([{ NO: 7, NAME: 'a' }]);
});

test('an action on a record that nobody has changed, nor its details, writes nothing back', () => {
  const opened = { NO: 7, NAME: 'b', OTHER: 'c' };
  const act = vi.fn();
  const details = lines();
  const { form, fields, options } = make('updated', { NO: 7, NAME: 'b' }, { opened, stays: true, details: [details] });
  const submit = (then?: () => void): number => {
    // A finished save leaves the status at "view", where a submit would merely close the form, so
    // each round starts from "updated" again.
    options.status = 'updated';
    form.submit(then);
    sent[sent.length - 1]?.store();
    return sent.length;
  };
  // The action gets the opened row itself, with OTHER, for which the form has no field, although
  // no request went out.
  expect([submit(act), act.mock.calls]).toEqual([0, [[[expect.objectContaining({ updated: [opened] })]]]]);
  expect(submit()).toBe(1); // whoever asks for a save gets one
  // The fields still equal the opened row here, so the new line alone makes the difference.
  details.set.append({ LINE: 1 });
  expect(submit(act)).toBe(2);
  fields.NAME = 'a';
  expect(submit(act)).toBe(3);
});

test('a form that nobody has opened saves nothing', () => {
  const view = orders([], false);
  // Both ways out are tried: without a grid the record would go to the server, with this one it
  // would stay in the grid.
  for (const parts of [{}, { view }]) make(undefined as never, { NAME: 'a' }, parts).form.submit();
  expect([sent, view.set.rows]).toEqual([[], []]);
});

test('a new row without a field for it keeps what relates it to its master', () => {
  const view = lines();
  const { form } = make('inserted', { NAME: 'a' }, { view, opened: { NO: 7, NAME: 'b', OTHER: 'c' } });
  form.submit();
  expect(sent[0].sets[0].inserted).toEqual([{ NO: 7, NAME: 'a' }]);
});

test('a second press during a save sends nothing; the page may save again when it hears of the first', () => {
  const { form, page, options } = make('inserted', { NAME: 'a' });
  // The handler saves again from within notify. That works because the step ends the first
  // submission before it tells the page.
  page.notify.mockImplementationOnce(() => {
    options.status = 'updated';
    form.submit();
  });
  form.submit();
  form.submit();
  expect(sent).toHaveLength(1);
  sent[0].store({ NO: 7 });
  // The first request holds a new row and none that is changed; the second, sent by the handler,
  // holds one changed row.
  expect(sent.map(({ sets }) => sets[0].updated?.length)).toEqual([0, 1]);
  form.submit();
  expect(sent).toHaveLength(2);
  sent[1].store();
  expect(page.cover).toHaveBeenCalledTimes(2);
  expect(page.uncover).toHaveBeenCalledTimes(2);
});

test.each([
  ['stored', 'b'],
  ['refused', 'b'],
  ['stored', 'the same'],
])('a save that its form has left is %s without touching the one that it shows by then: %s', (end, next) => {
  const rows = [
    { NO: 1, NAME: 'a' },
    { NO: 2, NAME: 'b' },
  ];
  const view = orders(rows);
  const { form, page, fields, options } = make('updated', { NO: 1, NAME: 'new' }, { view, opened: rows[0] });
  const free = vi.fn();
  form.submit();
  // The form turns away while the request is open. In the third case it opens the same row again,
  // which is why that row has to hear of what was stored.
  form.turnTo(rows[next === 'b' ? 1 : 0], free);
  const opened = form.opened;
  if (end === 'stored') sent[0].store();
  else sent[0].refuse('duplicate:1');
  // Neither end of the old save may close the form, change its status or put a refusal into it; a
  // refusal is shown through the server's showError instead.
  expect([form.opened, options.status, page.hide.mock.calls.length, page.refuse.mock.calls.length]).toEqual([opened, 'updated', 0, 0]);
  expect(rows[0].NAME).toBe(end === 'stored' ? 'new' : 'a');
  expect(server.showError).toHaveBeenCalledTimes(end === 'stored' ? 0 : 1);
  // The lock of the former record goes back after its save, and one that was opened anew gets what is stored by now.
  expect([free, page.free, page.takeNews].map(({ mock }) => mock.calls.length)).toEqual(next === 'b' ? [0, 1, 0] : [0, 0, 1]);
  // The old save is over, so the form is free to send the record that it shows now.
  Object.assign(fields, { NO: 2 });
  form.submit();
  expect(sent).toHaveLength(2);
});

test.each([
  ['the same row', (row: Row) => row],
  ['another row', () => ({})],
])('a new record that is begun with %s while one is being saved takes nothing of that', (_, next) => {
  const { form, page } = make('inserted', { NAME: 'a' }, { view: orders() });
  form.submit();
  form.turnTo(next(form.opened), vi.fn());
  sent[0].store({ NO: 7 });
  expect([page.takeNews.mock.calls, page.free.mock.calls]).toEqual([[], []]);
});

test('a refused save leaves everything as it was, and the second try sends it once', () => {
  const detail = lines();
  const { form, page, options } = make('inserted', { NAME: 'a' }, { view: orders(), details: [detail] });
  detail.append({ LINE: 1 });
  form.submit();
  // "$&" has a meaning in the replacement text of String.replace: it would bring back the matched
  // "{0}". The expected message shows that the value is put in literally.
  sent[0].refuse('duplicate:A$&1');
  expect(page.refuse).toHaveBeenCalledWith('Value(A$&1) exists in database.');
  expect([options.status, form.saving, page.hide.mock.calls.length]).toEqual(['inserted', false, 0]);
  form.submit();
  sent[1].refuse('<title>no</title>');
  expect(server.showError).toHaveBeenCalledOnce();
  form.submit();
  sent[2].store({ NO: 7 });
  // The third request equals the first: two refusals have neither lost the line nor doubled it.
  expect(sent[2].sets).toEqual(sent[0].sets);
  expect(waiting(detail)).toEqual([]);
  expect(page.hide).toHaveBeenCalledOnce();
});

test('without a source nothing is covered or sent', () => {
  const { form, page, options } = make('inserted', {});
  options.remoteName = undefined;
  form.submit();
  expect([sent.length, page.cover.mock.calls.length]).toEqual([0, 0]);
});

test.each([
  ['the opened row', 'same', { NO: 2, NAME: 'new' }],
  ['a copy of it that the lock answered', 'copy', { NO: 2, NAME: 'new' }],
  ['none when it is gone', 'gone', undefined],
])('the saved row goes into %s, and the grid has nothing left to save', (_, from, expected) => {
  const other = { NO: 1, NAME: 'one' };
  const row = { NO: 2, NAME: 'two' };
  const view = orders(from === 'gone' ? [other] : [other, row]);
  // Another row has a change waiting. The save of row 2 must leave that row the same object and
  // its change still to be saved.
  view.set.update(other, { NAME: 'waits' });
  // The form holds the key as the text "2" and the grid as the number 2; the row must be found all
  // the same.
  const { form } = make('updated', { NO: '2', NAME: 'new' }, { view, opened: from === 'copy' ? { ...row, NO: '2' } : row });
  form.submit();
  sent[0].store({ NO: 2 });
  expect(view.set.rows[1]).toEqual(expected);
  expect(view.set.rows[0]).toBe(other);
  expect(waiting(view)).toEqual([other]);
});

test('a new row whose default key stands in the grid already is added, not written over the other row', () => {
  const view = orders([{ NO: 1, NAME: 'one' }]);
  // The opened row carries the default key 1, which belongs to a stored row, while the user has
  // entered 5. Looking for the opened key would hit the wrong row.
  const { form } = make('inserted', { NO: 5, NAME: 'new' }, { view, opened: { NO: 1 } });
  form.submit();
  sent[0].store();
  expect(view.set.rows).toEqual([
    { NO: 1, NAME: 'one' },
    { NO: 5, NAME: 'new' },
  ]);
});

test('new detail rows take the master values that are known, and go with the master once', () => {
  const detail = lines();
  // An empty text counts as missing, so the master's "A9" takes its place.
  detail.append({ LINE: 1, NO: '' });
  const { form, options } = make('inserted', { NO: 'A9' }, { details: [detail] });
  // endDetails must set `collects` before it asks the grids to end their edits; in the other order
  // this would answer false and nothing would be sent.
  detail.endEdit = () => !!options.collects; // while it collects, it saves nothing on its own
  form.submit();
  expect(sent[0].sets.map(({ table, inserted }) => [table, inserted])).toEqual([
    ['ORDERS', [{ NO: 'A9' }]],
    ['LINES', [{ LINE: 1, NO: 'A9' }]],
  ]);
  sent[0].store();
  expect([waiting(detail), options.collects]).toEqual([[], false]);
});

/** An order with these lines, each as its number and what is to be delivered of it. */
function makeDeep(...details: [LINE: number, weight?: number][]) {
  const [detail, view] = [lines(), orders()];
  for (const [LINE, WEIGHT] of details) {
    const line = { LINE };
    detail.append(line);
    // Parcels hang on the line object itself, not in a grid of their own, and belong to it by both
    // NO and LINE.
    if (WEIGHT) keepDetails(line, [{ table: 'PARCELS', inserted: [{ WEIGHT }], relationKeys: 'NO,LINE;NO,LINE' }]);
  }
  return { detail, view, ...make('inserted', { NAME: 'a' }, { view, details: [detail] }) };
}
/** Each request as its rows: new ones after "+", changed ones after "*". */
const requests = (): string[] =>
  sent.map(({ sets }) => {
    const told = (sign: string, rows: Row[] = []): string[] => rows.map(({ WEIGHT, LINE }) => `${sign}${WEIGHT ?? LINE ?? 'order'}`);
    return sets.flatMap(({ inserted, updated }) => [...told('+', inserted), ...told('*', updated)]).join(' ');
  });

test.each<[what: string, details: [number, number?][], requests: string[]]>([
  ['one line with parcels', [[1, 30]], ['+order +1 +30']],
  ['lines without any', [[1], [2]], ['+order +1 +2']],
  ['a line with parcels and one without', [[1, 30], [2]], ['+order +2', '+1 +30']],
  [
    'several lines with parcels',
    [
      [1, 30],
      [2, 40],
    ],
    ['+order +1 +30', '+2 +40'],
  ],
])('goes out in as few requests as tell the server which line a parcel belongs to: %s', (_what, details, expected) => {
  const { form, detail, view } = makeDeep(...details);
  form.submit();
  // The length is read anew in each round, because storing one request may send the next.
  for (let at = 0; at < sent.length; at += 1) sent[at].store({ NO: 7 });
  expect([requests(), waiting(detail), waiting(view)]).toEqual([expected, [], []]);
});

test('when only a part could be stored the record stays locked, what is not stored is marked, and goes out once', () => {
  Object.assign(globalThis, { locale: { partlySaved: 'the rest is saved' } });
  const { form, detail, view, options, page, fields } = makeDeep([1, 30], [2, 40], [3, 50]);
  form.submit();
  sent[0].store({ NO: 7 });
  sent[1].refuse('full');
  expect(server.showError).toHaveBeenCalledWith({ responseText: 'full\nthe rest is saved' });
  // The order is stored by now, so the form goes on as "updated" and locks the row under the key 7
  // that it has just been given.
  expect([options.status, form.saving, page.lock.mock.calls.map(([row]) => row)]).toEqual(['updated', false, [{ NAME: 'a', NO: 7 }]]);
  expect(detail.set.rows.map((row) => reasonFor(row)?.text)).toEqual([undefined, 'full', 'full']);
  fields.NO = 7;
  form.submit();
  sent[2].refuse('no');
  form.submit();
  for (const at of [3, 4]) sent[at].store();
  expect(requests()).toEqual(['+order +1 +30', '+2 +40', '*order +2 +40', '*order +2 +40', '+3 +50']);
  expect(sent[4].sets.map(({ inserted }) => inserted)).toEqual([[{ NO: 7, LINE: 3 }], [{ NO: 7, LINE: 3, WEIGHT: 50 }]]);
  expect([view.set.rows.length, waiting(detail), waiting(view), detail.set.rows.some(reasonFor)]).toEqual([1, [], [], false]);
});

test('a grid that does not save at once keeps the row with its details, new until it is stored', () => {
  const view = orders([], false);
  const detail = lines();
  detail.append({ LINE: 1 });
  const first = make('inserted', { NAME: 'a' }, { view, details: [detail] });
  first.form.submit();
  expect([sent.length, first.page.hide.mock.calls.length]).toEqual([0, 1]);
  const [kept] = view.set.rows;
  expect(detailsOf(kept)).toMatchObject([{ table: 'LINES', inserted: [{ LINE: 1 }] }]);

  // The form is opened as "updated", but the row is still new to the server. The save must replace
  // the one waiting insert and not add an update beside it.
  const again = make('updated', { NAME: 'b' }, { view, details: [detail], opened: kept });
  expect(again.form.isNew).toBe(true);
  again.form.submit();
  expect(view.set.state.insertedRows).toEqual([{ NAME: 'b' }]);
  expect(view.set.state.updatedRows).toEqual([]);

  // This opened row is not in the grid, so there is no place to keep it; the form stays open and
  // says so.
  const gone = make('updated', { NAME: 'c' }, { view, opened: { NAME: 'x' } });
  gone.form.submit();
  expect([gone.page.hide.mock.calls.length, gone.page.refuse.mock.calls]).toEqual([0, [['Data is deleted']]]);
});

test('a save that a detail grid has under way comes first; when it fails, the form waits', () => {
  const detail = lines();
  const save = (): void => detail.set.saves.add({ requests: () => [detail.changes()], saved: (rows) => detail.accept(rows) });
  const { form } = make('updated', { NO: 7 }, { details: [detail], opened: { NO: 7 } });
  detail.append({ LINE: 1 });
  save();
  form.submit();
  // The form is already waiting for the grid's save, so this press must not line up a second save
  // of the record.
  form.submit();
  expect(sent).toHaveLength(1);
  sent[0].refuse('no');
  // The failed save of the lines ends the submission as well; the order goes out when the user
  // submits again.
  expect([sent.length, form.saving]).toEqual([1, false]);
  save();
  form.submit();
  sent[1].store();
  expect(sent.map(({ sets }) => sets.map(({ table }) => table))).toEqual([['LINES'], ['LINES'], ['ORDERS']]);
});

test('in "view" a confirmed form closes when the page agrees, and nothing else happens', () => {
  const agrees = vi.fn(() => false);
  const { form, page } = make('view', {}, { agrees });
  form.submit();
  expect(page.hide).not.toHaveBeenCalled();
  agrees.mockReturnValue(true);
  form.submit();
  expect([page.hide.mock.calls.length, sent.length]).toEqual([1, 0]);
});

test('a form that stays on screen shows the saved row with its details', () => {
  const { form, page, options } = make('inserted', { NAME: 'a' }, { stays: true });
  form.submit();
  sent[0].store({ NO: 7 });
  // The row shown is the one from the answer, with the NO that the server gave, not the one that
  // was read from the fields.
  expect(page.show).toHaveBeenCalledWith({ NAME: 'a', NO: 7 }, true);
  expect([options.status, page.hide.mock.calls.length]).toEqual(['view', 0]);
});

test('another family orders the steps otherwise and puts its own between them; a page leaves some out', () => {
  const { ask, validate, leaveView, save } = coreSteps;
  const { form } = make('view', {});
  const isValid = vi.fn(() => false);
  const page = { ...form.page, validate: isValid };
  // Here validate comes before leaveView and says no, so the form does not close. The next form
  // leaves the view first: it closes and its check does not run, which gives one call of each.
  new RecordForm(page, { ask, validate, leaveView, save }).submit();
  new RecordForm(page, coreSteps, ['ask', 'leaveView', 'validate']).submit();
  expect([isValid.mock.calls.length, vi.mocked(page.hide).mock.calls.length]).toEqual([1, 1]);
  // This step does not call next, so the chain ends there and save is not reached.
  const isThere = vi.fn();
  new RecordForm(make('inserted', {}).form.page, { ask, isThere, save }).submit();
  expect([isThere.mock.calls.length, sent.length]).toEqual([1, 0]);
});
