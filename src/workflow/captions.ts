// The words of the workflow client. Some texts end with a blank for what may follow.
import { text } from '../data/texts';

/** What these texts say together. */
export const caption = (...keys: readonly string[]): string => keys.map(text).join('').trim();
