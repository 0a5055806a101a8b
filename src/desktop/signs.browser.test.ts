// What shows of changes that nobody has saved, and of buttons that have nothing to do.
import $ from 'jquery';
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { choose, formMarkup, gridMarkup, idle, next, press, query, reset, show, status, told, type, until } from '../../test/support/desk';
import { withKeys } from '../../test/support/keys';
import { call } from '../kit/desktop/control';

const ORDERS = "remoteName:'sOrders.ORDERS',sort:'ORDER_NO',order:'asc'";

// Every test starts from two stored rows, order 1 with "a" and 5, order 2 with "b" and 6. The
// statements are awaited in turn, as the rows must be gone before they are inserted again.
beforeEach(async () => {
  await reset();
  for (const sql of ['delete from ORDERS', "insert into ORDERS (ORDER_NO, REMARK, TOTAL) values (1, 'a', 5), (2, 'b', 6)"])
    await query(sql);
});

/** What is marked: buttons, rows by their number, cells and fields by what they hold. */
const unsaved = (): string =>
  $('.is-unsaved')
    .get()
    .map((one) => {
      // `sectionRowIndex` counts from 0, so the row that `choose` calls 1 reads "row 2" here.
      // Marks are listed in document order, which the expected texts rely on.
      if (one instanceof HTMLTableRowElement) return `row ${one.sectionRowIndex + 1}`;
      return one.querySelector<HTMLInputElement>('.field-text')?.value ?? one.textContent?.trim();
    })
    .join(', ');
/**
 * Polls, because marks follow a change only after a moment.
 */
const shows = (what: string): Promise<void> => expect.poll(unsaved).toBe(what);
const off = (id: string): string =>
  $(`#${id}Tools [aria-disabled]`)
    .get()
    .map(({ textContent }) => textContent?.trim())
    .join(' ');

withKeys(
  'a list marks changed cells and rows until they are stored, and lights up what saves them; a refusal stands at what it names',
  async () => {
    await show(gridMarkup('orders', ORDERS, ["'ORDER_NO'", "'REMARK',editor:'textbox'", "'TOTAL',editor:'numberbox'"]));
    await expect.poll(() => off('orders')).toBe('edit_row delete_row');
    choose('orders', 0);
    await expect.poll(() => off('orders')).toBe('');
    press('orders', 'edit_row');
    await userEvent.keyboard('x');
    // While the cell is open its "x" is read from the input, afterwards from the cell's text, so
    // the same words hold before and after Enter.
    await shows('Submit, row 1, x');
    await userEvent.keyboard('{Enter}');
    await shows('Submit, row 1, x');
    press('orders', 'insert_row');
    await idle();
    // An inserted row in which nothing has been entered yet adds no mark; it counts as row 3 once
    // "new" is typed.
    await shows('Submit, row 1, x');
    await userEvent.keyboard('new{Enter}');
    await shows('Submit, row 1, x, row 3');
    await next({ status: 500, text: '"TOTAL" is too low' });
    press('orders', 'submit');
    await told('"TOTAL" is too low');
    // The message contains the word TOTAL, which is also a column's field, so the first cell named
    // is that of row 1, holding 5.
    await until(() => $('.is-named').first().text() === '5');
    press('orders', 'submit');
    await shows('');
    expect($('.is-named, .is-unstored')).toHaveLength(0);
  },
);

test('a form marks what has been entered, with its row in the list, until that is stored or given up', async () => {
  const list = gridMarkup('orders', `${ORDERS},editForm:'order',autoApply:true`, ["'ORDER_NO'", "'REMARK'"]);
  const form = formMarkup('order', 'panel', "remoteName:'sOrders.ORDERS'", [['ORDER_NO'], ['REMARK'], ['TOTAL', 'numberbox']]);
  await show(list + form);
  // Runs twice, so closing must really give up the "c": the second round has to find a change
  // again when it types the same letter.
  const begin = async (): Promise<void> => {
    choose('orders', 1);
    press('orders', 'edit_row');
    await until(() => status('order') === 'updated');
    await expect.poll(() => off('orders')).toBe('edit_row');
    // Opening a record for editing must not count as a change by itself.
    expect(unsaved()).toBe('');
    type('order', 'REMARK', 'c');
    await shows('row 2, Submit, apply, c');
  };
  await begin();
  press('order', 'close');
  await shows('');
  await begin();
  press('order', 'submit');
  await shows('');
  // Marks would also vanish if the entry were thrown away, so the form's row must still hold "c".
  expect([status('order'), call('form', $('#order'), 'getRow').REMARK]).toEqual(['view', 'c']);
});
