// The fields of a request, in the order in which they were sent, and the check that they are the expected ones.
import { Readable } from 'node:stream';
import type { Request as HttpRequest } from 'express';
import { Refusal, wrongRequest } from './refusal.ts';

export interface SentFile {
  field: string;
  name: string;
  bytes: Buffer;
}

/**
 * In bytes: 67108864, compared with the length that the request announces.
 */
const largest = 64 * 1024 * 1024;

/**
 * Pairs in a list keep the order and the repeated names that a map would lose: `get` answers the
 * first of a name, `all` every one.
 */
export class Fields {
  constructor(
    readonly entries: [string, string][],
    readonly files: SentFile[] = [],
  ) {}

  has(name: string): boolean {
    return this.entries.some(([one]) => one === name);
  }

  /** The field's text; the empty text when it was not sent. */
  get(name: string): string {
    return this.entries.find(([one]) => one === name)?.[1] ?? '';
  }

  all(name: string): string[] {
    return this.entries.filter(([one]) => one === name).map(([, value]) => value);
  }

  /**
   * A missing or empty field gives `empty`, but a sent `null` comes back as null. Nothing compares
   * the parsed value with `T`: callers must do so where it matters.
   */
  json<T>(name: string, empty: T): T {
    const text = this.get(name);
    if (!text) return empty;
    try {
      return JSON.parse(text) as T;
    } catch {
      throw wrongRequest(`The field "${name}" holds no readable JSON.`);
    }
  }

  /** Refuses fields that the request doesn't have, and such that are missing; letter case counts. */
  expect(request: string, required: string, optional = ''): void {
    // Splitting an empty list gives one empty name, which the filter drops.
    const must = required.split(' ').filter(Boolean);
    const may = optional.split(' ').filter(Boolean);
    const known = [...must, ...may];
    for (const [name] of this.entries) {
      if (known.includes(name)) continue;
      // "remotename" is refused too, but the answer then tells the spelling "RemoteName".
      const near = known.find((one) => one.toLowerCase() === name.toLowerCase());
      throw wrongRequest(
        `${request}: unknown field "${name}"; ${near ? `it is written "${near}"` : `the fields are ${known.join(', ') || 'none'}`}.`,
      );
    }
    // A field that was sent empty is not missing.
    const missing = must.find((name) => !this.has(name));
    if (missing) throw wrongRequest(`${request}: the field "${missing}" is missing.`);
  }
}

/**
 * Requests that aren't a POST, have no type or bring JSON give no fields, and their body stays
 * unread. The announced length is checked before reading begins.
 */
export async function readFields(request: HttpRequest): Promise<Fields> {
  const type = request.headers['content-type'] ?? '';
  if (request.method !== 'POST' || !type) return new Fields([]);
  if (Number(request.headers['content-length'] ?? 0) > largest) throw new Refusal('The request is too large.', 413);
  if (type.includes('json')) return new Fields([]);
  const body = Readable.toWeb(request) as unknown as ReadableStream;
  // The type goes along because it holds the boundary between the parts of a form; a stream as
  // body demands `duplex`.
  const init = { method: 'POST', headers: { 'content-type': type }, body, duplex: 'half' };
  let form: FormData;
  try {
    form = await new Request('http://form/', init as RequestInit).formData();
  } catch {
    throw wrongRequest('The body of the request is no form.');
  }
  const entries: [string, string][] = [];
  const files: SentFile[] = [];
  for (const [field, value] of form as unknown as Iterable<[string, string | File]>) {
    if (typeof value === 'string') entries.push([field, value]);
    else files.push({ field, name: value.name, bytes: Buffer.from(await value.arrayBuffer()) });
  }
  return new Fields(entries, files);
}

/**
 * The base only makes a relative address complete; nothing of it gets into the fields.
 */
export const queryFields = (address: string): Fields => new Fields([...new URL(address, 'http://server').searchParams]);
