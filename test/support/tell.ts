import { expect, vi } from 'vitest';

/** Asks the test side of the development server from a browser test: "reset", "next", "release", "expire", "log", "query", "lock", "set". */
export async function tell<T = unknown>(what: string, fields: object = {}): Promise<T> {
  const answer = await fetch(`/test/${what}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(fields),
  });
  const text = await answer.text();
  if (!answer.ok) throw new Error(`/test/${what}: ${answer.status} ${text}`);
  return (text ? JSON.parse(text) : undefined) as T;
}

// The requests of the page; a new test begins with none.
const asked = new Set<XMLHttpRequest>();
const { send } = XMLHttpRequest.prototype;
XMLHttpRequest.prototype.send = function (body) {
  asked.add(this);
  send.call(this, body);
};
/** How many are still without their answer. */
export const onTheirWay = (): number => [...asked].filter(({ readyState }) => readyState > 0 && readyState < 4).length;

/** What the next requests are held by, until they are released. */
const held: string[] = [];

export function forgetRequests(): void {
  asked.clear();
  held.length = 0;
}

interface Sent {
  path: string;
  fields: [string, string][];
  /** Once it has been answered. */
  status?: number;
}

const has = ({ path, fields }: Sent, text: string): boolean => `${path} ${fields.map((field) => field.join('=')).join('&')}`.includes(text);
const waits = ({ status }: Sent): boolean => !status;

/** The next request with this text stays with the server until `release`; `more` says what answer it gets then. */
export async function hold(match: string, more: object = {}): Promise<void> {
  held.push(match);
  await tell('next', { match, hold: true, ...more });
}

/** Waits until the server has got what it is to hold. */
export const arrived = (): Promise<void> =>
  vi.waitFor(async () => {
    const waiting = (await tell<Sent[]>('log')).filter(waits);
    expect(held.filter((text) => !waiting.some((one) => has(one, text)))).toEqual([]);
  });

/** What is held goes on. */
export async function release(): Promise<void> {
  await arrived();
  held.length = 0;
  await tell('release');
}

/** Lets the page do what follows from what has just happened: its next steps, and those that they put off until they are done. */
export async function settled(): Promise<void> {
  for (let turn = 0; turn < 5; turn++) await new Promise((done) => setTimeout(done));
}

/** Waits until the server has answered all requests with this text, at least `count`, and the page has dealt with the answers. */
export async function answered(text = '', count = 1): Promise<void> {
  await vi.waitFor(async () => {
    const log = await tell<Sent[]>('log');
    const found = log.filter((one) => has(one, text));
    expect(found.length).toBeGreaterThanOrEqual(count);
    expect(found.filter(waits)).toEqual([]);
    // Those that are still with the server have no answer; all others have reached the page.
    expect(onTheirWay(), 'answers on their way').toBeLessThanOrEqual(log.filter(waits).length);
  });
  await settled();
}
