// Rule texts of page markup: a name, then an optional list of literals, such as constant['0'] or length[2,10].

export interface RuleText {
  name: string;
  args: unknown[];
}

const LITERAL = /\s*(?:'((?:\\[\s\S]|[^'\\])*)'|"((?:\\[\s\S]|[^"\\])*)"|([-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?)|(true|false|null))\s*/y;

function readArguments(text: string): unknown[] {
  const list = /^\s*\[([\s\S]*)\][\s;]*$/.exec(text)?.[1];
  if (list === undefined) throw new SyntaxError(`a list in square brackets expected at "${text.slice(0, 20)}"`);
  const args: unknown[] = [];
  for (let at = 0; list.slice(at).trim(); at++) {
    LITERAL.lastIndex = at;
    const found = LITERAL.exec(list);
    if (!found) throw new SyntaxError(`a text, a number, true or false expected at "${list.slice(at, at + 20)}"`);
    const [whole, single, double, number, word] = found;
    const quoted = single ?? double;
    args.push(
      quoted !== undefined ? quoted.replace(/\\([\s\S])/g, '$1') : number ? Number(number) : word === 'null' ? null : word === 'true',
    );
    at += whole.length;
    if (at < list.length && list[at] !== ',') throw new SyntaxError(`"," expected at "${list.slice(at, at + 20)}"`);
  }
  return args;
}

/** Reads a rule text as data; undefined without a name. Arguments that cannot be read throw. */
export function readRule(text: string | null | undefined): RuleText | undefined {
  const found = /[A-Za-z_]+/.exec(text ?? '');
  if (!found || !text) return undefined;
  const rest = text.slice(found.index + found[0].length);
  return { name: found[0], args: rest.trim() ? readArguments(rest) : [] };
}
