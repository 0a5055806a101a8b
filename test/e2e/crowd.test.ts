// Two people, one of them with two windows, change the same orders at random, while the server is slow and fails now and then: nobody's value
// goes back to an older one unless its user was told.
import { afterAll, beforeAll, test } from 'vitest';
import { type App, startApp } from '../support/app.ts';
import { playGame } from '../support/crowd.ts';
import { PAGES, PHONE_LINES, type RecordPage } from '../support/recordPages.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

const PLACES: Record<string, RecordPage> = { app: PAGES.app, desk: PAGES.desk, phone: PAGES.phone, 'phone lines': PHONE_LINES };

/** A short game, in which they meet often. */
const SHORT = { changes: 12, delay: 500, records: 4 };
/** `PLAYED=500 SEED=7 npx vitest run --project e2e test/e2e/crowd.test.ts` makes 500 changes on each page, in long games from this seed on. */
const LONG = { changes: 30, delay: 1500, records: 20 };
const { PLAYED, SEED = 1 } = process.env;
const game = PLAYED ? LONG : SHORT;
const SEEDS = Array.from({ length: Math.ceil(Number(PLAYED ?? 1) / game.changes) }, (_, i) => Number(SEED) + i);

test.concurrent.for(SEEDS.flatMap((seed) => Object.keys(PLACES).map((name) => [name, seed] as const)))(
  '%s: game %i',
  { timeout: 900000 }, // people wait for each other, and the machine may be busy
  async ([name, seed], { expect }) => {
    const { entries, faults, story } = await playGame(app, PLACES[name], { ...game, seed });
    const saved = entries.filter(({ savedAt }) => savedAt).length;
    const told = [faults.join(' ') || `${saved} of ${entries.length} saved`, ...story].join('\n');
    expect(faults, told).toEqual([]);
    expect(saved, told).toBeGreaterThan(game.changes / 3);
  },
);
