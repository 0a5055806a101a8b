// Looks at every script and part by itself, and plans which of them brings which module.
import { basename } from 'node:path';
import * as esbuild from 'esbuild';
import { refuseClimbing } from './floors.mjs';
import { fileOf, findImports, findUsers } from './handed.mjs';
import { combinations, findHomes } from './homes.mjs';
import { fetchedBefore, kinds } from './pages.mjs';
import { PART } from './shorten.mjs';

const isOwn = (file) => file.startsWith('src/') && !file.startsWith('src/bundles/');
export const bundle = (name) => `src/bundles/${name}.ts`;

/** What all bundles share. */
export const common = {
  bundle: true,
  target: 'es2020',
  minify: true,
  charset: 'utf8',
  metafile: true,
  logLevel: 'error',
  // A name that its module does not hand on would only fail in use.
  logOverride: { 'import-is-undefined': 'error' },
  external: ['node:*'],
  define: { FETCHED_BEFORE: JSON.stringify(fetchedBefore) },
};

export const globalJQuery = {
  name: 'global-jquery',
  setup(build) {
    build.onResolve({ filter: /^jquery$/ }, () => ({ path: 'jquery', namespace: 'global' }));
    build.onLoad({ filter: /.*/, namespace: 'global' }, () => ({ contents: 'export default window.jQuery', loader: 'js' }));
  },
};

/** A part is named by its file, or by the folder of an index. */
export const partName = (file) => basename(file.replace(/\/index\.ts$/, ''), '.ts');

/** What `import()` names is a file of its own, brought by `modules.load`; modules that the page has already are read there. */
export const onPage = (found = () => undefined, reads = new Map()) => ({
  name: 'on-page',
  setup(build) {
    build.onResolve({ filter: /^\./ }, ({ path, resolveDir, kind }) => {
      const file = fileOf(resolveDir, path);
      if (kind === 'dynamic-import') {
        found(file);
        return { path: `${PART}${partName(file)}`, external: true };
      }
      if (reads.has(file)) return { path: file, namespace: 'page', sideEffects: false };
    });
    build.onLoad({ filter: /.*/, namespace: 'page' }, ({ path }) => ({ contents: reads.get(path) }));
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

/** Where each module stands and who needs it; `names` are the scripts, `seen` tells of each script and part what runs in it alone. */
export async function planScripts(names) {
  const seen = await survey(names);
  refuseClimbing([...seen.values()].flatMap(({ imports }) => imports));
  const scripts = names.map((name) => [name, seen.get(bundle(name))]);
  const parts = [...seen].filter(([entry]) => !entry.startsWith('src/bundles/'));
  const all = [...seen.values()];
  const matters = new Set(all.flatMap(({ files }) => files));
  const pages = Object.values(kinds).flatMap((kind) => combinations(kind));
  const loads = Object.fromEntries(names.map((name) => [name, partsOf(bundle(name), seen)]));
  const homes = findHomes({
    pages,
    needs: Object.fromEntries(scripts.map(([name, { files }]) => [name, files])),
    imports: Object.fromEntries(
      all.flatMap(({ imports }) => imports.map(([file, more]) => [file, more.filter((path) => matters.has(path))])),
    ),
    loads,
    later: Object.fromEntries(parts.map(([entry, { files }]) => [entry, files])),
  });
  const given = [...new Set(Object.values(homes.scripts).flatMap(({ gives }) => gives))].sort();
  const runs = {
    ...Object.fromEntries(Object.entries(homes.scripts).map(([name, { brings }]) => [name, [bundle(name), ...brings]])),
    ...Object.fromEntries(
      parts.map(([entry, { files }]) => [entry, [entry, ...files].filter((file) => !homes.parts[entry].includes(file))]),
    ),
  };
  return {
    ...homes,
    numbers: new Map(given.map((file, number) => [file, number])),
    users: findUsers({ runs, pages, loads }),
    imports: findImports(),
    seen,
  };
}
