// npm start: from a fresh clone to a running system.
import { spawn } from 'node:child_process';
import { installPackages } from './setup.mjs';

installPackages();
const { build } = await import('./build.mjs');
await build();
const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], { stdio: 'inherit' });
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal));
server.on('exit', (code) => process.exit(code ?? 0));
