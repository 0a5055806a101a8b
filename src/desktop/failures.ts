// The message about a save that has failed stands beside whoever types on. Once a later save has stored all, it has nothing to say any more.
import { besidesOf } from '../kit/desktop/messages';
import type { FailedRequest } from '../platform/requests';
import { page } from './page';

const closing = new WeakMap<object, (() => void)[]>();

/** `source` is the list or the form that was being saved. */
export function tellFailure(source: object, request: FailedRequest): void {
  const close = besidesOf(() => page.showError(request));
  closing.set(source, [...(closing.get(source) ?? []), close]);
}

export function endFailures(source: object): void {
  for (const close of closing.get(source) ?? []) close();
  closing.delete(source);
}
