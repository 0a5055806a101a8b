// A page of the server stands in the app's frames as on another site: it has a storage of its own, and no way to the phone. What only the app
// can do, it asks the app for. A further question is a line in `Questions` and an answer to it:
//
//   the page:            const isRenewed = await askApp('renewSession', sent);      nothing where no app takes it on
//   the app's main page: answerFrames({ renewSession: async (sent) => … });
//
// The app hears its own frames alone, and these only while they show pages of its server: a menu may open foreign ones in the same place. The
// page hears nobody but the window that it has asked.
import type { Viewer } from './fileWindow';
import { patience } from './leaving';
import { baseAddress } from './settings';
import { callWindow, memberOf } from './windows';

export interface Questions {
  /** The session has ended: a request that went at this time was told so. Answers whether there is a new one; never whose, nor how. */
  renewSession(sent: number): boolean;
  /** What the log-on has told of the user: pages of the server are in the same session. */
  clientInfo(): Record<string, unknown> | undefined;
  /** Shows something of the server's beside the page. Answers whether the app can do that, also without being given anything. */
  showBeside(what?: { kind: keyof Viewer; address: string }): boolean;
}

type Given<K extends keyof Questions> = Parameters<Questions[K]>[0];
type Answer<K extends keyof Questions> = ReturnType<Questions[K]>;
type Answers = { [K in keyof Questions]: (given: Given<K>) => Promise<Answer<K>> };

/** Whether the window around all others is another site's. */
export const isGuest = (): boolean => window.top !== window && !memberOf('top', 'document');

/** Answers nothing when no app takes it on within a moment. */
export async function askApp<K extends keyof Questions>(name: K, given: Given<K>): Promise<Answer<K> | undefined> {
  if (!isGuest()) return undefined;
  // A page within one of the server's pages lets that one ask, which stands in the app's own frame.
  if (memberOf('parent', 'document')) return callWindow('parent', 'askApp', name, given) as Promise<Answer<K> | undefined>;
  const { port1: answers, port2: toAnswer } = new MessageChannel();
  return new Promise((done) => {
    const timer = window.setTimeout(done, patience.moment);
    answers.onmessage = ({ data }) => {
      window.clearTimeout(timer);
      if (data) done(data.answer);
    };
    window.top?.postMessage({ question: name, given }, '*', [toAnswer]);
  });
}

const known = new Map<unknown, (given: never) => Promise<unknown>>();

/** A frame of this window, or of one of the app's pages in it. */
const isOwn = ({ parent }: Window): boolean => parent === window || (parent.parent !== parent && isReadable(parent) && isOwn(parent));

function isReadable(page: Window): boolean {
  try {
    return !!page.document;
  } catch {
    return false;
  }
}

export function answerFrames(answers: Partial<Answers>): void {
  if (!known.size) window.addEventListener('message', (event) => void hear(event));
  for (const [name, answer] of Object.entries(answers)) known.set(name, answer);
}

async function hear({ data, source, origin, ports: [port] }: MessageEvent): Promise<void> {
  const answer = known.get(data?.question);
  if (!answer || !port || origin !== new URL(baseAddress()).origin || !isOwn(source as Window)) return;
  port.postMessage(undefined); // somebody is there
  port.postMessage({ answer: await answer(data.given as never).catch(console.error) });
}

Object.assign(globalThis, { askApp });
