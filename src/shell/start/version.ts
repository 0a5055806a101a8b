// Is this app still new enough? And when the server does not say: is it there at all?
import { text } from '../../data/texts';
import { dropCredentials, failures, isKnown, knownUser } from '../../data/user';
import type { Device } from '../../platform/phone';
import { type FailedRequest, type FailureKind, send } from '../../platform/requests';
import { LOGON, LOGON_AGAIN, leaveFor } from '../session/pages';
import { configAddress, currentVersion, isOlderThan, offerUpdate, openInstaller } from '../session/version';
import { checkDevice } from './device';
import { reportWebServer } from './dialogs';

const ANSWER_TIME = 2000;

/** Goes on with the device, unless its last automatic log-on failed. */
function goOn(): void {
  if (failures.any()) {
    dropCredentials();
    leaveFor(LOGON_AGAIN);
  } else if (isKnown(knownUser())) checkDevice({ counts: true });
  else leaveFor(LOGON);
}

/** The version stays unknown; a device that is known may still be let in. */
function goOnUnsure({ status }: FailedRequest, kind?: FailureKind): void {
  const unreachable = !status && kind !== 'timeout';
  if (unreachable || !isKnown(knownUser())) reportWebServer();
  else checkDevice({ counts: false, timeout: ANSWER_TIME });
}

function update(platform: string): void {
  openInstaller(platform).catch((error: Error) => window.alert(`${text('OpenAppError')}${error.message}`));
}

export function checkVersion({ platform }: Device): void {
  if (!currentVersion()) {
    goOn();
    return;
  }
  send(
    configAddress(),
    { key: 'minVersion' },
    {
      timeout: ANSWER_TIME,
      success: (lowest) => (isOlderThan(lowest) && offerUpdate(lowest) ? update(platform) : goOn()),
      failure: goOnUnsure,
    },
  );
}
