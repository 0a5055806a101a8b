// `npm run reset`: throws away the changed data and the uploads of a port; its next start begins with the sample data.
import { rmSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

export const port = Number(process.env.PORT) || 8080;
/** A server on another port keeps data of its own: two that wrote one file would lose each other's changes. */
export const dataFile = join(import.meta.dirname, '../.data', `${port}`, 'server.db');

if (resolve(process.argv[1] ?? '') === fileURLToPath(import.meta.url)) {
  rmSync(dirname(dataFile), { recursive: true, force: true });
  console.log(`The sample data are back for port ${port}. Start its server again if it is running.`);
}
