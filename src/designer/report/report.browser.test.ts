import { beforeEach, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { idle, openEditor, resetServer, typeInto } from '../../../test/support/console';
import { withKeys } from '../../../test/support/keys';
import { tell } from '../../../test/support/tell';
import { editor } from '../support/control';
import '../../../app/styles/design.css';
import '../../bundles/consolereport';
import '../../bundles/consoledesigner';

type Item = Record<string, unknown>;
const label = (value: string, row: number, column: number): Item => ({ type: 'label', value, width: 100, row, column });

const TABLE = {
  ...{ type: 'table', id: 'Master', remoteName: 'sOrders.ORDERS', showFooter: true, note: 'of somebody else', left: 0, top: 20 },
  header: [label('Order', 0, 0), label('Total', 0, 1)],
  body: [label('=#ORDER_NO', 0, 0), label('=#TOTAL', 0, 1)],
  footer: [label('=Sum("TOTAL")', 0, 1)],
  groups: [{ field: 'CUSTOMER_ID', showHeader: true, row: [label('=Sum("TOTAL")', 0, 1)], header: [label('<b> & "客戶"', 0, 0)] }],
};
const REPORT = {
  ...{ type: 'report', layout: 'portrait', pageSize: 'A4', margin: 20 },
  header: [{ type: 'label', value: 'Orders', width: 200, font: 'bold underline 20px Arial', left: 10, top: 20 }],
  body: [TABLE],
  footer: [{ type: 'image', left: 30, top: 40 }],
};

const stored = async (): Promise<{ controls: (typeof REPORT)[] }> => {
  const [{ CONTENT }] = await tell<{ CONTENT: string }[]>('query', { sql: `select CONTENT from PAGES where ID = 'r'` });
  return JSON.parse(CONTENT);
};

const open = () => openEditor('report', { id: 'r', type: 'report' });

async function openReport(report: object = REPORT) {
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

const item = (element: JQuery, words: string): HTMLElement =>
  element.find('.report-item:not(:has(table))').filter((_, one) => one.textContent?.trim() === words.replace(/ /g, '\u00a0'))[0];
const cells = (element: JQuery): string[] =>
  element
    .find('.report-table tr')
    .get()
    .map((row) => [...(row as HTMLTableRowElement).cells].map((cell) => cell.textContent || '.').join('|'));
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

it('a report that nobody has changed is stored as it was; what is changed looks the same when it is opened again', async () => {
  const { element, told } = await openReport();
  await save(element);
  expect(await stored()).toEqual({ controls: [REPORT] });
  expect(told()).toBe('.');
  await drag(item(element, '=#TOTAL'), element.find('.report-table tbody tr').eq(1).children()[4]);
  await drag(item(element, 'Order'), item(element, 'Total'));
  await drag(item(element, 'Orders'), element.find('.report-band')[0], { targetPosition: { x: 300, y: 80 } });
  expect(cells(element).slice(0, 3)).toEqual(['Total|Order|.|.|.|.', '<b>\u00a0&\u00a0"客戶"|.|.|.|.|.', '=#ORDER_NO|.|.|.|=#TOTAL|.']);
  await save(element);
  expect(told()).toBe('.*.');
  const former = looks(element);
  expect(looks((await open()).element)).toEqual(former);
});

withKeys('one value goes to all marked labels; an id only to its own table; what goes with its row leaves the grid', async () => {
  const { element } = await openReport();
  const grid = element.find('.region-east .datagrid-view');
  const rowOf = (name: string): number => grid.find('tbody > tr').index(grid.find(`tr:has([title="${name}"])`));
  await userEvent.click(item(element, 'Order'));
  await userEvent.keyboard('{Control>}');
  await userEvent.click(item(element, '=#ORDER_NO'));
  await userEvent.click(item(element, '=#TOTAL'));
  await userEvent.keyboard('{/Control}');
  typeInto(grid, rowOf('width'), 1, '130');
  await save(element);
  const [{ body }] = (await stored()).controls;
  const widths = [...body[0].header, ...body[0].body].map(({ width }) => width);
  expect(widths).toEqual([130, 100, 130, 130]);
});
