// Joins one more table into a typed SELECT.
import { nameInSql, type Piece, piecesOf, sameWord } from './sqlText';

/** What stands behind the first FROM of a text. */
export interface Source {
  /** As typed, with its schema, its alias and its hints. */
  text: string;
  /** By this its rows are read alone. */
  table: string;
  /** Before the names of its columns: the alias where it has one. */
  name: string;
  /** Where the text can go on before FROM, and where behind the source. */
  head: number;
  end: number;
  /** What stands around FROM, with the comments there. */
  from: string;
}

/** Words that follow a table and are not its alias. */
const NEXT =
  /^(where|group|order|having|union|except|intersect|minus|left|right|inner|full|outer|cross|natural|join|on|using|limit|offset|fetch|for|with|option|window|pivot|unpivot|tablesample|into)$/i;
const isName = ({ text } = { text: '' }): boolean => /^[\p{L}\p{N}_@#$"[`]/u.test(text);
const isWord = (piece: Piece | undefined, word: string): boolean => !!piece && sameWord(piece.text, word);
const hasText = ({ text }: Piece): boolean => !/^(\s|--|\/\*)/.test(text);

/** Blanks become one; comments stay. */
const between = (sql: string, from: number, to: number): string => {
  const gap = sql.slice(from, to);
  return gap.trim() ? gap : ' ';
};

/** The piece with which the brackets close that open at `at`. */
const closing = (pieces: readonly Piece[], at: number): number =>
  pieces.findIndex(({ text, depth }, i) => i > at && text === ')' && depth === pieces[at].depth);

/** The last piece of the table's name, or of the query in its place. */
function tableEnd(pieces: readonly Piece[], start: number): number {
  let at = start;
  if (pieces[at]?.text !== '(') {
    if (!isName(pieces[at])) return -1;
    while (pieces[at + 1]?.text === '.') at += isName(pieces[at + 2]) ? 2 : 1;
    if (pieces[at + 1]?.text !== '(') return at;
    at += 1;
  }
  return closing(pieces, at);
}

export function findSource(sql: string): Source | undefined {
  const pieces = piecesOf(sql).filter(hasText);
  for (const [at, from] of pieces.entries()) {
    if (from.depth || !sameWord(from.text, 'from')) continue;
    const last = tableEnd(pieces, at + 1);
    if (last < 0) continue;
    const hasAs = isWord(pieces[last + 1], 'as');
    const alias = pieces[last + (hasAs ? 2 : 1)];
    const isAlias = isName(alias) && (hasAs || !NEXT.test(alias.text));
    let end = isAlias ? pieces.indexOf(alias) : last;
    if (isWord(pieces[end + 1], 'with') && pieces[end + 2]?.text === '(') end = closing(pieces, end + 2);
    const start = pieces[at + 1].from;
    const head = pieces[at - 1]?.to ?? 0;
    const text = sql.slice(start, pieces[end < 0 ? last : end].to);
    const isQuery = pieces[at + 1].text === '(';
    const table = isQuery ? text : sql.slice(start, pieces[last].to);
    const name = isAlias ? alias.text : isQuery ? '' : table;
    return {
      text,
      table,
      name,
      head,
      end: start + text.length,
      from: `${between(sql, head, from.from)}FROM${between(sql, from.to, start)}`,
    };
  }
  return undefined;
}

/** The columns of a table as a SELECT names them; all of them without names. */
export const columnsInSql = (table: string, columns: readonly string[]): string =>
  (columns.length ? columns.map(nameInSql) : ['*']).map((column) => `${nameInSql(table)}.${column}`).join(',');

export const selectAll = (table: string, columns = columnsInSql(table, [])): string => `SELECT ${columns} FROM ${nameInSql(table)}`;

export interface Join {
  /** Such as "Left Join". */
  kind: string;
  table: string;
  /** As `columnsInSql` gives them. */
  columns: string;
  /** The columns that are compared: of the source, and of the table. */
  on: readonly [own: string, other: string];
}

/** The join follows the source, before others that stand there. */
export function joinInto(sql: string, source: Source, { kind, table, columns, on }: Join): string {
  const [own, other] = on.map(nameInSql);
  const joined = nameInSql(table);
  const condition = sameWord(kind, 'cross join') ? '' : ` ON ${source.name && `${source.name}.`}${own} = ${joined}.${other}`;
  const head = `${sql.slice(0, source.head)},${columns}${source.from}${source.text}`;
  return `${head} ${kind.toUpperCase()} ${joined}${condition}${sql.slice(source.end)}`;
}
