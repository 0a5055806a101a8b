// Saves of which no second one begins before the first has ended, and whose new records go out twice only when the user wants it.
import { isUnanswered } from '../../data/answers';
import { text } from '../../data/texts';
import { alert, confirm } from '../../kit/desktop/messages';
import type { FailedRequest } from '../../platform/requests';
import { page } from './page';
import { askServer, type DesignFields, type DesignSteps } from './request';
import { ownWords } from './words';

/** New records that went out without an answer: they may be stored. */
const unsure = new WeakSet<object>();

const underWay = new WeakSet<object>();

/** A change that got no answer may have been made. */
export function tellUnsaved(request: FailedRequest): void {
  if (isUnanswered(request)) void alert(text('maybeSaved'), { icon: 'warning' });
  else page.showError(request);
}

/** The same rows may be in the table already. */
const mayRepeat = (): Promise<boolean> =>
  confirm(text('saveNewAgain'), { icon: 'warning', answers: { yes: ownWords('Save again') }, loses: true });

type Request = DesignFields | undefined;

export interface SaveSteps<Answer> extends Pick<DesignSteps<Answer>, 'json'> {
  /** The new records that go out: the same objects at each attempt. */
  inserted: readonly object[];
  /** Nothing when there is nothing to save after all. */
  request(): Request | Promise<Request>;
  done(answer: Answer, request: DesignFields): void;
  /** Runs when the user has been told that it has failed. */
  failed?(request: FailedRequest): void;
}

/** Saves for `owner`: while its save is under way, or a question about it is open, no other begins. */
export async function saveFor<Answer>(owner: object, { inserted, request, done, failed, json }: SaveSteps<Answer>): Promise<void> {
  if (underWay.has(owner)) return;
  underWay.add(owner);
  const mayGo = !inserted.some((record) => unsure.has(record)) || (await mayRepeat());
  const fields = mayGo ? await request() : undefined;
  if (!fields) {
    underWay.delete(owner);
    return;
  }
  askServer<Answer>(fields, {
    json,
    progress: 'saving',
    done: (answer) => done(answer, fields),
    failed(refusal) {
      if (isUnanswered(refusal)) for (const record of inserted) unsure.add(record);
      tellUnsaved(refusal);
      failed?.(refusal);
    },
    ended: () => void underWay.delete(owner),
  });
}
