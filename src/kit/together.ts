// Rows that are looked up by one value each: those of one source that are wanted in one go come with one request.
import type { Row } from '../data/records';
import { guard } from './control/faults';

/** So many values go into one request. */
const MOST = 200;

/** Gets null when no row has the value, and nothing when it could not be looked up. */
type Found = (row?: Row | null) => void;

export interface Wanted {
  /** Equal for all that one request can bring. */
  source: string;
  /** The field that holds the value. */
  field: string;
  value: unknown;
  /** Asks for this value by itself. */
  alone(found: Found): void;
  /** Asks for the rows with any of these values. */
  all(values: string[], found: (rows?: readonly Row[] | null) => void): void;
}

interface Asked extends Wanted {
  text: string;
  found: Found[];
}

/** By source and field, then by value. */
let waiting = new Map<string, Map<string, Asked>>();

/** A page script's fault in it must leave nobody waiting. */
function ask(source: string, work: () => void, failed: () => void): void {
  const isAsked = guard(
    `look-up in ${source}`,
    undefined,
    () => {
      work();
      return true;
    },
    false,
  );
  if (!isAsked) failed();
}

function askFor(asked: readonly Asked[]): void {
  const [{ source, field, all }] = asked;
  const single = ({ alone, found }: Asked): void => {
    const tell: Found = (row) => found.forEach((one) => void one(row));
    ask(source, () => alone(tell), tell);
  };
  const share = (rows?: readonly Row[] | null): void => {
    const byValue = new Map([...(rows ?? [])].reverse().map((row) => [`${row[field]}`, row]));
    for (const one of asked) {
      const row = byValue.get(one.text);
      if (row || rows === undefined) for (const found of one.found) found(row);
      else single(one); // databases may know the value in another spelling
    }
  };
  if (asked.length === 1) single(asked[0]);
  else
    ask(
      source,
      () =>
        all(
          asked.map(({ text }) => text),
          share,
        ),
      share,
    );
}

function askAll(): void {
  const groups = [...waiting.values()];
  waiting = new Map();
  for (const group of groups) {
    const asked = [...group.values()];
    while (asked.length) askFor(asked.splice(0, MOST));
  }
}

let isInOneGo = false;
/** Whether several fields are being filled: whatever else looks a value up wants it at once. */
export const fillsMany = (): boolean => isInOneGo;

/** What is looked up during this work leaves at its end. */
export function inOneGo<Result>(work: () => Result): Result {
  const isInner = isInOneGo;
  isInOneGo = true;
  try {
    return work();
  } finally {
    isInOneGo = isInner;
    if (!isInner) askAll();
  }
}

/** What is not asked for before leaves when the present work has ended. */
export function lookUpTogether(wanted: Wanted, found: Found): void {
  const text = `${wanted.value ?? ''}`;
  // A comma divides the values.
  if (!text || text.includes(',')) {
    wanted.alone(found);
    return;
  }
  if (!waiting.size) queueMicrotask(askAll);
  const key = wanted.field + wanted.source;
  const group = waiting.get(key) ?? new Map<string, Asked>();
  waiting.set(key, group);
  const own = group.get(text);
  if (own) own.found.push(found);
  else group.set(text, { ...wanted, text, found: [found] });
}
