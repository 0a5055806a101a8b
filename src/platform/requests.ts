// One way to ask the server: form-encoded, with the session's cookie, and with one end for every request.
import { ifItStays } from './leaving';

export interface FailedRequest {
  responseText: string;
  /** HTTP status; 0 when no answer came. */
  status?: number;
  /** Who has the record in use that was asked for, where the server says so. */
  heldBy?: string;
  /** The user himself has ended it: there is nothing to tell him. */
  isGivenUp?: boolean;
  /** What the page could do about it has been done in vain. */
  isTried?: boolean;
  /** The record as it stands now: somebody has changed it since it was read, so nothing was sent. */
  fresh?: Record<string, unknown>;
}

/** The page hears of every answer by this event, before the steps of the request run. */
export const ANSWERED = 'answered';

export type FailureKind = 'error' | 'timeout' | 'parsererror';
export type Failure = (request: FailedRequest, kind?: FailureKind, statusText?: string) => void;

/** Fields in the order given; a member without a value goes as an empty field, a list as one field for each entry. */
export type Fields = Record<string, unknown> | readonly (readonly [string, unknown])[];

/** What a request for a `file` is answered. */
export interface ReceivedFile {
  content: Blob;
  /** The header that names it, or nothing. */
  disposition: string | null;
}

export interface RequestOptions<T> {
  method?: 'POST' | 'GET';
  /** Blocks the page until the answer; only where the caller must have it when the call returns. Can carry no time-out. */
  sync?: boolean;
  /** Reads the answer as JSON; an unreadable one is a failure. */
  json?: boolean;
  /** The answer is a file, whatever is in it: the success step gets a `ReceivedFile`. */
  file?: boolean;
  /** Gives the request up; it then has no outcome. */
  signal?: AbortSignal;
  timeout?: number;
  /** Runs before the request goes out, each time; what `go` is given stands for the server's refusal. */
  before?: Before;
  success?: (answer: T) => void;
  failure?: Failure;
  /** Runs after either of the others, also when one of them throws. */
  completion?: () => void;
}

export function encodeFields(fields: Fields): string {
  const pairs = Array.isArray(fields) ? (fields as [string, unknown][]) : Object.entries(fields);
  const body = new URLSearchParams();
  for (const [name, value] of pairs) for (const one of Array.isArray(value) ? value : [value]) body.append(name, `${one ?? ''}`);
  return body.toString();
}

const answerIn = (request: XMLHttpRequest, { json, file }: RequestOptions<never>): unknown => {
  if (file) return { content: request.response, disposition: request.getResponseHeader('Content-Disposition') } satisfies ReceivedFile;
  return json ? JSON.parse(request.responseText) : request.responseText;
};

const read = <T>(request: XMLHttpRequest, options: RequestOptions<T>): { answer: T } | undefined => {
  try {
    return { answer: answerIn(request, options as RequestOptions<never>) as T };
  } catch {
    return undefined;
  }
};

/**
 * What the page does about refusals that it can put right, such as an ended session. Answers whether it takes one on; `end` then tells
 * whether the request may go out again. `sent` is the time at which it went.
 */
export type Remedy = (refusal: FailedRequest, sent: number, sync: boolean, end: (again: boolean) => void) => boolean;

let remedy: Remedy | undefined;
export const setRemedy = (next: Remedy): void => {
  remedy = next;
};

type Before = (go: (objection?: FailedRequest) => void) => void;

interface Asked {
  address: string;
  fields: Fields | FormData;
  sync?: boolean;
}

/**
 * What a page has to settle before any of its requests goes out, a blocking one at once; `before` of a single request takes its place. What `go`
 * is given stands for the server's refusal; null lets the request pass the guard, too.
 */
let gate: ((asked: Asked, go: (refusal?: FailedRequest | null) => void) => void) | undefined;
export const setGate = (next: typeof gate): void => {
  gate = next;
};

/** Answers what speaks against a request. A blocking one fails with that; `later` sends any other as soon as nothing does any more. */
type Guard = (fields: Fields | FormData, later?: () => void) => FailedRequest | undefined;

let guard: Guard | undefined;
export const setGuard = (next: Guard): void => {
  guard = next;
};

/** Sends a request; the steps run when the answer is there. One that ends because its page is being left has no outcome. */
export function send<T = string>(address: string, fields: Fields | FormData, options: RequestOptions<T> = {}): void {
  attempt(address, fields, options, remedy);
}

function attempt<T>(address: string, fields: Fields | FormData, options: RequestOptions<T>, cure?: Remedy): void {
  const { before, sync, failure, completion } = options;
  const go = (objection?: FailedRequest): void => {
    if (!objection) {
      dispatch(address, fields, options, cure);
      return;
    }
    try {
      failure?.(objection, 'error');
    } finally {
      completion?.();
    }
  };
  const pass = (refusal?: FailedRequest | null): void => {
    const later = (): void => attempt(address, fields, options, cure);
    const objection = refusal === undefined ? guard?.(fields, sync ? undefined : later) : refusal;
    if (objection) {
      if (sync || refusal) go(objection);
    } else if (before) before(go);
    else go();
  };
  if (gate && !before) gate({ address, fields, sync }, pass);
  else pass();
}

function dispatch<T>(address: string, fields: Fields | FormData, options: RequestOptions<T>, cure?: Remedy): void {
  const { method = 'POST', sync = false, file, signal, timeout, success, failure, completion } = options;
  if (signal?.aborted) return;
  const request = new XMLHttpRequest();
  const sent = Date.now();
  const isRefused = (): boolean => request.status < 200 || request.status >= 300;
  let isTried = false;
  const fail = (kind: FailureKind): void => {
    const { status, statusText } = request;
    const responseText = request.responseType ? '' : request.responseText;
    const heldBy = request.getResponseHeader('Held-By');
    failure?.(
      { responseText, status, ...(heldBy && { heldBy: decodeURIComponent(heldBy) }), ...(isTried && { isTried }) },
      kind,
      statusText,
    );
  };
  const settle = (kind?: FailureKind): void => {
    const refused = isRefused();
    const end = (again: boolean): void => {
      isTried = !sync;
      if (again) attempt(address, fields, options);
      else conclude(refused, kind);
    };
    if (kind || !refused || !cure?.(request, sent, sync, end)) conclude(refused, kind);
  };
  const conclude = (refused: boolean, kind?: FailureKind): void => {
    window.dispatchEvent(new Event(ANSWERED));
    try {
      const result = kind || refused ? undefined : read(request, options);
      if (result) success?.(result.answer);
      else fail(kind ?? (refused ? 'error' : 'parsererror'));
    } finally {
      completion?.();
    }
  };
  request.open(method, address, !sync);
  request.withCredentials = true;
  signal?.addEventListener('abort', () => request.abort());
  // A refusal stays a text.
  if (file)
    request.onreadystatechange = () => {
      if (request.readyState === request.HEADERS_RECEIVED && !isRefused()) request.responseType = 'blob';
    };
  if (timeout && !sync) request.timeout = timeout;
  if (!(fields instanceof FormData)) request.setRequestHeader('Content-Type', 'application/x-www-form-urlencoded; charset=UTF-8');
  const body = method === 'GET' ? null : fields instanceof FormData ? fields : encodeFields(fields);
  if (sync) {
    let failed = false;
    try {
      request.send(body);
    } catch {
      failed = true;
    }
    settle(failed ? 'error' : undefined);
  } else {
    request.onload = () => settle();
    request.onerror = () => ifItStays(() => settle('error'));
    request.ontimeout = () => settle('timeout');
    request.send(body);
  }
}

/** The text answer of a blocking request, or undefined after a failure. */
export function ask(address: string, fields: Fields, failure?: Failure): string | undefined {
  let answer: string | undefined;
  send(address, fields, { sync: true, success: (text) => (answer = text), failure });
  return answer;
}

/** For notices that must outlive the page: a lock given back, a message marked as read. */
export function sendOnLeaving(address: string, fields: Fields): void {
  if (guard?.(fields)) return;
  const body = new Blob([encodeFields(fields)], { type: 'application/x-www-form-urlencoded;charset=UTF-8' });
  if (!navigator.sendBeacon?.(address, body)) send(address, fields);
}
