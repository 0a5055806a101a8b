// Measures the data grids against a plain table of the same cells and against each other, in one run of one browser; see README.md.
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { chromium, type Page } from 'playwright';
import { findEngine } from '../scripts/setup.mjs';
import { startServer } from '../server/app.ts';

type Kind = 'grid' | 'plain' | 'desktop' | 'frozen';
/**
 * Scroll and widen are missing at run time for the plain table and for everything on a phone,
 * although the type promises them. Lines that compare such results must leave these two out.
 */
type Figures = Record<'first' | 'whole' | 'next' | 'select' | 'edit' | 'scroll' | 'widen', number>;
/** By the number of rows. */
type Results = Map<number, Record<Kind, Figures>>;

/** Rows, and how often each kind of table is measured. */
const SIZES: [rows: number, rounds: number][] = [
  [100, 25],
  [1000, 9],
  [5000, 5],
];
const SCRIPTS = ['base', 'lib', 'strings', 'core'];

/**
 * Puts page.js into the page itself, after the scripts whose $ it uses. The styles and scripts
 * have addresses from the root, so they come from whichever server the page is opened on.
 */
const pageOf = (sheet: string, scripts: string[]): string => `<!doctype html><html><head><meta charset="utf-8">
<link rel="stylesheet" href="/styles/${sheet}.css"></head><body>${scripts.map((name) => `<script src="/scripts/${name}.js"></script>`).join('')}
<script>${readFileSync(new URL('page.js', import.meta.url), 'utf8')}</script></body></html>`;

/**
 * Sorts a copy, as sort would reorder the caller's figures. Of 25 values it takes the thirteenth;
 * of an even number, the upper of the two in the middle.
 */
const median = (values: number[]): number => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];

// Has to finish before the server starts to serve dist/www, or the run would measure an older
// build. The path is relative, so the script must be started in the project's root folder.
execFileSync(process.execPath, ['scripts/build.mjs'], { stdio: 'inherit' });
const server = await startServer({ port: 0, www: 'dist/www', testMode: true });
// Frames follow each other as fast as they are ready: a pause between them would hide what they cost.
const args = ['--disable-gpu', '--disable-frame-rate-limit', '--disable-gpu-vsync'];
const browser = await chromium.launch({ executablePath: findEngine('chromium'), args });

async function open(width: number, name: string, body: string): Promise<Page> {
  const tab = await browser.newPage({ viewport: { width, height: 900 } });
  // The route must stand before the page is opened. It answers with the text made here, yet the
  // page belongs to the server's origin and loads its scripts from there.
  await tab.route(`**/${name}`, (route) => route.fulfill({ contentType: 'text/html', body }));
  await tab.goto(`${server.url}/${name}`);
  return tab;
}

/** All kinds take turns, so that whatever else the machine does meets each; the first round only warms up. */
async function measure(tabs: Partial<Record<Kind, Page>>): Promise<Results> {
  const kinds = Object.keys(tabs) as Kind[];
  const round = async (kind: Kind, rows: number): Promise<Figures> => {
    // Browsers hold back animation frames in a hidden tab, and every step in the page waits for
    // them.
    await tabs[kind]?.bringToFront();
    return (await tabs[kind]?.evaluate(
      ([k, n]) => (window as unknown as { measure(k: string, n: number): Promise<Figures> }).measure(k, n),
      [kind, rows] as const,
    )) as Figures;
  };
  const results: Results = new Map();
  for (const [rows, rounds] of SIZES) {
    const seen = Object.fromEntries(kinds.map((kind) => [kind, [] as Figures[]]));
    // Runs one round more than SIZES says and keeps it at index 0, which the medians skip: for
    // 1000 rows that is ten rounds, of which nine count.
    for (let i = 0; i <= rounds; i += 1) for (const kind of kinds) seen[kind][i] = await round(kind, rows);
    // Takes the names from what the first round returned, so a figure that a kind doesn't have
    // stays absent here too.
    const middle = (of: Figures[]): Figures =>
      Object.fromEntries(Object.keys(of[0]).map((name) => [name, median(of.slice(1).map((one) => one[name as keyof Figures]))])) as Figures;
    results.set(rows, Object.fromEntries(kinds.map((kind) => [kind, middle(seen[kind])])) as Record<Kind, Figures>);
  }
  // Two kinds can share a tab, as grid and plain do; the set closes it only once.
  for (const tab of new Set(Object.values(tabs))) await tab.close();
  return results;
}

const LINES: [caption: string, figure: keyof Figures][] = [
  ['first rendering, to the first paint', 'first'],
  ['first rendering, until all rows stand', 'whole'],
  ['next page, to the first paint', 'next'],
  ['selecting a row', 'select'],
  ['a row into edit and back', 'edit'],
  ['scrolling', 'scroll'],
  ['a column made wider', 'widen'],
];

function print(title: string, results: Results, lines: [caption: string, figure: keyof Figures, own: Kind, other: Kind][]): void {
  console.log(`\n${title}; in brackets the first one's milliseconds`);
  console.log(`${''.padEnd(44)}${SIZES.map(([rows]) => `${rows} rows`.padStart(18)).join('')}`);
  for (const [caption, figure, own, other] of lines) {
    // A cell is the first kind's time divided by the second's: 30 ms against 20 ms prints "1.50
    // (30.0)". A map keeps the order in which it was filled, that of SIZES, so the cells stand
    // under the right headings.
    const cells = [...results.values()].map(
      (one) => `${(one[own][figure] / one[other][figure]).toFixed(2)} (${one[own][figure].toFixed(1)})`,
    );
    console.log(caption.padEnd(44) + cells.map((cell) => cell.padStart(18)).join(''));
  }
}

/**
 * Needs the sizes 100 and 5000 in SIZES. Without them the fallbacks 1 and 0 keep the line
 * printing, but its number means nothing.
 */
const tellFirstPaint = (results: Results, kind: Kind): void => {
  const hundred = results.get(100)?.plain.first ?? 1;
  const large = results.get(5000)?.[kind].first ?? 0;
  console.log(`first paint of 5000 rows / plain table of 100 rows: ${(large / hundred).toFixed(2)}`);
};

/** Rows of the server, with two looked-up columns and without them, in turns. */
async function measureNames(tab: Page): Promise<void> {
  // The request shares its cookies with the tab, so a session that the answer sets also holds for
  // the page's own calls.
  await tab.request.post(`${server.url}/test/reset`, { data: { user: 'demo' } });
  // First the times with names, then those without, matching at === 0 below.
  const seen: [number[], number[]] = [[], []];
  for (let i = 0; i <= 25; i += 1)
    for (const at of [0, 1])
      seen[at][i] = await tab.evaluate(
        (hasNames) => (window as unknown as { measureOrders(hasNames: boolean): Promise<number> }).measureOrders(hasNames),
        at === 0,
      );
  const [named, plain] = seen.map((times) => median(times.slice(1)));
  console.log(`\n50 rows with two looked-up columns / without them: ${(named / plain).toFixed(2)} (${named.toFixed(1)})`);
  await tab.close();
}

const against = (own: Kind, other: Kind): [string, keyof Figures, Kind, Kind][] =>
  LINES.map(([caption, figure]) => [caption, figure, own, other]);

const responsive = pageOf('app', SCRIPTS);
const phone = await open(390, 'phone', responsive);
const wide = await open(1280, 'wide', responsive);
// The kit's grid takes the place of the other one, whose formats it shows here.
const desk = await open(1280, 'desk', pageOf('desktop', [...SCRIPTS, 'desktopkit']));

// Gets a tab of its own, in which no grid round has replaced $.loadData.
await measureNames(await open(1280, 'names', responsive));
const onPhone = await measure({ grid: phone, plain: phone });
// Only the first five lines: the plain table has no figures for scrolling and widening.
print('phone (390 px): responsive grid / plain table', onPhone, against('grid', 'plain').slice(0, 5));
tellFirstPaint(onPhone, 'grid');
const onDesk = await measure({ grid: wide, plain: wide, desktop: desk, frozen: desk });
print('desktop (1280 px): responsive grid / plain table', onDesk, against('grid', 'plain').slice(0, 5));
tellFirstPaint(onDesk, 'grid');
print('desktop (1280 px): grid of desktop pages / responsive grid', onDesk, [
  ...against('desktop', 'grid'),
  ['scrolling with two frozen columns / without', 'scroll', 'frozen', 'desktop'],
]);
await browser.close();
await server.close();
process.exit(0);
