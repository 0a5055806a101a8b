// Reading SQL that somebody has typed.

/** Comments, quoted texts and names, words; any other sign stands for itself. */
const PIECES = /--.*|\/\*[\s\S]*?\*\/|'(?:[^']|'')*'|"(?:[^"]|"")*"|`[^`]*`|\[(?:[^\]]|\]\])*\]|[\p{L}\p{N}_@#$]+|[\s\S]/gu;
const CLOSING: Record<string, string> = { '[': ']', '"': '"', '`': '`' };

export interface Piece {
  text: string;
  from: number;
  to: number;
  /** How many brackets are open around it. A bracket itself stands outside. */
  depth: number;
}

export function piecesOf(sql: string): Piece[] {
  let depth = 0;
  return [...sql.matchAll(PIECES)].map(({ 0: text, index }) => {
    if (text === ')' && depth) depth -= 1;
    const piece = { text, from: index, to: index + text.length, depth };
    if (text === '(') depth += 1;
    return piece;
  });
}

/** A name without what stands around it. */
export function bareName(piece: string): string {
  const closing = CLOSING[piece[0]];
  return closing && piece.length > 1
    ? piece
        .slice(1, -1)
        .split(closing + closing)
        .join(closing)
    : piece;
}

export const sameWord = (piece: string, word: string): boolean => piece.toLowerCase() === word.toLowerCase();

const PLAIN = /^[\p{L}_@#][\p{L}\p{N}_@#$]*$/u;

/** Names that are more than a word stand in brackets. */
export const nameInSql = (name: string): string => (PLAIN.test(name) ? name : `[${name.replace(/]/g, ']]')}]`);
