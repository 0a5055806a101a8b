// What a user has changed of a stored row. A save names that and the row's keys, in every family: what others have stored beside it stays.
import { keyFields, pick, type Row, valueIn } from '../records';
import { asText } from '../values';

/** Rows with changes that wait, as they are on the server, as far as is known. */
export const originals = new WeakMap<Row, Row>();

/**
 * The rows of lists as they came: what a page script writes into a row itself is a change, too. Whoever gives such a row newer values of the server
 * notes it anew.
 */
const asRead = new WeakMap<Row, Row>();
export const readAs = (row: Row): Row | undefined => asRead.get(row);
export const noteRead = (row: Row): void => void asRead.set(row, { ...row });
/** The server has these values by now. */
export const takeInto = (row: Row, fresh: Row): void => {
  Object.assign(asRead.get(row) ?? {}, fresh);
  Object.assign(row, fresh);
};

/** The values that have gone out since a row was known, by column: as long as nobody knows better, any of them may be stored. */
export type Sent = ReadonlyMap<string, readonly unknown[]>;

const sent = new WeakMap<Row, Sent>();

/** `known` is the record by which the row is known: until another one takes its place, or it is forgotten, what has been sent counts. */
export const sentOf = (known: Row): Sent | undefined => sent.get(known);
export const forgetSent = (known: Row): void => void sent.delete(known);
export function noteSent(known: Row, values: Row): void {
  const before = sentOf(known) ?? new Map();
  const news = Object.entries(values).map(([name, value]) => [name, [...(before.get(name) ?? []), value]] as const);
  sent.set(known, new Map([...before, ...news]));
}

/** The columns in which a row is not as it was. What has been changed back after it was sent is a change, too. */
export const changedIn = (row: Row, former: Row, since: Pick<Sent, 'has'> | undefined = sentOf(former)): string[] =>
  Object.keys(row).filter((name) => since?.has(name) || asText(row[name]) !== asText(valueIn(former, name)));

/** What goes out of a changed row; all of it where its keys or its former values are not known. */
export function toSend(row: Row, keys: string, former = originals.get(row)): Row {
  const names = keyFields(keys);
  if (!former || !names.length) return row;
  const own = pick(row, [...new Set([...names, ...changedIn(row, former)])]);
  originals.set(own, former);
  return own;
}
