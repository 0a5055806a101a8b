import { execFileSync } from 'node:child_process';
import { createServer } from 'node:net';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';

const chromium = process.env.CHROMIUM || execFileSync('sh', ['-c', 'command -v chromium'], { encoding: 'utf8' }).trim();
process.env.CHROMIUM = chromium;
const args = [
  '--disable-gpu',
  '--disable-quic',
  '--no-first-run',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
];

/** The development server of the browser tests gets a port of its own, so that several runs can stand side by side. */
const freePort = () =>
  new Promise<number>((done) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const { port } = probe.address() as { port: number };
      probe.close(() => done(port));
    });
  });
const port = Number(process.env.TEST_SERVER_PORT) || (await freePort());
process.env.TEST_SERVER_PORT = String(port);
const target = `http://127.0.0.1:${port}`;
const served = [
  '/handler',
  '/main',
  '/file',
  '/Files',
  '/Image',
  '/images',
  '/logon',
  '^/test/[a-z]+$',
  '/ReportViewerTemplate.aspx',
  '/app',
];

export default defineConfig({
  test: {
    reporters: [
      'default',
      {
        onTestRunEnd(files) {
          const tests = files.flatMap((file) => [...file.children.allTests()]);
          const count = (state: string) => tests.filter((test) => test.result().state === state).length;
          console.log(`\n${count('passed')} passed, ${count('failed')} failed, ${count('skipped')} skipped`);
        },
      },
    ],
    projects: [
      {
        test: {
          name: 'unit',
          environment: 'node',
          include: ['{src,server,scripts}/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts', 'node_modules'],
        },
      },
      {
        test: {
          name: 'e2e',
          environment: 'node',
          include: ['test/e2e/**/*.test.ts'],
          testTimeout: 90000,
          hookTimeout: 60000,
          expect: { poll: { timeout: 10000 } },
        },
      },
      {
        server: { proxy: Object.fromEntries(served.map((path) => [path, { target }])) },
        optimizeDeps: { entries: ['src/**/*.ts'], include: ['jquery', 'bootstrap/js/modal.js'] },
        test: {
          name: 'browser',
          include: ['src/**/*.browser.test.ts'],
          globalSetup: ['test/support/server.ts'],
          setupFiles: ['test/support/page.ts'],
          testTimeout: 45000,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            instances: [{ browser: 'chromium' }],
            provider: playwright({ launchOptions: { executablePath: chromium, args } }),
          },
        },
      },
    ],
  },
});
