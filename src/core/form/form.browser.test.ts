// The form against the development server: an order with its lines, opened, checked and saved as a user does it.
import $ from 'jquery';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { holdFades } from '../../../test/support/fades';
import { answered, hold, release, tell } from '../../../test/support/tell';
import '../model';
import '../dialogs';
import '../files';
import '../formats';
import '../rules';
import '.';
import '../datagrid';
import '../datalist';
import '../fieldonblur';
import '../adapter/handlers';
import '../adapter/errors';
import '../fieldonblur';
import type { Row } from '../../data/records';
import { seeAnswer } from '../../data/unanswered';
import { hasUnsaved } from '../../data/unsaved';
import { startControls } from '../startup';

const label = (options: string, caption: string): string =>
  `<div><label class="form-field" data-options="${options}">${caption}</label></div>`;
/**
 * The comma before further options appears only when there are some: `field('REMARK',
 * 'required:true')` gives "field:'REMARK',required:true", and without them the text ends after the
 * name.
 */
const field = (name: string, options = '', control = `<input type="text" class="form-control" name="${name}">`): string =>
  `<div class="form-group">${label(`field:'${name}'${options && `,${options}`}`, name)}<div class="form-editor">${control}</div></div>`;
/**
 * The body stays empty for the grid to fill. Each name becomes a header cell with its own options,
 * which some tests replace by position after the grid has started.
 */
const grid = (id: string, options: string, fields: string[]): string =>
  `<div class="table-responsive"><table id="${id}" class="bootstrap-datagrid" data-options="${options}"><thead><tr>${fields
    .map((name) => `<th data-options="field:'${name}'">${name}</th>`)
    .join('')}</tr></thead><tbody></tbody></table></div><div><ul class="pagination"></ul></div>`;
/**
 * The classes `form-close` and `form-submit` on the buttons are what `press` looks for, so a new
 * button needs a class of that pattern to be reachable.
 */
const dialog = (id: string, options: string, body: string): string =>
  `<div id="${id}" class="bootstrap-form modal" data-options="${options}"><div class="modal-dialog"><div class="modal-content">
    <div class="modal-header"><a class="close" href="#">x</a><h4 class="modal-title">Order</h4></div><div class="modal-body">${body}</div>
    <div class="modal-footer form-buttons"><button class="btn form-close"></button><button class="btn form-submit"></button></div>
  </div></div></div>`;

const ORDER = ['ORDER_NO', 'CUSTOMER_ID', 'REMARK'];
/**
 * The position matters: tests reach the QUANTITY column as `th` number 2, counted from 0.
 */
const LINE = ['LINE_NO', 'PRODUCT_ID', 'QUANTITY'];

/**
 * Texts that are put into the option lists as they stand. Leaving one out, or passing `undefined`,
 * gives the default, which lets `showTotals()` pass its own missing `master` on.
 */
interface Parts {
  master?: string;
  form?: string;
  fields?: string;
  detail?: string;
}

/** The newest orders, their edit form, and the lines in it. */
function showOrders({
  master = 'autoApply:true',
  form = '',
  fields = ORDER.map((name) => field(name)).join(''),
  detail = 'autoApply:true',
}: Parts = {}): void {
  // The whole page is replaced, so elements kept from before this call are detached afterwards.
  // With the newest order first and five to a page, `rows()[0]` is the order with the highest
  // number.
  document.body.innerHTML =
    grid('dg', `remoteName:'sOrders.ORDERS',pagination:true,pageSize:5,sort:'ORDER_NO',order:'desc',editForm:'df',${master}`, ORDER) +
    dialog(
      'df',
      `remoteName:'sOrders.ORDERS'${form && `,${form}`}`,
      fields + grid('lines', `remoteName:'sOrders.ORDER_LINES',parentObject:'df',${detail}`, LINE),
    );
  // Only these two kinds are started here. A test that adds a formula control or another form
  // afterwards has to start it itself.
  startControls(['form', 'datagrid']);
}

/**
 * Looked up anew on every call, because each test draws another page; the same holds for the
 * helpers below.
 */
const $form = (): JQuery => $('#df');
const $grid = (id = 'dg'): JQuery => $(`#${id}`);
const rows = (id = 'dg'): Row[] => $grid(id).datagrid('getRows');
const input = (name: string): JQuery => $form().find(`[name=${name}]`);
/**
 * A native click, so that listeners of the browser and of jQuery both hear it. A missing button is
 * passed over silently and shows only when a later wait runs out.
 */
const press = (name: string): void => $form().find(`.form-${name}`).get(0)?.click();
/**
 * Asks the database by way of the development server and not through the page's controls, so the
 * answer shows what is stored and not what the page believes.
 */
const query = (sql: string, ...values: unknown[]): Promise<Row[]> => tell('query', { sql, values });
/**
 * A logged pair such as ["mode", "update"] turns into the text "mode,update", so one comparison
 * covers both the name and the value. A request counts once, however many of its fields match.
 */
const requests = async (mode: string): Promise<number> =>
  (await tell<{ fields: [string, string][] }[]>('log')).filter(({ fields }) => fields.some((pair) => `${pair}` === `mode,${mode}`)).length;
/**
 * The check must be synchronous. An async one would pass at once, because a promise is truthy;
 * where the database has to be asked, tests call `vi.waitFor` with an awaited `expect` instead.
 */
const until = (check: () => unknown): Promise<void> => vi.waitFor(() => expect(check()).toBeTruthy());
/**
 * Looks for a mask anywhere on the page, so it waits for all grids and not just for the one a test
 * works with.
 */
const isIdle = (): boolean => !$('.datagrid-mask').length;
/**
 * Bootstrap sets the class "in" when a dialog begins to appear, so this can be true while it is
 * still fading in.
 */
const isOpen = (): boolean => $form().hasClass('in');
/**
 * The order dialog has a title without that id, so only messages and questions are read. Without
 * one the text is empty, which is why `!alertText()` means that the message has gone.
 */
const alertText = (): string => $('.modal.in [id=modal-title]').text();

/**
 * The waits follow the order of events: a row must exist before index 0 can be opened, and the
 * lines are looked for once the dialog is there. An order without lines would make the last wait
 * run out. The row that is returned is the grid's own object, so a test sees in it what a save
 * changes.
 */
async function openFirst(command: 'edit_row' | 'viewRow' = 'edit_row'): Promise<Row> {
  await until(() => rows().length);
  $grid().datagrid(command, 0);
  await until(isOpen);
  await until(() => rows('lines').length);
  return rows()[0];
}

/**
 * A new order has no lines to wait for, so an idle page stands in for them. The customer is set
 * without a change event, as nothing here has to hear of it.
 */
async function addOrder(): Promise<void> {
  await until(() => rows().length);
  $grid().datagrid('insert_row');
  await until(() => isOpen() && isIdle());
  input('CUSTOMER_ID').val('OAKHI');
}

/**
 * The values of the parent come first, so that the line carries the keys of its order. The
 * quantity is fixed at 2, which tests that add up pieces rely on: one added line makes the sum
 * `count + 2`.
 */
const addLine = (product: number): void =>
  $grid('lines').datagrid('appendRow', { ...$grid('lines').datagrid('getParentValues'), PRODUCT_ID: product, QUANTITY: 2 });

// Dialogs of the test before are put away first, since the old page stands until the next test
// draws its own. A backdrop lies outside the dialog, directly in the body, so it is removed
// separately.
beforeEach(async () => {
  $('.modal').modal('hide');
  $('.modal-backdrop').remove();
  await tell('reset', { user: 'demo' });
});

describe('saving an order', () => {
  it('stores the changed order and its lines exactly once, however often OK is pressed', async () => {
    showOrders();
    const opened = await openFirst();
    // Counted beforehand, so the test depends on the difference and not on how many lines the
    // order happens to have.
    const count = (await query('select count(*) n from ORDER_LINES where ORDER_NO = ?', opened.ORDER_NO))[0].n as number;
    input('REMARK').val("it's <b>new</b>");
    addLine(3);
    // Holding the answer keeps the save under way while OK is pressed three more times in effect:
    // three clicks and one call of `submit` must end in a single request.
    await hold('mode=update');
    for (let i = 0; i < 3; i++) press('submit');
    $form().form('submit');
    // `closest` begins with the element itself, so it does not matter whether the dialog's body or
    // something around it is inert.
    expect($form().find('.modal-body').get(0)?.closest('[inert]')).toBeTruthy();
    await release();
    await until(() => !isOpen());
    expect(await requests('update')).toBe(1);
    expect(await query('select REMARK from ORDERS where ORDER_NO = ?', opened.ORDER_NO)).toEqual([{ REMARK: "it's <b>new</b>" }]);
    expect(await query('select count(*) n from ORDER_LINES where ORDER_NO = ?', opened.ORDER_NO)).toEqual([{ n: count + 1 }]);
    // `toBe` demands the same object: the save has to write into the row that the grid holds. A
    // replaced row would leave `opened` with its old remark, and the next line would fail too.
    expect(rows()[0]).toBe(opened);
    expect([opened.REMARK, $grid().datagrid('getChangedDatas')]).toEqual(["it's <b>new</b>", []]);
  });

  it('gives a new order its number, and its lines to it', async () => {
    showOrders();
    await addOrder();
    addLine(3);
    addLine(4);
    press('submit');
    await until(() => !isOpen());
    // The new order stands last in the grid although the list is sorted with the newest first; it
    // is not read again after the save.
    const { ORDER_NO } = rows().pop() as Row;
    expect(Number(ORDER_NO)).toBeGreaterThan(0);
    expect(await query('select PRODUCT_ID from ORDER_LINES where ORDER_NO = ? order by LINE_NO', ORDER_NO)).toEqual([
      { PRODUCT_ID: 3 },
      { PRODUCT_ID: 4 },
    ]);
    // The order and both of its lines go to the server in one request.
    expect(await requests('update')).toBe(1);
  });

  it('hears of what is typed last before it is saved, once, also when the field is not left', async () => {
    showOrders();
    const { ORDER_NO } = await openFirst();
    const heard: unknown[] = [];
    // A native listener that changes a second field while it handles the first. The customer it
    // writes must be stored too, so the event has to come before the fields are read for saving.
    input('REMARK')
      .get(0)
      ?.addEventListener('change', ({ target }) => {
        heard.push((target as HTMLInputElement).value);
        input('CUSTOMER_ID').val('BLAKE');
      });
    // Imitates typing without leaving the field: the value is set and only "input" is raised. The
    // browser itself would send "change" when the field loses the focus, which does not happen
    // before `submit`.
    input('REMARK')
      .trigger('focus')
      .val('now')
      .get(0)
      ?.dispatchEvent(new Event('input', { bubbles: true }));
    $form().form('submit');
    await until(() => !isOpen());
    // The list `heard` holds one entry, which shows that the change was told once and not again
    // when the dialog closed.
    expect([heard, await query('select CUSTOMER_ID c, REMARK r from ORDERS where ORDER_NO = ?', ORDER_NO)]).toEqual([
      ['now'],
      [{ c: 'BLAKE', r: 'now' }],
    ]);
  });

  it('keeps what was typed when the server refuses, and stores it once at the second try', async () => {
    showOrders();
    const [{ n }] = await query('select count(*) n from ORDERS');
    await addOrder();
    addLine(3);
    // The next save is refused with this title. Its angle brackets must arrive as text; read as
    // markup they would be missing from what `alertText` returns.
    await tell('next', { match: 'mode=update', title: 'Credit limit <reached>' });
    press('submit');
    await until(() => alertText().includes('Credit limit <reached>'));
    // After a refusal the form must be usable again: still open, still with its entry, still a new
    // record, and with nothing left inert that would keep the second try from working.
    expect([isOpen(), input('CUSTOMER_ID').val(), $form().form('status'), $form().find('[inert]').length]).toEqual([
      true,
      'OAKHI',
      'inserted',
      0,
    ]);
    $('.modal.in .btn-ok').trigger('click');
    press('submit');
    await until(() => !isOpen());
    expect(await query('select count(*) n from ORDERS')).toEqual([{ n: (n as number) + 1 }]);
  });

  it('asks the page once the line that is being typed into has ended', async () => {
    showOrders();
    await openFirst();
    const seen: unknown[] = [];
    // `push` returns the new length, here 1, so `!1` hands `false` to the form and the save stops.
    // The handler thus records the quantity and refuses in one expression.
    $form().form('options').onApply = () => !seen.push(rows('lines')[0].QUANTITY);
    $grid('lines').datagrid('edit_row', 0);
    $grid('lines').find('tr.in-edit [data-field=QUANTITY] input').val(500);
    press('submit');
    await until(() => seen.length);
    // The 500 was typed into a cell whose edit nobody ended. Seeing it in the row proves that the
    // form ended the edit before it asked the page, and no request went out after the refusal.
    expect([seen.map(Number), isOpen(), await requests('update')]).toEqual([[500], true, 0]);
  });

  it('waits in a grid that does not save at once, lines included, and is shown again before it is stored', async () => {
    showOrders({ master: 'autoApply:false' });
    await addOrder();
    addLine(3);
    press('submit');
    await until(() => !isOpen());
    expect(await requests('update')).toBe(0);
    // The index is kept because the new order has no number yet by which it could be found again.
    const at = rows().length - 1;
    $grid().datagrid('edit_row', at);
    await until(() => isOpen() && rows('lines').length);
    // These lines cannot come from the database, since no update has been sent; they must have
    // been kept with the waiting order.
    expect(rows('lines')).toMatchObject([{ PRODUCT_ID: 3 }]);
    addLine(4);
    input('REMARK').val('two lines');
    press('submit');
    await until(() => !isOpen());
    $grid().datagrid('submit');
    // The row has no number until the answer is back, so a truthy ORDER_NO means that the order
    // has been stored.
    await until(() => rows()[at].ORDER_NO);
    const { ORDER_NO } = rows()[at];
    expect(await query('select REMARK from ORDERS where ORDER_NO = ?', ORDER_NO)).toEqual([{ REMARK: 'two lines' }]);
    expect(await query('select PRODUCT_ID from ORDER_LINES where ORDER_NO = ? order by LINE_NO', ORDER_NO)).toEqual([
      { PRODUCT_ID: 3 },
      { PRODUCT_ID: 4 },
    ]);
  });
});

it('a record that a form reads itself is locked while it is edited, and comes as it is by then, with its lines', async () => {
  // No grid names this form as its `editForm`, so it reads its record itself and starts by showing
  // it.
  document.body.innerHTML = `<div id="df" class="bootstrap-form" data-options="remoteName:'sOrders.ORDERS',recordLock:true">${field('REMARK')}
    ${grid('lines', "remoteName:'sOrders.ORDER_LINES',parentObject:'df'", LINE)}</div>`;
  startControls(['form', 'datagrid']);
  await until(() => $form().form('status') === 'view' && isIdle() && rows('lines').length);
  // The record is changed behind the form's back, and `returning` tells which one it was. The form
  // must show "new" after `edit_row`, which it can do only by reading the record again.
  const [{ ORDER_NO }] = await query(
    "update ORDERS set REMARK = 'new' where ORDER_NO = (select min(ORDER_NO) from ORDERS) returning ORDER_NO",
  );
  await query('update ORDER_LINES set QUANTITY = 77 where ORDER_NO = ?', ORDER_NO);
  $form().form('edit_row');
  await until(() => $form().form('status') === 'updated');
  expect(input('REMARK').val()).toBe('new');
  // The quantity of 77 was written after the lines had been shown, so it proves that the lines
  // were read again as well.
  await until(() => rows('lines')[0]?.QUANTITY === 77);
  $form().form('cancel');
  await until(() => $form().form('status') === 'view' && isIdle());
  // One edit takes one lock, and cancelling gives it back once.
  expect([await requests('addLock'), await requests('removerecordlock')]).toEqual([1, 1]);
  // Now another user holds the same record. The edit must be refused and the form must stay in
  // "view".
  await tell('lock', { user: 'anna', remoteName: 'sOrders.ORDERS', row: { ORDER_NO } });
  $form().form('edit_row');
  await until(() => alertText().includes('editing by other'));
  expect($form().form('status')).toBe('view');
});

it('lines that their page has locked stay so while their order is edited', async () => {
  showOrders({ detail: 'readonly:true' });
  await openFirst();
  const count = rows('lines').length;
  $grid('lines').datagrid('insert_row');
  // The order may be edited, yet its status must not lift the `readonly` that the page gave the
  // lines: the inserted row does not appear.
  expect([$form().form('status'), rows('lines').length]).toEqual(['updated', count]);
});

describe('what an order and its lines keep', () => {
  // Only product and quantity are read, under short names. A copied line thus equals its source,
  // although its LINE_NO differs.
  const linesOf = (order: unknown): Promise<Row[]> =>
    query('select PRODUCT_ID p, QUANTITY q from ORDER_LINES where ORDER_NO = ? order by LINE_NO', order);
  // Leaves the row in edit. The caller decides whether `endEdit` follows or whether the form has
  // to end the edit when it is saved.
  const editLine = (index: number, quantity: number): void => {
    $grid('lines').datagrid('edit_row', index);
    $grid('lines').find('tr.in-edit [data-field=QUANTITY] input').val(quantity);
  };

  /** Opens the first order with the deliveries of its first line, whose keys it gives. */
  async function openDeliveries(...how: Parameters<typeof openFirst>): Promise<Row> {
    showOrders();
    // The parent of this grid is the grid of lines, not the form. It is added after the controls
    // have started, so `init` further down starts it together with the line it belongs to.
    $form()
      .find('.modal-body')
      .append(grid('deliveries', "remoteName:'sOrders.DELIVERIES',parentObject:'lines',autoApply:true", ['WAREHOUSE']));
    // Replaces the options before the grid reads them. Making the warehouse required gives tests
    // an entry that is at fault: an empty delivery.
    $grid('deliveries').find('th').attr('data-options', "field:'WAREHOUSE',required:true");
    await openFirst(...how);
    const [{ ORDER_NO, LINE_NO }] = rows('lines');
    $grid('deliveries').datagrid('init', { parentTable: 'ORDER_LINES', parentRow: { ORDER_NO, LINE_NO } });
    await until(isIdle);
    return { ORDER_NO, LINE_NO };
  }

  const typeDelivery = (text: string): JQuery => $grid('deliveries').find('tr.in-edit input').first().val(text);
  // The row gets the keys of its line and is left in edit with the text typed, so nothing but the
  // saving form can end it.
  function addDelivery(line: Row, text: string): void {
    $grid('deliveries').datagrid('appendRow', line);
    $grid('deliveries').datagrid('beginEdit', rows('deliveries').length - 1);
    typeDelivery(text);
  }

  it.each([false, true])('nothing that was entered below one of its lines and given up, in a stored row: %s', async (isStored) => {
    const line = await openDeliveries();
    // A stored row is changed without ending its edit, and otherwise a new row is added; both
    // kinds of entry have to vanish with the form that is closed.
    if (isStored) {
      await query('insert into DELIVERIES (ORDER_NO, LINE_NO, DELIVERY_NO) values (?, ?, 1)', line.ORDER_NO, line.LINE_NO);
      $grid('deliveries').datagrid('load');
      await until(() => rows('deliveries').length);
      $grid('deliveries').datagrid('beginEdit', 0);
      typeDelivery('given up');
    } else $grid('deliveries').datagrid('appendRow', { ...line, WAREHOUSE: 'given up' });
    press('close');
    await until(() => !isOpen());
    // The order is opened and saved again on purpose: an entry that had merely been hidden would
    // now go along with the new remark.
    await openFirst();
    input('REMARK').val('new');
    press('submit');
    await until(() => !isOpen());
    expect([await query("select * from DELIVERIES where WAREHOUSE = 'given up'"), rows()[0].REMARK]).toEqual([[], 'new']);
  });

  it('what is being typed below a line that stands on another page by now', async () => {
    const line = await openDeliveries();
    addDelivery(line, 'typed');
    // The condition leaves out the very line that the delivery belongs to, so its row is no longer
    // in the grid when the order is saved.
    $grid('lines').datagrid('setWhere', `LINE_NO>${line.LINE_NO}`);
    await until(isIdle);
    press('submit');
    await until(() => !isOpen());
    expect(await query("select * from DELIVERIES where WAREHOUSE = 'typed'")).toMatchObject([line]);
  });

  it('nothing that is being typed below a line that has been deleted', async () => {
    const { ORDER_NO, LINE_NO } = await openDeliveries();
    addDelivery({ ORDER_NO, LINE_NO }, 'typed');
    $grid('lines').datagrid('delete_row', 0);
    // Deleting asks first; the button in that question confirms it. The delivery that is still in
    // edit below the line must neither be stored nor keep the form from closing.
    await until(() => alertText());
    $('.modal.in .btn-ok').last().trigger('click');
    press('submit');
    await until(() => !isOpen());
    // An empty result shows that the line itself has gone from the database.
    expect(await query('select * from ORDER_LINES where ORDER_NO = ? and LINE_NO = ?', ORDER_NO, LINE_NO)).toEqual([]);
  });

  // The second value is the table that the only update may name. After `edit_row` the delivery
  // travels with the order; after `viewRow` it goes alone.
  it.each([
    ['edit_row', 'ORDERS'],
    ['viewRow', 'DELIVERIES'], // an order that is only looked at is not saved
  ] as const)(
    'what is still being typed below one of its lines when OK is pressed, once, and nothing that is at fault: %s',
    async (command, table) => {
      const line = await openDeliveries(command);
      // Starts with an empty warehouse, so the first OK must stop at the required column and leave
      // the dialog open. Only then is the text typed that may be stored.
      addDelivery(line, '');
      press('submit');
      await until(() => alertText().includes('required'));
      $('.modal.in .btn-ok').last().trigger('click');
      typeDelivery('typed');
      press('submit');
      await until(() => !isOpen());
      // By now the delivery has been handed over. Submitting its own grid as well must not send it
      // a second time.
      $grid('deliveries').datagrid('submit');
      await openFirst(command);
      await until(() => rows('deliveries').every((row) => row.DELIVERY_NO));
      expect(await query("select * from DELIVERIES where WAREHOUSE = 'typed'")).toMatchObject([line]);
      // Turns the pairs of each logged request into an object. Comparing the whole list of table
      // names checks the number of updates and their target together.
      const sent = (await tell<{ fields: [string, string][] }[]>('log')).map(({ fields }) => Object.fromEntries(fields));
      expect(sent.filter(({ mode }) => mode === 'update').map(({ tableName }) => tableName)).toEqual([table]);
    },
  );

  it.each([false, true])(
    'a delivery once, with the next number when its own has been used, also while its grid saves it: %s',
    async (isSaved) => {
      const line = await openDeliveries();
      const number = "field:'DELIVERY_NO',defaultValue:'autoseq[\\'DELIVERY_NO\\',1,1,1]'";
      // The column is added to a grid that is already running, so the `load` that follows comes
      // before the new row takes its default.
      $grid('deliveries').find('tr').first().append(`<th data-options="${number}"></th>`);
      $grid('deliveries').datagrid('load');
      await until(isIdle);
      $grid('deliveries').datagrid('insert_row');
      // The new row is given the order and line number by hand, so that it belongs to the first
      // line.
      Object.assign(rows('deliveries')[0], line);
      typeDelivery('typed');
      // Number 1 is used up after the new row has been made. The delivery must therefore be stored
      // with 2, and exactly once, whichever of the two ways saves it.
      await query('insert into DELIVERIES (ORDER_NO, LINE_NO, DELIVERY_NO) values (?, ?, 1)', line.ORDER_NO, line.LINE_NO);
      if (isSaved) {
        await hold('TableName=DELIVERIES'); // asks for the number first
        // The grid's own save is now under way with its first request held, and the form's OK
        // arrives in the middle of it.
        $grid('deliveries').datagrid('endEdit');
      }
      press('submit');
      await release();
      await until(() => !isOpen());
      expect(await query("select DELIVERY_NO from DELIVERIES where WAREHOUSE = 'typed'")).toEqual([{ DELIVERY_NO: 2 }]);
    },
  );

  it('a delivery that its own grid is saving, before the order is: refused, it waits there for its user', async () => {
    addDelivery(await openDeliveries(), 'full');
    // The held answer will be a refusal. It belongs to the delivery, whose grid sends it first.
    await hold('mode=update', { title: 'No room' });
    $grid('deliveries').datagrid('endEdit');
    press('submit');
    await release();
    await until(() => alertText().includes('No room'));
    await answered();
    // The single update is that of the delivery: after its refusal the order has not been sent,
    // and the form is still open for its user.
    expect([isOpen(), await requests('update')]).toEqual([true, 1]);
  });

  it('a line that its own grid is saving is stored before the order, and once', async () => {
    showOrders();
    const { ORDER_NO } = await openFirst();
    const before = await linesOf(ORDER_NO);
    await hold('mode=update');
    editLine(0, 41);
    $grid('lines').datagrid('endEdit'); // goes to the server at once
    addLine(5);
    // The appended line has the index `before.length`, because indexes start at 0. It is left in
    // edit while the first line is already on its way.
    editLine(before.length, 42);
    press('submit');
    press('submit');
    await release();
    await until(() => !isOpen());
    // The first line has its 41, those after it are as before, and the appended one was stored
    // with the 42 that was still being typed.
    expect(await linesOf(ORDER_NO)).toEqual([{ ...before[0], q: 41 }, ...before.slice(1), { p: 5, q: 42 }]);
    // One request is the grid's own save of the first line, the other is the order with the new
    // line. The second press of OK adds none.
    expect(await requests('update')).toBe(2);
  });

  it('a new line whose edit ends early waits for its new order, also when that waits in a grid and is opened again', async () => {
    showOrders({ master: 'autoApply:false' });
    await addOrder();
    addLine(3);
    editLine(0, 11);
    // The grid saves at once by its options, but this line has no stored order to belong to, so
    // ending the edit must not send it.
    $grid('lines').datagrid('endEdit');
    press('submit');
    await until(() => !isOpen());
    const at = rows().length - 1;
    $grid().datagrid('edit_row', at);
    await until(() => isOpen() && rows('lines').length);
    editLine(0, 12);
    $grid('lines').datagrid('endEdit');
    press('submit');
    await until(() => !isOpen());
    // Neither of the two ended edits nor the two confirmed forms may have reached the server; only
    // the grid's own `submit` does.
    expect(await requests('update')).toBe(0);
    $grid().datagrid('submit');
    await until(() => rows()[at].ORDER_NO);
    expect(await linesOf(rows()[at].ORDER_NO)).toEqual([{ p: 3, q: 12 }]);
  });

  it.each(['autoApply:true', 'autoApply:false'])('the order that was opened, not the one selected meanwhile: %s', async (master) => {
    showOrders({ master });
    const { ORDER_NO } = await openFirst();
    // The same five orders that the grid shows, so the comparison below covers every row that
    // could have been changed by mistake.
    const stored = 'select ORDER_NO, REMARK from ORDERS order by ORDER_NO desc limit 5';
    const before = await query(stored);
    // Selects the third row while the form still holds the first one. A save that went by the
    // selection would write the remark into the wrong order.
    $grid().find('tbody tr').eq(2).trigger('click');
    input('REMARK').val('first');
    press('submit');
    await until(() => !isOpen());
    $grid().datagrid('submit');
    await vi.waitFor(async () => expect(await requests('update')).toBe(1));
    await until(isIdle);
    // The expected list is the old one with a single remark replaced, which also proves that the
    // selected order is as it was.
    expect(await query(stored)).toEqual(before.map((row) => (row.ORDER_NO === ORDER_NO ? { ...row, REMARK: 'first' } : row)));
  });

  it('a number that is typed after the lines were added', async () => {
    showOrders();
    await addOrder();
    addLine(3);
    // The line was added while the order had no number, so its key must be taken when the order is
    // saved and not when the line is made.
    input('ORDER_NO').val(99001);
    press('submit');
    await until(() => !isOpen());
    expect(await linesOf(99001)).toEqual([{ p: 3, q: 2 }]);
  });

  it('a new order begins with what formulas make of its defaults', async () => {
    showOrders({ fields: field('TOTAL', "defaultValue:'constant[5]'") + field('REMARK') });
    const columns = [{ targetField: 'REMARK', expression: 'TOTAL*2' }];
    $('<div class="bootstrap-fieldonblur"></div>').appendTo(document.body).fieldonblur({ bindingObject: 'df', columns });
    await until(() => rows().length);
    $grid().datagrid('insert_row');
    // The default 5 becomes 10 by the formula TOTAL*2. Neither counts as an entry of the user, so
    // leaving the form now would lose nothing.
    expect([input('REMARK').val(), hasUnsaved()]).toEqual(['10', false]);
  });

  it('a copied line belongs to the order, also when the form has no field for its number', async () => {
    showOrders({ fields: field('REMARK') });
    const { ORDER_NO } = await openFirst();
    const before = await linesOf(ORDER_NO);
    $grid('lines').find('tbody tr').first().addClass('selected');
    $grid('lines').datagrid('copy_row');
    $grid('lines').datagrid('endEdit'); // goes to the server at once
    // The copy is compared by product and quantity only, so it equals `before[0]`, and it must
    // stand last under the same order.
    await vi.waitFor(async () => expect(await linesOf(ORDER_NO)).toEqual([...before, before[0]]));
  });

  it('a form that stays on the page shows what the server made of them, and saves them again as they are now', async () => {
    document.body.innerHTML = `<div id="df" class="bootstrap-form" data-options="remoteName:'sOrders.ORDERS'"><div class="dataform-toolitem"></div>
      ${ORDER.map((name) => field(name)).join('')}${grid('lines', "remoteName:'sOrders.ORDER_LINES',parentObject:'df',autoApply:true", LINE)}</div>`;
    startControls(['form', 'datagrid']);
    await until(() => $form().form('status') === 'view' && rows('lines').length);
    $form().form('insert_row');
    await until(isIdle);
    input('CUSTOMER_ID').val('OAKHI');
    addLine(3);
    await hold('mode=update');
    $form().form('submit');
    $form().form('submit');
    // A form without a dialog stays visible during the save, so its fields have to be inert;
    // otherwise something could be typed that the answer then overwrites.
    expect(input('CUSTOMER_ID').closest('[inert]')).toHaveLength(1);
    await release();
    // Waits for the line's number as well as for the status: the second save has to know the line
    // as a stored one, or it would add it again.
    await until(() => $form().form('status') === 'view' && rows('lines')[0]?.LINE_NO);
    const number = input('ORDER_NO').val();
    expect(Number(number)).toBeGreaterThan(0);
    $form().form('edit_row');
    editLine(0, 8);
    addLine(4);
    $form().form('submit');
    await until(() => $form().form('status') === 'view');
    // The first line was changed from 2 to 8 and not stored twice, and the second was added beside
    // it.
    expect(await linesOf(number)).toEqual([
      { p: 3, q: 8 },
      { p: 4, q: 2 },
    ]);
    expect([input('ORDER_NO').val(), await requests('update')]).toEqual([number, 2]);
  });

  it('only the lines of the order that is open: a late answer for the one before is dropped', async () => {
    showOrders();
    const first = await openFirst();
    press('close');
    await until(() => !isOpen());
    // Matches the read of the first order's lines, which will therefore answer after those of the
    // second order.
    await hold(`"ORDER_NO":${first.ORDER_NO}`);
    $grid().datagrid('edit_row', 0);
    await until(isOpen);
    const { ORDER_NO } = rows()[1];
    // The form is pointed at another order while that read is still out, without being closed in
    // between.
    $form().form('open', { row: rows()[1], status: 'updated', keys: 'ORDER_NO' });
    await until(() => rows('lines').length);
    await release();
    await answered(`"ORDER_NO":${first.ORDER_NO}`, 2);
    // Both sides are lists of order numbers, so the comparison covers the number of lines as well
    // as whose they are.
    expect(rows('lines').map((row) => row.ORDER_NO)).toEqual((await linesOf(ORDER_NO)).map(() => ORDER_NO));
  });

  it('a page that opens the next new order as soon as one is stored finds an open form', async () => {
    showOrders();
    $form().addClass('fade');
    // Runs as soon as the order is stored, while its dialog may still be closing. The next new
    // order then needs the same dialog again.
    $form().form('options').onApplied = () => $grid().datagrid('insert_row');
    const [{ n }] = await query('select count(*) n from ORDERS');
    await addOrder();
    const endFades = holdFades();
    press('submit');
    // The fades are ended again on each try until none is left. Six rows are the five of the page
    // and the order just stored; the second new order is not among them yet. The empty customer
    // shows that the form holds that new one.
    await until(() => !endFades() && rows().length === 6 && isOpen() && input('CUSTOMER_ID').val() === '');
    expect([isOpen(), $form().is(':visible'), $form().form('status'), input('CUSTOMER_ID').val()]).toEqual([true, true, 'inserted', '']);
    // Without this the second save would open a third new order, and the wait for a closed dialog
    // would never end.
    $form().form('options').onApplied = undefined;
    input('CUSTOMER_ID').val('OAKHI');
    press('submit');
    await until(() => !isOpen());
    expect(await query('select count(*) n from ORDERS')).toEqual([{ n: (n as number) + 2 }]);
  });
});

describe('three levels', () => {
  // The lines get a form of their own, with the deliveries inside it. Leaving ORDER_NO out of
  // `names` gives a line form that has no field for its order.
  const showLevels = (master: string, names = ['ORDER_NO', 'LINE_NO', 'PRODUCT_ID', 'QUANTITY']): void => {
    showOrders({ master, detail: "autoApply:true,editForm:'dfLine'" });
    const lineFields = names.map((name) => field(name)).join('');
    const deliveries = grid('deliveries', "remoteName:'sOrders.DELIVERIES',parentObject:'dfLine',autoApply:true", [
      'DELIVERY_NO',
      'QUANTITY',
    ]);
    // Placed beside the order's dialog and not inside it, and started by a second call because it
    // was not on the page for the first one.
    $(dialog('dfLine', "remoteName:'sOrders.ORDER_LINES'", lineFields + deliveries)).appendTo(document.body);
    startControls(['form', 'datagrid']);
  };
  const line = (): JQuery => $('#dfLine');
  const confirmLine = async (): Promise<void> => {
    line().form('submit');
    await until(() => !line().hasClass('in'));
  };
  // The quantity of the delivery is ten times the product, so 30 can only belong to product 3 and
  // 40 only to product 4.
  const addLineWithDelivery = async (product: number): Promise<void> => {
    $grid('lines').datagrid('insert_row');
    await until(() => line().hasClass('in') && isIdle());
    line().find('[name=PRODUCT_ID]').val(product);
    $grid('deliveries').datagrid('appendRow', { QUANTITY: product * 10 });
    await confirmLine();
  };

  it('a line entered in a form without the order number belongs to its order, and so do deliveries below it', async () => {
    showLevels('autoApply:true', ['PRODUCT_ID', 'QUANTITY']);
    const { ORDER_NO } = await openFirst();
    const count = rows('lines').length;
    $grid('lines').datagrid('insert_row');
    await until(() => line().hasClass('in') && isIdle());
    // The order number is expected as text, the way an input of the order's form holds it. It has
    // to reach the deliveries although the line's form has no such field.
    expect($grid('deliveries').datagrid('getParentValues')).toMatchObject({ ORDER_NO: `${ORDER_NO}` });
    line().find('[name=PRODUCT_ID]').val(3);
    await confirmLine();
    const [{ n }] = await query('select count(*) n from ORDER_LINES where ORDER_NO = ?', ORDER_NO);
    expect([n, rows('lines').length]).toEqual([count + 1, count + 1]);
  });

  it.each(['autoApply:true', 'autoApply:false'])(
    'a new order with lines and their deliveries is stored together, each under its own: %s',
    async (master) => {
      showLevels(master);
      await addOrder();
      await addLineWithDelivery(3);
      await addLineWithDelivery(4);
      // The forms of both lines have been confirmed, yet nothing may be sent before the new order
      // itself is saved.
      expect(await requests('update')).toBe(0);
      press('submit');
      await until(() => !isOpen());
      if (master === 'autoApply:false') {
        $grid().datagrid('edit_row', rows().length - 1);
        await until(() => isOpen() && rows('lines').length === 2);
        $grid('lines').datagrid('edit_row', 1);
        await until(() => line().hasClass('in') && rows('deliveries').length);
        expect(rows('deliveries')).toMatchObject([{ QUANTITY: 40 }]);
        // Changed to 99 and then given up by closing the line's form, so the result below still
        // has to show 40.
        $grid('deliveries').datagrid('updateRow', { index: 0, row: { QUANTITY: 99 } });
        line().form('close'); // what is given up leaves the waiting rows as they were
        await until(() => !line().hasClass('in'));
        press('submit');
        await until(() => !isOpen());
        $grid().datagrid('submit');
      }
      // Two requests cover the order, both lines and both deliveries, in either mode of the list.
      await vi.waitFor(async () => expect(await requests('update')).toBe(2));
      await until(() => rows()[rows().length - 1].ORDER_NO);
      // The left join keeps a line whose delivery is missing or stands under another line; it
      // would show up with an empty quantity instead of dropping out of the result.
      const sql = `select l.PRODUCT_ID p, d.QUANTITY q from ORDERS o join ORDER_LINES l on l.ORDER_NO = o.ORDER_NO
      left join DELIVERIES d on d.ORDER_NO = l.ORDER_NO and d.LINE_NO = l.LINE_NO where o.ORDER_NO = (select max(ORDER_NO) from ORDERS) order by p`;
      await vi.waitFor(async () =>
        expect(await query(sql)).toEqual([
          { p: 3, q: 30 },
          { p: 4, q: 40 },
        ]),
      );
    },
  );

  // The last value is the quantity that the first line ends with: 5 where the test changes it
  // after the refusal, and `null` where the answer was lost and the line is left alone.
  it.each<[what: string, order: object, message: string, QUANTITY: number | null]>([
    ['refused', { title: 'The period is closed.' }, 'The period is closed.', 5],
    ['lost', { lose: true }, 'may have been saved', null],
  ])('a line that has to follow and is %s is marked, and each is stored once', async (_what, order, message, QUANTITY) => {
    // The numbers begin anew.
    for (const table of ['ORDERS', 'ORDER_LINES', 'DELIVERIES'])
      seeAnswer(`sOrders.${table}`, {}, { keys: 'ORDER_NO', rows: [], total: 0 });
    showLevels('autoApply:true,recordLock:true');
    await addOrder();
    await addLineWithDelivery(3);
    await addLineWithDelivery(4);
    // Picks out the request that carries the line with product 4. The order and the first line get
    // through.
    await tell('next', { match: '"PRODUCT_ID":"4"', ...order });
    press('submit');
    await until(() => alertText().includes(message) && alertText().includes('all else is saved'));
    $('.modal.in .btn-ok').last().trigger('click');
    await until(isIdle);
    // Only the second row, index 1, is marked as not stored, and the order is still under the lock
    // that it now needs as a stored record.
    expect([await requests('addLock'), $('#lines .is-unstored').index()]).toEqual([1, 1]);
    // The first one can be changed as soon as its number is known.
    if (QUANTITY) $grid('lines').datagrid('updateRow', { index: 0, row: { QUANTITY } });
    press('submit');
    await until(() => !isOpen());
    const [{ ORDER_NO }] = await query('select max(ORDER_NO) ORDER_NO from ORDERS');
    // Two rows and no more: the second press neither repeats the first line nor, after a lost
    // answer, the second one.
    expect(await query('select PRODUCT_ID, QUANTITY from ORDER_LINES where ORDER_NO = ?', ORDER_NO)).toEqual([
      { PRODUCT_ID: 3, QUANTITY },
      { PRODUCT_ID: 4, QUANTITY: null },
    ]);
    // Each delivery followed its own line's number, also the one whose line had to be sent again.
    expect(await query('select LINE_NO, QUANTITY from DELIVERIES where ORDER_NO = ?', ORDER_NO)).toEqual([
      { LINE_NO: 1, QUANTITY: 30 },
      { LINE_NO: 2, QUANTITY: 40 },
    ]);
  });
});

describe('a stored order keeps what nobody has changed', () => {
  const stored = async (no: unknown): Promise<Row> =>
    (await query('select CUSTOMER_ID c, REMARK r, STATUS s from ORDERS where ORDER_NO = ?', no))[0];
  const fields = ['ORDER_NO', 'CUSTOMER_ID', 'REMARK', 'STATUS'].map((name) => field(name)).join('');

  it('under a lock also what a colleague has just stored; what page scripts write counts as an entry', async () => {
    showOrders({ master: 'autoApply:true,recordLock:true', fields });
    await until(() => rows().length);
    const [{ ORDER_NO }] = rows();
    // Changed after the grid has read its rows. A text input drops line breaks, so the field
    // cannot show this remark as it is, and it shows `null` as empty; neither may be written back
    // as if somebody had entered it.
    await query("update ORDERS set REMARK = 'two\nlines', CUSTOMER_ID = 'BLAKE', STATUS = null where ORDER_NO = ?", ORDER_NO);
    const options = $form().form('options');
    // A value written by a page script while the form loads counts as an entry, so it replaces the
    // colleague's customer.
    options.onLoad = () => input('CUSTOMER_ID').setValue('OAKHI');
    await openFirst();
    press('submit');
    await until(() => !isOpen());
    expect(await stored(ORDER_NO)).toEqual({ c: 'OAKHI', r: 'two\nlines', s: null });
    options.onLoad = undefined;
    // This handler runs when OK has been pressed, so what it writes must still be picked up by the
    // same save.
    options.onApply = () => input('STATUS').setValue('paid');
    await openFirst();
    press('submit');
    await until(() => !isOpen());
    expect(await stored(ORDER_NO)).toEqual({ c: 'OAKHI', r: 'two\nlines', s: 'paid' });
    // The grid's row has to agree with the database, including the line break that the input could
    // not hold.
    expect(rows()[0]).toMatchObject({ CUSTOMER_ID: 'OAKHI', REMARK: 'two\nlines', STATUS: 'paid' });
  });

  it('and says whether something is unsaved', async () => {
    showOrders();
    expect(hasUnsaved()).toBe(false);
    await openFirst();
    expect(hasUnsaved()).toBe(false);
    input('REMARK').val('new');
    expect(hasUnsaved()).toBe(true);
    press('close');
    await until(() => !isOpen());
    expect(hasUnsaved()).toBe(false);
    await openFirst();
    // The value has not changed, but an input event was raised. That alone must count as unsaved,
    // since the control may not have turned the entry into a value yet.
    input('REMARK')
      .trigger('focus')
      .get(0)
      ?.dispatchEvent(new Event('input', { bubbles: true })); // a lookup reads its code later
    expect(hasUnsaved()).toBe(true);
    press('close');
    await until(() => !isOpen());
    await openFirst();
    addLine(3);
    expect(hasUnsaved()).toBe(true);
    press('submit');
    // The request has only just gone out. Until its answer has come the entries could still be
    // lost, so the page goes on reporting them.
    expect(hasUnsaved()).toBe(true);
    await until(() => !isOpen());
    expect(hasUnsaved()).toBe(false);
  });
});

it('a default value that the server could not give at first is stored all the same', async () => {
  const { rules } = $.fn.defaultValue.defaults;
  // The first call gives nothing, as when the form opens, and each later one gives "late", as when
  // it is saved.
  const remote = vi.fn().mockReturnValueOnce(undefined).mockReturnValue('late');
  Object.assign(rules, { remote });
  showOrders({ fields: field('CUSTOMER_ID') + field('REMARK', "defaultValue:'remote[\\'note\\']'") });
  await addOrder();
  expect(input('REMARK').val()).toBe('');
  press('submit');
  await until(() => !isOpen());
  // Two calls: one on opening and one on saving. An empty default must be asked for again and not
  // stored as an empty entry.
  expect([await query('select REMARK from ORDERS order by ORDER_NO desc limit 1'), remote.mock.calls.length]).toEqual([
    [{ REMARK: 'late' }],
    2,
  ]);
  // The rules are shared by the tests of this file, so the added one is taken out again.
  delete (rules as Partial<typeof rules>).remote;
});

describe('lines that have not been read', () => {
  const READ = 'TableName=ORDER_LINES';
  /** The remark follows the customer and the number of pieces. */
  const showTotals = (master?: string): void => {
    showOrders({ master, detail: "autoApply:true,totalMode:'page'" });
    // The sum of this column is what the formula reads, so a list that has not been read leaves
    // the formula without a value.
    $grid('lines').find('th').eq(2).attr('data-options', "field:'QUANTITY',total:'sum'");
    $(`<div class="bootstrap-fieldonblur" data-options="bindingObject:'df',columns:[{targetField:'REMARK',
      expression:'CUSTOMER_ID + lines.Total.QUANTITY'}]"></div>`).appendTo(document.body);
    startControls(['fieldonblur']);
  };
  const notice = (): JQuery => $('.datagrid-unread');
  // Does not wait for lines, unlike `openFirst`, because in these tests they may fail to come.
  const open = async (index: number): Promise<Row> => {
    $grid().datagrid('edit_row', index);
    await until(isOpen);
    return rows()[index];
  };
  const close = async (): Promise<void> => {
    press('close');
    await until(() => !isOpen());
  };
  // Waits for an idle page too, so that the failed read has been dealt with before the test goes
  // on.
  const readAlert = async (): Promise<void> => {
    await until(() => alertText() === 'The server is busy' && isIdle());
    $('.modal.in .btn-ok').trigger('click');
    await until(() => !alertText());
  };
  const pieces = async (order: unknown): Promise<unknown> =>
    (await query('select sum(QUANTITY) n from ORDER_LINES where ORDER_NO = ?', order))[0].n;
  const remark = async (order: unknown): Promise<unknown> => (await query('select REMARK r from ORDERS where ORDER_NO = ?', order))[0].r;

  it('leave the screen, take no changes, and hold back what is computed from them, until they have been read', async () => {
    showTotals();
    await openFirst();
    await close();
    // Ordered after the first order was read and closed, so the failure hits the lines of the
    // second one.
    await tell('next', { match: READ, title: 'The server is busy' });
    const { ORDER_NO } = await open(1);
    await readAlert();
    const [count, before] = [await pieces(ORDER_NO), input('REMARK').val()];
    // The rows and the total of the order shown before must be gone; left standing, they would
    // pass for lines of this one.
    expect([$('#lines tbody tr, #lines tfoot tr').length, notice().length]).toEqual([0, 1]);
    $grid('lines').datagrid('insert_row');
    addLine(3);
    // Both ways of adding a line are turned down, and the focus moves to the button of the notice,
    // with which the lines can be read again.
    expect([rows('lines').length, document.activeElement]).toEqual([0, notice().find('.btn').get(0)]);
    input('CUSTOMER_ID').val('OAKHI').trigger('change');
    press('submit');
    // The customer has changed, so the formula was due, but without the lines it must not write.
    // The form refuses to save and gives the same text as the notice.
    expect([input('REMARK').val(), $form().find('.form-message').text(), await requests('update')]).toEqual([
      before,
      notice().find('p').text(),
      0,
    ]);
    notice().find('.btn').trigger('click');
    await until(() => rows('lines').length);
    // Reading the lines makes up for the formula that was held back: the remark is now the
    // customer followed by the sum, such as "OAKHI" and the pieces.
    expect([notice().length, input('REMARK').val()]).toEqual([0, `OAKHI${count}`]);
    press('submit');
    await until(() => !isOpen());
    expect([await remark(ORDER_NO), await pieces(ORDER_NO)]).toEqual([`OAKHI${count}`, count]);
  });

  it('do not keep the order from being saved when nothing is computed from them, and are waited for when something is', async () => {
    showTotals();
    await until(() => rows().length);
    await tell('next', { match: READ, title: 'The server is busy' });
    const { ORDER_NO: first } = await open(0);
    await readAlert();
    // Only the remark is set, and no change event asks for the formula, so the unread lines are no
    // reason to refuse.
    input('REMARK').val('by hand');
    press('submit');
    await until(() => !isOpen());
    expect(await remark(first)).toBe('by hand');
    // This read is slow and has not failed. OK is pressed before it has answered, and the form
    // must wait for the total and not complain.
    await hold(READ);
    const { ORDER_NO: second } = await open(1);
    input('CUSTOMER_ID').val('OAKHI').trigger('change');
    press('submit');
    await release();
    await until(() => !isOpen());
    expect(await remark(second)).toBe(`OAKHI${await pieces(second)}`);
  });

  it('keep the changes that wait for them', async () => {
    showTotals('autoApply:false');
    const { ORDER_NO } = await openFirst();
    const count = (await pieces(ORDER_NO)) as number;
    addLine(3); // two pieces
    press('submit');
    await until(() => !isOpen());
    // The order is opened again with its waiting line, but the stored lines cannot be read.
    // Confirming the form in this state must not lose what waits.
    await tell('next', { match: READ, title: 'The server is busy' });
    await open(0);
    await readAlert();
    press('submit');
    await until(() => !isOpen());
    await open(0);
    // A line without a number is the one that has not been stored, so finding it shows that it
    // came through the failed read.
    await until(() => rows('lines').some((row) => !row.LINE_NO));
    press('submit');
    await until(() => !isOpen());
    $grid().datagrid('submit');
    await vi.waitFor(async () => expect(await requests('update')).toBe(1));
    await until(isIdle);
    // The waiting line holds two pieces, and they are stored once.
    expect(await pieces(ORDER_NO)).toBe(count + 2);
  });
});

describe('the lock', () => {
  it('tells the second user that the record is being edited', async () => {
    showOrders({ master: 'autoApply:true,recordLock:true' });
    await until(() => rows().length);
    await tell('lock', { user: 'anna', remoteName: 'sOrders.ORDERS', row: { ORDER_NO: rows()[0].ORDER_NO } });
    $grid().datagrid('edit_row', 0);
    await until(() => alertText() === 'Data is editing by other');
    expect(isOpen()).toBe(false);
  });

  // An abandoned edit needs a request of its own to release the record; a save is expected to send
  // none.
  it.each([
    ['an abandoned edit', 'close', 1],
    ['a save', 'submit', 0],
  ])('is given back after %s by %s requests: %i', async (_, button, count) => {
    showOrders({ master: 'autoApply:true,recordLock:true' });
    await openFirst();
    press(button);
    await until(() => !isOpen());
    await vi.waitFor(async () => expect(await requests('removerecordlock')).toBe(count));
  });
});

describe('what is wrong', () => {
  // Two fields that can be wrong at once. The default style stops at the first complaint, and
  // "dialog" lists them all.
  const fields = field('ORDER_NO') + field('CUSTOMER_ID', 'required:true') + field('REMARK', "validType:'maxLength[3]'");

  it.each([
    ['the first message', '', ['CUSTOMER_ID - This field is required.']],
    ['every message', "validateStyle:'dialog'", ['CUSTOMER_ID - This field is required.', 'REMARK - Please enter at most 3 characters.']],
  ])('is said above the fields and next to them: %s', async (_, form, lines) => {
    showOrders({ form, fields });
    await addOrder();
    input('CUSTOMER_ID').val('');
    input('REMARK').val('long');
    press('submit');
    expect($form().find('.modal-body').prev('.alert-danger').html().split('<br>')).toEqual(lines);
    const marked = $form().find('[aria-invalid]');
    // Follows each marked field to its message by `aria-describedby`. The message beside a field
    // is the line above without its caption, so the part after " - " is compared.
    expect(marked.map((_i, element) => $(`[id="${element.getAttribute('aria-describedby')}"]`).text()).get()).toEqual(
      lines.map((line) => line.split(' - ')[1]),
    );
    expect(document.activeElement).toBe(marked.get(0));
    $form().form('resetValidate');
    // One call has to take away all traces: the box above, the colouring, the messages beside the
    // fields and the mark for screen readers.
    expect($form().find('.alert-danger, .has-error, .field-message, [aria-invalid]')).toHaveLength(0);
  });

  it('goes with the value that was found wrong, and the message above with the last one', async () => {
    showOrders({ form: "validateStyle:'dialog'", fields });
    await addOrder();
    input('CUSTOMER_ID').val('');
    input('REMARK').val('long');
    press('submit');
    // Counts the box above, the marked labels and the messages beside the fields. Two complaints
    // begin with one shared box, which must stay as long as one of them is left.
    const left = (): string[] => ['.alert-danger', '.has-error label', '.field-message'].map((part) => `${$form().find(part).length}`);
    input('REMARK').val('ok').trigger('change');
    expect(left()).toEqual(['1', '1', '1']);
    input('CUSTOMER_ID').val('A').trigger('change');
    expect(left()).toEqual(['0', '0', '0']);
  });

  it('ties each label to its control', () => {
    showOrders({ fields });
    for (const element of $form().find<HTMLInputElement>('.form-control').get()) {
      expect([element.name, element.labels?.[0]?.textContent]).toEqual([element.name, element.name]);
    }
    expect(input('CUSTOMER_ID').attr('aria-required')).toBe('true');
  });

  it('shows a duplicate value as text', () => {
    showOrders();
    $form().form('open', { row: {}, status: 'inserted' });
    // Answers at once with a failure and then the end, without a server. The handling is
    // synchronous, so the original can be put back right after the press.
    const update = vi.spyOn($, 'updateData').mockImplementation((_n, _c, _d, _s, failure, end) => {
      failure?.({ responseText: 'duplicate:<img src=x>' });
      end?.();
    });
    press('submit');
    update.mockRestore();
    // The value appears in the text only if its brackets were escaped; as markup it would have
    // become an image and left no text.
    expect($form().find('.alert-danger').text()).toBe('Value(<img src=x>) exists in database.');
  });
});

describe('statuses', () => {
  // The toolbar holds "submit" and then "insert_row", which is the order of the expected pairs.
  // One field says `readonly:false` and another `readonly:true`, so the table below shows what
  // wins over the status.
  const fields = `<div class="dataform-toolitem"><button class="btn" data-options="onclick:'submit'"></button><button class="btn" data-options="onclick:'insert_row'"></button></div>${field('ORDER_NO', '', '<input class="form-control" name="ORDER_NO" data-options="readonly:false">')}${field('CUSTOMER_ID')}${field('REMARK', '', '<input class="form-control" name="REMARK" data-options="readonly:true">')}`;
  // In "updated" the key stays locked even though its own option says `readonly:false`; in
  // "inserted" it is open. A field with `readonly:true` is locked in every status.
  it.each([
    ['view', [true, true, true], false, [false, true]],
    ['inserted', [false, false, true], true, [true, false]],
    ['updated', [true, false, true], true, [true, false]],
  ])('%s locks fields and shows buttons', (status, locked, close, toolbar) => {
    showOrders({ fields });
    $form().form('open', { row: { ORDER_NO: 1 }, status, keys: 'ORDER_NO' });
    const shown = (selector: string): boolean[] =>
      $form()
        .find(selector)
        .map((_, one) => $(one).is(':visible'))
        .get();
    expect(ORDER.map((name) => input(name).prop('disabled'))).toEqual(locked);
    expect([shown('.form-close'), shown('.dataform-toolitem .btn')]).toEqual([[close], toolbar]);
    // The lines follow the form: they can be changed in every status but "view".
    expect(!!$grid('lines').datagrid('options').readonly).toBe(status === 'view');
  });
});

/**
 * The form stands open beside the grid and not in a dialog. `more` is put straight behind the last
 * option, so it has to begin with a comma. The form "qf" is opened by no grid and serves as a
 * comparison.
 */
async function showPanel(more = ''): Promise<void> {
  document.body.innerHTML = `${grid('dg', `remoteName:'sBasic.Region',editForm:'df',recordLock:true${more}`, ['RegionID'])}
    <div id="df" class="bootstrap-form" data-options="remoteName:'sBasic.Region'">${field('RegionID')}${field('RegionDescription')}</div>
    <div id="qf" class="bootstrap-form">${field('X')}</div>`;
  startControls(['form', 'datagrid']);
  await until(() => rows().length);
}

it('a panel beside its grid keeps what was typed when another row is to be opened, and else lets its record go', async () => {
  await showPanel();
  const [first, second] = rows();
  $grid().datagrid('edit_row', 0);
  await until(() => input('RegionID').val() === `${first.RegionID}`);
  input('RegionDescription').val('new');
  // Selecting another row alone must not move the form; the commands that follow are aimed at that
  // second row.
  $grid().find('tbody > tr')[1].click();
  for (const command of ['edit_row', 'viewRow', 'insert_row', 'copy_row'] as const) {
    $grid().datagrid(command, 1);
    await until(() => /save data first/i.test(alertText()));
    expect([input('RegionID').val(), input('RegionDescription').val()]).toEqual([`${first.RegionID}`, 'new']);
    $('.modal.in .btn-ok')[0].click();
    await until(() => !alertText());
  }
  // Typing the old text again leaves nothing unsaved, so the next command may go through without a
  // message.
  input('RegionDescription').val(`${first.RegionDescription}`);
  $grid().datagrid('edit_row', 1);
  await until(() => input('RegionID').val() === `${second.RegionID}`);
  // Moving on to the second record gives back the lock of the first, once.
  await vi.waitFor(async () => expect(await requests('removerecordlock')).toBe(1));
});

it.each([
  ['the last record that was asked for meanwhile opens once it is stored', '', '3 Third view'],
  ['it stays where the save is refused', 'Closed', '1 new updated'],
])('while a panel beside its grid is being saved, nobody is told to save: %s', async (_, title, expected) => {
  await showPanel(',autoApply:true');
  // A text of its own for the third record, by which the test can tell both that the grid has read
  // it and that the form shows it.
  await query("update Region set RegionDescription = 'Third' where RegionID = 3");
  $grid().datagrid('load');
  await until(() => rows()[2]?.RegionDescription === 'Third');
  const shown = (): string => `${input('RegionID').val()} ${input('RegionDescription').val()} ${$form().form('status')}`;
  $grid().datagrid('edit_row', 0);
  await until(() => /^1/.test(shown()));
  input('RegionDescription').val('new');
  // An empty title adds no field at all, so the held save succeeds in the first case and is
  // refused in the second.
  await tell('next', { match: 'mode=update', hold: true, ...(title && { title }) });
  $form().form('submit');
  // Three requests to open something else while the save is out. The last one, `viewRow` at index
  // 2, is the one that counts after a success, which gives "3 Third view".
  for (const command of ['insert_row', 'edit_row', 'viewRow'] as const) $grid().datagrid(command, command === 'edit_row' ? 1 : 2);
  expect([alertText(), shown()]).toEqual(['', '1 new updated']);
  await release();
  await until(isIdle);
  // Without a title no message may stand there; with one, exactly the refusal and nothing about
  // saving first.
  await until(() => shown() === expected && alertText() === title);
});

it('an item that is opened again while it is being saved shows what is stored', async () => {
  document.body.innerHTML = `<div id="dl" class="bootstrap-datalist" data-options="remoteName:'sBasic.Region',editForm:'df'"></div>
    <div id="df" class="bootstrap-form" data-options="remoteName:'sBasic.Region'">${field('RegionID')}${field('RegionDescription')}</div>`;
  startControls(['form', 'datalist']);
  await until(() => $('.list-item').length);
  $('#dl').datalist('edit_row', 0);
  input('RegionDescription').val('new');
  await hold('mode=update');
  $form().form('submit');
  // Asked for while the save is held, so opening from the values that the list had before would
  // bring the old text back.
  $('#dl').datalist('edit_row', 0);
  await release();
  await until(isIdle);
  expect([$form().form('status'), input('RegionDescription').val()]).toEqual(['updated', 'new']);
});

it('a panel that a grid opens only shows until a row was opened', async () => {
  await showPanel();
  const locked = (): boolean[] =>
    $('.bootstrap-form .form-control')
      .get()
      .map((control) => $(control).prop('disabled'));
  // Two fields of the panel are locked, and the one of the form that no grid opens is free.
  expect(locked()).toEqual([true, true, false]);
  $form().form('submit');
  await until(isIdle);
  // OK has no record to save before a row was opened, so nothing may be sent.
  expect(await requests('update')).toBe(0);
  $grid().datagrid('edit_row', 0);
  await until(() => input('RegionID').val());
  expect(locked()).toEqual([true, false, false]);
});

it('opens with a detail whose tool bar has a button that cannot be read', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  showOrders();
  // The option text ends inside a list and cannot be parsed. The test passes when the order still
  // opens; the error that is logged for it is silenced above.
  $grid('lines').before('<div class="datagrid-toolitem"><button class="btn" data-options="onclick:[">?</button></div>');
  await openFirst();
  vi.mocked(console.error).mockRestore();
});

describe('a form of its own', () => {
  const start = (): void => {
    document.body.innerHTML = `<div id="df" class="bootstrap-form" data-options="remoteName:'sBasic.Region'">
      <div class="dataform-toolitem"></div>${field('RegionID')}${field('RegionDescription')}</div>`;
    startControls(['form']);
  };
  // Writes the pager as one text, each item with its value and, after a colon, its class:
  // "1:active 2 3" means that the first page is shown.
  const pages = (): string =>
    $form()
      .find('.pagination li')
      .map((_, item) => `${$(item).attr('value')}${item.className && `:${item.className}`}`)
      .get()
      .join(' ');

  it('pages through its rows; of two answers only the newest read counts', async () => {
    start();
    await until(() => input('RegionID').val());
    const first = input('RegionID').val();
    const [{ n }] = await query('select count(*) n from Region');
    expect(pages()).toBe('first:disabled previous:disabled 1:active 2 3 next last');
    // Page 2 is asked for first and answers last. When its answer comes, the last page is already
    // on screen and must stay.
    await hold('page=2');
    $form().form('reload', 2);
    $form().form('reload', n as number);
    await until(() => pages().includes(`${n}:active`));
    const last = input('RegionID').val();
    await release();
    await answered('page=2');
    // The second comparison makes sure that the last page differs from the first, for otherwise
    // the test would prove nothing.
    expect([input('RegionID').val(), last === first]).toEqual([last, false]);
    expect($form().find('.datagrid-mask')).toHaveLength(0);
  });

  it('only shows until a record has been read, and stays with its record when another one cannot be read', async () => {
    const readAlert = async (): Promise<void> => {
      await until(() => alertText() === 'The server is busy');
      $('.modal.in .btn-ok').trigger('click');
      await until(() => !alertText());
    };
    await tell('next', { match: 'page=', title: 'The server is busy' });
    start();
    await readAlert();
    // There is no record to edit yet, so the form stays in "view" and its fields stay locked.
    $form().form('edit_row');
    expect([$form().form('status'), input('RegionDescription').prop('disabled')]).toEqual(['view', true]);
    // The active page can be pressed again, which reads it once more after the failure.
    $form().find('.pagination .active').trigger('click');
    await until(() => input('RegionID').val());
    const first = input('RegionID').val();
    await tell('next', { match: 'page=2', title: 'The server is busy' });
    $form().find('.pagination [value=next]').trigger('click');
    await readAlert();
    // Editing and cancelling goes back to the row that the form considers its own. If the failed
    // read had disturbed that row or the page, it would show here.
    $form().form('edit_row');
    $form().form('cancel');
    await until(() => $form().form('status') === 'view');
    expect([input('RegionID').val(), pages()]).toEqual([first, expect.stringContaining('1:active')]);
  });

  it('shows the page that was asked for last, also when the lock of another record comes after that', async () => {
    start();
    await until(() => $form().form('status') === 'view' && input('RegionID').val());
    $form().form('options').recordLock = true;
    // The lock for the first record is held, and the form moves to the second page meanwhile. The
    // late lock must not put the form into edit or bring the first record back.
    await hold('mode=addLock');
    $form().form('edit_row');
    $form().form('reload', 2);
    await until(() => pages().includes('2:active'));
    const second = input('RegionID').val();
    await release();
    await answered('lock', 2);
    expect([$form().form('status'), input('RegionID').val()]).toEqual(['view', second]);
  });

  it('is none when a list opens it', () => {
    document.body.innerHTML = `<div class="bootstrap-datalist" data-options="editForm:'df'"></div>${dialog('df', "remoteName:'sBasic.Region'", field('RegionID'))}`;
    // The spy lets calls through and only counts them: a form that a list opens must not read rows
    // on starting.
    const read = vi.spyOn($, 'loadData');
    startControls(['form']);
    expect([read.mock.calls.length, $form().find('.form-buttons').css('display')]).toEqual([0, 'block']);
    read.mockRestore();
  });

  it('shows the saved row and stays', async () => {
    start();
    await until(() => $form().form('status') === 'view');
    $form().form('insert_row');
    input('RegionID').val(77);
    input('RegionDescription').val('Far away');
    $form().form('submit');
    await until(() => $form().form('status') === 'view');
    expect(await query('select RegionDescription d from Region where RegionID = 77')).toEqual([{ d: 'Far away' }]);
    const [{ n }] = await query('select count(*) n from Region');
    // The saved row turns out to be on the last page, and the pager follows it there.
    await until(() => pages().includes(`${n}:active`));
    $form().form('insert_row');
    input('RegionID').val(-1);
    $form().form('submit');
    await until(() => $form().form('options').pageCount === Number(n) + 1);
    // The pager marks no page as active for this record, which is shown although it was not read
    // by a page number.
    expect([input('RegionID').val(), pages()]).toEqual(['-1', 'first previous 1 2 3 next last']);
    // Cancelling must return to the saved record, from a change as well as from another new
    // record, and not to the page last read.
    for (const change of ['edit_row', 'insert_row'] as const) {
      $form().form(change);
      $form().form('cancel');
      expect([input('RegionID').val(), $form().form('status')]).toEqual(['-1', 'view']);
    }
    $form().form('reload', 3);
    await until(() => pages().includes('3:active'));
    // `n` was counted before the record -1 was stored, so the last page is `n + 1`.
    $form().form('reload', Number(n) + 1);
    await until(() => input('RegionID').val() === '77');
    expect([input('RegionDescription').val(), input('RegionDescription').prop('disabled')]).toEqual(['Far away', true]);
  });
});

describe('a form of its own, changed', () => {
  it('shows the page before after the last one was deleted, and names the page for a document', async () => {
    await query("insert into Region (RegionID, RegionDescription) values (90, 'Gone soon')");
    document.body.innerHTML = `<div id="df" class="bootstrap-form" data-options="remoteName:'sBasic.Region'"><div class="dataform-toolitem"></div>
      ${field('RegionDescription')}</div>`;
    startControls(['form']);
    await until(() => $form().form('status') === 'view');
    const { pageCount = 0 } = $form().form('options');
    $form().form('reload', pageCount);
    await until(() => input('RegionDescription').val() === 'Gone soon');
    const exportFile = vi.spyOn($, 'exportFile').mockImplementation(() => undefined);
    $form().form('exportWord');
    // The document is named after the page, so the last part of the path is decoded in the same
    // way for the comparison.
    const name = decodeURIComponent(location.pathname.split('/').pop() ?? '');
    const masterRow = { RegionDescription: 'Gone soon' };
    expect(exportFile.mock.calls[0].slice(0, 3)).toEqual(['word', name, { remoteName: 'sBasic.Region', masterRow, fileType: undefined }]);
    // The fourth argument is the callback for a finished file. Calling it with a file that does
    // not exist shows what the user gets when the download fails.
    exportFile.mock.calls[0][3]?.('none.docx'); // the page stays, and its user reads why there is no document
    await until(() => $('.modal.in .alert-danger').text().includes('There is no file'));
    $('.modal.in .btn-ok').trigger('click');
    await until(() => !$('.modal.in').length);
    exportFile.mockRestore();
    $form().form('delete_row');
    await until(() => $('.modal.in .btn-ok').length);
    $('.modal.in .btn-ok').trigger('click');
    // The record was on the last page, so both the number of pages and the page shown go down by
    // one.
    await until(() => $form().form('options').pageCount === pageCount - 1);
    expect([$form().form('options').page, await query('select count(*) n from Region where RegionID = 90')]).toEqual([
      pageCount - 1,
      [{ n: 0 }],
    ]);
  });
});

it('takes the keyboard into the dialog and back to where it was', async () => {
  showOrders();
  // The button lies outside the form and has the focus when the form opens, which makes it the
  // place to return to.
  const button = $('<button>').prependTo(document.body);
  button.trigger('focus');
  $form().form('open', { row: {}, status: 'inserted' });
  await until(() => $form().get(0)?.contains(document.activeElement));
  press('close');
  await until(() => document.activeElement === button.get(0));
});

// Each way is a function, because the elements exist only after the page has been drawn. All of
// them end in the same question.
it.each<[way: string, go: () => unknown]>([
  ['the Escape key', () => input('REMARK')[0].dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', keyCode: 27, bubbles: true }))],
  ['a press beside the dialog', () => $form()[0].click()],
  ['the sign in its head', () => $form().find('.close')[0].click()],
])('%s asks before a new line is lost, also where the markup has the kit close the dialog', async (_way, go) => {
  showOrders();
  // These attributes tell Bootstrap to close the dialog by itself. The question has to come first
  // even so.
  $form().attr({ 'data-keyboard': 'true', 'data-backdrop': 'true' }).find('.close').attr('data-dismiss', 'modal');
  await addOrder();
  addLine(3);
  go();
  await until(() => alertText() === 'Close this window without your changes?');
  expect(isOpen()).toBe(true);
  $('.modal.in .btn-ok')[0].click();
  await until(() => !isOpen());
});

it('has the keyboard while the dialog is still coming in, and leaves it in the field where the user goes on', async () => {
  const endFades = holdFades();
  showOrders();
  $form().addClass('fade').form('open', { row: {}, status: 'inserted' });
  await until(() => $form().get(0)?.contains(document.activeElement));
  input('REMARK').trigger('focus');
  // `true` says that a fade was still to be ended, so the keyboard had reached the form before the
  // dialog was fully in.
  expect(endFades()).toBe(true);
  expect(document.activeElement).toBe(input('REMARK').get(0));
});

it('tells a page script that waits for the dialog when that has come in, and leaves the focus in the field where the user types by then', async () => {
  const endFades = holdFades();
  showOrders();
  let isShown = false;
  $form()
    .addClass('fade')
    .one('shown.bs.modal', () => {
      isShown = true;
    });
  $form().form('open', { row: { ORDER_NO: 1 }, status: 'updated' });
  // `void` turns the result of `endFades` into `undefined`, so the wait ends only when the dialog
  // has the class "in".
  await until(() => isOpen() || void endFades()); // the shade behind it comes first
  // The dialog counts as open, but its own fade is held, so the page script must not have been
  // told yet.
  expect([isOpen(), isShown]).toEqual([true, false]);
  input('REMARK').trigger('focus');
  endFades();
  await until(() => isShown);
  expect(document.activeElement).toBe(input('REMARK').get(0));
});

it('leaves the keyboard in a frame of the form, such as an editor for texts, when the dialog has come in', async () => {
  const endFades = holdFades();
  showOrders({ fields: `${field('REMARK')}<iframe></iframe>` });
  $form().addClass('fade').form('open', { row: {}, status: 'inserted' });
  await until(() => $form().get(0)?.contains(document.activeElement));
  const frame = $form().find('iframe')[0] as HTMLIFrameElement;
  frame.contentWindow?.focus();
  // While something inside a frame has the focus, the outer document names the frame itself as its
  // active element.
  expect(document.activeElement).toBe(frame);
  expect(endFades()).toBe(true);
  expect(document.activeElement).toBe(frame);
});

it('keeps the keyboard when a page script hides the field that has it right before the dialog has come in', async () => {
  const endFades = holdFades();
  showOrders();
  $form().addClass('fade').form('open', { row: {}, status: 'inserted' });
  await until(() => $form().get(0)?.contains(document.activeElement));
  // Hiding a focused field takes the focus away from it. The dialog must notice that when it has
  // come in and put the keyboard on something that can be seen.
  input('REMARK').trigger('focus').hide();
  expect(endFades()).toBe(true);
  // `addBack` adds the form itself, since the focus may also rest on the dialog and not on one of
  // its fields.
  expect($form().find(':visible').addBack().get()).toContain(document.activeElement);
});

it('a query that is asked for again while it is still on its way out keeps the keyboard, and has one shade', async () => {
  showOrders({ master: "queryMode:'dialog',queryObj:'dq'" });
  $(dialog('dq', '', field('REMARK')))
    .addClass('fade')
    .appendTo(document.body);
  startControls(['form']);
  const hasKeyboard = (): boolean => $('#dq')[0].contains(document.activeElement);
  $grid().datagrid('openQuery');
  await until(hasKeyboard);
  // Fades are held only from here on, so the first opening is complete and the closing is caught
  // halfway.
  const endFades = holdFades();
  $('#dq').modal('hide');
  $grid().datagrid('openQuery');
  await until(hasKeyboard);
  // Ending one fade can start the next, so this goes on until none is left.
  while (endFades());
  expect([hasKeyboard(), $('.modal-backdrop').length]).toEqual([true, 1]);
});

it('a field of several boxes gives the row one value', () => {
  showOrders({ fields: field('REMARK', '', '<input class="form-control" name="REMARK"><input class="form-control" value="extension">') });
  $form().form('loadRow', { REMARK: 'all of it' });
  // The second box has no name and belongs to the field beside it, so it must add no entry of its
  // own to the row.
  expect($form().form('getRow')).toEqual({ REMARK: 'all of it' });
});

describe('a query form', () => {
  it('turns filled fields into conditions and repeats a fuzzy value; clearing unticks choices and keeps their values', () => {
    document.body.innerHTML = `<div id="df" class="bootstrap-form panel-group" data-options="mode:'fuzzy'">
      ${field('A', "operator:'%%',title:'a'")}
      <div class="fuzzy">${field('B', "operator:'%%'")}</div>
      ${field('C', "operator:'='")}<input type="radio" value="x" checked><button class="form-clear"></button></div>
      ${grid('dg', "queryObj:'df'", ['A'])}`;
    startControls(['form', 'datagrid']);
    const asked = vi.fn();
    // Returning `false` keeps the grid from running the query, so the conditions can be looked at
    // without a request.
    $grid().datagrid('options').onQuery = (items: unknown) => {
      asked(items);
      return false;
    };
    input('A').val('te');
    $form().form('query');
    // The field in the "fuzzy" block is not shown. It takes its value from the one that the user
    // fills.
    expect([input('A').is(':visible'), input('B').is(':visible')]).toEqual([true, false]);
    const common = { value: 'te', or: true, dataType: undefined, isNvarChar: undefined };
    // Both conditions carry the text "te" and are joined by "or". The third field is empty and
    // gives no condition.
    expect(asked).toHaveBeenCalledWith([
      { ...common, field: 'A', operator: '%%', title: 'a' },
      { ...common, field: 'B', operator: '%%', title: undefined },
    ]);
    press('clear');
    const radio = $form().find<HTMLInputElement>('[type=radio]').get(0);
    // A radio button is cleared by unticking it; with its value emptied as well, it could never
    // again stand for "x".
    expect([input('A').val(), radio?.checked, radio?.value]).toEqual(['', false, 'x']);
  });
});
