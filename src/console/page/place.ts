// All windows of a browser share one session, in which the server knows one user, one solution and one database. What a window asks for and
// saves has to reach those that it shows itself.
import { currentLogon, logonTime } from '../../data/reader';
import { clientInfo } from '../../data/user';
import { type FailedRequest, setGate } from '../../platform/requests';
import { local } from '../../platform/storage';

/** Where the session stands, as the window knows it that has brought it there, and since which log-on: each begins at a place of its own. */
const KEY = 'consolePlace';

const ownUser = (): string => `${clientInfo()?.user ?? ''}`.toLowerCase();

function ownPlace(logon = logonTime()): string {
  const { solution, database } = clientInfo() ?? {};
  return JSON.stringify([ownUser(), solution, database, logon]);
}

/** Whoever has logged on since is the one whose session it is. */
function userAt(place: string): string {
  const [user, , , logon] = JSON.parse(place);
  return logon === logonTime() ? user : currentLogon()[0];
}

type Go = (objection?: FailedRequest) => void;
/** Takes the session somewhere, and tells whether it has arrived. */
type Way = (arrived: () => void, failed: (request: FailedRequest) => void) => void;

/** What this window asks while the session is on its way. */
let waiting: Go[] | undefined;
let wayBack: Way = (arrived) => arrived();

function move(way: Way, then: Go): void {
  const logon = logonTime();
  const all = [then];
  waiting = all;
  local.set(KEY, JSON.stringify([ownUser(), null, null, logon])); // nobody's place, until it has arrived
  const end = (objection?: FailedRequest): void => {
    waiting = undefined;
    // a place that could not be chosen is no fault of the others
    for (const go of all) {
      if (objection && (go === then || way === wayBack)) go(objection);
      else atPlace(go);
    }
  };
  way(() => {
    local.set(KEY, ownPlace(logon));
    end();
  }, end);
}

/** Goes on when the session stands where this window does; when another window, or a log-on, has taken it elsewhere, it is brought back first. */
export function atPlace(go: Go): void {
  const place = local.get(KEY);
  if (waiting) waiting.push(go);
  else if (!place || place === ownPlace()) go();
  else if (userAt(place) !== ownUser()) go({ responseText: 'Timeout', status: 401 });
  else move(wayBack, go);
}

/** Takes the session and this window to another place; what is asked meanwhile waits. */
export const goElsewhere = (way: Way, then: Go): void => atPlace((objection) => (objection ? then(objection) : move(way, then)));

export const isSomebodyHere = (): boolean => !!ownUser();

/**
 * The page has just come from the server. From now on its requests go out from its own place alone. While nobody is logged on there is none:
 * whoever logs on then reads everything.
 */
export function keepPlace(takeUp: Way, logOn: () => void): void {
  local.set(KEY, ownPlace());
  wayBack = takeUp;
  setGate(({ address, sync }, go) => {
    if (sync || !/(^|\/)design(\/\w+)?$/.test(address)) go();
    else if (isSomebodyHere()) atPlace(go);
    else logOn();
  });
}
