// From a table to running pages, by what the console's wizards write: opened from the app's menu, on a phone and at a desk.
import type { Locator } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';
import { design, makeModule, makePage, openMade } from '../support/made.ts';

/**
 * One running app serves all tests here; each test opens its own page on it. The close uses "?."
 * because app is still unset when the start has failed.
 */
let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

// Each row names the kind of page to make and the size of the window. The kind is also the "%s" of
// the title.
test.each([
  ['client', { width: 1280, height: 860 }],
  ['bootstrap', { width: 390, height: 844 }],
  ['semantic', { width: 1280, height: 860 }],
])('a supplier with a part is stored from a new page: %s', async (kind, viewport) => {
  const page = await app.newPage({ locale: 'en-US', viewport, user: 'demo' });
  page.setDefaultTimeout(20000);
  const faults: string[] = [];
  // Everything the console gets except plain logs is kept, warnings as well as errors, and is
  // compared with an empty list at the end.
  page.on('console', (message) => message.type() !== 'log' && faults.push(message.text()));
  await makeModule(page);
  await makePage(page, kind);
  const frame = await openMade(page);
  await frame.getByRole('button', { name: 'Add' }).first().click();
  const form = frame.locator('#dfMaster');
  // Only the windows of 1280 pixels pass this check; the one of 390 skips it. It has to come
  // before the first fill, which would itself put the focus on NAME.
  if (viewport.width > 1000) await expect.poll(() => frame.evaluate(() => document.activeElement?.getAttribute('name'))).toBe('NAME');
  // The apostrophe, the angle brackets and the ø each need care in SQL, in markup or in transport.
  // The name is read back from the table and from the grid.
  await form.locator('[name=NAME]').fill("Kaj's <Søn>");
  await form.locator('[name=SINCE]').fill('2026-03-04');
  await form.locator('[name=ACTIVE]').check();
  await form.getByRole('button', { name: 'Add' }).click();
  const line = form.locator('#dgDetail tbody tr').first();
  await line.locator('select').selectOption({ label: 'Jigsaw 650 W' });
  await line.locator('input[type=number]').fill('12.5');
  await line.locator('textarea').fill('sharp\nblades');
  // The session ends while the filled form is still unsaved, so it is the OK below that meets it.
  await tell(page, 'expire'); // the page renews the session by itself
  await form.getByRole('button', { name: 'OK' }).click();
  await form.waitFor({ state: 'hidden' });
  const sql =
    'SELECT NO, NAME, SINCE, REGION, ACTIVE, PART, ProductName, PRICE, REMARK FROM SUPPLIERS JOIN PARTS ON FIRM = NO JOIN Products ON ProductID = PRODUCT';
  // The exact comparison also proves that one press stored one row. NO, REGION and PART are not
  // typed anywhere above, so their values must have come without the user.
  expect(await tell(page, 'query', { sql })).toEqual([
    {
      NO: 1,
      NAME: "Kaj's <Søn>",
      SINCE: '2026-03-04T00:00:00',
      REGION: 2,
      ACTIVE: 1,
      PART: 1,
      ProductName: 'Jigsaw 650 W',
      PRICE: 12.5,
      REMARK: 'sharp\nblades',
    },
  ]);
  expect(await frame.locator('#dgMaster tbody').innerText()).toContain("Kaj's <Søn>");
  expect(await frame.locator('#dgMaster tbody .format-checkbox').isChecked()).toBe(true);
  expect(faults.filter((text) => !text.includes('status of 500'))).toEqual([]); // the requests of the ended session
});

test('a search finds the rows of its last day, and an untouched switch asks for nothing; a note keeps its lines', async () => {
  const page = await app.newPage({ locale: 'en-US', user: 'demo' });
  page.setDefaultTimeout(20000);
  await makeModule(page);
  await makePage(page, 'bootstrap', { ACTIVE: { query: 'normal' } });
  // The times lie on both sides of a midnight, 23:59:59 and 00:00:00, and ACTIVE has all three
  // states: 1, NULL and 0.
  const sql =
    "INSERT INTO SUPPLIERS (NO, NAME, SINCE, ACTIVE) VALUES (1, 'Early', '2026-03-04T08:30:00', 1), (2, 'None', '2026-03-04T23:59:59', NULL), (3, 'Late', '2026-03-05T00:00:00', 0)";
  await tell(page, 'query', { sql });
  const frame = await openMade(page);
  await design(page, 'solution', 'set', { value: 'SOLUTION2' }); // the page stays in its own
  // A row with none of the three names gives undefined, so an unexpected row makes the comparison
  // fail instead of being passed over.
  const names = async () => (await frame.locator('#dgMaster tbody tr').allInnerTexts()).map((text) => /Early|None|Late/.exec(text)?.[0]);
  // Opens the query form, lets the caller fill it in and sends it. Waiting until it is hidden
  // keeps the next search from meeting the old form.
  const search = async (work: (query: Locator) => Promise<void>): Promise<void> => {
    await frame.getByRole('button', { name: 'Query' }).first().click();
    const query = frame.locator('#dgMasterqueryObj');
    await work(query);
    await query.getByRole('button', { name: 'Query' }).click();
    await query.waitFor({ state: 'hidden' });
  };
  // A bare date as the upper end has to include its whole day: 23:59:59 is found, the midnight
  // after it is not. The switch is left alone, so the row with NULL comes too.
  await search((query) => query.getByLabel('SINCE to').fill('2026-03-04'));
  await expect.poll(names).toEqual(['Early', 'None']);
  // The date is emptied first, or it would still shut out the third row. Two clicks bring the
  // switch back to off, but now it has been touched: it asks for 0 and leaves out both 1 and NULL.
  await search(async (query) => {
    await query.getByLabel('SINCE to').fill('');
    await query.getByRole('switch').click();
    await query.getByRole('switch').click();
  });
  await expect.poll(names).toEqual(['Late']);
  // The search has left one row, so this locator matches a single button; with more rows
  // Playwright would refuse the click.
  await frame.locator('#dgMaster [command=edit_row]').click();
  const form = frame.locator('#dfMaster');
  await form.locator('[name=NOTE]').fill('one\ntwo');
  await form.getByRole('button', { name: 'OK' }).click();
  await form.waitFor({ state: 'hidden' });
  expect(await tell(page, 'query', { sql: 'SELECT NOTE FROM SUPPLIERS WHERE NO = 3' })).toEqual([{ NOTE: 'one\ntwo' }]);
  // a long one leaves the other rows in sight
  await tell(page, 'query', { sql: "UPDATE SUPPLIERS SET NOTE = replace(hex(zeroblob(500)), '0', 'long <b> ')" });
  // The statement went past the page, so the grid has to be told to read its rows again.
  await frame.evaluate(() => $('#dgMaster').datagrid('load'));
  await frame.locator('#dgMaster tbody tr', { hasText: 'long <b> long' }).waitFor();
  // 500 zero bytes are 1000 zeros in hex, and each becomes nine characters: a note of 9000, which
  // must still fit into a row of less than 120 pixels.
  expect((await frame.locator('#dgMaster tbody tr').boundingBox())?.height).toBeLessThan(120);
});

test.each([
  ['NAVIGATOR_MODE=1&XomlName=Order.xoml&FLNAVIGATOR_MODE=0', ['Submit', 'draft', 'Cancel']],
  ['NAVIGATOR_MODE=1', ['Cancel', 'OK']],
])('a page starts the flow that its entry in the menu names: %s', async (ITEMPARAM, buttons) => {
  const page = await app.newPage({ locale: 'en-US', user: 'demo' });
  page.setDefaultTimeout(20000);
  await makeModule(page);
  await makePage(page, 'bootstrap');
  const entry = { CAPTION0: 'Who delivers', FORM: 'Who delivers', MODULETYPE: 'B', ITEMPARAM };
  const folder = { CAPTION0: 'New pages', MENUID: '' };
  // Saves one new row of the menu table and gives back the server's answer, whose inserted rows
  // carry their MENUID.
  const add = (inserted: object) =>
    design<{ inserted: { MENUID: string }[] }[]>(page, 'security', 'save', {
      command: 'MENUS',
      datas: [{ table: 'MENUS', inserted: [inserted], updated: [], deleted: [] }],
    });
  // The folder is sent with an empty MENUID and has to be stored first: the entry needs the number
  // from the answer as its PARENT.
  const [{ inserted }] = await add(folder);
  await add({ ...entry, PARENT: inserted[0].MENUID });
  const frame = await openMade(page);
  const form = frame.locator('#dfMaster');
  // Only the plain page needs a press on Add. With a flow in ITEMPARAM the form must open by
  // itself, or the wait below runs out.
  if (buttons.includes('OK')) await frame.getByRole('button', { name: 'Add' }).first().click();
  await form.waitFor();
  await expect.poll(() => form.locator('.modal-footer button:visible').allInnerTexts()).toEqual(buttons);
});
