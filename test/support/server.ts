import { startServer } from '../../server/app.ts';

/** One development server with fresh data for all browser tests; they reach it through the proxy, on their own origin. */
export default async function setup(): Promise<() => Promise<void>> {
  const server = await startServer({ port: Number(process.env.TEST_SERVER_PORT), testMode: true });
  return async () => {
    await server.close();
  };
}
