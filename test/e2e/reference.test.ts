// What the reference gives authors to copy: its short pages store what is entered there, with the details, and its examples can be meant.
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { fillTag } from '../../scripts/tag.mjs';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/** Enters an order of that day for this customer with five pieces of the first product. Something in it is refused at first. */
const pages: [address: string, enter: (page: Page) => Promise<void>][] = [
  [
    '/PVQ/PVQSample.html',
    async (page) => {
      await page.getByRole('button', { name: 'Add', exact: true }).click();
      const form = page.getByRole('dialog', { name: 'Order' });
      await form.getByLabel('Customer').fill('ALDER');
      await form.getByLabel('Date', { exact: true }).fill('2024-05-03');
      // One character more than the remark may have: the first OK must be refused, and the alert
      // awaited below proves that it was.
      await form.getByLabel('Remark').fill('x'.repeat(201));
      await form.getByRole('button', { name: 'Add a line' }).click();
      await form.getByLabel('Product').fill('1');
      await form.getByLabel('Quantity').fill('5');
      await form.getByRole('button', { name: 'OK' }).click();
      await form.getByRole('alert').filter({ hasText: 'Remark' }).waitFor();
      await form.getByLabel('Remark').fill('by the reference');
      await form.getByRole('button', { name: 'OK' }).click();
      await form.waitFor({ state: 'hidden' });
      // The row in the list shows that the page has the new order, so the table is not read too
      // early.
      await page.getByRole('row', { name: 'Alder' }).first().waitFor();
    },
  ],
  [
    '/mobile/sample.html',
    async (page) => {
      // The list, the order and its line are separate pages within one document. Buttons such as
      // 'Insert' and 'OK' occur in more than one of them, so each is looked for within its own.
      const [orders, order, line] = ['#orders', '#order', '#line'].map((id) => page.locator(id));
      await page.setViewportSize({ width: 390, height: 844 });
      await orders.getByTitle('Insert').click();
      await order.getByRole('textbox', { name: 'Customer' }).click();
      await order.getByPlaceholder('Name or city').fill('alder');
      await order.getByPlaceholder('Name or city').press('Enter');
      await order.getByRole('link', { name: 'ALDER' }).click();
      // The date is entered with slashes here, yet the test expects 2024-05-03 in the table as for
      // the other pages.
      await order.getByRole('textbox', { name: 'Date' }).fill('2024/05/03');
      await order.getByLabel('Remark').fill('by the reference');
      await order.getByText('OK', { exact: true }).click();
      // The order is stored first without lines and then opened again from the list; only then is
      // a line added to it.
      await orders.getByRole('row', { name: 'Alder' }).getByTitle('Update').click();
      await order.getByTitle('Insert').click();
      await line.getByRole('textbox', { name: 'Product' }).click();
      await line.getByRole('link', { name: 'hammer' }).click();
      // The mistake of this page is a quantity of 0. Its message opens in a popup, which Escape
      // closes before the field can be filled again.
      await line.getByLabel('Quantity').fill('0');
      await line.getByText('OK', { exact: true }).click();
      await page.locator('#errorPopup').getByText('Quantity is not in range').waitFor();
      await page.keyboard.press('Escape');
      await line.getByLabel('Quantity').fill('5');
      await line.getByText('OK', { exact: true }).click();
      await order.getByRole('row', { name: 'hammer' }).waitFor();
    },
  ],
  [
    '/client/sample.html',
    async (page) => {
      // The keys are pressed one after another, each awaited, because the next one acts on
      // wherever the last has moved the focus.
      const press = async (...keys: string[]): Promise<void> => {
        for (const key of keys) await page.keyboard.press(key);
      };
      await page.setViewportSize({ width: 1280, height: 800 });
      await page.getByRole('row', { name: 'Bauer' }).first().waitFor();
      await press('Tab', 'Enter'); // the first button
      const form = page.getByRole('dialog', { name: 'Order' });
      await form.getByText('There are no rows.').waitFor();
      // From here on no field is named: the text goes to whatever has the focus, so the order of
      // customer, date and remark in the form matters.
      await page.keyboard.type('ALDER');
      // Selecting everything first makes the typing replace what the date field may already hold.
      await press('Tab', 'Control+a');
      await page.keyboard.type('2024-05-03');
      await press('Tab');
      await page.keyboard.type('x'.repeat(201));
      await press('Tab', 'Enter'); // a line for an order that is in order: the keyboard goes to what is wrong
      await form.getByText('200').waitFor();
      // The focus is back in the remark by now, so this replaces the 201 characters. The same Tab
      // and Enter that were refused before then add the line.
      await press('Control+a');
      await page.keyboard.type('by the reference');
      await press('Tab', 'Enter');
      await page.keyboard.type('1');
      await press('Tab', 'Control+a');
      await page.keyboard.type('5');
      // The key saves the whole form from within the quantity, without a button.
      await press('Control+s');
      await page.getByRole('row', { name: 'by the reference' }).waitFor();
      await form.waitFor({ state: 'hidden' });
    },
  ],
];

/** What the console tells the author meanwhile. */
function listen(page: Page): string[] {
  // The caller gets this array at once and it goes on filling, so `listen` must be called before
  // the page is opened, and its content read only after something has happened.
  const said: string[] = [];
  // Plain log messages are left out, since only warnings and errors tell that something is wrong.
  page.on('console', (message) => void (['warning', 'error'].includes(message.type()) && said.push(message.text())));
  return said;
}

test.each(pages)('%s stores a record with its details', async (address, enter) => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  const said = listen(page);
  await page.goto(address);
  await enter(page);
  // The record is found by its remark, the one text that all three pages enter alike. The day is
  // cut to ten characters, so a time stored behind it does not matter.
  const sql = `SELECT o.CUSTOMER_ID, SUBSTR(o.ORDER_DATE, 1, 10) AS DAY, l.PRODUCT_ID, l.QUANTITY, l.AMOUNT, o.TOTAL
    FROM ORDERS o JOIN ORDER_LINES l ON l.ORDER_NO = o.ORDER_NO WHERE o.REMARK = 'by the reference'`;
  // Five pieces at 18.50 make 92.50, and as this is the only line, the total of the order is the
  // same.
  const sums = { AMOUNT: 92.5, TOTAL: 92.5 };
  expect(await tell(page, 'query', { sql })).toEqual([{ CUSTOMER_ID: 'ALDER', DAY: '2024-05-03', PRODUCT_ID: 1, QUANTITY: 5, ...sums }]);
  // The mistakes made on purpose must not reach the console either: they are matters for the user,
  // not for the author.
  expect(said).toEqual([]);
});

/** The controls among the examples of a chapter, in blocks and within sentences. */
function examplesOf(title: string): string[] {
  // The chapter runs from its heading to the next one of the same level. A title that is not in
  // the document makes `split` give one piece only, and the test fails here.
  const chapter = readFileSync('docs/controls.md', 'utf8').split(`## ${title}\n`)[1].split('\n## ')[0];
  // The pattern finds fenced blocks of HTML as well as controls quoted within a sentence. The
  // first find is set aside, as it is the frame of a whole page and no control to put into one.
  const [_page, ...examples] = [...chapter.matchAll(/```html\n([\s\S]*?)```|`(<[^`]*class="[^"]*(?:bootstrap|tarn|desktop)-[^`]*)`/g)];
  // Each match fills just one of the two groups, the other is undefined.
  return examples.map(([, block, inline]) => block ?? inline);
}

type Family = [title: string, address: string, tag: string, isField: RegExp, body: (fields: string[], others: string[]) => string];

/** Each page misspells an option beside the examples: as soon as the console tells that, it has read them all. */
const families: Family[] = [
  [
    "The app's pages",
    '/PVQ/examples.html',
    '<script src="../scripts/page.js"></script>',
    /form-control/,
    (fields, others) => {
      // Each field gets the label and the editor that surround it in a form of this family.
      const field = (control: string): string => `<div><label class="form-field"></label></div><div class="form-editor">${control}</div>`;
      // `pagesize` is the misspelled option. The test expects a single message, and that about
      // this word, so each body must contain it exactly once.
      return `<div id="dfOrder" class="bootstrap-form">${fields.map(field).join('')}${field('<input class="form-control" name="TOTAL">')}</div>
        <table class="bootstrap-datagrid" data-options="pagesize:1"><thead><tr></tr></thead></table>${others.join('')}`;
    },
  ],
  [
    'Pages for phones',
    '/mobile/examples.html',
    '<script src="../scripts/page.js" data-page="mobile"></script>',
    /tarnic-options="field:/,
    (fields, others) => `<div data-role="page" id="rows"><table class="tarn-datagrid" tarnic-options="remoteName:'sOrders.ORDERS',
        tableName:'ORDERS',pagesize:1,editPage:'#order',onLoadSuccess:open"></table>${others.join('')}</div>
      <div data-role="page" id="order"><div class="tarn-form" tarnic-options="remoteName:'sOrders.ORDERS',tableName:'ORDERS'">${fields.join('')}</div>
      </div><script>function open() { $(this).datagrid('insertRow'); }</script>`,
  ],
  [
    'Pages for the desk',
    '/client/examples.html',
    '<script src="../scripts/page.js" data-page="desktop"></script>',
    /<input class="desktop-/,
    (fields, others) => `<table id="rows" class="desktop-datagrid" data-options="pagesize:1,data:[]"></table>
      <form class="desktop-form">${fields.join('')}</form>${others.filter((one) => !/^<t[hd]|region:|^<div data/.test(one)).join('')}
      <script>find = printIt = choose = plan = turn = () => undefined</script>`,
  ],
];

test.each(families)('%s: the examples work as they stand', async (title, address, tag, isField, bodyOf) => {
  // Fields have to stand inside a form, while the other examples go beside it; the pattern of the
  // family tells them apart.
  const examples = examplesOf(title);
  const fields = examples.filter((one) => isField.test(one));
  // The page for the desk drops some of the others, such as bare table cells, which cannot stand
  // alone. These still count in the number of examples checked at the end.
  const body = bodyOf(
    fields,
    examples.filter((one) => !fields.includes(one)),
  );
  const page = await app.newPage({ user: 'demo', locale: 'en-US' });
  const said = listen(page);
  // No such file is needed on the server, as the answer is made here. The address still matters:
  // '../scripts/page.js' is resolved against it. The script tag comes after the examples, so they
  // are in the document when it runs.
  await page.route(`**${address}`, (route) =>
    route.fulfill({ contentType: 'text/html', body: `<!doctype html><body>${fillTag(body + tag)}` }),
  );
  await page.goto(address);
  await expect.poll(() => said.length).toBeGreaterThan(0);
  // A first message does not mean that it was the last, so requests still under way are awaited
  // before the messages are compared.
  await page.waitForLoadState('networkidle');
  expect(said).toEqual([expect.stringContaining('"pagesize"')]);
  // If the pattern found hardly anything in the document, there would be nothing to complain about
  // and the test would pass; this number prevents that.
  expect(examples.length).toBeGreaterThan(20);
});
