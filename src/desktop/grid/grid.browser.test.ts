// Lists of the office's pages: edited in place, with details under them, searched, totalled, exported.
import $ from 'jquery';
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  cells,
  choose,
  formMarkup,
  gridMarkup,
  idle,
  messages,
  next,
  press,
  query,
  reset,
  saves,
  sent,
  show,
  told,
  type,
  until,
} from '../../../test/support/desk';
import { withKeys } from '../../../test/support/keys';
import { arrived, hold, release, tell } from '../../../test/support/tell';
import type { Row } from '../../data/records';
import { call, start } from '../../kit/desktop/control';
import { page } from '../page';

/**
 * The cast adds the plug-in's method to the type, so that tests can call operations by name as the
 * scripts of a page do.
 */
const grid = (id = 'orders'): JQuery & { datagrid(operation: string, given?: unknown): unknown } => $(`#${id}`) as never;

/**
 * The order by number is what lets tests speak of rows by index: index 0 is order 1, index 2 is
 * order 3.
 */
const ORDERS = "remoteName:'sOrders.ORDERS',sort:'ORDER_NO',order:'asc'";
const COLUMNS = ["'ORDER_NO'", "'REMARK',editor:'textbox'"];
const LINES = gridMarkup('lines', "remoteName:'sOrders.ORDER_LINES',parentObject:'orders',autoApply:true", [
  "'LINE_NO'",
  "'PRODUCT_ID',editor:'textbox'",
]);
/**
 * `options` go behind those of `ORDERS`, `more` is markup that follows the list, such as its
 * details or a search form.
 */
const open = (options = '', more = '', columns = COLUMNS): Promise<void> =>
  show(gridMarkup('orders', `${ORDERS}${options && `,${options}`}`, columns) + more);

/**
 * Read from the database, not from the list: a remark that is merely waiting does not show here.
 * Compare it with `cells('orders')` to tell the two apart.
 */
const remarks = async (): Promise<string> =>
  (await query('select REMARK from ORDERS order by ORDER_NO')).map(({ REMARK }) => REMARK).join(' ');
const lines = async (): Promise<string> =>
  (await query('select * from ORDER_LINES order by ORDER_NO, LINE_NO'))
    .map((row) => `${row.ORDER_NO}:${row.LINE_NO}:${row.PRODUCT_ID}`)
    .join(' ');

// Order 3 has no lines, while orders 1 and 2 have one each with different products, so the product
// alone tells whose lines a list shows. The statements run one after the other, and the lines go
// before the orders that they belong to.
beforeEach(async () => {
  await reset();
  for (const sql of [
    'delete from ORDER_LINES',
    'delete from ORDERS',
    "insert into ORDERS (ORDER_NO, REMARK) values (1, 'a'), (2, 'b'), (3, 'c')",
    'insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID) values (1, 1, 1), (2, 1, 2)',
  ])
    await query(sql);
});

withKeys('new rows below a new row are stored with it, each below its own', async () => {
  await open('', LINES);
  for (const name of ['d', 'e']) {
    press('orders', 'insert_row');
    await userEvent.keyboard(`${name}{Enter}`);
    await idle();
    // Of the two new orders just the second gets a line. Were it stored with the wrong one, it
    // would read `4:1:4` in the end instead of `5:1:4`.
    if (name === 'd') continue;
    press('lines', 'insert_row');
    await userEvent.keyboard('4{Enter}');
    await idle();
  }
  // The line has no number yet, and no save has gone out although its list has `autoApply`: it
  // waits for its order, which waits for `submit`.
  expect([cells('lines'), await saves()]).toEqual([':4', 0]);
  // Another order can't be chosen while the new ones wait, as its lines would take the place of
  // the one that has just been entered.
  choose('orders', 0);
  await told('save data first');
  press('orders', 'submit');
  await until(async () => (await saves()) === 2);
  await idle();
  expect([await remarks(), await lines(), cells('orders')]).toEqual(['a b c d e', '1:1:1 2:1:2 5:1:4', '1:a 2:b 3:c 4:d 5:e']);
  choose('orders', 0);
  await until(() => cells('lines') === '1:1');
});

withKeys('below a new row nothing shows that somebody else has stored under its number, and both are stored with their own', async () => {
  // The default gives the new order a number at once, here 4, before anything is stored. The
  // quotes are escaped twice, since they stand in a text within the options.
  await open('', LINES, ["'ORDER_NO',defaultValue:'autoseq[\\'ORDER_NO\\',1,1,1]'", "'REMARK',editor:'textbox'"]);
  press('orders', 'insert_row');
  await userEvent.keyboard('d{Enter}');
  await idle();
  await query("insert into ORDERS (ORDER_NO, REMARK) values (4, 'theirs')");
  await query('insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID) values (4, 1, 9)');
  // Going to another order and back makes the list ask for the lines of the new one, at a time
  // when the database holds lines of a different order 4.
  choose('orders', 0);
  await until(() => cells('lines') === '1:1');
  choose('orders', 3);
  await until(() => !cells('lines'));
  await idle();
  expect(cells('lines')).toBe('');
  press('lines', 'insert_row');
  await userEvent.keyboard('4{Enter}');
  await idle();
  press('orders', 'submit');
  await until(async () => (await lines()) === '1:1:1 2:1:2 4:1:9 5:1:4');
  await idle();
  // The order moves on to 5 and its line goes with it. The other user's order 4 is in the database
  // but not in the list, which has not been read again.
  expect([await remarks(), cells('orders')]).toEqual(['a b c theirs d', '1:a 2:b 3:c 5:d']);
});

withKeys('whoever deletes or opens a new row while its number is being looked up has it as he left it', async () => {
  const columns = ["'ORDER_NO',defaultValue:'autoseq[\\'ORDER_NO\\',1,1,1]'", "'REMARK',editor:'textbox'"];
  await open('', '', columns);
  for (const name of ['d', 'e']) {
    press('orders', 'insert_row');
    await userEvent.keyboard(`${name}{Enter}`);
    await idle();
  }
  await query("insert into ORDERS (ORDER_NO, REMARK) values (4, 'theirs')");
  // The request that looks for the number is held by the operator in its condition. What follows
  // happens between the start of the save and its answer.
  await hold('"operator":"="');
  press('orders', 'submit');
  await arrived();
  choose('orders', 4);
  press('orders', 'delete_row');
  await told('e');
  // The row is in edit with an `f` typed when the save goes on. What gets stored is the `d` that
  // it held before, and the `f` has to outlast that save.
  grid().datagrid('beginEdit', 3);
  await userEvent.keyboard('f');
  await release();
  await until(async () => (await remarks()) === 'a b c theirs d');
  await userEvent.keyboard('{Enter}');
  press('orders', 'submit');
  await until(async () => (await remarks()) === 'a b c theirs f');
  await idle();
  // The order ends under 6, although the database holds no 5 then: the row that was deleted never
  // got there.
  expect(cells('orders')).toBe('1:a 2:b 3:c 6:f');
});

it('a new row stores what its boxes show, those that nobody has ticked too', async () => {
  // Nobody touches the box, so the `N` that is stored can come from nothing but its `off` value.
  // Without that the remark would stay empty.
  await open('autoApply:true', '', ["'ORDER_NO'", "'REMARK',editor:{type:'checkbox',options:{on:'Y',off:'N'}}"]);
  press('orders', 'insert_row');
  press('orders', 'submit');
  await until(async () => (await remarks()) === 'a b c N');
});

withKeys('what is entered below a row while that is on its way to the server follows it', async () => {
  await open('autoApply:true', LINES);
  // The save of the order is held, so the line is entered below an order that has no number in the
  // list yet.
  await hold('mode=update');
  press('orders', 'insert_row');
  await userEvent.keyboard('d{Enter}');
  press('lines', 'insert_row');
  await userEvent.keyboard('4{Enter}');
  await release();
  await until(async () => (await lines()) === '1:1:1 2:1:2 4:1:4');
  await idle();
  // Two saves: one for the order, and one for the line that came too late for it. The line carries
  // number 4, which the order got from the first.
  expect([await remarks(), await saves(), cells('lines')]).toEqual(['a b c d', 2, '1:4']);
});

withKeys('who adds a row while those below another one are being saved waits for them, and sees it', async () => {
  await open('', LINES);
  choose('orders', 0);
  await until(() => cells('lines') === '1:1');
  await next({ hold: true });
  press('lines', 'insert_row');
  await userEvent.keyboard('4{Enter}');
  // Leaving the line for the button starts its save, and that is held. Enter then presses the
  // button while the save is still on its way.
  $('#ordersTools button').get(0)?.focus();
  // The `x` is typed while the progress dialog is open and must reach no field. The new row reads
  // `:d` at the end, not `:xd`.
  await userEvent.keyboard('{Enter}x');
  expect([$('dialog.progress[open]').length, cells('orders')]).toEqual([1, '1:a 2:b 3:c']);
  await tell('release');
  await until(() => $('#orders .in-edit').length);
  await userEvent.click(document.activeElement as HTMLElement);
  await userEvent.keyboard('d{Enter}');
  await until(() => cells('orders') === '1:a 2:b 3:c :d');
});

withKeys('whoever types on while rows are on their way to the server finds the list free in the end', async () => {
  await open('autoApply:true');
  await hold('mode=update');
  grid().datagrid('beginEdit', 0);
  // Enter ends an edit, the arrow goes down a row, and the next Enter opens that one. The second
  // and third edits are thus made while the first save is held.
  await userEvent.keyboard('d{Enter}{ArrowDown}{Enter}e{Enter}{ArrowDown}{Enter}f{Enter}');
  await release();
  await until(async () => (await remarks()) === 'd e f');
  // All three remarks are stored by now. This wait is what fails if the list stays busy after its
  // last save.
  await idle();
});

withKeys('what could not be saved is tried again when the user goes on, or given up for the rows as they are stored', async () => {
  await open('autoApply:true,pagination:true,pageSize:5');
  // Each change ends in one refused save, which leaves the row waiting with its new value.
  const change = async (name: string): Promise<void> => {
    await next({ title: 'The period is closed.' });
    grid().datagrid('beginEdit', 0);
    await userEvent.keyboard(`${name}{Enter}`);
    await told('The period is closed.');
  };
  await change('d');
  // Asking for other rows makes the list try `d` again first, and this time nothing refuses it.
  // The read comes after that save, or it would drop the change.
  grid().datagrid('setWhere', []);
  await until(async () => (await remarks()) === 'd b c');
  await idle();
  await change('e');
  // Reading anew gives up the refused `e` instead: the user is told so, and the row returns to the
  // stored `d`.
  $('[data-step=refresh]').trigger('click');
  await told('not saved');
  await until(() => cells('orders') === '1:d 2:b 3:c');
});

withKeys(
  'a refused row is marked, holds up no later one, and is stored once it is mended; reading anew brings back what is stored',
  async () => {
    await open('autoApply:true,pagination:true,pageSize:5', LINES);
    const change = async (index: number, name: string): Promise<void> => {
      grid().datagrid('beginEdit', index);
      await userEvent.keyboard(`${name}{Enter}`);
    };
    const marked = (): string[] =>
      $('.is-unstored')
        .get()
        .map(({ title, textContent }) => `${textContent} ${title}`);
    // The database refuses by value, so the same row fails as often as it is tried until its
    // remark no longer begins with `x`. The other rows pass in the same save or in later ones.
    await query("create trigger closed before update on ORDERS when new.REMARK like 'x%' begin select raise(abort, 'closed'); end");
    await change(0, 'x');
    await told('');
    // The text of the row is its number and remark, `1` and `x`, and the title behind it must not
    // be empty, as it tells the reason.
    expect(marked()).toEqual([expect.stringMatching(/^1x ./)]);
    await change(1, 'e');
    await change(2, 'f');
    await until(async () => (await remarks()) === 'a e f');
    await idle();
    // The first row is still refused while `e` and `f` are stored, yet no further message comes:
    // its mark is enough.
    expect([messages(), marked().length]).toEqual([[], 1]);
    await change(0, 'd');
    await until(async () => (await remarks()) === 'd e f');
    await idle();
    expect(marked()).toEqual([]);
    // `xx` falls under the trigger too. This time the row is not mended but given up by reading
    // anew, which brings `e` back and takes the mark away.
    await change(1, 'xx');
    await told('');
    $('[data-step=refresh]').trigger('click');
    await told('not saved');
    await until(() => cells('orders') === '1:d 2:e 3:f');
    expect(marked()).toEqual([]);
  },
);

withKeys('a new row that was refused for something below it is tried again once that is mended', async () => {
  await open('autoApply:true', LINES);
  // The answer is decided before the save goes out and comes when it is released. The line has
  // been entered by then, so there is something below the order to mend.
  await hold('mode=update', { title: 'No such product.' });
  press('orders', 'insert_row');
  await userEvent.keyboard('d{Enter}');
  press('lines', 'insert_row');
  await userEvent.keyboard('4{Enter}');
  await release();
  await told('No such product.');
  // One mark in both lists together, and the order is not stored either: it does not go in without
  // the line.
  expect([$('.is-unstored').length, await remarks()]).toEqual([1, 'a b c']);
  // Nobody edits the order again. Mending the line alone has to bring about the save of both,
  // under number 4.
  grid('lines').datagrid('beginEdit', 0);
  await userEvent.keyboard('5{Enter}');
  await until(async () => (await lines()) === '1:1:1 2:1:2 4:1:5');
  await idle();
  expect([$('.is-unstored').length, await remarks()]).toEqual([0, 'a b c d']);
});

withKeys('a row that was given up takes what stands below it along', async () => {
  await open('autoApply:true', LINES);
  press('orders', 'insert_row');
  // The lines are awaited to be gone before Escape, so that the list is already that of the new
  // row when this one is dropped.
  await until(() => !cells('lines'));
  await userEvent.keyboard('d{Escape}');
  // The choice falls back to the last stored row, order 3 at index 2. It has no lines, hence the
  // step to order 2 to see that the details still follow.
  await until(() => $('#orders .selected').index() === 2);
  choose('orders', 1);
  await until(() => cells('lines') === '1:2');
  expect([cells('orders'), await saves()]).toEqual(['1:a 2:b 3:c', 0]);
});

it('a detail shows and takes rows only below a row that is chosen', async () => {
  await open('', LINES);
  press('lines', 'insert_row');
  await told('select data');
  choose('orders', 0);
  await until(() => cells('lines') === '1:1');
  // The match is meant for the read of the orders alone. `ORDER_LINES` does not contain it, so the
  // details are not refused by themselves.
  await tell('next', { match: 'command=ORDERS', title: 'Out of order.' });
  start('datagrid', grid(), { source: page });
  await told('Out of order.');
  // With the orders refused there is no chosen row any more. The line of order 1 has to go, and a
  // new one is turned down as at the start.
  await until(() => !cells('lines'));
  await idle();
  press('lines', 'insert_row');
  await told('select data');
});

withKeys('locks each row in place as long as somebody needs it', async () => {
  await open('recordLock:true,editOnEnter:true');
  // The keys of the rows whose locks were given back, in the order in which that was asked for.
  const unlocked = async (): Promise<string[]> => (await sent('removeLock')).map(({ rows }) => rows);
  const isEdited = (index: number) => () => $('#orders > tbody > tr').eq(index).is('.in-edit');
  choose('orders', 0);
  await until(isEdited(0));
  choose('orders', 1);
  await until(isEdited(1));
  // Order 1 was opened and left without a change, so its lock goes as soon as the next row is
  // chosen.
  await until(async () => `${await unlocked()}` === '[{"ORDER_NO":1}]');
  // A changed row keeps its lock beyond the edit, until `submit` has stored it. That makes the
  // second release.
  await userEvent.keyboard('new{Enter}');
  press('orders', 'submit');
  await until(async () => (await unlocked()).length === 2);
  choose('orders', 2);
  await until(isEdited(2));
  await userEvent.keyboard('{Escape}');
  await until(async () => (await unlocked()).length === 3);
  press('orders', 'delete_row');
  await told('Confirm to');
  // The row has left the list but not the database, since there is no `autoApply`. Its lock stays
  // for as long as the deletion waits.
  await until(() => cells('orders') === '1:a 2:new');
  // Reading anew gives the deletion up: order 3 is back, and the fourth release is that of its
  // lock.
  grid().datagrid('reload');
  await until(() => cells('orders') === '1:a 2:new 3:c');
  await until(async () => (await unlocked()).length === 4);
  expect([await remarks(), (await unlocked())[3]]).toEqual(['a new c', '[{"ORDER_NO":3}]']);
});

it('a row that has left the list is free again, unless the form still edits it', async () => {
  const form = formMarkup('order', 'panel', "remoteName:'sOrders.ORDERS'", [['ORDER_NO'], ['REMARK']]);
  const freed = async (): Promise<string> => (await sent('removeLock')).map(({ rows }) => rows).join(' ');
  const showFrom = async (number: number): Promise<void> => {
    // The condition is written straight into the options, as a page script may do. `setWhere`
    // would first have the rows left, which is not what this is about.
    Object.assign(call('datagrid', grid(), 'options'), { whereStr: `ORDER_NO>=${number}` });
    call('datagrid', grid(), 'load');
    await until(() => cells('orders').startsWith(`${number}:`));
    await idle();
  };
  await open('recordLock:true,autoApply:true');
  call('datagrid', grid(), 'edit_row', 0);
  await until(async () => (await sent('addLock')).length === 1);
  await idle();
  await showFrom(2);
  await until(async () => (await freed()) === '[{"ORDER_NO":1}]');
  call('datagrid', grid(), 'delete_row', 0);
  await told('Confirm to');
  // A deletion that is stored at once frees its row too. Both releases stay in the count when the
  // page is opened again below.
  await until(async () => (await freed()) === '[{"ORDER_NO":1}] [{"ORDER_NO":2}]');
  await open("recordLock:true,autoApply:true,editForm:'order'", form);
  call('datagrid', grid(), 'edit_row', 0);
  // The third lock of this test, after those for the edit in place and for the deletion.
  await until(async () => (await sent('addLock')).length === 3);
  await idle();
  type('order', 'REMARK', 'typed');
  await showFrom(3);
  // Still the two releases from before: order 1 is no longer in the list, but the form goes on
  // editing it. Its lock goes once the form has stored it.
  expect((await sent('removeLock')).length).toBe(2);
  press('order', 'submit');
  await until(async () => (await freed()).endsWith(' [{"ORDER_NO":1}]'));
  // Order 2 was deleted above, so two remarks are left.
  expect(await remarks()).toBe('typed c');
});

withKeys('a page script that shows or reads other rows takes nothing that is entered below the former one', async () => {
  // Locks taken less locks given back: 0 means that none is left behind.
  const lock = async (): Promise<number> => (await sent('addLock')).length - (await sent('removeLock')).length;
  const readFrom = (number: number): void => {
    Object.assign(call('datagrid', grid(), 'options'), { whereStr: `ORDER_NO>=${number}` });
    call('datagrid', grid(), 'load');
  };
  // Both operations are called, one right after the other, so neither way to turn to a row may
  // lose the entry.
  const turnTo = (index: number): void => {
    for (const operation of ['selectRow', 'select_row'] as const) call('datagrid', grid(), operation, index);
  };
  // The product is typed without Enter, so the line is still in edit when the script turns to the
  // second order.
  const showSecond = async (product: string): Promise<void> => {
    choose('orders', 0);
    await until(() => cells('lines').startsWith('1:'));
    call('datagrid', grid('lines'), 'edit_row', 0);
    await userEvent.keyboard(product);
    turnTo(1);
  };
  await open('', LINES.replace('autoApply', 'recordLock:true,autoApply'));
  await showSecond('5');
  await until(() => cells('lines') === '1:2');
  // The typed 5 is stored under order 1, where it was entered, although the list shows order 2 by
  // then.
  expect([await lines(), await lock(), call('datagrid', grid(), 'getSelectedIndex')]).toEqual(['1:1:5 2:1:2', 0, 1]);
  call('datagrid', grid('lines'), 'edit_row', 0);
  await userEvent.keyboard('7');
  readFrom(3);
  await until(() => cells('orders') === '3:c');
  await idle();
  // The edit is still open although its order has left the list above. Enter ends it, and the 7
  // goes to order 2.
  await userEvent.keyboard('{Enter}');
  await until(async () => (await lines()) === '1:1:5 2:1:7');

  // Without `autoApply` the entry can't be stored on the way. The script is refused instead, and
  // both the line and the choice stay where they were.
  await open('', LINES.replace('autoApply:true', 'autoApply:false'));
  await showSecond('6');
  await told('save data first');
  expect([cells('lines'), call('datagrid', grid(), 'getSelectedIndex')]).toEqual(['1:6', 0]);
  // The script turns on without waiting for the save. The second order may come all the same, as
  // nothing is left that its lines could displace.
  call('datagrid', grid(), 'submit');
  turnTo(1);
  await until(() => cells('lines') === '1:7');
  press('lines', 'insert_row'); // without an entry it is nothing to keep
  turnTo(0);
  await until(() => cells('lines') === '1:6');
  expect([await lines(), messages()]).toEqual(['1:1:6 2:1:7', []]);
});

it('whoever has gone on by keys, and adds a line before those of the next row have come, adds none to the former row', async () => {
  await open('', LINES);
  choose('orders', 0);
  await until(() => cells('lines') === '1:1');
  // Sent by hand, as real keys would give the lines of the next order time to arrive before the
  // button is pressed.
  $('#orders td')[0].dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }));
  press('lines', 'insert_row');
  // The new row stands below the line of order 1, the former one. It vanishes when the line of
  // order 2 comes, and nothing of it reaches the database.
  expect(cells('lines')).toBe('1:1 :');
  await until(() => cells('lines') === '1:2');
  await idle();
  expect(await lines()).toBe('1:1:1 2:1:2');
});

withKeys('what is being entered below a row goes with it when that is deleted, or dropped before it was stored', async () => {
  await query("insert into DELIVERIES (ORDER_NO, LINE_NO, DELIVERY_NO, WAREHOUSE) values (1, 1, 1, 'north')");
  // A third level: deliveries belong to a line, which belongs to an order. The edit is open two
  // levels below the row that is deleted.
  const deliveries = gridMarkup('deliveries', "remoteName:'sOrders.DELIVERIES',parentObject:'lines'", ["'WAREHOUSE',editor:'textbox'"]);
  await open('autoApply:true', LINES + deliveries);
  choose('orders', 0);
  await until(() => cells('lines') === '1:1');
  choose('lines', 0);
  await until(() => cells('deliveries') === 'north');
  call('datagrid', grid('deliveries'), 'edit_row', 0);
  await userEvent.keyboard('south');
  press('orders', 'delete_row');
  await told('Confirm to');
  // The choice moves on to order 2, whose line is shown. Deliveries stay empty, since no line is
  // chosen.
  await until(() => cells('lines') === '1:2' && !cells('deliveries'));

  await open('', LINES);
  press('orders', 'insert_row');
  await userEvent.keyboard('d{Enter}');
  await idle();
  press('lines', 'insert_row');
  // No Enter here, so the line is still in edit when reading anew drops the order above it.
  // Nothing has been stored of either.
  await userEvent.keyboard('4');
  call('datagrid', grid(), 'reload');
  await until(() => cells('orders') === '2:b 3:c' && !cells('lines'));
});

withKeys('a line in edit is free again when the deletion of its order was begun, and refused', async () => {
  await open('autoApply:true', LINES.replace('autoApply', 'recordLock:true,autoApply'));
  choose('orders', 0);
  await until(() => cells('lines') === '1:1');
  call('datagrid', grid('lines'), 'edit_row', 0);
  await userEvent.keyboard('5');
  // The lock has to be there before the deletion begins, or there would be none to free
  // afterwards.
  await until(async () => (await sent('addLock')).length);
  await next({ title: 'It has been shipped.' });
  press('orders', 'delete_row');
  await told('Confirm to');
  await told('It has been shipped.');
  await until(() => cells('orders') === '1:a 2:b 3:c');
  // Another user asks for the lock of the line. An answer without `heldBy` says that nobody has
  // it.
  const line = { user: 'anna', remoteName: 'sOrders.ORDER_LINES', row: { ORDER_NO: 1, LINE_NO: 1 } };
  await until(async () => !(await tell<{ heldBy?: string }>('lock', line)).heldBy);
});

withKeys('a lock that comes when the list shows what belongs to another row changes nothing there', async () => {
  await open('', LINES.replace('autoApply', 'recordLock:true,autoApply'));
  choose('orders', 0);
  await until(() => cells('lines') === '1:1');
  // The edit can't begin before its lock is there. Order 2 is chosen in between, so the answer
  // finds a different line at index 0.
  await hold('mode=addLock');
  call('datagrid', grid('lines'), 'edit_row', 0);
  await userEvent.keyboard('{Enter}');
  choose('orders', 1);
  await until(() => cells('lines') === '1:2');
  await release();
  // The late lock is of no use to anybody, so it is given back. The line now shown neither opens
  // nor changes.
  await until(async () => (await sent('removeLock')).length);
  expect(cells('lines')).toBe('1:2');
});

withKeys('keys lead through rows that a press edits, with their details, and Enter edits the cell that they have come to', async () => {
  await open('editOnEnter:true', LINES);
  choose('orders', 0);
  await until(() => $('.in-edit').length);
  // Escape ends the edit that the press has begun. From there the arrow moves the choice, and the
  // details follow, but `editOnEnter` opens nothing.
  await userEvent.keyboard('{Escape}{ArrowDown}');
  await until(() => cells('lines') === '1:2');
  expect($('.in-edit').length).toBe(0);
  await userEvent.keyboard('{Enter}');
  await until(() => $('.in-edit').length);
  // The focus is in the remark of order 2, the one field of that row with an editor.
  expect(document.activeElement).toHaveValue('b');
});

withKeys('the filter row finds rows by Enter or when the user goes on, and leaves what waits alone', async () => {
  // The empty list of row tools is filled with the edit command, which adds a cell without text
  // before the data. That is why rows read `:1:new` here.
  await open('pagination:true,pageSize:2,rowToolItems:[],editCommandVisible:true,onInit:withFilter');
  const reads = async (): Promise<(string | undefined)[]> => (await sent('getDataset')).map(({ whereItems }) => whereItems);
  const field = $('.datagrid-filter input[name=REMARK]').get(0) as HTMLInputElement;
  // Passing through the field without typing must not read: one read is still all there is.
  field.focus();
  field.blur();
  expect(await reads()).toHaveLength(1);
  field.focus();
  await userEvent.keyboard('b{Enter}');
  await until(() => cells('orders').endsWith('2:b'));
  // Enter reads again even when nothing has changed, unlike leaving the field. So the third read
  // has the same condition as the second.
  await userEvent.keyboard('{Enter}');
  await until(async () => (await reads()).length === 3);
  field.value = '';
  field.blur();
  await until(async () => (await reads()).length === 4);
  await idle();
  const title = { title: 'REMARK', field: 'REMARK', operator: '%', value: 'b' };
  // The first read had no list of conditions. Emptying the field sends an empty list, which is not
  // the same as none.
  expect(await reads()).toEqual(['', JSON.stringify([title]), JSON.stringify([title]), '[]']);
  const button = $(field).prev();
  // A press goes on to the next operator, and the fifth is back at `%`, where the field had begun.
  const signs = Array.from({ length: 5 }, () => button.trigger('click').text());
  expect([signs, button.attr('title')]).toEqual([['%%', '=', '>', '<', '%'], 'begins with … (press to change)']);
  grid().datagrid('beginEdit', 0);
  await userEvent.keyboard('new{Enter}');
  field.focus();
  // The edited row waits, so the search is refused. The field drops its `b` again, as the rows on
  // screen were read without a condition, and no fifth read goes out.
  await userEvent.keyboard('b{Enter}');
  await told('save data first');
  await until(() => !field.value);
  expect([cells('orders'), (await reads()).length]).toEqual([':1:new :2:b', 4]);
});

/** Types into the field of a column, and goes on. */
function filter(column: string, value: string): Promise<void> {
  // The value is there before the focus comes. `focusin` writes what is in force back into the
  // fields, but leaves one whose value differs from what was last asked.
  const field = $(`.datagrid-filter input[name=${column}]`).val(value).get(0) as HTMLInputElement;
  field.focus();
  field.blur();
  return idle();
}
/**
 * One place for each column: `,a` is an empty field for the number and `a` for the remark.
 */
const filtered = (): string =>
  $('.datagrid-filter input')
    .get()
    .map((field) => (field as HTMLInputElement).value)
    .join();

/** What the page's own script adds to each read. */
const letsIn = (whereStr: string): unknown => Object.assign(window, { letIn: (params: Row) => void Object.assign(params, { whereStr }) });

it('conditions in the markup hold until somebody asks for other rows', async () => {
  await open("whereItems:[{field:'REMARK',operator:'=',value:'b'}]");
  expect(cells('orders')).toBe('2:b');
  // An empty list counts as a condition of its own and takes the place of the one in the markup.
  // Without an argument that one would stay.
  grid().datagrid('setWhere', []);
  await idle();
  expect(cells('orders')).toBe('1:a 2:b 3:c');
});

// Each case gives the parameters of the page, the rows that it opens with, and what a search for
// `b` finds among them. The menu passes nothing and so sets no bounds.
it.each<[string, object, string, string]>([
  ['a link', { targetRemoteName: 'sOrders.ORDERS', whereItems: [{ field: 'CUSTOMER_ID', operator: '=', value: 'A' }] }, '1:a 2:b', '2:b'],
  ['a work item', { FORM_PRESENTATION: "CUSTOMER_ID='A';ORDER_NO='2'", NAVIGATOR_MODE: '0' }, '2:b', '2:b'],
  ['the menu', {}, '1:a 2:b 3:c', '2:b'],
])('a search works within what %s has opened the page for, until a page script asks for other rows', async (_, parameters, all, found) => {
  // Orders 1 and 2 belong to customer A, order 3 to B. A search for `c` therefore finds order 3
  // from the menu, and nothing where the page was opened for A.
  await query("update ORDERS set CUSTOMER_ID = case ORDER_NO when 3 then 'B' else 'A' end");
  // The handler overwrites `whereStr` in each read with a condition that all three orders meet.
  // The bounds of the page have to hold in spite of that.
  letsIn('ORDER_NO>0');
  const grids = gridMarkup('orders', `${ORDERS},queryObj:'search',queryMode:'dialog',onInit:withFilter,onBeforeLoad:letIn`, COLUMNS);
  await show(grids + formMarkup('search', 'dialog', 'closed:true', [['REMARK']]), parameters as never);
  const seen = [cells('orders')];
  const note = (): void => void seen.push(cells('orders'));
  for (const value of ['c', 'b', '']) await filter('REMARK', value).then(note);
  // The field holds `b` again before the search form is used, so that the form has something to
  // displace.
  await filter('REMARK', 'b');
  for (const value of ['c', '']) {
    type('search', 'REMARK', value);
    call('form', $('#search'), 'query');
    await idle();
    expect(filtered()).toBe(','); // what was typed there no longer counts
    note();
  }
  const third = all.includes('3') ? '3:c' : '';
  // In turn: as opened, `c`, `b` and nothing in the filter row, then `c` and nothing in the search
  // form. Emptying either one leads back to the rows that the page was opened with.
  expect(seen).toEqual([all, third, found, all, third, all]);
  // A call by a script lifts the bounds for good: the filter then finds order 3 in each of the
  // cases, even where it was out of reach before.
  grid().datagrid('setWhere', []);
  await idle();
  expect(cells('orders')).toBe('1:a 2:b 3:c');
  await filter('REMARK', 'c');
  expect(cells('orders')).toBe('3:c');
});

it('where rows are refused the filter row shows what is in force; so does a second try that brings them', async () => {
  await open('pagination:true,pageSize:2,onInit:withFilter');
  await filter('REMARK', 'a');
  await tell('next', { match: 'getDataset', status: 500, title: 'No such text' });
  await filter('REMARK', 'b');
  // `b` was asked for and refused, so the field goes back to `a`, with which the row on screen was
  // read.
  expect([filtered(), cells('orders')]).toEqual([',a', '1:a']);
  await told('No such text');
  // Reading anew repeats what is in force, `a`, and not the search that failed.
  grid().datagrid('reload');
  await idle();
  expect([filtered(), cells('orders')]).toEqual([',a', '1:a']);
  await tell('next', { match: 'getDataset', status: 500, title: 'Not now' });
  await filter('REMARK', 'b');
  await told('Not now');
  // The button of the notice repeats the refused read itself. Now that it succeeds, `b` is in
  // force, and the field has to say so.
  $('.datagrid-notice button').trigger('click');
  await idle();
  expect([filtered(), cells('orders')]).toEqual([',b', '2:b']);
});

withKeys('whoever is told of an edit or a deletion finds the new totals', async () => {
  const totals: unknown[] = [];
  // The handler asks for the total while it is being told, so a sum made after the call would come
  // too late.
  Object.assign(window, { noteTotal: () => totals.push($('#orders').datagrid('getTotal').TOTAL) });
  await query('update ORDERS set TOTAL = ORDER_NO');
  await open("totalMode:'page',onUpdated:noteTotal,onDeleted:noteTotal", '', ["'TOTAL',total:'sum',editor:'textbox'"]);
  await userEvent.click($('#orders td')[0]);
  await userEvent.keyboard('{F2}5{Enter}');
  await until(() => totals.length === 1);
  press('orders', 'delete_row');
  await told('');
  await until(() => totals.length === 2);
  // The totals begin as 1, 2 and 3. With 5 in the first row they make 5 + 2 + 3 = 10, and without
  // that row 2 + 3 = 5.
  expect(totals).toEqual([10, 5]);
});

withKeys('totals follow what is on the page, or come from the server for all rows', async () => {
  await query('update ORDERS set TOTAL = ORDER_NO * 1.1');
  const columns = [...COLUMNS, "'TOTAL',total:'sum',editor:'textbox'"];
  const footer = (): string => $('#orders tfoot td').text();
  await open("totalMode:'page',pagination:true,pageSize:2", '', columns);
  // The page holds 1.1 and 2.2. Added as plain floating-point numbers they give 3.3000000000000004
  // or the like, so this holds the footer to a rounded text as well.
  expect(footer()).toBe('3.3');
  grid().datagrid('beginEdit', { index: 0, field: 'TOTAL' });
  await userEvent.keyboard('5{Enter}');
  // 5 + 2.2 makes 7.2. The change that a script makes next counts in the same way: 5 + 3 = 8.
  expect(footer()).toBe('7.2');
  grid().datagrid('updateRow', { index: 1, row: { TOTAL: 3 } });
  expect(footer()).toBe('8');
  await open("totalMode:'all',pagination:true,pageSize:2", '', columns);
  // 1.1 + 2.2 + 3.3, with the third order on the next page. The changes from above were never
  // submitted, so the server still counts the old values.
  expect([footer(), (await sent('getDataset')).pop()?.totalColumns]).toEqual(['6.6', '{"TOTAL":"sum"}']);
});

withKeys('totals after a save, and reports, hold to what the page lets in', async () => {
  await query('update ORDERS set TOTAL = ORDER_NO');
  // The handler leaves out order 3. It changes the parameters of the read and not the options of
  // the list, so totals and files have to take it from there.
  letsIn('ORDER_NO<3');
  await open("totalMode:'all',autoApply:true,reportName:'Orders',onBeforeLoad:letIn", '', [
    ...COLUMNS,
    "'TOTAL',total:'sum',editor:'textbox'",
  ]);
  grid().datagrid('beginEdit', { index: 0, field: 'TOTAL' });
  await userEvent.keyboard('5{Enter}');
  // 5 + 2 = 7. Were the handler's condition lost when the totals are asked for after the save,
  // order 3 would make it 10.
  await until(() => $('#orders tfoot td').text() === '7');
  grid().datagrid('exportReport');
  await until(async () => (await sent('exportReport')).length);
  const [{ param }] = await sent('exportReport');
  expect(JSON.parse(param).tables[0].whereStr).toBe('ORDER_NO<3');
});

it('the values of a column are looked up with one request, and stand as text', async () => {
  await query("update ORDERS set CUSTOMER_ID = case ORDER_NO when 1 then 'ALDER' else 'ANKER' end where ORDER_NO < 3");
  // A name with markup in it: the cell must show its signs as they are, and not turn them into an
  // element.
  await query("update Customers set CompanyName = '<b>A' where CustomerID = 'ALDER'");
  const lookup = "{remoteName:'sBasic.Customers',valueField:'CustomerID',textField:'CompanyName',onSelect:alert}";
  await open('onInit:withFilter', '', ["'ORDER_NO'", `'CUSTOMER_ID',formatter:'formatDisplay',editor:{type:'refval',options:${lookup}}`]);
  await until(() => cells('orders') === '1:<b>A 2:Anker Skibsudstyr A/S 3:');
  // Two different codes are looked up, and order 3 has none. One request has to do for them.
  expect((await sent('getDataset')).filter(({ command }) => command === 'Customers')).toHaveLength(1);
});

withKeys(
  'a column that shows texts for its codes is searched for these, else for the codes; the next keys lead into what is found',
  async () => {
    await query("update ORDERS set CUSTOMER_ID = case ORDER_NO when 1 then 'ALDER' else 'ANKER' end where ORDER_NO < 3");
    const lookup = "{remoteName:'sBasic.Customers',valueField:'CustomerID',textField:'CompanyName'}";
    await open('onInit:withFilter', '', ["'ORDER_NO'", `'CUSTOMER_ID',formatter:'formatDisplay',editor:{type:'refval',options:${lookup}}`]);
    const field = $('.datagrid-filter input[name=CUSTOMER_ID]').trigger('focus');
    // The request that looks for the text is held, so the last two letters are typed before it is
    // known which codes are meant.
    await tell('next', { match: 'CompanyName', hold: true });
    await userEvent.keyboard('anker ski{Enter}pp');
    await tell('release');
    await until(() => cells('orders').startsWith('2:Anker'));
    await idle();
    // The rows are those for `anker ski`, what stood there at Enter. The letters typed since stay
    // in the field, and so does the focus.
    expect([field.val(), document.activeElement]).toEqual(['anker skipp', field[0]]);
    field.val('ALD').trigger('blur');
    await until(() => cells('orders').startsWith('1:Alder'));
    // The read was made with the codes that were found, but the field keeps showing what was
    // typed.
    expect(filtered()).toBe(',ALD');
  },
);

it('a column that shows the texts of fixed choices is searched for these, else for its values', async () => {
  const items = "items:[{value:'a',text:'Paid'},{value:'b',text:'Part paid'},{value:'c',text:'Open'}]";
  await open('onInit:withFilter', '', ["'ORDER_NO'", `'REMARK',formatter:'formatDisplay',editor:{type:'combobox',options:{${items}}}`]);
  const found: string[] = [];
  // `pa` begins two texts and so stands for the values `a` and `b`. `part` leaves one. No text
  // begins with `c`, so the values themselves are searched, which finds order 3.
  for (const typed of ['pa', 'part', 'c']) {
    await filter('REMARK', typed);
    found.push(cells('orders'));
  }
  expect([...found, filtered()]).toEqual(['1:Paid 2:Part paid', '2:Part paid', '3:Open', ',c']);
});

it('exports and reports carry what the list was read with, without its page', async () => {
  await open("pagination:true,pageSize:2,reportName:'Orders',rowToolItems:[],editCommandVisible:true", '', [
    ...COLUMNS,
    "'TOTAL',hidden:true",
  ]);
  grid().datagrid('setWhere', [{ field: 'REMARK', operator: '=', value: 'b' }]);
  await idle();
  const showFile = vi.spyOn(page as never as { showProgressDialog(id: string): void }, 'showProgressDialog').mockReturnValue();
  grid().datagrid('exportPdf');
  await idle();
  const [{ mode: _mode, columns, ...exported }] = await sent('exportDataset');
  // The whole request is compared, so a `page` or `rows` that slipped in would fail here. The
  // number of rows on a page must not cut the file short.
  expect(exported).toEqual({
    module: 'sOrders',
    command: 'ORDERS',
    whereStr: '',
    whereItems: '[{"field":"REMARK","operator":"=","value":"b"}]',
    parentTable: '',
    parentRow: '',
    totalColumns: '',
    fileType: 'pdf',
    sort: 'ORDER_NO',
    order: 'asc',
  });
  // Neither the hidden total nor the column of tools goes into the file.
  expect(JSON.parse(columns).map(({ field }: { field: string }) => field)).toEqual(['ORDER_NO', 'REMARK']);
  await tell('next', { match: 'exportReport', text: 'print:7' });
  // The list's own rows come first, under the id `Master`, and tables from the caller follow them.
  grid().datagrid('exportReport', { tables: [{ id: 'More', remoteName: 'sBasic.Region' }] });
  await until(() => showFile.mock.calls.length);
  const [{ id, param }] = await sent('exportReport');
  const [master, more] = JSON.parse(param).tables;
  expect([id, master, more.id]).toEqual([
    'Orders',
    expect.objectContaining({ id: 'Master', remoteName: 'sOrders.ORDERS', sort: 'ORDER_NO', whereItems: exported.whereItems }),
    'More',
  ]);
  expect(master).not.toHaveProperty('page');
  showFile.mockRestore();
});

withKeys('a search form finds rows, by Enter too, and its default values come back', async () => {
  const search = formMarkup('search', 'panel', '', [['REMARK', 'textbox', '', "defaultValue:'constant[\\'b\\']'"]]);
  await open("queryObj:'search',queryMode:'panel'", search);
  $('#search .field-text').trigger('focus');
  // The default value `b` is already in the field, so Enter searches for it without any typing.
  await userEvent.keyboard('{Enter}');
  await until(() => cells('orders') === '2:b');
  await userEvent.keyboard('{Backspace}c');
  $('#search .form-query').trigger('click');
  await until(() => cells('orders') === '3:c');
  $('#search .form-clear').trigger('click');
  // Clearing fills in the default values again, so the field holds `b` and is not empty.
  expect($('#search .field-text').val()).toBe('b');
});

it('a search neither runs nor closes its dialog without an entry that it could not read', async () => {
  const search = formMarkup('search', 'dialog', '', [['ORDER_DATE', 'datepicker', 'editable:true']]);
  await open("queryObj:'search',queryMode:'dialog'", search);
  // The `x` at the end makes the entry unreadable as a date. The message must repeat it, so that
  // the user sees what is meant.
  type('search', 'ORDER_DATE', '31.12.26x');
  $('.form-query').trigger('click');
  // The one read is that of the list when the page was opened.
  expect([$('.field-message').text(), (await sent('getDataset')).length]).toEqual([expect.stringContaining('31.12.26x'), 1]);
  expect($('dialog[open]').length).toBe(1);
});

withKeys('a dialog to search in closes for good, although the key goes on to the button that has opened it', async () => {
  const search = formMarkup('search', 'dialog', 'closed:true,modal:true', [['REMARK']]);
  await open("queryObj:'search',queryMode:'dialog'", `${search}<button id="find">Find</button>`);
  // The button has the focus when it is pressed, so the focus returns to it when the dialog
  // closes.
  $('#find')
    .on('click', () => void grid().datagrid('openQuery'))
    .trigger('focus')
    .trigger('click');
  // Enter searches and closes the dialog while the key is still down. The rest of that key press
  // reaches the button and must not open the dialog again.
  await userEvent.keyboard('b{Enter}');
  await until(() => cells('orders') === '2:b');
  expect($('dialog[open]').length).toBe(0);
});

// The markup names this function in `onInit`, so it has to be on the window before a test shows
// its page. It returns true because `init` passes over a list whose handler refuses.
Object.assign(window, {
  withFilter(this: JQuery): boolean {
    ($(this) as unknown as { datagrid(operation: string): void }).datagrid('enableFilter');
    return true;
  },
});

withKeys("rows of the page's own can be edited, and a page's own lock that throws holds nobody", async () => {
  // Rows in the options and no `remoteName`: `init` leaves such a list to the kit, and the edit
  // has to work without a server.
  const data = "data:[{ID:1,NAME:'a'},{ID:2,NAME:'b'}]";
  await show(gridMarkup('own', data, ["'ID'", "'NAME',editor:'textbox'"]));
  call('datagrid', $('#own'), 'edit_row', 0);
  await userEvent.keyboard('c{Enter}');
  expect(cells('own')).toBe('1:c 2:b');

  await open('recordLock:true');
  const addLock = vi.spyOn(page, 'addLock').mockImplementation(() => {
    throw new Error('not mine');
  });
  call('datagrid', grid(), 'edit_row', 0);
  await userEvent.keyboard('d{Enter}');
  // The lock fails with an error, so the edited row is marked as not stored instead of being held
  // for good.
  await until(() => $('.is-unstored').length);
  addLock.mockRestore();
  // With the page's own lock out of the way, opening the row and ending the edit again is enough
  // to get it through.
  await userEvent.keyboard('{Enter}{Enter}');
  await until(() => cells('orders').startsWith('1:d '));
});

withKeys('what a page does when its rows are stored neither stops the list nor takes what has been entered since', async () => {
  await open();
  await hold('mode=update');
  call('datagrid', grid(), 'edit_row', 0);
  await userEvent.keyboard('d{Enter}');
  const hears = vi.fn();
  // The callback does two things that could do harm: it reads the list anew while the user is
  // typing, and then it throws.
  call('datagrid', grid(), 'submit', () => {
    call('datagrid', grid(), 'reload');
    hears();
    throw new Error('not mine');
  });
  // The second row is opened while the save of the first is held, and its edit is still open when
  // the callback runs.
  await userEvent.keyboard('{ArrowDown}{F2}e');
  await release();
  await until(() => hears.mock.calls.length);
  await userEvent.keyboard('f{Enter}');
  // `e` was typed before the callback and `f` after it. Both are there, so the read has neither
  // closed the edit nor emptied it.
  expect(cells('orders')).toBe('1:d 2:ef 3:c');
  press('orders', 'submit');
  await until(async () => (await remarks()) === 'd ef c');
  await idle();
});

it('a question names the row as its cells show it, also while it is edited', async () => {
  const date = "'ORDER_DATE',format:'yyyy-MM-dd',formatter:'formatValue',editor:{type:'datebox',options:{editable:true}}";
  // All three orders get the same date, so both rounds below meet it in whichever row is first.
  // The time of day is stored too, but the format drops it.
  await query("update ORDERS set ORDER_DATE = '2026-01-08T00:00:00'");
  await open('', '', [date]);
  for (const operation of ['delete_row', 'edit_row'] as const) {
    choose('orders', 0);
    // In the second round the cell holds an editor instead of its text, and the question still has
    // to give the date in the column's format.
    if (operation === 'edit_row') call('datagrid', grid(), operation, 0);
    press('orders', 'delete_row');
    await until(() => messages().length);
    expect(messages().join()).toMatch(/ 2026-01-08 \?/);
    await told('2026-01-08', 'last');
  }
});
