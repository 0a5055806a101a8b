// From a table to running pages, by what the console's wizards write: opened from the app's menu, on a phone and at a desk.
import type { Frame, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Control } from '../../src/console/definition.ts';
import { type ColumnRecord, inOrder, type PageColumn, pageColumn } from '../../src/console/wizards/columns.ts';
import { fillPart, type Part } from '../../src/console/wizards/dataPage.ts';
import { moduleControls } from '../../src/console/wizards/serverPage.ts';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

async function design<T>(page: Page, type: string, mode: string, fields: Record<string, unknown> = {}): Promise<T> {
  const text = (value: unknown): string => (typeof value === 'string' ? value : JSON.stringify(value));
  const form = Object.fromEntries(Object.entries({ type, mode, ...fields }).map(([name, value]) => [name, text(value)]));
  const answer = await page.request.post('/design', { form });
  const body = await answer.text();
  if (!answer.ok()) throw new Error(body);
  return (/^[[{]/.test(body) ? JSON.parse(body) : body) as T;
}

const column = (name: string, dataType: string) => ({ name, dataType, allowNull: true });

/** Suppliers with the parts that they deliver, and the module through which pages reach both. */
async function makeModule(page: Page): Promise<void> {
  const firms = [column('NO', 'int'), column('NAME', 'nvarchar(40)'), column('SINCE', 'datetime'), column('REGION', 'int')];
  const parts = [column('FIRM', 'int'), column('PART', 'int'), column('PRODUCT', 'int'), column('PRICE', 'decimal(10,2)')];
  const create = (table: string, inserted: object[], keys: string) =>
    design(page, 'table', 'changeSchema', { changeType: 'create', table, columns: { inserted, updated: [], deleted: [] }, keys });
  await create('SUPPLIERS', firms, 'NO');
  await create('PARTS', parts, 'FIRM,PART');
  const [suppliers, details] = await Promise.all(
    ['SUPPLIERS', 'PARTS'].map(async (id) => ({ id, columns: await design<{ id: string }[]>(page, 'schema', 'getTable', { id }) })),
  );
  const controls = moduleControls([{ ...suppliers, details: [{ ...details, relation: { master: 'NO', detail: 'FIRM' } }] }]);
  await design(page, 'menu', 'add', { text: 'sSuppliers', menuType: 'server', overwrite: '', datas: { controls } });
}

const lookup = (editor: string, remoteName: string, valueField: string, textField: string): Partial<PageColumn> => ({
  ...{ editor, remoteName, valueField, textField, valueTitle: '', textTitle: '' },
});

async function makePage(page: Page, kind: string): Promise<void> {
  const [, template] = await design<{ id: string }[]>(page, 'menu', 'getTemplate', { id: kind });
  const controls = await design<Control[]>(page, 'menu', 'loadTemplate', { id: template.id });
  const fill = async (part: Part, remoteName: string, changes: Record<string, Partial<PageColumn>>): Promise<void> => {
    const records = await design<ColumnRecord[]>(page, 'schema', 'getColumn', { remoteName });
    const columns = inOrder(records).map((record) => pageColumn(record, part === 'Master'));
    const changed = columns.map((one) => ({ ...one, ...changes[one.field] }));
    fillPart(controls, part, { kind, remoteName, columns: changed });
  };
  await fill('Master', 'sSuppliers.SUPPLIERS', {
    NAME: { validate: true, query: 'normal' },
    REGION: { ...lookup(kind === 'client' ? 'combogrid' : 'combobox', 'sBasic.Region', 'RegionID', 'RegionDescription'), default: '2' },
    SINCE: { query: 'range' },
  });
  await fill('Detail', 'sSuppliers.PARTS', {
    FIRM: { grid: false },
    PRODUCT: lookup('combobox', 'sBasic.Products', 'ProductID', 'ProductName'),
  });
  await design(page, 'menu', 'add', { text: 'Who delivers', menuType: kind, overwrite: '', datas: { controls } });
}

/** Opens the page from the menu of the app. */
async function openMade(page: Page): Promise<Frame> {
  await page.goto('/index.html');
  await page.waitForFunction(() => localStorage.uuid);
  await page.fill('#user', 'demo');
  await page.fill('#password', 'demo');
  await page.click('#ok');
  for (const caption of ['New pages', 'Who delivers']) await page.locator('#main_menu .tile', { hasText: caption }).first().click();
  await page.frameLocator('#home iframe').locator('#dgMaster').waitFor();
  return page.frames().find((one) => one.url().includes('Who%20delivers')) as Frame;
}

test.each([
  ['client', { width: 1280, height: 860 }],
  ['bootstrap', { width: 390, height: 844 }],
  ['semantic', { width: 1280, height: 860 }],
])('a supplier with a part is stored from a new page: %s', async (kind, viewport) => {
  const page = await app.newPage({ locale: 'en-US', viewport, user: 'demo' });
  page.setDefaultTimeout(20000);
  const faults: string[] = [];
  page.on('console', (message) => message.type() !== 'log' && faults.push(message.text()));
  await makeModule(page);
  await makePage(page, kind);
  const frame = await openMade(page);
  await frame.getByRole('button', { name: 'Add' }).first().click();
  const form = frame.locator('#dfMaster');
  await form.locator('[name=NAME]').fill("Kaj's <Søn>");
  await form.locator('[name=SINCE]').fill('2026-03-04');
  await form.getByRole('button', { name: 'Add' }).click();
  const line = form.locator('#dgDetail tbody tr').first();
  await line.locator('select').selectOption({ label: 'Jigsaw 650 W' });
  await line.locator('input[type=number]').fill('12.5');
  await tell(page, 'expire'); // the page renews the session by itself
  await form.getByRole('button', { name: 'OK' }).click();
  await form.waitFor({ state: 'hidden' });
  const sql =
    'SELECT NO, NAME, SINCE, REGION, PART, ProductName, PRICE FROM SUPPLIERS JOIN PARTS ON FIRM = NO JOIN Products ON ProductID = PRODUCT';
  expect(await tell(page, 'query', { sql })).toEqual([
    { NO: 1, NAME: "Kaj's <Søn>", SINCE: '2026-03-04T00:00:00', REGION: 2, PART: 1, ProductName: 'Jigsaw 650 W', PRICE: 12.5 },
  ]);
  expect(await frame.locator('#dgMaster tbody').innerText()).toContain("Kaj's <Søn>");
  expect(faults.filter((text) => !text.includes('status of 500'))).toEqual([]); // the requests of the ended session
});
