// What a fresh machine lacks: the packages of the lock file and, for the tests, the browser engines.
import { execFileSync, execSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const run = (command) => execSync(command, { stdio: 'inherit' });

/** Installs the packages unless the present ones already match the lock file. An older Node would stop somewhere in one of them. */
export function installPackages() {
  if (!process.getBuiltinModule) {
    console.error(`This needs Node.js 20.16, 22.3 or newer, and here is ${process.version}: https://nodejs.org has one.`);
    process.exit(1);
  }
  const stamp = 'node_modules/.installed-lock';
  const lock = readFileSync('package-lock.json', 'utf8');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return;
  // The phone projects' command line warns that it needs a newer Node: `npm run phone` sees to that.
  run('npm ci --no-fund --no-audit --loglevel=error');
  writeFileSync(stamp, lock);
}

/**
 * The engines of the tests: how each is found, and the packages that it comes in, the best first. A variable of its name may hold another path.
 * Chromium without windows does the same work in half the time.
 */
const engines = {
  chromium: {
    look: ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome'].map((name) => `command -v ${name}`).join(' || '),
    from: ['chromium-headless-shell fonts-wqy-zenhei', 'chromium fonts-wqy-zenhei'],
  },
  firefox: { look: 'command -v firefox-esr || command -v firefox', from: ['firefox-esr'] },
  webkit: { look: 'command -v Xvfb > /dev/null && ls /usr/lib*/*/webkit2gtk-4.1/MiniBrowser', from: ['libwebkit2gtk-4.1-0 xvfb'] },
};

/** The path of an engine, or an empty text. */
export function findEngine(name) {
  const named = process.env[name.toUpperCase()];
  if (named) return named;
  try {
    const stdio = ['ignore', 'pipe', 'ignore'];
    return execFileSync('sh', ['-c', engines[name].look], { encoding: 'utf8', stdio }).split('\n')[0];
  } catch {
    return '';
  }
}

/** Installs the missing engines where that can be done. Chromium has to be there; in CI the others, too. */
export function installEngines() {
  const missing = () => Object.keys(engines).filter((name) => !findEngine(name));
  if (missing().length && existsSync('/usr/bin/apt-get')) {
    const apt = `${process.getuid?.() === 0 ? '' : 'sudo '}env DEBIAN_FRONTEND=noninteractive apt-get -qq -o DPkg::Lock::Timeout=300`;
    const succeeds = (work) => {
      try {
        run(`${apt} ${work}`);
        return true;
      } catch {
        return false;
      }
    };
    succeeds('update');
    for (const name of missing())
      if (!engines[name].from.some((packages) => succeeds(`install -y --no-install-recommends ${packages}`)))
        console.error(`${name} could not be installed.`);
  }
  const needed = process.env.CI ? missing() : missing().filter((name) => name === 'chromium');
  if (needed.length) throw new Error(`The tests need ${needed}: install it, or name its path in ${`${needed}`.toUpperCase()}.`);
}
