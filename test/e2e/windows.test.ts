// The same record in two windows: of one user, whose pages share a session with its locks, and of two people.
import type { BrowserContext, Page } from 'playwright';
import { afterAll, beforeAll, test } from 'vitest';
import { type App, answered, startApp, tell } from '../support/app.ts';
import { PAGES, type RecordPage } from '../support/recordPages.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * Used for both contexts, so the two users differ in nothing but who they are. With service
 * workers blocked, none can answer a page in the server's place.
 */
const options = { locale: 'en-US', viewport: { width: 1280, height: 900 }, serviceWorkers: 'block' as const };

/** A window with the record open. */
async function open(context: BrowserContext, place: RecordPage, key: number): Promise<Page> {
  const page = await context.newPage();
  page.setDefaultTimeout(20000);
  await page.goto(place.address);
  await place.edit(page, key);
  await page.locator(place.open).waitFor();
  await answered(page); // at a desk the lock comes after the form
  return page;
}

async function type(page: Page, selector: string, text: string): Promise<void> {
  // Replaces the content with real key strokes, so the page sees the same events as from a user.
  await page.locator(selector).click();
  await page.keyboard.press('Control+a');
  await page.keyboard.type(text);
}

/** Saves the record, and leaves it. */
async function save(page: Page, { ok, open }: RecordPage): Promise<void> {
  await page.locator(ok).click();
  await page.locator(open).waitFor({ state: 'hidden' });
}

interface Sent {
  fields: [string, string][];
}
/**
 * A save is told from other logged requests by its form field `mode`, whose value starts with
 * 'update'.
 */
const isSave = ({ fields }: Sent): boolean => fields.some(([name, value]) => name === 'mode' && value.startsWith('update'));

/** What happens to the record while its user has it open. Phone pages lock nothing: they save what has changed into the record as it is by then. */
const cases = [
  { what: 'a second tab of its user leaves it, and a colleague changes it', isLeft: true, by: 'anna' },
  { what: 'its user changes it in a second tab', isLeft: false, by: 'demo' },
  { what: 'its user saves it in both tabs at the same moment', isLeft: false, by: 'demo', isAtOnce: true },
];

// Each record page is combined with each case, and all run concurrently. So each test opens
// contexts of its own and takes `expect` from its arguments, as Vitest asks of concurrent tests.
test.concurrent.for(Object.entries(PAGES).flatMap(([name, place]) => cases.map((one) => ({ name, place, ...one }))))(
  '$name: nothing in a record is put back unasked when $what',
  async ({ name, place, isLeft, by, isAtOnce }, { expect }) => {
    // Relies on the order of `fields`: the first takes the text of the first window, the second
    // has to be a field that accepts a date.
    const [mine, theirs] = Object.keys(place.fields);
    const first = await app.newPage({ user: 'demo', ...options });
    const own = first.context();
    // A separate context keeps anna's cookies apart from demo's, though it begins with a copy of
    // them.
    const others = await app.browser.newContext({ baseURL: app.url, reducedMotion: 'reduce', ...options });
    await others.addCookies(await own.cookies());
    await tell(others, 'user', { user: 'anna' });
    const key = place.table === 'ORDERS' ? 24157 : 3;
    if (place.table === 'ORDERS') await tell(first, 'query', { sql: 'delete from ORDERS where ORDER_NO < 24155' });

    const page = await open(own, place, key);
    await type(page, place.fields[mine], 'mine');
    if (isLeft) {
      // Both tabs share one session, so leaving this one also gives up the lock the first tab
      // counts on. That is how anna can get in.
      const tab = await open(own, place, key);
      await tab.locator(place.cancel).click();
      await tab.locator(place.open).waitFor({ state: 'hidden' });
      await answered(tab);
    }
    const other = await open(by === 'anna' ? others : own, place, key);
    await type(other, place.fields[theirs], '2031-01-05');
    if (isAtOnce) {
      // Holds the other tab's save, waits until the log shows that it has arrived, and only then
      // saves here. Without this order the two saves might simply follow one another.
      await tell(page, 'next', { match: 'mode=update', hold: true });
      await other.locator(place.ok).click();
      await expect.poll(async () => (await tell<Sent[]>(page, 'log')).some(isSave)).toBe(true);
      await page.locator(place.ok).click();
      await tell(page, 'release');
      await other.locator(place.open).waitFor({ state: 'hidden' });
    } else {
      await save(other, place);
      await page.locator(place.ok).click();
    }

    if (name !== 'phone') {
      // Pages that lock refuse the outdated save. The user then reads the record anew and has to
      // press OK again; nothing is stored unasked.
      await expect.poll(() => page.locator(place.message).last().innerText()).toMatch(/changed since you opened it/);
      await page
        .locator(place.read)
        .last()
        .click({ position: { x: 5, y: 5 } });
    }
    if (name !== 'phone') await page.locator(place.ok).click();
    await page.locator(place.open).waitFor({ state: 'hidden' });
    // Ten characters are the date alone, as some columns may add a time: '2031-01-05T00:00:00'
    // gives '2031-01-05'.
    const stored = `select ${mine}, substr(${theirs}, 1, 10) THEIRS from ${place.table} where ${place.key} = ${key}`;
    // Both changes have to be there: neither window may have written back the old value of the
    // other's field.
    expect(await tell(page, 'query', { sql: stored })).toEqual([{ [mine]: 'mine', THEIRS: '2031-01-05' }]);
    await Promise.all([own, others].map((context) => context.close()));
  },
);
