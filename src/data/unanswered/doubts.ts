// Which rows went out without an answer.
import type { Row } from '../records';
import { idOf, type Known, knownOf } from './seen';

/** What is kept of a new row that may have been stored. Plain data, so that a row can wait with it longer than its page lives. */
export interface Doubt extends Known {
  /** The row as it was sent. */
  sent: Row;
  /** The keys of the record that it has been found to be. */
  record?: Row;
}

const doubts = new WeakMap<Row, Doubt>();

/** Undefined for a row that is not in doubt. */
export const doubtOf = (row: Row): Doubt | undefined => doubts.get(row);

export function setDoubt(row: Row, doubt: Doubt | undefined): void {
  if (doubt) doubts.set(row, doubt);
  else doubts.delete(row);
}

/** Another record stands for the row from now on: a copy that is worked on, or what a form makes of its fields. */
export const passDoubt = (from: Row, to: Row): void => setDoubt(to, doubtOf(from));

/**
 * Stored rows that may have gone, by table and keys: each control makes a record of its own for them. Their deletion got no answer, or a save of
 * them was refused. They are looked for before a deletion goes out.
 */
export const unsureDeletions = new Set<string>();
export const deletionOf = (remoteName: string, row: Row): string => (doubtOf(row) ? '' : remoteName + idOf(row, knownOf(remoteName).keys));

const masters = new WeakMap<Row, Row>();
/** Remembers below which row new ones stand: where that has been found on the server, they are looked for there. */
export const noteMaster = (rows: readonly Row[], master: Row): void => rows.forEach((row) => void masters.set(row, master));
export const masterOf = (row: Row): Row | undefined => masters.get(row);
