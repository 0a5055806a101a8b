// Starts the development server: PORT chooses the port, TEST_MODE=1 answers what tests order.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { startServer } from './app.ts';
import { Refusal } from './refusal.ts';
import { dataFile } from './reset.ts';

/**
 * Number gives NaN for words and 0 for an empty text, so both fall back to 8080, as does an unset
 * PORT.
 */
const port = Number(process.env.PORT) || 8080;
const www = join(import.meta.dirname, '../dist/www');
/**
 * Stays undefined without APP_ORIGINS; "a, b" gives the two entries a and b.
 */
const origins = process.env.APP_ORIGINS?.split(',').map((origin) => origin.trim());
try {
  const server = await startServer({ port, dataFile: dataFile(port), www, origins, testMode: process.env.TEST_MODE === '1' });
  if (!existsSync(www)) console.log('The app is not built yet: run `npm run build`.');
  console.log(`\n  The app runs at ${server.url}\n  Log on as demo, password demo (or anna, password anna).\n`);
  const stop = (): void => void server.close().then(() => process.exit(0));
  process.on('SIGINT', stop).on('SIGTERM', stop);
} catch (error) {
  const taken = (error as { code?: string }).code === 'EADDRINUSE';
  // A port in use names the next one (8080 suggests 8081) and a Refusal shows its message alone;
  // other errors leave false here, so the whole error is printed.
  const told = taken ? `Port ${port} is taken. Choose another: PORT=${port + 1} npm start` : error instanceof Refusal && error.message;
  console.error(told || error);
  process.exit(1);
}
