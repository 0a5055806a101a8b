// The rows of a table, edited in place and saved together.
import { beforeEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { answer, idle, messages, openEditor, press, resetServer, rows, sent, typeInto, until } from '../../../test/support/console';
import { withKeys } from '../../../test/support/keys';
import { tell } from '../../../test/support/tell';
import { editor } from '../../designer/support/control';
import './table';

const query = (sql: string): Promise<Record<string, unknown>[]> => tell('query', { sql });
/**
 * The short wait before idle lets the save get as far as its request. Otherwise idle could find
 * nothing under way and return too early.
 */
const save = async (element: JQuery): Promise<void> => {
  editor('table', element, 'save');
  await Promise.resolve();
  await idle();
};
const open = () => openEditor('table', { id: 'T', type: 'table' });

// The rows hold null, empty text, a line break and a zero, which are easily taken for one another.
// The unique index gives each row a key by which it can be found.
beforeEach(async () => {
  await resetServer();
  for (const sql of [
    'create table T (ID integer not null, NAME text, NOTE text)',
    'create unique index T_KEY on T (ID)',
    "insert into T values (1, 'a', null), (2, '', 'two\nlines'), (3, 'c', 0)",
  ])
    await query(sql);
});

it('a touched row is stored as it was typed, and all else stays what it was, to the letter', async () => {
  const before = await query('select * from T');
  const { element, told } = await open();
  // Null is shown as NULL and empty text as nothing, so the two can be told apart on screen.
  expect(rows(element)).toEqual(['1:a:NULL', '2::two\nlines', '3:c:0']);
  element.find('tbody > tr').eq(1).children().last().trigger('click');
  // A row that is added and deleted again leaves no change: the editor reports itself saved, and
  // the save below sends no request.
  press('Add', element);
  press('Delete', element);
  expect(told()).toBe('*.');
  await save(element);
  expect([await query('select * from T'), await sent('save')]).toEqual([before, []]);
  // This changes the key itself, so the row has to be found by the old value 1 while 7 is stored.
  typeInto(element, 0, 0, '7');
  typeInto(element, 1, 1, 'b');
  typeInto(element, 1, 2, 'three\nlines');
  await save(element);
  expect(told()).toBe('*.*.');
  expect(await query('select * from T order by rowid')).toEqual([
    { ID: 7, NAME: 'a', NOTE: null },
    { ...before[1], NAME: 'b', NOTE: 'three\nlines' },
    before[2],
  ]);
});

it('after new rows the keys that the server gave them are there; one that it refuses waits with all others', async () => {
  const { element } = await open();
  press('Add', element);
  typeInto(element, 3, 1, 'd');
  await save(element);
  // No ID was typed. The server gave 4, the next after 3, and the grid has to show it, since later
  // changes to this row need it.
  await until(() => rows(element)[3] === '4:d:NULL');
  // The ID takes numbers only. The refusal holds back the good change to row 0 too, and both go
  // out once 40 is typed.
  typeInto(element, 3, 0, 'x');
  typeInto(element, 0, 1, 'A');
  editor('table', element, 'save');
  await answer('takes a number');
  typeInto(element, 3, 0, '40');
  await save(element);
  expect((await query('select ID, NAME from T')).map(({ ID, NAME }) => `${ID}${NAME}`).join(' ')).toBe('1A 2 3c 40d');
});

withKeys('after a save the keyboard is at the row in which it was, wherever that stands now, and at none when it has gone', async () => {
  // Adds the IDs 10 to 90, which makes 84 rows, more than one page of 50.
  await query('with recursive n(i) as (select 10 union all select i + 1 from n where i < 90) insert into T select i, i, i from n');
  const { element } = await open();
  const here = (): string => `${document.activeElement?.closest('tbody tr')?.textContent}`;
  press('Add', element);
  typeInto(element, 50, 1, 'new');
  await save(element);
  // The new row was at the end of page one, but with ID 91 it belongs to page two, and the
  // keyboard has to follow it there.
  await until(() => here().endsWith('91newNULL'));
  await userEvent.keyboard('{F2}');
  typeInto(element, rows(element).length - 1, 1, 'newer');
  await query('delete from T where ID = 60');
  await save(element);
  // There were 85 rows with the new one. Without ID 60 there are 84, so page two holds 34 and the
  // row stands one place higher than before.
  await until(() => here().endsWith('91newerNULL') && rows(element).length === 34);
  expect(await query("select ID from T where NAME like 'new%'")).toEqual([{ ID: 91 }]);
  await query('delete from T where ID > 80');
  press('Refresh', element.find('[role=toolbar]'));
  // The IDs 81 to 91 are eleven rows, and 34 less 11 leaves 23. The keyboard's row is among those
  // that went, so no other row may get the focus in its place.
  await until(() => rows(element).length === 23);
  expect(document.activeElement?.closest('tbody')).toBeNull();
});

withKeys('it is at a new row also when the server writes dates and numbers in a way of its own', async () => {
  await query('alter table T add column SINCE datetime');
  await query('alter table T add column PRICE float');
  const { element } = await open();
  press('Add', element);
  // The server gives these back as 2026-03-01 and 1.5. A search for the very text that was typed
  // would not find the row.
  typeInto(element, 3, 3, '2026/3/1');
  typeInto(element, 3, 4, '1.50');
  await save(element);
  const here = (): string => `${document.activeElement?.closest('tbody tr')?.textContent}`;
  await until(() => here().includes('2026-03-01') && here().endsWith('1.5'));
});

it('after Refresh a selected row stays the very same one, beside others of that day, where the server gives rows no numbers', async () => {
  await query('alter table T add column SINCE datetime');
  const { element } = await open();
  const read = async (...times: string[]): Promise<void> => {
    // Puts a made-up answer in place of the next read: rows without an ID that have the same name
    // and day and differ only in their time.
    await tell('next', { match: 'mode=load', text: JSON.stringify(times.map((time) => ({ NAME: 'a', SINCE: `2026-03-01 ${time}` }))) });
    press('Refresh', element.find('[role=toolbar]'));
    await until(() => rows(element).length === times.length);
  };
  await read('00:00:00', '08:00:00');
  element.find('tbody > tr').eq(0).children().last().trigger('click');
  // The selected row, 00:00:00, moves from index 0 to index 1. Delete must take that one and not
  // 07:00:00, which now stands first.
  await read('07:00:00', '00:00:00', '08:00:00');
  press('Delete', element);
  // Cuts out the hour: the last eight characters are the time, such as 07:00:00, and the first two
  // of these are 07.
  expect(rows(element).map((row) => row.slice(-8, -6))).toEqual(['07', '08']);
});

it('a save without an answer may have been done: new rows go out again only when the user wants that', async () => {
  const { element, told } = await open();
  press('Add', element);
  typeInto(element, 3, 1, 'd');
  await tell('next', { match: 'mode=save', lose: true });
  editor('table', element, 'save');
  // The second save comes while the first is under way and must not send the row twice; one
  // request is counted below.
  editor('table', element, 'save');
  await answer('may have been saved');
  expect([(await sent('save')).length, told()]).toEqual([1, '*']);
  editor('table', element, 'save');
  // The row may be stored already, so a further save asks first, and Cancel sends nothing.
  await answer('Save them again all the same?', 'Cancel');
  press('Refresh', element.find('[role=toolbar]'));
  // The read shows that the row was stored after all, as number 4. It waits no longer, and the
  // editor counts as saved.
  await until(() => rows(element)[3] === '4:d:NULL');
  expect([(await sent('save')).length, told()]).toEqual([1, '*.']);
});

it('what is changed back after a save without an answer is stored, and what others have changed beside it stays', async () => {
  const { element } = await open();
  typeInto(element, 0, 0, '7');
  typeInto(element, 0, 1, 'slip');
  await tell('next', { match: 'mode=save', lose: true });
  editor('table', element, 'save');
  await answer('may have been saved');
  // Finds the row only because the lost save was done: it is called 'slip' by now.
  await query("update T set NOTE = 'by others' where NAME = 'slip'");
  // Both cells get back what the editor read at first. The table has 7 and 'slip', so they are
  // still changes, and the row must be looked for under 7.
  typeInto(element, 0, 0, '1');
  typeInto(element, 0, 1, 'a');
  await save(element);
  // Only the two cells typed here were written, so the note of the others remains.
  await until(() => rows(element)[0] === '1:a:by others');
});

it('a column may be called like something that every object has', async () => {
  await query('alter table T add column constructor text');
  const { element } = await open();
  typeInto(element, 0, 1, 'A');
  // Only one row gets a value in this column. In the others a plain look-up by that name could
  // find what every object inherits, where null is expected.
  typeInto(element, 1, 3, 'C');
  press('Add', element);
  typeInto(element, 3, 1, 'd');
  await save(element);
  await until(() => rows(element).length === 4);
  // The new row is changed once more after its save, this time in that very column.
  typeInto(element, 3, 3, 'D');
  await save(element);
  expect(await query('select NAME, constructor C from T')).toEqual([
    { NAME: 'A', C: null },
    { NAME: '', C: 'C' },
    { NAME: 'c', C: null },
    { NAME: 'd', C: 'D' },
  ]);
});

it('a new row can be changed on, and deleted, also when it could not be read again after its save', async () => {
  const { element, told } = await open();
  for (const name of ['d', 'e']) {
    press('Add', element);
    typeInto(element, element.find('tbody > tr').length - 1, 1, name);
  }
  // The save itself goes through, and only the read after it fails. Both rows are stored then, but
  // the grid has not learnt their numbers.
  await tell('next', { match: 'mode=load', status: 500, text: 'Out of order' });
  editor('table', element, 'save');
  await answer('Out of order');
  // From here 'd' has to be sent as a change and 'e' as a deletion. Sent as new rows again they
  // would be stored twice.
  typeInto(element, 3, 1, 'D');
  element.find('tbody > tr').eq(4).children().last().trigger('click');
  press('Delete', element);
  await save(element);
  await until(() => told().endsWith('.') && rows(element)[3] === '4:D:NULL');
  // Three rows from the start and the one that was kept.
  expect(await query('select NAME from T')).toHaveLength(4);
});

it('a new row whose key is there already after a save without an answer is changed on', async () => {
  const { element, told } = await open();
  press('Add', element);
  // The key is typed here, so a second insert would meet the row that the lost save has stored.
  typeInto(element, 3, 0, '9');
  typeInto(element, 3, 1, 'd');
  await tell('next', { match: 'mode=save', lose: true });
  editor('table', element, 'save');
  await answer('No answer came');
  typeInto(element, 3, 1, 'D');
  editor('table', element, 'save');
  await answer('may be in the table already', 'Save again');
  // Saving again has changed the stored row instead of failing at its key.
  await until(() => told().endsWith('.') && rows(element)[3] === '9:D:NULL');
});

it('a new row that may have been stored goes when it is deleted', async () => {
  const { element, told } = await open();
  press('Add', element);
  typeInto(element, 3, 1, 'd');
  await tell('next', { match: 'mode=save', lose: true });
  editor('table', element, 'save');
  await answer('No answer came');
  // The grid could simply drop a row that it regards as new. Since it may be stored, the deletion
  // has to reach the server too.
  press('Delete', element);
  await save(element);
  await until(() => told().endsWith('.') && rows(element).length === 3);
  // The stored row has really gone, and not just its line on screen.
  expect(await query('select NAME from T')).toHaveLength(3);
});

it('while changes wait, the page stays; Refresh drops them', async () => {
  await query('with recursive n(i) as (select 10 union all select i + 1 from n where i < 90) insert into T select i, i, i from n');
  const { element } = await open();
  typeInto(element, 0, 1, 'A');
  element.find<HTMLElement>('[data-step=next]')[0].click();
  await answer('Please save data first');
  element.find('.pager-size').val('100').trigger('change');
  await answer('Please save data first');
  // The refused choice is taken back, so the box again shows the size of the page on screen.
  expect(element.find('.pager-size').val()).toBe('50');
  // Refresh is the way to give up what was typed: it asks nothing, and 'A' is replaced by the
  // stored 'a'.
  press('Refresh', element.find('[role=toolbar]'));
  await until(() => rows(element)[0] === '1:a:NULL');
  element.find<HTMLElement>('[data-step=next]')[0].click();
  // Page one holds 1, 2, 3 and the 47 rows from 10 to 56, so page two begins with 57.
  await until(() => rows(element)[0] === '57:57:57');
  expect(messages()).toBe('');
});

it('other columns come with Refresh, and without them the page of rows stays', async () => {
  await query('with recursive n(i) as (select 10 union all select i + 1 from n where i < 90) insert into T select i, i, i from n');
  const { element } = await open();
  element.find<HTMLElement>('[data-step=next]')[0].click();
  await until(() => rows(element)[0] === '57:57:57');
  typeInto(element, 0, 1, 'A');
  await save(element);
  await query("update T set NOTE = 'by others' where ID = 57");
  press('Refresh', element.find('[role=toolbar]'));
  // The same page comes back with fresh rows, showing both the saved 'A' and the note that
  // somebody else wrote.
  await until(() => rows(element)[0] === '57:A:by others');
  await query('alter table T rename column NOTE to REMARK');
  press('Refresh', element.find('[role=toolbar]'));
  // The new heading must appear without a jump to page one, which begins with ID 1.
  await until(() => element.find('th').text().includes('REMARK') && rows(element)[0] === '57:A:by others');
  // A save after the columns have changed has to work with the new names, without a trace of NOTE.
  typeInto(element, 0, 1, 'B');
  await save(element);
  await until(async () => (await query('select NAME from T where ID = 57'))[0].NAME === 'B');
});

it('definitions are saved for their table, and need the name of a column', async () => {
  await tell('reset', { user: 'demo' });
  const { element } = await openEditor('table', { id: 'Region', type: 'coldef' });
  press('Add', element);
  editor('table', element, 'save');
  // A definition without the name of its column is held back in the grid, so no request goes out.
  expect(await sent('save')).toEqual([]);
  element.find<HTMLInputElement>('.is-edited input').first().val('RegionID');
  await save(element);
  const [{ datas }] = await sent('save');
  // Only FIELD_NAME was typed. The table's name and the 'N' were filled in by the editor when the
  // row was added.
  expect(JSON.parse(datas)[0]).toMatchObject({
    table: 'coldef',
    inserted: [{ TABLE_NAME: 'Region', IS_KEY: 'N', FIELD_NAME: 'RegionID' }],
  });
});
