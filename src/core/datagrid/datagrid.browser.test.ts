// How a grid is built from its markup, how it reads, and what its clicks and keys do.
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  alerts,
  COLUMNS,
  edit,
  grid,
  idle,
  onScreen,
  press,
  query,
  reads,
  requests,
  reset,
  START,
  show,
  told,
  until,
} from '../../../test/support/grid';
import { hold, release, tell } from '../../../test/support/tell';
import { documentOperations } from './exporting';
import '../adapter/grid';
import type { DatasetResult, LoadParams, Row } from '../../data/records';

beforeEach(reset);
// The spies go, and so does the query string that the test with parameters puts into the address;
// otherwise the next grid would start with the parameters of an earlier test.
afterEach(() => {
  vi.restoreAllMocks();
  window.history.replaceState(null, '', window.location.pathname);
});

/** Lets page markup name a function of the test. */
const named = <F extends (...given: never[]) => unknown>(name: string, work: F): F => {
  // Options in markup can only name a function, so it has to be reachable on window. A later test
  // that registers the same name, as happens with "before", replaces the earlier function.
  (window as unknown as Record<string, unknown>)[name] = work;
  return work;
};
const classes = (selector: string): string[] =>
  $(selector)
    .get()
    .map(({ className }) => className);
/**
 * A native click, so that the browser's own handling runs as well. When nothing matches it does
 * nothing, and only the expectation that follows can show that.
 */
const click = (selector: string): void => $(selector).get(0)?.click();

it('builds its header once, however often it is started', async () => {
  const columns = [
    "field:'ProductID',hidden:true",
    "field:'ProductName',nowrap:true,sortable:true",
    "field:'Unit',showxs:false,showsm:false",
  ];
  await show('rownumbers:true,showCheckbox:true,autoQueryColumn:true,deleteCommandVisible:true', '', columns);
  // Both a second init and a change of options on a started grid could add header cells again; the
  // exact list of classes below would then be longer.
  grid().datagrid('init');
  grid().datagrid({ pageSize: 5 });
  await idle();
  // The grid's own three columns come first, in a fixed order, then the page's columns as given. A
  // hidden column still gets its cell, so that header and body cells keep matching by position.
  expect(classes('#dg th')).toEqual(['rownumber', 'rowcheck', 'command', 'hidden', 'nowrap', 'hidden-xs hidden-sm']);
  expect([$('#dg .sort-btn').length, $('#dg .autoquery-btn').length, grid().hasClass('table-hidecommand')]).toEqual([1, 1, false]);
  expect(classes('#dg tbody tr:first-child td')).toEqual([
    'datagrid-rownumber nowrap',
    'datagrid-checkbox',
    'datagrid-command nowrap',
    'hidden',
    'nowrap',
    'hidden-xs hidden-sm',
  ]);
  // After the start the command column is switched by a class on the table alone; the cells stay
  // where they are.
  grid().datagrid({ deleteCommandVisible: false });
  expect(grid().hasClass('table-hidecommand')).toBe(true);
  await idle();
});

it('shows values as text and what formatters answer as markup; one that throws is reported, and its row appears', async () => {
  // A name that is itself markup: if it were inserted as such, its text would come back as "&"
  // instead of "<b>&".
  await query("update Products set ProductName = '<b>&' where ProductID = 1");
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // Needs to be a function with its own "this", because the column's options arrive there. The
  // index counts from 0, so only the second row throws.
  named('stars', function (this: { field: string }, value: unknown, row: Row, index: number) {
    if (index === 1) throw new Error('no stars');
    return `<i>${this.field} ${value} ${row.ProductID} ${index}</i>`;
  });
  // For the first row this gives "order:01", index 0 followed by ProductID 1, which the browser
  // reads back as "1". The check thus proves that both arguments arrive.
  named('styler', (index: number, row: Row) => `order:${index}${row.ProductID}`);
  await show('rowStyler:styler', '', ["field:'ProductName',title:'A<'", "field:'UnitsInStock',formatter:stars,alignment:'right'"]);
  const [first, second] = $('#dg tbody tr').get();
  // The cell holds its title as a label before the value: "A<" followed by "<b>&", both as text.
  expect([first.style.order, first.children[1].textContent]).toEqual(['1', 'A<<b>&']);
  expect(first.children[2].outerHTML).toBe(
    '<td data-field="UnitsInStock" style="text-align:right"><b class="table-cell-label"></b><i>UnitsInStock 10 1 0</i></td>',
  );
  // The cell whose formatter threw falls back to the plain value 20, and the third row is drawn
  // after it.
  expect([second.children[2].textContent, $('#dg tbody tr').length]).toEqual(['20', 3]);
  expect(error.mock.calls.map(([message]) => message)).toEqual([expect.stringMatching(/^datagrid.* #dg: no stars$/)]);
});

it('asks the page before it reads, and covers nothing when nothing is read', async () => {
  const asked: unknown[] = [];
  // Of these only undefined lets the read go on; false, 0 and the empty string each stop it.
  const answers = [undefined, false, 0, ''];
  named('before', function (this: JQuery, params: LoadParams) {
    // The parameters are written down as a string at once, because the next line changes the same
    // object.
    asked.push([this.is('#dg'), JSON.stringify(params)]);
    // The handler's change must reach the server: with the grid's own condition "less than 9" it
    // leaves rows 2 and 3, hence the total of 2.
    params.whereStr = 'ProductID>1';
    return answers[asked.length - 1];
  });
  named('loaded', ({ total }: DatasetResult) => asked.push(total));
  await show("onBeforeLoad:before,onLoad:loaded,pagination:true,pageSize:2,whereItems:[{field:'ProductID',operator:'<',value:9}]");
  const sent = {
    rows: 2,
    page: 1,
    whereItems: '[{"field":"ProductID","operator":"<","value":9}]',
    parentTable: null,
    parentRow: null,
    totalColumns: null,
  };
  expect(asked).toEqual([[true, JSON.stringify(sent)], 2]);
  expect(onScreen()).toBe('2:p2:20 3:p3:30');
  // The log already holds two entries, the first question and the total. The next question makes
  // it three long and picks index 2, so one more undefined in front makes the three loads meet
  // false, 0 and the empty string.
  answers.unshift(undefined);
  for (const page of [1, 2, 3]) grid().datagrid('load', { page });
  // Three refused loads leave the count at the one read of the start, with no mask left behind.
  expect([$('.datagrid-mask').length, await reads()]).toEqual([0, 1]);
  grid().datagrid({ remoteName: '', onBeforeLoad: undefined });
  expect($('.datagrid-mask').length).toBe(0);
});

it('adds the conditions of the lookup that it serves to each read, and keeps none of them', async () => {
  const sent: unknown[] = [];
  // The value shows which read asked: the first, made without an owner, has logged null, so the
  // next gets 1 + 1 = 2 and the one after it 3. This holds only as long as the conditions are
  // fetched before onBeforeLoad runs.
  const getWhereItems = () => [{ field: 'ProductID', operator: '=', value: 1 + sent.length }];
  // Stands in for the lookup plugin, which the grid may reach as a function or through its table
  // of methods.
  Object.assign($.fn, { refval: Object.assign(getWhereItems, { methods: { getWhereItems } }) });
  named('before', ({ whereItems }: LoadParams) => void sent.push(whereItems));
  await show('onBeforeLoad:before');
  grid().datagrid({ owner: $('<input>') });
  await until(() => onScreen() === '2:p2:20');
  grid().datagrid('load');
  await until(() => onScreen() === '3:p3:30');
  expect(sent).toEqual([null, ...[2, 3].map((value) => JSON.stringify([{ field: 'ProductID', operator: '=', value }]))]);
  // Had the lookup's condition stayed in the options, the second read would have asked for
  // ProductID 2 and 3 at once and found nothing.
  expect(grid().datagrid('options').whereItems).toBeUndefined();
});

it('pages, sorts and numbers its rows', async () => {
  await show('pagination:true,pageSize:2,rownumbers:true');
  const pager = (): string[] =>
    $('.pagination li')
      .get()
      .map((item) => `${item.getAttribute('value')}${item.className && ` ${item.className}`}`);
  expect(pager()).toEqual(['reload', 'first disabled', 'previous disabled', '1 active', '2', 'next', 'last']);
  // On the first page this item is disabled, so the press must change nothing; the next one then
  // leads to page 2, not back to page 1.
  click('.pagination [value=previous]');
  // The focus is set by hand, because a click from a script does not move it.
  $('.pagination [value=next] a').trigger('focus');
  click('.pagination [value=next] a');
  await until(() => onScreen() === '3:p3:30');
  expect(
    $(document.activeElement as Element)
      .closest('.pagination li')
      .attr('value'),
  ).toBe('2'); // there is no next page: the keyboard stays in the list
  // Numbers go on across pages: after one page of two rows, the second begins with 3.
  expect([pager().slice(-2), $('.datagrid-rownumber').first().text()]).toEqual([['next disabled', 'last disabled'], '3']);
  // Sorting stays on page 2, which holds just the last of three rows: product 3 when ascending,
  // product 1 when descending. The third press shows that the order only alternates.
  for (const [order, rows] of [
    ['ascending', '3:p3:30'],
    ['descending', '1:p1:10'],
    ['ascending', '3:p3:30'],
  ]) {
    click('#dg .sort-btn');
    await until(() => onScreen() === rows);
    expect($('#dg th[aria-sort]').attr('aria-sort')).toBe(order);
  }
});

it('filters by what is typed under its titles, in place of any condition before', async () => {
  await show("autoQueryColumn:true,whereStr:'ProductID=1'");
  $('#dg th').css('min-width', 100).last().css({ minWidth: 0, maxWidth: 40 }); // too narrow for an operator
  click('#dg .autoquery-btn');
  const operators: string[] = [];
  const operator = $('.autoquery-op').eq(1);
  // Six operators and a seventh look to see the round begin again. The seventh press leaves the
  // box on "%%", the operator that the search below is expected to use.
  for (let i = 0; i < 7; i += 1) {
    operators.push(operator.text());
    operator.trigger('click');
  }
  expect(operators).toEqual(['% ', '%%', '= ', '>=', '<=', '!=', '% ']);
  expect($('.autoquery-op').length).toBe(3);
  $('.autoqueryinput').eq(1).val('2');
  click('.autoquerytr .autoquery-btn');
  // The page's own condition ProductID=1 would have excluded this row, so finding it proves that
  // the typed search took its place.
  await until(() => onScreen() === '2:p2:20');
  expect($('.autoquerytr').css('display')).toBe('none');
  expect(grid().datagrid('options')).toMatchObject({
    whereStr: null,
    whereItems: [{ title: 'ProductName', field: 'ProductName', operator: '%%', value: '2', or: false }],
  });
  await tell('next', { match: 'ProductID=3', title: 'No such name' });
  grid().datagrid('setWhere', 'ProductID=3');
  await told('No such name');
  grid().datagrid('load'); // a refused search is not asked for again
  await until(() => !$('.datagrid-mask').length);
  // The refused condition has been dropped and the last one that worked is in force again.
  expect(onScreen()).toBe('2:p2:20');
  click('#dg .autoquery-btn');
  // With every box empty the search has no conditions left, and all rows return.
  $('.autoqueryinput').val('');
  click('.autoquerytr .autoquery-btn');
  await until(() => onScreen() === START);
});

it('a grid that its page has locked offers no rows to add, whenever it starts', async () => {
  await show('readonly:true');
  // Starting again must not bring the hidden button back.
  grid().datagrid('init');
  expect($('.datagrid-toolitem .hide').text().trim()).toBe('Add');
});

it('asks once for equal lookups, and once for all that its rows look up', async () => {
  // All three products share one category, so their three lookups are equal and need a single
  // request.
  await query('update Products set CategoryID = (select min(CategoryID) from Categories)');
  const [{ name }] = await query('select CategoryName name from Categories order by CategoryID limit 1');
  const relation = "relation:{options:{remoteName:'sBasic.Categories',valueField:'CategoryID',textField:'CategoryName'}}";
  await show('', '', [`field:'CategoryID',formatter:$.fn.datagrid.methods.formatDisplay,${relation}`]);
  const shown = (): string[] =>
    $('#dg tbody span')
      .get()
      .map(({ textContent }) => `${textContent}`);
  await until(() => `${shown()}` === `${[name, name, name]}`);
  // One read for the rows and one for the shared category.
  expect(await reads()).toBe(2);
  // Gives each product a category of its own: product n gets the one with n - 1 smaller keys, so
  // the names appear in the order of the rows.
  await query(
    'update Products set CategoryID = (select CategoryID from Categories c where (select count(*) from Categories where CategoryID < c.CategoryID) = ProductID - 1)',
  );
  const names = await query('select CategoryName name from Categories order by CategoryID limit 3');
  grid().datagrid('load');
  await until(() => `${shown()}` === `${names.map((one) => one.name)}`);
  // The count runs on from 2: one more read for the rows and one for all their categories
  // together.
  expect(await reads()).toBe(4);
});

it('works by keyboard: through the rows, into an edit and out of it', async () => {
  await show('editOnEnter:true,autoApply:false');
  // Keys go to whatever has the focus, as with a real keyboard, so every step also depends on
  // where the one before it left the focus.
  const key = (name: string): void =>
    void (document.activeElement as HTMLElement).dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true }));
  // Is -1 as soon as the focus is on something inside a row instead of on the row itself.
  const row = (): number => $('#dg tbody tr').index(document.activeElement as HTMLElement);
  $('#dg tbody tr').first().trigger('focus');
  for (const [name, at] of [
    ['ArrowDown', 1],
    ['End', 2],
    ['ArrowDown', 2],
    ['Home', 0],
  ] as const) {
    key(name);
    expect(row()).toBe(at);
  }
  key('Enter');
  expect($('#dg .in-edit input').get(0)).toBe(document.activeElement);
  $(document.activeElement as HTMLInputElement).val('a');
  key('Enter');
  // Enter in an editor ends the edit, keeps the value and hands the focus back to the row, so the
  // keyboard can go on from there.
  expect([onScreen().slice(0, 6), row()]).toEqual(['1:a:10', 0]);
  press('Add');
  key('Escape');
  // Escape takes a new row away altogether, from the table and from the data, and the focus falls
  // to the last row that remains.
  expect([$('#dg tbody tr').length, row(), grid().datagrid('getRows').length]).toEqual([3, 2, 3]);
  grid().datagrid('delete_row', 2);
  $('#alertModal .btn-ok').trigger('click');
  await until(() => $('#dg tbody tr').length === 2);
  // The row that could be reached by Tab is gone; another must take over, or the keyboard could no
  // longer enter the rows.
  expect($('#dg tbody tr[tabindex="0"]').index()).toBe(1);
});

it('works on rows of a long table that are not drawn yet', async () => {
  await show('rownumbers:true');
  const rows = Array.from({ length: 1000 }, (_, i) => ({ ProductID: i, ProductName: `n${i}`, UnitsInStock: 1 }));
  grid().datagrid('loadData', { rows, total: 1000, keys: 'ProductID' });
  // Makes sure that the test has its subject: part of the rows must still be waiting to be drawn.
  expect($('#dg tbody tr').length).toBeLessThan(1000);
  edit(700, 'x');
  // Being at place 700 means that the rows before it were drawn first; a row put in early would
  // stand too far up.
  expect($('#dg tbody tr').index($('#dg .in-edit').get(0) as HTMLElement)).toBe(700);
  expect(grid().datagrid('endEdit')).toBe(true);
  // The grid edits the row objects it was given, so the change shows in the test's own array. The
  // cell's text is the label "Name" followed by "x".
  expect([rows[700].ProductName, $('#dg tbody tr').eq(700).find('[data-field=ProductName]').text()]).toEqual(['x', 'Namex']);
  grid().datagrid('appendRow', { ProductName: 'last', UnitsInStock: 5 });
  // Adding at the end first draws all rows still waiting, since the new one has to stand after
  // them.
  expect($('#dg tbody tr').length).toBe(1001);
  // The total covers all rows: 1000 times 1, plus 5.
  expect($('#dg tfoot').text()).toContain('1005');
});

const FORM = `<div id="df" class="bootstrap-form modal" data-options="isShowFlowIcon:true"><div class="modal-dialog"><div class="modal-content">
  <div class="modal-body"><input class="form-control" name="ProductName"></div></div></div></div>`;

it.each([
  ['a plain parameter', { REGION: '2' }, START, undefined],
  ['an item to edit', { NAVIGATOR_MODE: '2', FORM_PRESENTATION: "ProductName='p2';ProductID=2" }, '2:p2:20', 'updated'],
  ['an item to look at', { NAVIGATOR_MODE: '3', FORM_PRESENTATION: 'ProductID=3' }, '3:p3:30', 'view'],
  ['an item without keys', { NAVIGATOR_MODE: '2' }, '', 'view'],
  ['an item that its own page handles', { NAVIGATOR_MODE: '0', XomlName: 'x' }, START, undefined],
])('opened with %s, it reads and opens what belongs to it', async (_what, parameters, rows, status) => {
  // The address carries only a key; the parameters themselves lie in the session's storage under
  // it.
  sessionStorage.setItem('abcd1234', JSON.stringify(parameters));
  window.history.replaceState(null, '', '?p=abcd1234');
  const open = vi.spyOn($.fn.form.methods, 'open').mockImplementation(() => undefined);
  // Answers undefined so that the read goes on, and sets a condition that every row meets. An
  // opened item must still come alone, so its own condition may not be lost to this one.
  Object.assign(window, { letIn: (params: Row) => Object.assign(params, { whereStr: 'ProductID>0' }) && undefined });
  await show("editForm:'df',editCommandVisible:true,deleteCommandVisible:true,onBeforeLoad:letIn", FORM);
  expect(onScreen()).toBe(rows);
  const buttons = $('#dg [command=edit_row], #dg [command=delete_row]').length;
  // An item to edit keeps one of its two buttons, one to look at none. Without a status the lookup
  // finds nothing and the last part decides: 3 rows with 2 buttons make 6, or 0 when the item's
  // own page handles it.
  expect(buttons).toBe({ updated: rows ? 1 : 0, view: 0 }[status ?? ''] ?? ('XomlName' in parameters ? 0 : 6));
  if (status) await until(() => open.mock.calls.length);
  expect(open.mock.calls.map(([, request]) => request.status)).toEqual(status ? [status] : []);
});

it('takes no key and no press while a lock is on its way, also where no block around it can be covered', async () => {
  await show("editForm:'df',recordLock:true,editCommandVisible:true", FORM);
  // Directly in the body the table has no block around it that a mask could cover, so the grid
  // itself has to turn the second press away.
  document.body.prepend(grid()[0]);
  await hold('lockType');
  // The second press, on another row, comes while the answer to the first lock is held back.
  for (const button of $('#dg [command=edit_row]').get().slice(0, 2)) button.click();
  await release();
  await until(() => $('#df').hasClass('in'));
  expect([$('#df input').val(), await requests('mode', 'addLock')]).toEqual(['p1', 1]);
});

it("hands its whole condition to the server's report page", async () => {
  // The characters &, # and + have a meaning of their own in an address and would cut or change
  // the condition if they were not encoded.
  await show("reportFileName:'stock & more',whereStr:'ProductName=\\'a&b#+\\''");
  const opened = vi.spyOn(window, 'open').mockImplementation(() => null);
  grid().datagrid('exportReport');
  // Conditions given as a list replace the text given before, so the second report no longer
  // mentions ProductName.
  grid().datagrid('setWhere', [{ field: 'ProductID', operator: '<', value: 3 }]);
  await idle();
  grid().datagrid('exportReport');
  grid().datagrid('options').onBeforeLoad = (params) => void Object.assign(params, { whereStr: 'ProductID>1' });
  // What the handler adds becomes part of the grid's conditions through a read, so one has to take
  // place before the third report.
  grid().datagrid('load');
  await idle();
  grid().datagrid('exportReport');
  const conditions = opened.mock.calls.map(([address]) => new URL(`${address}`, window.location.href).searchParams);
  expect(conditions.map((one) => [one.get('RemoteName'), one.get('TableName'), one.get('ReportPath'), one.get('WhereString')])).toEqual([
    ['sBasic.Products', 'Products', 'stock & more', "ProductName='a&b#+'"],
    ['sBasic.Products', 'Products', 'stock & more', "ProductID<'3'"],
    ['sBasic.Products', 'Products', 'stock & more', "(ProductID>1) AND ProductID<'3'"],
  ]);
});

it('opens the window of a report with the press; it gets the file when that is ready, or goes when there is none', async () => {
  await show("reportName:'stock'");
  const page = { document: { body: {} }, location: { replace: vi.fn() }, close: vi.fn() };
  const open = vi.spyOn(window, 'open').mockReturnValue(page as unknown as Window);
  const asked = vi.spyOn($, 'exportFile').mockImplementation(() => undefined);
  vi.spyOn($, 'showError').mockImplementation(() => undefined);
  for (let i = 0; i < 2; i++) documentOperations.exportReport(grid(), {});
  // Checked before anything is awaited: browsers block windows that open later than the press, so
  // this cannot wait until the code for documents has loaded.
  expect(open).toHaveBeenCalledTimes(2);
  await until(() => asked.mock.calls.length === 2);
  // The fourth argument takes the finished file, the fifth the failure; the first report succeeds
  // here and the second fails.
  asked.mock.calls[0][3]?.('f1');
  asked.mock.calls[1][4]?.({ responseText: 'no' });
  // Each window ends in one way only, with the file or closed.
  expect([open, page.location.replace, page.close].map(({ mock }) => mock.calls.length)).toEqual([2, 1, 1]);
  expect(page.location.replace).toHaveBeenCalledWith(expect.stringMatching(/file\?q=f1&n=Products&t=inline$/));
});

it('on an iPhone, which would show a document in the place of the page, it opens beside that', async () => {
  await show("editForm:'df'", `<div id="df" class="bootstrap-form" data-options="remoteName:'sBasic.Products'"></div>`);
  const beside = { document: { body: {} }, location: { replace: vi.fn() }, close: vi.fn() };
  const open = vi.spyOn(window, 'open').mockReturnValue(beside as unknown as Window);
  const exported = vi.spyOn($, 'exportFile').mockImplementation(() => undefined);
  vi.spyOn($, 'showError').mockReturnValue();
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  const isOwn = 'GestureEvent' in window;
  // Only WebKit browsers have GestureEvent. Elsewhere it is lent for the two presses and removed
  // again, so that other tests see the browser as it is.
  if (!isOwn) Object.assign(window, { GestureEvent: Event });
  grid().datagrid('exportExcel');
  $('#df').form('exportWord');
  if (!isOwn) Reflect.deleteProperty(window, 'GestureEvent');
  expect(open).toHaveBeenCalledTimes(2);
  await until(() => exported.mock.calls.length === 2);
  // The grid's export comes first and is answered with a file, the form's comes second and fails.
  const [[, , , found], [, , , , failed]] = exported.mock.calls;
  found?.('f1');
  failed?.({ responseText: 'no' });
  expect([beside.location.replace, beside.close].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

it('asks for a row before it writes a document of one', async () => {
  await show('');
  grid().datagrid('exportWord');
  await told('Please select data');
  // The missing selection has to be noticed in the browser, before any request for a document goes
  // out.
  expect(await tell<unknown[]>('log')).not.toContainEqual(expect.objectContaining({ path: '/main' }));
  expect(COLUMNS.length).toBe(grid().datagrid('getColumnFields').length);
});

it('takes a double press on a row for that row, also when another one has come up to its place', async () => {
  const chosen = vi.fn();
  await show('autoApply:false');
  grid().datagrid('options').onSelect = (_index: number, row: Row) => chosen(row.ProductID);
  // The detail of a mouse event counts the presses in quick succession: 1 for a first press, 2 for
  // the second of a double one. Events from a script do not cause each other, so both types are
  // sent.
  const pressFirst = (detail: number): void => {
    for (const type of ['mousedown', 'click'])
      $('#dg td')
        .get(0)
        ?.dispatchEvent(new MouseEvent(type, { bubbles: true, detail }));
  };
  for (const detail of [1, 2]) pressFirst(detail);
  grid().datagrid('loadData', { rows: grid().datagrid('getRows').slice(1), keys: 'ProductID', total: 2 });
  // Row 2 now stands where row 1 was. The second half of a double press must not choose it; a new
  // single press does.
  for (const detail of [2, 1]) pressFirst(detail);
  expect(chosen.mock.calls).toEqual([[1], [1], [2]]);
});

it('takes a double click on a command for one', async () => {
  await show('autoApply:false');
  for (const detail of [1, 2])
    $('.btn:contains(Add)')
      .get(0)
      ?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  // Three stored rows and one new one; the second click neither adds a fifth nor raises a message.
  expect([grid().datagrid('getRows').length, alerts()]).toEqual([4, []]);
});
