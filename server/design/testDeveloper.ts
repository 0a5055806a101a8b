// For the tests of what the console asks: a server of their own, and a developer who finds fresh data each time.
import { afterAll, beforeAll, beforeEach } from 'vitest';
import { type RunningServer, startServer } from '../app.ts';
import { type Answer, Visitor } from '../testClient.ts';

let server: RunningServer;
/** Who is at work in this test. */
export let developer: Visitor;
export const workAs = (who: Visitor): void => {
  developer = who;
};

export const design = (type: string, mode: string, fields: Record<string, unknown> = {}, who = developer): Promise<Answer> =>
  who.post('/design', { type, mode, ...fields });

/** Somebody else, who has nothing open yet. */
export const newcomer = (): Visitor => new Visitor(server.url);

/** Each test file calls this once. */
export function startWork(): void {
  beforeAll(async () => {
    server = await startServer({ port: 0, testMode: true });
  });
  afterAll(() => server.close());
  beforeEach(async () => {
    developer = newcomer();
    await developer.test('reset', { user: 'demo' });
  });
}
