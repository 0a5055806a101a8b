// A record that is opened and confirmed without a change stays as it is, to the letter, whatever its columns hold.
import { readdirSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { commands } from '../../server/data/commands.ts';
import { type App, startApp, tell } from '../support/app.ts';

/**
 * Fills records with awkward but legal values, opens and confirms them in a real browser, and
 * compares the whole database before and after. The order is the same for all three kinds of page:
 * open the page, let makeStrange read from it which fields it checks and rewrite the others, take
 * a snapshot with everything, run a script inside the page that goes through the records, and take
 * a second snapshot. The scripts are kept as strings because they use the page's own jQuery
 * plugins, and they return how many records they confirmed.
 */
let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

type Row = Record<string, unknown>;
/**
 * Values are bound to the question marks and not written into the statement, so line breaks,
 * quotes and null arrive exactly as given.
 */
const query = (page: Page, sql: string, values: unknown[] = []): Promise<Row[]> => tell(page, 'query', { sql, values });

/**
 * Gives the rows of all tables by table name. The rowid is read as well, so a record that was
 * deleted and written again under another number also counts as a change.
 */
const everything = async (page: Page): Promise<Record<string, Row[]>> => {
  const tables = await query(page, "SELECT name FROM sqlite_master WHERE type = 'table'");
  const rows = await Promise.all(tables.map(async ({ name }) => [`${name}`, await query(page, `SELECT rowid, * FROM "${name}"`)]));
  return Object.fromEntries(rows);
};

/**
 * Matches a tag whose options begin with remoteName, and captures the two halves of that name:
 * 'sBasic.Customers' gives sBasic and Customers. Options that begin with anything else are not
 * found.
 */
const FORM = /class="[^"]*(?:bootstrap|semantic)-form[^"]*"[^>]*data-options="remoteName:'(\w+)\.(\w+)'/;
/** The addresses of the pages with a form, and what their first form shows. */
const samples = ['app/PVQ', 'server/pages/edition', 'server/pages/alternate'].flatMap((folder) =>
  readdirSync(folder).flatMap((file): [string, string][] => {
    // Skips the whole match and the first half and keeps the command. A file without such a form
    // gives an empty list, which flatMap drops. The paths are relative, so the tests must run from
    // the root of the project.
    const [, , command] = FORM.exec(readFileSync(`${folder}/${file}`, 'utf8')) ?? [];
    return command ? [[`/${folder.split('/').pop()}/${file}`, command]] : [];
  }),
);

/** What the first records hold, by the kind of the column. */
const STRANGE: Record<string, unknown>[] = [
  { TEXT: null, INTEGER: null, REAL: null, DATETIME_TEXT: null },
  { TEXT: '', INTEGER: 0, REAL: 0, DATETIME_TEXT: '2024-02-29T23:59:58' },
  { TEXT: `two\r\nlines\n "quoted" & 'so' <b>on</b> `, INTEGER: -1, REAL: 0.1 + 0.2, DATETIME_TEXT: '1899-12-30T00:00:00' },
  { TEXT: `${'long '.repeat(2000)}\t`, INTEGER: 2 ** 40, REAL: 1e-7, DATETIME_TEXT: '2100-01-01T00:00:00' },
];

/** The sample tables hold up to thousands of records, made alike. */
const ENOUGH = 8;

/**
 * A piece of script, not a whole one: makeStrange puts it between square brackets and evaluates it
 * in the page, which is why it consists of spread elements. The first yields fields that are
 * required or validated, the second the targets of formulas.
 */
const FIELDS = `
  ...$('.form-field').get().map((label) => $.parseOptions(label)).filter(({ required, validType }) => required || validType),
  ...$('.bootstrap-fieldonblur').get().flatMap((formulas) => $.parseOptions(formulas).columns)`;

/** Fields that the form checks or computes keep their values: it would rightly refuse them, or put them right. */
async function makeStrange(page: Page, command: string, fields = FIELDS): Promise<void> {
  // The command leads to the table behind it and to its keys. A name that is not in the list fails
  // right here.
  const { table, keys } = commands.find((one) => one.command === command) as (typeof commands)[number];
  // Asks the page that is open at the moment, so it must be loaded before this is called. Checked
  // fields carry their name in field, computed ones in targetField.
  const bound = (await page.evaluate(`[${fields}].map(({ field, targetField }) => field || targetField)`)) as string[];
  const columns = (await query(page, `SELECT name, type FROM pragma_table_info('${table}')`)) as { name: string; type: string }[];
  // Keys are left alone, since they identify the records and could not all take the same null or
  // empty value.
  const free = columns.filter(({ name }) => !keys.includes(name) && !bound.includes(name));
  // Fewer records keep the run short, as the scripts open them one by one.
  await query(page, `DELETE FROM ${table} WHERE rowid > ${ENOUGH}`);
  // One record for each set of strange values, four at most; the others keep their sample data.
  const rows = await query(page, `SELECT rowid id FROM ${table} LIMIT ${STRANGE.length}`);
  for (const [i, { id }] of rows.entries()) {
    // For free columns A and B this sets "A" = ?, "B" = ? and takes the rowid as the last value.
    const sql = `UPDATE ${table} SET ${free.map(({ name }) => `"${name}" = ?`).join(', ')} WHERE rowid = ?`;
    // The declared type of a column picks its value: in the third record an INTEGER becomes -1 and
    // a REAL 0.1 + 0.2, which is 0.30000000000000004 and shows any rounding on the way through the
    // form.
    await query(page, sql, [...free.map(({ type }) => STRANGE[i][type]), id]);
  }
}

/** Nobody is to be asked about a record that he has only opened or begun. */
const ASKS_NOTHING = `
  const asksNothing = () => {
    if (hasUnsaved()) throw new Error('Nobody has entered this: ' + JSON.stringify(form.form('getRow')));
  };
  const begin = async (insert) => {
    insert();
    await until(() => form.form('status') === 'inserted' && idle());
    asksNothing();
  };`;

/** Opens each record of the page's form in turn and confirms it, then begins a new one; gives how many there were. */
const confirmAll = `(async () => {
  const until = async (check) => {
    for (const start = Date.now(); !check(); await new Promise((done) => setTimeout(done, 10)))
      if (Date.now() - start > 20000) throw new Error(check + ': ' + $('.form-message, .ui.message, .modal.in').text().trim());
  };
  const idle = () => !$('.datagrid-mask, .loading-mask').length;
  const form = $('.bootstrap-form, .semantic-form').filter((_, one) => $(one).form('options').remoteName).first();
  const isOpen = () => form.is('.in, .visible.active');
  ${ASKS_NOTHING}
  const confirm = async () => {
    await until(() => form.form('status') === 'updated' && (!form.is('.modal') || isOpen()) && idle());
    await until(() => !form.find('.signature-box:empty').length);
    asksNothing();
    form.form('submit');
    await until(() => (form.form('status') === 'view' || (form.is('.modal') && !isOpen())) && idle());
    if ($.getParameter?.('p')) form.form('close'); // the form of a work item stays for what comes next
    await until(() => !isOpen() && idle());
  };
  const grid = form.form('getViewGrid');
  const opener = grid.length ? grid : form.form('getViewList');
  if (!opener.length) {
    await until(() => form.form('options').pageCount && idle());
    form.form('reload', 1);
    await until(idle);
    const { pageCount } = form.form('options');
    for (let page = 1; page <= pageCount; page++) {
      form.form('reload', page);
      await until(idle);
      form.form('edit_row');
      await confirm();
    }
    await begin(() => form.form('insert_row'));
    return pageCount;
  }
  const type = grid.length ? 'datagrid' : 'datalist';
  const count = () => opener[type]('getRows').length;
  await until(() => count() && idle());
  opener[type]('options').pageSize = 1000;
  opener[type]('load', type === 'datalist' || { page: 1 });
  await until(() => count() && idle());
  const all = count();
  for (let i = 0; i < all; i++) {
    await until(() => count() === all);
    opener[type]('edit_row', i);
    await confirm();
  }
  if (grid.length) await begin(() => grid.datagrid('insert_row'));
  return all;
})()`;

// The cases are collected when the file is loaded, and the address serves as the name of the test.
// In the scripts a condition that stays false for 20 seconds throws an error with its own source
// text, so a failure tells what was being waited for.
test.each(samples)(
  '%s',
  async (address, command) => {
    const page = await app.newPage({ user: 'demo' });
    await page.goto(address);
    await makeStrange(page, command);
    // Taken after the strange values are in, since these are what has to survive.
    const before = await everything(page);
    // The script raises the page size of the grid or list to 1000 and loads it again, which also
    // fetches the changed rows; without either, it turns the pages of the form itself. More than 3
    // means at least as many records as there are sets of strange values, so an empty list cannot
    // pass unnoticed.
    expect(await page.evaluate(confirmAll)).toBeGreaterThan(3);
    // The new record that the script may begin at the end is never submitted, so it must leave no
    // trace here either.
    expect(await everything(page)).toEqual(before);
  },
  120_000,
);

/** The same on a page made for phones: with the rows of its first grid, and with the details of the first of them. */
const confirmOnPhone = `(async () => {
  const until = async (check) => {
    for (const start = Date.now(); !check(); await new Promise((done) => setTimeout(done, 10)))
      if (Date.now() - start > 20000) throw new Error(check + ': ' + $('.ui-popup-active').text().trim());
  };
  const shown = () => $('.ui-page-active')[0];
  const open = async (grid, i) => {
    const from = shown();
    grid.datagrid('editRow', i);
    await until(() => shown() !== from && !$('.ui-loading').length && !$(shown()).find('.signature-box:empty').length);
    return from;
  };
  const confirm = async (from) => {
    $(shown()).find('.tarn-form').form('apply');
    await until(() => shown() === from && !$('.ui-loading').length);
  };
  const confirmAll = async (grid) => {
    const rows = () => grid.datagrid('getData').length;
    await until(rows);
    const all = rows();
    for (let i = 0; i < all; i++) await confirm(await open(grid, i));
    return all;
  };
  const [top, ...details] = $('.tarn-datagrid').get().map((grid) => $(grid));
  const counts = [await confirmAll(top)];
  const from = await open(top, 0);
  for (const detail of details) counts.push(await confirmAll(detail));
  await confirm(from);
  return counts;
})()`;

/**
 * The counterpart of FIELDS for phone pages, which keep their options in another attribute and
 * mark checked fields with validate.
 */
const CHECKED = `...$('[tarnic-options]').get().map((one) => $.parseOption(one.getAttribute('tarnic-options'))).filter(({ validate }) => validate)`;

// The first command belongs to the top grid of the page, the others to its detail grids in the
// order in which they appear there.
test.each([
  ['orders', ['ORDERS']],
  ['products', ['Products']],
  ['customers', ['Customers', 'CUSTOMER_ORDERS', 'CUSTOMER_VISITS']],
])(
  'on a phone: %s',
  async (name, tables) => {
    const page = await app.newPage({ user: 'demo' });
    await page.goto(`/mobile/${name}.html`);
    // CUSTOMER_ID is added to the fields to be spared: it ties orders and visits to a customer,
    // and a strange value would cut that tie.
    for (const command of tables) await makeStrange(page, command, `${CHECKED}, { field: 'CUSTOMER_ID' }`);
    // In SQLite a plain column beside MIN comes from the row that holds the minimum, so first is
    // the key of the customer whose name sorts first.
    const [{ first }] = await query(page, 'SELECT MIN(CompanyName), CustomerID first FROM Customers');
    // The script opens the details of the first customer only. With all orders and visits moved to
    // that one, the detail grids have enough rows to go through.
    if (name === 'customers') for (const table of ['ORDERS', 'VISITS']) await query(page, `UPDATE ${table} SET CUSTOMER_ID = ?`, [first]);
    const before = await everything(page);
    // The page was opened to learn its checked fields and may still show the old rows; it has to
    // load the changed ones.
    await page.reload();
    const counts = (await page.evaluate(confirmOnPhone)) as number[];
    // Compares one count per grid with one entry per command, so a missing or additional grid
    // fails as well as one with too few rows.
    expect(counts.map((count) => count > 3)).toEqual(tables.map(() => true));
    expect(await everything(page)).toEqual(before);
  },
  120_000,
);

/** The same at a desk: in the form of the page, with the rows below the record, or else in the list itself. */
const confirmAtDesk = `(async () => {
  const until = async (check) => {
    for (const start = Date.now(); !check(); await new Promise((done) => setTimeout(done, 10)))
      if (Date.now() - start > 20000) throw new Error(check + ': ' + $('.message-text, .field-message').text().trim() + $('.field-invalid').closest('td').html());
  };
  const idle = () => !$('.datagrid-mask, dialog.progress').length;
  const editRows = async (grid) => {
    const all = grid.datagrid('getRows').length;
    for (let i = 0; i < all; i++) {
      grid.datagrid('edit_row', i);
      await until(() => idle() && grid.datagrid('options').editIndex === i);
      let ended = false;
      grid.datagrid('end_edit', () => (ended = true));
      await until(() => ended && idle());
    }
    return all;
  };
  const form = $('.desktop-form').filter((_, one) => $(one).form('options').remoteName).first();
  const grid = form.length ? form.form('getViewGrid') : $('.desktop-datagrid').first();
  await until(idle);
  if (!form.length) {
    const all = await editRows(grid);
    grid.datagrid('submit');
    await until(idle);
    return all;
  }
  ${ASKS_NOTHING}
  const confirm = async () => {
    await until(() => form.form('status') === 'updated' && idle());
    asksNothing();
    for (const detail of form.form('getDetailGrid').get()) await editRows($(detail));
    form.form('submit');
    await until(() => form.form('status') === 'view' && idle());
  };
  const all = grid.length ? grid.datagrid('getRows').length : $('.pager').pager('options').total;
  for (let i = 0; i < all; i++) {
    if (!grid.length) form.form('reload', i + 1);
    await until(idle);
    if (grid.length) grid.datagrid('edit_row', i);
    else form.form('edit_row');
    await confirm();
  }
  await begin(() => (grid.length ? grid.datagrid('insert_row') : form.form('insert_row')));
  return all;
})()`;

/**
 * Fields with a lower limit count as checked here, because a value such as -1 would be refused.
 * The limit is compared with undefined so that a minimum of 0 is noticed too. The second part adds
 * the required columns of grids that are edited in place.
 */
const CHECKED_AT_DESK = `
  ...$('[textboxname]').get().filter((one) => [$.parseOptions(one)].some(({ required, validType, min }) => required || validType || min !== undefined))
    .map((one) => ({ field: one.getAttribute('textboxname') })),
  ...$('.desktop-datagrid').get().flatMap((grid) => $(grid).datagrid('getColumnFields').map((field) => $(grid).datagrid('getColumnOption', field)))
    .filter(({ editor }) => editor?.options?.required)`;

// A page that edits two tables names both commands, and each of them gets its strange values
// before the snapshot.
test.each([
  ['PVQOrders', ['ORDERS', 'ORDER_LINES']],
  ['customers', ['Customers']],
  ['employee', ['Employees']],
  ['products', ['Products']],
  ['movements', ['MOVEMENTS']],
])(
  'at a desk: %s',
  async (name, tables) => {
    const page = await app.newPage({ user: 'demo' });
    await page.goto(`/client/${name}.html`);
    for (const command of tables) await makeStrange(page, command, CHECKED_AT_DESK);
    const before = await everything(page);
    await page.reload();
    // With a form, the rows of its detail grids are opened and closed first and then submitted
    // together with the record; without one, the rows of the first grid are gone through and
    // submitted at once. The number returned counts the main records, not the detail rows.
    expect(await page.evaluate(confirmAtDesk)).toBeGreaterThan(3);
    expect(await everything(page)).toEqual(before);
  },
  120_000,
);
