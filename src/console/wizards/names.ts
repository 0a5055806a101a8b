// Names that people read, made from those that tables and columns have: a suggestion, until somebody says otherwise.
import { call } from '../../kit/desktop/control';

/** "ORDER_NO" and "UnitsInStock" in their words. Those in capitals within another name stay so, as "VAT" does in "VATRate". */
function wordsOf(name: string): string[] {
  const isLoud = name === name.toUpperCase();
  const parts = name.replace(/(\p{Ll}|\d)(?=\p{Lu})|(\p{Lu})(?=\p{Lu}\p{Ll})/gu, '$& ').split(/[\s_.]+/);
  const quiet = (word: string): string => {
    if (/^id$/i.test(word)) return 'ID';
    return isLoud || word !== word.toUpperCase() ? word.toLowerCase() : word;
  };
  return parts.filter(Boolean).map(quiet);
}

const begun = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** "Order no" for ORDER_NO; a number alone is none that could be taken for a refusal. */
export const captionFor = (name: string): string => begun(wordsOf(name).join(' ')).replace(/^No$/, 'No.');

/** "sOrderLines" for the table ORDER_LINES, or "sOrderLines2" where that name is taken. */
export function moduleFor(table: string, taken: readonly string[] = []): string {
  const name = `s${wordsOf(table).map(begun).join('')}`;
  const isTaken = (one: string): boolean => taken.includes(one.toLowerCase());
  let next = name;
  for (let number = 2; isTaken(next); number += 1) next = `${name}${number}`;
  return next;
}

/** What a column definition says, where it says more than the column's own name. */
export const titleOf = ({ value, text }: { value: string; text?: string }): string => (text && text !== value ? text : captionFor(value));

/** Names that nobody has typed. */
const suggested = new WeakMap<Element, string>();

/** Fills in a name, unless the user has given one himself. */
export function suggestName(field: JQuery, name: string): void {
  const given = call('textbox', field, 'getValue');
  if (given && given !== suggested.get(field[0])) return;
  suggested.set(field[0], name);
  call('textbox', field, 'setValue', name);
}
