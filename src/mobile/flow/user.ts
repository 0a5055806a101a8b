// Who is logged on: his own items can be taken back.
import { ask, send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';

const address = (): string => `${handlerAddress('SystemHandle.ashx')}?type=ClientInfo`;

let user: string | undefined;

const keep = (info?: { UserID?: string }): void => {
  user = info?.UserID ?? user;
};

/** On its way before somebody asks. */
export const readUser = (): void => send(address(), {}, { json: true, success: keep });

/** Waits for the server only when nothing is known yet; the empty text when it can't say. */
export function loggedOnUser(): string {
  if (user === undefined) {
    try {
      keep(JSON.parse(ask(address(), {}) ?? '{}'));
    } catch {
      // no record: nobody is known to be logged on
    }
  }
  return user ?? '';
}
