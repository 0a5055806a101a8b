/*
 * Checks how a page's script tag is filled in. The markup of each case goes through `fillTag`, and
 * the script addresses that come out are compared by their order. The last test reads the modules
 * behind a bundle and asks that `parts` lists each control they make, so a control added there
 * without an entry in `parts` fails here.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { appParts, parts } from './pages.mjs';
import { fillOrTell, fillTag } from './tag.mjs';

/**
 * The lazy group leaves a trailing `?v=0` to the second one, so "../scripts/core.js?v=0" counts as
 * "../scripts/core.js".
 */
const named = (markup: string): string => [...fillTag(markup).matchAll(/src="([^"]*?)(\?v=0)?"/g)].map(([, file]) => file).join(' ');
const FRAMED = '../settings.js ../scripts/base.js ../scripts/jquery.js ../scripts/bootstrap.js ../scripts/strings.js ../scripts/core.js';

test.each([
  ['a page without further controls', '<table class="bootstrap-datagrid">', '', ''],
  ['a schedule', '<div class="bootstrap-schedule">', '', ' ../scripts/schedule.js'],
  ['an editor of a column', `<th data-options="editor:{type:'timebox'}">`, '', ' ../scripts/choices.js'],
  ['cells that hold a map', `<th data-options="field:'PLACE',format:'map;latlng'">`, '', ' ../scripts/map.js'],
  ['a control that a page script makes', '<p>', ' data-with="schedule"', ' ../scripts/schedule.js'],
])('%s', (_, markup, more, expected) => {
  // The expected ending starts with a space, since it directly follows "workflow.js"; an empty one
  // means that nothing comes after it.
  const scripts = named(`${markup}<script src="../scripts/page.js"${more}></script>`);
  expect(scripts.startsWith(FRAMED)).toBe(true);
  expect(scripts.endsWith(`../scripts/workflow.js${expected}`)).toBe(true);
});

test('another kind of page, at the root', () => {
  expect(named('<script src="scripts/page.js" data-page="timeout"></script>')).toBe(
    'settings.js scripts/base.js scripts/strings.js scripts/timeout.js',
  );
});

test('a page that lists its scripts stays as it is; a misspelt name is told', () => {
  const own = '<script src="../scripts/core.js"></script>';
  expect(fillTag(own)).toBe(own);
  expect(() => fillTag('<script src="../scripts/page.js" data-with="shedule"></script>')).toThrow('"shedule"');
  // Unlike `fillTag`, this one returns the message as markup, so the "<" of the name must arrive
  // escaped.
  expect(fillOrTell('<script src="../scripts/page.js" data-page="<b"></script>')).toContain(
    '<p>There is no kind of page data-page="&#60;b"',
  );
});

/** The controls that a script makes by itself, as its modules name them. */
function madeBy(script: string): string[] {
  const modules = [...readFileSync(`src/bundles/${script}.ts`, 'utf8').matchAll(/^import '(\.\.\/.*)'/gm)];
  return modules.flatMap(([, path]) => {
    const file = join('src/bundles', path);
    const text = readFileSync(existsSync(`${file}.ts`) ? `${file}.ts` : join(file, 'index.ts'), 'utf8');
    // A name lands in the first group or, for a marker, in the second; the other stays undefined.
    const made = /\b(?:createObj|defineControl|defineField|installField)(?:<\w+>)?\('(\w+)'|\bmarker: 'tarn-(\w+)'/g;
    return [...text.matchAll(made)].map(([, name, marker]) => name ?? marker);
  });
}

test.each([...Object.keys(appParts), 'desktoptree', 'desktopmore', 'mobilefields', 'mobileshell'])(
  'a page gets the script "%s" for each control that it makes',
  (script) => {
    expect(parts[script as keyof typeof parts]).toEqual(expect.arrayContaining(madeBy(script)));
  },
);
