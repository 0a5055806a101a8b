// Whether the page holds something that nobody has saved. Forms and grids bring their answers; whoever wants to leave the page asks.
import { callFrames } from '../platform/windows';

const answers = new Set<() => boolean>();

/** Adds one answer; it is asked each time anew. */
export const mayHoldUnsaved = (answer: () => boolean): void => void answers.add(answer);

/** Also what the pages in its frames hold. */
export const hasUnsaved = (): boolean => [...answers].some((answer) => answer()) || callFrames('hasUnsaved').includes(true);

Object.assign(globalThis, { hasUnsaved });
