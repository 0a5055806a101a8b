// Which record a form shows next. A lock may come late: by then its user may have asked for another one.
import type { Row } from '../../data/records';

/** By form, the row that is to open there next. */
const next = new WeakMap<Element, Row>();
/** Rows whose locks have been asked for: a second press asks for nothing more. */
const awaited = new WeakSet<Row>();

interface Opening {
  lock(answer: (fresh: Row | null) => void): void;
  /** The lock has come for nothing. */
  free(): void;
  open(fresh: Row): void;
}

/** Opens a row in a form when its lock has come, unless something else has been opened there or asked for since. */
export function openLocked(form: Element, row: Row, { lock, free, open }: Opening): void {
  next.set(form, row);
  if (awaited.has(row)) return;
  awaited.add(row);
  lock((fresh) => {
    awaited.delete(row);
    const isWanted = next.get(form) === row;
    if (isWanted) next.delete(form);
    if (fresh && isWanted) open(fresh);
    else if (fresh) free();
  });
}

/** The form shows something now, whoever has opened it: what was asked for before comes too late. */
export const noteOpened = (form: Element): void => void next.delete(form);
