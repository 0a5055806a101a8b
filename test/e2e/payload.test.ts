// What users type is text, on every page: markup in the rows, in their looked-up texts and in failures never becomes part of a page.
import { readdirSync } from 'node:fs';
import type { BrowserContext, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const PAYLOAD = `"'><img src=x onerror=ran()>`;
const pages = ['PVQ', 'VELDMARK'].flatMap((folder) =>
  readdirSync(`app/${folder}`)
    .filter((file) => file.endsWith('.html'))
    .map((file) => `/${folder}/${file}`),
);

/** Writes the payload into every text column that links no rows. */
async function poison(context: BrowserContext): Promise<void> {
  const query = <T>(sql: string, values: string[] = []): Promise<T[]> => tell(context, 'query', { sql, values } as object);
  const columns = await query<{ table: string; name: string }>(`
    SELECT t.name AS "table", c.name FROM sqlite_master t, pragma_table_info(t.name) c
    WHERE t.type = 'table' AND t.name NOT IN ('USERS', 'SERIES') AND c.type = 'TEXT' AND NOT c.name GLOB '*[IN][DO]' AND c.name NOT IN
      (SELECT k.name FROM pragma_index_list(t.name) i, pragma_index_info(i.name) k)`);
  expect(columns.length).toBeGreaterThan(50);
  for (const { table, name } of columns) await query(`UPDATE "${table}" SET "${name}" = ?`, [PAYLOAD]);
}

/** Opens what the first row offers, a form with lookups, lists and pictures, and lets a request fail. */
async function look(page: Page): Promise<void> {
  const settled = () => page.waitForFunction(() => !document.querySelector('.datagrid-mask'));
  await settled();
  const edit = page.locator('tbody [command=edit_row]:visible').first();
  if (await edit.count()) await edit.click();
  await settled();
  await page.evaluate((responseText) => (window as unknown as { $?: Partial<JQueryStatic> }).$?.showError?.({ responseText }), PAYLOAD);
}

test('markup in the data shows as text on every page', async () => {
  const first = await app.newPage({ user: 'demo' });
  const context = first.context();
  const ran = new Set<string>();
  await context.exposeBinding('ran', ({ page }) => void ran.add(page.url()));
  await poison(context);
  for (const address of pages) {
    const page = await context.newPage();
    await page.goto(address);
    await look(page);
  }
  // They stay open to the end, so that late answers count too.
  const live = await Promise.all(context.pages().map(async (page) => [page.url(), await page.locator('img[src=x]').count()] as const));
  expect(live.filter(([, count]) => count)).toEqual([]);
  expect([...ran]).toEqual([]);
}, 300_000);
