// What the scripts of each kind of page weigh, gzipped, and whether that stays within its budget.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { fileBudgets, kinds } from './pages.mjs';
import { scriptsOf } from './tag.mjs';

const kilobytes = (bytes) => (bytes / 1024).toFixed(1);

/** For each kind of page its scripts alone, and the heaviest page of that kind. */
export function measure(scripts, ...folders) {
  const weights = new Map();
  const weigh = (names) => {
    for (const name of names)
      if (!weights.has(name)) weights.set(name, gzipSync(readFileSync(`${scripts}/${name}.js`), { level: 9 }).length);
    return names.reduce((sum, name) => sum + weights.get(name), 0);
  };
  const found = folders
    .flatMap((folder) => readdirSync(folder, { recursive: true }).map((file) => join(folder, String(file))))
    .filter((file) => /\.html?$/.test(file))
    .map((file) => ({ file, ...scriptsOf(readFileSync(file, 'utf8')) }));
  return Object.entries(kinds).map(([kind, { scripts: own, budget }]) => {
    const names = ['base', ...own];
    const all = found.filter((page) => page.kind === kind).map((page) => ({ ...page, bytes: weigh(page.names) }));
    const [heaviest] = all.sort((one, other) => other.bytes - one.bytes);
    return { kind, budget, bytes: weigh(names), names, heaviest };
  });
}

/** Refuses a page above its budget, and names what to look at. `inputs` tells the modules of each script. */
export function checkSizes(sizes, inputs) {
  for (const { kind, budget, bytes, names, heaviest } of sizes) {
    const page = heaviest ?? { file: kind, names, bytes };
    if (page.bytes <= budget * 1024) continue;
    const modules = page.names.flatMap((name) => Object.entries(inputs[name] ?? {}));
    const largest = modules.sort(([, one], [, other]) => other.bytesInOutput - one.bytesInOutput).slice(0, 8);
    const listed = largest.map(([file, { bytesInOutput }]) => `${file} (${kilobytes(bytesInOutput)})`).join(', ');
    throw new Error(
      `The scripts of ${page.file} weigh ${kilobytes(page.bytes)} KB of ${budget}. Its largest modules, not gzipped: ${listed}`,
    );
  }
}

/** The same of single files. */
export function checkFiles(www) {
  for (const [file, budget] of Object.entries(fileBudgets)) {
    const bytes = gzipSync(readFileSync(join(www, file)), { level: 9 }).length;
    if (bytes > budget * 1024) throw new Error(`${file} weighs ${kilobytes(bytes)} KB of ${budget}.`);
  }
}

export function table(sizes) {
  const rows = sizes.map(({ kind, budget, bytes, heaviest }) => {
    const page = heaviest && heaviest.bytes > bytes ? `${kilobytes(heaviest.bytes)} (${heaviest.file.split(/[\\/]/).pop()})` : '';
    return `| ${kind} | ${kilobytes(bytes)} | ${page} | ${budget} |`;
  });
  return ['| kind of page | KB gzipped | heaviest page | budget |', '|---|---|---|---|', ...rows].join('\n');
}
