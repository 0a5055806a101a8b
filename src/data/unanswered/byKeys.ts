// A record on the server that is known by its keys, and how a user knows it.
import { type DatasetResult, keyFields, type LoadParams, type Row } from '../records';
import { isDate, isSameValue } from './alike';

export type Read = (remoteName: string, params: LoadParams) => Promise<DatasetResult>;

/** What the user is asked to decide. */
export interface Resemblance {
  remoteName: string;
  keys: string;
  /** The record on the server. */
  stored: Row;
  /** The row as it was sent. */
  sent: Row;
  /** The fields in which they differ. */
  differences: string[];
}

/** By these fields a user tells two records apart: their keys, what differs, and all else that was entered. */
export const tellingFields = ({ keys, differences: others, sent }: Resemblance): string[] => [
  ...new Set([...keyFields(keys), ...others, ...Object.keys(sent)]),
];

/** So many rows are read besides those that are looked for. */
export const FEW = 20;

export const equal = (row: Row, fields: readonly string[]): string =>
  JSON.stringify(fields.map((field) => ({ field, operator: '=', value: row[field] })));

/** The record with these keys. Each database writes dates in a way of its own: they are compared here alone. */
export async function findByKeys(read: Read, remoteName: string, keys: string, row: Row): Promise<Row | undefined> {
  const dates = keyFields(keys).filter((field) => isDate(row[field]));
  const others = keyFields(keys).filter((field) => !dates.includes(field));
  const { rows } = await read(remoteName, { rows: FEW, page: 1, whereItems: equal(row, others) });
  return rows.find((one) => dates.every((field) => isSameValue(row[field], one[field])));
}
