// Several windows on the same records, each with a user who changes them at random. The database itself notes what happens to each value.
import type { Page } from 'playwright';
import { type App, tell } from './app.ts';
import { startHand, until } from './player.ts';
import type { RecordPage } from './recordPages.ts';

interface Place {
  key: number;
  field: string;
}

/** A value that somebody has entered, and what came of it. No other value is the same. */
interface Entry extends Place {
  by: string;
  value: string;
  /** When its user heard that somebody else has changed the record. */
  told: number[];
  savedAt?: number;
}

interface Change extends Place {
  before: string;
  value: string;
  at: number;
}

/** What is changed of the record's first line. */
const cellsOf = ({ quantity = '', price = '' }: RecordPage): Record<string, string> =>
  quantity ? { QUANTITY: quantity, PRICE: price } : {};
const isCell = (field: string): boolean => ['QUANTITY', 'PRICE'].includes(field);
const columnsOf = (place: RecordPage): string[] => Object.keys({ ...place.fields, ...cellsOf(place) });
const isDate = (field: string): boolean => field.endsWith('DATE');

function textOf(field: string, value: string): string {
  if (isCell(field)) return `cast(${value} as integer) || ''`;
  return isDate(field) ? `substr(${value}, 1, 10)` : value;
}

/** One of them has two windows. */
const userOf = (name: string): string => (name === 'anna' ? name : 'demo');
/** On phones a change may wait until it can be sent. */
const isPhone = ({ address }: RecordPage): boolean => address.startsWith('/mobile/');

async function watch(page: Page, place: RecordPage): Promise<void> {
  await tell(page, 'query', { sql: 'create table HISTORY (N integer primary key, key, field, before, value, at)' });
  for (const field of columnsOf(place)) {
    const [before, value] = ['old', 'new'].map((row) => textOf(field, `${row}.${field}`));
    const [table, first] = isCell(field) ? ['ORDER_LINES', 'and new.LINE_NO = 1'] : [place.table, ''];
    const at = "cast((julianday('now') - 2440587.5) * 86400000 as integer)";
    const sql = `create trigger watch_${field} after update on ${table} when ${before} is not ${value} ${first}
      begin insert into HISTORY (key, field, before, value, at) values (new.${place.key}, '${field}', ${before}, ${value}, ${at}); end`;
    await tell(page, 'query', { sql });
  }
}

/** What went back to an older value although nobody was told, and what was saved for its user and never stored. */
async function judge(page: Page, place: RecordPage, entries: readonly Entry[]): Promise<string[]> {
  const history = await tell<Change[]>(page, 'query', { sql: 'select * from HISTORY order by N' });
  const at = (place: Place) => (other: Place) => other.key === place.key && other.field === place.field;
  const back = history.filter((change, i) => {
    const left = history
      .slice(0, i)
      .filter(at(change))
      .filter(({ before }) => before === change.value)
      .pop();
    const entry = entries.filter(at(change)).find(({ value }) => value === change.value);
    return left && !entry?.told.some((time) => time > left.at && time < change.at);
  });
  // What has waited on a phone may have given way to something newer of the same user, also from his other window.
  const isNewer = (entry: Entry, { by, savedAt = 0 }: Entry): boolean =>
    isPhone(place) && userOf(by) === userOf(entry.by) && savedAt > (entry.savedAt ?? 0);
  const isLast = (entry: Entry, i: number): boolean =>
    !entries.some((other, j) => at(entry)(other) && ((j > i && other.by === entry.by) || isNewer(entry, other)));
  const isStored = (entry: Entry): boolean => history.filter(at(entry)).some(({ value }) => value === entry.value);
  const missing = entries.filter((entry, i) => entry.savedAt && isLast(entry, i) && !isStored(entry));
  return [
    ...back.map(({ key, field, before, value }) => `${key} ${field}: ${before} went back to ${value}`),
    ...missing.map(({ key, field, value }) => `${key} ${field}: ${value} was never stored`),
  ];
}

/** How often each of the many looks at his page. */
const PACE = 300;

let count = 0;

function newValue(name: string, field: string): string {
  count += 1;
  if (isCell(field)) return `${1000 + count}`;
  return isDate(field) ? new Date(Date.UTC(2030, 0, count)).toISOString().slice(0, 10) : `${name}${count}`;
}

interface Seen {
  x: number;
  y: number;
  width: number;
  height: number;
  text: string;
  isCovered: boolean;
}

/** Where the last of these stands that nothing covers, or else the last one. */
function findPlace(all: Element[]): Seen | undefined {
  all.at(-1)?.scrollIntoView({ block: 'nearest' });
  const places = all.map((one) => {
    const { x, y, width, height } = one.getBoundingClientRect();
    const isCovered = !one.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    return { x, y, width, height, text: one.textContent ?? '', isCovered };
  });
  return places.filter(({ isCovered }) => !isCovered).pop() ?? places.pop();
}

function startMember(page: Page, seed: number, name: string, place: RecordPage, keys: readonly number[], story: string[]) {
  const { draw, rest } = startHand(page, seed);
  const began = Date.now();
  const note = (what: string): void => void story.push(`${((Date.now() - began) / 1000).toFixed(2)} ${name}: ${what}`);
  const isOpen = (): Promise<boolean> => page.locator(place.open).isVisible();
  const find = (selector: string) =>
    page
      .locator(selector)
      .evaluateAll(findPlace)
      .catch(() => undefined);
  /** A message may be covered by what has opened since: he reads it when that has gone. */
  const toldNow = async (): Promise<string> => {
    const message = await find(place.message);
    return message?.isCovered ? '' : (message?.text ?? '');
  };
  const isTold = async (): Promise<boolean> => !!(await toldNow());
  const entries: Entry[] = [];
  /** Of the record that he has open. */
  let own: Entry[] = [];

  const listen = (words: string, some: readonly Entry[]): void => {
    note(`reads: ${words}`);
    if (/changed/.test(words)) for (const { told } of some) told.push(Date.now());
  };
  // What has waited on a phone is sent later, and its user asked then: he keeps it.
  page.on('dialog', (dialog) => {
    listen(dialog.message(), entries);
    void dialog.dismiss().catch(() => undefined);
  });

  async function insist(isThere: () => Promise<boolean>, act: () => Promise<void>): Promise<void> {
    for (let tries = 0; await isThere(); tries += 1) {
      if (tries > 30) throw new Error(`${name} doesn't get on:\n${story.join('\n')}`);
      await act();
    }
  }

  /** Reads what there is to read, one message after the other. */
  async function hear(): Promise<boolean> {
    const wasTold = await isTold();
    await insist(isTold, async () => {
      const words = await toldNow();
      // What a phone could not send by itself names its record.
      listen(words, [...own, ...entries.filter(({ key }) => words.includes(`${key}`))]);
      await press(place.read, { isCorner: true });
    });
    return wasTold;
  }

  /** He presses where he sees it. What covers it takes the press: he looks whether it has worked, and goes on from there. */
  async function press(selector: string, { clickCount = 1, isCorner = false } = {}): Promise<void> {
    const box = await find(selector);
    if (!box?.width) return;
    const [x, y] = isCorner ? [5, 5] : [box.width / 2, box.height / 2];
    await page.mouse.click(box.x + x, box.y + y, { clickCount });
  }

  async function opens(key: number): Promise<boolean> {
    for (let tries = 0; tries < 3 && !(await isOpen()); tries += 1) {
      await hear();
      note(`opens ${key}`);
      const hasAsked = await place.edit(page, key).then(
        () => true,
        () => false, // a message may stand in the way
      );
      if (hasAsked) await until(async () => (await isOpen()) || (await isTold()), 8000, PACE);
      await hear();
    }
    return isOpen();
  }

  /** What he sees there; dates and amounts are written in more than one way. */
  async function textIn(selector: string): Promise<string> {
    const read = (place: Element): string | null => {
      const field = document.activeElement;
      return (place.contains(field) ? (field as HTMLInputElement) : (place as HTMLInputElement)).value ?? place.textContent;
    };
    const text = await page
      .locator(selector)
      .evaluate(read, null, { timeout: 2000 })
      .catch(() => undefined);
    return `${text ?? ''}`.replaceAll('/', '-').replace(',', '');
  }

  const hasKeyboard = (selector: string): Promise<boolean> =>
    page
      .locator(selector)
      .evaluate((place) => place.contains(document.activeElement), null, { timeout: 1000 })
      .catch(() => false);

  async function enter(key: number, field: string): Promise<void> {
    const value = newValue(name, field);
    const selector = { ...place.fields, ...cellsOf(place) }[field];
    for (let tries = 0; tries < 3 && (await isOpen()); tries += 1) {
      await rest();
      note(`${key} ${field} ${value}`);
      await press(selector, { clickCount: isCell(field) ? 2 : 1 });
      if (!(await until(() => hasKeyboard(selector), 1500))) {
        note("can't type there");
        await hear();
        continue;
      }
      await page.keyboard.press('Control+a');
      await page.keyboard.type(value, { delay: draw(40) });
      if (isCell(field) && draw(2)) await page.keyboard.press('Enter');
      const isThere = !(await hear()) && (await until(async () => (await textIn(selector)).includes(value), 1500));
      if (isThere) {
        own.push({ by: name, key, field, value, told: [] });
        return;
      }
      note(`there stands ${await textIn(selector)}`);
    }
  }

  const leave = (): Promise<void> =>
    insist(isOpen, async () => {
      note('Cancel');
      await press(place.cancel);
      await until(async () => !(await isOpen()) || (await isTold()), 8000, PACE);
      await hear();
    });

  async function save(): Promise<void> {
    for (let tries = 0; tries < 8 && (await isOpen()); tries += 1) {
      note('OK');
      await press(place.ok);
      await until(async () => !(await isOpen()) || (await isTold()), 15000, PACE);
      const isAnswered = !(await hear());
      if (isAnswered && !(await isOpen())) for (const entry of own) entry.savedAt = Date.now();
      if (!isAnswered && !draw(4)) return;
    }
  }

  return {
    entries,
    /** Opens a record, enters something there, and saves it or gives it up. */
    async change(): Promise<void> {
      const key = keys[draw(keys.length)];
      own = [];
      if (!(await opens(key))) return;
      const all = columnsOf(place);
      for (const field of draw(3) ? [all[draw(all.length)]] : all) await enter(key, field);
      entries.push(...own);
      if (draw(8)) await save();
      await leave();
    },
    /** What phones could not send at once waits on them. */
    async sendAll(): Promise<void> {
      const button = page.locator('.grid-offlineSend:visible').first();
      for (let quiet = 0, tries = 0; quiet < 3 && tries < 40; tries += 1) {
        await page.waitForTimeout(500);
        await hear();
        quiet = (await button.isVisible()) ? 0 : quiet + 1;
        if (!quiet) await press('.grid-offlineSend:visible');
      }
    },
  };
}

export interface Game {
  seed: number;
  changes: number;
  /** The longest answer, in milliseconds. */
  delay: number;
  /** On so many records; on fewer of them people meet more often. */
  records?: number;
  /** Takes what happens, for whoever looks into a failure. */
  story?: string[];
}

interface Outcome {
  entries: Entry[];
  /** What has gone wrong, in words. */
  faults: string[];
  story: string[];
}

const KEYS = Array.from({ length: 20 }, (_, i) => 24141 + i);

/** Lines with a price of 1, so that each sum can be told from its quantities. */
const PREPARED = [
  `delete from ORDERS where ORDER_NO < ${KEYS[0]}`,
  'update ORDER_LINES set DISCOUNT = 0, PRICE = 1, AMOUNT = QUANTITY',
  'update ORDERS set TOTAL = (select sum(AMOUNT) from ORDER_LINES where ORDER_NO = ORDERS.ORDER_NO)',
];

const SUMS = `select ORDER_NO, 'line ' || LINE_NO as PLACE, AMOUNT as FOUND, QUANTITY * PRICE as DUE from ORDER_LINES where FOUND <> DUE
  union select ORDER_NO, 'total', TOTAL as FOUND, (select sum(AMOUNT) from ORDER_LINES where ORDER_NO = ORDERS.ORDER_NO) as DUE from ORDERS
  where FOUND <> DUE`;

/** Two people, one of them with two windows, change the same 20 orders, while the server is slow and fails now and then. */
export async function playGame(
  app: App,
  place: RecordPage,
  { seed, changes, delay, records = KEYS.length, story = [] }: Game,
): Promise<Outcome> {
  const options = { locale: 'en-US', viewport: { width: 1280, height: 900 }, serviceWorkers: 'block' as const };
  const first = await app.newPage({ user: 'demo', ...options });
  for (const sql of PREPARED) await tell(first, 'query', { sql });
  await watch(first, place);
  const other = await app.browser.newContext({ baseURL: app.url, reducedMotion: 'reduce', ...options });
  await other.addCookies(await first.context().cookies());
  await tell(other, 'user', { user: 'anna' });
  const pages = { demo: first, again: await first.context().newPage(), anna: await other.newPage() };
  const faults: string[] = [];
  for (const [who, page] of Object.entries(pages)) {
    // As the log-on page leaves it: phones send what has waited for its own user alone.
    const logon = { userID: userOf(who), database: 'DW_CRUD', solution: 'SOLUTION1' };
    if (isPhone(place)) await page.addInitScript((values) => Object.assign(localStorage, values), logon);
    page.on('pageerror', ({ message }) => faults.push(message));
    await page.route(`**${place.address}`, async (route) => {
      const answer = await route.fetch();
      const body = (await answer.text()).replace('pageSize:10', `pageSize:${KEYS.length}`).replace('[1,999]', '[1,99999]');
      await route.fulfill({ response: answer, body });
    });
    page.setDefaultTimeout(60000);
    await page.goto(place.address);
    await page.getByText(`${KEYS[0]}`).first().waitFor();
    page.setDefaultTimeout(15000);
  }
  for (const match of ['mode=', 'TableName=', 'command=']) await tell(first, 'next', { match, delay, seed, fails: 12, times: 1e9 });
  const members = Object.entries(pages).map(([who, page], i) => startMember(page, 3 * seed + i, who, place, KEYS.slice(0, records), story));
  await Promise.all(
    members.map(async (member) => {
      for (let i = 0; i < changes / members.length; i += 1) await member.change();
      await member.sendAll();
    }),
  );
  const entries = members.flatMap((member) => member.entries);
  faults.push(...(await judge(first, place, entries)));
  for (const wrong of await tell<object[]>(first, 'query', { sql: SUMS })) faults.push(`wrong sum: ${JSON.stringify(wrong)}`);
  await Promise.all([first.context(), other].map((one) => one.close()));
  return { entries, faults, story };
}
