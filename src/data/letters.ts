// Letters in the other case as databases see them: one that would become two, such as "ß", stays.

const change = (text: string, to: (sign: string) => string): string =>
  Array.from(text, (sign) => (to(sign).length === sign.length ? to(sign) : sign)).join('');

export const upperCase = (text: string): string => change(text, (sign) => sign.toUpperCase());
export const lowerCase = (text: string): string => change(text, (sign) => sign.toLowerCase());
