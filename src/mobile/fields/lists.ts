// The rows that fields offer. Those of an edit page are asked for ahead, together with its grid's rows, and each different list once.
import { type Page, type RowsAnswer, readList, type Source } from '../requests';

export interface Wanted extends Source, Page {
  whereString: string;
}

type Done = (answer?: RowsAnswer) => void;

interface Asked {
  /** Whose page the answer was read ahead for: it is there as long as that. */
  owner?: Element;
  answer?: RowsAnswer;
  waiting: Done[];
}

const asked = new Map<string, Asked>();

const keyOf = ({ remoteName, tableName, whereString, page, rows }: Wanted): string =>
  JSON.stringify([remoteName, tableName, whereString, page, rows]);

function ask(wanted: Wanted, own: Asked): void {
  const key = keyOf(wanted);
  asked.set(key, own);
  const success = (answer: RowsAnswer): void => {
    if (answer?.rows) own.answer = answer;
  };
  const completion = (): void => {
    if (asked.get(key) === own && !(own.owner && own.answer)) asked.delete(key);
    for (const done of own.waiting.splice(0)) done(own.answer);
  };
  readList(wanted, wanted.whereString, wanted, { success, completion });
}

/** Gives a list's answer, or nothing after a failure; at once where it was read ahead and may be known. */
export function findList(wanted: Wanted, mayBeKnown: boolean, done: Done): void {
  const found = asked.get(keyOf(wanted));
  if (found && !found.answer) found.waiting.push(done);
  else if (mayBeKnown && found?.owner?.isConnected) done(found.answer);
  else ask(wanted, { owner: found?.owner, waiting: [done] });
}

/** Asks for lists anew, each once; `owner` is the field that it is for. */
export function readListsAhead(lists: readonly (readonly [wanted: Wanted, owner: Element])[]): void {
  for (const [key, { owner, answer }] of asked) if (answer && !owner?.isConnected) asked.delete(key);
  for (const [wanted, owner] of new Map(lists.map((list) => [keyOf(list[0]), list])).values()) {
    const found = asked.get(keyOf(wanted));
    if (found && !found.answer) found.owner = owner;
    else ask(wanted, { owner, waiting: [] });
  }
}
