// What page scripts and markup of the handler edition rely on.
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../../bundles/edition';
import '../../bundles/lists';
import { tell } from '../../../test/support/tell';
import { startControls } from '../../core/startup';
import type { Row } from '../../data/records';

/**
 * Markup names its handlers, as in `onBeforeLoad:narrow`, and the tests put them on `window`
 * through this. Nothing takes them off again, so a test sets its own before it starts its
 * controls.
 */
const page = window as unknown as Record<string, (...given: unknown[]) => unknown>;

// The promise is returned, so a test begins only when the reset is done. Tests that compare the
// whole log depend on that.
beforeEach(() => tell('reset', { user: 'demo' }));
// Undoes what tests change outside their markup: the faked date, the session's entries and the
// `?p=` in the address, which would otherwise make the next test open a work item.
afterEach(() => {
  vi.useRealTimers();
  sessionStorage.clear();
  window.history.replaceState(null, '', window.location.pathname);
  document.body.textContent = '';
});

it('has the helpers that page scripts call', () => {
  const names = `url_JqDataHandle url_file_upload createObj parseOptions showError alert confirm getRandomId getDefaultValue validate
    getFormatValue loadRemoteData addLock removeLock createButton callFunction callSyncMethod callMethod getEncryptParameters getEncryptParameter
    getParameter showPreviewDialog showProgressInfo loading loaded OrvoTimeOutMessage getErrorMessage createTextButton`;
  // Comparing the names that are left over with an empty list makes a failure show which helpers
  // are gone.
  expect(names.split(/\s+/).filter((name) => !(name in $))).toEqual([]);
  const { getDate } = $.fn.defaultValue as unknown as { getDate(word: string): Date | undefined };
  // The last day of this month lies in this month, whenever the test runs. 'today' shows that a
  // word the edition doesn't know gives undefined, not a date.
  expect([getDate('lastday')?.getMonth(), getDate('today')]).toEqual([new Date().getMonth(), undefined]);
});

it('every read goes through the function that a page script has put in place', async () => {
  const { loadRemoteData } = $;
  const read: unknown[] = [];
  // The replacement notes the name and passes everything on to the function it found, so the
  // controls still get their rows.
  $.loadRemoteData = (name, params, ...steps) => {
    read.push(name);
    loadRemoteData(name, params, ...steps);
  };
  // The column's relation makes the formatter read a source of its own. That is the fourth name
  // expected below, beside the grid, the list and the select.
  const lookup = "{options:{remoteName:'sBasic.Employees',valueField:'EmployeeID',textField:'LastName'}}";
  document.body.innerHTML = `<div><table id="dg" class="bootstrap-datagrid" data-options="remoteName:'sOrders.ORDERS',pagination:true,pageSize:1"><thead><tr>
    <th data-options="field:'EMPLOYEE_ID',formatter:$.fn.datagrid.methods.formatDisplay,relation:${lookup}"></th></tr></thead></table></div>
    <div class="bootstrap-datalist" data-options="remoteName:'sBasic.Customers',pageSize:1"></div>
    <select class="bootstrap-combobox" data-options="remoteName:'sBasic.Products',valueField:'ProductID',textField:'ProductName'"></select>`;
  startControls(['datagrid', 'datalist', 'combobox']);
  // The reads start in no fixed order, hence the sorting. The lists must be equal, so a source
  // that is read twice fails as well.
  await vi.waitFor(() => expect(read.sort()).toEqual(['sBasic.Customers', 'sBasic.Employees', 'sBasic.Products', 'sOrders.ORDERS']));
  // The cell has text only when the rows of both the grid and the relation have come through the
  // replaced function.
  await vi.waitFor(() => expect($('#dg td').last().text()).toMatch(/\w/));
  $.loadRemoteData = loadRemoteData;
});

it('reads for page scripts as they ask: without the number of rows a bare list', async () => {
  const queryWord = JSON.stringify({ whereString: "CustomerID='ALDER'" });
  const rows = await new Promise<unknown>((done) => $.loadRemoteData('sBasic.Customers', { queryWord }, done));
  // An array here must match in length, too: exactly one row, and no object with `rows` and
  // `total` around it.
  expect(rows).toMatchObject([{ CustomerID: 'ALDER' }]);
});

it('sends rows under the name that a control gives their table', async () => {
  // No control is started in this test, so the table's name has to come from the markup.
  document.body.innerHTML = `<div class="bootstrap-form" data-options="remoteName:'sBasic.Products',tableName:'Goods'"></div>
    <div class="bootstrap-form" data-options="remoteName:'sOther.Parts',tableName:'Others'"></div>`;
  await tell('next', { match: 'mode=update', text: '[]' });
  // Products belongs to 'sBasic.Products', whose form calls it Goods. Parts keeps its name: the
  // form that says Others belongs to 'sOther.Parts', which is another source.
  const changes = [{ table: 'Products', updated: [{ ProductID: 1 }] }, { table: 'Parts' }];
  await new Promise<void>((done) => $.updateData('sBasic.Products', changes, false, undefined, undefined, done));
  const [{ fields }] = (await tell<{ fields: [string, string][] }[]>('log')).slice(-1);
  const { tableName, data } = Object.fromEntries(fields);
  expect([tableName, ...JSON.parse(data).map((set: { tableName: string }) => set.tableName)]).toEqual(['Goods', 'Goods', 'Parts']);
});

it('a grid alone reads under a name of its own for the table, and page scripts find its condition as text', async () => {
  // The select below reads the same source without a `tableName`. Both names in the log show that
  // the grid's own name stays with the grid.
  const source = "remoteName:'sBasic.Products',tableName:'Products2'";
  document.body.innerHTML = `<div><table class="bootstrap-datagrid" data-options="${source},whereItems:[{field:'ProductID',operator:'=',value:2}]"><thead><tr></tr></thead></table></div>
    <select class="bootstrap-combobox" data-options="remoteName:'sBasic.Products',valueField:'ProductID',textField:'ProductName'"></select>`;
  // The answer for the made-up table name has to be in place before the controls start to read.
  await tell('next', { match: 'Products2', text: '{"rows":[],"total":0}' });
  startControls(['datagrid', 'combobox']);
  const names = async (): Promise<unknown[]> =>
    (await tell<{ fields: [string, string][] }[]>('log'))
      .map(({ fields }) => Object.fromEntries(fields).tableName)
      .filter(Boolean)
      .sort(); // they come in any order
  await vi.waitFor(async () => expect(await names()).toEqual(['Products', 'Products2']));
  // The list of conditions has been written out as text among the options, with the number 2 in
  // quotes.
  expect($('.bootstrap-datagrid').datagrid('options').whereStr).toBe("ProductID='2'");
});

// With two rows to a page, the first handler leaves 4, 5 and 6 of the listed values: 4 and 5 come
// first, and the next page adds 6 to give '456'. The second handler drops 'ProductID<4'
// altogether, so 8 and 9 fill the first page and nothing follows.
it.each<[what: string, condition: string, change: (params: Record<string, unknown>) => unknown, expected: string]>([
  [
    'adds to the condition that it finds as text',
    "whereItems:[{field:'ProductID',operator:'in',value:'2,3,4,5,6'}]",
    (params) => (params.whereStr += ' and ProductID>3'),
    '456',
  ],
  ['puts another one in its place', "whereStr:'ProductID<4'", (params) => (params.whereStr = 'ProductID in (8,9)'), '89'],
])("a list's handler %s", async (_what, condition, change, expected) => {
  // `void` drops the text that an assignment yields, so the handler returns nothing in either
  // case.
  page.narrow = (params) => void change(params as Record<string, unknown>);
  document.body.innerHTML = `<div class="bootstrap-datalist" data-options="remoteName:'sBasic.Products',pageSize:2,pagination:true,onBeforeLoad:narrow,
    ${condition},columns:[{field:'ProductID'}]"></div>`;
  startControls(['datalist']);
  await vi.waitFor(() => expect($('.list-item')).toHaveLength(2));
  $('.datalist-next').trigger('click');
  await vi.waitFor(() => expect($('.list-item').text()).toBe(expected));
  const [{ fields }] = (await tell<{ fields: [string, string][] }[]>('log')).slice(-1);
  // The first three fields are passed over; those after them must have exactly these names in this
  // order.
  expect(fields.slice(3).map(([name]) => name)).toEqual(
    ['rows', 'page', 'includeRows', 'whereStr', 'whereString', 'whereItems', 'parentTable', 'parentRow', 'queryWord'], // in the server's order
  );
});

it("a page's own formatter writes places for a signature and a map", async () => {
  // A stub takes the place of the map plugin, so the test sees the calls and draws no map.
  const geomap = vi.fn();
  Object.assign($.fn, { geomap });
  page.places = () => `<div class="signature" data-options="value:'ASCII3Csvg/ASCII3E',format:'svg',height:40"></div>
    <div class="bootstrap-geomap" data-options="address:true,value:'Ulm'"></div>`;
  document.body.innerHTML = `<div><table class="bootstrap-datagrid" data-options="remoteName:'sBasic.Region'"><thead><tr>
    <th data-options="field:'RegionID',formatter:places"></th></tr></thead></table></div>`;
  startControls(['datagrid']);
  await vi.waitFor(() => expect($('.signature img').first().attr('src')).toContain('svg'));
  // Each row writes its own places, so only the calls for the first cell are compared: the options
  // come first, then the value in a call of its own.
  expect(geomap.mock.calls.slice(0, 2)).toEqual([[expect.objectContaining({ address: true })], ['setValue', 'Ulm']]);
});

it('the details of another record are all there, and their query panel is as it began', async () => {
  document.body.innerHTML = `<div id="df" class="bootstrap-form" data-options="remoteName:'sOrders.ORDERS'">
    <div id="dq" class="bootstrap-form"><div><label class="form-field" data-options="field:'LINE_NO',operator:'='"></label></div>
    <div class="form-editor"><input class="form-control" name="LINE_NO"></div></div>
    <div><table id="dgLines" class="bootstrap-datagrid" data-options="remoteName:'sOrders.ORDER_LINES',parentObject:'df',queryObj:'dq',queryMode:'panel'"><thead><tr></tr></thead></table></div></div>`;
  startControls(['form', 'datagrid']);
  const [lines, entry] = [$('#dgLines'), $('#dq input')];
  // Both orders have more than one line, so a query for a single line visibly narrows the grid.
  // LINES also tells `open` how many rows to wait for.
  const [one, other] = await tell<Row[]>('query', {
    sql: 'select ORDER_NO, count(*) LINES from ORDER_LINES group by ORDER_NO having LINES > 1 limit 2',
  });
  // Waiting for the full number of rows matters: a query or a second record that came earlier
  // would mix with a read still under way.
  const open = async (row: Row): Promise<void> => {
    $('#df').form('open', { row, status: 'updated', keys: 'ORDER_NO' });
    await vi.waitFor(() => expect(lines.datagrid('getRows')).toHaveLength(row.LINES as number));
  };
  await open(one);
  entry.val('1');
  $('#dq').form('query');
  await vi.waitFor(() => expect(lines.datagrid('getRows')).toHaveLength(1));
  await open(other);
  // The rows of the other record are already complete here, so the old entry neither filters them
  // nor stays in its box.
  expect(entry.val()).toBe('');
});

it('rows that wait in a grid keep a page on screen whose session has ended', async () => {
  document.body.innerHTML = `<div><table class="bootstrap-datagrid" data-options="remoteName:'sBasic.Products'"><thead><tr></tr></thead></table></div>`;
  startControls(['datagrid']);
  const grid = $('.bootstrap-datagrid');
  // The grid's own rows must be there first. They show that rows which were merely read don't
  // count as unsaved; the appended one does.
  await vi.waitFor(() => expect(grid.datagrid('getRows').length).toBeGreaterThan(0));
  const before = page.hasUnsaved();
  grid.datagrid('appendRow', { ProductName: 'new' });
  expect([before, page.hasUnsaved()]).toEqual([false, true]);
});

it('opens the row that a work item names, whatever the grid shows otherwise, and lets a page script have its say', async () => {
  // The addition is true for every row, so it changes the text that is sent but not the row that
  // is found.
  page.narrow = (params) => Object.assign(params as object, { whereString: `${(params as { whereString: string }).whereString} and 1=1` });
  // The entry is stored under the same key that the address carries as `p`. Both must be in place
  // before the controls start.
  sessionStorage.setItem('0a1b2c3d', JSON.stringify({ NAVIGATOR_MODE: '2', FORM_PRESENTATION: "CustomerID='ALDER'" }));
  window.history.replaceState(null, '', '?p=0a1b2c3d');
  // The grid's own conditions shut out ALDER. The form can show that customer only if the item's
  // condition replaces them.
  document.body.innerHTML = `<div id="df" class="bootstrap-form" data-options="remoteName:'sBasic.Customers',isShowFlowIcon:true">
    <input class="form-control" name="CustomerID"></div><div><table class="bootstrap-datagrid"
    data-options="remoteName:'sBasic.Customers',editForm:'df',onBeforeLoad:narrow,whereItems:[{field:'CustomerID',operator:'!=',value:'ALDER'}]"><thead><tr></tr></thead></table></div>`;
  startControls(['form', 'datagrid']);
  await vi.waitFor(() => expect([$('#df').form('status'), $('#df input').val()]).toEqual(['updated', 'ALDER']));
  const [{ fields }] = (await tell<{ fields: [string, string][] }[]>('log')).slice(-1);
  // The item's condition and the handler's addition went out together, so the handler is heard for
  // this read, too.
  expect(fields).toContainEqual(['whereString', "CustomerID='ALDER' and 1=1"]);
});

// From 15 January 2020 the month before begins on 2019/12/01, and the current one ends on
// 2020/01/31. The third rule differs from the first only in its capitals, yet it finds the member
// of the user's data.
it.each([
  ["varaible['firstdayLM']", '2019/12/01'],
  ["varaible['lastday']", '2020/01/31'],
  ["varaible['firstdaylm']", 'a member of the user'],
  ["function['given']", '""'],
])('the default value %s is %s', (rule, expected) => {
  // Month 0 is January. Only `Date` is faked, so timers go on running as usual.
  vi.useFakeTimers({ now: new Date(2020, 0, 15), toFake: ['Date'] });
  sessionStorage.setItem('clientInfo', JSON.stringify({ firstdaylm: 'a member of the user' }));
  // Writing the argument as JSON shows that the function is called with an empty text: '""'.
  page.given = (value) => JSON.stringify(value);
  expect($.getDefaultValue(rule)).toBe(expected);
});

it('checks empty values too', () => {
  // An empty text means that the value passes. The empty address gets a message, so the check
  // doesn't skip it.
  expect([$.validate('email', ''), $.validate('email', 'a@b.cc')]).toEqual([expect.stringMatching(/\w/), '']);
});

it('writes a value for a condition by its type; a number without a value stays empty', () => {
  const alert = vi.spyOn(window, 'alert').mockReturnValue();
  const written = [
    page.formatQueryValue("O'Neil", 'string', true),
    page.formatQueryValue(12.5, 'number'),
    page.formatQueryValue('', 'guid'),
  ];
  // The quote inside the name is doubled, and `true` puts the N in front. A 'guid' counts as a
  // number here, and an empty one comes back as it is, without an alert.
  expect([...written, alert.mock.calls.length]).toEqual(["N'O''Neil'", '12.5', '', 0]);
  // The alerts are counted after the call, as array members are worked out from left to right. A
  // text that is no number becomes '0' and raises one alert.
  expect([page.formatQueryValue('abc', 'number'), alert.mock.calls.length]).toEqual(['0', 1]);
});

// A folder in the word becomes part of the path; without one its place stays empty, which leaves
// two slashes. The minus sign stands behind the currency sign. The bare word 'file' shows nothing.
it.each([
  ['a.pdf', 'download;folder:Docs', '<a href="../Files/Docs/a.pdf" target="_blank" rel="noopener">a.pdf</a>'],
  ['a&b.png', 'image', /^<img src="..\/Files\/\/a%26b.png"/],
  [-1234.5, 'C2', '$-1,234.50'],
  ['x', 'file', ''],
])('shows %s by the format %s', (value, word, expected) => {
  // Putting the result into a template makes it text. An undefined result would read 'undefined'
  // and fail where '' is expected.
  const shown = `${$.getFormatValue(value, {}, word)}`;
  if (typeof expected === 'string') expect(shown).toBe(expected);
  else expect(shown).toMatch(expected);
});

// The limit of 0.0001 is so small that even the four bytes of the file exceed it. In the last case
// the answer is dropped on its way.
it.each([
  ['is stored under the name that the server gives', {}, 1, /^new/, ''],
  ['that is too large leaves the field as it was', { fileSizeLimited: 0.0001 }, 1, /^old$/, 'limited'],
  ['that got lost leaves the field as it was, and is told of once', {}, 0, /^old$/, ' '],
])('a picked file %s', async (_what, options, answers, value, told) => {
  const alert = vi.spyOn($, 'alert').mockReturnValue();
  document.body.innerHTML = '<input id="file" class="bootstrap-fileupload">';
  $('#file').fileupload(options);
  $('#file').fileupload('setValue', 'old');
  if (!answers) await tell('next', { match: 'file_upload', drop: true });
  $.submitFile($('#file'));
  // A file input takes only a FileList, and a DataTransfer is the way for a script to build one.
  const files = new DataTransfer();
  files.items.add(new File(['text'], 'new.txt'));
  const input = document.querySelector<HTMLInputElement>('input[type=file]') as HTMLInputElement;
  input.files = files.files;
  // Setting `files` from a script fires no event, so the change has to be sent by hand.
  input.dispatchEvent(new Event('change', { bubbles: true }));
  // The upload form goes away after success, refusal and loss alike, so this wait serves all three
  // cases.
  await vi.waitFor(() => expect(document.querySelector('.upload-form')).toBeNull());
  expect($('#file').val()).toMatch(value);
  // No expected text means no alert at all. The single blank is trimmed to nothing, which every
  // message contains, so that case asks for exactly one alert with whatever wording.
  expect(alert.mock.calls.map(([message]) => `${message}`.includes(told.trim()))).toEqual(told ? [true] : []);
  alert.mockRestore();
});

it('a save tells its page of the master rows, by a status that stands; forms alone ask for duplicates, with the details', async () => {
  const heard: unknown[] = [];
  // An arrow function would not get the form as `this`, and the status is read from it.
  page.heard = function (this: unknown, saved) {
    heard.push([(this as JQuery).form('status'), (saved as Row[]).map(({ CUSTOMER_ID }) => CUSTOMER_ID)]);
  } as (typeof page)[string];
  const source = (name: string): string => `remoteName:'sOrders.${name}'`;
  // The condition 1=0 lets the grid begin without rows, so all that is sent later was entered
  // here.
  document.body.innerHTML = `<div><table id="dg" class="bootstrap-datagrid" data-options="${source('ORDERS')},autoApply:true,editForm:'df',whereStr:'1=0'"><thead><tr></tr></thead></table></div>
    <div id="df" class="bootstrap-form modal" data-options="${source('ORDERS')},duplicateCheck:true,onApplied:heard,onFlowApplied:heard">
    <div class="form-editor"><input class="form-control" name="CUSTOMER_ID"></div>
    <div><table id="dgLines" class="bootstrap-datagrid" data-options="${source('ORDER_LINES')},tableName:'Lines',parentObject:'df'"><thead><tr></tr></thead></table></div></div>`;
  startControls(['form', 'datagrid']);
  const [grid, form, lines] = ['#dg', '#df', '#dgLines'].map((id) => $(id));
  // The keys come with the first answer, even an empty one, and inserting waits for them.
  await vi.waitFor(() => expect(grid.datagrid('options').keys).toBe('ORDER_NO'));
  // Inserting opens the form, which makes its grid of details read. The answer for the made-up
  // table Lines must be ready before that, and it brings the keys awaited below.
  await tell('next', { match: 'Lines', text: '{"rows":[],"total":0,"keys":"ORDER_NO,LINE_NO"}' });
  grid.datagrid('insert_row');
  await vi.waitFor(() => expect(lines.datagrid('options').keys).toBeTruthy());
  form.find('input').val('ALDER');
  lines.datagrid('appendRow', { PRODUCT_ID: 2, QUANTITY: 3 });
  expect(lines.datagrid('getChangedDatas')).toEqual([
    { tableName: 'Lines', inserted: [{ PRODUCT_ID: 2, QUANTITY: 3 }], updated: [], deleted: [] },
  ]);
  // This answer waits for the update only. The question about duplicates goes out earlier, doesn't
  // match, and is answered by the server.
  await tell('next', { match: 'mode=update', text: '[{"ORDER_NO":7,"CUSTOMER_ID":"ALDER"}]' });
  form.form('submit');
  // `onApplied` and `onFlowApplied` both name this handler, hence two equal entries. Each hears of
  // the master row alone, though a line was saved with it, and the status still reads 'inserted'.
  await vi.waitFor(() => expect(heard).toEqual(Array(2).fill(['inserted', ['ALDER']])));

  // This row is saved by the grid without its form, so the log below must show no second question
  // about duplicates.
  grid.datagrid('appendRow', { CUSTOMER_ID: 'BERG' });
  await tell('next', { match: 'mode=update', text: '[]' });
  grid.datagrid('submit');
  const sent = async (): Promise<unknown[]> =>
    (await tell<{ fields: [string, string][] }[]>('log'))
      .map(({ fields }) => Object.fromEntries(fields))
      .filter(({ mode }) => ['duplicate', 'update'].includes(mode))
      .map(({ mode, duplicateCheck, data }) => [
        mode,
        duplicateCheck,
        ...JSON.parse(data).map((set: { tableName: string }) => set.tableName),
      ]);
  // The question comes before the save and names master and details. The grid's own save has no
  // `duplicateCheck` and sends ORDERS alone.
  await expect.poll(sent).toEqual([
    ['duplicate', 'true', 'ORDERS', 'Lines'],
    ['update', 'true', 'ORDERS', 'Lines'],
    ['update', undefined, 'ORDERS'],
  ]);
});

it('numbers a new record after the highest one, which may stand on another page, and reads no other for that', async () => {
  document.body.innerHTML = `<div id="df" class="bootstrap-form modal" data-options="remoteName:'sBasic.Products'">
    <label class="form-field" data-options="field:'ProductID',numDig:4"></label></div><div>
    <table id="dg" class="bootstrap-datagrid" data-options="remoteName:'sBasic.Products',editForm:'df',pagination:true,pageSize:2"><thead><tr></tr></thead></table></div>`;
  startControls(['form', 'datagrid']);
  await vi.waitFor(() => expect($('#dg').datagrid('getRows')).toHaveLength(2));
  // The expected number is worked out from the whole table, while the grid holds only two of its
  // rows.
  const [{ next }] = await tell<Row[]>('query', { sql: 'select max(ProductID) + 1 next from Products' });
  // The result is there at once, without a promise. `numDig:4` fills up with zeros: a next number
  // of 78 would read '0078'.
  expect($('#df').form('getAutoSeq')).toEqual({ ProductID: `${next}`.padStart(4, '0') });
  const log = await tell<{ fields: [string, string][] }[]>('log');
  // The grid asked for two rows and the numbering for one. Any further read would make the list
  // longer.
  expect(log.map(({ fields }) => Object.fromEntries(fields).rows)).toEqual(['2', '1']);
});

it('a form that stays open after its save gives its lock back once, and shows the row', async () => {
  document.body.innerHTML = `<div id="df" class="bootstrap-form" data-options="remoteName:'sBasic.Products',recordLock:true">
    <div class="form-editor"><input class="form-control" name="ProductName"></div></div>`;
  startControls(['form']);
  const form = $('#df');
  form.form('open', { row: { ProductID: 1, ProductName: 'Saw' }, status: 'updated', keys: 'ProductID' });
  form.find('input').val('Axe');
  form.form('submit');
  // The form must be back in 'view' before it is closed, so that closing comes after the save and
  // not in the middle of it.
  await vi.waitFor(() => expect(form.form('status')).toBe('view'));
  form.form('close');
  const modes = async (): Promise<string[]> =>
    (await tell<{ fields: [string, string][] }[]>('log')).map(({ fields }) => Object.fromEntries(fields).mode).filter(Boolean);
  // Closing adds no second 'removerecordlock': the save has already given the lock back.
  await expect.poll(modes).toEqual(['update', 'removerecordlock']);
  expect(form.find('input').val()).toBe('Axe');
});
