// The protocol of phone pages: one function for each request to the server's data handler, and for those to the page's own endpoint.
// Conditions come as text; who writes one marks its white space, but for the lists and lookups, which do it here.
import { pick, type Row } from '../../data/records';
import { seeAnswer } from '../../data/unanswered';
import { ask, type Failure, type Fields, type RequestOptions, send } from '../../platform/requests';
import { baseAddress, handlerAddress } from '../../platform/settings';
import { noteAnswer } from '../offline/flag';
import { getUrl, pageEndpoint } from './address';
import { markSpaces } from './encoding';
import { ify, toJSONString } from './json';

export interface Source {
  /** The server's source of the rows, as "module.command": `sBasic.Customers`. */
  remoteName: string;
  /** The part of the `remoteName` behind its dot, which must be given, too: `Customers`. */
  tableName: string;
}

/** A row above a detail, with the source that it is read from. */
export interface Master extends Source {
  keys: string[];
  row: Row;
}

export interface QueryWord {
  /** A condition that the rows meet at first, as SQL text. What users look for takes its place. */
  whereString?: string;
  /**
   * A detail's master.
   * @internal
   */
  parentRow?: Row;
  /** @internal */
  parentTableName?: string;
}

export interface Page {
  page?: number;
  rows?: number;
}

/** Few masters have more details: these come with one request. */
export const MANY = 200;

export interface RowsAnswer {
  rows?: Row[];
  /** Some servers send it as a text. */
  total?: number | string;
  keys?: string;
}

type Steps<T> = Pick<RequestOptions<T>, 'sync' | 'success' | 'failure' | 'completion'>;

/** Any answer to a read says that the server can be reached. */
const heard = <T>(steps: Steps<T>): Steps<T> => ({
  ...steps,
  success(answer) {
    noteAnswer();
    steps.success?.(answer);
  },
});

const addressOf = ({ remoteName, tableName }: Source): string => getUrl(remoteName, tableName);

/** A page of a grid's rows. What has been seen of a table tells later whether a new row is there already. */
export function readRows(source: Source, { page, rows }: Page, query: QueryWord, steps: Steps<RowsAnswer>): void {
  const fields = { remoteName: source.remoteName, page, rows, queryWord: JSON.stringify(query, ify) };
  const success = (answer: RowsAnswer): void => {
    const { whereString: whereStr, parentTableName: parentTable } = query;
    seeAnswer(source.remoteName, { whereStr, parentTable }, { ...answer, total: Number(answer?.total) });
    steps.success?.(answer);
  };
  send<RowsAnswer>(addressOf(source), fields, { json: true, ...heard({ ...steps, success }) });
}

const marked = (whereString?: string): string => toJSONString({ whereString: markSpaces(whereString ?? '') });

/** The rows that a field offers; only both, page and rows, make a page. */
export function readList(source: Source, whereString: string, { page, rows }: Page, steps: Steps<RowsAnswer>): void {
  const fields = { ...(page && rows ? { page, rows } : {}), queryWord: marked(whereString) };
  send<RowsAnswer>(addressOf(source), fields, { json: true, ...heard(steps) });
}

/** The rows that belong to a value, alone; `sync` for callers that must have them when the call returns. */
export function readMatches({ remoteName, tableName }: Source, whereString: string, sync: boolean, steps: Steps<Row[]>): void {
  send<Row[]>(getUrl(remoteName, tableName, true), { queryWord: marked(whereString) }, { sync, json: true, ...heard(steps) });
}

const KINDS = { inserted: [], deleted: [], updated: [] };

export interface Changes {
  tableName: string;
  inserted: Row[];
  deleted: Row[];
  updated: Row[];
}

/**
 * One changed row, behind those of its masters, the nearest first: they go along as updates. Of these only the keys do, which name them: nobody
 * has changed them here, and somebody else may be about to.
 */
export function changesOf(tableName: string, kind: keyof typeof KINDS, row: Row, masters: readonly Master[] = []): Changes[] {
  const above = masters.map((master) => ({
    tableName: master.tableName,
    ...KINDS,
    updated: [master.keys.length ? pick(master.row, master.keys) : master.row],
  }));
  return [...above, { tableName, ...KINDS, [kind]: [row] }];
}

/** Sent to the outermost master, when there is one. The answer is a text; for a workflow item it lists the rows as they are stored. */
export const saveChanges = (source: Source & { address?: string }, changes: readonly Changes[], steps: Steps<string>): void =>
  send(source.address ?? addressOf(source), { mode: 'update', data: toJSONString(changes) }, steps);

/** Whether a new row is stored already; undefined when the server has not said. */
export function isDuplicate(source: Source, changes: readonly Changes[], failure?: Failure): boolean | undefined {
  const answer = ask(addressOf(source), { data: toJSONString(changes), mode: 'duplicate' }, failure);
  return answer === undefined ? undefined : answer === 'false';
}

export interface Sequence {
  /** So many digits, filled up with zeros. */
  numDig?: number;
  /** The first number; 1 without it. */
  startValue?: number;
  /** From one number to the next; 1 without it. */
  step?: number;
}

/** A field that counts. */
export interface Counted {
  field: string;
  sequence: Sequence;
  /** Whose records the server counts; without it the phone counts the rows of a master. */
  source?: Source;
}

/** The next number of a field; nothing after a failure. */
export const askNextNumber = (source: Source, field: string, { numDig, startValue, step }: Sequence): string | undefined =>
  ask(addressOf(source), { mode: 'seq', numDig, startValue, step, field, queryWord: '' });

/** The same while the page goes on. */
export const fetchNextNumber = (source: Source, field: string, { numDig, startValue, step }: Sequence): Promise<string> =>
  new Promise((success, failure) => {
    send<string>(addressOf(source), { mode: 'seq', numDig, startValue, step, field, queryWord: '' }, { success, failure });
  });

export interface ExportedColumn {
  /** The field of the rows that the column shows. */
  field?: string;
  /** Nothing reads it in markup: the caption is what stands in the cell. */
  caption?: string;
  /** One of the formats below, such as "N2" or "yyyy/mm/dd". */
  format?: string;
}

/** A looked-up column tells where its texts come from. */
function exported({ field, caption: title, format = '' }: ExportedColumn): Record<string, unknown> {
  const [remoteName, tableName, textField, valueField] = /^r-/i.test(format) ? format.slice(2).split('-') : [];
  return { field, title, options: remoteName && tableName ? { remoteName, tableName, textField, valueField } : undefined };
}

/** Has the server write the rows into a file; `success` gets the file's address. */
export function exportRows(
  source: Source,
  title: string | undefined,
  columns: readonly ExportedColumn[],
  query: QueryWord,
  { success, ...steps }: Steps<string>,
): void {
  const fields = { mode: 'export', title, columns: toJSONString(columns.map(exported)), queryWord: toJSONString(query) };
  const done = (file: string): void => success?.(`${handlerAddress('JqFileHandler.ashx')}?File=${encodeURIComponent(file)}`);
  send(addressOf(source), fields, { ...steps, success: done });
}

/** The server's page for a report over the rows. */
export function reportAddress({ remoteName, tableName }: Source, reportPath: string, whereString = ''): string {
  const given: Fields = {
    RemoteName: remoteName,
    TableName: tableName,
    ReportPath: reportPath,
    WhereString: whereString,
    WhereTextString: '',
  };
  const pairs = Object.entries(given).map(([name, value]) => `${name}=${encodeURIComponent(`${value}`)}`);
  return `${baseAddress()}/ReportViewerTemplate.aspx?${pairs.join('&')}`;
}

/** The values that the server's methods give, by field, as JSON text; the empty text after a failure. */
export const askDefaults = (methods: Record<string, unknown>): string =>
  ask(pageEndpoint(), { mode: 'default', method: toJSONString(methods) }) ?? '';

/** When rows last changed, by that column; the empty text when the server does not say. */
export const askLatest = (source: Source, maxColumn: string): string =>
  ask(addressOf(source), { mode: 'CacheSmartDatetime', maxColumn }) ?? '';

/** Whether a method of the server takes the value; only "true" is a yes. */
export const askCheck = (method: unknown, value: unknown, failure?: Failure): boolean =>
  ask(pageEndpoint(), { mode: 'validate', method, value }, failure) === 'true';
