// A record beside its list, with its lines below, and records that a form pages through alone: what users do, and what is stored then.
import $ from 'jquery';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { server, userEvent } from 'vitest/browser';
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
  status,
  textOf,
  told,
  type,
  until,
} from '../../../test/support/desk';
import { withKeys } from '../../../test/support/keys';
import { answered, arrived, hold, release, settled, tell } from '../../../test/support/tell';
import type { Row } from '../../data/records';
import { seeAnswer } from '../../data/unanswered';
import { call, defineControl } from '../../kit/desktop/control';
import { takeName } from '../../kit/desktop/fields/frame';
import { page } from '../page';

/**
 * The field stores CustomerID but shows CompanyName. Tests therefore compare the text on the
 * screen with 'Anker Skibsudstyr A/S', and the stored column with 'ANKER'.
 */
const CUSTOMER = "remoteName:'sBasic.Customers',valueField:'CustomerID',textField:'CompanyName',editable:true";
const FIELDS = [['ORDER_NO'], ['REMARK'], ['CUSTOMER_ID', 'refval', CUSTOMER]] as const;
/**
 * LINE_NO has no editor, so typing in a new line begins at PRODUCT_ID. The keys '4{Tab}1' that
 * many tests send thus make a line of product 4 with quantity 1.
 */
const LINES = gridMarkup('lines', "remoteName:'sOrders.ORDER_LINES',parentObject:'order',editOnEnter:true", [
  "'LINE_NO'",
  "'PRODUCT_ID',editor:'textbox'",
  "'QUANTITY',editor:'textbox'",
]);

/** Three orders; the first two have lines. */
const open = (grid = 'autoApply:true', form = '', kind = 'panel', details = LINES): Promise<void> =>
  show(
    gridMarkup('orders', `remoteName:'sOrders.ORDERS',editForm:'order',sort:'ORDER_NO',order:'asc'${grid && `,${grid}`}`, [
      "'ORDER_NO'",
      "'REMARK'",
    ]) + formMarkup('order', kind, `remoteName:'sOrders.ORDERS'${form && `,${form}`}`, FIELDS, details),
  );

/**
 * The stored remarks in the order of their numbers. 'a b c' is what `beforeEach` puts there, so
 * this result means that no remark was changed.
 */
const remarks = async (): Promise<string> =>
  (await query('select REMARK from ORDERS order by ORDER_NO')).map(({ REMARK }) => REMARK).join(' ');
/**
 * Reads the lines of an order from the database, not from the screen, as number:product:quantity.
 * Order 2 starts as '1:2:6 2:3:7'; a column without a value reads as 'null'.
 */
const lines = async (order: number): Promise<string> =>
  (await query(`select * from ORDER_LINES where ORDER_NO = ${order} order by LINE_NO`))
    .map(({ LINE_NO, PRODUCT_ID, QUANTITY }) => `${LINE_NO}:${PRODUCT_ID}:${QUANTITY}`)
    .join(' ');

// Each test begins with the same rows, and many results below are worked out from them: order 2
// has 6 + 7 = 13 pieces in two lines, order 1 one line of 5 pieces, and order 3 none. The
// statements are awaited one by one, because the inserts would meet the old rows if they overtook
// the deletes.
beforeEach(async () => {
  await reset();
  for (const sql of [
    'delete from ORDER_LINES',
    'delete from ORDERS',
    "insert into ORDERS (ORDER_NO, REMARK, CUSTOMER_ID) values (1, 'a', 'ALDER'), (2, 'b', 'ANKER'), (3, 'c', 'ALDER')",
    'insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID, QUANTITY) values (1, 1, 1, 5), (2, 1, 2, 6), (2, 2, 3, 7)',
  ])
    await query(sql);
});

it('shows its record as it stands in the list, also when that was read anew', async () => {
  await open();
  choose('orders', 1);
  await until(() => textOf('order', 'REMARK') === 'b');
  await query("update ORDERS set REMARK = 'paid' where ORDER_NO = 2");
  call('datagrid', $('#orders'), 'reload');
  await until(() => textOf('order', 'REMARK') === 'paid');
  press('orders', 'edit_row');
  type('order', 'REMARK', 'mine');
  // The same change as before, but now the form is in edit. Waiting for 'theirs' in the list
  // proves that the new rows have arrived before the form is looked at; it must still hold 'mine'
  // and be in edit.
  await query("update ORDERS set REMARK = 'theirs' where ORDER_NO = 2");
  call('datagrid', $('#orders'), 'reload');
  await until(() => cells('orders').includes('theirs'));
  expect([status('order'), textOf('order', 'REMARK')]).toEqual(['updated', 'mine']);
});

withKeys('a new record is in sight in its list once it is saved', async () => {
  await open('autoApply:true,height:150', '', 'dialog');
  press('orders', 'insert_row');
  await until(() => status('order') === 'inserted');
  type('order', 'REMARK', 'ne');
  // The last letter comes as a real key press, so the field still has the focus and an entry in
  // progress when the form is submitted. The row then reads '4new', its number and remark run
  // together.
  await userEvent.keyboard('w');
  press('order', 'submit');
  await until(() => $('#orders .selected').text() === '4new');
  // `find` looks only below the view, so `addBack` is needed for the view itself to be found by
  // the same function.
  const placeOf = (part: string): DOMRect => $('#orders').closest('.datagrid-view').find(part).addBack(part)[0].getBoundingClientRect();
  // This guards the test itself. Only if the view is lower than five rows does it mean something
  // that the new row, the fourth, lies inside it. The last check allows one pixel for rounding.
  expect(placeOf('.datagrid-view').height).toBeLessThan(5 * placeOf('.selected').height);
  await until(() => placeOf('.selected').bottom <= placeOf('.datagrid-view').bottom + 1);
});

it.each(['page', 'all'])('the totals of a list and the number of its rows follow what its form saves: %s', async (mode) => {
  // Totals of 10, 20 and 30 make the 60 below. The new record adds 5 and gives 65, the change of
  // the first from 10 to 7 gives 62, and its deletion leaves 55, while the number of rows goes
  // from 3 to 4 and back to 3. Nothing reloads the list in between, so the figures must follow the
  // form's saves in both modes.
  await query('update ORDERS set TOTAL = 10 * ORDER_NO');
  await show(
    gridMarkup(
      'orders',
      `remoteName:'sOrders.ORDERS',editForm:'order',sort:'ORDER_NO',order:'asc',autoApply:true,pagination:true,pageSize:5,totalMode:'${mode}'`,
      ["'ORDER_NO'", "'TOTAL',total:'sum'"],
    ) + formMarkup('order', 'panel', "remoteName:'sOrders.ORDERS'", [['ORDER_NO'], ['TOTAL']]),
  );
  const figures = (): string => `${$('tfoot').text()} ${$('#orders').closest('.datagrid').find('.pager-range').text()}`;
  expect(figures()).toBe('60 1–3 / 3');
  press('orders', 'insert_row');
  await until(() => status('order') === 'inserted');
  type('order', 'TOTAL', 5);
  press('order', 'submit');
  await until(() => figures() === '65 1–4 / 4');
  choose('orders', 0);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  type('order', 'TOTAL', 7);
  press('order', 'submit');
  await until(() => figures() === '62 1–4 / 4');
  press('orders', 'delete_row');
  await until(() => messages().length);
  $('dialog[open][role=alertdialog] .panel-buttons button').get(0)?.click();
  await until(() => figures() === '55 1–3 / 3');
});

it('shows the record that was pressed last with its own lines, in whichever order the answers come', async () => {
  await open();
  // The lines of order 1 are held back twice as long as those of order 2, so the answers come in
  // another order than the presses. The last press is on index 1, and a late answer for order 1
  // must not put its lines below order 2.
  for (const [i, delay] of [300, 150].entries()) await tell('next', { match: `parentRow={"ORDER_NO":${i + 1}`, delay });
  for (const index of [0, 1, 2, 1, 0, 1]) choose('orders', index);
  await idle();
  await answered('ORDER_LINES', 2);
  expect([textOf('order', 'REMARK'), textOf('order', 'CUSTOMER_ID'), cells('lines')]).toEqual([
    'b',
    'Anker Skibsudstyr A/S',
    '1:2:6 2:3:7',
  ]);
});

it('keeps what is being typed when its row is pressed again, and lets no other row take its place', async () => {
  await open();
  choose('orders', 0);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  type('order', 'REMARK', 'new');
  // Pressing the row that is already in edit must not load it again, which would put 'a' back over
  // what was typed.
  choose('orders', 0);
  expect([status('order'), textOf('order', 'REMARK')]).toEqual(['updated', 'new']);
  // Another row would replace the form's record. `leave` answers an unsaved form with a warning
  // and does not run what was to follow, so the text stays and the selection remains on the first
  // row. After the save the same press goes through.
  choose('orders', 1);
  await told('save data first');
  expect([textOf('order', 'REMARK'), $('#orders .selected').index()]).toEqual(['new', 0]);
  press('order', 'submit');
  await until(() => status('order') === 'view');
  choose('orders', 1);
  expect([textOf('order', 'REMARK'), await remarks()]).toEqual(['b', 'new b c']);
});

it.each([
  ['comes once that is stored', '', 'c updated'],
  ['does not where that is refused', 'The period is closed', 'new updated'],
])('a record that the page opens while another one is being saved %s', async (_, title, expected) => {
  await open();
  choose('orders', 0);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  type('order', 'REMARK', 'new');
  // The save is held at the server so that the page can ask for other records meanwhile. An empty
  // title spreads to nothing, so the first case is stored and the second is refused.
  await next({ hold: true, ...(title && { title }) });
  press('order', 'submit');
  // While a save is on its way, `leave` just notes what is wanted, and a later wish replaces an
  // earlier one. So index 2 is opened in the end and index 1 is not, and neither call shows a
  // message.
  for (const index of [1, 2]) call('datagrid', $('#orders'), 'edit_row', index);
  expect(messages()).toEqual([]);
  await release();
  if (title) await told(title);
  // After a refusal the noted wish must not be carried out: the form still holds the user's 'new'
  // and stays in edit, since opening 'c' would lose it.
  await until(() => `${textOf('order', 'REMARK')} ${status('order')}` === expected);
  expect([messages(), await remarks()]).toEqual([[], title ? 'a b c' : 'new b c']);
});

withKeys('stores a record and its new lines once, also when it is saved again', async () => {
  await open();
  choose('orders', 1);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  await idle();
  // The first pass saves and goes on editing, the second saves again with one more line. The line
  // of the first pass must count as stored by then: sent twice, it would show up as a fifth line.
  // The remark is the name of the action, so 'submit' shows that the second save arrived.
  for (const action of ['apply', 'submit']) {
    press('lines', 'insert_row');
    await userEvent.keyboard('4{Tab}1');
    type('order', 'REMARK', action);
    press('order', action);
    await idle();
  }
  expect([await lines(2), await remarks(), status('order'), await saves()]).toEqual(['1:2:6 2:3:7 3:4:1 4:4:1', 'a submit c', 'view', 2]);
});

/** The remark follows the pieces in all lines. */
async function openCounted(list = 'autoApply:true', events = 'onUpdated:addUp,onDeleted:addUp'): Promise<void> {
  // The grid's options name the handler by a word, so it has to be found on `window`. It writes
  // the sum of the pieces into the remark, which makes a wrong sum visible in what is stored.
  Object.assign(window, {
    addUp: () => void call('form', $('#order'), 'load', { REMARK: `${call('datagrid', $('#lines'), 'getTotal').QUANTITY}` }),
  });
  const counts = `editOnEnter:true,totalMode:'page',${events}`;
  // `$&` puts the matched text back, so the column keeps its field name and gains a sum after it.
  await open(list, '', 'panel', LINES.replace('editOnEnter:true', counts).replace(/field:'QUANTITY'/, "$&,total:'sum'"));
}

/** Edits the second order, and adds a line of one piece to it. What happens to its lines, which are read then, can be ordered before. */
async function addsLine(order?: () => Promise<unknown>): Promise<void> {
  choose('orders', 1);
  await idle();
  await order?.();
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  press('lines', 'insert_row');
  await userEvent.keyboard('4{Tab}1');
}
const holdLines = (): Promise<void> => hold('command=ORDER_LINES');

withKeys('a total that the page makes of the lines counts all, also where one is entered before the others have come', async () => {
  await openCounted();
  // The two stored lines are held back while a third is typed in, so for a moment the grid knows
  // one piece only. The submit goes out in this state, and the save has to wait: the remark must
  // become 6 + 7 + 1 = 14, not 1.
  await addsLine(holdLines);
  press('order', 'submit');
  await settled();
  await release();
  await until(() => status('order') === 'view');
  expect([await lines(2), await remarks()]).toEqual(['1:2:6 2:3:7 3:4:1', 'a 14 c']);
});

withKeys('a line that is entered before those that wait with their order have come stands among them once', async () => {
  await open('');
  await addsLine();
  // This list does not save at once, so the first new line waits there with its order. It is not
  // in the database and has to be put back when the order is edited again.
  press('order', 'submit');
  await until(() => status('order') === 'view');
  await addsLine(holdLines);
  // The second new line is finished before the stored ones are let in. Merging them must neither
  // drop it nor repeat the one that waits: two entries ':4:1' are expected, both without a number
  // because nothing has been stored yet.
  call('datagrid', $('#lines'), 'endEdit');
  await release();
  await idle();
  expect(cells('lines')).toBe('1:2:6 2:3:7 :4:1 :4:1');
});

withKeys('such a total is not stored while the others can not be read', async () => {
  await openCounted();
  // This time the held request ends in an error, so the two stored lines are missing and the sum
  // would be 1. The save has to stop with a message and send nothing; once the button has read the
  // lines again, the sum is 14 and the same save succeeds.
  await addsLine(() => hold('command=ORDER_LINES', { title: 'Busy' }));
  await release();
  await told('Busy');
  press('order', 'submit');
  await told('could not be read');
  expect([status('order'), await saves()]).toEqual(['updated', 0]);
  $('button:contains(Try again)').trigger('click');
  await until(() => textOf('order', 'REMARK') === '14');
  press('order', 'submit');
  await until(() => status('order') === 'view');
  expect([await lines(2), await remarks()]).toEqual(['1:2:6 2:3:7 3:4:1', 'a 14 c']);
});

it('such a total counts a line again whose deletion was refused, once its order is opened in a list saved by hand', async () => {
  // The handler runs on deletions alone here, so no edit of a line can correct the sum by chance.
  // Deleting the line of 6 pieces leaves 7 in the remark. When the server refuses this, the line
  // is back and the remark has to return to 13.
  await openCounted('', 'onDeleted:addUp');
  choose('orders', 1);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  await idle();
  choose('lines', 0);
  press('lines', 'delete_row');
  await told('Delete');
  press('order', 'submit');
  await until(() => status('order') === 'view');
  await next({ title: 'The period is closed' });
  press('orders', 'submit');
  await told('The period is closed');
  // Saving the list once more is not enough, because the remark that waits there still counts
  // without the line. The message sends the user into the order, where opening and confirming it
  // makes the sum anew; after that the list can be saved.
  press('orders', 'submit');
  await told('press OK, then save');
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  press('order', 'submit');
  await until(() => status('order') === 'view');
  press('orders', 'submit');
  await until(async () => (await remarks()) === 'a 13 c');
});

const customer = async (): Promise<unknown> => (await query('select CUSTOMER_ID from ORDERS where ORDER_NO = 2'))[0].CUSTOMER_ID;

it('what is changed in a new record while its list gives it another number is stored there, and not in that of somebody else', async () => {
  const number = "defaultValue:'autoseq[\\'ORDER_NO\\',1,1,1]'";
  const list = gridMarkup('orders', "remoteName:'sOrders.ORDERS',editForm:'order',sort:'ORDER_NO',order:'asc'", ["'ORDER_NO'", "'REMARK'"]);
  await show(list + formMarkup('order', 'panel', "remoteName:'sOrders.ORDERS'", [['ORDER_NO', 'textbox', '', number], ['REMARK']]));
  press('orders', 'insert_row');
  await until(() => status('order') === 'inserted');
  type('order', 'REMARK', 'd');
  press('order', 'submit');
  await until(() => cells('orders').endsWith('4:d'));
  // Somebody else takes number 4, which the list has given to its unsaved record. That record
  // therefore has to get another number when it is stored.
  await query("insert into ORDERS (ORDER_NO, REMARK) values (4, 'theirs')");
  await hold('"operator":"="');
  press('orders', 'submit');
  await arrived();
  // The save is under way and the record still has its old number when its row, the fourth, is
  // opened and changed. The first save stores 'd' beside 'theirs'; the later change to 'e' must
  // follow the record to its new number. Going by the old one, it would overwrite 'theirs'.
  choose('orders', 3);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  type('order', 'REMARK', 'e');
  await release();
  await until(async () => (await remarks()) === 'a b c theirs d');
  await idle();
  press('order', 'submit');
  press('orders', 'submit');
  await until(async () => (await remarks()) === 'a b c theirs e');
});

it('a save after a failed look-up leaves the code as it was stored', async () => {
  await open();
  // The look-up that turns the code into a company name fails, so the field shows the bare
  // 'ANKER'. Saving another field must then neither empty the code nor change it.
  await tell('next', { match: 'command=Customers', title: 'Busy' });
  choose('orders', 1);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  expect(textOf('order', 'CUSTOMER_ID')).toBe('ANKER');
  type('order', 'REMARK', 'new');
  press('order', 'submit');
  await until(() => status('order') === 'view');
  expect([await remarks(), await customer()]).toEqual(['a new c', 'ANKER']);
});

/**
 * Taking over a customer copies its City into REMARK. A remark that is still 'b' at the end thus
 * proves that the failed entry neither filled nor emptied it.
 */
const ADDRESS = `${CUSTOMER},columnMatchs:[{sourceField:'City',targetField:'REMARK'}]`;
/**
 * The element with the `textboxname` is not what the user sees; the box to click stands in the
 * element after it.
 */
const enters = (name: string): Promise<void> => userEvent.click($(`#order [textboxname=${name}]`).next().find('.field-text')[0]);
const elsewhere = (): Promise<void> => enters('REMARK');

withKeys.each<[what: string, isLate: boolean, leaves: () => unknown]>([
  ['Tab', false, () => userEvent.keyboard('{Tab}')],
  ['Tab', true, () => userEvent.keyboard('{Tab}')],
  ['Enter', false, () => userEvent.keyboard('{Enter}')],
  ['a press elsewhere', false, elsewhere],
  ['a press elsewhere', true, elsewhere],
  ['OK', false, () => undefined],
  ['OK', true, () => undefined],
])('a code that nobody knows is told before the save, and takes nothing of the record: left by %s, late %s', async (_, isLate, leaves) => {
  const fields = [['ORDER_NO'], ['REMARK'], ['CUSTOMER_ID', 'refval', ADDRESS]] as const;
  await show(
    gridMarkup('orders', "remoteName:'sOrders.ORDERS',editForm:'order',sort:'ORDER_NO',order:'asc',autoApply:true", ["'ORDER_NO'"]) +
      formMarkup('order', 'panel', "remoteName:'sOrders.ORDERS'", fields),
  );
  choose('orders', 1);
  press('orders', 'edit_row');
  await until(() => textOf('order', 'CUSTOMER_ID').startsWith('Anker'));
  await enters('CUSTOMER_ID');
  await userEvent.keyboard('{Control>}a{/Control}nobody');
  // In the late cases the look-up is still unanswered when the form is submitted, and is let go
  // only afterwards. The save has to wait for it. In the cases left by OK nothing is done before
  // the submit, so that press alone has to start the check.
  if (isLate) await hold('nobody');
  await leaves();
  if (!isLate) await answered('command=Customers');
  press('order', 'submit');
  if (isLate) await release();
  await until(() => $('#order .field-message').text() === 'This cannot be entered here: nobody');
  // `closest` gives null when the focus is elsewhere, which `expect.anything()` does not accept.
  // So the focus must be in the field with the fault, and typing can go on at once with the right
  // code.
  expect([status('order'), await saves(), document.activeElement?.closest('.refval')]).toEqual(['updated', 0, expect.anything()]);
  await userEvent.keyboard('{Control>}a{/Control}ANKER');
  press('order', 'submit');
  await until(() => status('order') === 'view');
  expect([await customer(), await remarks()]).toEqual(['ANKER', 'a b c']); // nor is anything filled anew
});

withKeys('a code in a line that can not be looked up holds up no save once its user has entered what it would have filled', async () => {
  // The product would fill QUANTITY with its price, so a save normally depends on the look-up.
  const lookup =
    "remoteName:'sBasic.Products',valueField:'ProductID',editable:true,columnMatchs:[{sourceField:'UnitPrice',targetField:'QUANTITY'}]";
  const columns = [`'PRODUCT_ID',editor:{type:'refval',options:{${lookup}}}`, "'QUANTITY',editor:'textbox'"];
  await open(
    undefined,
    undefined,
    undefined,
    gridMarkup('lines', "remoteName:'sOrders.ORDER_LINES',parentObject:'order',editOnEnter:true", columns),
  );
  choose('orders', 0);
  press('orders', 'edit_row');
  await idle();
  $('#lines td').get(0)?.focus();
  await userEvent.keyboard('{Enter}');
  await idle();
  // Three look-ups in a row fail, so that repeating the request does not help either. The user
  // enters the quantity 9 himself, which leaves nothing for the look-up to fill, and the line is
  // stored as '1:2:9'.
  await tell('next', { match: 'command=Products', title: 'Busy', times: 3 });
  await userEvent.keyboard('2{Tab}9');
  press('order', 'submit');
  await until(async () => (await lines(1)) === '1:2:9');
});

it('lines that their page has locked stay so while their order is edited', async () => {
  await show(
    gridMarkup('orders', "remoteName:'sOrders.ORDERS',editForm:'order'", ["'ORDER_NO'"]) +
      formMarkup('order', 'panel', "remoteName:'sOrders.ORDERS'", FIELDS, LINES.replace('editOnEnter', 'readonly:true,editOnEnter')),
  );
  const offered = (): unknown[] =>
    $('#linesTools .button')
      .get()
      .map((button) => button.getAttribute('aria-disabled') !== 'true');
  choose('orders', 0);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  await idle();
  // The grid was made read-only by its own options. Editing its order must not switch that off:
  // the first three buttons stay disabled, and the fourth can still be used.
  expect(offered()).toEqual([false, false, false, true]);
});

/** The next save goes out only when the answer of this is called. */
function holdSave(): () => void {
  // The real method is kept before the spy takes its place, and the spy stands in for one call
  // only. Saves after that one go straight through.
  const { updateData } = page;
  let go = (): void => undefined;
  vi.spyOn(page, 'updateData').mockImplementationOnce((...given) => {
    go = () => updateData(...given);
  });
  // The result is a function around `go`, not `go` itself, which is replaced when the save begins.
  // Calling it before that does nothing.
  return () => go();
}

withKeys('Escape neither stops the save of a dialog nor loses what is refused, and asks before it drops what was typed', async () => {
  await open('autoApply:true,recordLock:true', "mode:'dialog',closed:true,modal:true", 'dialog');
  const pressEscape = async (): Promise<void> => {
    // A browser may let a repeated Escape close a dialog even though the first one was prevented.
    // One press would not show whether the dialog withstands that.
    for (let i = 0; i < 5; i++) await userEvent.keyboard('{Escape}');
  };
  const isOpen = (): boolean => !!$('#order').closest('dialog[open]').length;
  choose('orders', 0);
  press('orders', 'edit_row');
  await until(isOpen);
  type('order', 'REMARK', 'new');
  // The first save is refused, so its text has to be still in the open dialog. The second one
  // succeeds and closes the dialog, although Escape was pressed while it was under way.
  await next({ title: 'Not today' });
  let go = holdSave();
  $('.form-submit').trigger('click');
  await pressEscape();
  go();
  await told('Not today');
  expect([isOpen(), textOf('order', 'REMARK'), await remarks()]).toEqual([true, 'new', 'a b c']);
  go = holdSave();
  press('order', 'submit');
  await pressEscape();
  go();
  await until(() => !isOpen());
  expect([await remarks(), cells('orders')]).toEqual(['new b c', '1:new 2:b 3:c']);
  press('orders', 'edit_row');
  await until(isOpen);
  type('order', 'REMARK', 'dropped');
  // Both ways out have to ask first, so the dialog must still be open with its text right after
  // each. The last button of the question keeps the dialog open, the first one drops the changes
  // and closes it.
  for (const [leave, button] of [
    [() => userEvent.keyboard('{Escape}'), 'last'],
    [() => $('#order').closest('dialog').find('.dialog-close').trigger('click'), 'first'],
  ] as const) {
    await leave();
    expect([isOpen(), textOf('order', 'REMARK')]).toEqual([true, 'dropped']);
    await told('without your changes', button);
  }
  await until(() => !isOpen());
  // One lock goes back after the successful save and one after the dropped edit. The two saves
  // counted below are the refused one and the stored one.
  await until(async () => (await sent('removeLock')).length === 2);
  expect([await remarks(), await saves()]).toEqual(['new b c', 2]);
});

it('the page is asked about a record once the line that is being typed into has ended', async () => {
  await open();
  choose('orders', 0);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated' && cells('lines') === '1:1:5');
  const seen: string[] = [];
  // `push` returns the new length, which is at least 1, so the handler returns false. That stops
  // the save: the form stays in edit and nothing is sent.
  Object.assign(call('form', $('#order'), 'options'), { onApply: () => !seen.push(cells('lines')) });
  call('datagrid', $('#lines'), 'edit_row', 0);
  // `val` raises no event, so the input event is sent by hand for the field to notice the change.
  // The line is still open when the form is submitted, and the handler must already see 500 in it.
  const [quantity] = $('#lines .in-edit .field-text').last().trigger('focus').val('500');
  quantity.dispatchEvent(new Event('input', { bubbles: true }));
  press('order', 'submit');
  await until(() => seen.length);
  expect([seen, status('order'), await saves()]).toEqual([['1:1:500'], 'updated', 0]);
});

it('tells a second user that the record is being edited, and gives back each lock once nobody needs it', async () => {
  await open('autoApply:true,recordLock:true');
  // A second user holds order 2, so trying to edit it ends in the message and the form goes on
  // showing it. No lock was granted for it, hence none must be given back later.
  await tell('lock', { user: 'anna', remoteName: 'sOrders.ORDERS', row: { ORDER_NO: 2 } });
  choose('orders', 1);
  press('orders', 'edit_row');
  await told('Data is editing by other');
  expect(status('order')).toBe('select');
  choose('orders', 0);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  choose('orders', 2); // nobody has touched the first one
  // Leaving the untouched order 1 ends its edit through `leave`, without a question. Exactly one
  // lock goes back, and the request carries the key of the record but none of its other columns.
  await until(async () => (await sent('removeLock')).length === 1);
  expect([status('order'), textOf('order', 'REMARK'), (await sent('removeLock'))[0].rows]).toEqual(['select', 'c', '[{"ORDER_NO":1}]']);
});

withKeys.each([
  ['beside its list', '', 'panel'],
  ['in a dialog', "mode:'dialog',closed:true,modal:true", 'dialog'],
])('a record opens at once, and its save waits for its lock: %s', async (_, options, kind) => {
  const loaded = vi.spyOn(console, 'debug').mockImplementation(() => undefined);
  Object.assign(window, { loaded: (row: Row) => console.debug(row.REMARK) });
  await open('autoApply:true,recordLock:true', `onLoad:loaded${options && `,${options}`}`, kind);
  const hold = (): Promise<unknown> => tell('next', { match: 'mode=addLock', hold: true });
  await hold();
  // The database changes after the list was read, so the form first opens with the old 'a'. Once
  // the lock is granted, the record is loaded as it now stands. The save must then keep the remark
  // of the other user next to the customer that was typed in meanwhile.
  await query("update ORDERS set REMARK = 'new', CUSTOMER_ID = 'ANKER' where ORDER_NO = 1");
  choose('orders', 0);
  press('orders', 'edit_row');
  type('order', 'CUSTOMER_ID', 'OAKHI');
  press('order', 'submit');
  await until(() => $('dialog.progress[open]').length);
  // The save was pressed while the lock was still being asked for. It shows its progress but must
  // not reach the server before the lock is there.
  expect(await saves()).toBe(0);
  await tell('release');
  await until(() => saves());
  await idle();
  expect(await query('select REMARK, CUSTOMER_ID from ORDERS where ORDER_NO = 1')).toEqual([{ REMARK: 'new', CUSTOMER_ID: 'OAKHI' }]);
  // The handler has run for the row out of the list and once more for the row that came with the
  // lock, in this order.
  expect(loaded.mock.calls.flat().slice(-2)).toEqual(['a', 'new']);

  await hold();
  await tell('lock', { user: 'anna', remoteName: 'sOrders.ORDERS', row: { ORDER_NO: 2 } });
  choose('orders', 1);
  press('orders', 'edit_row');
  type('order', 'REMARK', 'mine');
  await tell('release');
  await told('Data is editing by other (anna)');
  // When the lock is refused, what was typed is given up. Beside its list the form shows the
  // stored 'b' again; a dialog is in view state, and its text is not compared, as both sides are
  // then `true`. The one save is still that of the first part.
  expect([status('order'), kind === 'dialog' || textOf('order', 'REMARK'), await saves()]).toEqual([
    kind === 'dialog' ? 'view' : 'select',
    kind === 'dialog' || 'b',
    1,
  ]);
});

withKeys('an error that comes while somebody types in a form takes none of his keys', async () => {
  await open('autoApply:true,recordLock:true', '', 'dialog');
  // Here the request for the lock fails with an error, which is not the same as a record held by
  // somebody else: the edit goes on.
  await next({ match: 'mode=addLock', hold: true, title: 'Busy' });
  choose('orders', 0);
  press('orders', 'edit_row');
  await until(() => status('order') === 'updated');
  type('order', 'REMARK', 'two');
  await tell('release');
  await until(() => messages().includes('Busy'));
  // The keys follow while the message is on the screen. If it took the focus, they would be lost
  // and the stored remark would be 'two'.
  await userEvent.keyboard(' words');
  press('order', 'submit');
  await until(async () => (await remarks()) === 'two words b c');
});

withKeys('a list that collects changes keeps a record with its lines and its lock until it saves', async () => {
  await open('autoApply:false,recordLock:true', "mode:'dialog',closed:true,modal:true", 'dialog');
  const isOpen = (): boolean => !!$('#order').closest('dialog[open]').length;
  const edit = async (remark?: string, end = 'submit'): Promise<void> => {
    press('orders', 'edit_row');
    await until(isOpen);
    await idle();
    if (remark) type('order', 'REMARK', remark);
    press('order', end);
    await until(() => !isOpen());
  };
  choose('orders', 1);
  press('orders', 'edit_row');
  await until(isOpen);
  await idle();
  press('lines', 'insert_row');
  await userEvent.keyboard('4{Tab}1');
  press('order', 'submit');
  await until(() => !isOpen());
  // The order already waits in the list with its new line, so closing this edit drops its text but
  // not the lock. `unlock` asks the grid before it gives back a lock that the list may still need,
  // and so no `removeLock` is counted below.
  await edit('given up', 'close');
  await edit('new');
  expect([cells('orders'), await lines(2), await saves(), (await sent('removeLock')).length]).toEqual([
    '1:a 2:new 3:c',
    '1:2:6 2:3:7',
    0,
    0,
  ]);
  // Order 1 is opened and closed untouched, so nothing of it waits in the list and its lock goes
  // back at once. That of order 2 follows when the list is saved, which takes one request for the
  // remark and the line together.
  choose('orders', 0);
  await edit(undefined, 'close');
  await until(async () => (await sent('removeLock')).length === 1);
  press('orders', 'submit');
  await until(async () => (await lines(2)) === '1:2:6 2:3:7 3:4:1');
  await until(async () => (await sent('removeLock')).length === 2);
  expect([await remarks(), await saves()]).toEqual(['a new c', 1]);
});

it.each([
  ['datepicker', 'editable:true', '31.12.26x', '2026-05-07'],
  ['numberbox', '', '12 boxes', '5'],
  ['combobox', "items:[{value:'5',text:'Five'}]", 'Fife', 'Five'],
])(
  'with messages in place of marks, an entry that stands for no value is told before the save: %s',
  async (control, options, typed, stored) => {
    await show(formMarkup('order', 'panel', "remoteName:'sOrders.ORDERS',validateStyle:'dialog'", [['REMARK', control, options]]));
    // The stored value has to suit the control: a date for the datepicker, and 5 for the other
    // two, which the combobox shows as 'Five'. The form is reloaded since it was filled before
    // this update.
    await query(`update ORDERS set REMARK = '${control === 'datepicker' ? stored : 5}'`);
    call('form', $('#order'), 'reload');
    await idle();
    press('order', 'edit_row');
    type('order', 'REMARK', typed);
    press('order', 'submit');
    await told(typed);
    // The entry that stands for nothing is replaced by the stored value after the message. Nothing
    // may be saved by the same press, or the user would believe that his entry was taken.
    expect([status('order'), textOf('order', 'REMARK'), await saves()]).toEqual(['updated', stored, 0]);
  },
);

it('a new kind of field is filled and saved as it says that it is one; of any other the author hears, and it keeps what is stored', async () => {
  const fault = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // Both controls are alike but for `isField`, so any difference between them comes from that
  // alone.
  for (const [name, isField] of [
    ['stars', true],
    ['dots', false],
  ] as const)
    defineControl(name as never, {
      isField,
      show: (source) =>
        takeName(source, $<HTMLInputElement>('<input type="hidden" class="textbox-value">' as never).insertAfter(source)[0]),
      methods: { getValue: (set: JQuery) => set.next().val(), setValue: (set: JQuery, value: string) => set.next().val(value) },
    });
  await show(formMarkup('order', 'panel', "remoteName:'sOrders.ORDERS'", [['STATUS'], ['REMARK', 'dots'], ['CUSTOMER_ID', 'stars']]));
  const save = async (change: () => unknown): Promise<Row> => {
    press('order', 'edit_row');
    change();
    press('order', 'submit');
    await until(() => status('order') === 'view');
    return (await query('select STATUS, REMARK, CUSTOMER_ID from ORDERS where ORDER_NO = 1'))[0];
  };
  // Only the status was changed. The column shown by 'dots', which does not say that it is a
  // field, must come through this save as it was and not be emptied.
  expect(await save(() => type('order', 'STATUS', 'new'))).toEqual({ STATUS: 'new', REMARK: 'a', CUSTOMER_ID: 'ALDER' });
  const [stars, dots] = ['CUSTOMER_ID', 'REMARK'].map((name) => $(`#order [name=${name}]`));
  expect(await save(() => [stars.val('ANKER'), dots.val('filled')])).toEqual({ STATUS: 'new', REMARK: 'filled', CUSTOMER_ID: 'ANKER' });
  // There were two saves but one complaint is expected, which names the form and the column so
  // that the author finds the place. 'stars' causes none.
  expect(fault.mock.calls.map(([words]) => words)).toEqual([expect.stringMatching(/#order.*"REMARK"/)]);
});

/** Whether nobody holds the lock of an order. */
const isFree = async (ORDER_NO: number): Promise<boolean> =>
  !(await tell<{ heldBy?: string }>('lock', { user: 'anna', remoteName: 'sOrders.ORDERS', row: { ORDER_NO } })).heldBy;

it.each([true, false])(
  'a form in the place of its list shows one record, then the list again, that saves at once: %s',
  async (autoApply) => {
    await open(`autoApply:${autoApply},recordLock:true`, "mode:'switch'");
    // The two answers stand for the list and the form. Exactly one of them is to be seen at a
    // time, and choosing a row does not yet change that; editing does.
    const shown = (): boolean[] => ['orders', 'order'].map((id) => $(`#${id}`).is(':visible'));
    expect(shown()).toEqual([true, false]);
    choose('orders', 1);
    expect(shown()).toEqual([true, false]);
    press('orders', 'edit_row');
    await until(() => shown()[1]);
    type('order', 'REMARK', 'new');
    press('order', 'submit');
    await until(() => shown()[0]);
    press('orders', 'edit_row');
    await until(() => shown()[1]);
    type('order', 'REMARK', 'given up');
    press('order', 'close');
    expect([shown(), cells('orders')]).toEqual([[true, false], '1:a 2:new 3:c']);
    choose('orders', 0);
    press('orders', 'edit_row');
    await until(() => shown()[1]);
    press('order', 'submit'); // as it is
    await until(() => shown()[0]);
    // Order 1 was submitted without a change, so there is nothing to save and its lock is not
    // needed any more. This holds for both kinds of list.
    await until(() => isFree(1));
    // A list that collects changes stores the order now and frees its lock after that. For one
    // that saves at once the remark was stored long before, and the same checks must hold.
    press('orders', 'submit');
    await until(async () => (await remarks()) === 'a new c');
    await until(() => isFree(2));
  },
);

/**
 * A third level: the deliveries belong to the line chosen in the grid above, which itself belongs
 * to the order.
 */
const DELIVERIES = gridMarkup('deliveries', "remoteName:'sOrders.DELIVERIES',parentObject:'lines'", [
  "'DELIVERY_NO'",
  "'WAREHOUSE',editor:'textbox'",
]);
const deliveries = async (): Promise<string> =>
  (await query('select * from DELIVERIES order by ORDER_NO, LINE_NO, DELIVERY_NO'))
    .map(({ LINE_NO, DELIVERY_NO, WAREHOUSE }) => `${LINE_NO}:${DELIVERY_NO}:${WAREHOUSE}`)
    .join(' ');

describe.runIf(server.browser === 'chromium').each([
  ['saves at once', 'autoApply:true,recordLock:true'],
  ['collects changes', 'autoApply:false,recordLock:true'],
])('below the lines of a record in a list that %s', (_what, list) => {
  beforeEach(async () => {
    await query('delete from DELIVERIES');
    await query("insert into DELIVERIES (ORDER_NO, LINE_NO, DELIVERY_NO, WAREHOUSE) values (2, 1, 1, 'a'), (2, 1, 2, 'b'), (2, 1, 3, 'c')");
    await open(list, '', 'panel', LINES + DELIVERIES);
    choose('orders', 1);
    await until(() => cells('lines') === '1:2:6 2:3:7');
  });

  const edit = async (): Promise<void> => {
    press('orders', 'edit_row');
    await until(() => status('order') === 'updated');
    await idle();
  };
  const end = async (action: string): Promise<void> => {
    press('order', action);
    await until(() => status('order') === 'view');
    await idle();
  };
  /** Deletes the first delivery of the first line, changes the second one and adds one. */
  const change = async (name: string): Promise<void> => {
    choose('lines', 0);
    await until(() => cells('deliveries').startsWith('1:a'));
    await userEvent.keyboard('{Escape}');
    choose('deliveries', 0);
    press('deliveries', 'delete_row');
    await told('Confirm to');
    // The deletion has moved the rows up, so index 0 is now the delivery with number 2. Together
    // with the new one, which has no number yet, the grid reads '2:x 3:c :x'.
    choose('deliveries', 0);
    press('deliveries', 'edit_row');
    await until(() => $('#deliveries .in-edit').length);
    await userEvent.keyboard(`${name}{Enter}`);
    press('deliveries', 'insert_row');
    await userEvent.keyboard(`${name}{Enter}`);
    expect(cells('deliveries')).toBe(`2:${name} 3:c :${name}`);
  };

  it('nothing is stored that was given up', async () => {
    await edit();
    await change('x');
    await end('close');
    await edit();
    // The second edit changes just the remark, yet it saves the same order. Deliveries left over
    // from the edit that was given up would be stored along with it.
    type('order', 'REMARK', 'new');
    await end('submit');
    press('orders', 'submit');
    await until(async () => (await remarks()) === 'a new c');
    await idle();
    expect([await deliveries(), cells('deliveries')]).toEqual(['1:1:a 1:2:b 1:3:c', '1:a 2:b 3:c']);
  });

  it.runIf(list.includes('autoApply:false'))('what was kept with the record is stored, and only that', async () => {
    await edit();
    await change('x');
    await end('submit');
    // Going to order 1 and back fills the grids with other rows in between. The changes kept with
    // order 2 have to come back from what waits in the list, as the database does not have them.
    choose('orders', 0);
    await until(() => cells('lines') === '1:1:5' && !cells('deliveries'));
    choose('orders', 1);
    await edit();
    await until(() => cells('deliveries') === '2:x 3:c :x');
    choose('lines', 0);
    await userEvent.keyboard('{Escape}');
    press('deliveries', 'insert_row');
    await userEvent.keyboard('y{Enter}');
    await end('close');
    press('orders', 'submit');
    // The 'y' was given up by the close, but what had been kept before must survive that: number 1
    // is deleted, 2 is changed, and the new one is stored as 4.
    await until(async () => (await deliveries()) === '1:2:x 1:3:c 1:4:x');
  });

  it.runIf(list.includes('autoApply:false'))('what was kept below a new line is shown there again, and stored as it is left', async () => {
    await edit();
    press('lines', 'insert_row');
    await userEvent.keyboard('4{Enter}');
    for (const name of ['x', 'y']) {
      press('deliveries', 'insert_row');
      await userEvent.keyboard(`${name}{Enter}`);
    }
    await end('submit');
    await edit();
    await until(() => cells('lines').endsWith(':4:'));
    choose('lines', 2);
    await userEvent.keyboard('{Escape}');
    // Neither the line nor its deliveries have numbers yet, so they can not be found again by
    // their keys. Both must nevertheless be shown below the new line and nowhere else.
    await until(() => cells('deliveries') === ':x :y');
    choose('deliveries', 0);
    press('deliveries', 'delete_row');
    await told('Confirm to');
    await end('submit');
    press('orders', 'submit');
    await until(async () => (await deliveries()) === '1:1:a 1:2:b 1:3:c 3:1:y');
    expect(await lines(2)).toBe('1:2:6 2:3:7 3:4:null');
  });
});

/** What is stored of the newest order: its remark, its lines and their deliveries. */
const newest = async (): Promise<string> => {
  // The orders put in by `beforeEach` end at 3, so a higher number belongs to a record that the
  // test itself has made.
  const of = (table: string): Promise<Row[]> => query(`select * from ${table} where ORDER_NO > 3 order by ORDER_NO, LINE_NO`);
  const orders = await query('select REMARK from ORDERS where ORDER_NO > 3');
  const [lines, deliveries] = [await of('ORDER_LINES'), await of('DELIVERIES')];
  return [
    ...orders.map(({ REMARK }) => REMARK),
    ...lines.map(({ LINE_NO, PRODUCT_ID }) => `${LINE_NO}:${PRODUCT_ID}`),
    ...deliveries.map(({ LINE_NO, WAREHOUSE }) => `${LINE_NO}:${WAREHOUSE}`),
  ].join(' ');
};

describe.runIf(server.browser === 'chromium')('a new record', () => {
  /** With lines for these products, the last one with a delivery. */
  const begin = async (...products: number[]): Promise<void> => {
    await query('delete from DELIVERIES');
    // The numbers begin anew.
    for (const table of ['ORDERS', 'ORDER_LINES', 'DELIVERIES'])
      seeAnswer(`sOrders.${table}`, {}, { keys: 'ORDER_NO', rows: [], total: 0 });
    await open('autoApply:true,recordLock:true', '', 'panel', LINES + DELIVERIES);
    press('orders', 'insert_row');
    await until(() => status('order') === 'inserted');
    await idle();
    type('order', 'REMARK', 'd');
    for (const product of products) {
      press('lines', 'insert_row');
      await idle();
      await userEvent.keyboard(`${product}{Enter}`);
    }
    press('deliveries', 'insert_row');
    await userEvent.keyboard('x{Enter}');
  };

  it.each<[what: string, order: object, message: string]>([
    ['was refused', { title: 'The period is closed.' }, 'The period is closed.'],
    ['got no answer', { lose: true }, 'may have been saved'],
    ['never arrived', { status: 504 }, 'may have been saved'],
  ])('is stored once with a line and its delivery, in one request, also when that %s at first', async (_what, order, message) => {
    await begin(4);
    await next(order);
    press('order', 'submit');
    await told(message);
    // With a lost answer the record is already stored, while in the other two cases it is not. The
    // form can not tell a lost answer from a request that never arrived, so both give the same
    // message and it stays a new record.
    expect([status('order'), await newest()]).toEqual(['inserted', 'lose' in order ? 'd 1:4 1:x' : '']);
    press('deliveries', 'insert_row');
    await userEvent.keyboard('y{Enter}');
    // The delivery that may have been stored is replaced before the second save. The result has to
    // be one order with 'y' alone, even where 'x' is in the database by then.
    choose('deliveries', 0);
    press('deliveries', 'delete_row');
    await told('Confirm to');
    press('order', 'submit');
    await until(() => status('order') === 'view');
    await idle();
    expect([await newest(), cells('orders'), await saves()]).toEqual(['d 1:4 1:y', '1:a 2:b 3:c 4:d', 2]);
  });

  it.each<[what: string, order: object, message: string]>([
    ['was refused', { title: 'The period is closed.' }, 'The period is closed.'],
    ['got no answer', { lose: true }, 'may have been saved'],
    ['never arrived', { status: 504 }, 'may have been saved'],
  ])(
    'says what is stored when the line with the delivery has to follow and %s, stays locked, and stores the rest once',
    async (_what, order, message) => {
      await begin(3, 4);
      const marked = (): string[] =>
        $('.is-unstored')
          .get()
          .map(({ title, textContent }) => `${textContent}: ${title}`);
      // Only the request that carries the delivery is disturbed. The order and its first line go
      // ahead of it and are stored, which is why the message has to say both what failed and that
      // the rest is saved.
      await tell('next', { match: 'WAREHOUSE', ...order });
      press('order', 'submit');
      await until(() => messages().some((shown) => shown.includes(message) && shown.includes('all else is saved')));
      // The order exists by now, so the form has gone from a new record to an edited one. The two
      // marks are on the second line and its delivery, each with the reason as its title.
      expect([status('order'), marked()]).toEqual(['updated', [expect.stringContaining(message), expect.stringContaining(message)]]);
      // A stored order that is still being edited needs a lock like any other, so one is taken for
      // number 4. It goes back after the second save, as the last check of this test expects.
      expect((await sent('addLock')).map(({ row }) => row)).toEqual(['{"ORDER_NO":4}']);
      await told(message);
      press('order', 'submit');
      await until(() => status('order') === 'view');
      await idle();
      expect([await newest(), cells('orders'), marked()]).toEqual(['d 1:3 2:4 2:x', '1:a 2:b 3:c 4:d', []]);
      await until(async () => (await sent('removeLock')).length === 1);
    },
  );
});

/**
 * A form with no list beside it, which reads its records itself. `parameters` are what the page
 * was opened with, `more` are further options of the form. The default 'new' shows up when the
 * form begins a new record.
 */
const alone = (parameters?: object, more = ''): Promise<void> =>
  show(
    formMarkup('order', 'panel', `remoteName:'sOrders.ORDERS'${more}`, [
      ['ORDER_NO'],
      ['REMARK', 'textbox', '', "defaultValue:'constant[\\'new\\']'"],
    ]),
    parameters as never,
  );
const turn = async (step: string): Promise<void> => {
  $(`[data-step=${step}]`).trigger('click');
  await idle();
};

it('a form without a list pages through the records, and stays at one while that is edited', async () => {
  await alone();
  await turn('next');
  expect([textOf('order', 'REMARK'), status('order'), $('.pager').is(':visible')]).toEqual(['b', 'view', true]);
  press('order', 'edit_row');
  // Paging away would leave the edit, so the pager is hidden until the record is saved.
  expect($('.pager').is(':visible')).toBe(false);
  type('order', 'REMARK', 'new');
  press('order', 'submit');
  await until(() => status('order') === 'view');
  await turn('last');
  press('order', 'delete_row');
  await until(() => messages().length);
  // The message is there but has not been answered, so nothing may be deleted yet. After the
  // answer the form moves to the record that is left next to it, which is now called 'new'.
  expect(await remarks()).toBe('a new c');
  await told('Delete');
  await until(() => textOf('order', 'REMARK') === 'new');
  await idle();
  for (const left of ['a', '']) {
    call('form', $('#order'), 'delete_row'); // as a page script does, which has seen to the question
    await until(() => textOf('order', 'REMARK') === left);
    await idle();
  }
  // With no record left, a new one is all that the form can offer. Pressing the other two buttons
  // must do nothing, not even show a message.
  expect($('#orderTools .button:not([aria-disabled])').text()).toBe('insert_row');
  for (const action of ['edit_row', 'delete_row']) press('order', action);
  expect([status('order'), messages(), await remarks()]).toEqual(['view', [], '']);
});

it('a form reads its record again, or by the condition that a page script has set since', async () => {
  const reload = async (): Promise<string> => {
    call('form', $('#order'), 'reload');
    await idle();
    return textOf('order', 'REMARK');
  };
  await alone();
  await turn('next');
  expect(await reload()).toBe('b');
  // The condition fits orders 1 and 3. The first attempt to read by it fails and must leave 'b' in
  // place without using the condition up: the next one shows 'a', and paging on from there skips
  // order 2 and comes to 'c'.
  Object.assign(call('form', $('#order'), 'options'), { whereItems: [{ field: 'CUSTOMER_ID', operator: '=', value: 'ALDER' }] });
  await tell('next', { match: 'mode=getDataset', title: 'Not now' });
  expect(await reload()).toBe('b');
  await told('Not now');
  expect(await reload()).toBe('a');
  await turn('next');
  expect(await reload()).toBe('c');

  await open();
  choose('orders', 1);
  await idle();
  expect(await reload()).toBe('b');
});

it('a record that a form edits alone is locked meanwhile; whoever finds it locked sees what is stored', async () => {
  await alone(undefined, ',recordLock:true');
  // The requests for locks and those that give them back, counted as a pair. After each finished
  // edit both numbers have to be equal.
  const locks = async () => [(await sent('addLock')).length, (await sent('removeLock')).length];
  press('order', 'edit_row');
  await until(async () => (await locks())[0]);
  await idle();
  press('order', 'close');
  await until(() => status('order') === 'view');
  expect(await locks()).toEqual([1, 1]);
  press('order', 'edit_row');
  await until(async () => (await locks())[0] === 2);
  await idle();
  // Reading the record again ends the edit as well, so this must give the lock back just as
  // closing does.
  call('form', $('#order'), 'reload');
  await until(() => status('order') === 'view');
  await until(async () => (await locks())[1] === 2);
  await tell('lock', { user: 'anna', remoteName: 'sOrders.ORDERS', row: { ORDER_NO: 1 } });
  await tell('next', { match: 'mode=addLock', hold: true });
  // The form opens before the answer about the lock is there, so the user can already type. When
  // another user turns out to hold the record, 'mine' is dropped and the stored 'a' is shown.
  press('order', 'edit_row');
  type('order', 'REMARK', 'mine');
  await tell('release');
  await told('Data is editing by other (anna)');
  await until(() => textOf('order', 'REMARK') === 'a');
  expect([status('order'), await remarks()]).toEqual(['view', 'a b c']);
});

// Where both are given, `whereItems` wins over FORM_PRESENTATION, so the sixth case shows 'c' and
// not 'a'. It counts only when `targetRemoteName` is that of the form: the last case names another
// one and gets the first record, just to look at.
it.each<[string, object | undefined, string, string]>([
  ['a record to look at', { FORM_PRESENTATION: "ORDER_NO='2'", NAVIGATOR_MODE: 0 }, 'view', 'b'],
  ['a record of the past', { FORM_PRESENTATION: "ORDER_NO='2'", FLNAVIGATOR_MODE: '6' }, 'view', 'b'],
  ['a record to work on', { FORM_PRESENTATION: "ORDER_NO='2';REMARK='b'", NAVIGATOR_MODE: '2' }, 'updated', 'b'],
  ['a record that has gone', { FORM_PRESENTATION: "ORDER_NO='9'" }, 'view', ''],
  ['a new record', { NAVIGATOR_MODE: 1 }, 'inserted', 'new'],
  [
    'what another page has led to',
    { targetRemoteName: 'sOrders.ORDERS', whereItems: [{ field: 'REMARK', operator: '=', value: 'c' }], FORM_PRESENTATION: "ORDER_NO='1'" },
    'updated',
    'c',
  ],
  [
    'the first record of all',
    { targetRemoteName: 'sOrders.OTHERS', whereItems: [{ field: 'REMARK', operator: '=', value: 'c' }] },
    'view',
    'a',
  ],
])('a page that was opened for %s shows it', async (_what, parameters, expected, remark) => {
  await alone(parameters);
  expect([status('order'), textOf('order', 'REMARK')]).toEqual([expected, remark]);
  // The same parameters have to lead to the same state when the form has a list beside it.
  await show(
    gridMarkup('orders', "remoteName:'sOrders.ORDERS',editForm:'order',autoApply:true", ["'ORDER_NO'"]) +
      formMarkup('order', 'panel', "remoteName:'sOrders.ORDERS'", [['ORDER_NO'], ['REMARK']]),
    parameters as never,
  );
  expect(status('order')).toBe(expected);
});

it('what is wrong with a field is told below it, and leaves the columns of the form as wide as they are', async () => {
  const cell = (name: string, options: string): string =>
    `<td><span class="form-field">${name}</span></td><td><input class="desktop-textbox" name="${name}" data-options="width:'100%',${options}"></td>`;
  await show(`<div id="order" class="desktop-form desktop-panel" style="width:500px"><table class="form-table"><tr>
    ${cell('REMARK', "validType:'maxLength[200]'")}${cell('CUSTOMER_ID', '')}</tr></table></div>`);
  const widths = (): number[] =>
    $('#order td')
      .get()
      .map(({ offsetWidth }) => offsetWidth);
  const before = widths();
  // One character more than the 200 that the field allows.
  type('order', 'REMARK', 'x'.repeat(201));
  call('form', $('#order'), 'validate');
  await until(() => $('.field-message:visible').length);
  // The fields take the whole width of their cells, so a long message could stretch its own column
  // and squeeze the other one.
  expect(widths()).toEqual(before);
  // The message fills its cell but for 8 pixels. A precision of -1 accepts a difference of less
  // than 5 pixels.
  expect($('.field-message').width()).toBeCloseTo(before[1] - 8, -1);
});
