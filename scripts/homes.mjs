// Which script of a page brings which module: the first one that needs it. The scripts after it read the module there.
import { comeTogether, fetchedBefore } from './pages.mjs';

/**
 * The ways in which a page of a kind is put together: with none of its optional parts, with any one or two of them, or with all. A part
 * that others must stand before comes with these.
 * @param {{ scripts: string[], parts?: string[], before?: Record<string, string[]> }} kind
 */
export function combinations({ scripts, parts = [], before = fetchedBefore }) {
  const withEarlier = (names) => parts.filter((one) => names.some((name) => name === one || before[name]?.includes(one)));
  const groups = parts.map((one) => parts.filter((other) => comeTogether(one, other))).filter(([first], i) => first === parts[i]);
  const pairs = groups.flatMap((one, i) => groups.slice(i + 1).map((other) => [...one, ...other]));
  return [[], ...groups, ...pairs, parts].map((some) => ['base', ...scripts, ...withEarlier(some)]);
}

const setsOf = (lists) => new Map(Object.entries(lists).map(([name, list]) => [name, new Set(list)]));

/**
 * `needs`: the modules that each script needs; `imports`: those that a module imports; `loads`: the parts that a script loads later with
 * `import()`; `later`: the modules that each such part needs. Gives for each script the modules that it brings, reads and hands on, and
 * for each part those that it reads; what a part needs beyond these stays with it.
 */
export function findHomes({ pages, needs, imports = {}, loads = {}, later = {} }) {
  const users = setsOf(needs);
  const names = [...new Set(pages.flat())];
  for (const name of names) if (!users.has(name)) users.set(name, new Set());
  const with_ = new Map(names.map((name) => [name, pages.filter((page) => page.includes(name))]));
  const bringer = (page, file) => page.find((name) => users.get(name).has(file));
  const handsOn = (name, file) =>
    with_.get(name).some((page) => bringer(page, file) === name && page.some((other) => other !== name && users.get(other).has(file)));
  /** The last script that stands before this one on all of these pages. */
  const commonBefore = (name, pages) => {
    const [first, ...others] = pages.map((page) => page.slice(0, page.indexOf(name)));
    return first.filter((one) => others.every((page) => page.includes(one))).pop();
  };

  let settled = false;
  const need = (name, file) => {
    if (users.get(name).has(file)) return;
    users.get(name).add(file);
    settled = false;
  };
  const loadersOf = (part) => names.filter((name) => loads[name]?.includes(part));
  while (!settled) {
    settled = true;
    for (const name of names) {
      for (const file of users.get(name)) {
        // Brought on some pages and found on others: on the former a script before it brings it, too.
        const own = with_.get(name).filter((page) => bringer(page, file) === name);
        if (own.length && own.length < with_.get(name).length) need(commonBefore(name, own), file);
        // What is handed on is handed on whole, with all that it imports.
        if (handsOn(name, file)) for (const imported of imports[file] ?? []) need(name, imported);
      }
    }
    for (const [part, files] of Object.entries(later)) {
      const loaders = loadersOf(part);
      const onPage = (file) => loaders.some((name) => with_.get(name).some((page) => bringer(page, file)));
      for (const file of files.filter(onPage)) for (const name of loaders) need(name, file);
    }
  }

  const read = new Map(
    Object.entries(later).map(([part, files]) => [part, files.filter((file) => loadersOf(part).some((name) => users.get(name).has(file)))]),
  );
  const readLater = (name, file) =>
    [...read].some(
      ([part, files]) => files.includes(file) && loadersOf(part).some((loader) => with_.get(loader).some((page) => page.includes(name))),
    );
  const scripts = names.map((name) => {
    const brings = [...users.get(name)].filter((file) => with_.get(name).every((page) => bringer(page, file) === name));
    const reads = [...users.get(name)].filter((file) => !brings.includes(file));
    return [name, { brings, reads, gives: brings.filter((file) => handsOn(name, file) || readLater(name, file)) }];
  });
  return { scripts: Object.fromEntries(scripts), parts: Object.fromEntries(read) };
}
