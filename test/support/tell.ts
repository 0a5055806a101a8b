/** Asks the test side of the development server from a browser test: "reset", "next", "expire", "log", "query", "lock", "set". */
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
