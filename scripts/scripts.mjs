// Bundles the scripts that pages load. Each module stands once on a page, in the first script that needs it: scripts/homes.mjs.
import { copyFileSync, existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import * as esbuild from 'esbuild';
import { handOn, readThere } from './handed.mjs';
import { combinations } from './homes.mjs';
import { appParts, kinds, libraries, named } from './pages.mjs';
import { secondScripts } from './secondKit.mjs';
import { shortenAll } from './shorten.mjs';
import { bundle, common, globalJQuery, onPage, partName, planScripts } from './survey.mjs';

/** What a script hands on is there for the scripts after it; one that stands before a script that it needs waits for that. */
function entryOf(name, { gives }, { numbers, imports, users }) {
  const imported = gives.map((file, i) => `import * as given${i} from './${file}';`);
  const record = gives.flatMap((file, i) => {
    const names = handOn(file, `given${i}`, imports, users.isBeside(name));
    return names ? [`${numbers.get(file)}:${names}`] : [];
  });
  const own = existsSync(bundle(name)) ? `import './${bundle(name)}';` : readFileSync('scripts/modules.js', 'utf8');
  return `${own}\n${imported.join('\n')}\nmodules.give({${record}});`;
}

/** The modules that a script or part finds on its page. */
const found = (name, reads, { numbers, imports, users }) =>
  new Map(reads.map((file) => [file, readThere(file, `modules.given[${numbers.get(file)}]`, imports, users.isIn(name))]));

async function write(folder, name, plan) {
  const home = plan.scripts[name];
  const reads = found(name, home.reads, plan);
  const needed = home.reads.filter((file) => reads.get(file)).map((file) => plan.numbers.get(file));
  // In brackets, a function is read once: browsers take it for one that runs at once.
  const js = needed.length ? `modules.run(${JSON.stringify(name)},${JSON.stringify(needed)},(()=>{` : '(()=>{';
  const wrapper = { banner: { js }, footer: { js: needed.length ? '}));' : '})();' } };
  const stdin = { contents: entryOf(name, home, plan), resolveDir: '.', sourcefile: `${name}.js` };
  const plugins = [globalJQuery, onPage(undefined, reads)];
  const outfile = `${folder}/${name}.js`;
  return [name, await esbuild.build({ ...common, ...wrapper, format: 'esm', sourcemap: true, stdin, outfile, plugins })];
}

const inputsOf = ({ metafile }) => Object.values(metafile.outputs).find(({ inputs }) => Object.keys(inputs).length).inputs;

/** A module in two scripts of one page would run twice there. One that only hands on others has nothing to run. */
function refuseDoubles(inputs, seen) {
  const runs = new Set([...seen.values()].flatMap(({ files }) => files));
  const runsIn = (name) =>
    Object.entries(inputs[name] ?? {}).flatMap(([file, { bytesInOutput }]) =>
      bytesInOutput && (runs.has(file) || file.startsWith('node_modules/')) ? [file] : [],
    );
  for (const page of Object.values(kinds).flatMap((kind) => combinations(kind))) {
    const all = page.flatMap(runsIn);
    const twice = all.filter((file, i) => all.indexOf(file) < i);
    if (twice.length) throw new Error(`A page with ${page.join(', ')} would run twice: ${[...new Set(twice)].join(', ')}`);
  }
}

/** The element kit comes wrapped for all surroundings. Browsers read its whole text once more for each wrapper, so here it stands by itself. */
const bareJQuery = {
  name: 'bare-jquery',
  setup({ onLoad }) {
    onLoad({ filter: /[/\\]jquery[/\\]dist[/\\]jquery\.js$/ }, ({ path }) => {
      const [, body] = /function\( window, noGlobal \) \{([\s\S]*)return jQuery;\s*\} \);\s*$/.exec(readFileSync(path, 'utf8')) ?? [];
      return body && { contents: `const noGlobal = true;${body}export default jQuery;` };
    });
  },
};

async function writeLibraries(folder) {
  const [first, ...more] = libraries;
  const options = { ...common, format: 'iife', outdir: folder };
  return Promise.all([
    esbuild.build({ ...options, entryPoints: [bundle(first)], plugins: [bareJQuery] }),
    esbuild.build({ ...options, entryPoints: more.map(bundle), plugins: [globalJQuery, secondScripts] }),
  ]);
}

/** Pages that list their scripts themselves know the libraries as one, and no part but those that they name. */
async function joinLibraries(folder) {
  const others = Object.entries(appParts).filter(([name]) => !named.includes(name));
  const define = { PARTS: JSON.stringify(Object.fromEntries(others)) };
  const { code } = await esbuild.transform(readFileSync('scripts/listed.js', 'utf8'), { define, minify: true, format: 'iife' });
  const text = ['jquery', 'bootstrap'].map((name) => readFileSync(`${folder}/${name}.js`, 'utf8'));
  writeFileSync(`${folder}/lib.js`, [...text, code].join(''));
}

/** Scripts have had other names: pages that list theirs go on. */
const FORMER = { expired: 'workflow' };

/** Answers the modules of each script, and all that the bundler has told. */
export async function buildScripts(folder) {
  const names = [
    ...new Set(
      Object.values(kinds)
        .flatMap((kind) => combinations(kind))
        .flat(),
    ),
  ].filter((name) => name !== 'base' && !libraries.includes(name));
  const forgotten = readdirSync('src/bundles').filter((file) => !['base', ...libraries, ...names].includes(file.replace('.ts', '')));
  if (forgotten.length) throw new Error(`No kind of page in scripts/pages.mjs loads src/bundles/${forgotten.join(', ')}`);
  const planned = await planScripts(names);
  const written = await Promise.all(['base', ...names].map((name) => write(folder, name, planned)));
  const inputs = Object.fromEntries(written.map(([name, result]) => [name, inputsOf(result)]));
  refuseDoubles(inputs, planned.seen);
  const entryPoints = Object.fromEntries(Object.keys(planned.parts).map((file) => [partName(file), file]));
  const unnamed = Object.keys(planned.parts).find((file) => !Object.values(entryPoints).includes(file));
  if (unnamed) throw new Error(`${unnamed} needs a name that no other part has`);
  const others = await Promise.all([
    writeLibraries(folder),
    ...Object.entries(entryPoints).map(([name, file]) => {
      const plugins = [globalJQuery, onPage(undefined, found(file, planned.parts[file], planned))];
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
  return { inputs, results: [...written.map(([, result]) => result), ...others.flat()] };
}
