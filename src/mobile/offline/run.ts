// Goes online with what waits. Only one window of the browser sends at a time, and only for the user whom the server knows.
import { SESSION_ENDED } from '../../data/answers';
import { askWho } from '../../data/user';
import type { FailedRequest } from '../../platform/requests';
import { kit } from '../control/kit';
import { controlNamed } from '../control/registry';
import { hasNetwork } from '../server/network';
import type { Source } from '../server/requests';
import { showFailure } from '../texts/messages';
import { refreshButtons } from './buttons';
import { type Entry, isSameSource } from './entries';
import { noteAnswer, noteSilence, setOnline } from './flag';
import { isLoggedOn } from './owner';
import { reasonOf } from './server';
import { inTurn, readWaiting, waiting } from './store';

const load = (): Promise<typeof import('./sending')> =>
  import('./sending').catch(() => {
    throw { responseText: '' } satisfies FailedRequest; // the line has broken off
  });

const looked = new WeakSet<object>();

/** New rows of a source that went out without an answer and stand there now wait no more. Answers nothing when there is none to look for. */
export function settleSent(source: Source): Promise<void> | undefined {
  const open = waiting().filter(({ source: other, mark }) => mark?.doubt && isSameSource(other, source) && !looked.has(mark.doubt));
  const work = async (): Promise<void> => {
    await (await load()).settleAll(open);
    for (const { mark } of open) looked.add(mark?.doubt ?? {});
  };
  return open.length ? inTurn(work, true) : undefined;
}

/** Whether waiting changes are on their way: what is heard meanwhile starts no more. */
let isGoing = false;

async function go(isMeant?: (entry: Entry) => boolean, isByItself = false): Promise<void> {
  await readWaiting();
  if (!isLoggedOn(await askWho())) throw { responseText: SESSION_ENDED, status: 500 } satisfies FailedRequest;
  isGoing = true;
  try {
    noteAnswer();
    await (await load()).sendWaiting(isMeant, isByItself);
  } finally {
    isGoing = false;
  }
}

/** After a request without an answer: the next one may get one. */
export const askAgain = (): Promise<void> => askWho().then(noteAnswer, () => undefined);

const isEager = (entry: Entry): boolean => !!entry.isEager;

/** Once the server answers again, what was kept in its silence goes out. Answers whether something has. */
export async function sendEager(): Promise<boolean> {
  if (isGoing || !waiting().some(isEager)) return false;
  isGoing = true;
  try {
    await inTurn(() => go(isEager, true), true);
    return true;
  } catch (fault) {
    if (fault instanceof Error) console.error(fault);
    else if (reasonOf(fault as FailedRequest) === 'lost') noteSilence();
    return false; // it waits for the next answer
  } finally {
    isGoing = false;
    refreshButtons();
  }
}

/** Done when all have gone out, or when nothing more can. The user has read why. Answers false when his log-on has ended: this page is being left. */
export async function goOnline(warn: (message: string) => void, isMeant?: (entry: Entry) => boolean): Promise<boolean> {
  const { updatingMessage, alwaysOfflineMessage, notKeptMessage } = controlNamed('datagrid')?.defaults ?? {};
  const end = kit().showLoading({ text: `${updatingMessage}`, isBlocking: true });
  let failure: FailedRequest | undefined;
  try {
    await inTurn(() => go(isMeant));
  } catch (fault) {
    // What goes out is noted first, and a full device can't do that.
    if (fault instanceof DOMException) warn(`${notKeptMessage}`);
    else if (fault instanceof Error) throw fault;
    else failure = fault as FailedRequest;
  } finally {
    end();
    if (failure && reasonOf(failure) === 'lost') noteSilence();
    if (!hasNetwork()) setOnline(false);
    refreshButtons();
  }
  if (!failure) return true;
  const reason = reasonOf(failure);
  if (reason === 'lost') window.alert(alwaysOfflineMessage);
  else showFailure(failure, warn);
  return reason !== 'expired';
}
