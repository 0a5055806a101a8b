// The silent log-on of a known device.

import { type ClientInfo, deviceFields, failures, isAccepted, keepClientInfo, knownUser } from '../../data/user';
import { send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';
import { LOGON, leaveFor, MAIN } from '../session/pages';
import { reportRemoteServer } from './dialogs';

const REMOTE_SERVER_LOST = '無法連接至遠端伺服器';

interface Check {
  /** Whether a failure counts, so that the next start asks for a new log-on at once. */
  counts: boolean;
  timeout?: number;
}

export function checkDevice({ counts, timeout }: Check): void {
  const refuse = (): void => {
    if (counts) failures.raise();
    leaveFor(LOGON);
  };
  send<ClientInfo | null>(handlerAddress('PVQHandler.ashx'), deviceFields(knownUser()), {
    json: true,
    timeout,
    success(answer) {
      if (isAccepted(answer)) {
        keepClientInfo(answer);
        leaveFor(MAIN);
      } else refuse();
    },
    failure: ({ responseText }) => (responseText.includes(REMOTE_SERVER_LOST) ? reportRemoteServer() : refuse()),
  });
}
