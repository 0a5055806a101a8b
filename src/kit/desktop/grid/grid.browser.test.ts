/*
 * Drives the grid in a real browser through what a user has: keys, clicks, typing and the focus,
 * next to the calls that a page makes. Each test puts a grid on the page, moves the keyboard with
 * `enter` and `press`, and then compares three views of it: the rows held, the text of the lines
 * drawn, and the cell in which the focus stands. Reading from a server is played by a source that
 * keeps each request until the test answers it, so answers can come late, out of order or not at
 * all. What a test has put into `#page` is removed after it, dialogs too.
 */
import $ from 'jquery';
import { afterEach, expect, it, vi } from 'vitest';
import { page, server } from 'vitest/browser';
import '../../../../app/styles/desktop.css';
import type { LoadParams, Row } from '../../../data/records';
import { rowSets, type Transport } from '../../../data/rowset';
import { call, start } from '../control';
import { openDialog } from '../dialog';
import '../fields/textbox';
import '.';
import type { GridOptions } from './types';

/** Presses keys one after the other, in whatever has the keyboard then; "+ArrowLeft" is one with the shift key. */
function press(keys: string): void {
  // The focus is looked up anew for each key, since the one before may have moved it: in "F2 Tab"
  // the second key goes to the editor that the first has opened.
  for (const key of keys.split(' ')) {
    const given = { key: key.replace(/^\+/, ''), shiftKey: key.startsWith('+'), bubbles: true, cancelable: true };
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', given));
  }
}
function type(text: string): void {
  // Replaces the whole text, as setting a value by script tells nobody: the event has to follow by
  // hand. Needs the focus in an editor.
  const field = document.activeElement as HTMLInputElement;
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}
/** To the one cell that the tab key reaches. */
const enter = (): void => void $('.datagrid-view [tabindex=0]').trigger('focus');
/**
 * Takes the last match, and does nothing without one, so a wrong selector shows only in what the
 * test expects next.
 */
const click = (what: string): void => $(what).last().get(0)?.click();
const grid = (): JQuery => $('#grid');
const rows = (): Row[] => call('datagrid', grid(), 'getRows');
/**
 * Reads the scrolling table alone. Text of frozen columns is missing here: with the usual columns
 * a line begins with NAME, not with NO.
 */
const shown = (): string[] =>
  grid()
    .children('tbody')
    .children()
    .get()
    .map((line) => line.textContent ?? '');
/** "row.field" of the cell in which the keyboard is. */
const spot = (): string => {
  // The title line counts in `rowIndex`, so the first row is 0 and the titles are -1. `cellIndex`
  // counts within one table: NO is "0.0 frozen" and NAME beside it is "0.0". Throws when the focus
  // is in no cell.
  const cell = document.activeElement?.closest<HTMLTableCellElement>('td, th');
  const line = cell?.parentElement as HTMLTableRowElement;
  return `${line.rowIndex - 1}.${cell?.cellIndex}${cell?.closest('.datagrid-frozen') ? ' frozen' : ''}`;
};

/**
 * One frozen column makes the grid two tables, so that most tests also check that both halves of a
 * line keep together. NO has no editor, and Tab passes it by in an edit.
 */
const COLUMNS = [
  { field: 'NO', title: 'No.', width: 60, frozen: true, sortable: true },
  { field: 'NAME', title: 'Name', width: 120, editor: { type: 'text', options: { required: true } } },
  { field: 'AMOUNT', title: 'Amount', width: 80, editor: 'numberbox' },
  { field: 'NOTE', title: 'Note', width: 200, editor: 'text' },
];
/**
 * A function, so that each call gives new objects: an edit changes the rows of the grid and leaves
 * the expected ones as they were.
 */
const few = (): Row[] => [
  { NO: 1, NAME: 'one', AMOUNT: 5, NOTE: null },
  { NO: 2, NAME: 'two', AMOUNT: 0, NOTE: 'a\nb' },
  { NO: 3, NAME: 'three', AMOUNT: null, NOTE: '' },
];

function show(options: GridOptions): void {
  // The fixed width and height make scrolling and shared widths predictable. The button gives the
  // focus a place to go outside the grid.
  $(document.body).append(
    '<div id="page" style="width:640px"><table id="grid" aria-label="Parts"></table><button id="after">After</button></div>',
  );
  // The options of the test come last and so replace the usual columns or height.
  start('datagrid', grid(), { columns: COLUMNS, height: 300, ...options });
}

interface Asked {
  params: LoadParams;
  answer(rows: Row[], total?: number): void;
  fail(): void;
}

/** A source whose answers come when the test gives them. */
function source(): { asked: Asked[]; source: Transport; remoteName: string } {
  const asked: Asked[] = [];
  const loadData: Transport['loadData'] = (_name, params, success, failure, completion) => {
    // Completion follows success or failure, never before it.
    const end = (step: () => void) => (): void => {
      step();
      completion?.();
    };
    asked.push({
      params,
      // Without a total the rows given count as the whole list. NO is named as the key, by which a
      // record is known again when a later answer brings it as a new object.
      answer: (found, total = found.length) => end(() => success({ rows: found, total, keys: 'NO' }))(),
      fail: end(() => failure?.({ status: 500, responseText: 'Broken' })),
    });
  };
  return { asked, source: { loadData } as unknown as Transport, remoteName: 'sParts.PARTS' };
}

afterEach(() => {
  $('#page, dialog').remove();
});

it('the keyboard alone leads through the rows, edits them and changes nothing else', async () => {
  const onAfterEdit = vi.fn();
  show({ data: few(), onAfterEdit });
  enter();
  expect(spot()).toBe('0.0 frozen');
  // From NO to NAME, one row down, then into the edit: hence "two", the name in row 1.
  press('ArrowRight ArrowDown F2');
  expect(document.activeElement).toHaveValue('two');
  type('zwei');
  press('Tab Tab Tab'); // through the amount and the note into the next row
  expect(document.activeElement).toHaveValue('three');
  press('Tab');
  type('7');
  press('Enter');
  expect(spot()).toBe('2.1');
  // Tab went through the amount and the note of row 1, yet both keep their values: 0 stays a
  // number and the line break stays in the note. Only the typed amount is a string.
  expect(rows()).toEqual([few()[0], { ...few()[1], NAME: 'zwei' }, { ...few()[2], AMOUNT: '7' }]);
  expect(call('datagrid', grid(), 'getChanges', 'updated')).toEqual(rows().slice(1));
  press('Home ArrowRight Enter');
  type('other');
  press('Escape');
  expect([spot(), rows()[2].NAME]).toEqual(['2.0', 'three']);
  // Two calls for three edits: the one given up with Escape is not told.
  expect(onAfterEdit.mock.calls.map(([index, , changes]) => [index, changes])).toEqual([
    [1, { NAME: 'zwei' }],
    [2, { AMOUNT: '7' }],
  ]);
  // Exactly one cell takes the tab key, and it is the one with the focus.
  expect($('.datagrid-view [tabindex=0]').get()).toEqual([document.activeElement]);
});

it('the keyboard leads through each column of one field, and edits that field in the first one in sight', async () => {
  // Nothing is frozen, so the cell index runs over all five columns, the hidden one included: NO
  // 0, hidden 1, Short 2, Long 3, amount 4. Two steps right from 0 therefore end at 3.
  const [number, name, amount] = COLUMNS.map((column) => ({ ...column, frozen: false }));
  show({ data: few(), columns: [number, { ...name, hidden: true }, { ...name, title: 'Short' }, { ...name, title: 'Long' }, amount] });
  enter();
  press('ArrowRight ArrowRight');
  expect(spot()).toBe('0.3');
  press('ArrowDown ArrowLeft ArrowRight F2');
  // F2 was pressed in Long at 1.3, but the editor opens in Short at 1.2. Two cells are in edit,
  // one for each field and not one for each column.
  expect([spot(), document.activeElement, $('.is-edited').length]).toEqual(['1.2', expect.anything(), 2]);
  type('zwei');
  press('Enter');
  // The name stands three times because `textContent` also has the text of the hidden cell.
  expect(shown()[1]).toBe('2zweizweizwei0');
  press('End');
  expect(spot()).toBe('1.4');
});

it('the cell in which the keyboard is stands between the titles and the totals', async () => {
  const data = Array.from({ length: 60 }, (_, i) => ({ NO: i, NAME: `part ${i}` }));
  show({ data: { rows: data, footer: [{ AMOUNT: 7 }] } });
  enter();
  const place = (part: string): DOMRect => grid().find(part)[0].getBoundingClientRect();
  for (const [key, times] of [
    ['ArrowDown', 30],
    ['ArrowUp', 25],
    ['PageDown', 3],
  ] as const) {
    press(Array(times).fill(key).join(' '));
    const cell = (): DOMRect => (document.activeElement as Element).getBoundingClientRect();
    // Tried again until the scrolling has settled; one pixel is left for rounding.
    await vi.waitFor(() => {
      expect(cell().bottom).toBeLessThanOrEqual(place('tfoot').top + 1);
      expect(cell().top).toBeGreaterThanOrEqual(place('thead').bottom - 1);
    });
  }
});

it('keys in an empty list choose nothing, and the next rows are shown', () => {
  const onBeforeSelect = vi.fn();
  show({ data: [], keys: 'NO', onBeforeSelect });
  // Without rows the title is the cell that takes the tab key: `keepSpot` limits the index to the
  // last row, which is -1 here.
  enter();
  press('ArrowDown PageDown');
  expect(onBeforeSelect).not.toHaveBeenCalled();
  call('datagrid', grid(), 'loadData', few());
  expect(shown()).toHaveLength(3);
});

it('an edit begins in the cell that was pressed', () => {
  show({
    data: few(),
    onClickRow(index) {
      call('datagrid', this, 'beginEdit', index);
    },
  });
  // The scrolling table has three cells a row, so number 4 is the amount of row 1, which holds 0.
  const cell = grid().find('td').eq(4).get(0) as HTMLElement;
  // `click()` by script sends no pointer events, so the press that tells the cell is sent first.
  cell.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  cell.click();
  expect(document.activeElement).toHaveValue('0');
});

it('a changed row looks as its page wants it for what it holds now', () => {
  // `Number(null)` is 0, so the third row is red as well as the second. With the title line
  // counted these are 2 and 3, and each comes twice.
  show({ data: few(), rowStyler: (_index, { AMOUNT }) => (Number(AMOUNT) < 1 ? 'color:red' : undefined) });
  const red = (): number[] => [...document.querySelectorAll<HTMLTableRowElement>('tr[style="color:red"]')].map(({ rowIndex }) => rowIndex);
  expect(red()).toEqual([2, 3, 2, 3]); // in both tables
  call('datagrid', grid(), 'beginEdit', { index: 1, field: 'AMOUNT' });
  type('4');
  call('datagrid', grid(), 'endEdit');
  call('datagrid', grid(), 'updateRow', { index: 0, row: { AMOUNT: 0 } });
  expect(red()).toEqual([1, 3, 1, 3]);
});

it('a row that does not validate stays in edit; one that was added for it goes with the edit', async () => {
  show({ data: few() });
  // The new row lacks the required NAME, which is why Enter can't end its edit.
  call('datagrid', grid(), 'appendRow', { NO: 4 });
  call('datagrid', grid(), 'beginEdit', { index: 3, isNew: true });
  press('Enter');
  expect(document.activeElement).toHaveAttribute('aria-invalid', 'true');
  expect(call('datagrid', grid(), 'endEdit')).toBe(false);
  press('Escape');
  expect(rows()).toEqual(few());
  expect(call('datagrid', grid(), 'getChanges')).toEqual([]);
  // Row 3 went with the edit, so the keyboard falls back to the last one left, row 2.
  expect(spot()).toBe('2.0');
});

it('an entry that stands for no value is told once before the edit ends', () => {
  show({ data: few() });
  call('datagrid', grid(), 'beginEdit', { index: 0, field: 'AMOUNT' });
  type('5 boxes');
  press('Enter');
  expect(document.activeElement).toHaveAttribute('aria-invalid', 'true');
  expect($('.in-edit .field-message').text()).toContain('5 boxes');
  press('Enter');
  expect([spot(), $('.in-edit').length]).toEqual(['0.1', 0]);
  expect(rows()).toEqual(few());
});

it('rows that come back while the user types leave what has been typed', async () => {
  show({ data: few() });
  call('datagrid', grid(), 'beginEdit', 1);
  type('zwei');
  // Goes past the grid, straight into its row set: the row in edit moves from 1 to 2, and `redraw`
  // must carry its editor along.
  rowSets.get(grid()[0])?.rows.unshift({ NO: 0, NAME: 'none' });
  call('datagrid', grid(), 'redraw');
  // Builds on what the editor holds now, so a lost "zwei" would show in the name.
  type(`${$(document.activeElement as HTMLElement).val()}!`);
  press('Enter');
  expect(rows().map(({ NAME }) => NAME)).toEqual(['none', 'one', 'zwei!', 'three']);
  expect(shown()[2]).toBe('zwei!0a\nb');
  expect(spot()).toBe('2.0');
});

it('the next row opens only after what an editor waits for has arrived', async () => {
  let found = (): void => undefined;
  const pending = vi.fn(
    () =>
      new Promise<void>((done) => {
        found = done;
      }),
  );
  show({ data: few() });
  call('datagrid', grid(), 'beginEdit', 0);
  const editor = call('datagrid', grid(), 'getEditor', 'NAME');
  editor?.write('code');
  Object.assign(editor ?? {}, { pending });
  press('Enter');
  expect(rows()[0].NAME).toBe('one');
  // Set before the promise ends, so that an editor asked once more has nothing left to wait for.
  pending.mockReturnValue(undefined as never);
  editor?.write('found');
  found();
  await vi.waitFor(() => expect(rows()[0].NAME).toBe('found'));
});

it('new rows that wait behind another close once, whatever the page does by then, and also when that one is deleted', async () => {
  const closed: unknown[] = [];
  const answers: (() => void)[] = [];
  const leave = (NAME: string): void => {
    call('datagrid', grid(), 'appendRow', { NAME });
    call('datagrid', grid(), 'beginEdit', { index: rows().length - 1, isNew: true });
    // The answer is cleared before `done`, so whoever asks after that finds nothing pending.
    let answer: Promise<void> | undefined = new Promise((done) => {
      answers.push(() => {
        answer = undefined;
        done();
      });
    });
    Object.assign(call('datagrid', grid(), 'getEditor', 'NOTE') ?? {}, { pending: () => answer });
    press('Enter');
  };
  show({
    data: few(),
    onAfterEdit(_index, { NAME }) {
      closed.push(NAME);
      if (NAME !== 'b') return;
      // A handler that starts and ends another edit in the midst of the closing must not make b or
      // c close twice.
      call('datagrid', this, 'beginEdit', 0);
      call('datagrid', this, 'endEdit');
    },
  });
  for (const name of ['a', 'b', 'c']) leave(name);
  // c and b have their answers, but a stands before them at row 3 and still waits, so nothing
  // closes until it is deleted.
  answers[2]();
  answers[1]();
  await new Promise((done) => setTimeout(done)); // both have their answers
  expect(closed).toEqual([]);
  call('datagrid', grid(), 'deleteRow', 3);
  await vi.waitFor(() => expect($('.is-closing').length).toBe(0));
  // The edit inside the handler may report row 0 as well; its name is left out.
  expect(closed.filter((name) => name !== 'one')).toEqual(['b', 'c']);
});

it('only the newest answer is shown, and the keyboard stays at its record', async () => {
  const { asked, ...from } = source();
  show({ ...from, pagination: true, pageSize: 3 });
  asked[0].answer(few(), 9);
  enter();
  press('ArrowDown');
  call('datagrid', grid(), 'load', { page: 2 });
  call('datagrid', grid(), 'reload');
  call('datagrid', grid(), 'load');
  // `reload` keeps the page asked for last, a plain `load` goes back to the first.
  expect(asked.map(({ params }) => [params.page, params.rows])).toEqual([
    [1, 3],
    [2, 3],
    [2, 3],
    [1, 3],
  ]);
  // The newest request is answered first, and the late empty answer to an older one must change
  // nothing. The keyboard was at NO 2, which now stands third: "2.0 frozen".
  asked[3].answer([few()[2], few()[0], few()[1]], 9);
  asked[1].answer([], 9);
  expect(shown()).toHaveLength(3);
  expect(spot()).toBe('2.0 frozen');
  expect(call('datagrid', grid(), 'getSelected')).toBe(rows()[2]);
  call('datagrid', grid(), 'reload');
  asked[4].answer([few()[2], few()[0]], 9);
  expect(spot()).toBe('-1.0 frozen'); // no other record takes what was meant for the one that has gone
});

it('a dialog gives the keyboard back to the list when the row is gone from which it was opened', () => {
  show({ data: few() });
  enter();
  const dialog = openDialog({ content: 'Approved' });
  call('datagrid', grid(), 'loadData', few().slice(1));
  call('dialog', dialog, 'close');
  expect(document.activeElement?.matches('.datagrid-view :is(td, th)')).toBe(true);
});

it('rows that came while the keyboard was among them stay in sight when it leaves', async () => {
  // The timeout runs after the frame has been drawn, not just before.
  const drawn = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  show({ data: few() });
  enter();
  call('datagrid', grid(), 'loadData', few());
  const cell = document.activeElement;
  await drawn();
  await drawn();
  $('#after').trigger('focus');
  await drawn();
  await drawn();
  // With this option a cell whose drawing the browser skips by `content-visibility: auto` counts
  // as not visible.
  expect(cell?.checkVisibility({ contentVisibilityAuto: true })).toBe(true);
});

it('says in the place of rows that they could not be read, and offers another try', async () => {
  const { asked, ...from } = source();
  show({ ...from, pagination: true, pageSize: 3 });
  asked[0].fail();
  click('.datagrid-notice button');
  asked[1].answer(few(), 9);
  expect($('.datagrid-notice').length).toBe(0);
  click('[data-step=next]');
  // Another try asks for page 2, the one that failed, though the pager still shows 1.
  asked[2].fail(); // the former page stays, and the other one is asked for again
  expect([shown().length, $('.pager-page').val()]).toEqual([3, '1']);
  click('.datagrid-notice button');
  expect(asked[3].params.page).toBe(2);
  asked[3].answer([], 0);
  expect($('.datagrid-notice').text()).toBe('There are no rows.');
});

it('neither a page turn nor a sort drops a change', async () => {
  const { asked, ...from } = source();
  show({ ...from, pagination: true, pageSize: 3 });
  asked[0].answer(few(), 9);
  call('datagrid', grid(), 'beginEdit', { index: 0 });
  type('eins');
  click('[data-step=next]');
  expect(rows()[0].NAME).toBe('eins');
  click('dialog[open] .button-main');
  click('.datagrid-frozen th');
  // Still the first request alone: while there is a change, neither the page turn nor the sort has
  // asked the source.
  expect(asked).toHaveLength(1);
  call('datagrid', grid(), 'acceptChanges');
  click('dialog[open] .button-main');
  click('.datagrid-frozen th');
  expect(asked[1].params).toMatchObject({ sort: 'NO', order: 'asc' });
});

it.runIf(server.browser === 'chromium')('is one grid to those who cannot see that it has two tables', async () => {
  show({ data: few() });
  expect(page.getByRole('grid').elements()).toHaveLength(1);
  // The first row found is that of the titles. The name "1 one 5" takes in cells of both tables,
  // so it holds only when their lines are joined.
  const [, first] = page.getByRole('row').elements();
  await expect.element(page.getByRole('row', { name: '1 one 5' })).toBe(first);
});

it('long lists: rows that are yet to come are there for whoever needs them, and each line has its other half', () => {
  const many = Array.from({ length: 3000 }, (_, i) => ({ NO: i, NAME: `n${i}`, AMOUNT: i, NOTE: '' }));
  show({ data: many });
  expect(shown().length).toBeLessThan(200);
  // Far beyond what is drawn at first: the lines up to this row have to be made for the call.
  call('datagrid', grid(), 'selectRow', 2500);
  expect($('.selected').text()).toBe('2500n25002500');
  call('datagrid', grid(), 'deleteRow', 2499);
  // Row 2500 has moved up to 2499, which with the title line is 2500, in both tables.
  expect(
    $('.selected')
      .get()
      .map((line) => (line as HTMLTableRowElement).rowIndex),
  ).toEqual([2500, 2500]);
  call('datagrid', grid(), 'selectRow');
  expect($('.selected').length).toBe(0);
});

it('a column takes the width that its edge is dragged to, or that keys give it; what a family adds to the header stays', async () => {
  const onResizeColumn = vi.fn();
  show({ data: few(), onResizeColumn });
  const filter = call('datagrid', grid(), 'headerRow', 'filter').find(({ column }) => column.field === 'NAME')?.cell;
  filter?.append('x');
  const width = () => filter?.offsetWidth;
  const edge = $('.datagrid-main .datagrid-edge').get(0) as HTMLElement;
  // The browser refuses to capture a pointer that an event made by script only claims to have.
  edge.setPointerCapture = () => undefined; // it takes none but a real pointer
  for (const [name, clientX] of Object.entries({ pointerdown: 100, pointermove: 215, pointerup: 215 }))
    edge.dispatchEvent(new PointerEvent(name, { clientX, bubbles: true }));
  // NAME starts at 120 and the pointer moves from 100 to 215: 120 + 115 = 235. Shift with an arrow
  // then adds 10.
  expect(width()).toBe(235);
  expect(onResizeColumn).toHaveBeenLastCalledWith('NAME', 235);
  enter(); // at the title that was pressed
  press('+ArrowRight');
  expect(width()).toBe(245);
  start('datagrid', grid(), { data: [] });
  expect(filter?.isConnected).toBe(true);
});

it.each([
  ['no rows', []],
  ['few rows', few()],
])('columns that share the width leave nothing to scroll: with %s', (_, data) => {
  // The hidden column has no width of its own and must not take a share either.
  show({ data, fitColumns: true, columns: [...COLUMNS, { field: 'LAST', hidden: true }] });
  const [view] = $('.datagrid-view').get();
  expect([view.scrollWidth, view.scrollHeight]).toEqual([view.clientWidth, view.clientHeight]);
});

it('where columns share a narrow width, texts are cut short and keep room for a name; dates and amounts stay whole', () => {
  show({
    data: few(),
    fitColumns: true,
    columns: COLUMNS.map((one) => (one.field === 'AMOUNT' ? { ...one, width: 110, format: 'N2' } : one)),
  });
  $('#page').width(300);
  const widths = $('.datagrid-main th').get();
  // NAME and NOTE shrink from 120 and 200 to 90, while the formatted amount keeps its 110. With NO
  // at 60 that makes 350, more than the 300 of the page.
  expect(widths.map(({ offsetWidth }) => offsetWidth)).toEqual([90, 110, 90]);
});

it('an emptied title leaves no blank heading', () => {
  document.body.innerHTML = `<table id="titles"><thead><tr><th data-options="field:'NO',title:''"></th>
    <th data-options="field:'NAME',title:''">Name</th><th data-options="field:'SIGN'"></th></tr></thead></table>`;
  start('datagrid', $('#titles'), { title: 'Orders', data: [] });
  const head = (): JQuery => $('#titles').closest('.datagrid').prev('.panel-head');
  // An empty title falls back to the text of its heading, and without that to the field; a heading
  // with neither title nor text stays blank.
  expect([
    $('#titles .datagrid-title')
      .get()
      .map(({ textContent }) => textContent),
    head().is(':visible'),
  ]).toEqual([['NO', 'Name', ''], true]);
  start('datagrid', $('#titles'), { title: '' });
  expect(head().is(':visible')).toBe(false);
});
