// Measures the data grid against a plain table of the same cells, in one run of one browser; see README.md.
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { chromium } from 'playwright';
import { findEngine } from '../scripts/setup.mjs';
import { startServer } from '../server/app.ts';

type Kind = 'grid' | 'plain';
type Figures = Record<'first' | 'whole' | 'next' | 'select' | 'edit', number>;

/** Rows, and how often each kind of table is measured. */
const SIZES: [rows: number, rounds: number][] = [
  [100, 25],
  [1000, 9],
  [5000, 5],
];
const WIDTHS = { desktop: 1280, phone: 390 };

const page = `<!doctype html><html><head><meta charset="utf-8"><link rel="stylesheet" href="/styles/app.css"></head><body>
${['base', 'lib', 'strings', 'core'].map((name) => `<script src="/scripts/${name}.js"></script>`).join('')}
<script>${readFileSync(new URL('page.js', import.meta.url), 'utf8')}</script></body></html>`;

const median = (values: number[]): number => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];

execFileSync(process.execPath, ['scripts/build.mjs'], { stdio: 'inherit' });
const server = await startServer({ port: 0, www: 'dist/www' });
const browser = await chromium.launch({ executablePath: findEngine('chromium'), args: ['--disable-gpu'] });

async function measure(width: number): Promise<Map<number, Record<Kind, Figures>>> {
  const tab = await browser.newPage({ viewport: { width, height: 900 } });
  await tab.route('**/bench', (route) => route.fulfill({ contentType: 'text/html', body: page }));
  await tab.goto(`${server.url}/bench`);
  const round = (kind: Kind, rows: number): Promise<Figures> =>
    tab.evaluate(([k, n]) => (window as unknown as { measure(k: string, n: number): Promise<Figures> }).measure(k, n), [
      kind,
      rows,
    ] as const);
  const results = new Map<number, Record<Kind, Figures>>();
  for (const [rows, rounds] of SIZES) {
    const seen: Record<Kind, Figures[]> = { grid: [], plain: [] };
    // Both kinds take turns, so that whatever else the machine does meets both; the first round only warms up.
    for (let i = 0; i <= rounds; i += 1) for (const kind of ['grid', 'plain'] as const) seen[kind][i] = await round(kind, rows);
    const middle = (kind: Kind): Figures =>
      Object.fromEntries(
        Object.keys(seen[kind][0]).map((name) => [name, median(seen[kind].slice(1).map((one) => one[name as keyof Figures]))]),
      ) as Figures;
    results.set(rows, { grid: middle('grid'), plain: middle('plain') });
  }
  await tab.close();
  return results;
}

const LINES: [string, keyof Figures][] = [
  ['first rendering, to the first paint', 'first'],
  ['first rendering, until all rows stand', 'whole'],
  ['next page, to the first paint', 'next'],
  ['selecting a row', 'select'],
  ['a row into edit and back', 'edit'],
];

for (const [name, width] of Object.entries(WIDTHS)) {
  const results = await measure(width);
  console.log(`\n${name} (${width} px): grid / plain table; in brackets the grid's milliseconds`);
  console.log(`${''.padEnd(40)}${SIZES.map(([rows]) => `${rows} rows`.padStart(18)).join('')}`);
  for (const [caption, figure] of LINES) {
    const cells = [...results.values()].map(
      ({ grid, plain }) => `${(grid[figure] / plain[figure]).toFixed(2)} (${grid[figure].toFixed(1)})`,
    );
    console.log(caption.padEnd(40) + cells.map((cell) => cell.padStart(18)).join(''));
  }
  const hundred = results.get(100)?.plain.first ?? 1;
  const large = results.get(5000)?.grid.first ?? 0;
  console.log(`first paint of 5000 rows / plain table of 100 rows: ${(large / hundred).toFixed(2)}`);
}
await browser.close();
await server.close();
process.exit(0);
