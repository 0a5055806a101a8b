// The only place that writes SQL text: literals by data type, and conditions from lists of items.
import type { WhereItem } from './records';

/** A value as an SQL literal of its data type. */
export type Literal = (value: unknown, dataType?: string, isNvarChar?: boolean) => string;

const quote = (value: unknown): string => `'${`${value ?? ''}`.replace(/'/g, "''")}'`;

const FORMS: Record<string, RegExp> = { number: /^[-+]?\d+(\.\d+)?$/, guid: /^[\da-f-]+$/i };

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
  const entries = `${value ?? ''}`.split(',').filter(Boolean);
  return `${field} in (${entries.map((entry) => keepPercent(quote(entry))).join(',')})`;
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

/** The conditions of a workflow item, joined by ";", as one where string. A ";" inside quotes belongs to a value. */
export const presentationText = (presentation: string): string =>
  presentation.replace(/'(?:[^']|'')*'|;/g, (found) => (found === ';' ? ' and ' : found));
