// Reads the SQL conditions that pages send, and writes them anew with every value bound.
// condition   OR, AND, NOT, parentheses, = != <> < > <= >=, LIKE, IN (list or subselect), IS NULL
// operand     column, alias.column, 'text', N'text', number, UPPER(), INSTR(), CHARINDEX(), TO_CHAR(), TO_DATE()
import type { SqlValue } from 'sql.js';
import { type ColumnType, quoted, storedDate } from './database.ts';
import { Refusal } from './refusal.ts';

/**
 * The values stand in the order of the question marks in the SQL, so whoever joins two pieces of
 * SQL has to join their values in the same order.
 */
export interface Condition {
  sql: string;
  values: SqlValue[];
}
export type Columns = Map<string, ColumnType>;
/** Finds the table and the columns behind a name in a subselect. */
export type TableFinder = (name: string) => { table: string; columns: Columns } | undefined;

/**
 * Only a column carries a type, and only a quoted text or TO_DATE carries a text: alignDates tells
 * by them which side is the column and which the date.
 */
interface Operand extends Condition {
  type?: ColumnType;
  text?: string;
}
/**
 * The kind keeps a quoted 'or' apart from the word OR; the place is an index into the whole text,
 * for messages.
 */
interface Token {
  kind: 'text' | 'number' | 'name' | 'sign' | 'end';
  value: string;
  at: number;
}

const NAME = '[\\p{L}_][\\p{L}\\p{N}_$#]*';
const isPlain = new RegExp(`^${NAME}$`, 'u');
const fromTable = new RegExp(`\\bfrom\\s+(${NAME})`, 'giu');

/** What a condition is made of. Names stand in it as they are, so those of columns with blanks, brackets or quotes have to be known. */
function formWith(columns: readonly string[]): RegExp {
  // An alternation takes the first name that fits, so a longer name has to come before one that it
  // begins with.
  const odd = columns.filter((name) => !isPlain.test(name)).sort((one, other) => other.length - one.length);
  // The lookahead keeps a name from matching the start of a longer word: NAME in town doesn't fit
  // NAME in towns. After a closing bracket there is no such word to cut.
  const names = odd.map(
    (name) => name.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&') + (/[\p{L}\p{N}_$#]$/u.test(name) ? '(?![\\p{L}\\p{N}_$#])' : ''),
  );
  const name = [...names, NAME].join('|');
  // The sticky flag makes each match start exactly where the last one ended, so nothing is skipped
  // unseen. Texts are tried before names, or the N of N'text' would be read as a name.
  return new RegExp(`\\s*(?:(N?'(?:[^']|'')*')|(\\d+(?:\\.\\d+)?(?![\\p{L}_]))|(${name})|(<=|>=|<>|!=|[=<>(),.-]))`, 'iuy');
}

/** The percent signs that the transport left: "%27" and "%u9673" become characters, everything else stays. */
export function decodeOnce(text: string): string {
  // Neighbouring bytes are decoded together, since one character can take several in UTF-8:
  // %E4%BD%B3 is a single one. The result isn't scanned again, so %2527 gives %27.
  return text.replace(/%u([0-9a-f]{4})|(?:%[0-9a-f]{2})+/gi, (part, code?: string) =>
    code ? String.fromCharCode(Number.parseInt(code, 16)) : Buffer.from(part.replace(/%/g, ''), 'hex').toString('utf8'),
  );
}

function tokens(text: string, form: RegExp): Token[] {
  const list: Token[] = [];
  const end = text.trimEnd().length;
  // Blanks at the end are left out, because the form would find no token in them and the text
  // would be refused.
  for (let at = 0; at < end; at = form.lastIndex) {
    const found = form.exec(text);
    if (!found) throw notUnderstood(text, at);
    const [all, literal, number, name, sign] = found;
    const start = at + all.length - all.trimStart().length;
    // The slice drops the N, if there is one, and both quotes; then doubled quotes become one:
    // N'O''Hara' gives O'Hara.
    if (literal !== undefined)
      list.push({ kind: 'text', value: literal.slice(literal.indexOf("'") + 1, -1).replace(/''/g, "'"), at: start });
    else if (number !== undefined) list.push({ kind: 'number', value: number, at: start });
    else if (name !== undefined) list.push({ kind: 'name', value: name, at: start });
    else list.push({ kind: 'sign', value: sign, at: start });
  }
  // The end token lets the reader look at the current token without checking for the end of the
  // list.
  return [...list, { kind: 'end', value: '', at: text.length }];
}

function notUnderstood(text: string, at: number): Refusal {
  const rest = text.slice(at).trim();
  const place = rest ? text.indexOf(rest, at) : text.length;
  return new Refusal(`The condition is not understood at ${rest ? `"${rest.slice(0, 40)}"` : 'its end'} (character ${place + 1}): ${text}`);
}

/** What the date patterns of TO_CHAR and TO_DATE mean here; only these two databases' usual words are known. */
const dateWords: Record<string, string> = { yyyy: '%Y', mm: '%m', dd: '%d', hh24: '%H', mi: '%M', ss: '%S' };

/**
 * Reads by recursive descent: either, single, comparison and operand call each other downwards,
 * and all move the same position in the token list. A method starts at the first token of its part
 * and leaves the position just behind it.
 */
class Reader {
  private list: Token[];
  private next = 0;

  constructor(
    private text: string,
    private columns: Columns,
    private find: TableFinder,
  ) {
    // Columns of a subselect's table may have odd names too, so they have to be known before the
    // text is cut into tokens. An unknown table adds none here and is refused in subselect.
    const inner = [...text.matchAll(fromTable)].flatMap(([, table]) => [...(find(table)?.columns.keys() ?? [])]);
    this.list = tokens(text, formWith([...columns.keys(), ...inner]));
  }

  all(): Condition {
    const condition = this.either();
    // Whatever follows a complete condition is refused, such as UNION SELECT after NAME='a'.
    if (this.list[this.next].kind !== 'end') throw this.fault();
    return condition;
  }

  private fault(back = 0): Refusal {
    return notUnderstood(this.text, this.list[this.next - back].at);
  }

  /**
   * The word has to be given in capitals. A quoted text never counts as a word, whatever it says.
   */
  private is(word: string, ahead = 0): boolean {
    const token = this.list[this.next + ahead];
    return token !== undefined && token.kind !== 'text' && token.value.toUpperCase() === word;
  }

  private take(word: string): boolean {
    if (!this.is(word)) return false;
    this.next++;
    return true;
  }

  private must(word: string): void {
    if (!this.take(word)) throw this.fault();
  }

  private joined(word: string, part: () => Condition): Condition {
    const parts = [part()];
    while (this.take(word)) parts.push(part());
    return { sql: parts.map((one) => one.sql).join(` ${word} `), values: parts.flatMap((one) => one.values) };
  }

  private either(): Condition {
    // AND is read inside OR and so binds tighter: a OR b AND c becomes the parts a and b AND c.
    return this.joined('OR', () => this.joined('AND', () => this.single()));
  }

  private single(): Condition {
    if (this.take('NOT')) {
      const { sql, values } = this.single();
      // NOT covers just the next comparison or group, and the brackets fix that in the SQL: NOT
      // NAME like 'x' becomes NOT ("NAME" LIKE ?).
      return { sql: `NOT (${sql})`, values };
    }
    if (this.take('(')) {
      const { sql, values } = this.either();
      this.must(')');
      return { sql: `(${sql})`, values };
    }
    return this.comparison(this.operand());
  }

  private comparison(left: Operand): Condition {
    if (this.take('IS')) {
      const not = this.take('NOT') ? 'NOT ' : '';
      this.must('NULL');
      return { sql: `${left.sql} IS ${not}NULL`, values: left.values };
    }
    const not = this.take('NOT') ? 'NOT ' : '';
    if (this.take('LIKE')) {
      const right = this.operand();
      return { sql: `${left.sql} ${not}LIKE ${right.sql}`, values: [...left.values, ...right.values] };
    }
    if (this.take('IN')) {
      const list = this.within(left);
      return { sql: `${left.sql} ${not}IN (${list.sql})`, values: [...left.values, ...list.values] };
    }
    const sign = this.list[this.next];
    // A NOT that was taken above belongs to LIKE or IN, so one before a comparison sign is
    // refused. Brackets, commas, dots and minus are signs too, but don't compare.
    if (not || sign.kind !== 'sign' || !/^([<>]=?|[!]?=|<>)$/.test(sign.value)) throw this.fault();
    this.next++;
    const right = this.operand();
    // Either side may be the column. With the date on the left, >= is the sign that means up to
    // that day. Both calls change the operands' values in place, so they have to come before these
    // are joined.
    this.alignDates(left, right, sign.value === '<=');
    this.alignDates(right, left, sign.value === '>=');
    return { sql: `${left.sql} ${sign.value} ${right.sql}`, values: [...left.values, ...right.values] };
  }

  /** A date in any of its usual forms, compared with a date column, is written as that column holds it. Up to a day means to its end. */
  private alignDates(column: Operand, value: Operand, isUpTo = false): void {
    if (column.type !== 'datetime' || value.text === undefined) return;
    const date = storedDate(value.text);
    if (value.text !== '' && date === undefined) throw new Refusal(`"${value.text}" is not a date: ${this.text}`);
    // Without a colon the text names a whole day: <= '2026-1-05' is bound as 2026-01-05T23:59:59,
    // while '2026-01-05 00:00' keeps its midnight.
    const isDay = !value.text.includes(':');
    value.values = [(isUpTo && isDay ? date?.replace('T00:00:00', 'T23:59:59') : date) ?? ''];
  }

  private within(left: Operand): Condition {
    this.must('(');
    if (this.is('SELECT')) return this.subselect();
    const values: Operand[] = [];
    // At least one value is needed: for IN () operand meets the closing bracket and refuses it.
    do {
      const value = this.operand();
      this.alignDates(left, value);
      values.push(value);
    } while (this.take(','));
    this.must(')');
    return { sql: values.map((one) => one.sql).join(', '), values: values.flatMap((one) => one.values) };
  }

  private subselect(): Condition {
    this.must('SELECT');
    const start = this.next;
    // The column stands before the table that it belongs to, so the reader first runs ahead to
    // FROM and comes back once the table is found. At the end token the position has already moved
    // on, hence one step back for the message.
    while (!this.is('FROM')) if (this.list[this.next++].kind === 'end') throw this.fault(1);
    this.next++;
    const found = this.find(this.list[this.next].value);
    if (!found) throw this.fault();
    this.next++;
    if (this.list[this.next].kind === 'name' && !this.is('WHERE')) this.next++; // an alias
    const after = this.next;
    const outer = this.columns;
    // Until the subselect is read, names are looked up in its own table. The outer columns have to
    // return afterwards, or the rest of the condition would be checked against the wrong table.
    this.columns = found.columns;
    this.next = start;
    const column = this.column();
    // FROM has to follow at once, so exactly one column can be selected; then the reader jumps
    // over the part that it has read already.
    this.must('FROM');
    this.next = after;
    const where = this.take('WHERE') ? this.either() : undefined;
    this.columns = outer;
    this.must(')');
    return { sql: `SELECT ${column.sql} FROM ${quoted(found.table)}${where ? ` WHERE ${where.sql}` : ''}`, values: where?.values ?? [] };
  }

  private column(): Operand {
    if (this.is('.', 1)) this.next += 2; // alias.column
    const token = this.list[this.next];
    // Case doesn't matter in the incoming name, but the SQL gets the column's own spelling:
    // regionid becomes "RegionID".
    const name = [...this.columns.keys()].find((one) => token.kind === 'name' && this.is(one.toUpperCase()));
    if (!name) {
      if (token.kind !== 'name') throw this.fault();
      throw new Refusal(`There is no column "${token.value}" here, only ${[...this.columns.keys()].join(', ')}: ${this.text}`);
    }
    this.next++;
    return { sql: quoted(name), values: [], type: this.columns.get(name) };
  }

  private operand(): Operand {
    const token = this.list[this.next];
    if (token.kind === 'text') {
      this.next++;
      return { sql: '?', values: [token.value], text: token.value };
    }
    const minus = this.take('-');
    if (this.list[this.next].kind === 'number') {
      const value = Number(this.list[this.next++].value);
      return { sql: '?', values: [minus ? -value : value] };
    }
    if (minus) throw this.fault();
    // An odd column such as Price (net) is a single token, so its bracket isn't taken for a call.
    return token.kind === 'name' && this.is('(', 1) ? this.call(token.value.toUpperCase()) : this.column();
  }

  private call(name: string): Operand {
    // Functions outside this list are refused before the position moves, so the message points at
    // the function's name.
    if (!['UPPER', 'INSTR', 'CHARINDEX', 'TO_CHAR', 'TO_DATE'].includes(name)) throw this.fault();
    this.next += 2;
    const first = this.operand();
    if (name === 'UPPER') {
      this.must(')');
      return { sql: `UPPER(${first.sql})`, values: first.values };
    }
    this.must(',');
    const second = this.operand();
    this.must(')');
    if (name === 'INSTR') return { sql: `INSTR(${first.sql}, ${second.sql})`, values: [...first.values, ...second.values] };
    // CHARINDEX takes the sought text first and INSTR takes it second, so the values change places
    // along with the SQL.
    if (name === 'CHARINDEX') return { sql: `INSTR(${second.sql}, ${first.sql})`, values: [...second.values, ...first.values] };
    // Each word of the pattern is translated, and an unknown one leaves a question mark, which
    // refuses the call: yyyy-mm-dd gives %Y-%m-%d. Two tokens back is the pattern itself.
    const pattern = second.text?.toLowerCase().replace(/[a-z]+\d*/g, (word) => dateWords[word] ?? '?');
    if (!pattern || pattern.includes('?')) throw this.fault(2);
    if (name === 'TO_CHAR') return { sql: `STRFTIME(?, ${first.sql})`, values: [pattern, ...first.values] };
    const date = first.text === undefined ? undefined : storedDate(first.text);
    if (!date) throw new Refusal(`"${first.text}" is not a date: ${this.text}`);
    // The original text goes along so that alignDates can still see whether it had a time, and
    // stretch a bare day to its end.
    return { sql: '?', values: [date], text: first.text };
  }
}

/** The condition for a statement on a table with these columns; undefined for an empty text. */
export function readCondition(text: string, columns: Columns, find: TableFinder): Condition | undefined {
  // Each text gets a reader of its own, since position and columns change while it reads.
  return text.trim() ? new Reader(text, columns, find).all() : undefined;
}
