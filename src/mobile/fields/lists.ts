// The rows that fields offer. Those of an edit page are asked for ahead, together with its grid's rows, and each different list once.
// What a list is to keep for a time without a network is kept like the rows of grids.
import { isUnanswered } from '../../data/answers';
import type { FailedRequest } from '../../platform/requests';
import { findAnswer } from '../offline/answers';
import { answerFor, keepAnswerFor } from '../offline/cache';
import { keeps } from '../offline/keeping';
import { type Asked, asked, type Done, keyOf, type Wanted } from '../server/askedLists';
import { type RowsAnswer, readList } from '../server/requests';

export type { Wanted } from '../server/askedLists';

function ask(wanted: Wanted, own: Asked, mustAsk = false): void {
  const key = keyOf(wanted);
  asked.set(key, own);
  const { whereString: where } = wanted;
  const cache = { ...wanted, id: wanted.remoteName.replace(/\./g, '_') };
  const request = { ...cache, where };
  let refusal: FailedRequest | undefined;
  const success = (answer: RowsAnswer): void => {
    if (!answer?.rows) return;
    own.answer = answer;
    keepAnswerFor(cache, request, { answer });
  };
  const failure = (failed: FailedRequest): void => {
    refusal = failed;
    if (keeps(wanted) && isUnanswered(failed)) own.answer = findAnswer(request)?.answer;
  };
  const completion = (): void => {
    if (asked.get(key) === own && !(own.owner && own.answer)) asked.delete(key);
    for (const done of own.waiting.splice(0)) done(own.answer, refusal);
  };
  own.answer = mustAsk ? undefined : answerFor(cache, request)?.answer;
  if (own.answer) completion();
  else readList(wanted, where, wanted, { success, failure, completion });
}

/** Gives a list's answer, or nothing after a failure; at once where it was read ahead and may be known. */
export function findList(wanted: Wanted, mayBeKnown: boolean, done: Done): void {
  const found = asked.get(keyOf(wanted));
  if (found && !found.answer) found.waiting.push(done);
  else if (mayBeKnown && found?.owner?.isConnected) done(found.answer);
  else ask(wanted, { owner: found?.owner, waiting: [done] });
}

/** Asks for lists anew, each once; `owner` is the field that it is for, and `mustAsk` passes by what the device has kept. */
export function readListsAhead(lists: readonly (readonly [wanted: Wanted, owner: Element])[], mustAsk = false): void {
  for (const [key, { owner, answer }] of asked) if (answer && !owner?.isConnected) asked.delete(key);
  for (const [wanted, owner] of new Map(lists.map((list) => [keyOf(list[0]), list])).values()) {
    const found = asked.get(keyOf(wanted));
    if (found && !found.answer) found.owner = owner;
    else ask(wanted, { owner, waiting: [] }, mustAsk);
  }
}
