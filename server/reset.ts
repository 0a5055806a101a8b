// `npm run reset`: throws away the changed data and the uploads; the next start begins with the sample data.
import { rmSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

const folder = join(import.meta.dirname, '../.data');
/** A server on another port keeps data of its own: two that wrote one file would lose each other's changes. */
export const dataFile = (port: number): string => join(folder, `${port}`, 'server.db');

if (resolve(process.argv[1] ?? '') === fileURLToPath(import.meta.url)) {
  const port = Number(process.env.PORT);
  rmSync(port ? dirname(dataFile(port)) : folder, { recursive: true, force: true });
  console.log('The sample data are back. Start the server again if it is running.');
}
