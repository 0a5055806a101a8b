// What users do in a grid, against the development server: each case tells which rows are stored at the end.
import { beforeEach, expect, it } from 'vitest';
import {
  add,
  edit,
  end,
  grid,
  idle,
  next,
  onScreen,
  press,
  reads,
  remove,
  requests,
  reset,
  START,
  saves,
  show,
  stored,
  told,
  type,
  until,
} from '../../../test/support/grid';
import { answered, arrived, hold, release, tell } from '../../../test/support/tell';

beforeEach(reset);

/**
 * Rows are written as number, name and stock: 1:a:10 is product 1, named a, with 10 in stock. The
 * count at the end catches a right result that took too many saves.
 */
type Story = [what: string, options: string, steps: () => unknown, stored: string, saves: number];

const AT_ONCE = 'autoApply:true';
const LATER = 'autoApply:false';

// Three new rows take two saves, not three: what is finished during a save shares a later one.
// Rows left unchanged, or added and deleted before any save, take none.
it.each<Story>([
  ['a changed row', AT_ONCE, () => [edit(0, 'a'), end()], '1:a:10 2:p2:20 3:p3:30', 1],
  ['a row that was opened and left as it was', AT_ONCE, () => [edit(0), edit(1), end()], START, 0],
  [
    'a row left by a click on another one',
    `${AT_ONCE},editOnEnter:true`,
    () => [edit(0, 'a'), $('#dg tbody td').last().trigger('click')],
    '1:a:10 2:p2:20 3:p3:30',
    1,
  ],
  ['a new row', AT_ONCE, () => [add('new'), end()], `${START} 4:new:`, 1],
  [
    'new rows, each added while the one before is on its way',
    AT_ONCE,
    () => [add('a'), end(), add('b'), end(), add('c'), end()],
    `${START} 4:a: 5:b: 6:c:`,
    2,
  ],
  ['nothing before it is told to', LATER, () => [edit(0, 'a'), end(), add('b'), end()], START, 0],
  ['all that waits, the row in edit included', LATER, () => [edit(0, 'a'), add('b'), press('Save')], '1:a:10 2:p2:20 3:p3:30 4:b:', 1],
  ['nothing while a row is at fault', LATER, () => [edit(0, 'a'), edit(1, ''), press('Save')], START, 0],
  [
    'a row changed twice, once',
    LATER,
    () => [edit(0, 'a'), end(), edit(0, 'b'), press('Save'), press('Save')],
    '1:b:10 2:p2:20 3:p3:30',
    1,
  ],
  ['a changed row that is deleted', LATER, async () => [edit(0, 'a'), end(), await remove(0), press('Save')], '2:p2:20 3:p3:30', 1],
  ['a new row that is deleted', LATER, async () => [add('a'), end(), await remove(3), press('Save')], START, 0],
  [
    'no new row that was given up before it passed its checks',
    AT_ONCE,
    () => [press('Add'), grid().datagrid('cancelEdit'), edit(0, 'a'), end()],
    '1:a:10 2:p2:20 3:p3:30',
    1,
  ],
])('stores %s', async (_what, options, steps, expected, count) => {
  await show(options);
  // Steps may return a plain list or a promise; await takes both.
  await steps();
  // Saves go on after the steps have returned, so nothing is compared before the grid is at rest.
  await idle();
  expect([await stored(), await saves()]).toEqual([expected, count]);
});

/** A save stays on its way until `release`. */
const busy = (): Promise<void> => hold('mode=update');
/**
 * A refused save counts as well: a row refused once and then stored makes 2. It must be set up
 * before the change that is to meet it.
 */
const refuse = (): Promise<unknown> => next({ title: 'Stock is being counted' });

it.each<Story>([
  [
    'a row once that was refused and is saved again',
    LATER,
    async () => {
      await refuse();
      add('a');
      press('Save');
      await told('Stock is being counted');
      // The refused row still waits, so the same button sends it again, and it is stored once, as
      // number 4.
      press('Save');
    },
    `${START} 4:a:`,
    2,
  ],
  [
    'later rows without the one that was refused, which is marked until it is mended',
    AT_ONCE,
    async () => {
      const marked = (): string[] =>
        $('.is-unstored')
          .get()
          .map(({ title }) => title);
      await refuse();
      edit(0, 'a');
      end();
      await told('Stock is being counted');
      edit(1, 'b');
      end();
      await idle();
      // The second save carried row 2 alone. Row 1 keeps its change and its sign, with the
      // server's message as the title, but is not stored.
      expect([marked(), await stored()]).toEqual([['Stock is being counted'], '1:p1:10 2:b:20 3:p3:30']);
      // Changing the marked row again lets it go along once more. That makes three saves: the
      // refused one, the one for b and this one.
      edit(0, 'c');
      end();
      await idle();
      expect(marked()).toEqual([]);
    },
    '1:c:10 2:b:20 3:p3:30',
    3,
  ],
  [
    'a new row once that is edited before its number has arrived',
    AT_ONCE,
    async () => {
      await busy();
      add('a');
      end();
      // The row is opened while its insertion is held, so it has no number from the server yet.
      edit(3, 'b');
      await release();
      await idle();
      // The number must reach the row in edit without overwriting what was typed. The second save
      // then changes row 4; taken for another new row, it would add a fifth.
      expect([$('.in-edit [data-field=ProductID]').text(), $('.in-edit [data-field=ProductName] input').val()]).toEqual(['4', 'b']);
      end();
    },
    `${START} 4:b:`,
    2,
  ],
  [
    'a change that was made during a save of the same row',
    LATER,
    async () => {
      await busy();
      edit(0, 'a');
      press('Save');
      // This is typed while a is on its way. The answer for a must not count b as saved, or the
      // last press would have nothing to send.
      edit(0, 'b');
      end();
      await release();
      await idle();
      press('Save');
    },
    '1:b:10 2:p2:20 3:p3:30',
    2,
  ],
  [
    'a change whose rows are read anew while it is on its way, and the next one beside it',
    AT_ONCE,
    async () => {
      await busy();
      edit(0, 'a');
      end();
      // This read is asked for while the save is held, so it may bring the old name; the change
      // under way has to survive it.
      grid().datagrid('load');
      await release();
      await idle();
      edit(0);
      // The unit is not among the compared values. It only causes a second save, which must not
      // put the old name back.
      type('Unit', 'crate');
      end();
    },
    '1:a:10 2:p2:20 3:p3:30',
    2,
  ],
  [
    'a new row that is deleted while it is on its way, and nothing of it stays',
    AT_ONCE,
    async () => {
      await busy();
      add('a');
      end();
      // The insertion is already on its way and cannot be called back, so a second save has to
      // delete the row. One deleted before it was sent needs no save at all.
      await remove(3);
      await release();
    },
    START,
    2,
  ],
  [
    'a row that the server does not let go, and later changes go without that deletion',
    AT_ONCE,
    async () => {
      await refuse();
      await remove(1);
      await told('Stock is being counted');
      // Row 2 is back after the refusal. If its deletion went along with this change, it would be
      // missing from the stored rows.
      edit(0, 'a');
      end();
    },
    '1:a:10 2:p2:20 3:p3:30',
    2,
  ],
])('stores %s', async (_what, options, steps, expected, count) => {
  await show(options);
  await steps();
  await idle();
  expect([await stored(), await saves()]).toEqual([expected, count]);
  // Stricter than the stories above: the screen must agree with the server too, and no change may
  // be left waiting.
  expect([onScreen(), grid().datagrid('getChangedDatas')]).toEqual([expected, []]);
  // The stock adds up to 10 + 20 + 30 in each of these stories, as new rows have none; a row
  // counted twice or lost would change the total.
  expect($('#dg > tfoot > tr > [data-field=UnitsInStock]').text()).toContain('60');
});

const sortByName = (): void => $('#dg th').eq(2).find('.sort-btn').get(0)?.click();

it('saves the row in edit before a click reads other rows, and reads only when that has succeeded', async () => {
  await show(AT_ONCE);
  edit(0, 'z');
  sortByName();
  // The name z puts product 1 last, which shows that the change was stored before the sorted rows
  // were read.
  await until(() => onScreen() === '2:p2:20 3:p3:30 1:z:10');
  await refuse();
  edit(0, 'x');
  sortByName();
  await told('Stock is being counted');
  // Position 0 now holds product 2. Two reads are the first one and the sorted one; the refused
  // save brought no third.
  expect([onScreen(), await reads()]).toEqual(['2:x:20 3:p3:30 1:z:10', 2]);
  // An empty name fails the check in the grid itself, so the row stays in edit and nothing is
  // read.
  edit(0, '');
  sortByName();
  await told('Name - This field is required.');
  expect([await reads(), $('#dg .in-edit').length]).toEqual([2, 1]);
});

it('reads again when the server stores fewer rows than it was given', async () => {
  await show(AT_ONCE);
  await next({ text: '[]' });
  add('a');
  end();
  await idle();
  // The second read follows the save that told of no stored row. It takes the added row off the
  // screen, since the server does not have it.
  expect([onScreen(), await stored(), await reads()]).toEqual([START, START, 2]);
});

it('deletes no row that somebody else holds, and gives back its own lock when the change is dropped', async () => {
  await show(`${LATER},recordLock:true`);
  await tell('lock', { user: 'anna', remoteName: 'sBasic.Products', row: { ProductID: 1 } });
  await remove(0);
  await told('Data is editing by other');
  await remove(1);
  await idle();
  // Product 1 stays because of the other user's lock. Product 2 is gone from the screen only, so
  // its lock must still be held.
  expect([onScreen(), await requests('mode', 'removerecordlock')]).toEqual(['1:p1:10 3:p3:30', 0]);
  grid().datagrid('load');
  await until(() => onScreen() === START);
  // Reading anew drops the deletion and gives back one lock, the grid's own.
  await until(async () => (await requests('mode', 'removerecordlock')) === 1);
  expect(await stored()).toBe(START);
});

it('reads no other rows over changes that wait for the user, but asks whoever wants the stored ones', async () => {
  await show(`${LATER},pagination:true,pageSize:2`);
  edit(0, 'a');
  // Sorting and turning the page would both replace the changed row, so both are turned down and
  // the count of reads stays at 1.
  for (const go of [sortByName, () => $('.pagination [value=2]').get(0)?.click()]) {
    go();
    await told('Please save data first');
  }
  expect([onScreen(), await reads()]).toEqual(['1:a:10 2:p2:20', 1]);
  $('.pagination [value=reload]').get(0)?.click();
  await told('Your changes are not saved. Read the rows anew without them?');
  await until(() => onScreen() === '1:p1:10 2:p2:20');
  expect([grid().datagrid('getChangedDatas'), await stored()]).toEqual([[], START]);
});

it('stays on its page when another one could not be read', async () => {
  await show(`${LATER},pagination:true,pageSize:1`);
  await tell('next', { match: 'page=2', title: 'The server is busy' });
  const turn = (): void => $('.pagination [value=next]').get(0)?.click();
  turn();
  await told('The server is busy');
  // With one row a page, p2 is page 2. Had the failed read left the grid on page 2, this press
  // would ask for page 3.
  turn();
  await until(() => onScreen() === '2:p2:20');
});

it('shows the newest answer, and stays covered until it is there', async () => {
  await show(LATER);
  await hold("'p1'");
  grid().datagrid('setWhere', "ProductName='p1'");
  // The first read must have reached the server before the second is sent, so that the held answer
  // is truly the older one.
  await arrived();
  grid().datagrid('setWhere', "ProductName='p2'");
  await idle();
  expect(onScreen()).toBe('2:p2:20');
  await release();
  // Without this wait the last check could pass before the late answer had come in.
  await answered("'p1'");
  expect(onScreen()).toBe('2:p2:20');
});
