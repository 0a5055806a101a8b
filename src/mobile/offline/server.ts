// Whether the server can be reached, and knows the user: every answer is a promise, and every failure says what it means.
import { isSessionOver, isUnanswered, SESSION_ENDED } from '../../data/answers';
import { type FailedRequest, send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';
import { messageOf } from '../texts/messages';
import type { ClientInfo } from './owner';

/** No answer at all, a log-on that has ended, or the server's no. */
export type Reason = 'lost' | 'expired' | 'refused';

export function reasonOf(fault: FailedRequest): Reason {
  if (isUnanswered(fault) || fault.status === 503) return 'lost';
  return isSessionOver(messageOf(fault), SESSION_ENDED) ? 'expired' : 'refused';
}

export const askWho = (): Promise<ClientInfo> =>
  new Promise((success, failure) => {
    send<ClientInfo>(`${handlerAddress('SystemHandle.ashx')}?type=ClientInfo`, {}, { json: true, success, failure });
  });
