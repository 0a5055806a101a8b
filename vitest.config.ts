import { createServer } from 'node:net';
import { playwright } from '@vitest/browser-playwright';
import type { ProxyOptions } from 'vite';
import { defineConfig, type TestProjectInlineConfiguration } from 'vitest/config';
import type { BrowserConfigOptions } from 'vitest/node';
import { findEngine } from './scripts/setup.mjs';
import { engine } from './test/support/engines.ts';
import { summary, watch } from './test/support/summary.ts';

const chromium = findEngine('chromium');
process.env.CHROMIUM = chromium;
const args = [
  '--disable-gpu',
  '--disable-quic',
  '--no-first-run',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
];

const isWhole = process.env.npm_lifecycle_event === 'test';

/** In `npm test` a failed test of pages runs once more; the summary names it. */
const retry = isWhole ? 1 : 0;

/**
 * What these do is to ask the server and to show and store what it answers: `npm test` runs them in Chromium alone. All that an engine does in
 * its own way, such as keys, focus, layout, dates, files and lost connections, is tried in each.
 */
const alike = [
  'src/console/**',
  'src/designer/{editors,properties}/**',
  'src/core/unanswered.browser.test.ts',
  'src/core/datagrid/{clientmove,saving}.browser.test.ts',
  'test/families/{,entries.}{alternate,edition,phone}.browser.test.ts',
];

/** Half of the processors for the whole-app tests, half for those of controls, which run in one engine after the other. */
const maxWorkers = '50%';

/** The development server of the browser tests gets a port of its own, so that several runs can stand side by side. */
const freePort = () =>
  new Promise<number>((done) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const { port } = probe.address() as { port: number };
      probe.close(() => done(port));
    });
  });
/** What that server answers. Whole addresses, for the tests' own files have the path of the project's folder, whatever that is called. */
const served = [
  '/handler/',
  '/json/',
  '/Files/',
  '/Image/',
  '/images/',
  '/ReportViewerTemplate.aspx',
  '/sysmsg',
  '^/mobile/[^/]+\\.aspx$',
  '^/(main|file|flow|logon|design)(\\?|$)',
  '^/design/',
  '^/test/[a-z]+$',
];

/** The tests of controls and other parts of pages, in one engine and with a development server of their own. */
async function inPages(name: string, browser: BrowserConfigOptions): Promise<TestProjectInlineConfiguration> {
  const port = await freePort();
  const proxy: ProxyOptions = {
    target: `http://127.0.0.1:${port}`,
    /** An answer that breaks off at the server breaks off here too. */
    configure(server) {
      server.on('proxyRes', (answer, _request, response) => void answer.on('close', () => answer.complete || response.destroy()));
    },
  };
  return {
    server: { headers: { 'Cache-Control': 'max-age=3600' }, proxy: Object.fromEntries(served.map((path) => [path, proxy])) },
    optimizeDeps: { entries: ['src/**/*.ts'], include: ['jquery', 'bootstrap/js/modal.js', 'fflate'] },
    test: {
      name,
      include: ['{src,test}/**/*.browser.test.ts'],
      exclude: ['node_modules', ...(isWhole && name !== 'browser' ? alike : [])],
      env: { TEST_SERVER_PORT: `${port}` },
      globalSetup: ['test/support/server.ts'],
      setupFiles: ['test/support/page.ts'],
      testTimeout: 90000,
      expect: { poll: { timeout: 30000 } },
      retry,
      restoreMocks: true, // a second try begins like the first
      maxWorkers,
      browser: { api: { host: '127.0.0.1' }, enabled: true, headless: true, screenshotFailures: false, ...browser },
    },
  };
}

const engines = (['firefox', 'webkit'] as const).map((browser) => ({ browser, path: findEngine(browser) }));
const others = engines
  .filter(({ path }) => path)
  .map(({ browser, path }) => inPages(browser, { instances: [{ browser }], provider: engine(browser, path) }));
const missing = engines.filter(({ path }) => !path).map(({ browser }) => browser);

export default defineConfig({
  test: {
    reporters: ['default', summary(missing), watch()],
    silent: 'passed-only', // what passing tests print would bury the failing ones
    browser: { connectTimeout: 180000 },
    projects: [
      {
        test: {
          name: 'unit',
          environment: 'node',
          isolate: false,
          maxWorkers,
          include: ['{src,server,scripts}/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts', 'node_modules'],
          testTimeout: 45000,
        },
      },
      {
        test: {
          name: 'e2e',
          environment: 'node',
          isolate: false,
          include: ['test/e2e/**/*.test.ts'],
          testTimeout: 180000,
          hookTimeout: 60000,
          retry,
          maxWorkers,
          expect: { poll: { timeout: 30000 } },
        },
      },
      await inPages('browser', {
        instances: [{ browser: 'chromium' }],
        provider: playwright({ launchOptions: { executablePath: chromium, args } }),
      }),
      ...(await Promise.all(others)),
    ],
  },
});
