// What pages load before their first rows stand, gzipped, and what is heavier than budgets.json has it.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { kinds } from './pages.mjs';

const BUDGETS = 'scripts/budgets.json';
/** Kilobytes that later changes and new texts may add before a budget has to be set again. */
const ROOM = 2;

const kilobytes = (bytes) => (bytes / 1024).toFixed(1);
const readBudgets = () => JSON.parse(readFileSync(BUDGETS, 'utf8'));

/** For each kind of page its scripts alone, with its pages, the heaviest first; and the files that have a budget of their own. */
export function measure(www, pages) {
  const weights = new Map();
  const weigh = (file) => {
    if (!weights.has(file)) weights.set(file, gzipSync(readFileSync(join(www, file)), { level: 9 }).length);
    return weights.get(file);
  };
  const weighed = ({ file, kind, names }) => ({
    file,
    kind,
    names,
    bytes: names.reduce((sum, name) => sum + weigh(`scripts/${name}.js`), 0),
  });
  const all = pages.map(weighed).sort((one, other) => other.bytes - one.bytes);
  return {
    kinds: Object.entries(kinds).map(([kind, { scripts }]) => ({
      ...weighed({ kind, names: ['base', ...scripts] }),
      pages: all.filter((page) => page.kind === kind),
    })),
    files: Object.keys(readBudgets().files).map((file) => ({ file, bytes: weigh(file) })),
  };
}

/**
 * Pages that can't have their scripts, and what is too heavy, in words; `isOurs` when the product itself is at fault, and not a page that
 * somebody has added. `inputs` tells the modules of each script.
 */
export function findFaults(pages, sizes, inputs) {
  const budgets = readBudgets();
  const isOurs = ({ file }) => !file || budgets.pages.includes(file);
  const modulesOf = ({ names }) => {
    const modules = names.flatMap((name) => Object.entries(inputs[name] ?? {}));
    const largest = modules.sort(([, one], [, other]) => other.bytesInOutput - one.bytesInOutput).slice(0, 8);
    return largest.map(([file, { bytesInOutput }]) => `${file} (${kilobytes(bytesInOutput)})`).join(', ');
  };
  const heavyPages = sizes.kinds.flatMap((own) => {
    const budget = budgets.kinds[own.kind] ?? 0;
    const reasonOf = (page) => {
      if (isOurs(page)) return `Its largest modules, not gzipped: ${modulesOf(page)}`;
      return `Its controls bring ${page.names.filter((name) => !own.names.includes(name)).join(', ')}.`;
    };
    const isHeavy = ({ bytes }) => bytes > budget * 1024;
    return (isHeavy(own) ? [own] : own.pages.filter(isHeavy)).map((page) => ({
      isOurs: isOurs(page),
      text: `${page.file ?? `Each page of the kind "${own.kind}"`} opens slowly: ${kilobytes(page.bytes)} KB of scripts, where ${budget} are meant. ${reasonOf(page)}`,
    }));
  });
  const heavyFiles = sizes.files.filter(({ file, bytes }) => bytes > budgets.files[file] * 1024);
  return [
    ...pages.filter(({ fault }) => fault).map((page) => ({ isOurs: isOurs(page), text: `${page.file}: ${page.fault}` })),
    ...heavyPages,
    ...heavyFiles.map(({ file, bytes }) => ({ isOurs: true, text: `${file} weighs ${kilobytes(bytes)} KB of ${budgets.files[file]}.` })),
  ];
}

/** Sets each budget anew, and takes all pages that stand there for the product's own. */
export function setBudgets(sizes) {
  const roomy = (bytes) => Math.ceil((bytes / 1024 + ROOM) * 10) / 10;
  const budgets = {
    kinds: Object.fromEntries(
      sizes.kinds.map(({ kind, bytes, pages: [heaviest] }) => [kind, roomy(Math.max(bytes, heaviest?.bytes ?? 0))]),
    ),
    files: Object.fromEntries(sizes.files.map(({ file, bytes }) => [file, roomy(bytes)])),
    pages: sizes.kinds.flatMap(({ pages }) => pages.map(({ file }) => file)).sort(),
  };
  writeFileSync(BUDGETS, `${JSON.stringify(budgets, null, 2)}\n`);
}

export function table({ kinds }) {
  const budgets = readBudgets().kinds;
  const rows = kinds.map(({ kind, bytes, pages: [heaviest] }) => {
    const page = heaviest?.bytes > bytes ? `${kilobytes(heaviest.bytes)} (${heaviest.file.split('/').pop()})` : '';
    return `| ${kind} | ${kilobytes(bytes)} | ${page} | ${budgets[kind]} |`;
  });
  return ['| kind of page | KB gzipped | heaviest page | budget |', '|---|---|---|---|', ...rows].join('\n');
}
