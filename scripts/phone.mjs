// npm run phone -- https://erp.example.com/app [android] [ios]
// Packs the app's pages for that server and hands them to the phone projects, which are made when they are missing.
// With "--pages FOLDER" it only writes the pages, for a web server of their own.
import {
  appendFileSync,
  copyFileSync,
  cpSync,
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { runInNewContext } from 'node:vm';
import { NOTICES, noticesOf } from './licences.mjs';
import { kinds } from './pages.mjs';
import { APP, openProjects, projects } from './projects.mjs';
import { installPackages } from './setup.mjs';

const BUILT = 'dist/www';
const PAGES = 'www';
/** Older web views give the phone's bridge to pages of this ending only. */
const START = 'default.html';
/** Push messages on Android need this file of the firm's own push project; without it the app goes without them. */
const PUSH_PROJECT = 'google-services.json';
/** The push service's settings with their secrets: a filled copy of app/orvoApp.xml. They are packed for phones alone. */
const PUSH_SETTINGS = 'orvoApp.xml';

export function readAddress(text) {
  const url = URL.canParse(text ?? '') ? new URL(text) : undefined;
  if (!/^https?:$/.test(url?.protocol ?? '')) throw new Error('Name the server: npm run phone -- https://erp.example.com/app');
  return url.href.replace(/[/?#]*$/, '');
}

/** Names the files of a pack, so that the next one takes away these and nothing else. */
const LIST = '.pages';

/** The files that an earlier pack has left in a folder. One that holds only somebody else's is refused. */
function earlierFiles(folder) {
  if (!existsSync(folder) || !readdirSync(folder).length) return [];
  const list = join(folder, LIST);
  if (existsSync(list)) return readFileSync(list, 'utf8').split('\n');
  throw new Error(`${folder} holds files that are no earlier pack: name an empty folder or a new one.`);
}

const scriptsOfKind = ({ scripts, parts = [] }) => [...scripts, ...parts];

/** The files that a script loads later. */
const laterParts = (file) =>
  [...readFileSync(join(BUILT, file), 'utf8').matchAll(/\bmodules\.load\([`'"](\w+)/g)].map(([, name]) =>
    join('scripts/lazy', `${name}.js`),
  );

/** The design console is for desks: its sheet and scripts, and what only these load later, are no part of the app. */
export function withoutConsole(files) {
  const { console: desk, ...others } = kinds;
  const kept = Object.values(others).flatMap(scriptsOfKind);
  const own = scriptsOfKind(desk).filter((name) => !kept.includes(name));
  const out = [join('styles', 'design.css'), ...own.map((name) => join('scripts', `${name}.js`))];
  const scripts = files.filter((file) => /^scripts[/\\][^/\\]+\.js$/.test(file) && !out.includes(file));
  const later = new Set(scripts.flatMap(laterParts));
  for (const part of later) for (const more of laterParts(part)) later.add(more);
  return files.filter((file) => !out.includes(file) && (later.has(file) || !/^scripts[/\\]lazy[/\\]/.test(file)));
}

/** The built pages, with the server's address in their settings. */
export function packPages(address, folder) {
  for (const file of earlierFiles(folder)) rmSync(join(folder, file), { force: true });
  const built = readdirSync(BUILT, { recursive: true }).filter((file) => !/\.map$/.test(file) && statSync(join(BUILT, file)).isFile());
  const files = withoutConsole(built);
  for (const file of files) cpSync(join(BUILT, file), join(folder, file));
  writeFileSync(join(folder, LIST), [...files, START].join('\n'));
  renameSync(`${folder}/default.htm`, `${folder}/${START}`);
  writeFileSync(`${folder}/default.htm`, `<!doctype html><script>location.replace('${START}')</script>\n`);
  const file = `${folder}/settings.js`;
  const setting = /^window\.webSiteUrl = .*;$/m;
  const settings = readFileSync(file, 'utf8');
  if (!setting.test(settings)) throw new Error(`${file} has no line "window.webSiteUrl = ...;"`);
  writeFileSync(
    file,
    settings.replace(setting, () => `window.webSiteUrl = ${JSON.stringify(address)};`),
  );
}

/**
 * The name under which the phone shows the app's pages; no request for it leaves the phone. A name below the server's own makes the
 * two one site, so that the session's cookie is an ordinary one. Never "localhost": pages take that for a desktop emulator.
 */
const hostFor = (server) => (/\.[a-z]+$/i.test(server) ? `app.${server}` : 'app.orvo.internal');

export function phoneConfig(address) {
  const { protocol, hostname } = new URL(address);
  const plain = protocol === 'http:';
  return {
    ...APP,
    webDir: PAGES,
    server: {
      hostname: hostFor(hostname),
      // a page from https may not ask a server at http
      androidScheme: protocol.slice(0, -1),
      cleartext: plain,
      appStartPath: `/${START}`,
      allowNavigation: [hostname],
    },
    android: { minWebViewVersion: 80 },
    plugins: {
      CapacitorHttp: { enabled: false },
      CapacitorCookies: { enabled: false },
      // the pages reach below the system bars and are light, whatever the phone's own colours
      SystemBars: { insetsHandling: 'native', initialViewportFitValueHint: 'cover', style: 'LIGHT' },
    },
  };
}

/** The phone runtime and its plug-ins, which become part of the app. */
function runtimePackages() {
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8'));
  return Object.keys(dependencies).filter((name) => /capacitor/.test(name) && !/cli$/.test(name));
}

const pluginsWithoutPush = () => runtimePackages().filter((name) => !/(android|ios|core|push-notifications)$/.test(name));

/** The version that the app itself tells its server. */
function versionIn(settings) {
  const window = { location: {} };
  runInNewContext(readFileSync(settings, 'utf8'), { window });
  return window.currentVersion;
}

async function buildPages() {
  installPackages();
  const { build } = await import('./build.mjs');
  await build();
}

async function writePages(address, folder) {
  if (!folder) throw new Error('Name the folder for the pages: npm run phone -- https://erp.example.com/app --pages FOLDER');
  earlierFiles(folder);
  await buildPages();
  packPages(address, folder);
}

async function run([server, ...wanted]) {
  const address = readAddress(server);
  if (wanted[0] === '--pages') return writePages(address, wanted[1]);
  const unknown = wanted.find((name) => !(name in projects));
  if (unknown) throw new Error(`There is no phone project "${unknown}", only ${Object.keys(projects).join(' and ')}.`);
  await buildPages();
  rmSync(PAGES, { recursive: true, force: true });
  packPages(address, PAGES);
  appendFileSync(`${PAGES}/${NOTICES}`, noticesOf(runtimePackages().map((name) => `node_modules/${name}`)));
  if (existsSync(PUSH_SETTINGS)) copyFileSync(PUSH_SETTINGS, `${PAGES}/${PUSH_SETTINGS}`);
  const config = phoneConfig(address);
  if (!existsSync(PUSH_PROJECT)) config.android.includePlugins = pluginsWithoutPush();
  writeFileSync('capacitor.config.json', `${JSON.stringify(config, null, 2)}\n`);
  const version = versionIn(`${PAGES}/settings.js`);
  const { make, update } = openProjects();
  const left = [];
  for (const platform of wanted.length ? wanted : Object.keys(projects)) {
    make(platform);
    if (platform === 'android' && existsSync(PUSH_PROJECT)) copyFileSync(PUSH_PROJECT, `android/app/${PUSH_PROJECT}`);
    left.push(update(platform, version, config.server.cleartext));
  }
  const { androidScheme, hostname } = config.server;
  console.log(
    `\nThe server must answer pages from ${androidScheme}://${hostname} (Android) and capacitor://${hostname} (iOS), cookies included.`,
  );
  if (left.join('')) throw new Error(left.join('\n')); // whatever builds the app next has to stop
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  try {
    await run(process.argv.slice(2));
  } catch (error) {
    console.error(error.message);
    process.exitCode = 1;
  }
}
