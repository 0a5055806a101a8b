// Texts of the page's string table, `locale`, looked up at each call: a page may change its language while it runs.

const table = (): Record<string, string> => (globalThis as { locale?: Record<string, string> }).locale ?? {};

/** The text under that key, or undefined when the table lacks it; for keys that come from data, such as a server's message. */
export const findText = (key: string): string | undefined =>
  Object.prototype.hasOwnProperty.call(table(), key) ? table()[key] : undefined;

/** The text under that key, or the empty text. */
export const text = (key: string): string => findText(key) ?? '';

/** What some buttons are called stands under other keys. */
const KEYS: Record<string, string> = { delete: 'remove', export: 'exports', return: 'back' };

/** The user's word for what pages call a button in English; that itself when there is none. */
export const wordFor = (name = ''): string => (findText(KEYS[name.toLowerCase()] ?? name.toLowerCase()) ?? name).trim();
