// Letters in the other case as databases see them: one that would become two, such as "ß", stays.

const change = (text: string, to: (sign: string) => string): string =>
  Array.from(text, (sign) => (to(sign).length === sign.length ? to(sign) : sign)).join('');

export const upperCase = (text: string): string => change(text, (sign) => sign.toUpperCase());
export const lowerCase = (text: string): string => change(text, (sign) => sign.toLowerCase());

/** A text and its everyday spelling: signs drawn as one ("ﬁ"), wide letters and loose accents come along with what is pasted. */
export const spellings = (text: string): string[] => [...new Set([text, text.normalize('NFKC')])];

/** A letter in each of its cases; one that only looks like the small form of another, as "ı", has none but itself. */
export function bothCases(letter: string): string {
  const [lower, upper] = [lowerCase(letter), upperCase(letter)];
  if (lower === upper) return letter;
  const isSame = new RegExp(letter, 'iu');
  return [...new Set([letter, lower, upper, lowerCase(upper)])].filter((other) => isSame.test(other)).join('');
}
