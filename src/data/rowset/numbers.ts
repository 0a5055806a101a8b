// Numbers that new rows have been given by counting others. By the time a row is saved, somebody else may have used its number.
import type { Row } from '../records';

/** Where the rules that count look. */
interface Context {
  datagrid?: unknown;
  /** The rows that count, whatever the grid shows. */
  counted?: readonly Row[];
}

export interface Counted {
  field: string;
  /** What its user has entered instead stays. */
  value: unknown;
  /** Counts anew. */
  count(): unknown;
  context: Context;
  /** The grid for which was counted. */
  datagrid: unknown;
}

/** By the new row; none for others. */
export const numbers = new WeakMap<Row, readonly Counted[] | undefined>();

/** By their `count`, the numbers of rows that have been stored: a copy of such a row that a form still holds must not be stored under the next one. */
export const storedNumbers = new WeakSet<Counted['count']>();
