// Which record a form shows next. A lock may come late: by then its user may have asked for another one.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { stopPresses } from '../../kit/press';

/** By form, the row that is to open there next. */
const next = new WeakMap<Element, Row>();
/** Rows whose locks have been asked for: a second press asks for nothing more. */
const awaited = new WeakSet<Row>();

interface Opening {
  lock(answer: (fresh: Row | null, isOpen?: boolean) => void): void;
  /** The lock has come for nothing. */
  free(): void;
  open(fresh: Row): void;
  /** Somebody else works on the row, or has deleted it. */
  refused?(): void;
}

/** Opens a row in a form when its lock has come, unless something else has been opened there or asked for since. */
export function openLocked(form: Element, row: Row, { lock, free, open, refused }: Opening): void {
  next.set(form, row);
  if (awaited.has(row)) return;
  awaited.add(row);
  lock((fresh, isOpen) => {
    awaited.delete(row);
    const isWanted = next.get(form) === row;
    if (isWanted) next.delete(form);
    if (fresh && isWanted) open(fresh);
    else if (fresh) free();
    else if (isWanted && !isOpen) refused?.();
  });
}

interface Source {
  /** What takes neither presses nor keys until the lock has come. */
  part: JQuery;
  remoteName?: string;
  keys?: string;
  /** Whether there is a lock to ask for. */
  isLocking: boolean;
}

/** The same where no row set looks after the locks. */
export function openFrom(
  { part, remoteName, keys = '', isLocking }: Source,
  form: Element,
  row: Row,
  open: Opening['open'],
  refused?: () => void,
): void {
  openLocked(form, row, {
    lock(answer) {
      const release = isLocking ? stopPresses(part.get()) : undefined;
      if (isLocking) $.loading(part, text('loading'));
      $.addLock(remoteName, keys, row, isLocking ? 'edit' : '', (fresh, isOpen) => {
        release?.();
        if (isLocking) $.loaded(part);
        answer(fresh, isOpen);
      });
    },
    free: () => isLocking && $.removeLock(remoteName, keys, [row]),
    open,
    refused,
  });
}

/** The form shows something now, whoever has opened it: what was asked for before comes too late. */
export const noteOpened = (form: Element): void => void next.delete(form);
