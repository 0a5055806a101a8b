// Fixed words of the console, in the user's language where the page knows them.
import { text } from '../../data/texts';

/** What these texts say together; some end with a blank for what may follow. */
export const caption = (...keys: readonly string[]): string => keys.map(text).join('').trim();

const captions = globalThis as { inOwnWords?(words: string): string };

export const ownWords = (words: string): string => captions.inOwnWords?.(words) ?? words;

/** So many names can be read at a glance; of more the user reads the number. */
const MOST = 10;
export const listed = (names: readonly string[]): string =>
  names.length > MOST ? `${names.slice(0, MOST).join(', ')}, … (${names.length})` : names.join(', ');

/** What a question says of these before something is deleted that holds them. */
export const lostWith = (names: readonly string[]): string =>
  names.length ? ownWords('Lost with it: {0}').replace('{0}', () => listed(names)) : '';
