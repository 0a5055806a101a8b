// What becomes of changes that wait: how they join, what goes out of them, and which kept answers are still good.
import { describe, expect, it } from 'vitest';
import type { Row } from '../../data/records';
import { type Change, type Entry, join, type Mark, replace, withWaiting } from './entries';
import { isOfToday, isStillTrue, timeText } from './fresh';
import { settled, stepFor } from './step';

/**
 * All builders below share this table and the owner in `base`. Tests vary the key, `entry`,
 * `owner` or `source` of a change to show what decides whether two changes belong together.
 */
const source = { remoteName: 'sBasic.Customers', tableName: 'Customers' };
const base = { owner: 'demo', place: 'p', source, address: '/save', keys: ['ID'], masters: [], mark: undefined };
/**
 * A new row counts every column it was given as a field. `more` is spread last, so a test can
 * override anything here, such as `entry`, `mark` or the whole `source`.
 */
const added = (row: Row, more: Partial<Change> = {}): Change => ({ ...base, kind: 'inserted', row, fields: Object.keys(row), ...more });
/**
 * `row` may carry more columns than were changed; only those named in `fields` count. In the first
 * case below the second edit has Name 'old' but names City alone, so Name 'a' stays.
 */
const edited = (row: Row, fields: string[], more: Partial<Change> = {}): Change => ({ ...base, kind: 'updated', row, fields, ...more });
/**
 * A deletion names no fields of its own. Where it joins a waiting entry, that entry's row and
 * fields remain, as in the expected 'ID,Name' below.
 */
const deleted = (row: Row, more: Partial<Change> = {}): Change => ({ ...base, kind: 'deleted', row, fields: [], ...more });

/**
 * The id offered for an entry is the index of its change, as text. A change that joins an earlier
 * entry leaves its own index unused: with three changes where the second joins the first, the ids
 * are '0' and '2'.
 */
const joined = (...changes: Change[]): Entry[] => changes.reduce<Entry[]>((all, change, at) => join(all, change, `${at}`), []);
/**
 * Marks, masters, owners and `from` are left out, so the expected lists don't check them. Fields
 * become one string, which makes their order count.
 */
const said = (entries: readonly Entry[]): unknown[] => entries.map(({ id, kind, row, fields }) => [id, kind, row, fields.join()]);

/**
 * The mark of a new row that was sent while its ID was still empty. It may be stored under a
 * number nobody here knows, so a deletion can't simply drop it.
 */
const lost: Mark = { doubt: { keys: 'ID', ids: [], sent: { ID: '', Name: 'a' } } };
/** `entry` is that of a master that waits itself. */
const details = (master: Row, entry?: string): Partial<Change> => ({
  source: { remoteName: 'sBasic.Visits', tableName: 'Visits' },
  masters: [{ ...source, keys: ['ID'], row: master, entry }],
});

describe('changes of one record are one entry', () => {
  // Each case lists changes in the order they are made, then the entries left, whose order counts
  // too: a deletion moves behind the detail entered below its record. In the case of changing
  // back, records 1 and 2 take turns. Name of record 1 goes from 'old' to 'slip' and back, so
  // entry '0' vanishes; record 2 has a mark, so entry '1' stays and still sends City 'old'.
  it.each<[string, Change[], unknown[]]>([
    [
      'edits keep all fields that were changed, and only those',
      [edited({ ID: 1, Name: 'a', City: 'x' }, ['Name']), edited({ ID: '1', Name: 'old', City: 'y' }, ['City'])],
      [['0', 'updated', { ID: 1, Name: 'a', City: 'y' }, 'Name,City']],
    ],
    [
      'a new row stays new, and is not the record that has its number',
      [added({ ID: 1, Name: 'a' }), edited({ ID: 1, Name: 'b' }, ['Name'], { entry: '0' }), edited({ ID: 1, Name: 'c' }, ['Name'])],
      [
        ['0', 'inserted', { ID: 1, Name: 'b' }, 'ID,Name'],
        ['2', 'updated', { ID: 1, Name: 'c' }, 'Name'],
      ],
    ],
    [
      'one that another window has sent meanwhile is looked for there',
      [edited({ ID: '', Name: 'b', City: 'x' }, ['Name'], { entry: 'gone', mark: lost })],
      [['0', 'inserted', { ID: '', Name: 'b', City: 'x' }, 'ID,Name,City']],
    ],
    [
      'one without its key is known by its entry',
      [added({ ID: '', Name: 'a' }), added({ ID: '', Name: 'a' }), edited({ ID: '', Name: 'b' }, ['Name'], { entry: '1' })],
      [
        ['0', 'inserted', { ID: '', Name: 'a' }, 'ID,Name'],
        ['1', 'inserted', { ID: '', Name: 'b' }, 'ID,Name'],
      ],
    ],
    [
      'nothing is left of a new row that is deleted, nor of its details',
      [added({ ID: 1 }), added({ No: '' }, details({ ID: 1 }, '0')), deleted({ ID: 1 }, { entry: '0' })],
      [],
    ],
    [
      'but one that may be on the server is to be deleted there',
      [added({ ID: '', Name: 'a' }, { mark: lost }), deleted({ ID: '' }, { entry: '0' })],
      [['0', 'deleted', { ID: '', Name: 'a' }, 'ID,Name']],
    ],
    [
      'a deletion goes out after what was entered below its record',
      [edited({ ID: 1, Name: 'a' }, ['Name']), added({ No: '' }, details({ ID: 1 })), deleted({ ID: 1 })],
      [
        ['1', 'inserted', { No: '' }, 'No'],
        ['0', 'deleted', { ID: 1, Name: 'a' }, 'Name'],
      ],
    ],
    [
      'a deleted record that is entered anew is changed',
      [deleted({ ID: 1, Name: 'a' }), added({ ID: 1, Name: 'b' })],
      [['0', 'updated', { ID: 1, Name: 'b' }, 'ID,Name']],
    ],
    [
      'nothing is left of what was changed back, unless it may have gone out',
      ['Name', 'City', 'Name', 'City'].map((name, at) =>
        edited({ ID: 1 + (at % 2), [name]: at > 1 ? 'old' : 'slip' }, [name], {
          from: { [name]: at > 1 ? 'slip' : 'old' },
          mark: name === 'City' ? { before: {} } : undefined,
        }),
      ),
      [['1', 'updated', { ID: 2, City: 'old' }, 'City']],
    ],
    [
      'another user, and another table, have entries of their own',
      [edited({ ID: 1 }, ['Name']), deleted({ ID: 1 }, { owner: 'anna' }), deleted({ ID: 1 }, details({ ID: 2 }))],
      [
        ['0', 'updated', { ID: 1 }, 'Name'],
        ['1', 'deleted', { ID: 1 }, ''],
        ['2', 'deleted', { ID: 1 }, ''],
      ],
    ],
  ])('%s', (_name, changes, entries) => expect(said(joined(...changes))).toEqual(entries));
});

describe('what goes out', () => {
  // City 'Ulm' is in the row but not in `fields`. With 'Kiel' stored, the step must send ID and
  // Name alone, or it would overwrite a city that nobody changed here.
  const edit = { ...edited({ ID: 1, Name: 'new', City: 'Ulm' }, ['Name']), id: '0' };
  // An edit that went out with its answer unknown. A stored 'old' means it didn't arrive and is
  // sent again, 'new' means it did, and a third value means somebody else has written since.
  const mark = { before: { Name: 'old' }, sent: { Name: 'new' } };
  const fresh = { ...added({ ID: 1, Name: 'a' }), id: '0' };
  // The third column is the record as the server has it now, undefined if there is none. The
  // result either sends a row or ends with a reason. A deletion sends the stored row, and compares
  // it with what was seen only if the entry has `from`.
  it.each<[string, Entry, Row | undefined, unknown]>([
    [
      'the changed fields alone, with the keys of their record',
      edit,
      { ID: 1, Name: 'old', City: 'Kiel' },
      { send: 'updated', row: { ID: 1, Name: 'new' } },
    ],
    ['nothing that stands there as wanted', edit, { ID: 1, Name: 'new' }, { end: 'done' }],
    ['no edit of a record that has gone', edit, undefined, { end: 'gone' }],
    ['an edit once more that has not arrived', { ...edit, mark }, { ID: 1, Name: 'old' }, { send: 'updated', row: { ID: 1, Name: 'new' } }],
    [
      'no older edit over what somebody has written since',
      { ...edit, from: { Name: 'old' } },
      { ID: 1, Name: 'newer' },
      { end: 'changed' },
    ],
    [
      'no edit over what somebody has written since, after a request without an answer',
      { ...edit, mark },
      { ID: 1, Name: 'newer' },
      { end: 'changed' },
    ],
    [
      'what was changed after the edit that has arrived',
      { ...edit, row: { Name: 'last' }, mark },
      { Name: 'new' },
      { send: 'updated', row: { Name: 'last' } },
    ],
    ['a new row', fresh, undefined, { send: 'inserted', row: { ID: 1, Name: 'a' } }],
    ['no new row over another', fresh, { ID: 1, Name: 'b' }, { end: 'exists' }],
    ['a deletion', { ...deleted({ ID: 1 }), id: '0' }, { ID: 1, Name: 'b' }, { send: 'deleted', row: { ID: 1, Name: 'b' } }],
    [
      'no deletion of what somebody has changed since it was seen',
      { ...deleted({ ID: 1, Name: 'a' }, { from: { ID: 1, Name: 'a' } }), id: '0' },
      { ID: 1, Name: '' },
      { end: 'changed' },
    ],
    ['no deletion of what has gone', { ...deleted({ ID: 1 }), id: '0' }, undefined, { end: 'done' }],
  ])('%s', (_name, entry, stored, step) => expect(stepFor(entry, stored)).toEqual(step));
});

it('a new row that went out without an answer becomes what is still to be done for it', () => {
  const tried = { ...added({ ID: '', Name: 'a' }), id: '0', mark: lost };
  const stored = { ID: 7, Name: 'a', City: 'x' };
  // Stored just as sent, nothing is left to do; not found, the mark goes. In the third, 'a' was
  // sent but 'c' is wanted by now, so the insert turns into an update of record 7 with Name alone.
  // `?? tried` would still be an insert and fail the comparison.
  expect([
    settled(tried, stored),
    settled(tried)?.mark,
    said([settled({ ...tried, row: { ID: '', Name: 'c' } }, stored) ?? tried]),
  ]).toEqual([undefined, undefined, [['0', 'updated', { ID: 7, Name: 'c', City: 'x' }, 'Name']]]);
  // A deletion of a row that never arrived is finished. If it did arrive, the entry takes over the
  // stored row, and with it the number 7 needed to delete it.
  expect([settled({ ...tried, kind: 'deleted' }), settled({ ...tried, kind: 'deleted' }, stored)?.row]).toEqual([undefined, stored]);
});

it('what is below a new row goes with it: under its new number, then to its record', () => {
  // Only the detail has a column No, which is how it is found among the entries.
  const below = (entries: readonly Entry[]): unknown =>
    entries.find(({ row }) => 'No' in row)?.masters.map(({ row, entry }) => [row.ID, entry]);
  // The detail is tied to its master by entry '0', not by number, so changing the master's ID from
  // 1 to 2 must reach the copy of the master's row that the detail keeps.
  const entries = joined(added({ ID: 1 }), added({ No: '' }, details({ ID: 1 }, '0')), edited({ ID: 2 }, ['ID'], { entry: '0' }));
  // Returning undefined removes the master's entry. The detail then refers to the stored record 3
  // and no longer to an entry.
  const sent = replace(entries, '0', () => undefined, { row: { ID: 3 }, isStored: true });
  expect([below(entries), below(sent), sent.length]).toEqual([[[2, '0']], [[3, undefined]], 1]);
});

it('rows are shown with what waits for them, new ones on the first page and under their own master', () => {
  const rows = [
    { ID: 1, Name: 'a', City: 'x' },
    { ID: 2, Name: 'b' },
    { ID: 3, Name: 'c' },
  ];
  // The last row belongs to Visits, so it must not turn up among the customers, though it waits in
  // the same list.
  const entries = joined(
    edited({ ID: 1, Name: 'new', City: 'old' }, ['Name']),
    deleted({ ID: 2 }),
    added({ ID: '', Name: 'd' }),
    added({ ID: 9 }, details({ ID: 1 })),
  );
  // Edits and deletions apply on whatever page their record is; the page number matters only for
  // new rows.
  const shown = (page: number): Row[] => withWaiting(rows, entries, { source, keys: ['ID'], page }).map(({ row }) => row);
  // City stays 'x' as the server gave it, since the edit named only Name.
  expect(shown(1)).toEqual([
    { ID: 1, Name: 'new', City: 'x' },
    { ID: 3, Name: 'c' },
    { ID: '', Name: 'd' },
  ]);
  expect(shown(2)).toEqual([
    { ID: 1, Name: 'new', City: 'x' },
    { ID: 3, Name: 'c' },
  ]);
  // `master` is the JSON text of the master's key values. The waiting detail has the number 1
  // there, yet has to match the text "1".
  const under = (master: string): number =>
    withWaiting([], entries, { ...details({}), source: details({}).source ?? source, keys: ['No'], page: 1, master }).length;
  expect(['["1"]', '["2"]'].map(under)).toEqual([1, 0]);
});

describe('a kept answer is good', () => {
  // Without a zone the text is read as local time, so the results don't depend on where the tests
  // run.
  const at = (text: string): Date => new Date(text);
  // The calendar day alone decides, not the hours passed: 23:00 is still good, midnight is not. A
  // day later than now is no good either.
  it.each([
    ['20260410', '2026-04-10T23:00', true],
    ['20260409', '2026-04-10T00:00', false],
    ['20260401', '2026-03-15T12:00', false],
    ['20251231', '2026-01-01T00:00', false],
    ['', '2026-01-01T00:00', false],
  ])('for a day: %s on %s', (stored, now, good) => expect(isOfToday(stored, at(now))).toBe(good));

  // Hours, minutes and seconds may lack their leading zero, so comparing the plain texts would go
  // wrong. The same second is still good, one second later isn't, and a text that is no time never
  // is.
  it.each([
    ['2026-04-10 9:5:0', '2026-04-10 09:05:00', true],
    ['2026-04-10 9:5:0', '2026-04-10T09:05:01', false],
    ['2026-04-10 9:5:0', 'never', false],
    ['2026-04-10 9:5:0', '', false],
  ])('until the rows change: %s, changed %s', (stored, latest, good) => expect(isStillTrue(stored, latest)).toBe(good));

  // The two modes give the two forms used as stored values above: a bare day, and a time whose
  // date is padded with zeros while its hours, minutes and seconds are not.
  it('with the time as page scripts know it', () =>
    expect(['daily', 'smart'].map((mode) => timeText(mode, at('2026-04-05T09:05:07')))).toEqual(['20260405', '2026-04-05 9:5:7']));
});
