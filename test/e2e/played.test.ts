// A user played at random: whatever he does by keyboard and mouse, and however late the server answers, what he has meant is stored.
import type { Frame, Page } from 'playwright';
import { afterAll, beforeAll, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';
import { type Line, type List, startPlayer, UNKNOWN, until } from '../support/player.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
// If the app never started, `app` is still undefined; the `?.` keeps a second error here from
// joining the real one.
afterAll(() => app?.close());

/**
 * `PLAYED=500 SEED=7 npx vitest run --project e2e test/e2e/played.test.ts` makes 500 changes in each place, in games of 12, of which the first has
 * this seed. Each can be played again by its own. With `DELAY=0` the server answers at once, and never fails.
 */
const CHANGES = 12;
const { PLAYED = CHANGES, SEED = 1, DELAY = 1500 } = process.env;
/**
 * The number of games is rounded up: 500 / 12 gives 42, so SEED=7 plays the seeds 7 to 48, and
 * with no settings there is one game with seed 1. `Number()` is needed because the environment
 * holds text, and '7' + 1 would be '71'.
 */
const SEEDS = Array.from({ length: Math.ceil(Number(PLAYED) / CHANGES) }, (_, i) => Number(SEED) + i);

const ORDER = 24150;
const query = <T = Line>(page: Page, sql: string): Promise<T[]> => tell(page, 'query', { sql });
/** `REST` is what the order's total differs by from its lines. */
const LINES = `select PRODUCT_ID, QUANTITY, PRICE, AMOUNT, round(TOTAL - sum(AMOUNT) over (), 2) REST
  from ORDER_LINES join ORDERS using (ORDER_NO) where ORDER_NO = ${ORDER} order by LINE_NO`;
/**
 * Twelve movements are compared at the end. The row pressed to save them, `nth=13`, is the
 * fourteenth and so is none of them.
 */
const MOVEMENTS = 'select WAREHOUSE, QUANTITY, PRICE, AMOUNT, NOTE from MOVEMENTS order by MOVE_NO limit 12';
/**
 * Entries carry no amount, so the expected one is worked out from what was entered: 7 pieces at
 * 2.35 give 16.45. A price of null counts as 0, and so does its amount.
 */
const withAmount = (line: Line): Line => ({ ...line, AMOUNT: Math.round(Number(line.QUANTITY) * Number(line.PRICE) * 100) / 100 });

async function openTab(page: Page, title: string): Promise<Frame> {
  await page.locator('#menu').getByRole('treeitem', { name: title, exact: true }).first().click();
  // Panels of tabs opened before may still be in the page, so the frame is taken from the one
  // panel that is not hidden.
  const frame = await page.locator('#tabMain > .tab-panel:not([hidden]) > iframe').elementHandle();
  return (await frame?.contentFrame()) as Frame;
}

/**
 * The order gets eight equal lines with an amount of 1 each and a total of 8, so that `REST`
 * starts at 0 and any later difference comes from the game.
 */
async function openOrder(page: Page): Promise<List> {
  await query(page, `delete from ORDER_LINES where ORDER_NO = ${ORDER}`);
  const values = Array.from({ length: 8 }, (_, i) => `(${ORDER}, ${i + 1}, 20, 1, 1, 1)`);
  // In the template the array becomes text with commas between its items, which is the form SQL
  // wants for several rows.
  await query(page, `insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID, QUANTITY, PRICE, AMOUNT) values ${values}`);
  await query(page, `update ORDERS set TOTAL = 8 where ORDER_NO = ${ORDER}`);
  // The columns are renamed to those of a line, so that a product can be returned as an entry just
  // as it is.
  const products = await query(page, 'select ProductID PRODUCT_ID, UnitPrice PRICE from Products');
  const frame = await openTab(page, 'Orders');
  await frame.locator('#orders tbody td', { hasText: `${ORDER}` }).dblclick();
  await frame.locator('#lines tbody tr').nth(7).waitFor();
  const isIn = (status: string) => (): Promise<boolean> => frame.evaluate(`$('#order').form('status') === '${status}'`);
  // That the eighth line is shown does not mean the form can be changed yet; the game waits for
  // its status. The same check with 'view' tells later that the order is saved.
  await until(isIn('updated'));
  return {
    title: 'Orders',
    frame,
    rows: '#lines tbody tr',
    columns: { PRODUCT_ID: 0, QUANTITY: 1, PRICE: 2 },
    lines: await query(page, LINES),
    // `draw(n)` has to give a whole number from 0 to n - 1, as it is used as an index below.
    // Quantities and prices thus run from 2 to 98 and differ from the 1 that each line starts
    // with.
    entry(field, line, draw) {
      if (field !== 'PRODUCT_ID') return { [field]: 2 + draw(97) };
      // About one product in twenty is one that does not exist, and then there is no price to
      // expect. A line that already has it gets a real product instead, so that the entry is a
      // change.
      if (!draw(20) && line.PRODUCT_ID !== UNKNOWN) return { PRODUCT_ID: UNKNOWN, PRICE: null };
      const others = products.filter(({ PRODUCT_ID }) => PRODUCT_ID !== line.PRODUCT_ID);
      return others[draw(others.length)]; // its price comes with it
    },
    insert: '#linesTools button >> nth=0',
    remove: '#linesTools button >> nth=1',
    fresh: { PRODUCT_ID: null, QUANTITY: 1, PRICE: null, REST: 0 },
    save: '#orderTools button >> nth=0',
    isSaved: isIn('view'),
  };
}

/** A list that saves by itself, when another row is pressed. */
async function openMovements(page: Page): Promise<List> {
  // Both columns get known values before the list is opened and before `lines` is read from the
  // table, so page and expectation start alike.
  await query(page, "update MOVEMENTS set WAREHOUSE = 'Kiel', NOTE = null");
  const frame = await openTab(page, 'Stock movements');
  const rows = '#movements tbody tr';
  await frame.locator(rows).first().waitFor();
  return {
    title: 'Stock movements',
    frame,
    rows,
    columns: { WAREHOUSE: 1, QUANTITY: 3, NOTE: 6 },
    lines: await query(page, MOVEMENTS),
    // Texts are the first letter of the field and a number, such as W512 for a warehouse or N37
    // for a note.
    entry: (field, _, draw) => ({ [field]: field === 'QUANTITY' ? draw(1000) : `${field[0]}${draw(1000)}` }),
    save: `${rows} >> nth=13`,
  };
}

// Each seed gives three games, so 42 seeds make 126. They run side by side, which is why `expect`
// comes from the context of the test and not from the import.
test.concurrent.for(
  SEEDS.flatMap((seed): [string, number, ...((page: Page) => Promise<List>)[]][] => [
    ['the lines of an order', seed, openOrder],
    ['a list that saves by itself', seed, openMovements],
    ['both by turns', seed, openOrder, openMovements],
  ]),
)('%s: game %i', async ([, seed, ...opens], { expect }) => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width: 1500, height: 1000 } });
  // This has to be set before the page is opened, or the first pages would arrive unchanged. Lists
  // that edit on enter also get `recordLock`, so that there are requests for locks to be delayed
  // below.
  await page.route('**/client/*.html', async (route) => {
    const answer = await route.fetch();
    const body = (await answer.text()).replaceAll('editOnEnter:true', 'editOnEnter:true,recordLock:true');
    await route.fulfill({ response: answer, body });
  });
  await page.goto('/main');
  const lists: List[] = [];
  for (const open of opens) lists.push(await open(page));
  const slowly = { delay: Number(DELAY), seed, times: 1e9 };
  // The delays begin only after the lists are open, so that preparing them is quick. The huge
  // `times` makes them last for the whole game; only the command for products is also told to
  // fail.
  if (slowly.delay) {
    await tell(page, 'next', { match: 'command=Products', fails: 12, ...slowly });
    for (const match of ['Lock', 'mode=updateDataset']) await tell(page, 'next', { match, ...slowly });
  }
  const player = startPlayer(page, seed);
  // With two lists the changes alternate, six for each, so that one is left while its answers may
  // still be on their way.
  for (let i = 0; i < CHANGES; i += 1) await player.change(lists[i % lists.length]);
  for (const list of lists) await player.save(list);
  const stored = async (): Promise<Line[][]> => Promise.all(lists.map(({ title }) => query(page, title === 'Orders' ? LINES : MOVEMENTS)));
  // Late answers may still be storing something, so the tables are read again until they match. A
  // failure shows the story of the game, from which its steps can be followed.
  await expect.poll(stored, { message: player.story.join('\n') }).toEqual(lists.map(({ lines }) => lines.map(withAmount)));
  if (slowly.delay) expect(player.lost, `Lost while answers were on their way, of:\n${player.story.join('\n')}`).toEqual([]);
  await page.context().close();
});
