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
  watch,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import * as esbuild from 'esbuild';
import { pageStyles, pages, published } from './pages.mjs';

const WWW = 'dist/www';
const posix = (path) => path.split('\\').join('/');
const list = (dir) => (existsSync(dir) ? readdirSync(dir, { recursive: true }).map(String) : []);
const sources = (dir) =>
  list(dir)
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts') && !file.endsWith('.d.ts'))
    .map((file) => posix(`${dir}/${file}`));

const globalJQuery = {
  name: 'global-jquery',
  setup(build) {
    build.onResolve({ filter: /^jquery$/ }, () => ({ path: 'jquery', namespace: 'global' }));
    build.onLoad({ filter: /.*/, namespace: 'global' }, () => ({ contents: 'export default window.jQuery', loader: 'js' }));
  },
};

/** Platform and data exist once on a page, in base.js; every other script reads them there. `import()` loads src/lazy on demand. */
const fromBase = (shared) => ({
  name: 'from-base',
  setup(build) {
    build.onResolve({ filter: /^\./ }, ({ path, resolveDir, kind }) => {
      const target = posix(relative('.', resolve(resolveDir, path)));
      if (kind === 'dynamic-import') return { path: `./lazy/${basename(target, '.ts')}.js`, external: true };
      const file = [`${target}.ts`, `${target}/index.ts`, target].find((name) => shared.includes(name));
      if (file) return { path: file, namespace: 'base' };
    });
    build.onLoad({ filter: /.*/, namespace: 'base' }, ({ path }) => ({ contents: `module.exports = modules['${path}']` }));
  },
});

/** core.js hands some of its modules on, under the names by which the scripts after it ask for them. */
const publishing = {
  name: 'publishing',
  setup(build) {
    build.onLoad({ filter: /src[/\\]bundles[/\\]core\.ts$/ }, ({ path }) => ({
      loader: 'ts',
      contents: `${readFileSync(path, 'utf8')}
        ${published.map((file, i) => `import * as published${i} from '../../${file}';`).join('\n')}
        Object.assign(globalThis.modules, {${published.map((file, i) => `'${file}': published${i}`).join(',')}});`,
    }));
  },
};

/** Whether a script stands after core.js on every page that loads it. */
const followsCore = (name) =>
  Object.values(pages)
    .filter((names) => names.includes(name))
    .every((names) => names.includes('core') && names.indexOf('core') < names.indexOf(name));

/** In base.js itself a lazy library stays a real import too. */
const lazyOnly = {
  name: 'lazy-only',
  setup(build) {
    build.onResolve({ filter: /^\./ }, ({ path, kind }) =>
      kind === 'dynamic-import' ? { path: `./lazy/${basename(path, '.ts')}.js`, external: true } : undefined,
    );
  },
};

const common = { bundle: true, target: 'es2020', minify: true, sourcemap: true, charset: 'utf8', metafile: true, logLevel: 'error' };
const scripts = (names) => names.map((name) => `src/bundles/${name}.ts`);

async function buildScripts(www) {
  const shared = ['src/platform', 'src/data'].flatMap(sources);
  const base = {
    resolveDir: '.',
    contents: `${shared.map((file, i) => `import * as m${i} from './${file}';`).join('\n')}
      globalThis.modules = {${shared.map((file, i) => `'${file}': m${i}`).join(',')}};`,
  };
  const names = sources('src/bundles').map((file) => basename(file, '.ts'));
  const plugins = [globalJQuery, fromBase(shared), publishing];
  const others = names.filter((name) => name !== 'lib');
  const group = (entryNames, more) =>
    esbuild.build({ ...common, format: 'iife', entryPoints: scripts(entryNames), outdir: `${www}/scripts`, ...more });
  const [, before, after] = await Promise.all([
    esbuild.build({ ...common, format: 'iife', stdin: base, outfile: `${www}/scripts/base.js`, plugins: [lazyOnly] }),
    group(
      others.filter((name) => !followsCore(name)),
      { plugins },
    ),
    group(others.filter(followsCore), { plugins: [globalJQuery, fromBase([...shared, ...published])] }),
    group(['lib']),
    esbuild.build({
      ...common,
      format: 'esm',
      entryPoints: sources('src/lazy'),
      outdir: `${www}/scripts/lazy`,
      external: ['node:*'],
      plugins,
    }),
  ]);
  refuseDoubles(www, { ...before.metafile.outputs, ...after.metafile.outputs });
}

/** A module in two scripts of one page would run twice there. */
function refuseDoubles(www, outputs) {
  for (const [page, names] of Object.entries(pages)) {
    const all = names
      .filter((name) => outputs[`${www}/scripts/${name}.js`])
      .flatMap((name) => Object.keys(outputs[`${www}/scripts/${name}.js`].inputs))
      .filter((file) => !/^(base|global):/.test(file));
    const twice = all.filter((file, i) => all.indexOf(file) < i);
    if (twice.length) throw new Error(`The ${page} page would run twice: ${twice.join(', ')}`);
  }
}

async function buildStyles(www) {
  const entryPoints = pageStyles.map((name) => `app/styles/${name}.css`).filter(existsSync);
  const loader = { '.woff2': 'file', '.woff': 'file', '.ttf': 'file', '.eot': 'empty', '.svg': 'dataurl', '.png': 'dataurl' };
  const external = ['/images/*'];
  await esbuild.build({ ...common, entryPoints, outdir: `${www}/styles`, loader, external, assetNames: '[name]' });
}

/** All scripts and styles of a release carry the same `?v=`; pages are written with `?v=0`. */
function stampPages(www) {
  const files = list(www).map((file) => join(www, file));
  const hash = createHash('sha256');
  for (const file of files.filter((name) => /\.(js|css)$/.test(name)).sort()) hash.update(readFileSync(file));
  const version = hash.digest('hex').slice(0, 8);
  for (const file of files.filter((name) => /\.html?$/.test(name) && statSync(name).isFile())) {
    writeFileSync(file, readFileSync(file, 'utf8').replaceAll('?v=0"', `?v=${version}"`));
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

export async function build() {
  mkdirSync(dirname(WWW), { recursive: true });
  const www = posix(mkdtempSync(`${WWW}-`));
  try {
    cpSync('app', www, { recursive: true, filter: (path) => !/app[/\\]styles[/\\]/.test(path) });
    await Promise.all([buildScripts(www), buildStyles(www)]);
    stampPages(www);
    handOver(www);
  } finally {
    rmSync(www, { recursive: true, force: true });
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await build();
  if (process.argv.includes('--watch')) {
    let timer;
    const again = () => {
      clearTimeout(timer);
      timer = setTimeout(
        () =>
          build().then(
            () => console.log('built'),
            (error) => console.error(error.message),
          ),
        100,
      );
    };
    for (const dir of ['app', 'src']) watch(dir, { recursive: true }, again);
  }
}
