// Whoever logs off must not leave his session to the next person, also when the server can't be reached or refuses just then: the log-on page
// asks for its end again.
import { type RequestOptions, send } from '../platform/requests';
import { local } from '../platform/storage';
import { tellsSession } from './answers';
import { isForeign, LOGOFF_DUE, logonTime, tellLogoff } from './reader';

let isUnderWay = false;

function noteEnd(): void {
  local.remove(LOGOFF_DUE);
  if (!logonTime()) tellLogoff(); // whoever has only changed his password is not forgotten yet
}

/** Ends the session on the server. */
export function endSession(address: string, { success, failure }: Pick<RequestOptions<string>, 'success' | 'failure'> = {}): void {
  if (!isForeign()) local.set(LOGOFF_DUE, 'true');
  isUnderWay = true;
  send(
    address,
    { mode: 'logout' },
    {
      success(answer) {
        noteEnd();
        success?.(answer);
      },
      failure(request, ...more) {
        if (tellsSession(request)) noteEnd();
        failure?.(request, ...more);
      },
      completion: () => {
        isUnderWay = false;
      },
    },
  );
}

/** For log-on pages, as soon as they are there, and whenever the network is back. */
export function endFormerSession(address: string): void {
  const endDue = (): void => {
    if (local.get(LOGOFF_DUE) && !isUnderWay) endSession(address);
  };
  endDue();
  window.addEventListener('online', endDue);
}
