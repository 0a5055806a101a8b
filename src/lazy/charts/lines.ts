// Texts in the room that they have. The library would add up single letters, whose widths it guesses on slow devices.

/** How wide a text is in pixels. */
type Measure = (text: string) => number;

/** In one line; what doesn't fit gives way to "…". */
export function cut(text: string, width: number, widthOf: Measure): string {
  if (widthOf(text) <= width) return text;
  let [kept, over] = [0, text.length];
  while (over - kept > 1) {
    const middle = (kept + over) >> 1;
    if (widthOf(`${text.slice(0, middle)}…`) <= width) kept = middle;
    else over = middle;
  }
  return `${text.slice(0, kept).trimEnd()}…`;
}

/** Between characters of Chinese a line may end anywhere. */
export const wordsIn = (text: string): string[] => text.match(/[\u2e80-\uffdc]\s*|[^\s\u2e80-\uffdc]+\s*/g) ?? [];

/** In lines that end with a word. */
export function inLines(text: string, width: number, widthOf: Measure): string[] {
  const lines = [''];
  for (const word of wordsIn(text)) {
    const last = lines.length - 1;
    if (!lines[last] || widthOf((lines[last] + word).trimEnd()) <= width) lines[last] += word;
    else lines.push(word);
  }
  return lines.map((line) => cut(line.trimEnd(), width, widthOf));
}
