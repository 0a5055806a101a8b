// How wide a text is in print, and the lines that it takes.

/** In thousandths of the type size, for Helvetica; most other letters are as wide as figures. */
const WIDTHS: [number, string][] = [
  [191, "'"],
  [222, 'ijl'],
  [278, ' !,./:;I[\\]ft|·'],
  [333, '()-`r{}'],
  [355, '"'],
  [400, '*°'],
  [500, 'Jckvsxyz'],
  [584, '+<=>~×'],
  [611, 'FTZß'],
  [667, 'ABEKPSVXY&'],
  [722, 'CDHNRUw'],
  [778, 'GOQØ'],
  [833, 'Mm'],
  [889, '%æ'],
  [1000, 'WÆ@'],
];
const known = new Map(WIDTHS.flatMap(([width, letters]) => [...letters].map((letter): [string, number] => [letter, width])));
const FIGURE = 556;

/** Letters of the Chinese typeface are as wide as they are high. */
const isWide = (letter: string): boolean => letter > '\u024f';

const letterWidth = (letter: string): number =>
  known.get(letter) ?? (isWide(letter) ? 1000 : (known.get(letter.normalize('NFD')[0]) ?? FIGURE));

export const widthOf = (text: string, size: number): number =>
  ([...text].reduce((width, letter) => width + letterWidth(letter), 0) * size) / 1000;

/** What stays together in a line: a word with the blanks behind it, or one Chinese letter. */
export const wordsOf = (text: string): string[] => text.match(/[^\s\u2e80-\uffff]+\s*|[\u2e80-\uffff]\s*|\s+/g) ?? [];

/** A text in lines of this width. Only a word that is longer than a line is broken, if it can be after a sign, as addresses are. */
export function linesOf(text: string, width: number, size: number): string[] {
  const fits = (line: string): boolean => widthOf(line.trimEnd(), size) <= width + 0.01;
  return text.split(/\r?\n/).flatMap((paragraph) => {
    const lines = [''];
    const whole = (pieces: string[], cut: (piece: string) => string[]): string[] =>
      pieces.flatMap((piece) => (fits(piece) ? piece : cut(piece)));
    const words = whole(wordsOf(paragraph), (word) => word.split(/(?<=[@./_-])/));
    for (const piece of whole(words, (word) => [...word]))
      if (lines.at(-1) && !fits(lines.at(-1) + piece)) lines.push(piece);
      else lines[lines.length - 1] += piece;
    return lines;
  });
}
