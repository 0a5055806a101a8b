// What a wizard reads when its user has chosen something. For each of its places only the newest choice counts, and Done waits for all of them.
import { page } from '../../designer/support/page';
import type { FailedRequest } from '../../platform/requests';

/** For each place that is still being filled: whether that goes well. */
const newest = new Map<string, Promise<boolean>>();

/** A wizard opens: what a former one has asked for is nothing to it. */
export const forgetReads = (): void => newest.clear();

/** The user has chosen that a place stays empty. */
export const leavePlace = (place: string): void => void newest.delete(place);

interface Steps<Answer> {
  fill(answer: Answer): void;
  /** What can't be read is not chosen. */
  undo?(): void;
}

/** Fills a place of the wizard, unless another choice has been made for it meanwhile. */
export function fillPlace<Answer>(place: string, read: Promise<Answer>, { fill, undo }: Steps<Answer>): void {
  const isLast = (): boolean => newest.get(place) === filled && newest.delete(place);
  const filled: Promise<boolean> = read.then(
    (answer) => {
      if (isLast()) fill(answer);
      return true;
    },
    (request: FailedRequest) => {
      if (!isLast()) return true;
      undo?.();
      page.showError(request);
      return false;
    },
  );
  newest.set(place, filled);
}

export const isReading = (): boolean => newest.size > 0;

/** Ends when nothing is read any more, and tells whether all of it came. */
export async function allRead(): Promise<boolean> {
  let came = true;
  while (isReading()) came = (await Promise.all(newest.values())).every(Boolean) && came;
  return came;
}
