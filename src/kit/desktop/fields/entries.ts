// Where the entries of a list come from: the page's own records, or an address.
import type { Row } from '../../../data/records';
import { type FailedRequest, send } from '../../../platform/requests';
import { contextOf, guard } from '../../control/registry';

export interface ListOptions {
  /** The field of an entry that is stored; "value" without it. */
  valueField?: string;
  /** The field of an entry that the user reads; "text" without it. */
  textField?: string;
  /** Entries of the page's own, as a list of records. */
  data?: Row[];
  /** An address that answers the entries as a list of records. For a source of the server's take `remoteName`. */
  url?: string;
  /** What that address is sent, as a record. */
  queryParams?: Record<string, unknown>;
  /** Reads the list for this field alone. Without it fields with the same list share what was read. */
  fresh?: boolean;
  /** Answers the list of entries, where the `url` answers something else. */
  loadFilter?(this: JQuery, answer: unknown): Row[];
  /** The entries have come. */
  onLoad?(this: JQuery, rows: Row[]): void;
  /** The entries could not be read. */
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
