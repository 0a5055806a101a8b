// What a fresh machine lacks: the packages of the lock file and, for the tests, a Chromium.
import { execFileSync, execSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const run = (command) => execSync(command, { stdio: 'inherit' });

/** Installs the packages unless the present ones already match the lock file. */
export function installPackages() {
  const stamp = 'node_modules/.installed-lock';
  const lock = readFileSync('package-lock.json', 'utf8');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return;
  // The phone projects' command line warns that it needs a newer Node: `npm run phone` sees to that.
  run('npm ci --no-fund --no-audit --loglevel=error');
  writeFileSync(stamp, lock);
}

const find = () => {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  try {
    return execFileSync('sh', ['-c', 'command -v chromium || command -v chromium-browser || command -v google-chrome'], {
      encoding: 'utf8',
    }).trim();
  } catch {
    return '';
  }
};

/** The path of a Chromium: `CHROMIUM`, or the one on PATH, or Debian's, installed on the spot. */
export function findChromium() {
  if (!find()) {
    if (!existsSync('/usr/bin/apt-get')) throw new Error('The tests need Chromium: install it, or name its path in CHROMIUM.');
    const sudo = process.getuid?.() === 0 ? '' : 'sudo ';
    run(`${sudo}apt-get update -qq`);
    run(`${sudo}env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends chromium fonts-wqy-zenhei`);
  }
  return find();
}
