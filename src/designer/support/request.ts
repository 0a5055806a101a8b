// One way to ask the design endpoint.
import { findText } from '../../data/texts';
import { progress } from '../../kit/desktop/progress';
import { encodeFields, type FailedRequest, type RequestOptions, send } from '../../platform/requests';
import { page } from './page';

/** `type` is the area and `mode` the operation in it; the other fields depend on the two. */
export interface DesignFields {
  type?: string;
  mode: string;
  [field: string]: unknown;
}

export interface DesignSteps<Answer> {
  /** The answer is JSON; else it is a text. */
  json?: boolean;
  /** In place of what the page settles before its requests. */
  before?: RequestOptions<Answer>['before'];
  /** In place of the console's own endpoint. */
  address?: string;
  /** The page waits, and the user reads this meanwhile: a text of the string table, or words. */
  progress?: string;
  /** It changes nothing on the server, so Escape ends the wait: it has failed then, and a late answer counts no more. */
  isRead?: boolean;
  done?(answer: Answer): void;
  /** In place of `showError`. */
  failed?(request: FailedRequest): void;
  /** Runs after either of them. */
  ended?(): void;
}

/** Lists and records travel as JSON text, a missing value as an empty field. */
const fieldText = (value: unknown): string =>
  value === null || value === undefined ? '' : typeof value === 'object' ? JSON.stringify(value) : `${value}`;

const isFile = (value: unknown): value is File => value instanceof File;

function bodyOf(fields: DesignFields): FormData | Record<string, string> {
  if (!Object.values(fields).some(isFile))
    return Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, fieldText(value)]));
  const body = new FormData();
  for (const [name, value] of Object.entries(fields)) body.append(name, isFile(value) ? value : fieldText(value));
  return body;
}

/** Posts to the design endpoint. With a file among its fields the request is a multipart one. */
export function askServer<Answer = string>(fields: DesignFields, steps: DesignSteps<Answer> = {}): void {
  const { address = '../design', json, before, isRead, done, failed = (request) => page.showError(request), ended } = steps;
  const reading = new AbortController();
  const giveUp = (): void => {
    reading.abort();
    box?.close();
    try {
      failed({ responseText: '', status: 0, isGivenUp: true });
    } finally {
      ended?.();
    }
  };
  const words = steps.progress === undefined ? undefined : (findText(steps.progress) ?? steps.progress).trim();
  const box = words === undefined ? undefined : progress(words, undefined, isRead ? giveUp : undefined);
  /** What is shown next gets the keyboard only when the box has gone. */
  const unlessGivenUp =
    <Given extends unknown[]>(step?: (...given: Given) => void) =>
    (...given: Given): void => {
      if (reading.signal.aborted) return;
      box?.close();
      step?.(...given);
    };
  send<Answer>(address, bodyOf(fields), {
    json,
    before,
    signal: reading.signal,
    success: unlessGivenUp(done),
    failure: unlessGivenUp((request: FailedRequest) => failed(request)),
    completion: unlessGivenUp(ended),
  });
}

/** What the endpoint answers in JSON to a question that changes nothing. */
export const ask = <Answer>(fields: DesignFields, progress?: string): Promise<Answer> =>
  new Promise((done, failed) => askServer<Answer>(fields, { json: true, isRead: true, progress, done, failed }));

/** The same as the parameters of a list that loads by itself. */
export const queryOf = (fields: DesignFields): Record<string, string> => bodyOf(fields) as Record<string, string>;

/** Where a file is that the server has made; `inline` shows it in the page. */
export const fileAddress = (name: string, kind: string, inline = false): string =>
  new URL(`../file?${encodeFields({ q: name, n: kind, ...(inline && { t: 'inline' }) })}`, document.baseURI).href;

/** Fetches the file that an export has prepared; the page stays as it is. */
export function download(name: string, kind: string): void {
  const link = document.createElement('a');
  link.href = fileAddress(name, kind);
  link.download = '';
  document.body.append(link);
  link.click();
  link.remove();
}
