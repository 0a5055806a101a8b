// npm test: style, types, build and every test, on a machine that may have nothing but Node.
import { spawnSync } from 'node:child_process';
import { installEngines, installPackages } from './setup.mjs';

installPackages();
installEngines();
const node = process.execPath;
const steps = [
  ['node_modules/@biomejs/biome/bin/biome', 'ci', '--diagnostic-level=error'],
  ['node_modules/typescript/bin/tsc', '-p', 'tsconfig.json'],
  ['node_modules/typescript/bin/tsc', '-p', 'tsconfig.node.json'],
  ['scripts/build.mjs'],
  ['node_modules/vitest/vitest.mjs', 'run', ...process.argv.slice(2)],
];
for (const step of steps) {
  const { status } = spawnSync(node, step, { stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
}
