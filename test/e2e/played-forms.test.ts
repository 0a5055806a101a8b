// A hasty user of the app's own pages, played at random: whatever he does while answers are late, what he has meant is stored, and nothing else.
import type { Page } from 'playwright';
import { afterAll, beforeAll, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';
import { type Records, startFormPlayer, type Table } from '../support/formPlayer.ts';
import type { Line } from '../support/player.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * `PLAYED=50 SEED=7 npx vitest run --project e2e test/e2e/played-forms.test.ts` plays 50 games in each place and window, of which the first has
 * this seed; `-t 'game 12'` picks one. With `DELAY=0` the server answers at once, and never fails.
 */
const { PLAYED = 1, SEED = 1, DELAY = 1500 } = process.env;
/**
 * Environment variables are texts, hence the conversions. PLAYED=3 with SEED=7 gives the seeds 7,
 * 8 and 9.
 */
const SEEDS = Array.from({ length: Number(PLAYED) }, (_, i) => Number(SEED) + i);

const PRODUCTS: Record<string, [text: string, price: number]> = {
  3: ['Chisel set, 6 pieces', 52.9],
  10: ['Jigsaw 650 W', 112],
  13: ['Task chair', 215],
  25: ['Packing tape, clear', 11.3],
};
const CUSTOMERS = { BAUER: 'Bauer Werkzeuge GmbH', BRAND: 'Brandt Verpackung KG', OAKHI: 'Oak Hill Furniture Co.' };
/**
 * Maps each key to the text that a user sees for it, so BAUER and 10 lead to a company's name and
 * to "Jigsaw 650 W".
 */
const TEXTS = { ...CUSTOMERS, ...Object.fromEntries(Object.entries(PRODUCTS).map(([id, [text]]) => [id, text])) };

type Fields = Table['fields'];
/**
 * Makes a short text from the first letter of the field and a drawn number: 42 drawn for REMARK
 * gives "R42".
 */
const word = (name: string): Fields => ({ [name]: (draw) => ({ [name]: `${name[0]}${draw(1000)}` }) });
const number = (name: string): Fields => ({ [name]: (draw) => ({ [name]: 2.5 + draw(97) }) });
/** Another one than before: who enters the same again has changed nothing. */
const oneOf = (name: string, values: string[]): Fields => ({
  // The present value is compared as text, because a key may be a number in the row and a text in
  // the list. An empty field removes nothing. The list needs at least two values, or there would
  // be nothing left to draw from.
  [name](draw, line) {
    const others = values.filter((value) => value !== `${line[name]}`);
    return { [name]: others[draw(others.length)] };
  },
});
const STATUS = oneOf('STATUS', ['new', 'confirmed', 'shipped', 'paid']);
const CUSTOMER = oneOf('CUSTOMER_ID', Object.keys(CUSTOMERS));
const codeOf = oneOf('PRODUCT_ID', Object.keys(PRODUCTS)).PRODUCT_ID;

const lines: Omit<Table, 'lines'> = {
  id: 'dgDetail',
  fields: {
    // Draws another product than the present one and sets its price along with it: 10 gives PRICE
    // 112. The id becomes a number again, since the keys of PRODUCTS are texts.
    PRODUCT_ID(draw, line) {
      const id = Number(codeOf(draw, line).PRODUCT_ID);
      return { PRODUCT_ID: id, PRICE: PRODUCTS[id][1] }; // its price comes with it
    },
    ...number('QUANTITY'),
    ...number('PRICE'),
  },
  fresh: { PRODUCT_ID: null, QUANTITY: 1, PRICE: null },
  needed: ['PRODUCT_ID'],
};
/**
 * What a new movement holds before anything is entered; both places with movements start from it.
 */
const MOVEMENT = { PRODUCT_NAME: null, WAREHOUSE: null, DIRECTION: 'in', QUANTITY: null, PRICE: null };

/**
 * Rounds to two decimals, so that remainders of binary arithmetic such as 0.30000000000000004
 * don't count as a difference from the stored value.
 */
const cents = (value: number): number => Math.round(value * 100) / 100;
/**
 * A missing quantity or price counts as 0, because Number(null) is 0. The query of the list that
 * is saved in the end matches this by reading an empty AMOUNT as 0.
 */
const amountOf = ({ QUANTITY, PRICE }: Line): number => cents(Number(QUANTITY) * Number(PRICE));
const withAmount = (line: Line): Line => ({ ...line, AMOUNT: amountOf(line) });
const asEntered = (line: Line): Line => line;

interface Place {
  page: string;
  /** The only rows that he finds there. */
  prepare: string[];
  /** What he finds and what he leaves, by the names of his fields. */
  rows: string;
  /**
   * Two kinds of list: one whose records open in a form, perhaps with details, and one that is
   * edited in its rows. play tells them apart by whether there is a "form".
   */
  list: (Omit<Records, 'records'> & { others: string }) | Omit<Table, 'lines'>;
  /** What the page adds to what he enters. */
  filled(line: Line): Line;
}

/**
 * Orders and their lines are cut at the same number, so no line is left without its order.
 */
const ORDERS = ['delete from ORDERS where ORDER_NO < 24157', 'delete from ORDER_LINES where ORDER_NO < 24157'];
/**
 * The amounts are recomputed by the same rule as withAmount, so rows that the player never touches
 * also compare equal at the end.
 */
const MOVEMENTS = ['delete from MOVEMENTS where MOVE_NO > 5', 'update MOVEMENTS set AMOUNT = round(QUANTITY * PRICE, 2)'];
/**
 * The prepared rows must already agree with the sums that play expects. That is why each order
 * line gets 2 times 3 = 6, and each order 6 times the number of its lines: an order with two lines
 * starts at 12.
 */
const PLACES: Record<string, Place> = {
  'orders with their lines': {
    page: 'PVQOrders',
    prepare: [
      ...ORDERS,
      'update ORDER_LINES set DISCOUNT = 0, QUANTITY = 2, PRICE = 3, AMOUNT = 6',
      'update ORDERS set TOTAL = 6 * (select count(*) from ORDER_LINES l where l.ORDER_NO = ORDERS.ORDER_NO)',
    ],
    rows: 'select ORDER_NO, CUSTOMER_ID, EMPLOYEE_ID, STATUS, REMARK from ORDERS',
    list: {
      id: 'dgMaster',
      form: 'dfMaster',
      key: 'ORDER_NO',
      others: 'REMARK',
      fields: { ...CUSTOMER, ...STATUS, ...oneOf('EMPLOYEE_ID', ['1', '2', '3']), ...word('REMARK') },
      fresh: { CUSTOMER_ID: null, EMPLOYEE_ID: null, STATUS: 'new', REMARK: null },
      needed: ['CUSTOMER_ID'],
      details: lines,
    },
    filled: asEntered,
  },
  'movements in a form': {
    page: 'PVQMovements',
    prepare: MOVEMENTS,
    rows: 'select MOVE_NO, PRODUCT_NAME, WAREHOUSE, DIRECTION, QUANTITY, PRICE, AMOUNT from MOVEMENTS',
    list: {
      id: 'dlMovements',
      form: 'dfMovement',
      key: 'MOVE_NO',
      others: 'PRODUCT_NAME',
      fields: {
        ...word('PRODUCT_NAME'),
        ...oneOf('WAREHOUSE', ['Kiel', 'Malmö']),
        ...oneOf('DIRECTION', ['in', 'out']),
        ...number('QUANTITY'),
        ...number('PRICE'),
      },
      fresh: MOVEMENT,
      needed: ['PRODUCT_NAME', 'WAREHOUSE', 'QUANTITY', 'PRICE'],
    },
    filled: withAmount,
  },
  'a list that saves by itself': {
    page: 'PVQGridOrders',
    prepare: ORDERS,
    rows: 'select CUSTOMER_ID, STATUS, TOTAL from ORDERS',
    list: {
      id: 'dgOrders',
      fields: { ...CUSTOMER, ...STATUS, ...number('TOTAL') },
      fresh: { CUSTOMER_ID: null, STATUS: 'new', TOTAL: null },
      needed: ['CUSTOMER_ID'],
    },
    filled: asEntered,
  },
  'a list that is saved in the end': {
    page: 'PVQGridMovements',
    prepare: MOVEMENTS,
    rows: `select PRODUCT_NAME, WAREHOUSE, DIRECTION, QUANTITY, PRICE, coalesce(AMOUNT, 0) AMOUNT from MOVEMENTS`,
    list: {
      id: 'dgMovements',
      fields: { ...word('PRODUCT_NAME'), ...word('WAREHOUSE'), ...oneOf('DIRECTION', ['in', 'out']), ...number('QUANTITY') },
      fresh: MOVEMENT,
      needed: ['PRODUCT_NAME'],
    },
    filled: withAmount,
  },
};

const query = (page: Page, sql: string): Promise<Line[]> => tell(page, 'query', { sql });
/**
 * The total of an order is repeated in each of its lines. An order without lines gives no row
 * here, just as it adds none to what play expects.
 */
const LINES = 'select ORDER_NO, PRODUCT_ID, QUANTITY, PRICE, AMOUNT, TOTAL from ORDER_LINES join ORDERS using (ORDER_NO)';
/** Rows that were refused at first have later numbers than those after them. An empty text and none are the same to him. */
const sorted = (rows: Line[]): string[] =>
  rows
    .map((row) =>
      Object.entries(row)
        .map(([name, value]) => `${name}: ${value ?? ''}`)
        .sort()
        .join(', '),
    )
    .sort();

/** Works in a list as long as the game lasts; gives what is to be stored. */
async function play(
  page: Page,
  { list, rows, filled }: Place,
  player: ReturnType<typeof startFormPlayer>,
): Promise<[rows: Line[], lines: Line[]]> {
  // The rows found at the start become the model of what should be stored; the player's changes
  // are then made to the same objects.
  const found = await query(page, rows);
  if (!('form' in list)) {
    // Without a form the whole list is one table: eight changes, then one save at the end.
    const table: Table = { ...list, lines: found, isList: true };
    for (let i = 0; i < 8; i += 1) await player.changeLine(table);
    await player.save(table);
    return [table.lines.map(filled), []];
  }
  const all = list.details ? await query(page, LINES) : [];
  // Keeps only what a user enters in a line; amounts and totals are worked out afresh from it at
  // the end of the game.
  const linesOf = (key: unknown): Line[] =>
    all.filter(({ ORDER_NO }) => ORDER_NO === key).map(({ PRODUCT_ID, QUANTITY, PRICE }) => ({ PRODUCT_ID, QUANTITY, PRICE }));
  const records = found.map((values) => ({ values, lines: linesOf(values[list.key]) }));
  for (let i = 0; i < 4; i += 1) {
    await player.changeRecord({ ...list, records });
    // Somebody else changes a record that he isn't in, and holds it for a while.
    const { values } = records[i % records.length];
    // The table's name is the last word of the query, so "rows" must end with it and can't have a
    // condition or an order after it.
    const table = rows.split(' ').pop();
    // The change made by somebody else goes into the model as well as into the database; otherwise
    // it would look like a loss in the final comparison.
    values[list.others] = `else${i}`;
    await query(page, `update ${table} set ${list.others} = 'else${i}' where ${list.key} = ${values[list.key]}`);
    await tell(page, 'lock', { user: 'anna', remoteName: `sOrders.${table}`, row: values });
    // The lock is released in the background while the game goes on. By then the page may already
    // be closed, so a failure is ignored.
    setTimeout(() => tell(page, 'lock', { user: 'anna', release: true }).catch(() => undefined), 2000);
  }
  // Each line is expected with its amount and the total of its whole order, as LINES returns them.
  // Two lines of 6 both carry TOTAL 12.
  const meant = records.flatMap(({ values: { ORDER_NO }, lines }) => {
    const TOTAL = cents(lines.reduce((sum, line) => sum + amountOf(line), 0));
    return lines.map((line) => ({ ...withAmount(line), ORDER_NO, TOTAL }));
  });
  return [records.map(({ values }) => filled(values)), meant];
}

// Each seed is played in every place at both widths, so one seed makes 4 times 2 = 8 games. They
// run concurrently, which is why expect comes from the test's own context.
test.concurrent.for(
  SEEDS.flatMap((seed) => Object.keys(PLACES).flatMap((name) => [390, 1280].map((width) => [name, width, seed] as const))),
)('%s, at %i pixels: game %i', async ([name, width, seed], { expect }) => {
  const page = await app.newPage({ user: 'demo', locale: 'en-US', viewport: { width, height: 900 } });
  page.setDefaultTimeout(20000);
  const faults: string[] = [];
  page.on('pageerror', ({ message }) => faults.push(message));
  const place = PLACES[name];
  // The data is prepared before the page opens, so the first load already shows it.
  for (const sql of place.prepare) await query(page, sql);
  await page.goto(`/PVQ/${place.page}.html`);
  // Waits for the fourth row, so the prepared data must leave at least four.
  await page.locator(`#${place.list.id}`).locator('tbody > tr, .list-item').nth(3).waitFor();
  const slowly = { delay: Number(DELAY), seed, fails: 12, times: 1e9 };
  // Delays and failures start only after the page has loaded. With DELAY=0 neither rule is set,
  // and the server answers normally.
  if (slowly.delay) for (const match of ['mode=', 'TableName=']) await tell(page, 'next', { match, ...slowly });
  const player = startFormPlayer(page, seed, TEXTS);
  // The player's story is added to the error, so that a failed game shows the steps that led to
  // it.
  const [rows, lines] = await play(page, place, player).catch((error: Error) => {
    error.message += `\n${player.story.join('\n')}`;
    throw error;
  });
  const message = player.story.join('\n');
  expect(sorted(await query(page, place.rows)), message).toEqual(sorted(rows));
  // Only a place with details gives lines to compare; for the others the list is empty.
  if (lines.length) expect(sorted(await query(page, LINES)), message).toEqual(sorted(lines));
  // Besides the stored rows, the player must have lost nothing, and the page must not have thrown
  // an error during the game.
  expect([player.lost, faults], message).toEqual([[], []]);
  await page.context().close();
});
