// Text that becomes part of markup. Whatever comes from data goes through here, or enters the page as a text node.

const SIGNS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** The text as it stands, for markup and for quoted attributes. */
export const escapeText = (value: unknown): string => `${value ?? ''}`.replace(/[&<>"']/g, (sign) => SIGNS[sign]);

const KEPT = /&(?:[a-z][a-z\d]{1,31}|#\d{1,7}|#x[\da-f]{1,6});|<br\s*\/?>|\r\n?|\n/gi;

/** A message or heading as markup: line breaks and character entities work, everything else is shown as it is written. */
export function messageMarkup(message: unknown): string {
  const text = `${message ?? ''}`.trim();
  let markup = '';
  let at = 0;
  for (const found of text.matchAll(KEPT)) {
    markup += escapeText(text.slice(at, found.index)) + (found[0].startsWith('&') ? found[0] : '<br>');
    at = (found.index ?? 0) + found[0].length;
  }
  return markup + escapeText(text.slice(at));
}
