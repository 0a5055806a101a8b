/*
 * Drives the report designer in a real browser and checks both what is drawn and what reaches the
 * database. `openReport` writes a report into PAGES under the id `r` and opens it, a test then
 * works on it by mouse, menu or keyboard, and `save` followed by `stored` reads the same record
 * back. What `told` returns gathers a `*` when the report becomes changed and a `.` when it is
 * saved, so `*.*` means changed, saved and changed again. The server is reset before each test, so
 * none depends on the records of another.
 */
import $ from 'jquery';
import { beforeEach, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, idle, messages, openEditor, press, resetServer, sent, typeInto, until } from '../../../test/support/console';
import { withKeys } from '../../../test/support/keys';
import { tell } from '../../../test/support/tell';
import { snap } from '../../data/report/controls';
import { editor } from '../support/control';
import '../../../app/styles/design.css';
import '../../bundles/consolereport';
import '../../bundles/consoledesigner';

type Item = Record<string, unknown>;
const label = (value: string, row: number, column: number): Item => ({ type: 'label', value, width: 100, row, column });

/**
 * Made to be hard to keep unharmed: `note` has to come back although the tests give it no use, the
 * first footer cell is empty, and the group's header has markup characters and Chinese letters
 * that must show as plain text.
 */
const TABLE = {
  ...{ type: 'table', id: 'Master', remoteName: 'sOrders.ORDERS', showFooter: true, note: 'of somebody else', left: 0, top: 20 },
  header: [label('Order', 0, 0), label('Total', 0, 1)],
  body: [label('=#ORDER_NO', 0, 0), label('=#TOTAL', 0, 1)],
  footer: [label('=Sum("TOTAL")', 0, 1)],
  groups: [{ field: 'CUSTOMER_ID', showHeader: true, row: [label('=Sum("TOTAL")', 0, 1)], header: [label('<b> & "客戶"', 0, 0)] }],
};
/** No colour, but an address that a picture would be read from. */
const CALL = 'url(//elsewhere/a.png) #ff0';
const REPORT = {
  ...{ type: 'report', layout: 'portrait', pageSize: 'A4', margin: 20 },
  header: [{ type: 'label', value: 'Orders', width: 200, font: 'bold underline 20px Arial', background: CALL, left: 10, top: 20 }],
  body: [TABLE],
  footer: [{ type: 'image', left: 30, top: 40 }],
};

const stored = async (): Promise<{ controls: (typeof REPORT)[] }> => {
  const [{ CONTENT }] = await tell<{ CONTENT: string }[]>('query', { sql: `select CONTENT from PAGES where ID = 'r'` });
  return JSON.parse(CONTENT);
};

const open = () => openEditor('report', { id: 'r', type: 'report' });

async function openReport(report: object = REPORT) {
  // Quotes are doubled because the content stands inside a quoted SQL text.
  const CONTENT = JSON.stringify({ controls: [report] }).replace(/'/g, "''");
  await tell('query', {
    sql: `insert into PAGES (ID, SOLUTION, KIND, NAME, CONTENT) values ('r', 'SOLUTION1', 'report', 'r', '${CONTENT}')`,
  });
  return open();
}

const save = async (element: JQuery): Promise<void> => {
  editor('report', element, 'save');
  await Promise.resolve(); // until then it is not under way
  await idle();
};

/**
 * Compares the whole text, so `Order` doesn't find `Orders`. Items that hold a table are left out,
 * as their text includes that of the labels inside. Labels show spaces as non-breaking ones, hence
 * the replacement. The first match counts, which with two equal tables is the one in the first.
 */
const item = (element: JQuery, words: string): HTMLElement =>
  element.find('.report-item:not(:has(table))').filter((_, one) => one.textContent?.trim() === words.replace(/ /g, '\u00a0'))[0];
/**
 * One string for each row, with `.` for an empty cell, so a whole table can be compared at a
 * glance.
 */
const cells = (element: JQuery): string[] =>
  element
    .find('.report-table tr')
    .get()
    .map((row) => [...(row as HTMLTableRowElement).cells].map((cell) => cell.textContent || '.').join('|'));
/**
 * Text together with position and size, as strings, so that two states of the canvas can be
 * compared as a whole.
 */
const looks = (element: JQuery): string[] =>
  element
    .find('.report-item')
    .get()
    .map((one) => JSON.stringify([one.textContent, one.getBoundingClientRect()]));
const drag = (from: Element, to: Element, more = {}): Promise<void> => userEvent.dragAndDrop(from, to, { steps: 5, ...more } as never);

beforeEach(async () => {
  await page.viewport(1280, 720);
  await resetServer();
});

it('a report that nobody has changed is stored as it was', async () => {
  const { element, told } = await openReport();
  // From top to bottom: header, header of the group, body, footer of the group, footer. Two
  // columns are filled, yet six are drawn, which leaves empty cells to drop on.
  expect(cells(element)).toEqual([
    'Order|Total|.|.|.|.',
    '<b>\u00a0&\u00a0"客戶"|.|.|.|.|.',
    '=#ORDER_NO|=#TOTAL|.|.|.|.',
    '.|=Sum("TOTAL")|.|.|.|.',
    '.|=Sum("TOTAL")|.|.|.|.',
  ]);
  // The background of this label names an address; no picture may be asked for from there.
  expect(getComputedStyle($(item(element, 'Orders')).children()[0])).toMatchObject({ backgroundImage: 'none', fontSize: '20px' });
  await save(element);
  // The comparison covers the entire report, and the single `.` says that opening and saving
  // didn't count as a change.
  expect([await stored(), told()]).toEqual([{ controls: [REPORT] }, '.']);
});

it.each([
  [{}, '555px', 'far'],
  [{ layout: 'landscape' }, '801px', ''],
  [{ pageSize: 'auto' }, '', ''],
])('where the paper ends is seen, and what runs over it: %j', async (more, place, over) => {
  const far = { type: 'label', value: 'far', width: 900, left: 400, top: 60 };
  const { element } = await openReport({ ...REPORT, header: [...REPORT.header, far], ...more });
  const { backgroundImage, backgroundPositionX } = getComputedStyle(element.find('.report-band')[0]);
  // The position counts just when the edge of the paper is drawn as a picture. With the size
  // `auto` none is expected.
  expect(backgroundImage.includes('border') ? backgroundPositionX : '').toBe(place);
  expect(element.find('.over-edge').text()).toBe(over);
});

withKeys('paper that is wider than the window is drawn smaller, and what is dragged lands under the pointer all the same', async () => {
  await page.viewport(960, 720);
  const { element } = await openReport({ ...REPORT, layout: 'landscape', footer: [] });
  const [band] = element.find('.report-band').last();
  const { left, top, width } = band.getBoundingClientRect();
  // The rectangle is measured as it appears on the screen, `offsetWidth` before scaling, so their
  // quotient is the scale.
  const scale = width / band.offsetWidth;
  expect(scale).toBeLessThan(0.7);
  expect(left + 801 * scale).toBeLessThan(element.find('.region-east')[0].getBoundingClientRect().left);
  // Takes a point in screen pixels from the corner of the band and asks whether the last item
  // covers it. The footer starts out empty, so after the first drop that item is the new label.
  const isNear = (x: number, y: number): boolean => {
    const box = element.find('.report-item').last()[0].getBoundingClientRect();
    return box.left < left + x && box.right > left + x && box.top < top + y && box.bottom > top + y;
  };
  const [tool] = element.find('.designer-tool .tree-node:contains(Label)');
  await drag(tool, band, { targetPosition: { x: 300, y: 60 } });
  await until(() => element.find('.report-band').last().children().length);
  // The pointer holds the tool at its middle, so the label starts half a tool's width to the left
  // of 300; 10 pixels further in is surely inside it.
  expect(isNear(300 - tool.offsetWidth / 2 + 10, 60)).toBe(true); // its picture was as wide as the toolbox
  await drag(item(element, '[label]'), band, { targetPosition: { x: 100, y: 90 } });
  expect(isNear(100, 90)).toBe(true);
});

withKeys('what is dragged to other cells and places looks the same when it is opened again', async () => {
  const { element, told } = await openReport();
  // The body of the table begins with the group's header, so `eq(1)` is the row with the fields;
  // child 4 is its fifth cell.
  await drag(item(element, '=#TOTAL'), element.find('.report-table tbody tr').eq(1).children()[4]);
  // A label dropped on a cell that is taken changes places with the one there, as the first row
  // below shows.
  await drag(item(element, 'Order'), item(element, 'Total'));
  await drag(item(element, 'Orders'), element.find('.report-band')[0], { targetPosition: { x: 300, y: 80 } });
  await drag(element.find('.item-drag')[0], element.find('.report-band')[1], { targetPosition: { x: 26, y: 97 } });
  expect(element.find('.report-item:has(table)').css(['left', 'top'])).toEqual({ left: '30px', top: '80px' });
  expect(cells(element).slice(0, 3)).toEqual(['Total|Order|.|.|.|.', '<b>\u00a0&\u00a0"客戶"|.|.|.|.|.', '=#ORDER_NO|.|.|.|=#TOTAL|.']);
  const heading = item(element, 'Orders');
  // Pulls the right edge: the label is 200 wide, and going from 198 to 128 takes off 70, which
  // leaves the 130 expected below.
  await drag(heading, heading, { sourcePosition: { x: 198, y: 10 }, targetPosition: { x: 128, y: 10 } });
  await save(element);
  expect([told(), (await stored()).controls[0].header[0].width]).toEqual(['*.', 130]);
  const former = looks(element);
  expect(looks((await open()).element)).toEqual(former);
});

const gridOf = (element: JQuery): JQuery => element.find('.region-east .datagrid-view');
/**
 * Gives the position among the rows of the grid, which is what `typeInto` wants; -1 if there is no
 * such property.
 */
const rowOf = (element: JQuery, name: string): number =>
  gridOf(element)
    .find('tbody > tr')
    .index(gridOf(element).find(`tr:has([data-name="${name}"])`));
const names = (element: JQuery): string => gridOf(element).find('.designer-property-name').text();
/**
 * The words are clicked one after another, so `Add` and `Row` go through a menu into its submenu.
 */
const choose = async (target: Element, ...words: string[]): Promise<void> => {
  await userEvent.click(target, { button: 'right' });
  for (const word of words) await page.getByRole('menuitem', { name: word }).click();
};

withKeys('one value goes to all marked labels, a double press edits one alone, and an id goes to its own table', async () => {
  const { element } = await openReport({ ...REPORT, body: [TABLE, { ...TABLE, id: 'table1', top: 200 }] });
  // The first click goes without Ctrl and so begins a new selection; the others join it while the
  // key is held down.
  const mark = async (...targets: Element[]): Promise<void> => {
    await userEvent.click(targets[0]);
    await userEvent.keyboard('{Control>}');
    for (const target of targets.slice(1)) await userEvent.click(target);
    await userEvent.keyboard('{/Control}');
  };
  await mark(item(element, 'Order'), item(element, '=#ORDER_NO'), item(element, '=#TOTAL'));
  typeInto(gridOf(element), rowOf(element, 'width'), 1, '130');
  await mark(item(element, 'Order'), item(element, '=#TOTAL'));
  // Two labels are marked here, but the double press has to narrow this to the one pressed. That
  // is why `Order` keeps its value at the end.
  await userEvent.dblClick(item(element, '=#TOTAL'));
  await until(() => $('dialog[open] textarea').val() === '=#TOTAL');
  await userEvent.keyboard('{End} + "!"');
  press('OK', $('dialog[open]'));
  // With both tables marked the id goes to the first of them alone, since an id must not occur
  // twice: `Master` becomes `orders`, while `table1` stays.
  await mark(...element.find('.item-drag').get());
  typeInto(gridOf(element), rowOf(element, 'id'), 1, 'orders');
  await save(element);
  const [{ body }] = (await stored()).controls;
  expect(body.map(({ id }) => id)).toEqual(['orders', 'table1']);
  const labels = [...body[0].header, ...body[0].body];
  // `Total` was not marked and keeps its 100; the three that were get 130.
  expect(labels.map(({ width }) => width)).toEqual([130, 100, 130, 130]);
  expect(labels.map(({ value }) => value)).toEqual(['Order', 'Total', '=#ORDER_NO', '=#TOTAL + "!"']);
});

withKeys('rows, columns and controls come and go by menu and keyboard; what is gone is no longer edited', async () => {
  const { element, told } = await openReport();
  await choose(item(element, '=#ORDER_NO'), 'Add', 'Row');
  await choose(element.find('.report-table th')[2], 'Delete', 'Column');
  await choose(item(element, '=#TOTAL'), 'Copy');
  // Row 2 of the body is the one just added, after the group's header and the row with the fields.
  await choose(element.find('.report-table tbody tr').eq(2).children()[0], 'Paste');
  expect(cells(element).slice(2, 4)).toEqual(['=#ORDER_NO|=#TOTAL|.|.|.', '=#TOTAL|.|.|.|.']);
  expect(names(element)).toContain('value');
  // The pasted label is selected and goes with its row, so the grid has to turn to the properties
  // of the report, among them `pageSize`.
  await choose(element.find('.report-table tbody tr').eq(2).children()[1], 'Delete', 'Row');
  expect(names(element)).toContain('pageSize');
  await save(element);
  expect(told()).toBe('*.');

  const free = item(element, 'Orders');
  free.focus();
  // Each arrow moves by 10: from 10 and 20, one step right and two down give 20 and 40.
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowDown}');
  expect([free.style.left, free.style.top, told()]).toEqual(['20px', '40px', '*.*']);
  // Twelve more steps are 120 pixels; the label must stay in sight on its way down.
  await userEvent.keyboard('{ArrowDown}'.repeat(12));
  const { bottom } = element.find('.report-region')[0].getBoundingClientRect();
  expect(free.getBoundingClientRect().bottom).toBeLessThanOrEqual(bottom);
  await userEvent.keyboard('{Delete}');
  await answer(' ?', 'Delete');
  await until(() => $(document.activeElement as Element).is('.report-item')); // there the keyboard goes on
  item(element, '=#TOTAL').focus();
  // One step right reaches the empty third column, two steps up pass the group's header and end in
  // the table's header. Enter then opens the value for editing.
  await userEvent.keyboard('{ArrowRight}{ArrowUp}{ArrowUp}{Enter}');
  expect(cells(element)[0]).toBe('Order|Total|=#TOTAL|.|.');
  await until(() => $('dialog[open] textarea').val() === '=#TOTAL');
  $('dialog[open]').last().find('.dialog-close').trigger('click');
  await save(element);
  expect((await stored()).controls[0].header).toEqual([]);
});

withKeys('whoever deletes a table reads before which other one follows it', async () => {
  // `lines` names `orders` as its parent, so deleting `orders` has to bring the warning, and
  // deleting `lines` must not.
  const body = [
    { ...TABLE, id: 'orders' },
    { ...TABLE, id: 'lines', top: 300, parentObject: 'orders' },
  ];
  const { element } = await openReport({ ...REPORT, body });
  const tables = (): JQuery => element.find('.report-item:has(table)');
  tables()[0].focus();
  await userEvent.keyboard('{Delete}');
  await answer('It is still used here:lines: parentObject = orders', 'Cancel');
  tables()[1].focus();
  await userEvent.keyboard('{Delete}');
  // Waits until some message is there; otherwise the check that follows would pass simply because
  // nothing had appeared yet.
  await until(messages);
  expect(messages()).not.toContain('still used');
  await answer('Confirm', 'Delete');
  expect(tables()).toHaveLength(1);
});

withKeys('by keyboard the user goes from cell to cell, each with its menu, and marks several labels', async () => {
  const { element } = await openReport();
  element.find('.report-item:has(table)')[0].focus();
  // With Ctrl the arrows walk into the table and from cell to cell, and Enter opens the menu of
  // the cell reached. The keys of the next line choose in that menu; five columns instead of six
  // show that one was deleted.
  await userEvent.keyboard('{Control>}{ArrowDown}{ArrowRight}{ArrowRight}{/Control}{ArrowRight}{Enter}');
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowRight}{ArrowDown}{Enter}');
  expect(cells(element)[0]).toBe('Order|Total|.|.|.');
  item(element, 'Order').focus();
  // The space bar marks `Order`, Ctrl with the arrow goes on without losing the mark, and the
  // second space adds `Total`. Both then take the width typed in.
  await userEvent.keyboard(' {Control>}{ArrowRight} {/Control}');
  typeInto(gridOf(element), rowOf(element, 'width'), 1, '130');
  await save(element);
  expect((await stored()).controls[0].body[0].header.map(({ width }) => width)).toEqual([130, 130]);
});

withKeys('the toolbox offers the fields of the table that is selected now, and they lay themselves out', async () => {
  const { element } = await openReport();
  const folder = (): string => element.find('.designer-tool .tree-node:contains(PAYMENT)').text();
  const table = element.find('.item-drag')[0];
  // Slows the answers down, so that the fields of the table arrive after the selection has already
  // gone to another control.
  for (const [match, delay] of Object.entries({ getColumn: 200, getTable: 400 })) await tell('next', { match, delay });
  await userEvent.click(table);
  await userEvent.click(item(element, 'Orders'));
  await fetch('/design', { method: 'POST', body: new URLSearchParams({ type: 'schema', mode: 'getTable' }) }); // answered after the fields
  // The late fields belong to a table that is no longer selected, so the toolbox must not offer
  // them.
  expect(folder()).toBe('');
  await userEvent.click(table);
  await until(folder);
  const target = element.find('.report-table tbody tr').eq(1).children()[2];
  await drag(element.find('.designer-tool .tree-node:contains(PAYMENT)')[0], target);
  // Dropping a field fills two cells of the column: its name in the header and its value in the
  // row it was dropped on.
  expect(cells(element).slice(0, 3)).toEqual([
    'Order|Total|PAYMENT|.|.|.',
    '<b>\u00a0&\u00a0"客戶"|.|.|.|.|.',
    '=#ORDER_NO|=#TOTAL|=#PAYMENT|.|.|.',
  ]);
});

withKeys('what a folder of the toolbox shows once it is opened can be dragged, too', async () => {
  const { element } = await openReport();
  const tool = (name: string): Element => element.find(`.designer-tool .tree-node:contains(${name})`)[0];
  // `Today` is looked up after this, as it is there to be found once the folder is open.
  await userEvent.dblClick(tool('Variables'));
  await drag(tool('Today'), element.find('.report-band').last()[0], { targetPosition: { x: 300, y: 90 } });
  await until(() => item(element, '=$("today","yyyy/MM/dd")'));
});

withKeys('of two tables that lie over each other the selected one is in front and takes what is dropped', async () => {
  // The tops are just 40 apart, so the tables cover each other. The loop selects each in turn and
  // drops into its own last body row, which works if the selected one lies in front.
  const { element } = await openReport({ ...REPORT, body: [TABLE, { ...TABLE, id: 'Other', top: 60, groups: [] }] });
  const tables = element.find('.report-table');
  for (const [i, handle] of element.find('.item-drag').get().entries()) {
    await userEvent.click(handle);
    await drag(element.find('.designer-tool .tree-node:contains(Label)')[0], tables.eq(i).find('tbody tr').last().children()[4]);
    await until(() => tables.eq(i).find('tbody tr').last().children().eq(4).text());
  }
});

withKeys('a control whose properties could not be read is not added, and the user hears why', async () => {
  // The report arrives without the properties of labels, so adding one has to ask the server
  // first. That request is made to fail, and neither an item nor a `*` may be left behind.
  await tell('next', { match: 'mode=load', text: JSON.stringify({ controls: [], types: { report: [] } }) });
  const { element, told } = await open();
  await tell('next', { match: 'getProperty', status: 500, text: 'No sheet' });
  element.find('.designer-tool .tree-node:contains(Label)').trigger('dblclick');
  await answer('No sheet');
  expect([element.find('.report-item').length, told()]).toEqual([0, '']);
  const image = { x: 250, y: 90 };
  const line = element.find('.designer-tool .tree-node:contains(Label)')[0];
  // The second try gets a normal answer, because the failure was set for one request.
  await drag(line, element.find('.report-band')[1], { targetPosition: image });
  await until(() => element.find('.report-item').length);
  expect(document.activeElement).toBe(element.find('.report-item')[0]); // there the next key is meant
  const { width, height } = line.getBoundingClientRect();
  const { left, top } = element.find('.report-item').position();
  // The tool is held at its middle, so half its size is taken off the point of the drop, and the
  // result is rounded to the grid by `snap`.
  expect([left, top].map(Math.round)).toEqual([snap(image.x - width / 2), snap(image.y - height / 2)]);
  expect(told()).toBe('*');
});

// The table decides the way: the preview of `MOVEMENTS` is made as a job whose status is asked
// for, that of `ORDERS` comes with the answer.
it.each([
  ['at once', 'ORDERS', 'TOTAL'],
  ['as a job', 'MOVEMENTS', 'QUANTITY'],
])('the preview has the total of all rows: %s', async (way, table, field) => {
  const footer = [label(`=Sum("${field}")+" in all"`, 0, 0)];
  const { element, told } = await openReport({ ...REPORT, body: [{ ...TABLE, remoteName: `sOrders.${table}`, footer, groups: [] }] });
  editor('report', element, 'save', true);
  await until(() => $('dialog[open] iframe').length);
  const jobs = await sent('getPrintStatus');
  expect([told(), jobs.length > 0]).toEqual(['.', way === 'as a job']);
  // The database adds up the same column itself, so the total in the preview is checked against
  // all rows and not just those of one page.
  const [{ total }] = await tell<{ total: number }[]>('query', { sql: `select sum(${field}) total from ${table}` });
  const shown = await (await fetch($('dialog[open] iframe').prop('src'))).text();
  // Finds the number in front of the words from the footer and takes out the commas between
  // thousands, which `Number` could not read.
  expect(Number(/([\d.,-]+) in all/.exec(shown)?.[1].replace(/,/g, ''))).toBeCloseTo(total, 2);
});
