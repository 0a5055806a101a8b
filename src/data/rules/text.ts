// Rule texts of page markup: a name, then an optional list of literals, such as constant['0'] or length[2,10].

export interface NamedRule<Rule> {
  name: string;
  rule: Rule;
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

/** The rule of a table that a text names, with its arguments read as data; undefined for none. Arguments that cannot be read throw. */
export function findRule<Rule>(rules: Record<string, Rule | undefined>, text?: string | null): NamedRule<Rule> | undefined {
  const found = /[A-Za-z_]+/.exec(text ?? '');
  if (!found || !text) return undefined;
  const [name] = found;
  const rule = Object.prototype.hasOwnProperty.call(rules, name) ? rules[name] : undefined;
  const rest = text.slice(found.index + name.length);
  return rule && { name, rule, args: rest.trim() ? readArguments(rest) : [] };
}

/** The text of a rule that reads as these arguments. */
export const ruleText = (name: string, ...args: string[]): string =>
  `${name}[${args.map((arg) => `'${arg.replace(/['"\\]/g, '\\$&')}'`).join(',')}]`;
