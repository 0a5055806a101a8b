// Fixed words of the console, in the user's language where the page knows them.
const captions = globalThis as { inOwnWords?(words: string): string };

export const ownWords = (words: string): string => captions.inOwnWords?.(words) ?? words;
