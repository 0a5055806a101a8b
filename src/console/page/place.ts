// All windows of a browser share one session, in which the server knows one user, one solution and one database. What a window asks for and
// saves has to reach those that it shows itself.
import { clientInfo } from '../../data/user';
import { type FailedRequest, setGate } from '../../platform/requests';
import { local } from '../../platform/storage';

/** Where the session stands, as the window knows it that has brought it there. */
const KEY = 'consolePlace';

const ownUser = (): string => `${clientInfo()?.user ?? ''}`.toLowerCase();

function ownPlace(): string {
  const { solution, database } = clientInfo() ?? {};
  return JSON.stringify([ownUser(), solution, database]);
}

/** The session stands where this window does. */
export const notePlace = (): void => local.set(KEY, ownPlace());

type Go = (objection?: FailedRequest) => void;

/**
 * The page has just come from the server. From now on, when another window has taken the session elsewhere, `takeUp` brings it back before a
 * request goes out.
 */
export function keepPlace(takeUp: (then: () => void, failed: (request: FailedRequest) => void) => void): void {
  notePlace();
  let waiting: Go[] | undefined;
  const end = (objection?: FailedRequest): void => {
    const all = waiting ?? [];
    waiting = undefined;
    for (const go of all) go(objection);
  };

  setGate((address, go) => {
    const place = local.get(KEY);
    if (!/(^|\/)design(\/\w+)?$/.test(address)) go();
    else if (waiting) waiting.push(go);
    else if (!place || place === ownPlace()) go();
    else if (JSON.parse(place)[0] !== ownUser()) go({ responseText: 'Timeout', status: 401 });
    else {
      waiting = [go];
      takeUp(() => {
        notePlace();
        end();
      }, end);
    }
  });

  // somebody logs on to the app
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === 'userID' && newValue && newValue.toLowerCase() !== ownUser()) local.set(KEY, JSON.stringify([newValue.toLowerCase()]));
  });
}
