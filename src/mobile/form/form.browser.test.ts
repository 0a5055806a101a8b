// The form of phone pages on pages of its own kit, against the development server. A small grid stands in for the one that opens it.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import '../../../app/styles/mobile.css';
import { type } from '../../../test/support/keys';
import { answered, hold, release, tell } from '../../../test/support/tell';
import type { Row } from '../../data/records';
import { seeAnswer } from '../../data/unanswered';
import { hasUnsaved } from '../../data/unsaved';
import * as mobileKit from '../../kit/mobile';
import '../control/enabling';
import { mayLeave } from '../control/entered';
import { setKit } from '../control/kit';
import { noteMaster, noteOpening } from '../control/owners';
import { call, createControl, keepOptions, optionsOf, start } from '../control/registry';
import '../fields/choices';
import '../texts';
import '.';
import './flow';

/**
 * Targets beginning with '../' that the form asks for end up here instead of being followed, so
 * the test page stays loaded and a test can read where the form wanted to go.
 */
const left: unknown[] = [];
const { changePage } = mobileKit;
// The kit is copied with one function exchanged. Calls that tests make on mobileKit directly go
// past this recorder, so only what runs through the control layer's kit lands in left.
setKit({ ...mobileKit, changePage: (to, change) => (`${to}`.startsWith('../') ? void left.push(to) : changePage(to, change)) });
/**
 * Calls that reached a grid, in order, as id of the grid, method, and row index. reload and load
 * have no index and put a 1 in its place.
 */
const told: [string, string, unknown][] = [];
/**
 * Hands out the options object that the grid methods work on, not a copy: tests replace or extend
 * its rows, and getRow and updateRow see that at once.
 */
const gridOptions = (grid: Element): { rows: Row[] } => optionsOf<{ rows: Row[] }>($(grid as HTMLElement));
createControl('datagrid', {
  marker: 'tarn-datagrid',
  defaults: { changedMessage: 'Somebody else has changed the record.' },
  methods: {
    initialize: (grid, options) => void keepOptions(grid, options),
    getRow: (set, at: number) => gridOptions(set[0]).rows[at],
    // The call is noted before the row is touched. Object.assign then writes into the row object
    // that is already there, so a record that a test passed to open() changes with it, and tests
    // check the update through that variable. An index beyond the rows would throw.
    updateRow: (set, { index, row }: { index: number; row: Row }) => {
      told.push([set[0].id, 'updateRow', index]);
      Object.assign(gridOptions(set[0]).rows[index], row);
    },
    reload: (set) => void told.push([set[0].id, 'reload', 1]),
    load: (set) => void told.push([set[0].id, 'load', 1]),
  },
});

/**
 * The address that the tests start from; afterEach puts it back where a test has exchanged it.
 */
const here = window.location.href;
/**
 * Runs SQL on the development server, both to play the colleague who changes rows and to check
 * what was stored. The type parameter is a claim by the caller; nothing checks it.
 */
const query = <T = Row>(sql: string): Promise<T[]> => tell('query', { sql });
/**
 * With no match this gives undefined in spite of its type, so a wrong selector shows as a
 * TypeError where the element is first used.
 */
const one = <E extends HTMLElement = HTMLInputElement>(selector: string): E => $<E>(selector)[0];
const form = (): HTMLElement => one('#form');
/**
 * Clicks the button by its class through the DOM, so the click arrives even when something covers
 * the button. Whether a finger could reach it is what meets() further down finds out.
 */
const press = (look: string): void => one(`#form .${look}`).click();
/**
 * Empty as long as no popup is open, which is why tests that expect a message poll for it with
 * vi.waitFor.
 */
const message = (): string => $('.ui-popup-active p').text();
/**
 * Turns the name and value pairs of each logged request into an object and keeps those that save.
 * Requests that are refused or still held count as well: after two refusals and one held save the
 * length is 3.
 */
const saves = async (): Promise<Record<string, string>[]> => {
  const log = await tell<{ path: string; fields: [string, string][] }[]>('log');
  return log.map(({ fields }) => Object.fromEntries(fields)).filter(({ mode }) => mode === 'update');
};
/**
 * The outer index is the save, the inner one the table within it. A save of a detail carries its
 * master first, so entry 1 of the result may be a pair of master and change.
 */
const sent = async (): Promise<{ tableName: string; inserted: Row[]; updated: Row[] }[][]> =>
  (await saves()).map(({ data }) => JSON.parse(data));

/**
 * One name serves as id, as field and, with ' text' behind it, as caption, which messages are
 * later compared with. Whatever is given as more goes straight into the options and has to begin
 * with a comma.
 */
const field = (name: string, more = '', tag = 'input'): string =>
  `<div data-role="fieldcontain"><label for="${name}">${name} text</label><${tag} id="${name}" tarnic-options="field:'${name}'${more}"></${tag}></div>`;

/** Two grids on a page, and a form on the next. */
function show(fields: string, options = "remoteName:'sBasic.Customers',tableName:'Customers'"): void {
  document.body.innerHTML = `
    <div data-role="page" id="list"><table class="tarn-datagrid" id="other"></table><table class="tarn-datagrid" id="grid"></table></div>
    <div data-role="page" id="edit"><div class="tarn-form" id="form" tarnic-options="${options}">${fields}</div>
      <div data-role="popup" id="edit_popup"><p></p></div></div>`;
  // The grid called other stands first in the document, so a form that simply took the first grid
  // it finds would show up in told under the wrong id. Each grid gets a rows array of its own.
  for (const grid of $('.tarn-datagrid').get()) start('datagrid', grid, { rows: [{ CustomerID: 'X' }], keys: ['CustomerID'] });
  mobileKit.changePage('#list');
}

/**
 * Does by hand what a grid does when it opens a form, in this order: note who opens it, start the
 * form with its keys, choose the operation, change the page, and report it as opened.
 */
function open(operation: 'editRow' | 'insertRow' | 'viewRow', record?: Row, keys = ['CustomerID']): void {
  const grid = one<HTMLElement>('#grid');
  // The record is put at index 1, behind FIRST, while the form is told rowIndex 0 below. An
  // updateRow with index 1 therefore proves that the form looked for the record itself and did not
  // trust the position.
  if (record) gridOptions(grid).rows = [{ CustomerID: 'FIRST' }, record];
  // For a new row there is no record, and only the grid is noted.
  noteOpening(form(), { grid, record });
  start('form', form(), { viewPage: '#list', rowIndex: 0, keys });
  call('form', form(), operation, record);
  mobileKit.changePage('#edit');
  call('form', form(), 'opened');
}

/**
 * Reads the row anew each time, so two results never share an object. It gives undefined when
 * there is no such row, hence the optional chaining where a test waits for a row to appear.
 */
const stored = async (id = 'ALDER'): Promise<Row> => (await query(`SELECT * FROM Customers WHERE CustomerID = '${id}'`))[0];

beforeEach(async () => {
  // The user matters: a later test expects the default value currentUser to be stored as 'demo'.
  await tell('reset', { user: 'demo' });
  // The numbers begin anew, and what another try has stored is gone.
  const tables = { 'sBasic.Customers': 'CustomerID', 'sOrders.ORDERS': 'ORDER_NO', 'sOrders.ORDER_LINES': 'ORDER_NO,LINE_NO' };
  for (const [name, keys] of Object.entries(tables)) seeAnswer(name, {}, { keys, rows: [], total: 0 });
  // The arrays are emptied rather than replaced, because the grid's methods and the exchanged
  // changePage keep writing into these same ones.
  told.length = 0;
  left.length = 0;
});
afterEach(() => {
  vi.restoreAllMocks();
  // A workflow item that was started leaves its data under 'flowrow', and another test expects to
  // find nothing there.
  localStorage.clear();
  document.body.textContent = '';
  if (window.location.href !== here) window.history.replaceState(null, '', here); // WebKit takes only so many changes
});

/**
 * Offers nothing but an empty choice and Ulm, so a stored value such as 'Unlisted' cannot be shown
 * by it.
 */
const list = (name: string): string =>
  `<select id="${name}" tarnic-options="field:'${name}'"><option></option><option>Ulm</option></select>`;

describe('an edit', () => {
  it('leaves alone what nobody has changed, or somebody else, sends its keys, and shows the row in the one record it came from', async () => {
    // Three values that a field cannot give back as they are: NULL turns into empty text,
    // 'Unlisted' is not among the choices, and a textarea returns its line break without the
    // carriage return. Comparing fields with the row naively would report all three as changed and
    // overwrite them.
    await query("UPDATE Customers SET Phone = NULL, City = 'Unlisted', Address = 'a\r\nb' WHERE CustomerID = 'ALDER'");
    show(field('CompanyName') + field('ContactName') + field('Phone') + field('Address', '', 'textarea') + list('City'));
    const record = await stored();
    open('editRow', record);
    // Comes after the row was read, in a field that is on the page but untouched. Sending the
    // whole form would put the old name back.
    await query("UPDATE Customers SET ContactName = 'by a colleague' WHERE CustomerID = 'ALDER'");
    const before = await stored();
    one('#CompanyName').value = "O'Neil & Sons";
    press('form-ok');
    // Pressed again at once, while the first save is still under way; the log must still hold a
    // single save.
    press('form-ok');
    await vi.waitFor(() => expect(told).toEqual([['grid', 'updateRow', 1]]));
    const after = { ...before, CompanyName: "O'Neil & Sons" };
    // record is the very object in the grid's rows, so it shows whether updateRow was given the
    // colleague's value too and not only the user's own.
    expect([await stored(), record, (await saves()).length]).toEqual([after, expect.objectContaining(after), 1]);
    expect((await sent())[0][0].updated[0].CustomerID).toBe('ALDER');
    expect(mobileKit.activePage()?.id).toBe('list');
    // Once the row is saved and the list is showing, a further press must not send it again.
    press('form-ok');
    await answered();
    expect((await saves()).length).toBe(1);
  });

  it('that is refused stays open and can be sent again; one whose answer comes late closes no other row', async () => {
    show(field('CompanyName'));
    open('editRow', await stored());
    one('#CompanyName').value = 'New';
    // The second title contains tags. message() reads text, so it finds the title complete only if
    // the popup shows the tags as characters instead of taking them for markup.
    for (const title of ['Timeout, relogon please', '<b>Locked</b>']) {
      await tell('next', { match: 'mode=update', title });
      press('form-ok');
      await vi.waitFor(() => expect(message()).toContain(title));
    }
    // A refusal tells the grid nothing, takes the loading cover away and leaves the form open, so
    // the next press can send the entry again.
    expect([told, $('.ui-loading').length, mobileKit.activePage()?.id]).toEqual([[], 0, 'edit']);
    await hold('mode=update');
    press('form-ok');
    // Two refused saves and the held one make three.
    await vi.waitFor(async () => expect((await saves()).length).toBe(3));
    mobileKit.changePage('#list');
    // Takes the record of the save that is still held. Opening the next row replaces the grid's
    // rows with FIRST and BIRCH, and pushing the record back puts it at index 2, where the late
    // answer has to find it.
    const [record] = gridOptions(one('#grid')).rows.slice(-1);
    open('editRow', { CustomerID: 'BIRCH', CompanyName: 'Birch' });
    gridOptions(one('#grid')).rows.push(record);
    await release();
    await vi.waitFor(() => expect(told).toEqual([['grid', 'updateRow', 2]]));
    // The late answer belongs to ALDER; the form, which shows BIRCH by now, must neither close nor
    // take over its values.
    expect([mobileKit.activePage()?.id, call('form', form(), 'status'), one('#CompanyName').value]).toEqual(['edit', 'edit', 'Birch']);
    expect((await stored()).CompanyName).toBe('New');
  });
});

describe('what others have changed since the row was opened', () => {
  const change = (Phone: string): Promise<unknown> => query(`UPDATE Customers SET Phone = '${Phone}' WHERE CustomerID = 'ALDER'`);

  it('has to be read before anything goes out, and stays also when it comes while the row is being saved', async () => {
    show(field('CompanyName') + field('Phone'));
    open('editRow', await stored());
    one('#CompanyName').value = 'New';
    await change('newer');
    // Refuses the reading that precedes a save. Without knowing what others have stored the form
    // must not send anything, so no save may appear in the log.
    await tell('next', { match: 'queryWord', title: 'Not today' });
    press('form-ok');
    await vi.waitFor(() => expect(message()).toBe('Not today'));
    expect([mobileKit.activePage()?.id, await saves()]).toEqual(['edit', []]);
    await hold('mode=update');
    press('form-ok');
    await vi.waitFor(async () => expect((await saves()).length).toBe(1));
    // The untouched field already shows the colleague's value while the save is held, which proves
    // that the row was read before the save went out.
    expect(one('#Phone').value).toBe('newer');
    // A second change, too late for that reading. It survives only because the save carries the
    // changed fields and not the whole row.
    await change('newest');
    await release();
    await vi.waitFor(() => expect(told.length).toBe(1));
    expect(await stored()).toMatchObject({ CompanyName: 'New', Phone: 'newest' });
  });

  // Runs twice. The empty entry is the plain case; with the text, an earlier save has already gone
  // out and its answer was lost, so the form cannot tell whether its own value was stored.
  it.each(['', ', also where that may have been stored before'])('goes away only when the user has read it%s', async (isLost) => {
    show(field('CompanyName') + field('Phone'));
    open('editRow', await stored());
    one('#Phone').value = 'own';
    if (isLost) {
      await tell('next', { match: 'mode=update', lose: true });
      press('form-ok');
      await vi.waitFor(() => expect(message()).toMatch(/may have been saved/));
    }
    await change('newer');
    press('form-ok');
    // The message ends with the caption of the field and the value that would be overwritten.
    await vi.waitFor(() => expect(message()).toMatch(/changed since you opened it.*Phone text: newer$/));
    // The first press only shows the difference. The next one, after the message, counts as
    // consent and stores the user's own value.
    expect((await stored()).Phone).toBe('newer');
    press('form-ok');
    await vi.waitFor(() => expect(told.length).toBe(1));
    expect((await stored()).Phone).toBe('own');
  });

  it('comes into what the page makes of it, also while the row is being saved', async () => {
    const steps = window as unknown as Record<string, unknown>;
    // The page's step is looked up by name on window, as onApply names it. It derives AMOUNT from
    // two fields, so a colleague's new price makes a sum that was already sent wrong.
    steps.sumUp = (line: Row) => void Object.assign(line, { AMOUNT: Number(line.QUANTITY) * Number(line.PRICE) });
    const [line] = await query('SELECT * FROM ORDER_LINES LIMIT 1');
    const where = `WHERE ORDER_NO = ${line.ORDER_NO} AND LINE_NO = ${line.LINE_NO}`;
    show(field('QUANTITY') + field('PRICE'), "remoteName:'sOrders.ORDER_LINES',tableName:'ORDER_LINES',onApply:sumUp");
    // Not every server answers with the row.
    for (const [at, text] of [undefined, ''].entries()) {
      await query(`UPDATE ORDER_LINES SET QUANTITY = 1, PRICE = 10, AMOUNT = 10 ${where}`);
      open('editRow', (await query(`SELECT * FROM ORDER_LINES ${where}`))[0], ['ORDER_NO', 'LINE_NO']);
      one('#QUANTITY').value = '20';
      await tell('next', { match: 'mode=update', hold: true, lose: text !== undefined, text });
      press('form-ok');
      // Each round makes two saves, so the first one of a round is number 1 and then number 3.
      await vi.waitFor(async () => expect((await saves()).length).toBe(2 * at + 1));
      await query(`UPDATE ORDER_LINES SET PRICE = 5, AMOUNT = 5 ${where}`);
      await release();
      await vi.waitFor(() => expect(told.length).toBe(at + 1));
      // The form first sends 20 times 10, which is 200. The price drops to 5 while that save is
      // held, so the amount has to be worked out again as 20 times 5 and stored by a second save.
      expect(await query(`SELECT QUANTITY, PRICE, AMOUNT FROM ORDER_LINES ${where}`)).toEqual([{ QUANTITY: 20, PRICE: 5, AMOUNT: 100 }]);
    }
    // The first save of a round carries QUANTITY, AMOUNT and the two keys, which makes four; the
    // second only AMOUNT and the keys, which makes three. PRICE is never sent, or it would undo
    // the colleague's change.
    expect((await sent()).map(([{ updated }]) => Object.keys(updated[0]).length)).toEqual([4, 3, 4, 3]);
    delete steps.sumUp;
  });
});

describe('while a save hangs', () => {
  const typed = async (): Promise<void> => {
    show(field('CompanyName'));
    open('editRow', await stored());
    one('#CompanyName').value = 'Half';
    // Waits until the button can really be hit, since the page may still be on its way in.
    // Otherwise a later false from meets() would not prove that a cover is there.
    await vi.waitFor(() => expect(meets(one('#form .form-ok'))).toBe(true));
  };
  /** What a finger meets there. */
  const meets = (button: Element): boolean => {
    // Takes the topmost element at the middle of the button: one that begins at 20 and is 100 wide
    // is probed at 70. The search goes up to the link, because the hit may be on something inside
    // it. Outside the window nothing is found, and the answer is false.
    const { left, top, width, height } = button.getBoundingClientRect();
    return !!document
      .elementFromPoint(left + width / 2, top + height / 2)
      ?.closest('a')
      ?.isSameNode(button);
  };

  it('Cancel works as long as nothing has gone out, and nothing does afterwards', async () => {
    await typed();
    // Holds the reading before the save, so at this point nothing has been sent and cancelling is
    // still possible.
    await hold('queryWord');
    press('form-ok');
    // The cover lies over OK but leaves Cancel free. press() would click through it, so this has
    // to be asked of the screen.
    expect([meets(one('#form .form-cancel')), meets(one('#form .form-ok'))]).toEqual([true, false]);
    press('form-cancel');
    expect(mobileKit.activePage()?.id).toBe('list');
    // The reading is answered only after the cancel; it must not set the save going after all.
    await release();
    await vi.waitFor(() => expect($('.ui-loading').length).toBe(0));
    expect(await saves()).toEqual([]);
  });

  it('the question before the page is left stands above the cover, which stays behind', async () => {
    await typed();
    // This time the save itself is held. It can no longer be taken back, so Cancel has to be
    // covered too.
    await hold('mode=update');
    press('form-ok');
    await vi.waitFor(async () => expect((await saves()).length).toBe(1));
    expect(meets(one('#form .form-cancel'))).toBe(false);
    // The promise stays open until the user answers the popup, so it is awaited only after the
    // click below.
    const asked = mayLeave(mobileKit.wayHere());
    await vi.waitFor(() => expect(meets(one('.popup-ok'))).toBe(true));
    one('.popup-ok').click();
    expect(await asked).toBe(true);
    mobileKit.changePage('#list');
    // The cover belongs to the page that was left and must not lie over the list.
    expect($('.ui-loading').length).toBe(0);
    // Leaving does not drop the save: its answer still reaches the grid.
    await release();
    await vi.waitFor(() => expect(told.length).toBe(1));
  });
});

it('holds something unsaved from the first entry until it is saved or cancelled, also while a detail of its row is open', async () => {
  show(`${field('CompanyName')}${field('Phone', ',geolocation:true')}${list('Region')}<table class="tarn-datagrid" id="lines"></table>`);
  $(document.body).append(`<div data-role="page" id="line"><div class="tarn-form" id="lineForm">${field('QUANTITY')}</div></div>`);
  const holds = (): boolean => hasUnsaved();
  open('insertRow');
  one('#Phone').value = '1,2'; // the phone says so by itself
  expect(holds()).toBe(false);
  const record = await stored();
  open('editRow', record);
  expect(holds()).toBe(false);
  // Setting value from a script fires no event, so the entry has to be noticed without one.
  one('#CompanyName').value = 'Half';
  expect(holds()).toBe(true);
  // Opening the form of a detail must not make the page forget the entry in the form behind it.
  call('form', $('#lineForm'), 'insertRow');
  mobileKit.changePage('#line');
  expect(holds()).toBe(true);
  mobileKit.changePage('#edit');
  // Refusing the question keeps the user on the page with the entry. The form's own Cancel, below,
  // gives the entry up without asking.
  const asked = mayLeave(mobileKit.wayHere());
  expect(message()).toMatch(/not saved/);
  $('.popup-cancel')[0].click();
  expect(await asked).toBe(false);
  press('form-cancel');
  expect([holds(), mobileKit.activePage()?.id]).toEqual([false, 'list']);
  open('editRow', record);
  one('#CompanyName').value = 'Whole';
  press('form-ok');
  await vi.waitFor(() => expect(told.length).toBe(1));
  expect(holds()).toBe(false);
});

it('a detail goes behind its masters, and knows the row that its master was saved as', async () => {
  const [order] = await query('SELECT * FROM ORDERS LIMIT 1');
  const [line] = await query(`SELECT * FROM ORDER_LINES WHERE ORDER_NO = ${order.ORDER_NO} LIMIT 1`);
  const lines = `<table class="tarn-datagrid" id="lines"></table><table class="tarn-datagrid" id="more"></table>`;
  show(field('REMARK') + lines, "remoteName:'sOrders.ORDERS',tableName:'ORDERS'");
  const [grid, detail, more] = ['#grid', '#lines', '#more'].map((id) => one<HTMLElement>(id));
  // The grid is started again with the table of the orders, since show() gave it none and the
  // details have to find their master through it.
  start('datagrid', grid, { remoteName: 'sOrders.ORDERS', tableName: 'ORDERS', rows: [], keys: ['ORDER_NO'] });
  open('editRow', order, ['ORDER_NO']);
  const own = { parentObjectID: '#list', parentTableName: 'ORDERS', remoteName: 'sOrders.ORDER_LINES', tableName: 'ORDER_LINES' };
  // Each detail gets copies of the order and the line. A change seen in one of them was therefore
  // put there by the form, not shared by accident.
  for (const one of [detail, more]) {
    noteMaster(one, grid);
    start('datagrid', one, { ...own, parentRow: { ...order }, rows: [{ ...line }] });
  }
  one('#REMARK').value = 'Changed';
  press('form-ok');
  await vi.waitFor(() => expect(told).toEqual([['grid', 'updateRow', 1]]));

  told.length = 0;
  $(document.body).append(`<div data-role="page" id="line"><div class="tarn-form" id="lineForm"
    tarnic-options="remoteName:'sOrders.ORDER_LINES',tableName:'ORDER_LINES'">${field('QUANTITY')}</div></div>`);
  const lineForm = one<HTMLElement>('#lineForm');
  // The detail's form is opened by the grid inside the master's form and returns to that page.
  noteOpening(lineForm, { grid: detail, record: gridOptions(detail).rows[0] });
  start('form', lineForm, { viewPage: '#edit', rowIndex: 0, keys: ['ORDER_NO', 'LINE_NO'] });
  call('form', lineForm, 'editRow', gridOptions(detail).rows[0]);
  one('#QUANTITY').value = '78';
  await hold('mode=update');
  call('form', lineForm, 'apply');
  await vi.waitFor(async () => expect((await saves()).length).toBe(2));
  // Changes the master while its detail is being saved. The master goes along with that save, so
  // sending more than its key could undo this.
  await query(`UPDATE ORDERS SET PAYMENT = 'by a colleague' WHERE ORDER_NO = ${order.ORDER_NO}`);
  await release();
  await vi.waitFor(() => expect(told).toEqual([['lines', 'updateRow', 0]]));
  // Of the second save, the first table is the master, with nothing but its key, and the second
  // the line, with the changed quantity and both keys.
  const [master, change] = (await sent())[1];
  expect([master.tableName, master.updated, change.updated]).toEqual([
    'ORDERS',
    [{ ORDER_NO: order.ORDER_NO }],
    [{ QUANTITY: '78', ORDER_NO: line.ORDER_NO, LINE_NO: line.LINE_NO }],
  ]);
  // The detail's copy of its master was made before the remark was saved, so the form must have
  // brought it up to date.
  expect(gridOptions(detail)).toMatchObject({ parentRow: { REMARK: 'Changed' } });
  const stored = await query(`SELECT REMARK, PAYMENT FROM ORDERS WHERE ORDER_NO = ${order.ORDER_NO}`);
  expect(stored).toEqual([{ REMARK: 'Changed', PAYMENT: 'by a colleague' }]);
  // The second detail holds the same line but did not open the form, and its row stays as it was.
  expect(gridOptions(more).rows[0].QUANTITY).toBe(line.QUANTITY);

  // A new one whose save got no answer is looked for among the rows of its master.
  const count = async (): Promise<number> => Number((await query('SELECT COUNT(*) AS N FROM ORDER_LINES'))[0].N);
  // Counted only now, so that the one new line is the whole difference at the end.
  const before = await count();
  told.length = 0;
  noteOpening(lineForm, { grid: detail });
  call('form', lineForm, 'insertRow');
  one('#QUANTITY').value = '11';
  await tell('next', { match: 'mode=update', lose: true });
  call('form', lineForm, 'apply');
  await vi.waitFor(() => expect(message()).toMatch(/may have been saved/));
  // The second try finds the line already stored, so it reloads the grid instead of inserting
  // another.
  call('form', lineForm, 'apply');
  await vi.waitFor(() => expect(told).toEqual([['lines', 'reload', 1]]));
  expect(await count()).toBe(before + 1);
});

it("the page's own steps get the row as it goes out, may change it, and may keep it back", async () => {
  const steps = window as unknown as Record<string, unknown>;
  const given: Row[] = [];
  let answer: unknown = false;
  steps.ownApply = (row: Row) => {
    // Copied, because the next line changes the row that was handed in, and given has to show how
    // it arrived.
    given.push({ ...row });
    row.City = 'By the page';
    return answer;
  };
  steps.ownLoad = () => void $('#CompanyName').val('Filled by the page');
  // A field that only displays the phone. It must not add Phone to the row that the page's step
  // gets, as the expected row below shows.
  const code = `<div class="tarn-qrcode" tarnic-options="field:'Phone'"></div>`;
  const own = 'onApply:ownApply,onLoadSuccess:ownLoad';
  show(field('CompanyName') + field('City') + code, `remoteName:'sBasic.Customers',tableName:'Customers',${own}`);
  open('editRow', await stored());
  await query("UPDATE Customers SET City = 'By a colleague' WHERE CustomerID = 'ALDER'");
  const before = await stored();
  press('form-ok');
  await vi.waitFor(() => expect(given.length).toBe(1));
  // City already has the colleague's value, so the row was read again before the step was called.
  // It holds the key and the fields of the form, and the answer false keeps it from being sent.
  expect([given, await saves()]).toEqual([[{ CustomerID: 'ALDER', CompanyName: 'Filled by the page', City: 'By a colleague' }], []]);
  // Only a false holds the row back; a step that returns nothing lets it go.
  answer = undefined;
  press('form-ok');
  await vi.waitFor(() => expect(told).toEqual([['grid', 'updateRow', 1]]));
  expect(await stored()).toEqual({ ...before, CompanyName: 'Filled by the page', City: 'By the page' });
  delete steps.ownApply;
  delete steps.ownLoad;
});

it('stores what the page has emptied, and the default value that the server could not give at first', async () => {
  const steps = window as unknown as Record<string, unknown>;
  // Address has no field in this form, and a step may empty it all the same.
  steps.ownApply = (row: Row) => void Object.assign(row, { City: null, Address: null, Phone: null });
  const own = "remoteName:'sBasic.Customers',tableName:'Customers',onApply:ownApply";
  await query("UPDATE Customers SET Phone = NULL WHERE CustomerID = 'ALDER'");
  show(field('CustomerID') + field('City') + field('ContactName', ",defaultValue:{type:'remote',value:['currentUser']}"), own);
  const before = await stored();
  // Opened with a copy, since updateRow writes into the record and before is still needed for
  // comparison.
  open('editRow', { ...before });
  press('form-ok');
  await vi.waitFor(() => expect(told).toEqual([['grid', 'updateRow', 1]]));
  // What the page emptied is stored as empty text. Phone was NULL already, so null is no change
  // there and it stays NULL.
  expect(await stored()).toEqual({ ...before, City: '', Address: '' });
  window.history.replaceState(null, '', '/mobile/customers.html');
  // The default value fails when the form opens. It has to be fetched again on saving, or the row
  // would be stored without the name.
  await tell('next', { match: 'mode=default', status: 500 });
  open('insertRow');
  one('#CustomerID').value = 'ZZZZZ';
  press('form-ok');
  await vi.waitFor(async () => expect((await stored('ZZZZZ'))?.ContactName).toBe('demo'));
  delete steps.ownApply;
});

it('a page script may open it with a row of its own, which then belongs to the position that it names', async () => {
  show(field('CompanyName'));
  open('editRow', await stored());
  // Started again without noteOpening, as a page script would do it. The record opened before must
  // not be taken for the owner of the new row.
  start('form', form(), { viewPage: '#list', rowIndex: 0, keys: ['CustomerID'] });
  const [other] = await query("SELECT * FROM Customers WHERE CustomerID > 'B' LIMIT 1");
  call('form', form(), 'editRow', other);
  press('form-ok');
  await vi.waitFor(() => expect(told.length).toBe(2));
  // With no grid noted for this row, rowIndex 0 decides, and both grids on the page named by
  // viewPage are told, in the order of the document.
  expect(told).toEqual(['other', 'grid'].map((grid) => [grid, 'updateRow', 0]));
});

it('a switch says what it shows: for a new row, and once somebody has chosen it', async () => {
  const list = `<select id="PHONE" data-role="slider" tarnic-options="field:'Phone'"><option value="N">No</option><option value="Y">Yes</option></select>`;
  const row = (): unknown => (call('form', form(), 'getRow') as Row).Phone;
  show(list);
  open('insertRow');
  // Nobody has touched the switch, but it shows No, so a new row has to say N.
  expect(row()).toBe('N');
  open('editRow', { CustomerID: 'ALDER', Phone: null });
  const before = row();
  // Two taps, one for each letter: to Y and back to N. The switch looks as it did at first, yet
  // the null of the stored row has now become a chosen N.
  for (const _ of 'ab') one('.ui-switch').click();
  expect([before, row()]).toEqual([null, 'N']);
});

it('whoever goes back after a save without an answer sees the rows as they are now', async () => {
  show(field('CompanyName'));
  open('editRow', await stored());
  one('#CompanyName').value = 'Perhaps';
  await tell('next', { match: 'mode=update', lose: true });
  press('form-ok');
  await vi.waitFor(() => expect(message()).toMatch(/may have been saved/));
  // The form cannot say what was stored, so it gives the grid no row. The grid is loaded only when
  // the user returns to it.
  expect(told).toEqual([]);
  mobileKit.changePage('#list');
  expect(told).toEqual([['grid', 'load', 1]]);
});

describe('a new row', () => {
  const fields = field('CustomerID') + field('CompanyName', ",defaultValue:{type:'constant',value:['Later']}");
  const own = "remoteName:'sBasic.Customers',tableName:'Customers',duplicateCheck:true";

  it('is stored once, though the answer to its first save gets lost', async () => {
    const choices = '<input type="radio" name="active" value="Y"><input type="radio" name="active" value="N">';
    const active = `<fieldset class="tarn-radiobuttons" tarnic-options="field:'Active',defaultValue:{type:'constant',value:['N']}">${choices}</fieldset>`;
    show(fields + active, own);
    open('insertRow');
    expect(one('#CompanyName').value).toBe('Later');
    one('#CustomerID').value = 'NEWER';
    // The save is carried out, but its answer never arrives.
    await tell('next', { match: 'mode=update', lose: true });
    press('form-ok');
    await vi.waitFor(() => expect(message()).toMatch(/^Lost Internet connection!.*may have been saved/));
    press('form-ok');
    await vi.waitFor(() => expect(told).toEqual([['grid', 'reload', 1]]));
    const { CompanyName, Active } = await stored('NEWER');
    // The second press found the stored row equal to the entry, so it sent nothing and only had
    // the grid reloaded.
    expect([(await saves()).length, CompanyName, Active]).toEqual([1, 'Later', 'N']);
  });

  it('is asked about in the words of the page where it is not certain whether it is stored', async () => {
    // The hidden field has no caption and must not turn up in the question to the user.
    show(`${fields}<input type="hidden" tarnic-options="field:'Remark',defaultValue:{type:'constant',value:['own']}">`, own);
    open('insertRow');
    one('#CustomerID').value = 'NEWER';
    await tell('next', { match: 'mode=update', lose: true });
    press('form-ok');
    await vi.waitFor(() => expect(message()).toMatch(/may have been saved/));
    mobileKit.closePopup(one<HTMLElement>('#edit_popup'));
    // Now the stored row has the same key but another name than the entry, so the form can no
    // longer tell whether it is its own and has to ask.
    await query("UPDATE Customers SET CompanyName = 'Sooner' WHERE CustomerID = 'NEWER'");
    press('form-ok');
    await vi.waitFor(() => expect(message()).toMatch(/record like yours/));
    // What stands before the first line break is the question itself; after it come the captioned
    // fields with their stored values.
    expect($('.ui-popup-active p').html().split('<br>').slice(1)).toEqual(['CustomerID text: NEWER', 'CompanyName text: Sooner']);
    one('.popup-ok').click();
    await vi.waitFor(() => expect(told).toEqual([['grid', 'reload', 1]]));
  });

  it('that the server numbers is stored once, too', async () => {
    const count = async (): Promise<unknown> => (await query('SELECT COUNT(*) AS N FROM ORDERS'))[0].N;
    const before = Number(await count());
    expect(before).toBeGreaterThan(50);
    // The key is not on the page and is given by the server, so the form cannot look for its row
    // by key after the lost answer.
    show(field('CUSTOMER_ID') + field('REMARK'), "remoteName:'sOrders.ORDERS',tableName:'ORDERS'");
    open('insertRow', undefined, ['ORDER_NO']);
    one('#REMARK').value = 'Only once';
    await tell('next', { match: 'mode=update', lose: true });
    press('form-ok');
    await vi.waitFor(() => expect(message()).toMatch(/may have been saved/));
    press('form-ok');
    await vi.waitFor(() => expect(told).toEqual([['grid', 'reload', 1]]));
    expect(await count()).toBe(before + 1);
  });

  it('that is there already is not sent', async () => {
    show(fields, own);
    open('insertRow');
    one('#CustomerID').value = 'ALDER';
    press('form-ok');
    // The check for duplicates reads the key before saving, so no save is logged and the cover is
    // gone again.
    await vi.waitFor(() => expect(message()).toBe('record already exist in database'));
    expect([(await saves()).length, $('.ui-loading').length]).toEqual([0, 0]);
  });

  it('tells all that is wrong, with the caption of each field', () => {
    const required = ',validate:{required:true}';
    // Three sources of a caption are tried: the legend here, the label of an ordinary field, and
    // the field's own name where there is neither.
    const group = `<fieldset class="tarn-radiobuttons" tarnic-options="field:'KIND'${required}"><legend>Kind</legend></fieldset>`;
    const bare = `<input tarnic-options="field:'BARE'${required}">`;
    // Has a default value, so it is not empty and fails only by its own check, whose message is
    // shown as it stands without a caption.
    const own = field('Phone', ",validate:{type:'client',value:['none'],message:'Own'},defaultValue:{type:'constant',value:[1]}");
    show(field('City', required) + group + bare + own);
    open('insertRow');
    press('form-ok');
    const lines = $('.ui-popup-active [role=alert]').html().split('<br>');
    expect(lines).toEqual(['City text can not be empty', 'Kind can not be empty', 'BARE can not be empty', 'Own']);
    // Of the labels only that of a required field is marked; Phone has a check but may be empty.
    expect(
      $('.validate-label')
        .get()
        .map(({ textContent }) => textContent),
    ).toEqual(['City text']);
  });

  it('marks what is wrong until that has changed, and begins with the first field when its message has been read', () => {
    const required = ',validate:{required:true}';
    const group = `<fieldset class="tarn-radiobuttons" tarnic-options="field:'KIND'${required}"><legend>Kind</legend></fieldset>`;
    show(field('Phone') + field('City', required) + field('Region', required) + group);
    open('insertRow');
    const complaints = (): string[] =>
      $('.field-complaint')
        .get()
        .map(({ textContent }) => `${textContent}`);
    press('form-ok');
    // Closing the message is what moves the focus: to City, the first field with a complaint, and
    // not to Phone, the first of the form.
    mobileKit.closePopup(one<HTMLElement>('#edit_popup'));
    expect(complaints()).toEqual(['City text can not be empty', 'Region text can not be empty', 'Kind can not be empty']);
    expect([document.activeElement?.id, $('[aria-invalid]').length]).toEqual(['City', 3]);
    // Fires no event, whereas the next line triggers change. Both ways have to take the complaint
    // away.
    one('#Region').value = 'North'; // as a lookup that fills several fields does
    $('#City').val('Kiel').trigger('change');
    expect(complaints()).toEqual(['Kind can not be empty']);
    press('form-ok');
    expect(complaints()).toEqual(['Kind can not be empty']);
    // Opening the form again starts without marks, though KIND was never filled in.
    open('insertRow');
    expect([complaints(), $('[aria-invalid]').length]).toEqual([[], 0]);
  });
});

it("reads amounts as they are shown also in the browser's own number fields, and stores nothing in place of what is no number", async () => {
  const before = await stored();
  show(
    `${field('CompanyName')}<label for="credit">Credit</label><input type="number" step="any" id="credit" tarnic-options="field:'CreditAmount'">`,
  );
  open('editRow', { ...before });
  // A number field reports an empty value for text that is no number. Taken at its word, this
  // would delete the stored amount instead of giving a complaint.
  type($('#credit'), '5-');
  press('form-ok');
  await vi.waitFor(() => expect(message()).toBeTruthy());
  expect([message(), $('.field-complaint').text()]).toEqual(['Credit is not in range', 'Credit is not in range']);
  expect((await saves()).length).toBe(0);
  // The comma groups thousands, so this is stored as 1250.5.
  type($('#credit'), '1,250.50');
  press('form-ok');
  await vi.waitFor(async () => expect(await stored()).toEqual({ ...before, CreditAmount: 1250.5 }));
});

it('a number that the server gives is asked for again where a colleague has taken it, and where it could not be had', async () => {
  const counting = ",remoteName:'sBasic.Region',tableName:'Region',autoSeq:[{startValue:1,step:1}]";
  show(field('RegionID', counting) + field('RegionDescription'), "remoteName:'sBasic.Region',tableName:'Region'");
  const [{ N }] = await query<{ N: number }>('SELECT MAX(RegionID) AS N FROM Region');
  const add = async (RegionDescription: string, meanwhile: string): Promise<void> => {
    open('insertRow', undefined, ['RegionID']);
    // Runs after the form has opened and asked for its number, and before it is saved.
    await query(meanwhile);
    one('#RegionDescription').value = RegionDescription;
    press('form-ok');
    await vi.waitFor(() => expect(mobileKit.activePage()?.id).toBe('list'));
  };
  // The form was given N + 1, and the colleague takes it. The first row has to move on to N + 2.
  await add('first', `INSERT INTO Region VALUES (${N + 1}, 'theirs')`);
  // No number can be had on opening, so the second row gets its N + 3 only when it is saved. Its
  // meanwhile changes nothing.
  await tell('next', { match: 'mode=seq', status: 500 });
  await add('second', 'SELECT 1');
  expect(await query(`SELECT RegionDescription AS T FROM Region WHERE RegionID > ${N} ORDER BY RegionID`)).toEqual(
    ['theirs', 'first', 'second'].map((T) => ({ T })),
  );
});

it('the same where that number is not the key', async () => {
  const counting = ",remoteName:'sBasic.Customers',tableName:'Customers',autoSeq:[{numDig:3,startValue:1,step:1}]";
  // With all codes gone the counting starts at 1, written with three digits as 001.
  await query('UPDATE Customers SET PostalCode = NULL');
  show(field('CustomerID') + field('PostalCode', counting));
  open('insertRow');
  expect(one('#PostalCode').value).toBe('001');
  // The number is not a key, so a duplicate shows only if the form asks again before it saves. It
  // then gets 002.
  await query("UPDATE Customers SET PostalCode = '001' WHERE CustomerID = 'ALDER'");
  one('#CustomerID').value = 'NEWER';
  press('form-ok');
  await vi.waitFor(async () => expect((await stored('NEWER'))?.PostalCode).toBe('002'));
});

describe('with a workflow item', () => {
  // Exchanges the address without loading a page; the parameters are read from it.
  const address = (parameters: string): void => window.history.replaceState(null, '', `/mobile/orders.html?${parameters}`);

  // Each row gives the parameters and the buttons expected, in order. The text 'null' counts as
  // not given, 'constructor' must not be found as an inherited property when the mode is looked
  // up, and one of the two modes alone brings no buttons.
  test.each([
    ['FLNAVMODE=0&NAVMODE=Insert', 'Submit Pause'],
    ['FLNAVMODE=Submit&NAVIGATOR_MODE=1', 'Submit Pause'],
    ['FLNAVMODE=0&NAVMODE=1&LISTID=7', 'Approve Return Notify Comment'],
    ['FLNAVMODE=0&NAVMODE=1&LISTID=7&FLOWFILENAME=a', 'Submit Pause'],
    ['FLNAVMODE=0&NAVMODE=1&LISTID=7&STATUS=NP', 'Approve Reject Notify Comment'],
    ['FLNAVMODE=0&NAVMODE=1&LISTID=7&STATUS=NF', 'Approve Reject Notify Comment'],
    ['FLNAVMODE=0&NAVMODE=1&STATUS=%E9%80%80%E5%9B%9E', 'Approve Reject Notify Comment'],
    ['FLNAVIGATOR_MODE=1&NAVMODE=1&PLUSAPPROVE=1', 'Approve Return Plus Notify Comment'],
    ['FLNAVIGATOR_MODE=1&NAVMODE=1&PLUSAPPROVE=1&PLUSROLES=R', 'Notify Comment'],
    ['FLNAVMODE=null&FLNAVIGATOR_MODE=0&NAVMODE=1&LISTID=7&FLOWFILENAME=null&PLUSROLES=null', 'Approve Return Notify Comment'],
    ['FLNAVMODE=2&NAVMODE=1', 'Submit Reject Notify'],
    ['FLNAVMODE=3&NAVMODE=1', 'FlowDelete Comment'],
    ['FLNAVMODE=4&NAVMODE=1', 'Comment'],
    ['FLNAVMODE=5&NAVMODE=1&STATUS=NR', 'Approve Notify Comment'],
    ['FLNAVMODE=6&NAVMODE=1', 'Comment'],
    ['FLNAVMODE=7&NAVMODE=1&STATUS=AA', 'Approve Return Plus Notify Comment'],
    ['FLNAVMODE=8&NAVMODE=1', 'Notify'],
    ['FLNAVMODE=Approve&NAVMODE=1', 'Comment'],
    ['FLNAVMODE=constructor&NAVMODE=1', 'Comment'],
    ['FLNAVMODE=1', ''],
    ['NAVMODE=1', ''],
  ])('%s: %s', async (parameters, buttons) => {
    show('');
    address(parameters);
    // The captions cannot be loaded this time, so the buttons have to fall back on texts that are
    // there already.
    await tell('next', { match: 'sysmsg.xml', status: 500 });
    start('form', form(), { viewPage: '#list' });
    call('form', form(), 'initializeChildren');
    const shown = $('.flowbuttons a')
      .get()
      .map(({ textContent }) => textContent);
    expect(shown.join(' ')).toBe(buttons);
  });

  it('stays open after a save, with the row as it is stored, and starts the item only then', async () => {
    // A real alert would stop the browser until somebody closes it.
    const alerts = vi.spyOn(window, 'alert').mockImplementation(() => undefined);
    show(field('REMARK') + field('ORDER_NO'), "remoteName:'sOrders.ORDERS',tableName:'ORDERS'");
    address('FLNAVMODE=0&NAVMODE=Insert&FLOWFILENAME=Flows%2FA%3A1');
    open('insertRow', undefined, ['ORDER_NO']);
    address('FLNAVMODE=0&NAVMODE=Insert&FLOWFILENAME=Flows%2FA%3A1');
    const submit = (): void => $('.flowbuttons a').first().trigger('click') && undefined;
    submit();
    // Before the save there is no stored row to hand over, so the click brings a message and
    // leaves nothing behind.
    expect([alerts.mock.calls, localStorage.getItem('flowrow')]).toEqual([[['You have to save the record first.']], null]);
    press('form-ok');
    await vi.waitFor(() => expect(alerts).toHaveBeenLastCalledWith('Update data successed.'));
    const number = one('#ORDER_NO').value;
    // The number given by the server is shown in the form, which has turned to viewing with its
    // fields disabled.
    expect([Number(number) > 0, call('form', form(), 'status'), one('#REMARK').disabled]).toEqual([true, 'view', true]);
    // OK does nothing any more in this state; the log below still holds one save.
    press('form-ok');
    submit();
    // The name of the flow is decoded from the address, and the key is written as a condition:
    // number 12 gives ORDER_NO='12'.
    expect(JSON.parse(localStorage.getItem('flowrow') ?? '')).toMatchObject({
      FLOWFILENAME: 'Flows/A:1',
      FORM_KEYS: 'ORDER_NO;',
      FORM_PRESENTATION: `ORDER_NO='${number}'`,
    });
    // Of the two clicks on the button only the one after the save led to the next page.
    expect([left, (await saves()).length]).toEqual([['../submit.html'], 1]);
  });
});
