// A save names the keys of a stored row and what its user has changed: what others have stored beside that stays.
import { keyFields, type Row } from '../records';

/** Changed rows as they are on the server, as far as is known. */
export const originals = new WeakMap<Row, Row>();

/** Fields that have gone out without an answer: nobody knows which value is stored, so what is changed back counts, too. */
const unsure = new WeakMap<Row, Set<string>>();

/** What goes out of a row; all of it where its keys or its former values are not known. */
export function ownChanges(row: Row, keys: string): Row {
  const former = originals.get(row);
  const names = keyFields(keys);
  if (!former || !names.length) return row;
  const isOwn = ([name, value]: [string, unknown]): boolean =>
    names.includes(name) || !!unsure.get(former)?.has(name) || `${value ?? ''}` !== `${former[name] ?? ''}`;
  const own = Object.fromEntries(Object.entries(row).filter(isOwn));
  originals.set(own, former);
  return own;
}

/** No answer has come. */
export function noteUnsure(row: Row): void {
  const former = originals.get(row);
  if (former) unsure.set(former, new Set([...(unsure.get(former) ?? []), ...Object.keys(row)]));
}
