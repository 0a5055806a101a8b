// A table with details, its module and a page over both, made by what the console's wizards write.
import type { Frame, Page } from 'playwright';
import type { Control, Part } from '../../src/console/definition.ts';
import { type ColumnRecord, inOrder, type PageColumn, pageColumn } from '../../src/console/wizards/columns.ts';
import { fillPart } from '../../src/console/wizards/dataPage.ts';
import { moduleControls } from '../../src/console/wizards/serverPage.ts';

/**
 * Posts one form to `/design` and gives back its answer. `T` is a bare cast that nothing checks,
 * and a failed status becomes an error with the answer's text as its message. The relative address
 * needs a page whose context has a base URL.
 */
export async function design<T>(page: Page, type: string, mode: string, fields: Record<string, unknown> = {}): Promise<T> {
  // Strings go as they stand, so keys arrive as FIRM,PART without quotes, while objects and arrays
  // become JSON text.
  const text = (value: unknown): string => (typeof value === 'string' ? value : JSON.stringify(value));
  const form = Object.fromEntries(Object.entries({ type, mode, ...fields }).map(([name, value]) => [name, text(value)]));
  const answer = await page.request.post('/design', { form });
  const body = await answer.text();
  if (!answer.ok()) throw new Error(body);
  // Only a body that begins with a bracket or brace is parsed; an empty one, on which JSON.parse
  // would throw, stays a string.
  return (/^[[{]/.test(body) ? JSON.parse(body) : body) as T;
}

const column = (name: string, dataType: string) => ({ name, dataType, allowNull: true });

/** Suppliers with the parts that they deliver, and the module through which pages reach both. */
export async function makeModule(page: Page): Promise<void> {
  const firms = [
    column('NO', 'int'),
    column('NAME', 'nvarchar(40)'),
    column('SINCE', 'datetime'),
    column('REGION', 'int'),
    column('ACTIVE', 'bit'),
    column('NOTE', 'text'),
  ];
  const parts = [
    column('FIRM', 'int'),
    column('PART', 'int'),
    column('PRODUCT', 'int'),
    column('PRICE', 'decimal(10,2)'),
    column('REMARK', 'nvarchar(max)'),
  ];
  const create = (table: string, inserted: object[], keys: string) =>
    design(page, 'table', 'changeSchema', { changeType: 'create', table, columns: { inserted, updated: [], deleted: [] }, keys });
  // With both columns as the key, two suppliers can each have a part 1.
  await create('SUPPLIERS', firms, 'NO');
  await create('PARTS', parts, 'FIRM,PART');
  // The columns are read back from the server, so both tables must exist by now. Promise.all keeps
  // the order of the names, whichever answer comes first.
  const [suppliers, details] = await Promise.all(
    ['SUPPLIERS', 'PARTS'].map(async (id) => ({ id, columns: await design<{ id: string }[]>(page, 'schema', 'getTable', { id }) })),
  );
  const columns = details.columns.map((one) => ({ ...one, checked: one.id !== 'FIRM' })); // it ties them, and is read all the same
  const controls = moduleControls([{ ...suppliers, details: [{ id: details.id, columns, relation: { master: 'NO', detail: 'FIRM' } }] }]);
  // `makePage` reads its columns through this name, as in sSuppliers.PARTS, so the module has to
  // be stored before a page is made.
  await design(page, 'menu', 'add', { text: 'sSuppliers', menuType: 'server', overwrite: '', datas: { controls } });
}

const lookup = (editor: string, remoteName: string, valueField: string, textField: string): Partial<PageColumn> => ({
  ...{ editor, remoteName, valueField, textField, valueTitle: '', textTitle: '' },
});

export async function makePage(page: Page, kind: string, more: Record<string, Partial<PageColumn>> = {}): Promise<void> {
  // Takes the second template of the list; with fewer than two, the next line throws.
  const [, template] = await design<{ id: string }[]>(page, 'menu', 'getTemplate', { id: kind });
  const controls = await design<Control[]>(page, 'menu', 'loadTemplate', { id: template.id });
  const fill = async (part: Part, remoteName: string, changes: Record<string, Partial<PageColumn>>): Promise<void> => {
    const records = await design<ColumnRecord[]>(page, 'schema', 'getColumn', { remoteName });
    const columns = inOrder(records).map((record) => pageColumn(record, part === 'Master'));
    // Changes are found by field name, so one for a field that the table lacks has no effect.
    const changed = columns.map((one) => ({ ...one, ...changes[one.field] }));
    // Works on `controls` in place, which is why both parts are filled before the page is stored.
    fillPart(controls, part, { kind, remoteName, columns: changed });
  };
  // An entry in `more` replaces the whole entry of the same field: REGION with just a default of 3
  // would lose its lookup.
  await fill('Master', 'sSuppliers.SUPPLIERS', {
    NAME: { validate: true, query: 'normal' },
    REGION: { ...lookup(kind === 'client' ? 'combogrid' : 'combobox', 'sBasic.Region', 'RegionID', 'RegionDescription'), default: '2' },
    SINCE: { query: 'range' },
    ...more,
  });
  await fill('Detail', 'sSuppliers.PARTS', {
    FIRM: { validate: true }, // the link to the supplier, which nobody enters
    PRODUCT: lookup('combobox', 'sBasic.Products', 'ProductID', 'ProductName'),
  });
  // `openMade` finds the page by this caption, on its tile and, with %20 for the space, in the
  // frame's address.
  await design(page, 'menu', 'add', { text: 'Who delivers', menuType: kind, overwrite: '', datas: { controls } });
}

/** Opens the page from the menu of the app. */
export async function openMade(page: Page): Promise<Frame> {
  await page.goto('/index.html');
  await page.waitForFunction(() => localStorage.uuid);
  await page.fill('#user', 'demo');
  await page.fill('#password', 'demo');
  await page.click('#ok');
  for (const caption of ['New pages', 'Who delivers']) await page.locator('#main_menu .tile', { hasText: caption }).first().click();
  await page.frameLocator('#home iframe').locator('#dgMaster').waitFor();
  // The wait above makes sure that the frame has loaded its page; searched earlier, it might be
  // missing, and the cast would hide that.
  return page.frames().find((one) => one.url().includes('Who%20delivers')) as Frame;
}
