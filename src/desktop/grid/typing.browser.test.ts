// Whoever types on while the server is asked finds each entry where it was meant to go, and none elsewhere.
import $ from 'jquery';
import { beforeEach, expect, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cells, gridMarkup, idle, press, query, reset, show, until } from '../../../test/support/desk';
import { withKeys } from '../../../test/support/keys';
import { tell } from '../../../test/support/tell';
import { call } from '../../kit/desktop/control';

/**
 * Choosing a product copies its UnitPrice into PRICE. As the setup makes that ten times the
 * ProductID, a price of 20 beside product 2 shows that the lookup filled it, while 7 beside it can
 * only have been typed.
 */
const LOOKUP = `remoteName:'sBasic.Products',valueField:'ProductID',textField:'ProductID',editable:true,required:true,
  columnMatchs:[{sourceField:'UnitPrice',targetField:'PRICE'}]`;
/**
 * The order of the columns decides how the expected texts are read: 2:5:20 is product 2, quantity
 * 5, price 20. Sorting by LINE_NO keeps each line in its place when rows are read again.
 */
const LINES = gridMarkup('lines', "remoteName:'sOrders.ORDER_LINES',recordLock:true,sort:'LINE_NO',order:'asc'", [
  `'PRODUCT_ID',editor:{type:'refval',options:{${LOOKUP}}}`,
  "'QUANTITY',editor:'numberbox'",
  "'PRICE',editor:'numberbox'",
]);

// Each test starts from three equal lines, 1:1:1. Their price differs from the 10 that product 1
// costs, so a lookup that wrongly filled an untouched line would show. The focus comes last, since
// the keys go to whatever holds it.
beforeEach(async () => {
  await reset();
  await query('delete from ORDER_LINES');
  for (const no of [1, 2, 3])
    await query(`insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID, QUANTITY, PRICE) values (1, ${no}, 1, 1, 1)`);
  await query('update Products set UnitPrice = ProductID * 10');
  await show(LINES);
  $('#lines td').get(0)?.focus();
});

/**
 * Matching requests stay unanswered until `tell('release')`. The high count covers repeated
 * requests too, so that a second row's lookup waits like the first one's.
 */
const hold = (match: string): Promise<unknown> => tell('next', { match, hold: true, times: 99 });
const [LOCK, LOOK_UP] = ['mode=addLock', 'command=Products'];
const lockedByAnna = (LINE_NO: number): Promise<unknown> =>
  tell('lock', { user: 'anna', remoteName: 'sOrders.ORDER_LINES', row: { ORDER_NO: 1, LINE_NO } });
const told = (): string => $('dialog[open] .message-text').text();

// Each case names what is held, the keys, and the rows expected. In the first, 7 and 8 are typed
// as prices and outlast the late answers; in the second nobody types one, so product 2 brings 20.
// The line opened after it gets only a quantity and keeps its price of 1.
withKeys.each<[what: string, held: string[], typed: string, stored: string]>([
  ['at the end of a row by Tab', [LOOK_UP], '{Enter}2{Tab}5{Tab}7{Tab}3{Tab}6{Tab}8{Enter}', '2:5:7 3:6:8 1:1:1'],
  ['at the end of a row by Enter', [LOOK_UP], '{Enter}2{Tab}5{Enter}{ArrowDown}{F2}6{Enter}', '2:5:20 1:6:1 1:1:1'],
  ['for a lock, from the first key on', [LOCK], '{F2}21{Backspace}{Tab}701{Tab}{Tab}3{Enter}', '2:701:20 3:1:30 1:1:1'],
  ['for both, and goes back to a field', [LOCK, LOOK_UP], '{F2}2{Tab}{Tab}7{Shift>}{Tab}{/Shift}5{Enter}', '2:5:7 1:1:1 1:1:1'],
  ['for a save', ['mode=updateDataset'], '{F2}2{Enter}{Control>}s{/Control}{ArrowDown}{F2}3{Enter}', '2:1:20 3:1:30 1:1:1'],
])('while it waits %s', async (_what, held, typed, stored) => {
  for (const match of held) await hold(match);
  await userEvent.keyboard(typed);
  // All keys are typed before any held answer arrives, so each entry has to find its row and field
  // without the server's help.
  await tell('release');
  await until(() => cells('lines') === stored);
  await idle();
  expect($('.in-edit').length).toBe(0);
});

// The first line is refused only after keys for it have been typed. The refusal must drop these,
// and also those that its user still types for it before he moves on by Tab.
withKeys(
  'a line in use by somebody else stays as it is, the keys for it reach no other one, and who types is not kept from it',
  async () => {
    await lockedByAnna(1);
    await hold(LOCK);
    await userEvent.keyboard('{Enter}2{Tab}5');
    await tell('release');
    await until(() => told().includes('Data is editing by other (anna)'));
    expect($('.in-edit').length).toBe(0);
    // The first 5 and the 7 still belong to the refused line and vanish. From the second Tab on
    // the keys belong to the next line, which becomes 3:6:8.
    await userEvent.keyboard('5{Tab}7{Tab}3{Tab}6{Tab}8{Enter}');
    await until(() => cells('lines') === '1:1:1 3:6:8 1:1:1');
    const marked = (): string[] =>
      $('.is-unstored')
        .get()
        .map((line) => `${$(line).index()} ${line.title}`);
    expect(marked()).toEqual(['0 Data is editing by other (anna)']);
    expect(told()).toContain('Data is editing by other');
    await userEvent.keyboard('{Escape}'); // no edit is left to be given up
    await until(() => !told());
    // Once the other user's lock is gone, opening the line again gets the lock, and that alone
    // takes the mark away: nothing is typed here.
    await tell('lock', { user: 'anna', release: true });
    await userEvent.keyboard('{ArrowUp}{F2}');
    await until(() => !marked().length);
  },
);

// Unlike a line that somebody else holds, a request that merely failed says nothing about the
// lock. So the row stays in edit with its entries, and the lock is asked for once more when the
// edit is to end.
withKeys('a lock that nobody has refused is asked for again before anything is stored, and nothing typed is lost', async () => {
  await tell('next', { match: LOCK, title: 'Busy', times: 2 });
  await userEvent.keyboard('{F2}2{Tab}5');
  await until(() => told() === 'Busy');
  await userEvent.keyboard('5{Enter}');
  await until(() => $('.is-unstored').length);
  // A row in edit has fields in place of texts, so its three cells read as empty: "::". It shows
  // that the line is still open.
  expect(cells('lines')).toBe(':: 1:1:1 1:1:1');
  // Two refusals were ordered and are used up, so the next request gets the lock. Both fives have
  // survived, one typed before the message and one after it: 55.
  await userEvent.keyboard('{Enter}{Enter}');
  await until(() => cells('lines') === '2:55:20 1:1:1 1:1:1');
});

withKeys('a record that comes with its lock fills what nobody has touched', async () => {
  await hold(LOCK);
  await query('update ORDER_LINES set PRODUCT_ID = 4, QUANTITY = 4, PRICE = 4 where LINE_NO = 1');
  await userEvent.keyboard('{F2}{Tab}1'); // what stands there, once more
  await tell('release');
  await until(() => $('.in-edit .field-text').last().val() === '4');
  // The quantity was typed as 1, the value already there, and still counts as touched: the 4 from
  // the server must not replace it. Product and price were left alone and take the new values.
  expect(
    $('.in-edit .field-text')
      .get()
      .map((field) => $(field).val()),
  ).toEqual(['4', '1', '4']);
  // The 2 goes behind the 1 and makes 12, so the arriving record has moved neither the focus nor
  // the cursor. The price stays 4 and not 40, as the user has chosen no product.
  await userEvent.keyboard('2{Enter}');
  await until(() => cells('lines').startsWith('4:12:4 '));
});

withKeys('Escape gives up the edit in which the user is, and none that waits', async () => {
  await hold(LOOK_UP);
  await userEvent.keyboard('{Enter}2{Tab}5{Tab}7{Tab}3{Escape}');
  // The edit that is left is the first line's, which waits for its code. The second line's has
  // ended at once and the 3 is gone.
  expect($('.in-edit').length).toBe(1);
  await tell('release');
  await until(() => cells('lines') === '2:5:7 1:1:1 1:1:1');
});

withKeys('a row that waits can be corrected, and closes when it is left again', async () => {
  await hold(LOOK_UP);
  await userEvent.keyboard('{Enter}2{Tab}5{Tab}7{Tab}3{Tab}');
  await userEvent.click($('#lines td').get(1) as HTMLElement);
  // The click returns to the first line while its code is still being looked up. Only the quantity
  // changes, from 5 to 8; the typed price 7 must outlast both the late answer and the second edit.
  await userEvent.keyboard('{F2}8{Enter}');
  await tell('release');
  await until(() => cells('lines') === '2:8:7 3:1:30 1:1:1');
});

withKeys('Escape in a row to which its user has come back takes only what he has changed since', async () => {
  await hold(LOOK_UP);
  await userEvent.keyboard('{Enter}2{Tab}5{Tab}7{Tab}');
  await userEvent.click($('#lines td').get(1) as HTMLElement);
  // On his return he changes all three fields, to 3, 8 and 9. Escape goes back to what the line
  // held when he left it, 2:5:7, and not to the stored 1:1:1.
  await userEvent.keyboard('8{Shift>}{Tab}{/Shift}3{Tab}{Tab}9{Escape}');
  await tell('release');
  await until(() => cells('lines').startsWith('2:5:7 '));
});

withKeys.each([
  ['another code', '3'],
  ['one that he has left', '3{Tab}'],
  ['another price', '{Tab}{Tab}9'],
  ['another quantity', '{Tab}9{Tab}'],
  ['nothing', ''],
])('a code that still waits fills its row, though its user came back and gave up %s', async (_, keys) => {
  await hold(LOOK_UP);
  // The second Enter ends the edit and the third opens the row again, while the price for product
  // 2 is still awaited. Whatever Escape then takes back, that answer must still bring 20.
  await userEvent.keyboard(`{Enter}2{Enter}{Enter}${keys}{Escape}`);
  await tell('release');
  await until(() => cells('lines').startsWith('2:1:20 '));
});

withKeys('what a save finds wrong it leads to; the other lines are stored, and the page hears of it only when all are', async () => {
  const stored = vi.fn();
  await hold(LOOK_UP);
  await userEvent.keyboard('{Enter}999{Tab}5{Tab}7{Tab}3{Tab}6{Enter}');
  call('datagrid', $('#lines'), 'submit', stored);
  await tell('release');
  // Product 999 does not exist, so the save puts the focus into that field. The next line is
  // stored all the same.
  await until(() => document.activeElement?.matches('.in-edit .is-wrong input'));
  await until(async () => (await query('select PRODUCT_ID from ORDER_LINES where LINE_NO = 2'))[0].PRODUCT_ID === 3);
  // The pattern cuts off the open line, which reads as "::". `stored` has not been called, because
  // one line still waits.
  expect([cells('lines').replace(/^.*?:: /, ''), stored.mock.calls.length]).toEqual(['3:6:30 1:1:1', 0]);
  // The focus is already in the wrong field, so the key needs no click. The new code replaces the
  // typed price 7 with its own: 4:5:40.
  await userEvent.keyboard('4');
  call('datagrid', $('#lines'), 'submit', stored);
  await until(() => stored.mock.calls.length);
  expect(cells('lines')).toBe('4:5:40 3:6:30 1:1:1');
});

withKeys('a code that can not be looked up leaves no former price: it is tried twice, then its user fills that in himself', async () => {
  await userEvent.keyboard('{Enter}');
  // Waiting here keeps the ordered failure for the lookup of the code typed next, and not for a
  // request that opening the row may cause.
  await idle();
  await tell('next', { match: LOOK_UP, title: 'Busy' });
  await userEvent.keyboard('2{Enter}');
  await until(() => cells('lines').startsWith('2:1:20 '));
  await userEvent.keyboard('{Enter}');
  // One failure is made good by the second try. Two leave the line unstored without a price, since
  // the 20 of product 2 would be wrong for product 3; the user's 31 then completes it.
  await tell('next', { match: LOOK_UP, title: 'Busy', times: 2 });
  await userEvent.keyboard('3{Tab}5{Enter}');
  await until(() => $('.is-unstored').attr('title')?.includes('could not be looked up'));
  await userEvent.keyboard('{Enter}{Tab}31{Enter}');
  await until(() => cells('lines').startsWith('3:5:31 '));
});

withKeys('a line that turns out to be wrong takes none of the keys for the next one', async () => {
  await hold(LOOK_UP);
  await userEvent.keyboard('{Enter}999{Tab}5{Tab}7{Tab}3{Tab}6{Enter}');
  await tell('release');
  await until(() => $('.in-edit').length === 1 && $('.in-edit .is-wrong').length);
  expect($('.is-unstored').attr('title')).toBe('This cannot be entered here: 999');
  // The keys 3 and 6 went to the second line, which has closed. Had the refused line drawn them
  // back, they would stand in these fields.
  expect(
    $('.in-edit .field-text')
      .get()
      .map((field) => $(field).val()),
  ).toEqual(['999', '5', '7']);
});

withKeys('new lines follow each other by Tab, until one is left as it is', async () => {
  await hold(LOOK_UP);
  press('lines', 'insert_row');
  await userEvent.keyboard('2{Tab}5{Tab}7{Tab}3{Tab}6{Tab}8{Tab}');
  await tell('release');
  // Positions count from 0: three stored lines, two entered ones, and at 5 the empty one that the
  // last Tab began. Tabbing through it without an entry removes it.
  await until(() => $('.in-edit').index() === 5);
  await userEvent.keyboard('{Tab}{Tab}{Tab}');
  expect([$('.in-edit').length, cells('lines')]).toEqual([0, '1:1:1 1:1:1 1:1:1 2:5:7 3:6:8']);
});

withKeys('a new line is numbered behind those that are still closing', async () => {
  const number = "'LINE_NO',editor:'textbox',defaultValue:'autoseq[\\'LINE_NO\\',1,1,1]'";
  await show(gridMarkup('lines', "remoteName:'sOrders.ORDER_LINES'", [number, `'PRODUCT_ID',editor:{type:'refval',options:{${LOOKUP}}}`]));
  await hold(LOOK_UP);
  press('lines', 'insert_row');
  await userEvent.keyboard('7{Tab}2{Enter}');
  press('lines', 'insert_row');
  // The first new line is still waiting for its code, yet its typed number 7 counts already.
  // Counting closed lines alone would give a number too low.
  expect($('.in-edit').last().find('.field-text').first().val()).toBe('8');
  await userEvent.keyboard('{Tab}3{Enter}');
  await tell('release');
  await until(() => cells('lines') === '1:1 2:1 3:1 7:2 8:3');
});

withKeys('a line that is added while the others are being read stands below them', async () => {
  // The read is held before the reload starts, so the new line is entered first and the rows
  // arrive afterwards. They must neither remove it nor end up below it.
  await hold('command=ORDER_LINES');
  ($('#lines') as unknown as { datagrid(operation: string): void }).datagrid('reload');
  press('lines', 'insert_row');
  await userEvent.keyboard('2{Tab}5{Enter}');
  await tell('release');
  await until(() => cells('lines') === '1:1:1 1:1:1 1:1:1 2:5:20');
});

withKeys('the message about a save that was refused goes when a later one has stored all', async () => {
  await tell('next', { match: 'mode=updateDataset', hold: true, title: 'The period is closed.' });
  await userEvent.keyboard('{F2}2{Enter}{Control>}s{/Control}{ArrowDown}{F2}3');
  await tell('release');
  await until(() => told() === 'The period is closed.');
  await userEvent.keyboard('{Enter}{Control>}s{/Control}');
  await until(() => !told());
  // The second save stores the line that was refused as well as the one edited meanwhile, so
  // products 2 and 3 stand before the untouched 1.
  expect(await query('select PRODUCT_ID from ORDER_LINES order by LINE_NO')).toEqual([2, 3, 1].map((PRODUCT_ID) => ({ PRODUCT_ID })));
});

withKeys('a list without buttons that got no answer names the keys by which it saves again, and they do', async () => {
  await show(`<table id="lines" class="desktop-datagrid" data-options="remoteName:'sOrders.ORDER_LINES',autoApply:true,whereStr:'LINE_NO=1'">
    <thead><tr><th data-options="field:'QUANTITY',editor:'numberbox'"></th></tr></thead></table>`);
  await tell('next', { match: 'mode=updateDataset', status: 504 });
  $('#lines td').get(0)?.focus();
  await userEvent.keyboard('{F2}7{Enter}');
  await until(() => told().endsWith('Press Ctrl+S to save again: nothing is stored twice.'));
  await userEvent.keyboard('{Enter}');
  await until(() => !told());
  // With `autoApply` the end of the edit has already sent the 7 once. After the lost answer the
  // row keeps its mark, and this second save clears it.
  await userEvent.keyboard('{Control>}s{/Control}');
  await until(async () => (await query('select QUANTITY from ORDER_LINES where LINE_NO = 1'))[0].QUANTITY === 7);
  await until(() => !$('.is-unstored').length);
});
