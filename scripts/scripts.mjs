// Bundles the scripts that pages load. Each module stands once on a page, in the first script that needs it: scripts/homes.mjs.
import { copyFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, relative, resolve } from 'node:path';
import * as esbuild from 'esbuild';
import { refuseClimbing } from './floors.mjs';
import { combinations, findHomes } from './homes.mjs';
import { kinds, libraries, named, parts } from './pages.mjs';
import { PART, shortenAll } from './shorten.mjs';

const posix = (path) => path.split('\\').join('/');
const isOwn = (file) => file.startsWith('src/') && !file.startsWith('src/bundles/');
const bundle = (name) => `src/bundles/${name}.ts`;
const common = { bundle: true, target: 'es2020', minify: true, charset: 'utf8', metafile: true, logLevel: 'error', external: ['node:*'] };

const globalJQuery = {
  name: 'global-jquery',
  setup(build) {
    build.onResolve({ filter: /^jquery$/ }, () => ({ path: 'jquery', namespace: 'global' }));
    build.onLoad({ filter: /.*/, namespace: 'global' }, () => ({ contents: 'export default window.jQuery', loader: 'js' }));
  },
};

const fileOf = (directory, path) => {
  const target = posix(relative('.', resolve(directory, path)));
  return [`${target}.ts`, `${target}/index.ts`, target].find(existsSync);
};

/** A part is named by its file, or by the folder of an index. */
const partName = (file) => basename(file.replace(/\/index\.ts$/, ''), '.ts');

/** What `import()` names is a file of its own, brought by `modules.load`; modules that the page has already are read there. */
const onPage = (found = () => undefined, numbers = new Map(), reads = []) => ({
  name: 'on-page',
  setup(build) {
    build.onResolve({ filter: /^\./ }, ({ path, resolveDir, kind }) => {
      const file = fileOf(resolveDir, path);
      if (kind === 'dynamic-import') {
        found(file);
        return { path: `${PART}${partName(file)}`, external: true };
      }
      if (reads.includes(file)) return { path: file, namespace: 'page', sideEffects: false };
    });
    build.onLoad({ filter: /.*/, namespace: 'page' }, ({ path }) => ({ contents: `module.exports = modules.given[${numbers.get(path)}]` }));
  },
});

/** The own modules that have a say in a script or part, what these import, and the parts that they load later. */
async function look(entry) {
  const parts = new Map();
  const plugins = [globalJQuery, onPage((file) => parts.set(partName(file), file))];
  const options = { ...common, format: 'esm', entryPoints: [entry], write: false, outdir: 'out', plugins };
  const { metafile } = await esbuild.build(options);
  const [output] = Object.values(metafile.outputs);
  const files = Object.keys(output.inputs).filter((file) => isOwn(file) && output.inputs[file].bytesInOutput);
  const imported = (file) => metafile.inputs[file].imports.map(({ path }) => path);
  const loads = [...files, entry].flatMap(imported).map((path) => parts.get(path.replace(PART, '')));
  return {
    files: files.filter((file) => file !== entry),
    imports: files.map((file) => [file, imported(file)]),
    loads: loads.filter(Boolean),
  };
}

/** Every script, and every part that a script or another part loads. */
async function survey(names) {
  const seen = new Map();
  const visit = async (entry) => {
    if (seen.has(entry)) return;
    seen.set(entry, undefined);
    seen.set(entry, await look(entry));
    await Promise.all(seen.get(entry).loads.map(visit));
  };
  await Promise.all(names.map((name) => visit(bundle(name))));
  return seen;
}

/** All parts that an entry may lead to, however late. */
function partsOf(entry, seen, found = new Set()) {
  for (const part of seen.get(entry).loads) {
    if (found.has(part)) continue;
    found.add(part);
    partsOf(part, seen, found);
  }
  return [...found];
}

function plan(names, seen) {
  const scripts = names.map((name) => [name, seen.get(bundle(name))]);
  const parts = [...seen].filter(([entry]) => !entry.startsWith('src/bundles/'));
  const all = [...seen.values()];
  const matters = new Set(all.flatMap(({ files }) => files));
  const homes = findHomes({
    pages: Object.values(kinds).flatMap(combinations),
    needs: Object.fromEntries(scripts.map(([name, { files }]) => [name, files])),
    imports: Object.fromEntries(
      all.flatMap(({ imports }) => imports.map(([file, more]) => [file, more.filter((path) => matters.has(path))])),
    ),
    loads: Object.fromEntries(names.map((name) => [name, partsOf(bundle(name), seen)])),
    later: Object.fromEntries(parts.map(([entry, { files }]) => [entry, files])),
  });
  const given = [...new Set(Object.values(homes.scripts).flatMap(({ gives }) => gives))].sort();
  return { ...homes, numbers: new Map(given.map((file, number) => [file, number])) };
}

/** What a script hands on is there for the scripts after it; one that stands before a script that it needs waits for that. */
function entryOf(name, { gives }, numbers) {
  const imports = gives.map((file, i) => `import * as given${i} from './${file}';`);
  const record = gives.map((file, i) => `${numbers.get(file)}:given${i}`);
  const own = existsSync(bundle(name)) ? `import './${bundle(name)}';` : readFileSync('scripts/modules.js', 'utf8');
  return `${own}\n${imports.join('\n')}\nmodules.give({${record}});`;
}

async function write(folder, name, home, numbers) {
  const needed = home.reads.map((file) => numbers.get(file));
  const outfile = `${folder}/${name}.js`;
  const wrapper = needed.length && {
    banner: { js: `modules.run(${JSON.stringify(name)},${JSON.stringify(needed)},()=>{` },
    footer: { js: '});' },
  };
  const stdin = { contents: entryOf(name, home, numbers), resolveDir: '.', sourcefile: `${name}.js` };
  const plugins = [globalJQuery, onPage(undefined, numbers, home.reads)];
  const { metafile } = await esbuild.build({ ...common, ...wrapper, format: 'iife', sourcemap: true, stdin, outfile, plugins });
  return [name, Object.values(metafile.outputs).find(({ inputs }) => Object.keys(inputs).length).inputs];
}

/** A module in two scripts of one page would run twice there. One that only hands on others has nothing to run. */
function refuseDoubles(inputs, seen) {
  const runs = new Set([...seen.values()].flatMap(({ files }) => files));
  const runsIn = (name) =>
    Object.entries(inputs[name] ?? {}).flatMap(([file, { bytesInOutput }]) =>
      bytesInOutput && (runs.has(file) || file.startsWith('node_modules/')) ? [file] : [],
    );
  for (const page of Object.values(kinds).flatMap(combinations)) {
    const all = page.flatMap(runsIn);
    const twice = all.filter((file, i) => all.indexOf(file) < i);
    if (twice.length) throw new Error(`A page with ${page.join(', ')} would run twice: ${[...new Set(twice)].join(', ')}`);
  }
}

async function writeLibraries(folder) {
  const [first, ...more] = libraries;
  await esbuild.build({ ...common, format: 'iife', entryPoints: [bundle(first)], outdir: folder });
  await esbuild.build({ ...common, format: 'iife', entryPoints: more.map(bundle), outdir: folder, plugins: [globalJQuery] });
}

/** Pages that list their scripts themselves know the libraries as one, and no part but those that they name. */
async function joinLibraries(folder) {
  const others = Object.entries(parts).filter(([name]) => !named.includes(name));
  const define = { PARTS: JSON.stringify(Object.fromEntries(others)) };
  const { code } = await esbuild.transform(readFileSync('scripts/listed.js', 'utf8'), { define, minify: true, format: 'iife' });
  const text = ['jquery', 'bootstrap'].map((name) => readFileSync(`${folder}/${name}.js`, 'utf8'));
  writeFileSync(`${folder}/lib.js`, [...text, code].join(''));
}

/** Scripts have had other names: pages that list theirs go on. */
const FORMER = { expired: 'workflow' };

export async function buildScripts(folder) {
  const names = [...new Set(Object.values(kinds).flatMap(combinations).flat())].filter(
    (name) => name !== 'base' && !libraries.includes(name),
  );
  const seen = await survey(names);
  refuseClimbing([...seen.values()].flatMap(({ imports }) => imports));
  const { scripts, parts, numbers } = plan(names, seen);
  const written = await Promise.all(['base', ...names].map((name) => write(folder, name, scripts[name], numbers)));
  refuseDoubles(Object.fromEntries(written), seen);
  const entryPoints = Object.fromEntries(Object.keys(parts).map((file) => [partName(file), file]));
  const unnamed = Object.keys(parts).find((file) => !Object.values(entryPoints).includes(file));
  if (unnamed) throw new Error(`${unnamed} needs a name that no other part has`);
  await Promise.all([
    writeLibraries(folder),
    ...Object.entries(entryPoints).map(([name, file]) => {
      const plugins = [globalJQuery, onPage(undefined, numbers, parts[file])];
      return esbuild.build({
        ...common,
        format: 'esm',
        sourcemap: true,
        entryPoints: [file],
        outfile: `${folder}/lazy/${name}.js`,
        plugins,
      });
    }),
  ]);
  await Promise.all([folder, `${folder}/lazy`].map(shortenAll));
  await joinLibraries(folder);
  for (const [former, name] of Object.entries(FORMER)) copyFileSync(`${folder}/${name}.js`, `${folder}/${former}.js`);
  return Object.fromEntries(written);
}
