// What a script hands on of its modules: the names that modules elsewhere import. What nobody asks for need not come along.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, relative, resolve } from 'node:path';
import { parseSync } from 'vite';

const posix = (path) => path.split('\\').join('/');

/** The own module that an import names. */
export const fileOf = (directory, path) => {
  const target = posix(relative('.', resolve(directory, path)));
  return [`${target}.ts`, `${target}/index.ts`, target].find(existsSync);
};

/** Every import of a value: the module that needs it, the one that has it, and its name there, or nothing for all names. */
export function findImports() {
  const files = readdirSync('src', { recursive: true }).map((path) => `src/${posix(path)}`);
  return files
    .filter((file) => /\.ts$/.test(file) && !/\.(test|d)\.ts$/.test(file))
    .flatMap((file) => {
      const { staticImports, staticExports } = parseSync(file, readFileSync(file, 'utf8')).module;
      const imported = staticImports.flatMap(({ moduleRequest, entries }) => entries.map((entry) => ({ ...entry, moduleRequest })));
      return [...imported, ...staticExports.flatMap(({ entries }) => entries)]
        .filter(({ isType, moduleRequest }) => !isType && moduleRequest?.value.startsWith('.'))
        .map(({ moduleRequest, importName }) => ({ file, from: fileOf(dirname(file), moduleRequest.value), name: importName.name }));
    });
}

/** The names that some modules import from one, with a `null` among them when that is everything. */
const namesOf = (from, imports, isUser) => [
  ...new Set(imports.filter((one) => one.from === from && isUser(one.file)).map(({ name }) => name)),
];

/** The text of a record with what the users of a module import from it, if anything; the script that hands it on calls the module `given`. */
export function handOn(from, given, imports, isUser) {
  const names = namesOf(from, imports, isUser);
  if (!names.length) return undefined;
  return names.includes(null) ? given : `{${names.map((name) => `${name}:${given}.${name}`)}}`;
}

/** The text of a module that stands in another script: `given` is what that has handed on of it. */
export function readThere(from, given, imports, isUser) {
  const names = namesOf(from, imports, isUser);
  if (!names.length) return '';
  return names.includes(null) ? `module.exports = ${given}` : `export const {${names}} = ${given}`;
}

/**
 * Who counts as a user of what is handed on. `runs`: the modules that run in each script and part; `pages`: the scripts of each page;
 * `loads`: the parts that a script loads later. A module that only names others runs nowhere, and counts for all.
 */
export function findUsers({ runs, pages, loads }) {
  const all = new Set(Object.values(runs).flat());
  const among = (names) => {
    const users = new Set(names.flatMap((name) => runs[name] ?? []));
    return (file) => users.has(file) || !all.has(file);
  };
  const beside = (script) =>
    pages.filter((page) => page.includes(script)).flatMap((page) => [...page, ...page.flatMap((name) => loads[name] ?? [])]);
  return { isIn: (name) => among([name]), isBeside: (script) => among([...new Set(beside(script))].filter((name) => name !== script)) };
}
