// Builds what the pages load into dist/www: the folder app/ as it stands, plus scripts/ and styles/.
import { createHash } from 'node:crypto';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import * as esbuild from 'esbuild';
import { desktopIcons } from './desktopIcons.mjs';
import { NOTICES, noticesOf, packagesIn } from './licences.mjs';
import { pageStyles } from './pages.mjs';
import { writeReference } from './reference.mjs';
import { buildScripts } from './scripts.mjs';
import { secondKit } from './secondKit.mjs';
import { findFaults, measure, setBudgets, table } from './sizes.mjs';
import { fillOrTell, scriptsOf } from './tag.mjs';
import { watchFolders } from './watch.mjs';

const WWW = 'dist/www';
const posix = (path) => path.split('\\').join('/');
const list = (dir) => (existsSync(dir) ? readdirSync(dir, { recursive: true }).map(String) : []);

/** The icon font comes in the one form that all current browsers take; its oldest made up half of a style sheet. */
const iconFont = {
  name: 'icon-font',
  setup({ onLoad }) {
    onLoad({ filter: /[/\\]bootstrap\.css$/ }, ({ path }) => ({
      loader: 'css',
      contents: readFileSync(path, 'utf8').replace(
        /src: url\("[^"]*\.eot"\);\s*src: [^;]*(url\("[^"]*\.woff2"\))[^;]*;/,
        'src: $1 format("woff2");',
      ),
    }));
  },
};

async function buildStyles(www) {
  const entryPoints = pageStyles.map((name) => `app/styles/${name}.css`).filter(existsSync);
  const external = ['/images/*'];
  const options = { bundle: true, minify: true, charset: 'utf8', sourcemap: true, target: 'es2020', metafile: true, logLevel: 'error' };
  const fonts = { loader: { '.woff2': 'file' }, assetNames: '[name]', plugins: [iconFont, secondKit, desktopIcons] };
  return esbuild.build({ ...options, ...fonts, entryPoints, outdir: `${www}/styles`, external });
}

/** A page with the scripts that it asks for, or the fault that keeps it from having any. */
function readPage(file) {
  try {
    return { file, names: [], ...scriptsOf(readFileSync(file, 'utf8')) };
  } catch ({ message }) {
    return { file, names: [], fault: message };
  }
}

const findPages = () =>
  ['app', 'server/pages'].flatMap((folder) =>
    list(folder)
      .filter((file) => /\.html?$/.test(file))
      .map((file) => readPage(posix(join(folder, file)))),
  );

/** Pages get their scripts, and all scripts and styles of a release carry the same `?v=`: pages are written with `?v=0`. */
function finishPages(www) {
  const files = list(www).map((file) => join(www, file));
  const hash = createHash('sha256');
  for (const file of files.filter((name) => /\.(js|css)$/.test(name)).sort()) hash.update(readFileSync(file));
  const version = hash.digest('hex').slice(0, 8);
  for (const file of files.filter((name) => /\.html?$/.test(name) && statSync(name).isFile())) {
    writeFileSync(file, fillOrTell(readFileSync(file, 'utf8')).replaceAll('?v=0"', `?v=${version}"`));
  }
}

/** Each file takes the place of its older one in a single step, so that a running app, and tests beside this build, never miss one. */
function handOver(www) {
  const isFile = (file) => statSync(file, { throwIfNoEntry: false })?.isFile();
  const fresh = list(www).filter((file) => isFile(join(www, file)));
  for (const file of fresh) {
    mkdirSync(dirname(join(WWW, file)), { recursive: true });
    renameSync(join(www, file), join(WWW, file));
  }
  for (const file of list(WWW)) if (!fresh.includes(file) && isFile(join(WWW, file))) rmSync(join(WWW, file), { force: true });
}

/** What is too heavy or can't have its scripts is told, and the build goes on; `isRefused` when the product itself is at fault. */
export async function build() {
  writeReference();
  mkdirSync(dirname(WWW), { recursive: true });
  const www = posix(mkdtempSync(`${WWW}-`));
  try {
    cpSync('app', www, { recursive: true, filter: (path) => !/app[/\\]styles[/\\]/.test(path) });
    const [{ inputs, results }, styles] = await Promise.all([buildScripts(`${www}/scripts`), buildStyles(www)]);
    writeFileSync(`${www}/${NOTICES}`, noticesOf(packagesIn([...results, styles])));
    finishPages(www);
    const pages = findPages();
    const sizes = measure(www, pages);
    if (process.argv.includes('--budgets')) setBudgets(sizes);
    const faults = findFaults(pages, sizes, inputs);
    for (const { text } of faults) console.warn(text);
    handOver(www);
    return { sizes, isRefused: faults.some(({ isOurs }) => isOurs) };
  } finally {
    rmSync(www, { recursive: true, force: true });
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const { sizes, isRefused } = await build();
  if (isRefused && process.argv.includes('--strict')) process.exitCode = 1;
  else console.log(table(sizes));
  if (process.argv.includes('--watch')) {
    watchFolders(['app', 'src'], () =>
      build().then(
        () => console.log('built'),
        (error) => console.error(error.message),
      ),
    );
  }
}
