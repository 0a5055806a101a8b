// Whether the page holds something that nobody has saved, or sent. Forms and grids bring their answers; whoever wants to leave the page asks.
import { ANSWERED } from '../platform/requests';
import { callFrame, callFrames, callWindow, framesHere, memberOf } from '../platform/windows';

/** The keys of what is asked then: the worst comes first. */
const QUESTIONS = ['leaveUnsaved', 'leaveUnsent'] as const;
export type Question = (typeof QUESTIONS)[number];

const answers = new Map<() => boolean, Question>();

/** Adds one answer; it is asked each time anew. */
export const mayHoldUnsaved = (answer: () => boolean, question: Question = 'leaveUnsaved'): void => void answers.set(answer, question);

/** What to ask whoever leaves several pages, each with its own question; without any he may just go. */
export const worstOf = (asked: readonly unknown[]): Question | undefined => QUESTIONS.find((question) => asked.includes(question));

/** What pages of another site have told, which can't be asked. Only those in this window's own frames count. */
const told = new WeakMap<object, unknown>();

const askFrame = (frame: Window): unknown => callFrame(frame, 'leavingQuestion') ?? told.get(frame);

/** For the page in one frame alone. */
export const questionOf = (frame: Window | null): Question | undefined => (frame ? worstOf([askFrame(frame)]) : undefined);

/** Also for the pages in its frames. */
export const leavingQuestion = (): Question | undefined =>
  worstOf([...[...answers].flatMap(([answer, question]) => (answer() ? [question] : [])), ...framesHere().map(askFrame)]);

export const hasUnsaved = (): boolean => !!leavingQuestion() || callFrames('hasUnsaved').includes(true);

let last = '';

/** Tells a page around this one, when that is of another site, what to ask before it leaves; no text when nothing would be lost. */
function tellAround(question: string = leavingQuestion() ?? (hasUnsaved() ? QUESTIONS[0] : '')): void {
  if (question === last) return;
  last = question;
  window.parent.postMessage({ leavingQuestion: question }, '*');
}

let isDue = false;

/** What the user has just done, or an answer has brought, may have changed it. */
function lookSoon(): void {
  if (isDue || window.parent === window) return;
  isDue = true;
  setTimeout(() => {
    isDue = false;
    if (memberOf('parent', 'document')) callWindow('parent', 'lookSoon');
    else tellAround();
  });
}

for (const event of ['input', 'change', 'click', 'keyup', 'pageshow', ANSWERED]) globalThis.addEventListener?.(event, lookSoon, true);
globalThis.addEventListener?.('pagehide', () => tellAround(''));
globalThis.addEventListener?.('message', ({ data, source }) => {
  if (!source || typeof data?.leavingQuestion !== 'string') return;
  told.set(source, data.leavingQuestion);
  lookSoon();
});

Object.assign(globalThis, { hasUnsaved, leavingQuestion, lookSoon });
