// The built app in Chromium against a development server of its own, for tests of whole pages.
import { type Browser, type BrowserContext, type BrowserContextOptions, chromium, type Locator, type Page, type Request } from 'playwright';
import { startServer } from '../../server/app.ts';

const args = ['--disable-gpu', '--disable-quic', '--no-first-run', '--disable-background-networking', '--disable-component-update'];

export interface App {
  url: string;
  browser: Browser;
  /**
   * A page of a fresh browser profile, with fresh data on the server; `user` is logged on already. The announcements, which would
   * cover the main page, are read already unless there is to be `news`.
   */
  newPage(options?: BrowserContextOptions & { user?: string; news?: boolean }): Promise<Page>;
  close(): Promise<void>;
}

let running: Promise<Browser> | undefined;

/** What the pages of each browser profile have asked and have no answer to. */
const waiting = new WeakMap<BrowserContext, Set<Request>>();

export async function startApp(): Promise<App> {
  const server = await startServer({ port: 0, testMode: true, www: process.env.WWW || 'dist/www' });
  // One for all files that a worker runs; it ends with the worker.
  running ??= chromium.launch({ executablePath: process.env.CHROMIUM, args });
  const browser = await running;
  return {
    url: server.url,
    browser,
    async newPage({ user, news, ...options } = {}) {
      // A button that slides in with its dialog can be missed: pressed at one place, let go at another.
      const context = await browser.newContext({ baseURL: server.url, reducedMotion: 'reduce', ...options });
      const asked = new Set<Request>();
      waiting.set(context, asked);
      context.on('request', (request) => void asked.add(request));
      for (const end of ['requestfinished', 'requestfailed'] as const)
        context.on(end as 'requestfinished', (request) => void asked.delete(request));
      await tell(context, 'reset', { user });
      if (!news)
        await tell(context, 'query', { sql: 'INSERT INTO ANNOUNCEMENT_LOG SELECT ANNOUNCEMENT_ID, USERID FROM ANNOUNCEMENTS, USERS' });
      return context.newPage();
    },
    async close() {
      await Promise.all(browser.contexts().map((context) => context.close()));
      await server.close();
    },
  };
}

/** Waits until the pages have the answers to all that they have asked, also to what such an answer has led to. */
export async function answered(page: Page): Promise<void> {
  const asked = waiting.get(page.context()) ?? new Set();
  const next = (): Promise<void> => page.evaluate(() => new Promise((done) => void setTimeout(done)));
  for (await next(); asked.size; await next())
    await Promise.all([...asked].map((request) => request.response().then((answer) => answer?.finished())));
}

/** Asks the server's test side: "next", "expire", "log", "query" and so on. */
export async function tell<T = unknown>(where: BrowserContext | Page, what: string, fields: object = {}): Promise<T> {
  const answer = await where.request.post(`/test/${what}`, { data: fields });
  if (!answer.ok()) throw new Error(`/test/${what}: ${answer.status()} ${await answer.text()}`);
  const text = await answer.text();
  return (text ? JSON.parse(text) : undefined) as T;
}

/** Draws a line on a pad for signatures. */
export async function sign(pad: Locator): Promise<void> {
  const page = pad.page();
  await pad.scrollIntoViewIfNeeded();
  const box = await pad.boundingBox();
  if (!box) throw new Error('There is no pad to sign on');
  await page.mouse.move(box.x + 20, box.y + 40);
  await page.mouse.down();
  await page.mouse.move(box.x + 200, box.y + 90, { steps: 12 });
  await page.mouse.up();
}
