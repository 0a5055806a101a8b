// Whether the page holds something that nobody has saved, or sent. Forms and grids bring their answers; whoever wants to leave the page asks.
import { callFrames } from '../platform/windows';

/** The keys of what is asked then: the worst comes first. */
const QUESTIONS = ['leaveUnsaved', 'leaveUnsent'] as const;
export type Question = (typeof QUESTIONS)[number];

const answers = new Map<() => boolean, Question>();

/** Adds one answer; it is asked each time anew. */
export const mayHoldUnsaved = (answer: () => boolean, question: Question = 'leaveUnsaved'): void => void answers.set(answer, question);

/** What to ask whoever leaves several pages, each with its own question; without any he may just go. */
export const worstOf = (asked: readonly unknown[]): Question | undefined => QUESTIONS.find((question) => asked.includes(question));

/** Also for the pages in its frames. */
export const leavingQuestion = (): Question | undefined =>
  worstOf([...[...answers].flatMap(([answer, question]) => (answer() ? [question] : [])), ...callFrames('leavingQuestion')]);

export const hasUnsaved = (): boolean => !!leavingQuestion() || callFrames('hasUnsaved').includes(true);

Object.assign(globalThis, { hasUnsaved, leavingQuestion });
