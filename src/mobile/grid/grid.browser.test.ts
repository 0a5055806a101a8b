// Grids of phone pages as their users meet them: over the development server, with the page kit, and with a form that only takes notes.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { answered, hold, release, tell } from '../../../test/support/tell';
import type { Row } from '../../data/records';
import * as pageKit from '../../kit/mobile';
import { STILL } from '../../kit/still';
import { setKit } from '../control/kit';
import { masterOf, openingOf } from '../control/owners';
import { call, createControl, optionsOf, start } from '../control/registry';
import { showNew } from '../form/saved';
import { inLines } from '../list';
import { page as helpers } from '../pages/helpers';
import { getSeq } from '../values/sequence';
import '.';
import { removeRecord } from './drawn';

/**
 * The page that counts as open. `show` sets it to the orders page, `changePage` moves it, and a
 * test may assign it to play a user who has gone elsewhere.
 */
let active: HTMLElement | undefined;
// The real page kit with two functions replaced: changing pages is a plain assignment here, so
// nothing has to be waited for and the open page can be chosen by a test.
setKit({
  ...pageKit,
  activePage: () => active,
  changePage: (to) => {
    // A selector that matches nothing leaves no page open, as the first element is then undefined.
    active = $<HTMLElement>(to as string)[0];
  },
});

/**
 * Filled by the form methods below and emptied in place before each test, since `notes` goes on
 * pushing to this same array.
 */
const opened: unknown[] = [];
/**
 * Makes a form method that adds [name, id of the form, number of the row]. A call without a row
 * leaves undefined in the third place, which is how a new row is told from an opened one.
 */
const notes = (name: string) => (set: JQuery, row?: Row) => void opened.push([name, set[0].id, row?.ORDER_NO ?? row?.CustomerID]);

/**
 * The text of each tool is its name, and `tools` joins those texts, so the order here is the order
 * that the expectations spell out.
 */
const TOOLS = ['insert', 'previous', 'next', 'refresh', 'return'].map((name) => `<a class="grid-${name}">${name}</a>`).join('');
const grid = (id: string, options: string, columns: readonly string[], look = ''): string =>
  `<table id="${id}" class="tarn-datagrid ${look}" data-role="table" tarnic-options="toolItemObjectID:'#tools',${options}"><thead><tr>
   ${columns.map((column) => `<th tarnic-options="${column}">${column.split("'")[1]}</th>`).join('')}</tr></thead></table>`;
/**
 * Each page brings its own popup with a paragraph, where `says` finds the messages.
 */
const page = (id: string, inside: string): string =>
  `<div data-role="page" id="${id}"><h1>Title</h1><div>${inside}</div><div id="${id}_popup" data-role="popup"><p></p></div></div>`;
/**
 * The parent is named by the id of the page, not of the table on it. Having a parent also keeps
 * `initialize` from loading the grid, so its rows are first read when the master opens one.
 */
const detail = (id: string, remoteName: string): string =>
  grid(id, `remoteName:'sOrders.${remoteName}',tableName:'${remoteName}',parentObjectID:'#orders'`, [
    "field:'ORDER_NO'",
    "field:'LINE_NO'",
  ]);

/**
 * The page size of 3 is what `stands` waits for unless told otherwise, and `editPage` leads to the
 * page that holds the form and both details.
 */
const orders = "remoteName:'sOrders.ORDERS',tableName:'ORDERS',pageSize:3,editPage:'#edit'";

/** Orders with two details on their edit page. */
function show(options = orders, columns = ["field:'ORDER_NO'"], look: '' | 'datalist' = ''): void {
  // Both details read the same table under different ids, so one opened master row causes two
  // requests. The tools stand hidden in front of the pages, which matters to selectors that search
  // the whole document.
  document.body.innerHTML = `<div id="tools" hidden>${TOOLS}</div>${page('orders', grid('master', options, columns, look))}
    ${page('edit', `<form class="tarn-form" id="form"></form>${detail('lines', 'ORDER_LINES')}${detail('more', 'ORDER_LINES')}`)}`;
  active = $('#orders')[0];
  // The look is a class of the table and also the name of the control to start: an empty one means
  // the plain grid.
  start(look || 'datagrid', $('#master'));
}

/**
 * Reads table cells alone. A grid drawn as a list has none, so the result is then empty although
 * rows are shown.
 */
const cells = (id = 'master', field = 'ORDER_NO'): string[] =>
  $(`#${id} td[field=${field}]`)
    .get()
    .map(({ textContent }) => textContent);
/**
 * Searches the parent of the table, so for grids that share a parent it returns the tools of all
 * of them, one grid after the other. Hidden ones are told by their inline style.
 */
const tools = (id = 'master'): string =>
  $(`#${id}`)
    .parent()
    .find('.grid-header a, .grid-footer a')
    .filter((_, { style }) => style.display !== 'none')
    .get()
    .map(({ textContent }) => textContent)
    .join(' ');
/**
 * As text, so a row that lacks the attribute shows up as 'null' instead of vanishing from the
 * comparison.
 */
const indexes = (): string[] =>
  $('#master tbody tr')
    .get()
    .map((row) => `${row.getAttribute('index')}`);
/**
 * Tries again until the check gives something truthy. The check may return a promise, and one that
 * throws counts as not yet fulfilled.
 */
const until = (check: () => unknown): Promise<void> => vi.waitFor(async () => expect(await check()).toBeTruthy());
/**
 * Waits for exactly this number of rows, so a page that comes out shorter or longer lets the wait
 * run out.
 */
const stands = (id = 'master', count = 3): Promise<void> => until(() => cells(id).length === count);

interface Sent {
  path: string;
  fields: [string, string][];
}
/**
 * The requests whose path and fields contain the text, in the order of the log. The fields are
 * joined as name=value with & between them, so 'mode=update' finds a field by its value. A field
 * sent twice keeps its last value.
 */
const sent = async (text: string): Promise<Record<string, string>[]> =>
  (await tell<Sent[]>('log'))
    .filter(({ path, fields }) => `${path} ${fields.map((field) => field.join('=')).join('&')}`.includes(text))
    .map(({ fields }) => Object.fromEntries(fields));
/**
 * The first column of each row, so a query should select the one value it wants.
 */
const inDatabase = async (sql: string): Promise<unknown[]> => (await tell<Row[]>('query', { sql })).map((row) => Object.values(row)[0]);
/**
 * Empty while no popup is open. It reads text, so a title with angle brackets comes back with them
 * if it was shown as text and without them if it was taken as markup.
 */
const says = (): string => $('.ui-popup-active p').text();

/**
 * Taken before any test changes the address, so that `afterEach` can put it back.
 */
const here = window.location.href;
beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  opened.length = 0;
  // Takes the place of the form control: a grid that opens a row ends in these methods, and a test
  // sees in `opened` what was asked of the form.
  createControl('form', {
    marker: 'tarn-form',
    methods: { editRow: notes('edit'), insertRow: notes('insert'), viewRow: notes('view') },
  });
});
afterEach(() => {
  // Spies on `setTimeout`, `window.open` and requests would otherwise reach into the next test.
  vi.restoreAllMocks();
  document.body.textContent = '';
  localStorage.clear();
  if (window.location.href !== here) window.history.replaceState(null, '', here); // WebKit takes only so many changes
});

describe('rows', () => {
  it('appear with all their looked-up texts, in one request and none while the page stands still', async () => {
    const format = 'R-sBasic.Customers-Customers-CompanyName-CustomerID';
    // The spy lets the requests through and merely records how they were opened.
    const requests = vi.spyOn(XMLHttpRequest.prototype, 'open');
    show(orders, ["field:'ORDER_NO'", `field:'CUSTOMER_ID',format:'${format}'`]);
    await stands();
    expect(cells('master', 'CUSTOMER_ID').filter((name) => !name.trim())).toEqual([]);
    // A single entry is expected: the customers of all three rows are asked for together, in one
    // "in (...)" condition. Spaces travel as the word markspace.
    expect((await sent('TableName=Customers')).map(({ queryWord }) => queryWord)).toEqual([
      expect.stringContaining('CustomerIDmarkspaceinmarkspace('),
    ]);
    // The third argument of `open` is false for a request that blocks the page. One that is left
    // out means asynchronous, so the comparison is with false itself.
    expect(requests.mock.calls.filter(([, , isAsync]) => isAsync === (false as never))).toEqual([]);
  });

  it('turn their pages, and a read that fails leaves the number of the page that stands there', async () => {
    show();
    await stands();
    const first = cells();
    // The tools in the footer that can't be used at the moment.
    const idle = (): string => $('#master').siblings('.grid-footer').find('a[aria-disabled=true]').text();
    expect(idle()).toBe('previous');
    // On the first page this must send nothing. The list of requested pages at the end shows it:
    // 1, 2, 3, 1, with no further request between the first two.
    call('datagrid', $('#master'), 'previousPage');
    call('datagrid', $('#master'), 'nextPage');
    await until(() => cells()[0] !== first[0]);
    expect(idle()).toBe('');
    const second = cells();
    // The title holds markup on purpose: the message has to show it letter by letter.
    await tell('next', { match: 'queryWord', title: '<b>Broken</b>' });
    call('datagrid', $('#master'), 'nextPage');
    await until(() => says() === '<b>Broken</b>');
    // Page 3 was asked for and failed, so the rows of page 2 stay and the number goes back to 2.
    // If it stayed at 3, the next turn would skip a page.
    expect([cells(), optionsOf<{ pageNumber: number }>($('#master')).pageNumber]).toEqual([second, 2]);
    // A new condition starts from the first page, whatever page stood there before.
    call('datagrid', $('#master'), 'setWhere', 'ORDER_NO > 0');
    await until(() => cells()[0] === first[0]);
    expect((await sent('queryWord')).map(({ page: number }) => number)).toEqual(['1', '2', '3', '1']);
  });

  it('show one that a form has just added: marked, in its place or on top, however the server has numbered it', async () => {
    // The rows marked as new, by their order number.
    const marked = (): string[] => [...$('#master tr.is-added td[field=ORDER_NO]')].map(({ textContent }) => textContent);
    show();
    await stands();
    const [first, second, third] = cells();
    const last = `${(await inDatabase('SELECT MAX(ORDER_NO) FROM ORDERS'))[0]}`;
    // The first expected number is the marked row, the others are all rows from top to bottom.
    // [last, last, first, second, third] thus means that the added row is marked and stands above
    // the three of the page.
    const add = async (row: Row, expected: string[]): Promise<void> => {
      showNew($('#master').get(), row);
      await vi.waitFor(() => expect([marked(), cells()]).toEqual([expected.slice(0, 1), expected.slice(1)]));
      // The next call may expect the very same rows. Without emptying the table its wait would be
      // over at once, on what the call before has drawn.
      $('#master tbody').empty();
    };
    // This row belongs to the page that is shown, so it is marked in its place and the page keeps
    // three rows.
    await add({ ORDER_NO: second, REMARK: 'x' }, [second, first, second, third]);
    await add({ ORDER_NO: last }, [last, last, first, second, third]);
    await tell('query', { sql: `UPDATE ORDERS SET REMARK = 'Newest' WHERE ORDER_NO = ${last}` });
    // Without a number the row can be found by its other values alone, here by the remark that the
    // database was just given.
    await add({ ORDER_NO: '', REMARK: 'Newest' }, [last, last, first, second, third]);
    // An ordinary read ends the special place: the added row leaves the top, and the mark goes
    // too.
    call('datagrid', $('#master'), 'load');
    await stands();
    expect([cells(), marked()]).toEqual([[first, second, third], []]);
  });

  it('that cannot be read at first can be asked for again, and until then none is added', async () => {
    // The first read fails, so the grid knows nothing of its rows yet and must not offer to insert
    // one.
    await tell('next', { match: 'queryWord', status: 500 });
    show();
    await until(() => tools());
    expect(tools()).toBe('previous next refresh');
    // The last one, because the hidden tools at the top of the document contain a refresh link as
    // well.
    $('.grid-refresh').last().trigger('focus').trigger('click');
    await stands();
    // The reading changes the tools, yet the keyboard must still be on refresh afterwards.
    expect(document.activeElement?.className).toContain('grid-refresh');
    expect(tools()).toBe('insert previous next refresh');
    $('.grid-edit').eq(1).trigger('focus');
    // Of the three grids that this selector finds, `updateRow` takes the first, the master. An
    // empty row changes no value but has the rows drawn again, and the focus must come back to the
    // second edit button.
    call('datagrid', $('.tarn-datagrid'), 'updateRow', { index: 1, row: {} });
    expect($('.grid-edit').index(document.activeElement ?? undefined)).toBe(1);
  });

  // Without a position the tools stand below. Where 'both' is asked for but the condition lets no
  // row through, the lower bar is left out, and an unknown position gives no bar.
  test.each([
    ['', 'footer'],
    ["toolItemsPosition:'both'", 'header footer'],
    ["toolItemsPosition:'both',whereString:'1=0'", 'header'],
    ["toolItemsPosition:'top'", 'header'],
    ["toolItemsPosition:'left'", ''],
  ])('with %s have their tools in: %s', async (options, places) => {
    show(`${orders}${options && `,${options}`}`);
    await answered('queryWord');
    await until(() => $('#master tbody').length);
    const bars = $('#master').siblings('.grid-header, .grid-footer').get();
    expect(bars.map(({ className }) => className.replace('grid-', '')).join(' ')).toBe(places);
  });

  it('say when there are none, and take tools and a title that the page brings as markup', async () => {
    show(`${orders},title:'All <i>orders</i>'`);
    // Tools that the page itself places before the table have to work like those in the bars, and
    // be disabled like them.
    $('#master').before('<p class="own"><a class="grid-refresh">Again</a><a class="grid-next">On</a></p>');
    await stands();
    const note = (): string => $('#master').siblings('[role=status]').text();
    expect([note(), $('#orders h1 i').text()]).toEqual(['', 'orders']);
    const first = cells();
    $('.own .grid-next').trigger('click');
    await until(() => cells()[0] !== first[0]);
    call('datagrid', $('#master'), 'setWhere', 'ORDER_NO < 0');
    await until(note);
    // The note and the disabled tool belong together: without rows there is no next page to turn
    // to.
    expect([note(), $('.own [aria-disabled=true]').text()]).toEqual(['There are no rows.', 'On']);
    call('datagrid', $('#master'), 'setWhere', '1=0'); // nothing has been looked for
    await until(() => !note());
    // Emptied so that the count below covers this one press. After several reads and drawings, a
    // press must still send a single request.
    await tell('log', { clear: true });
    $('.own .grid-refresh').trigger('click');
    await answered('queryWord');
    expect((await sent('queryWord')).length).toBe(1);
  });
});

it('codes and buttons that a function of the page makes of a value work, though no markup names them', async () => {
  // One value becomes three things at once: a code drawn as svg, a button for a message and a
  // button for a video.
  const ownLook = (value: string): string => ['Q-40', 'sms', 'media'].map((format) => helpers.getFormatedValue(value, format)).join('');
  // The column names its formatter as text, so the function has to be reachable on the window.
  Object.assign(window, { ownLook });
  show(orders, ["field:'ORDER_NO',formatter:ownLook"]);
  await until(() => $('#master svg').length === 3);
  $('#master .ui-icon-comment').first().trigger('click');
  expect($('.ui-popup-active textarea').length).toBe(1);
  // The press is part of the check and is repeated with each try, until the popup with the video
  // is the active one.
  await until(() => $('#master .ui-icon-video').first().trigger('click') && $('.ui-popup-active video').length);
});

describe('details', () => {
  it('show the rows of the newest master alone, whichever answer comes last', async () => {
    show();
    await stands();
    const [one, other] = cells();
    // Two answers are held back, as each of the two details asks for the lines of the first order.
    await hold(`"ORDER_NO":${one}`, { times: 2 });
    call('datagrid', $('#master'), 'editRow', 0);
    call('datagrid', $('#master'), 'editRow', 1);
    // The second order is shown in both details while the answers for the first are still
    // outstanding.
    await until(() => ['lines', 'more'].every((id) => cells(id)[0] === other));
    await release();
    // The late answers have to arrive before the cells are looked at, or the test would pass
    // without having tried anything.
    await answered(`"ORDER_NO":${one}`, 2);
    for (const id of ['lines', 'more']) expect(new Set(cells(id))).toEqual(new Set([other]));
    // The tools appear twice because both details share a parent, which `tools` searches as a
    // whole.
    expect(tools('lines')).toBe('insert previous next refresh return insert previous next refresh return');
    expect([masterOf($('#lines')[0]), openingOf($('#form')[0])?.grid]).toEqual([$('#master')[0], $('#master')[0]]);
    expect(opened).toEqual([
      ['edit', 'form', Number(one)],
      ['edit', 'form', Number(other)],
    ]);

    // A new master has no lines yet, so the details lose their rows and their tools. The note
    // carries no order number, as no row was handed over.
    call('datagrid', $('#master'), 'insertRow');
    expect([cells('lines'), tools('lines'), opened.pop()]).toEqual([[], '', ['insert', 'form', undefined]]);
  });

  it('count on from all rows of their master, also from those that are on their way or could not be read', async () => {
    show();
    await stands();
    call('datagrid', $('#master'), 'editRow', 0);
    await until(() => cells('lines').length);
    // The field whose options ask for a running number, from 1 in steps of 1.
    $('#form').append('<input tarnic-options="field:\'LINE_NO\',autoSeq:[{startValue:1,step:1}]">');
    const next = (): unknown => getSeq($('#lines'), $('#form')).LINE_NO;
    const last = Math.max(...cells('lines', 'LINE_NO').map(Number));
    expect(next()).toBe(last + 1);
    // Changed behind the back of the page: the grid still shows the old number, while the highest
    // in the database is 70.
    await tell('query', { sql: `UPDATE ORDER_LINES SET LINE_NO = 70 WHERE ORDER_NO = ${cells()[0]} AND LINE_NO = ${last}` });
    await tell('next', { match: 'ORDER_LINES', status: 500 });
    call('datagrid', $('#lines'), 'load');
    await until(says);
    // The read has failed, yet the next number is 70 + 1. It can't come from the rows on the page,
    // whose highest is still the old one.
    expect(next()).toBe(71);
    call('datagrid', $('#lines'), 'load');
    // Asked right after `load`, before its answer can be there: 70 is not among the cells, and
    // still the next number is 71.
    expect([next(), cells('lines', 'LINE_NO')]).toEqual([71, expect.not.arrayContaining(['70'])]);
  });

  it('of this master alone go into a file, under the titles of their columns', async () => {
    show();
    await stands();
    call('datagrid', $('#master'), 'editRow', 0);
    await until(() => cells('lines').length);
    // The export is refused, so no file is opened, but the request stands in the log and can be
    // examined.
    await tell('next', { match: 'mode=export', title: 'Not today' });
    call('datagrid', $('#lines'), 'export');
    await until(() => says() === 'Not today');
    const [{ columns, queryWord }] = await sent('mode=export');
    expect(JSON.parse(columns).map(({ title }: Row) => title)).toEqual(['ORDER_NO', 'LINE_NO']);
    // The row of the master goes along with the condition, which limits the file to its lines. It
    // is compared as text because cells hold text.
    expect(`${JSON.parse(queryWord).parentRow.ORDER_NO}`).toBe(cells()[0]);
  });

  it('are deleted with the row of their master, which is told where the deletion goes to', async () => {
    show();
    await stands();
    const [order] = cells();
    call('datagrid', $('#master'), 'editRow', 0);
    await until(() => cells('lines').length);
    const lines = (): Promise<unknown[]> => inDatabase(`SELECT LINE_NO FROM ORDER_LINES WHERE ORDER_NO = ${order} ORDER BY LINE_NO`);
    const [first, ...others] = await lines();
    // The grid need not show the lines in the order of the query, so the position is looked up by
    // number.
    const line = cells('lines', 'LINE_NO').indexOf(`${first}`);
    call('datagrid', $('#lines'), 'deleteRow', line);
    $('.popup-ok').trigger('click');
    await until(() => !cells('lines', 'LINE_NO').includes(`${first}`));
    expect(await lines()).toEqual(others);
    // One deletion sends two tables: the row of the master as updated, and below it the line as
    // deleted.
    const [{ data }] = await sent('mode=update');
    expect(
      JSON.parse(data).map(({ tableName, updated, deleted }: Record<string, unknown[]>) => [tableName, updated.length, deleted.length]),
    ).toEqual([
      ['ORDERS', 1, 0],
      ['ORDER_LINES', 0, 1],
    ]);
  });
});

describe('a deletion', () => {
  const list = `remoteName:'sOrders.VISITS',tableName:'VISITS',pageSize:5`;
  const visits = (): Promise<unknown[]> => inDatabase('SELECT VISIT_NO FROM VISITS ORDER BY VISIT_NO');

  it('pressed twice takes one row away, after one question, and the others move up', async () => {
    show(list, ["field:'VISIT_NO'"]);
    await until(() => cells('master', 'VISIT_NO').length);
    const [before, shown] = [await visits(), cells('master', 'VISIT_NO')];
    const button = $('#master .grid-delete')[1];
    button.focus();
    // Two presses must lead to one question, and the two presses on its answer to one deletion.
    button.click();
    button.click();
    expect($('.popup-ok').length).toBe(1);
    $('.popup-ok').trigger('click').trigger('click');
    await until(() => cells('master', 'VISIT_NO').length === shown.length - 1);
    // The positions run from 0 without a gap, as `getRow` finds a row by this attribute: a gap
    // would make one position answer with nothing.
    expect(indexes()).toEqual(indexes().map((_, at) => `${at}`));
    const focused = (): number => $('.grid-delete').index(document.activeElement ?? undefined);
    // The focused button went away with its row, and the focus is now at the same position, on the
    // row that has moved up.
    expect(focused()).toBe(1);
    // Taken away from the page alone, so the count in the database stays one below the start. The
    // focused row moves from 1 to 0 and keeps the focus.
    removeRecord($('#master')[0], (call('datagrid', $('#master'), 'getData') as Row[])[0]);
    expect(focused()).toBe(0);
    expect((await visits()).length).toBe(before.length - 1);
    expect(await visits()).not.toContain(Number(shown[1]));
  });

  it('gives no press to the row that moves up under the finger', async () => {
    const later = window.setTimeout.bind(window);
    // A timer of the length `STILL` is never started, so the pause after a deletion doesn't end
    // while the test looks. All other timers run as usual. The original is bound to the window,
    // which it needs as its `this`.
    const asIs = ((step: () => void, time: number) => (time === STILL ? 0 : later(step, time))) as typeof window.setTimeout;
    vi.spyOn(window, 'setTimeout').mockImplementation(asIs);
    show(`${list},gridViewType:'listitem'`, ["field:'VISIT_NO'"]);
    await until(() => cells('master', 'VISIT_NO').length);
    // Whether a press near the corner of the first delete button would reach it: something else
    // lies at that spot if the page is covered or takes no presses.
    const meets = (): boolean => {
      const [button] = $('#master .grid-delete').get();
      const { left, top } = button.getBoundingClientRect();
      return button.contains(document.elementFromPoint(left + 2, top + 2));
    };
    const [first] = cells('master', 'VISIT_NO');
    expect(meets()).toBe(true);
    // With the view type 'listitem' no question is asked, so no answer has to be pressed here or
    // in the tests below.
    call('datagrid', $('#master'), 'deleteRow', 0);
    await until(() => !cells('master', 'VISIT_NO').includes(first));
    expect(meets()).toBe(false);
  });

  it('lets the rows of the next page move up, and a page without any, whoever has deleted them, gives way to the last one', async () => {
    const all = (await visits()).map(String);
    // The page size leaves two visits for the second page: with 7 visits, 5 are shown first.
    show(`${list.replace('5', `${all.length - 2}`)},gridViewType:'listitem'`, ["field:'VISIT_NO'"]);
    const shown = (): string[] => cells('master', 'VISIT_NO');
    await until(() => shown().length === all.length - 2);
    const [first, ...others] = shown();
    call('datagrid', $('#master'), 'deleteRow', 0);
    // The page is full again although its first row is gone, so one row has come over from the
    // second page.
    await until(() => shown().length === all.length - 2 && !shown().includes(first));
    const moved = shown().filter((number) => !others.includes(number));
    call('datagrid', $('#master'), 'nextPage');
    await until(() => shown().length === 1);
    // With 7 visits: one that moved up, one left on page 2, the deleted one and the four others
    // make 7 again, none lost or shown twice. Both sides are sorted as text.
    expect([...moved, ...shown(), first, ...others].sort()).toEqual(all.sort());
    // This was the last row of the second page, so the grid has to go back to the first instead of
    // showing an empty page.
    call('datagrid', $('#master'), 'deleteRow', 0);
    await until(() => shown().length === all.length - 2);
    await tell('query', { sql: `INSERT INTO VISITS (VISIT_NO, MACHINE) VALUES (${Math.max(...all.map(Number)) + 1}, 'x')` });
    call('datagrid', $('#master'), 'load');
    await until(() => call('datagrid', $('#master'), 'options')?.pageCount === 2);
    // Deleted without the grid knowing: it still counts two pages and turns to one that no longer
    // has rows.
    await tell('query', { sql: "DELETE FROM VISITS WHERE MACHINE = 'x'" });
    call('datagrid', $('#master'), 'nextPage');
    await until(() => call('datagrid', $('#master'), 'options')?.pageCount === 1);
    // The full first page stands there, and no note claims that there are no rows.
    expect([shown().length, $('.grid-note').text()]).toEqual([all.length - 2, '']);
  });

  it('that is refused says why, and looks like one without an answer what has become of the row', async () => {
    show(`${list},gridViewType:'listitem'`, ["field:'VISIT_NO'"]);
    await until(() => cells('master', 'VISIT_NO').length);
    const [first] = cells('master', 'VISIT_NO');
    await tell('next', { match: 'mode=update', title: 'Locked by <anna>' });
    call('datagrid', $('#master'), 'deleteRow', 0);
    await until(() => says() === 'Locked by <anna>');
    // A refusal means that nothing was deleted, so the row has to stay.
    expect(cells('master', 'VISIT_NO')).toContain(first);
    // The answer gets lost, though the deletion has been carried out. The grid can't know that, so
    // it reports the lost connection and then finds out by reading.
    await tell('next', { match: 'mode=update', lose: true });
    call('datagrid', $('#master'), 'deleteRow', 0);
    await until(() => says() === 'Lost Internet connection!');
    await until(() => !cells('master', 'VISIT_NO').includes(first));
    const [next] = cells('master', 'VISIT_NO');
    // Someone else is quicker here: the row is gone before the grid asks for its deletion, and
    // must leave the page after the message.
    await tell('query', { sql: `DELETE FROM VISITS WHERE VISIT_NO = ${next}` });
    call('datagrid', $('#master'), 'deleteRow', 0);
    await until(() => says().includes('no longer exists'));
    await until(() => !cells('master', 'VISIT_NO').includes(next));
  });
});

describe("a search and the page's own condition", () => {
  // The search is the beginning of the page's condition, so comparing the two as text could take
  // one for the other, although they let different rows through.
  const [own, search] = ['ORDER_NO >= 24100', 'ORDER_NO >= 241'];
  // `made` is what the page's own function turns the condition into. In the third case 'A or B'
  // has ' and C' added to it, and since "and" binds more tightly than "or", the search must be put
  // in brackets to become '(A or B) and C'.
  test.each([
    ['that begins alike', () => own, search, `(${own}) and (${search})`],
    ['that forbids it', () => `not ${search}`, search, `(not ${search}) and (${search})`],
    ['that is added', (where) => `${where} and ${own}`, `${search} or URGENT = 'Y'`, `(${search} or URGENT = 'Y') and ${own}`],
    ['of another time', (where) => where, search, search],
  ] satisfies [string, (where?: string) => string | undefined, string, string][])('%s', async (_, made, sought, where) => {
    const page = window as unknown as Record<string, unknown>;
    // Called with the grid as `this` before each read. The first read has no condition yet, so
    // nothing is changed until the search sets one.
    page.letIn = function (this: HTMLElement) {
      const options = optionsOf<{ whereString?: string }>($(this));
      if (options.whereString) options.whereString = made(options.whereString);
    };
    await tell('next', { match: 'queryWord', text: '{"rows":[],"total":9,"keys":"ORDER_NO"}', times: 2 });
    show(`${orders},onBeforeLoad:letIn`);
    await answered('queryWord');
    // Marks the condition that follows as one a user has looked for, without going through a
    // query.
    Object.assign(optionsOf($('#master')), { isSearched: true });
    call('datagrid', $('#master'), 'setWhere', sought);
    await answered('queryWord', 2);
    // Lives on the window, so it would otherwise outlast this test.
    delete page.letIn;
    // The second request is the one after the search; the first was sent when the grid started.
    expect(JSON.parse((await sent('queryWord'))[1].queryWord).whereString.replace(/markspace/g, ' ')).toBe(where);
  });

  it('that has failed narrows no other rows', async () => {
    show(`${orders},whereString:'ORDER_NO > 0'`);
    await stands();
    const [first] = cells();
    Object.assign(optionsOf($('#master')), { isSearched: true });
    await tell('next', { match: 'queryWord', title: 'Busy' });
    call('datagrid', $('#master'), 'setWhere', 'ORDER_NO < 0');
    await until(() => says() === 'Busy');
    // The failed search matches no order at all. Three rows on the next page show that the
    // condition from before is in force again.
    call('datagrid', $('#master'), 'nextPage');
    await until(() => cells()[0] !== first);
    await stands();
  });
});

describe("the page's address", () => {
  // The values contain signs such as = ; and % that mean something else in an address.
  const keys = encodeURIComponent;
  // Quotes are doubled once more inside FORM_PRESENTATION: ''O''''Brien; 50%'' becomes 'O''Brien;
  // 50%', and the semicolon inside the quotes parts nothing. What is not a plain list of field and
  // value reads no rows, and a drill-down meant for another table leaves the grid's own condition
  // alone.
  test.each([
    ['', '1=1'],
    [`FORM_PRESENTATION=${keys("ORDER_NO=''7'';NAME=''O''''Brien; 50%''")}`, "ORDER_NO = '7' and NAME = 'O''Brien; 50%'"],
    [`FORM_PRESENTATION=${keys("NAME='O''Brien'")}`, "NAME = 'O''Brien'"],
    [`FORM_PRESENTATION=${keys("ORDER_NO=''7'' or 1=1")}`, '1=0'],
    ['NAVMODE=Insert', '1=0'],
    ['navmode=INQUERY', "(FlowFlag is Null OR FlowFlag = '')"],
    [
      `DRILLDOWN=true&REMOTENAME=sOrders.ORDERS&TABLENAME=ORDERS&DRILLDOWN_KEYFIELD=${keys("A='x y';B=''")}`,
      "Amarkspace=markspace'xmarkspacey'markspaceandmarkspaceBmarkspace=markspace''",
    ],
    [`DRILLDOWN=true&REMOTENAME=sOrders.ORDERS&TABLENAME=ORDERS&DRILLDOWN_KEYFIELD=${keys('1=1')}`, '1=0'],
    [`DRILLDOWN=true&REMOTENAME=sBasic.Region&TABLENAME=Region&DRILLDOWN_KEYFIELD=${keys("A='1'")}`, '1=1'],
  ])('%s reads the rows where %s', async (query, where) => {
    // Set before the grid starts, as its first read already depends on the address.
    window.history.replaceState(null, '', `/mobile/orders.html?${query}`);
    await tell('next', { match: 'queryWord', text: '{"rows":[],"total":0}' });
    show(`${orders},whereString:'1=1'`);
    await answered('queryWord');
    // The whole object is compared, so nothing but the condition may be in it.
    expect(JSON.parse((await sent('queryWord'))[0].queryWord)).toEqual({ whereString: where });
  });

  // The search is joined to a condition that says whose rows these are or which work item is open.
  // It replaces one that merely picks a single row by its key, as the search could otherwise find
  // nothing but that row.
  test.each([
    ['what belongs to another row', "DRILLDOWN_KEYFIELD=CUSTOMER_ID='A'", "(CUSTOMER_ID = 'A') and (REMARK = 'x')"],
    ['one row by its key', "DRILLDOWN_KEYFIELD=ORDER_NO='7'", "REMARK = 'x'"],
    ['a work item', "FORM_PRESENTATION=ORDER_NO=''7''", "(ORDER_NO = '7') and (REMARK = 'x')"],
  ])('a search on a page that was opened for %s', async (_, query, where) => {
    window.history.replaceState(
      null,
      '',
      `/mobile/orders.html?DRILLDOWN=true&REMOTENAME=sOrders.ORDERS&TABLENAME=ORDERS&${encodeURI(query)}`,
    );
    // Each of the three reads also learns the key field here, by which ORDER_NO is told from
    // CUSTOMER_ID.
    await tell('next', { match: 'queryWord', text: '{"rows":[],"total":0,"keys":"ORDER_NO"}', times: 3 });
    show(orders);
    await answered('queryWord');
    Object.assign(call('datagrid', $('#master'), 'options') as object, { isSearched: true });
    // No window opens, and the address meant for it can be read from the call.
    const reports = vi.spyOn(window, 'open').mockReturnValue(null);
    // The start has used up the first answer, so the two searches wait for the second and the
    // third: index 0 + 2, then 1 + 2.
    for (const [before, condition] of ["REMARK = 'x'", ''].entries()) {
      call('datagrid', $('#master'), 'setWhere', condition);
      await answered('queryWord', before + 2);
      call('datagrid', $('#master'), 'exportReport', 'orders.rdlc');
    }
    const [[report]] = reports.mock.calls;
    expect(new URL(`${report}`, here).searchParams.get('WhereString')).toBe(where);
    const asked = (await sent('queryWord')).map(({ queryWord }) => JSON.parse(queryWord).whereString.replace(/markspace/g, ' '));
    // The first and last entries are swapped on purpose: this can be equal only if both are the
    // same, so an empty search brings back the condition from the address.
    expect(asked).toEqual([asked[2], where, asked[0]]);
  });

  // The two modes are written in different cases. Both take away inserting and deleting, and the
  // second takes away updating as well.
  test.each([
    ['PREPARE', 'previous next refresh', ['View', 'Update']],
    ['inquery', 'previous next refresh', ['View']],
  ])('%s takes tools and commands away, also from details', async (mode, shown, commands) => {
    window.history.replaceState(null, '', `/mobile/orders.html?NAVMODE=${mode}`);
    await tell('next', { match: 'sOrders.ORDERS', text: '{"rows":[{"ORDER_NO":1}],"total":1}' });
    show();
    await stands('master', 1);
    const [order] = await inDatabase('SELECT MIN(ORDER_NO) FROM ORDER_LINES');
    // `getData` hands out the records themselves, so the made-up row now carries the number of an
    // order that has lines, and opening it fills the details.
    Object.assign((call('datagrid', $('#master'), 'getData') as Row[])[0], { ORDER_NO: order });
    call('datagrid', $('#master'), 'editRow', 0);
    await until(() => cells('lines').length);
    const offered = (id: string): string[] =>
      $(`#${id} tbody tr:first .ui-btn`)
        .get()
        .filter(({ style }) => style.display !== 'none')
        .map(({ title }) => title);
    expect([tools(), offered('master'), offered('lines')]).toEqual([shown, commands, commands]);
  });

  it('opens the row of a workflow item, unless something else is open by then; its conditions are not for details', async () => {
    window.history.replaceState(null, '', `/mobile/orders.html?NAVIGATOR_MODE=2&FORM_PRESENTATION=${keys("ORDER_NO=''1''")}`);
    const [first] = await inDatabase('SELECT MIN(ORDER_NO) FROM ORDERS');
    window.history.replaceState(null, '', `/mobile/orders.html?NAVIGATOR_MODE=2&FORM_PRESENTATION=${keys(`ORDER_NO=''${first}''`)}`);
    show();
    await until(() => opened.length);
    expect(opened).toEqual([['edit', 'form', first]]);
    await until(() => cells('lines').length);
    // The details are limited by the row of their master. The condition from the address speaks of
    // orders and must not reach them.
    expect(JSON.parse((await sent('parentRow'))[0].queryWord).whereString).toBeUndefined();

    const timers = vi.spyOn(window, 'setTimeout');
    // Another page is open now, so a row that opened by itself would get in the user's way.
    active = $('#edit')[0];
    call('datagrid', $('#master'), 'load');
    await until(() => timers.mock.calls.some(([, time]) => time === 1500));
    // Runs the delayed step at once with its own arguments instead of waiting for it.
    for (const [step, time, ...given] of timers.mock.calls) if (time === 1500) (step as (...given: unknown[]) => void)(...given);
    // Still the one opening from before.
    expect(opened.length).toBe(1);
  });
});

describe('a list', () => {
  // The first column has a line to itself, and the rest fill lines of the given length: 7 columns
  // with 4 on a line give 0, then 1 to 4, then 5 and 6. Without a limit the rest share one line.
  test.each([
    [5, 2, '0 12 34'],
    [7, 4, '0 1234 56'],
    [3, 1, '0 1 2'],
    [4, Number.POSITIVE_INFINITY, '0 123'],
    [0, 2, ''],
  ])('of %d columns with %d on a line has the lines %s', (count, perLine, lines) => {
    const columns = Array.from({ length: count }, (_, at) => at);
    expect(
      inLines(columns, perLine)
        .map((line) => line.join(''))
        .join(' '),
    ).toBe(lines);
  });

  // The list stands beside the table as a later sibling, not inside it.
  const entries = (): string[] =>
    $('#master ~ ul > li')
      .get()
      .map(({ textContent }) => textContent);

  it('stands in the place of the table, and its menu offers what is allowed', async () => {
    show(`${orders},allowPopMenu:true,allowDelete:false`, ["field:'ORDER_NO'"], 'datalist');
    // The links have no text of their own, so what is read from them later was put there by the
    // grid.
    const menu = ['view', 'edit', 'delete'].map((name) => `<li><a href="#" class="${name}"></a></li>`).join('');
    $(`<div data-role="popup" id="orders_listpopup"><ul data-role="listview">${menu}</ul></div>`).appendTo('#orders');
    await until(() => entries().length === 3);
    expect(cells()).toEqual([]);
    const [first, second, third] = call('datagrid', $('#master'), 'getData') as Row[];
    $('#master ~ ul .popupSource')[1].click();
    // A hidden link has no rectangles, also when it is something around it that is hidden, so this
    // leaves the entries a user can see.
    const offered = $('#orders_listpopup a')
      .get()
      .filter((link) => link.getClientRects().length);
    expect(offered.map(({ textContent }) => textContent)).toEqual(['View', 'Update']);
    offered[1].click();
    // The second entry was pressed, so the form has to get the second record.
    expect([opened, openingOf($('#form')[0])?.record]).toEqual([[['edit', 'form', second.ORDER_NO]], second]);

    // The values go into the record and the list is drawn again, with the entry in the same place.
    call('datagrid', $('#master'), 'updateRow', { index: 1, row: { ORDER_NO: 'new' } });
    expect(entries()).toEqual([first.ORDER_NO, 'new', third.ORDER_NO].map((order) => expect.stringContaining(`${order}`)));
    // The very same object, not an equal one: a form that was opened with this record sees the
    // change too. The list answers to its own control name here.
    expect(call('datalist', $('#master'), 'getRow', 1)).toBe(second);
  });
});
