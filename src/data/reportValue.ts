// The text of a value in a report: itself, or an expression behind "=" whose terms are joined by plus signs.

/** References and calls in an expression; what stands in quotes is text. */
const REFERENCE = /"[^"]*"|([#$@])([\p{L}\p{N}_]+)/gu;
const CALL = /([#$@]|[\p{L}\p{N}_]+)\(((?:"[^"]*"|[^"()])*)\)|"[^"]*"/gu;

interface Term {
  from: number;
  to: number;
  method: string;
  name: string;
  format?: string;
}

const findTerm = (value: string, pattern: RegExp): RegExpExecArray | undefined =>
  value.startsWith('=') ? [...value.matchAll(pattern)].find(([, method]) => method) : undefined;

/** What stands between the brackets of a call, without its quotes. */
const partsOf = (given: string): string[] => (given.match(/(?:"[^"]*"|[^",])+/g) ?? []).map((part) => part.replace(/"/g, '').trim());

function firstTerm(value: string): Term | undefined {
  const reference = findTerm(value, REFERENCE);
  const found = reference ?? findTerm(value, CALL);
  if (!found) return undefined;
  const [text, method, given] = found;
  const [name = '', format] = reference ? [given] : partsOf(given);
  return { from: found.index, to: found.index + text.length, method, name, format };
}

function termText(method: string, name: string, format?: string): string {
  if (format) return `${method}("${name}","${format}")`;
  return method.length === 1 ? `${method}${name}` : `${method}("${name}")`;
}

/**
 * Writes what was chosen from a list into a value: in place of its first reference or call, else behind what is there. `method` is "#" for a
 * field, "$" for a variable, or the name of a total; what is not given stays as it is, an empty `format` takes it away. Undefined when the
 * choice does not go with the value.
 */
export function replaceValue(value: string, method?: string, name?: string, format?: string): string | undefined {
  const term = firstTerm(value);
  if (term && method && method.length > 1 && '$@'.includes(term.method)) return undefined;
  const [newMethod, newName] = [method || term?.method, name || term?.name];
  if (!newMethod || !newName) return undefined;
  const text = termText(newMethod, newName, format ?? term?.format);
  if (term) return value.slice(0, term.from) + text + value.slice(term.to);
  const former = value.startsWith('=') ? value.slice(1).trim() && value : value && `="${value}"`;
  return former ? `${former} + ${text}` : `=${text}`;
}
