// Saves that the server did without an answer, or never got: what users do next, and what is stored in the end, over both protocols.
import $ from 'jquery';
import { beforeEach, describe, expect, it } from 'vitest';
import {
  add,
  alerts,
  edit,
  end,
  grid,
  idle,
  next,
  onScreen,
  press,
  query,
  remove,
  reset,
  START,
  show,
  stored,
  told,
  until,
} from '../../test/support/grid';
import { seeAnswer } from '../data/unanswered';
import { mainDialect } from '../data/wire/main';
import { startControls } from './startup';
import { createTransport } from './transport';

/**
 * Both copies are taken while the module loads, before a test has assigned anything to `$`, so
 * this one keeps the operations that the imports put there and can bring them back later.
 */
const handler = { ...$ };
/**
 * Spreading `$` first and the new transport after it lets `createTransport` win for each name that
 * both have. Assigning either copy to `$` therefore replaces all the operations of the other.
 */
const main = { ...$, ...createTransport({ dialect: mainDialect, address: () => '/main' }) };
const MAYBE = 'No answer came from the server, but your changes may have been saved. Save again: nothing is stored twice.';
/**
 * Cutting before " Save again" leaves "No answer came from the server, but your changes may have
 * been saved." The case of a deletion that shows at once expects this shorter text, with no call
 * to save again.
 */
const [DONE] = MAYBE.split(' Save again');
const AT_ONCE = 'autoApply:true';
const LATER = 'autoApply:false';

describe.each([
  ['the data handler', handler, 'mode=update'],
  ['the main endpoint', main, 'mode=updateDataset'],
])('over %s', (_name, operations, match) => {
  // It only prepares the loss, so it has to be awaited before the step that sends the save. The
  // server does the work and just the answer is missing: a second save meets rows that are already
  // stored.
  const lose = (): Promise<unknown> => next({ match, lose: true });
  /** A gateway gives up, and the server has never heard of it. */
  const drop = (): Promise<unknown> => next({ match, status: 504 });
  beforeEach(async () => {
    // The controls look their operations up on `$` at each call, so assigning here is enough to
    // move a whole test to the other protocol. It comes before `reset` and before any control is
    // made.
    Object.assign($, operations);
    await reset();
    // The numbers begin anew.
    for (const table of ['ORDERS', 'ORDER_LINES']) seeAnswer(`sOrders.${table}`, {}, { keys: 'ORDER_NO', rows: [], total: 0 });
  });

  // The steps stand in an array literal because its elements are evaluated from left to right,
  // each `await` finishing before the next element starts; the array itself is thrown away. Rows
  // read as number, name and a last value: `4:a:` is new row 4 named "a" with nothing in the last
  // place.
  it.each<[what: string, options: string, steps: () => unknown, stored: string]>([
    [
      'a new row that was stored, when the next one is saved',
      AT_ONCE,
      async () => [await lose(), add('a'), end(), await told(MAYBE), add('b'), end()],
      `${START} 4:a: 5:b:`,
    ],
    [
      'a new row that was not stored',
      AT_ONCE,
      async () => [await drop(), add('a'), end(), await told(MAYBE), add('b'), end()],
      `${START} 4:a: 5:b:`,
    ],
    [
      'what was changed in it since',
      AT_ONCE,
      async () => [await lose(), add('a'), end(), await told(MAYBE), edit(3, 'b'), end()],
      `${START} 4:b:`,
    ],
    ['no row that was deleted since', AT_ONCE, async () => [await lose(), add('a'), end(), await told(MAYBE), await remove(3)], START],
    [
      'equal rows, each once',
      LATER,
      async () => [
        add('a'),
        press('Save'),
        await idle(),
        await lose(),
        add('a'),
        add('a'),
        press('Save'),
        await told(MAYBE),
        press('Save'),
      ],
      `${START} 4:a: 5:a: 6:a:`,
    ],
    ['a deletion, which shows at once', AT_ONCE, async () => [await lose(), await remove(1), await told(DONE)], '1:p1:10 3:p3:30'],
    [
      'a deletion and what was changed with it',
      LATER,
      async () => [await lose(), edit(0, 'a'), end(), await remove(1), press('Save'), await told(MAYBE), press('Save')],
      '1:a:10 3:p3:30',
    ],
  ])('a grid stores %s', async (_what, options, steps, expected) => {
    await show(options);
    await steps();
    await idle();
    // The server is asked first and the screen second, against the same text. A row stored twice,
    // or one that the grid still shows under a provisional state, keeps one of the two from ever
    // matching.
    await until(async () => (await stored()) === expected);
    await until(() => onScreen() === expected);
    // No change may be left waiting in the grid, or a later save would send it again, and no
    // message may still be open.
    expect([grid().datagrid('getChangedDatas'), alerts()]).toEqual([[], []]);
  });

  it.each([
    ['Yes, it is mine', `${START} 4:a!:`],
    ['No, it is another one', `${START} 4:a!: 5:a!:`],
  ])('the user is asked about a record that the server has altered: %s', async (button, expected) => {
    await show(LATER);
    // The trigger renames each new product, so the stored row no longer equals what the user
    // entered and can't be recognised by its values alone. That is what brings up the question.
    await query(
      "create trigger mark after insert on Products begin update Products set ProductName = 'a!' where ProductID = new.ProductID; end",
    );
    await lose();
    add('a');
    press('Save');
    await told(MAYBE);
    press('Save');
    await until(() => $('#sameRecord').hasClass('in'));
    const lines = $('#sameRecord tr')
      .get()
      .map(({ textContent }) => textContent);
    // `textContent` runs the cells of a line together: "Name", the server's "a!" and then the note
    // on what was entered, "a".
    expect(lines.slice(0, 2)).toEqual(['ProductID4', 'Namea!You entered: a']);
    press(button);
    await until(async () => (await stored()) === expected);
    // The last five characters are the newest row, `4:a!:` after Yes and `5:a!:` after No.
    await until(() => onScreen().endsWith(expected.slice(-5)) && !$('.modal').length);
  });

  // The grid `dg` edits its rows in the form `df`, and the grid `lines` inside that form takes
  // `df` as its parent. `options` reaches only the outer grid; the lines have `autoApply:true` in
  // every case.
  const orders = (options: string): void => {
    const field = (name: string): string =>
      `<div><label class="form-field" data-options="field:'${name}'">${name}</label></div><div class="form-editor"><input class="form-control" name="${name}"></div>`;
    const table = (id: string, options: string, fields: string): string =>
      `<div><table id="${id}" class="bootstrap-datagrid" data-options="${options}"><thead><tr>${fields
        .split(' ')
        .map((name) => `<th data-options="field:'${name}'"></th>`)
        .join('')}</tr></thead><tbody></tbody></table></div>`;
    document.body.innerHTML = `${table('dg', `remoteName:'sOrders.ORDERS',pagination:true,pageSize:3,sort:'ORDER_NO',order:'desc',editForm:'df',${options}`, 'ORDER_NO CUSTOMER_ID')}
      <div id="df" class="bootstrap-form modal" data-options="remoteName:'sOrders.ORDERS',duplicateCheck:true"><div class="modal-dialog"><div class="modal-content">
      <div class="modal-body">${field('ORDER_NO')}${field('CUSTOMER_ID')}${field('REMARK')}${table('lines', "remoteName:'sOrders.ORDER_LINES',parentObject:'df',autoApply:true", 'LINE_NO PRODUCT_ID')}</div>
      <div class="modal-footer form-buttons"><button class="btn form-close"></button><button class="btn form-submit"></button></div></div></div></div>`;
    startControls(['form', 'datagrid']);
  };
  const isOpen = (): boolean => $('#df').hasClass('in');
  const click = (name: string): void => $(`#df .form-${name}`).get(0)?.click();
  // Setting a value by script fires no event, so `change` is triggered by hand for the form to
  // notice it.
  const write = (name: string, value: string): void => void $(`#df [name=${name}]`).val(value).trigger('change');
  // The parent's values are spread into the line first, which ties it to the order that is open in
  // the form.
  const addLine = (PRODUCT_ID: number): void =>
    $('#lines').datagrid('appendRow', { ...$('#lines').datagrid('getParentValues'), PRODUCT_ID });
  const begin = async (): Promise<void> => {
    await until(() => grid().datagrid('getRows').length);
    grid().datagrid('insert_row');
    await until(() => isOpen() && !$('.datagrid-mask').length);
    write('CUSTOMER_ID', 'OAKHI');
    // Two equal lines on purpose: `3+3` in the result shows that they were neither merged into one
    // nor stored again by the second save.
    addLine(3);
    addLine(3);
  };
  /** The form's own button says "OK" too. */
  const readMessage = async (): Promise<void> => {
    await until(() => alerts().includes(MAYBE));
    $('#alertModal.in .btn-ok').trigger('click');
    await until(() => !alerts().length);
  };
  const save = async (): Promise<void> => {
    click('submit');
    await until(() => !isOpen());
  };
  // Serves as a mark too: the test compares `fate` with this very function to tell whether the
  // first save is to go through undisturbed.
  const nothing = (): void => undefined;
  const open = async (): Promise<void> => {
    await idle();
    grid().datagrid('edit_row', grid().datagrid('getRows').length - 1);
    // Waiting for more than one line makes sure that the order's two lines have arrived before a
    // step adds to them.
    await until(() => isOpen() && $('#lines').datagrid('getRows').length > 1);
  };
  const removeLine = async (index: number): Promise<void> => {
    $('#lines').datagrid('delete_row', index);
    await until(() => alerts().length);
    $('#alertModal.in .btn-ok').trigger('click');
    await until(() => !alerts().length);
  };
  /** The new orders with their products. */
  const added = async (): Promise<string> => {
    // The left join keeps an order that has no lines, whose product list then reads as empty. An
    // order with a remark and three lines gives `24161:late:7+3+5`.
    const rows =
      await query(`select o.ORDER_NO no, o.REMARK r, group_concat(PRODUCT_ID, '+') p from ORDERS o left join ORDER_LINES l on l.ORDER_NO = o.ORDER_NO
      where o.ORDER_NO > 24160 group by o.ORDER_NO order by 1`);
    return rows.map(({ no, r, p }) => `${no}:${r ?? ''}:${p ?? ''}`).join(' ');
  };

  it.each<[what: string, options: string, fate: () => unknown, steps: () => unknown, stored: string]>([
    ['an order that was stored, once with each of its lines', AT_ONCE, lose, save, '24161::3+3'],
    ['an order that was not stored, once with each of its lines', AT_ONCE, drop, save, '24161::3+3'],
    [
      'what was changed since in an order and its lines',
      AT_ONCE,
      lose,
      async () => {
        write('REMARK', 'late');
        $('#lines').datagrid('updateRow', { index: 0, row: { PRODUCT_ID: 7 } });
        addLine(5);
        await save();
      },
      '24161:late:7+3+5',
    ],
    ['no line that was deleted since', AT_ONCE, lose, async () => [await removeLine(0), await save()], '24161::3'],
    ['an order whose form is closed: the grid shows that it is stored', AT_ONCE, lose, () => click('close'), '24161::3+3'],
    [
      'a line that was added to a stored order',
      AT_ONCE,
      nothing,
      async () => {
        await open();
        addLine(9);
        // Prepared only now, so the order itself was saved with an answer and just the save of the
        // added line loses its own.
        await lose();
        click('submit');
        await readMessage();
        await save();
      },
      '24161::3+3+9',
    ],
    [
      'an order that waits in the grid, also when it is opened again in between',
      LATER,
      nothing,
      async () => {
        // With `autoApply:false` the form has only handed the order to the grid; the grid's own
        // `submit` is the request that goes unanswered.
        await lose();
        grid().datagrid('submit');
        await readMessage();
        await open();
        addLine(9);
        await save();
        grid().datagrid('submit');
      },
      '24161::3+3+9',
    ],
    [
      'two equal orders that were entered on purpose',
      AT_ONCE,
      lose,
      async () => {
        await save();
        // The second order has the same customer and lines as the first, which is settled by now.
        // It must get number 24162 and not be taken for a repetition of 24161.
        await begin();
        await lose();
        click('submit');
        await readMessage();
        await save();
      },
      '24161::3+3 24162::3+3',
    ],
  ])('a form stores %s', async (_what, options, fate, steps, expected) => {
    orders(options);
    await begin();
    await fate();
    if (fate === nothing) await save();
    else {
      click('submit');
      await readMessage();
    }
    await steps();
    const shown = (): string =>
      grid()
        .datagrid('getRows')
        .map(({ ORDER_NO }) => ORDER_NO)
        .join(' ');
    // The five-digit numbers are picked out of the expected text, so for two orders the grid must
    // show both 24161 and 24162 before the database is compared.
    await until(() => (expected.match(/\d{5}/g) ?? []).every((number) => shown().includes(number)));
    // The last value shows that the user was not asked whether a record is the same one: these
    // orders come back as they were entered.
    expect([await added(), alerts(), $('#sameRecord').length]).toEqual([expected, [], 0]);
  });
});
