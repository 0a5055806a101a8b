// The server's session has ended: go on with the stored credentials, or log on again.
import { isReaderKnown } from '../../data/reader';
import { text } from '../../data/texts';
import { type ClientInfo, dropCredentials, failures, isAccepted, isKnown, keepClientInfo, knownUser, logonFields } from '../../data/user';
import { phone } from '../../platform/phone';
import { send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';
import { local } from '../../platform/storage';
import { LOGON_AGAIN, leaveFor, MAIN } from '../session/pages';

export function reLogon(): void {
  dropCredentials();
  leaveFor(LOGON_AGAIN);
}

/** Tells the user, then asks for a new log-on. */
const giveUp = (message: string): void => void phone().dialogs.alert(message).then(reLogon);

function judge(answer: ClientInfo | null): void {
  if (isAccepted(answer)) {
    failures.reset();
    keepClientInfo(answer);
    leaveFor(MAIN);
  } else {
    failures.raise();
    giveUp(`${answer?.UserPara1 ?? ''}${text('PleaseLoginAgain')}`);
  }
}

export async function goBack(): Promise<void> {
  const user = knownUser();
  if (!isKnown(user) || !user.uuid || !isReaderKnown()) return giveUp(text('PleaseLoginAgain'));
  const password = await phone().credentials.get('password');
  document.body.classList.add('is-waiting');
  send<ClientInfo | null>(handlerAddress('PVQHandler.ashx'), logonFields(user, password), {
    json: true,
    success: judge,
    failure: ({ responseText }) => giveUp([text('PleaseLoginAgain'), responseText].filter(Boolean).join(', ')),
    completion: () => document.body.classList.remove('is-waiting'),
  });
}

export function startTimeOutPage(): void {
  Object.assign(window, { goBack, reLogon });
  document.addEventListener('DOMContentLoaded', () => {
    window.setLocale(local.get('langCode'));
    if (failures.any()) giveUp(text('AutoLoginFailed'));
  });
}
