// Firefox and WebKit for the browser tests. They need no driver: a page with tests runs itself, an engine is only started with its address.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { playwright } from '@vitest/browser-playwright';

type Engine = 'firefox' | 'webkit';

/** Nothing may open in front of the tests, which would lose the keyboard for good: no welcome, no list of downloads, no tab with a PDF. */
const preferences = {
  'browser.shell.checkDefaultBrowser': false,
  'browser.aboutwelcome.enabled': false,
  'datareporting.policy.dataSubmissionEnabled': false,
  'browser.download.alwaysOpenPanel': false,
  'browser.download.panel.shown': true,
  'pdfjs.disabled': true,
  'browser.download.folderList': 2, // the one named by "dir"
};

/** Starts an engine with one page and a profile of its own in `home`. Only a window in front has the focus, so each page gets an engine. */
const starts = {
  async firefox(path: string, url: string, home: string): Promise<ChildProcess[]> {
    const lines = Object.entries({ ...preferences, 'browser.download.dir': home }).map(
      (line) => `user_pref(${line.map((part) => JSON.stringify(part)).join()});`,
    );
    writeFileSync(join(home, 'user.js'), lines.join('\n'));
    return [spawn(path, ['--headless', '--no-remote', '--profile', home, url], { stdio: 'ignore' })];
  },
  async webkit(path: string, url: string, home: string): Promise<ChildProcess[]> {
    const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x900x24', '-nolisten', 'tcp'], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    });
    const [display] = await once(screen.stdio[3] as NodeJS.ReadableStream, 'data');
    // On a graphics card it would draw with several threads, which crash now and then where software stands in for one.
    const drawing = { DISPLAY: `:${`${display}`.trim()}`, GDK_BACKEND: 'x11', WEBKIT_DISABLE_COMPOSITING_MODE: '1' };
    const env = { ...process.env, ...drawing, XDG_DATA_HOME: home };
    return [screen, spawn(path, ['--private', '--full-screen', url], { stdio: 'ignore', env })];
  },
};

/** What Vitest needs to run tests in this engine. */
export function engine(name: Engine, path: string): ReturnType<typeof playwright> {
  const running: ChildProcess[] = [];
  const homes: string[] = [];
  return {
    ...playwright(),
    name,
    supportedBrowser: [name],
    providerFactory: () => ({
      name,
      supportsParallelism: true,
      getCommandsContext: () => ({}),
      async openPage(_session, url) {
        const home = mkdtempSync(join(tmpdir(), `${name}-`));
        homes.push(home);
        running.push(...(await starts[name](path, url, home)));
      },
      async close() {
        await Promise.all(running.map((started) => started.kill() && once(started, 'exit')));
        for (const home of homes) rmSync(home, { recursive: true, force: true, maxRetries: 5 });
      },
    }),
  };
}
