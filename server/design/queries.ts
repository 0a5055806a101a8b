// The queries that developers type for the commands of their modules. One that reads rows of a single table can be saved through.
import { bareName, type Piece, piecesOf, withoutEnd } from '../../src/data/sqlText.ts';

/** A typed query, read as a table. It may end in a semicolon, and in comments. */
export const asTable = (text: string): string => `(${withoutEnd(text)}\n)`;

export const isSorted = (text: string): boolean => piecesOf(text).some((piece) => !piece.depth && is(piece, 'order'));

/** A column of the table by its name, "*" for all of them, or nothing for what is worked out. */
interface Item {
  column?: string;
  isRenamed: boolean;
}

export interface TableQuery {
  table: string;
  items: Item[];
  /** It reads the table as it is: no condition, no order, no names of its own. */
  isPlain: boolean;
  /** The same query with further columns of the table. */
  withColumns(columns: readonly string[]): string;
}

const is = (piece: Piece | undefined, ...words: string[]): boolean => words.includes(piece?.text.toLowerCase() ?? '');
const isName = (piece?: Piece): boolean => /^([\p{L}_@#]|\[.|".|`.)/u.test(piece?.text ?? '');

/** Each of their results stands for several rows. */
const SUMS = ['sum', 'count', 'avg', 'min', 'max', 'total', 'group_concat', 'string_agg'];

function sumsUp(pieces: readonly Piece[]): boolean {
  let inner = Number.POSITIVE_INFINITY; // a query in brackets sums up other rows
  return pieces.some((piece, at) => {
    if (piece.depth <= inner) inner = Number.POSITIVE_INFINITY;
    if (piece.text === '(' && is(pieces[at + 1], 'select')) inner = Math.min(inner, piece.depth);
    return piece.depth <= inner && is(piece, ...SUMS) && is(pieces[at + 1], '(');
  });
}

function itemOf(pieces: readonly Piece[]): Item {
  const [name, ...more] = is(pieces[1], '.') ? pieces.slice(2) : pieces;
  const alias = is(more[0], 'as') ? more.slice(1) : more;
  if (is(name, '*') && !more.length) return { column: '*', isRenamed: false };
  return isName(name) && alias.length < 2 && (!alias.length || isName(alias[0]))
    ? { column: bareName(name.text), isRenamed: alias.length > 0 }
    : { isRenamed: true };
}

/** Parts at the commas that stand in no brackets. */
function listed(pieces: readonly Piece[]): Piece[][] {
  const lists: Piece[][] = [[]];
  for (const piece of pieces) {
    if (piece.text === ',' && !piece.depth) lists.push([]);
    else lists[lists.length - 1].push(piece);
  }
  return lists;
}

/** What a query reads whose every row is one row of a table; nothing for any other one. */
export function tableQuery(text: string): TableQuery | undefined {
  const sql = withoutEnd(text);
  const pieces = piecesOf(sql).filter((piece) => !/^(\s|--|\/\*)/.test(piece.text));
  const from = pieces.findIndex((piece) => !piece.depth && is(piece, 'from'));
  const table = pieces[from + 1];
  const items = pieces.slice(1, from);
  if (from < 2 || !is(pieces[0], 'select') || is(items[0], 'distinct', 'all', 'top') || !isName(table) || sumsUp(items)) return undefined;
  const hasAlias = is(pieces[from + 2], 'as') || (isName(pieces[from + 2]) && !is(pieces[from + 2], 'where', 'order', 'limit'));
  const alias = hasAlias ? pieces[from + (is(pieces[from + 2], 'as') ? 3 : 2)] : undefined;
  const rest = pieces.slice(pieces.indexOf(alias ?? table) + 1);
  const others = ['group', 'having', 'union', 'intersect', 'except', 'join', 'window'];
  if ((rest.length && !is(rest[0], 'where', 'order', 'limit')) || rest.some((piece) => !piece.depth && is(piece, ...others)))
    return undefined;
  const read = listed(items).map(itemOf);
  const end = items[items.length - 1].to;
  const owner = (alias ?? table).text;
  return {
    table: bareName(table.text),
    items: read,
    isPlain: !rest.length && !alias && read.every(({ column, isRenamed }) => column && !isRenamed),
    withColumns: (columns) =>
      sql.slice(0, end) + columns.map((name) => `, ${owner}."${name.replace(/"/g, '""')}"`).join('') + sql.slice(end),
  };
}
