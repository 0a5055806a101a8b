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

/** A query without the semicolon that ends it, and the comments behind that. */
export function withoutEnd(sql: string): string {
  const last = piecesOf(sql)
    .filter(({ text }) => !/^(\s|--|\/\*)/.test(text))
    .pop();
  return last?.text === ';' ? sql.slice(0, last.from) : sql;
}

const PLAIN = /^[\p{L}_@#][\p{L}\p{N}_@#$]*$/u;

/** Words of the language itself that somebody might call a column or a table. */
const OWN =
  /^(add|all|alter|and|any|as|asc|authorization|backup|begin|between|break|browse|bulk|by|cascade|case|check|checkpoint|close|collate|column|commit|compute|constraint|contains|continue|convert|create|cross|current|cursor|database|declare|default|delete|deny|desc|disk|distinct|double|drop|dump|else|end|escape|except|exec|execute|exists|exit|external|file|fillfactor|for|foreign|from|full|function|goto|grant|group|having|identity|if|in|index|inner|insert|intersect|into|is|isnull|join|key|kill|left|like|limit|load|merge|national|natural|not|notnull|null|nullif|of|off|offsets|on|open|option|or|order|outer|over|percent|pivot|plan|primary|print|proc|procedure|public|read|references|replication|restore|restrict|return|revert|revoke|right|rollback|rowcount|rule|save|schema|select|set|shutdown|some|statistics|table|then|to|top|tran|transaction|trigger|truncate|union|unique|unpivot|update|use|user|using|values|varying|view|waitfor|when|where|while|with)$/i;

/**
 * Names that are more than a word stand in brackets, and so do those that mean something else. One that holds a bracket stands in quotes: not every
 * database reads a doubled bracket.
 */
export function nameInSql(name: string): string {
  if (PLAIN.test(name) && !OWN.test(name)) return name;
  return name.includes(']') ? `"${name.replace(/"/g, '""')}"` : `[${name}]`;
}
