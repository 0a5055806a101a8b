// Links in rows that open a dialog with what belongs to the row.
import $ from 'jquery';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answered, arrived, hold, release, tell } from '../../../test/support/tell';
import * as pageKit from '../../kit/mobile';
import '../grid';
import '../pages/helpers';
import { setKit } from '../control/kit';
import '../list';
import { start } from '../control/registry';
import '.';

setKit(pageKit);

/** Customers with a link to their orders, which has these options. */
async function show(options = '', look = ''): Promise<void> {
  // `options` is written last into the target's options, so a case that repeats a key such as
  // `drillStyle` counts on the later one winning. The row's `CustomerID` is matched with
  // `CUSTOMER_ID` of the orders.
  document.body.innerHTML = `<div data-role="page" id="list"><table id="rows" class="tarn-datagrid ${look}" data-role="table"
      tarnic-options="remoteName:'sBasic.Customers',tableName:'Customers',pageSize:3"><thead><tr>
      <th tarnic-options="field:'CompanyName',format:'drilldown,drillobjectid:orders,drillfields:CustomerID',formatParameters:'fullRow'"></th>
      </tr></thead></table></div>
    <i id="orders" tarnic-options="drillStyle:'command',remoteName:'sOrders.ORDERS',tableName:'ORDERS',keyFields:[{field:'CUSTOMER_ID'}],
      formCaption:'Orders of <b>',displayFields:[{field:'ORDER_NO',caption:'Order'},{field:'CUSTOMER_ID'}]${options}"></i>`;
  pageKit.changePage('#list');
  start('datagrid', $('#rows'));
  // The rows arrive asynchronously, and a click before that would find no link; three is the
  // grid's `pageSize`.
  await vi.waitFor(() => expect(links().length).toBe(3));
}

const links = (): HTMLElement[] => $('#list a[tarnic-options*=drillobjectid]').get();
/**
 * Equal cells collapse into one entry, so a single value means that every row shown belongs to the
 * same customer, however many orders there are.
 */
const shown = (): string[] => [
  ...new Set(
    $('#dataFormMaster td[field=CUSTOMER_ID]')
      .get()
      .map(({ textContent }) => textContent),
  ),
];

beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  // The key becomes `A'H;{"`, whose characters also delimit SQL text, key lists and option markup.
  // One order gets the same key below, so that its link has a row to show.
  await tell('query', { sql: `UPDATE Customers SET CustomerID = 'A''H;{"' WHERE CustomerID = (SELECT MIN(CustomerID) FROM Customers)` });
  await tell('query', { sql: `UPDATE ORDERS SET CUSTOMER_ID = 'A''H;{"' WHERE ORDER_NO = (SELECT MIN(ORDER_NO) FROM ORDERS)` });
});
afterEach(() => {
  // The first test puts a condition into the address, which would otherwise still be there for the
  // tests after it.
  window.history.replaceState(null, '', window.location.pathname);
  document.body.textContent = '';
});

test.each(['', 'tarn-datalist'])('a link shows the rows with its keys, and asks for no others: %s', async (look) => {
  await show('', look);
  // What the page itself was opened for concerns its own rows alone.
  window.history.replaceState(null, '', "?FORM_PRESENTATION=ADDRESS='x'");
  // Emptied after the grid has loaded, so that the count below covers only what the click causes.
  await tell('log', { clear: true });
  // In the options of the link the quote is escaped with a backslash, hence the search for `A\`.
  const odd = links().find((link) => link.getAttribute('tarnic-options')?.includes('A\\'));
  odd?.click();
  await vi.waitFor(() => expect(shown()).toEqual([`A'H;{"`]));
  await answered('sOrders.ORDERS');
  expect((await tell<{ path: string }[]>('log')).filter(({ path }) => path.includes('ORDERS')).length).toBe(1);
  // The caption appears literally, with `<b>` as text and not as markup. Neither links in the rows
  // nor the pager may be visible, as the dialog allows no viewing or editing and these rows fit on
  // one page.
  expect([$('#dataFormMaster h1').text(), $('#dataFormMaster td a:visible, #dataFormMaster .grid-footer:visible').length]).toEqual([
    'Orders of <b>',
    0,
  ]);
  expect(localStorage.gridOpt).toBe(undefined); // the page has not been left
});

test('rows that come late stay out of what another link has opened', async () => {
  await show();
  await hold('sOrders.ORDERS');
  links()[0].click();
  await arrived();
  pageKit.closeDialog();
  links()[1].click();
  // The second customer by table order, which has to be the grid's order too, since the second
  // link was clicked.
  const [id] = await tell<{ CustomerID: string }[]>('query', { sql: 'SELECT CustomerID FROM Customers LIMIT 1 OFFSET 1' }).then((rows) =>
    rows.map(({ CustomerID }) => CustomerID),
  );
  await vi.waitFor(() => expect(shown()).toEqual([id]));
  await release();
  // Waits for both answers: without this the last check could pass before the late rows had any
  // chance to replace the right ones.
  await answered('sOrders.ORDERS', 2);
  expect(shown()).toEqual([id]);
});

// Four ways to stop: a handler that answers the text `false`, a style in the wrong case, values
// without key fields to match them, and a dialog without columns.
test.each([',beforeDrillDown:mayNot', ",drillStyle:'Command'", ',keyFields:undefined', ',displayFields:[]'])(
  'nothing opens with %s',
  async (options) => {
    const mayNot = vi.fn(() => 'false');
    Object.assign(window, { mayNot });
    await show(options);
    links()[0].click();
    expect([pageKit.activePage()?.id, localStorage.gridOpt]).toEqual(['list', undefined]);
    if (options.includes('mayNot')) expect(mayNot).toHaveBeenCalledWith([{ field: 'CustomerID', value: expect.any(String) }]);
  },
);
