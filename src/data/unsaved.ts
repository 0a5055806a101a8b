// Whether the page holds something that nobody has saved. Forms and grids bring their answers; whoever wants to leave the page asks.

const answers = new Set<() => boolean>();

/** Adds one answer; it is asked each time anew. */
export const mayHoldUnsaved = (answer: () => boolean): void => void answers.add(answer);

export const hasUnsaved = (): boolean => [...answers].some((answer) => answer());
