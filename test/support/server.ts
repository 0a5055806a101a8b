import type { TestProject } from 'vitest/node';
import { startServer } from '../../server/app.ts';

/** One development server with fresh data for all browser tests of an engine; they reach it through the proxy, on their own origin. */
export default async function setup({ config }: TestProject): Promise<() => Promise<void>> {
  const server = await startServer({ port: Number(config.env.TEST_SERVER_PORT), testMode: true });
  return async () => {
    await server.close();
  };
}
