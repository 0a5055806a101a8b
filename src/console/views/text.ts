// The text of a view or a stored procedure, as the database keeps it: "CREATE … name param AS body".
import { bareName, piecesOf, sameWord, withoutEnd } from '../../data/sqlText';

export interface ObjectText {
  /** What stands between the name and AS: a procedure's parameters, or the names of a view's columns. */
  param: string;
  sql: string;
}

/** Takes the text apart; undefined when it names something else, or has no body. */
export function readText(definition: string, name: string): ObjectText | undefined {
  let head = -1;
  for (const { text, from, to, depth } of piecesOf(definition)) {
    if (head < 0) {
      if (sameWord(bareName(text), name)) head = to;
    } else if (!depth && sameWord(text, 'as'))
      return { param: trimmed(definition.slice(head, from)), sql: definition.slice(to).replace(/^\s/, '') };
  }
  return undefined;
}

/** A comment at the end of the parameters must not swallow the word that follows them. */
export function trimmed(param: string): string {
  const text = param.trim();
  return /--.*$/.test(text) ? `${text}\n` : text;
}

/** The same for texts that differ only in blanks, line breaks and their end: databases keep them in their own way. */
export const versionOf = ({ param, sql }: ObjectText = { param: '', sql: '' }): string =>
  `${param} AS ${withoutEnd(sql)}`.replace(/\s+/g, ' ').trim();
