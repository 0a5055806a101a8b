// Conditions as text. Page scripts call these functions, too.

import { literalFor, quotedText } from '../../data/conditions';
import type { WhereItem } from '../../data/records';
import { text } from '../../data/texts';

/** Whatever is found by conditions: a grid, a list, a lookup. */
interface Conditioned {
  whereItems?: WhereItem[] | null;
  whereStr?: string | null;
}

/** Writes the text of the record's list of conditions in the place of its former one. */
function getWhereString(record: Conditioned): void {
  record.whereStr = quotedText(record.whereItems ?? []);
}

const refuse = (): void => window.alert(text('wrongType'));

/** A value as an SQL literal: what is neither a text nor a date is a number. */
function formatQueryValue(value: unknown, dataType?: string, isNvarChar?: boolean): unknown {
  const { databaseType = '' } = window as { databaseType?: string };
  const isNumber = dataType !== 'string' && dataType !== 'datetime';
  if (isNumber && `${value ?? ''}` === '') return value;
  return literalFor(databaseType, refuse)(value, isNumber ? 'number' : dataType, isNvarChar);
}

const functions = { getWhereString, formatQueryValue };
Object.assign(window, functions);

/** The condition of a record as the functions in force write it. */
export function conditionOf({ whereItems, whereStr }: Conditioned): string {
  if (!whereItems) return whereStr ?? '';
  const record: Conditioned = { whereItems };
  (window as unknown as typeof functions).getWhereString(record);
  return record.whereStr ?? '';
}
