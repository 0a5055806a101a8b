/** An answer that tells why a request is not served. Pages show the title of the error page, or the whole plain text. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 500,
    /** Answer the message alone, for pages that compare it with their own texts. */
    readonly plain = false,
  ) {
    super(message);
  }
}

const FULL = 'its disk is full';
const CLOSED = 'it may not write there';
const UNWRITTEN: Record<string, string | undefined> = { ENOSPC: FULL, EDQUOT: FULL, EACCES: CLOSED, EPERM: CLOSED, EROFS: CLOSED };

/** Why a file could not be written, for whoever waits for it. */
export function unwritten(error: unknown): unknown {
  const { code } = error as { code?: string };
  return code ? new Refusal(`The server could not store this: ${UNWRITTEN[code] ?? code}.`) : error;
}

/** The request itself is wrong: a field that is unknown, missing, or written in other letters. */
export const wrongRequest = (message: string): Refusal => new Refusal(message, 400);

/** What a request names among these, and never what every object has by itself: "constructor" is no mode. */
export function oneOf<T>(kind: string, all: Record<string, T>, name: string): T {
  if (Object.hasOwn(all, name)) return all[name];
  throw wrongRequest(`There is no ${kind} "${name}", only ${Object.keys(all).filter(Boolean).join(', ')}.`);
}
