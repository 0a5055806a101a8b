// What a request that failed says of the server.
import { isSessionOver, isUnanswered, SESSION_ENDED } from '../../data/answers';
import type { FailedRequest } from '../../platform/requests';
import { messageOf } from '../texts/messages';

/** No answer at all, a log-on that has ended, or the server's no. */
export type Reason = 'lost' | 'expired' | 'refused';

export function reasonOf(fault: FailedRequest): Reason {
  if (isUnanswered(fault) || fault.status === 503) return 'lost';
  return isSessionOver(messageOf(fault), SESSION_ENDED) ? 'expired' : 'refused';
}
