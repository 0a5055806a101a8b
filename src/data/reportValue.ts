// The text of a value in a report: itself, or an expression behind "=" whose terms are joined by plus signs. Within quotes a quote is
// doubled.

/** A text, or what the report fills in: a field (`method` is "#"), a variable ("$") or a total of a field (its name, such as "Sum"). */
export type Term = { text: string } | Filled;

export interface Filled {
  method: string;
  name: string;
  format?: string;
}

const QUOTED = /"(?<quoted>(?:[^"]|"")*)"/;
const CALL = /(?<called>[#$@]|[\p{L}\p{N}_]+)\((?<given>(?:"[^"]*"|[^"()])*)\)/u;
/** The names of some fields have blanks. */
const REFERENCE = /(?<method>[#$@])(?<name>[\p{L}\p{N}_]+(?: +[\p{L}\p{N}_]+)*)/u;
const PLAIN_NAME = /^[\p{L}\p{N}_]+(?: +[\p{L}\p{N}_]+)*$/u;
const OTHER = /[^\s+"](?:[^+"]*[^\s+"])?/;
const TERM = new RegExp([QUOTED, CALL, REFERENCE, OTHER].map(({ source }) => source).join('|'), 'gu');

const quoted = (text: string): string => `"${text.replace(/"/g, '""')}"`;
const unquoted = (text: string): string => text.replace(/""/g, '"');

/** What stands between the brackets of a call, without its quotes. */
const partsOf = (given: string): string[] =>
  (given.match(/(?:"[^"]*"|[^",])+/g) ?? []).map((part) => part.trim().replace(/"((?:[^"]|"")*)"/g, (_, text) => unquoted(text)));

function termOf([all, ...found]: RegExpMatchArray): Term {
  const [literal, called, given = '', method, name] = found;
  if (method) return { method, name };
  if (!called) return { text: literal === undefined ? all : unquoted(literal) };
  const [first = '', format] = partsOf(given);
  return { method: called, name: first, ...(format && { format }) };
}

const matches = (value: string): RegExpMatchArray[] => (value.startsWith('=') ? [...value.slice(1).matchAll(TERM)] : []);

export const readValue = (value: string): Term[] => (value.startsWith('=') ? matches(value).map(termOf) : [{ text: value }]);

interface Found extends Filled {
  from: number;
  to: number;
}

/** The first reference; only where there is none, the first call. */
function firstFilled(value: string): Found | undefined {
  const filled = matches(value).flatMap((match) => {
    const term = termOf(match);
    const from = (match.index ?? 0) + 1;
    return 'method' in term ? [{ ...term, from, to: from + match[0].length }] : [];
  });
  return filled.find(({ from, method }) => value[from + method.length] !== '(') ?? filled[0];
}

/** Names with other signs than letters and digits stand between quotes, or only a part of them would be read. */
function termText(method: string, name: string, format?: string): string {
  if (format) return `${method}(${quoted(name)},${quoted(format)})`;
  return method.length === 1 && PLAIN_NAME.test(name) ? `${method}${name}` : `${method}(${quoted(name)})`;
}

/** The value of a label that shows a field alone, or a total of it by its name. */
export const fieldValue = (field: string, { method = '#', format = '' } = {}): string => `=${termText(method, field, format)}`;

/**
 * Writes what was chosen from a list into a value: in place of its first reference or call, else behind what is there. `method` is "#" for a
 * field, "$" for a variable, or the name of a total; what is not given stays as it is, an empty `format` takes it away. Undefined when the
 * choice does not go with the value.
 */
export function replaceValue(value: string, method?: string, name?: string, format?: string): string | undefined {
  const term = firstFilled(value);
  if (term && method && method.length > 1 && '$@'.includes(term.method)) return undefined;
  const [newMethod, newName] = [method || term?.method, name || term?.name];
  if (!newMethod || !newName) return undefined;
  const text = termText(newMethod, newName, format ?? term?.format);
  if (term) return value.slice(0, term.from) + text + value.slice(term.to);
  const former = value.startsWith('=') ? value.slice(1).trim() && value : value && `=${quoted(value)}`;
  return former ? `${former} + ${text}` : `=${text}`;
}
