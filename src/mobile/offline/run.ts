// Goes online with what waits. Only one window of the browser sends at a time, and only for the user whom the server knows.
import { SESSION_ENDED } from '../../data/answers';
import type { FailedRequest } from '../../platform/requests';
import { kit } from '../control/kit';
import { controlNamed } from '../control/registry';
import { showFailure } from '../texts/messages';
import { refreshButtons } from './buttons';
import type { Entry } from './entries';
import { setOnline } from './flag';
import { isLoggedOn } from './owner';
import { sendWaiting } from './sending';
import { askWho, reasonOf } from './server';
import { readWaiting } from './store';

const inTurn = (work: () => Promise<void>): Promise<void> =>
  navigator.locks ? (navigator.locks.request('waiting changes', work) as Promise<void>) : work();

async function go(isMeant?: (entry: Entry) => boolean): Promise<void> {
  await readWaiting();
  if (!isLoggedOn(await askWho())) throw { responseText: SESSION_ENDED, status: 500 } satisfies FailedRequest;
  setOnline(true);
  await sendWaiting(isMeant);
}

/** Done when all have gone out, or when nothing more can. The user has read why. Answers false when his log-on has ended: this page is being left. */
export async function goOnline(warn: (message: string) => void, isMeant?: (entry: Entry) => boolean): Promise<boolean> {
  const { updatingMessage, alwaysOfflineMessage } = controlNamed('datagrid')?.defaults ?? {};
  const end = kit().showLoading({ text: `${updatingMessage}`, isBlocking: true });
  let failure: FailedRequest | undefined;
  try {
    await inTurn(() => go(isMeant));
  } catch (fault) {
    if (fault instanceof Error) throw fault;
    failure = fault as FailedRequest;
  } finally {
    end();
    if (failure && reasonOf(failure) === 'lost') setOnline(false);
    refreshButtons();
  }
  if (!failure) return true;
  const reason = reasonOf(failure);
  if (reason === 'lost') window.alert(alwaysOfflineMessage);
  else showFailure(failure, warn);
  return reason !== 'expired';
}
