// Where the entries of a list come from: the page's own records, or an address.
import type { Row } from '../../../data/records';
import { type FailedRequest, send } from '../../../platform/requests';
import { contextOf, guard } from '../../control/registry';

export interface ListOptions {
  /** The members of an entry that give its value and its text. */
  valueField?: string;
  textField?: string;
  data?: Row[];
  /** Is asked for a plain list, with these fields and no others. */
  url?: string;
  queryParams?: Record<string, unknown>;
  /** Read for this field alone: what another one has read may be old. */
  fresh?: boolean;
  loadFilter?(this: JQuery, answer: unknown): Row[];
  onLoad?(this: JQuery, rows: Row[]): void;
  onLoadError?(this: JQuery, request: FailedRequest): void;
}

/** Lists that are the same on a page are read once, until one of them is asked for anew. */
const lists = new Map<string, Promise<unknown>>();

export function readEntries(source: HTMLElement, options: ListOptions, anew = false): Promise<Row[]> {
  const { data, url, queryParams = {}, loadFilter, onLoadError } = options;
  if (data || !url) return Promise.resolve(data ?? []);
  const key = JSON.stringify([url, queryParams]);
  const read =
    (!anew && lists.get(key)) || new Promise<unknown>((success, failure) => send(url, queryParams, { json: true, success, failure }));
  lists.set(key, read);
  return read.then(
    (answer) => (loadFilter ? loadFilter.call(contextOf(source), answer) : (answer as Row[])),
    (request: FailedRequest) => {
      lists.delete(key);
      guard('list onLoadError', source, () => onLoadError?.call(contextOf(source), request), undefined);
      throw request;
    },
  );
}
