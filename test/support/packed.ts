// The packed app as Android runs it: its pages stand on an origin of their own, the development server on another one, the runtime's bridge
// answers in the main frame alone, with played plug-ins behind it, and there is one window and no download.
//
//   const packed = await startPacked();
//   const phone = await packed.newPhone({ plugins: { Camera: { getPhoto } } });
//   await phone.start();                                         phone.page is the app's window
//   await phone.logOn('demo');
//   phone.calls('Camera.getPhoto')                               what the app has asked of it, each time with its options
//   phone.opened                                                 the files that its viewer has shown, with what was in them
//   phone.plugins.Network.getStatus = { connected: false };      it answers so from now on
//   await phone.tell('App', 'resume');                           an event of a plug-in
//   await tell(phone.page, 'expire');                            the server's test side, as in app.ts
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import express from 'express';
import { type BrowserContextOptions, chromium, type FrameLocator, type Page } from 'playwright';
import { packPages, phoneConfig } from '../../scripts/phone.mjs';
import { startServer } from '../../server/app.ts';
import { tell } from './app.ts';
import { type Plugin, type Plugins, playBridge } from './bridge.ts';
import { passTo, serveSecurely } from './secure.ts';

export const SERVER = 'https://erp.example.com';
const { androidScheme, hostname, appStartPath } = phoneConfig(SERVER).server;
export const APP = `${androidScheme}://${hostname}`;

export interface Phone {
  page: Page;
  plugins: Plugins;
  /** The files that the phone's viewer has shown. */
  opened: { name: string; content: Buffer }[];
  /** The options of all calls of a method, such as "Camera.getPhoto". */
  calls<T = Record<string, unknown>>(method: string): T[];
  tell(plugin: string, event: string, data?: object): Promise<void>;
  /** Begins as after a press on the app's icon. */
  start(): Promise<void>;
  /** On the log-on page; each user's password is his name. */
  logOn(user: string): Promise<void>;
}

const FILES = '/_capacitor_file_';
const PICTURE = Buffer.from('R0lGODlhAgACAIAAAP8AAAAAACwAAAAAAgACAAACAoRRADs=', 'base64');

/** The phone's own files, and the viewer that goes by their names. */
function playFiles(opened: Phone['opened']): Plugins {
  const files = new Map<string, Buffer>();
  const cache = 'file:///data/user/0/cache/';
  const placeOf = (path: unknown): string => new URL(`${path}`, cache).href;
  const write =
    (before: (place: string) => Buffer): Plugin[string] =>
    ({ path, data }: Plugin) => {
      const uri = placeOf(path);
      files.set(uri, Buffer.concat([before(uri), Buffer.from(`${data}`, 'base64')]));
      return { uri };
    };
  return {
    Filesystem: {
      writeFile: write(() => Buffer.alloc(0)),
      appendFile: write((place) => files.get(place) as Buffer),
      rmdir({ path }: Plugin) {
        const below = [...files.keys()].filter((place) => place.startsWith(`${placeOf(path)}/`));
        if (!below.length) throw Object.assign(new Error('It does not exist.'), { code: 'OS-PLUG-FILE-0008' });
        for (const place of below) files.delete(place);
      },
    },
    FileViewer: {
      openDocumentFromLocalPath({ path }: Plugin) {
        const content = files.get(`${path}`);
        if (!content) throw Object.assign(new Error('The file does not exist.'), { code: 'OS-PLUG-FLVW-0004' });
        if (!/\.(pdf|png|svg|xlsx|docx)$/.test(`${path}`)) throw Object.assign(new Error('No app.'), { code: 'OS-PLUG-FLVW-0010' });
        opened.push({ name: decodeURIComponent(`${path}`.split('/').pop() ?? ''), content });
      },
    },
  };
}

/** `keep` puts a file on the phone, and answers its path there. */
function usualPlugins(keep: (name: string, content: Buffer) => string): Plugins {
  const secrets = new Map<unknown, unknown>();
  const item = (work: (name: unknown, data: unknown) => unknown): Plugin[string] =>
    (({ prefixedKey, data }) => work(prefixedKey, data)) satisfies (options: Plugin) => unknown;
  let pictures = 0;
  return {
    App: { exitApp: {} },
    AppLauncher: { openUrl: { completed: true } },
    Browser: { open: {} },
    Camera: {
      getPhoto() {
        const path = keep(`cache/${++pictures}.gif`, PICTURE);
        return { path, webPath: path.replace('file://', `${APP}${FILES}`), format: 'gif' };
      },
    },
    Device: { getId: { identifier: 'a-phone' }, getLanguageTag: { value: 'en-US' } },
    Dialog: { alert: {}, confirm: { value: true } },
    Geolocation: { getCurrentPosition: { coords: { latitude: 48.2, longitude: 16.37 } } },
    Network: { getStatus: { connected: true, connectionType: 'wifi' } },
    SecureStorage: {
      internalGetItem: item((name) => ({ data: secrets.get(name) ?? null })),
      internalSetItem: item((name, data) => void secrets.set(name, data)),
      internalRemoveItem: item((name) => ({ success: secrets.delete(name) })),
    },
  };
}

/** Whatever asks for a window of its own gets this one. */
function haveOneWindow(): void {
  const show = (address: string | URL): void => {
    (window.top ?? window).location.href = new URL(address, document.baseURI).href;
  };
  window.open = (address) => {
    if (address) show(address);
    return window.top;
  };
  const follow = (event: MouseEvent): void => {
    const link = (event.target as Element).closest?.<HTMLAnchorElement>('a[target=_blank]');
    if (!link || event.defaultPrevented) return;
    event.preventDefault();
    show(link.href);
  };
  // Added with each press it comes after all others, as what the browser itself does.
  window.addEventListener('click', () => window.addEventListener('click', follow, { once: true }), true);
}

export async function startPacked() {
  const folder = mkdtempSync(join(tmpdir(), 'packed-'));
  packPages(SERVER, join(folder, 'pages'));
  const server = await startServer({ port: 0, testMode: true, origins: [APP], www: process.env.WWW || 'dist/www' });
  const files = express()
    .use(FILES, express.static(join(folder, 'phone')))
    .use(express.static(join(folder, 'pages')));
  const toServer = passTo(server.url);
  const front = await serveSecurely((request, response) => (request.headers.host === hostname ? files : toServer)(request, response));
  const place = `127.0.0.1:${(front.address() as AddressInfo).port}`;
  const args = ['--disable-gpu', '--disable-quic', '--no-first-run', `--host-resolver-rules=MAP *.example.com ${place}`];
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM, args });

  const keep = (name: string, content: Buffer): string => {
    const file = join(folder, 'phone', name);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, content);
    return `file:///${name}`;
  };

  return {
    /** A phone with the app newly installed, and fresh data on the server. `plugins` come to the usual ones, or take their place. */
    async newPhone({ plugins: more, ...options }: BrowserContextOptions & { plugins?: Plugins } = {}): Promise<Phone> {
      const context = await browser.newContext({
        baseURL: server.url,
        locale: 'en-US',
        viewport: { width: 390, height: 844 },
        reducedMotion: 'reduce',
        ignoreHTTPSErrors: true,
        acceptDownloads: false,
        ...options,
      });
      await tell(context, 'reset');
      await tell(context, 'query', { sql: 'INSERT INTO ANNOUNCEMENT_LOG SELECT ANNOUNCEMENT_ID, USERID FROM ANNOUNCEMENTS, USERS' });
      const world = (await context.cookies()).find(({ name }) => name === 'world');
      await context.addCookies([{ name: 'world', value: `${world?.value}`, url: SERVER }]);
      const opened: Phone['opened'] = [];
      const plugins = { ...usualPlugins(keep), ...playFiles(opened), ...more };
      const bridge = await playBridge(context, APP, plugins);
      await context.addInitScript(haveOneWindow);
      const page = await context.newPage();
      page.setDefaultTimeout(30_000);
      return {
        page,
        plugins,
        opened,
        calls: bridge.calls,
        tell: (plugin, event, data = {}) => bridge.tell(page, plugin, event, data),
        start: async () => void (await page.goto(`${APP}${appStartPath}`)),
        async logOn(user) {
          await page.waitForFunction(() => localStorage.uuid);
          for (const field of ['#user', '#password']) await page.fill(field, user);
          await page.click('#ok');
          await page.locator('#main_menu .tile').first().waitFor();
        },
      };
    },
    async close(): Promise<void> {
      await browser.close();
      front.closeAllConnections();
      front.close();
      await server.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

/** Opens an entry of the main page's menu; the page stands in the frame that comes back. */
export async function open(page: Page, folder: string, entry: string | RegExp): Promise<FrameLocator> {
  await page.locator('#main_menu .tile', { hasText: folder }).click();
  await page.locator('#main_menu .tile', { hasText: entry }).click();
  return page.frameLocator('#home iframe');
}
