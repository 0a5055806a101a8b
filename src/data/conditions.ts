// The only place that writes SQL text: literals by data type, and conditions from lists of items.
import { spellings, upperCase } from './letters';
import type { Row, WhereItem } from './records';

/** A value as an SQL literal of its data type. */
export type Literal = (value: unknown, dataType?: string, isNvarChar?: boolean) => string;

const quote = (value: unknown): string => `'${`${value ?? ''}`.replace(/'/g, "''")}'`;

/** They stand in the condition without quotes; two hyphens would make a remark of all that follows. */
const FORMS: Record<string, RegExp> = { number: /^[-+]?\d+(\.\d+)?$/, guid: /^(?!.*--)[\da-f-]+$/i };

/**
 * Literals for a database: `databaseType` is "oracle" or anything else; `refuse` tells the user that a value is no number or
 * identifier, in whose place 0 is written.
 */
export function literalFor(databaseType: string, refuse: () => void): Literal {
  return (value, dataType, isNvarChar) => {
    const text = `${value ?? ''}`;
    if (dataType === 'string') return (isNvarChar ? 'N' : '') + quote(text);
    if (dataType === 'datetime' && databaseType === 'oracle') {
      return `to_date(${quote(text)},'yyyy-mm-dd${text.length > 10 ? ' HH24:Mi:SS' : ''}')`;
    }
    if (dataType !== 'number' && dataType !== 'guid') return quote(text);
    if (FORMS[dataType].test(text)) return text;
    refuse();
    return '0';
  };
}

/**
 * The server percent-decodes the condition after it was quoted here, so a typed "%27" would close its literal: a "%" that would be
 * decoded is sent as "%25". All other text stays as it is.
 */
const keepPercent = (literal: string): string => literal.replace(/%(?=[\da-f]{2}|u[\da-f]{4})/gi, '%25');

const COMPARISONS = ['=', '!=', '>=', '<=', '>', '<'];

/** How the parts of a condition are written; a family whose server reads them differently changes these. */
export interface Wording {
  literal: Literal;
  /** The condition that the caller brings as text. */
  given?: (whereStr: string) => string;
  /** A pattern of "contains", quotes included. */
  contains?: (pattern: string) => string;
}

const like = (value: unknown, before: string): string => `'${before}${quote(value).slice(1, -1)}%'`;

function conditionOf(item: WhereItem, { literal, contains = keepPercent }: Wording): string {
  const { field, operator, value } = item;
  if (COMPARISONS.includes(operator)) return field + operator + keepPercent(literal(value, item.dataType, item.isNvarChar));
  if (operator === '%') return `${field} like ${keepPercent(like(value, ''))}`;
  if (operator === '%%') return `${field} like ${contains(like(value, '%'))}`;
  if (operator !== 'in') return '';
  return isOneOf(field, `${value ?? ''}`.split(',').filter(Boolean));
}

/** One condition from a where string and a list of items: all must hold; the items marked `or` form one group of alternatives. */
export function whereText(whereStr: string | null | undefined, items: readonly WhereItem[] | null | undefined, wording: Wording): string {
  const { given = (text) => text } = wording;
  const all = whereStr ? [`(${given(whereStr)})`] : [];
  const alternatives: string[] = [];
  for (const item of items ?? []) {
    const condition = conditionOf(item, wording);
    if (condition) (item.or === true ? alternatives : all).push(condition);
  }
  if (alternatives.length) all.push(`(${alternatives.join(' OR ')})`);
  return all.join(' AND ');
}

/** One condition for rows that meet all of these; what two of them say in the same words stands there once. */
export function allHold(...conditions: readonly (string | null | undefined)[]): string {
  const parts = [...new Set(conditions.filter(Boolean))];
  return parts.length > 1 ? parts.map((part) => `(${part})`).join(' AND ') : (parts[0] ?? '');
}

/** A list of items alone, all values as quoted text: one item marked `or` makes all of them alternatives. */
export function quotedText(items: readonly WhereItem[]): string {
  const conditions = items.map((item) => conditionOf(item, { literal: quote })).filter(Boolean);
  return conditions.join(items.some(({ or }) => or) ? ' OR ' : ' AND ');
}

/** The conditions of a workflow item, joined by ";", as one where string. A ";" inside quotes belongs to a value. */
export const presentationText = (presentation: string): string =>
  presentation.replace(/'(?:[^']|'')*'|;/g, (found) => (found === ';' ? ' and ' : found));

/** The keys of a record as a workflow item carries them. */
export const presentationOf = (keys: readonly string[], row: Row): string => keys.map((key) => `${key}=${quote(row[key])}`).join(';');

/** Conditions of the work lists: a value contained, an exact one, and days from and to. Only the exact one goes out without being encoded. */
const FLOW_TESTS = {
  contains: (column: string, value: string): string => `${column} like ${like(value, '%')}`,
  is: (column: string, value: string): string => `${column}=${keepPercent(quote(value))}`,
  from: (column: string, value: string): string => `${column}>=${quote(value)}`,
  to: (column: string, value: string): string => `${column}<=${quote(value)}`,
};

export type FlowTest = readonly [test: keyof typeof FLOW_TESTS, column: string, value: string];

/** All of the tests must hold, or with "OR" one of them; an empty value tests nothing. */
export function flowCondition(tests: readonly FlowTest[], joined: 'AND' | 'OR' = 'AND'): string {
  const parts = tests.filter(([, , value]) => value !== '').map(([test, column, value]) => FLOW_TESTS[test](column, value));
  const text = parts.join(` ${joined} `);
  return joined === 'OR' && parts.length > 1 ? `(${text})` : text;
}

/** Whether that server's database is Oracle; one that does not name its type counts as Oracle too. */
const isOracle = (databaseType?: string): boolean => !databaseType || databaseType.toLowerCase() === 'oracle';

/** Contacts that changed on that day ("yyyy-mm-dd") or later. */
export function changedSince(day: string, databaseType?: string): string {
  const from = quote(day);
  return isOracle(databaseType) ? `ACCOUNT_TYPE=1 AND TO_CHAR(UPDATED_DATE,'yyyy-mm-dd')>=${from}` : `UPDATED_DATE>=${from}`;
}

/** Announcements for everybody or for that user, without those that the log says the user has read. */
export function unreadBy(user: string, databaseType?: string): string {
  const oracle = isOracle(databaseType);
  const isFor = (target: string): string => (oracle ? `INSTR(m.SENDING_TARGET,${target})>0` : `CHARINDEX(${target},m.SENDING_TARGET)>0`);
  const log = oracle ? 'APP_MT_ANNOUN_CONTACT_LOG' : 'APP_MT_ANNOUNCEMENT_CONTACT_LOG';
  const read = `SELECT ANNOUNCEMENT_ID FROM ${log} WHERE SENDING_TARGET_ID=${quote(user)}`;
  return `((${isFor("'ALL'")} OR ${isFor(quote(user))}) AND m.ANNOUNCEMENT_ID NOT IN (${read}))`;
}

/** Rows of which one of the fields contains the text, in any letter case. */
export const containsText = (fields: readonly string[], value: string): string =>
  spellings(value)
    .flatMap((text) => fields.map((field) => `UPPER(${field}) LIKE ${like(upperCase(text), '%')}`))
    .join(' OR ');

/** A field that holds just this text, as phone pages write it. */
export const isText = (field: string, value: unknown): string => `${field} = ${keepPercent(quote(value))}`;

/** A field that holds one of these texts. */
export const isOneOf = (field: string, values: readonly string[]): string =>
  `${field} in (${values.map((value) => keepPercent(quote(value))).join(',')})`;

/** One condition of a chart. */
export interface Comparison {
  /** The field that is compared. */
  field: string;
  /** "=", "<", ">" and the like, "%" for "ends with", or "%%" for "contains"; "=" without it. */
  condition?: string;
  /** What it is compared with: a value, "client[today]" for what a function of the page answers, or "remote[thisYear]" for what the server gives. */
  value?: unknown;
}

/** Conditions that must all hold: "%" is for texts that end with the value, "%%" for those that contain it. */
export function comparisonsText(items: readonly Comparison[]): string {
  const conditionOf = ({ field, condition, value }: Comparison): string => {
    const known = value !== undefined && value !== null; // one that could not be had must not let every row through
    if (!known) return `${field} = ''`;
    if (condition !== '%' && condition !== '%%') return `${field} ${condition || '='} ${keepPercent(quote(value))}`;
    return `${field} like ${keepPercent(`'%${quote(value).slice(1, -1)}${condition.slice(1)}'`)}`;
  };
  return items.map(conditionOf).join(' and ');
}

/** One entry of a phone page's query panel. */
export interface QueryEntry {
  column: string;
  condition?: string;
  value: string;
  dataType?: string;
  isNvarChar?: boolean;
}

const DECIMAL = /^-?\d+(\.\d+)?$/;

/** The conditions of the entries as phone pages write them, in their order; an empty value and an unknown condition test nothing. */
export function entriesText(entries: readonly QueryEntry[], joint: 'and' | 'or', databaseType = ''): string {
  const dateIn = literalFor(databaseType, () => undefined);
  const conditionOf = ({ column, condition = '', value, dataType = '', isNvarChar }: QueryEntry): string => {
    const wide = isNvarChar ? 'N' : '';
    if (value === '') return '';
    if (condition === '%' || condition === '%%') return `${column} like ${wide}${keepPercent(like(value, condition.slice(1)))}`;
    if (!COMPARISONS.includes(condition)) return '';
    if (dataType === 'datetime' && databaseType === 'oracle') return `${column} ${condition} ${dateIn(value, dataType)}`;
    const isNumber = !['string', 'datetime'].includes(dataType) && DECIMAL.test(value);
    return `${column} ${condition} ${isNumber ? value : wide + keepPercent(quote(value))}`;
  };
  return entries.map(conditionOf).filter(Boolean).join(` ${joint} `);
}

const KEY =
  /\s*([\p{L}_][\p{L}\p{N}_$#]*(?:\.[\p{L}_][\p{L}\p{N}_$#]*)?)\s*=\s*(?:(N?)'((?:[^']|'')*)'|([-+]?\d+(?:\.\d+)?))\s*(?:(;|and\b)|$)/iuy;

interface Pair {
  field: string;
  value: string;
  literal: string;
}

/** Fields with their texts or numbers, the literals written anew; undefined for anything else. */
function readPairs(text: string): Pair[] | undefined {
  const pairs: Pair[] = [];
  KEY.lastIndex = 0;
  while (KEY.lastIndex < text.length) {
    const found = KEY.exec(text);
    if (!found) return undefined;
    const [, field, wide, quoted, number, joint] = found;
    const value = number ?? quoted.replace(/''/g, "'");
    pairs.push({ field, value, literal: number ?? wide.toUpperCase() + quote(value) });
    if (joint && joint !== ';' && !text.slice(KEY.lastIndex).trim()) return undefined;
  }
  return pairs.length ? pairs : undefined;
}

/** The conditions of a page's address for the data handler. */
export const readKeys = (text: string): string | undefined =>
  readPairs(text)
    ?.map(({ field, literal }) => `${field} = ${keepPercent(literal)}`)
    .join(' and ');

/** The keys of a workflow item as a list of conditions; undefined for what is no list of keys. */
export const presentationItems = (presentation: string): WhereItem[] | undefined =>
  readPairs(presentation)?.map(({ field, value }) => ({ field, operator: '=', value }));

/** The keys of a workflow item for its own handler. Some servers double all their quotes; what is no list of keys goes undoubled as it stands. */
export function plainPresentation(presentation: string): string {
  const undoubled = presentation.replace(/''/g, "'");
  const pairs = readPairs(undoubled) ?? readPairs(presentation);
  return pairs?.map(({ field, literal }) => `${field}=${literal}`).join(';') ?? undoubled;
}
