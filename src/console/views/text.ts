// The text of a view or a stored procedure, as the database keeps it: "CREATE … name param AS body".

/** Comments, quoted texts and names, words; any other sign stands for itself. */
const PIECES = /--.*|\/\*[\s\S]*?\*\/|'(?:[^']|'')*'|"(?:[^"]|"")*"|`[^`]*`|\[(?:[^\]]|\]\])*\]|[\p{L}\p{N}_@#$]+|[\s\S]/gu;
const CLOSING: Record<string, string> = { '[': ']', '"': '"', '`': '`' };

/** A name without what stands around it. */
function bare(piece: string): string {
  const closing = CLOSING[piece[0]];
  return closing && piece.length > 1
    ? piece
        .slice(1, -1)
        .split(closing + closing)
        .join(closing)
    : piece;
}

const same = (piece: string, word: string): boolean => piece.toLowerCase() === word.toLowerCase();

export interface ObjectText {
  /** What stands between the name and AS: a procedure's parameters, or the names of a view's columns. */
  param: string;
  sql: string;
}

/** Takes the text apart; undefined when it names something else, or has no body. */
export function readText(definition: string, name: string): ObjectText | undefined {
  let depth = 0;
  let head = -1;
  for (const { 0: piece, index } of definition.matchAll(PIECES)) {
    const end = index + piece.length;
    if (head < 0) {
      if (same(bare(piece), name)) head = end;
    } else if (piece === '(') depth += 1;
    else if (piece === ')') depth -= 1;
    else if (!depth && same(piece, 'as'))
      return { param: trimmed(definition.slice(head, index)), sql: definition.slice(end).replace(/^\s/, '') };
  }
  return undefined;
}

/** A comment at the end of the parameters must not swallow the word that follows them. */
function trimmed(param: string): string {
  const text = param.trim();
  return /--.*$/.test(text) ? `${text}\n` : text;
}
