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

interface Sent {
  path: string;
  fields: [string, string][];
  /** Once it has been answered. */
  status?: number;
}

/** Waits until the server has answered all requests with this text in their line, at least `count`, and the page has the answers. */
export async function answered(text: string, count = 1): Promise<void> {
  await vi.waitFor(async () => {
    const found = (await tell<Sent[]>('log')).filter(({ path, fields }) =>
      `${path} ${fields.map((field) => field.join('=')).join('&')}`.includes(text),
    );
    expect(found.length).toBeGreaterThanOrEqual(count);
    expect(found.filter(({ status }) => !status)).toEqual([]);
  });
  await new Promise((done) => setTimeout(done, 50));
}
