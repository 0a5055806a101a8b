// Rule texts of page markup: a name, then an optional list of literals, such as constant['0'] or length[2,10].

export interface NamedRule<Rule> {
  name: string;
  rule: Rule;
  args: unknown[];
}

/** An argument as data, and as it is written. */
export interface RuleArgument {
  value: unknown;
  text: string;
}

const LITERAL = /\s*(?:'((?:\\[\s\S]|[^'\\])*)'|"((?:\\[\s\S]|[^"\\])*)"|([-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?)|(true|false|null))\s*/y;

function readArguments(text: string): RuleArgument[] {
  const list = /^\s*\[([\s\S]*)\][\s;]*$/.exec(text)?.[1];
  if (list === undefined) throw new SyntaxError(`a list in square brackets expected at "${text.slice(0, 20)}"`);
  const args: RuleArgument[] = [];
  for (let at = 0; list.slice(at).trim(); at++) {
    LITERAL.lastIndex = at;
    const found = LITERAL.exec(list);
    if (!found) throw new SyntaxError(`a text, a number, true or false expected at "${list.slice(at, at + 20)}"`);
    const [whole, single, double, number, word] = found;
    const words = single ?? double;
    const value =
      words !== undefined ? words.replace(/\\([\s\S])/g, '$1') : number ? Number(number) : word === 'null' ? null : word === 'true';
    args.push({ value, text: whole.trim() });
    at += whole.length;
    if (at < list.length && list[at] !== ',') throw new SyntaxError(`"," expected at "${list.slice(at, at + 20)}"`);
  }
  return args;
}

/** The name of a rule, and what stands behind it. */
function split(text?: string | null): [name: string, rest: string] | undefined {
  const found = /[A-Za-z_]+/.exec(text ?? '');
  return found && text ? [found[0], text.slice(found.index + found[0].length)] : undefined;
}

const argumentsIn = (rest: string): RuleArgument[] => (rest.trim() ? readArguments(rest) : []);

/** What a text says, whatever rules there are. Arguments that cannot be read throw. */
export function readRule(text?: string | null): { name: string; args: RuleArgument[] } | undefined {
  const [name, rest] = split(text) ?? [];
  return name === undefined || rest === undefined ? undefined : { name, args: argumentsIn(rest) };
}

/** The rule of a table that a text names, with its arguments read as data; undefined for none. Arguments that cannot be read throw. */
export function findRule<Rule>(rules: Record<string, Rule | undefined>, text?: string | null): NamedRule<Rule> | undefined {
  const [name = '', rest = ''] = split(text) ?? [];
  const rule = Object.prototype.hasOwnProperty.call(rules, name) ? rules[name] : undefined;
  return rule && { name, rule, args: argumentsIn(rest).map(({ value }) => value) };
}

export const quoted = (text: string): string => `'${text.replace(/['"\\]/g, '\\$&')}'`;

/** The text of a rule that reads as these arguments. */
export const ruleText = (name: string, ...args: string[]): string => `${name}[${args.map(quoted).join(',')}]`;
