// npm test: style, types, build and every test, on a machine that may have nothing but Node.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { installEngines, installPackages } from './setup.mjs';

installPackages();
installEngines();
const node = process.execPath;
/** The whole, then each family of controls by itself: it may use only what it imports. */
const programs = ['tsconfig.json', 'tsconfig.node.json'].concat(
  readdirSync('src', { recursive: true }).flatMap((file) => (file.endsWith('tsconfig.json') ? `src/${file}` : [])),
);
const steps = [
  ['node_modules/@biomejs/biome/bin/biome', 'ci', '--diagnostic-level=error'],
  ...programs.map((program) => ['node_modules/typescript/bin/tsc', '-p', program]),
  ['scripts/reference.mjs', '--check'],
  ['scripts/build.mjs', '--strict'],
  ['node_modules/vitest/vitest.mjs', 'run', ...process.argv.slice(2)],
];
for (const step of steps) {
  const { status } = spawnSync(node, step, { stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
}
