// Reads and computes formulas such as Math.round(Qty * Price * 100) / 100. They know numbers, texts, the names they are given and the
// usual number functions under the script language's names; nothing of the page.

import { owns } from './records';

type Value = unknown;
type Node = () => Value;
type Names = (name: string) => Value;

/**
 * Each match fills one of four groups: number, name, quoted text or sign. Longer signs stand
 * before their own beginnings, or "===" would be read as "==" and a stray "=". The y flag makes a
 * match start exactly at lastIndex.
 */
const TOKEN =
  /\s*(?:((?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?)|([\p{L}_$][\p{L}\p{N}_$]*)|("(?:\\[\s\S]|[^"\\])*"|'(?:\\[\s\S]|[^'\\])*')|(===|!==|==|!=|<=|>=|&&|\|\||\*\*|[-+*/%<>!?:().,]))/uy;

const number = (value: Value): number => Number(value as never);

/** As the script language compares by "==": texts and numbers by their number. */
const same = (a: Value, b: Value): boolean => {
  // null and undefined count as one missing value that equals nothing else: null == 0 and null ==
  // '' are both false.
  const [missing, other] = [a ?? null, b ?? null];
  if (missing === null || other === null) return missing === other;
  return typeof a === typeof b ? a === b : number(a) === number(b);
};
/**
 * One text is enough to join: '2' + 3 gives '23', while true + 3 gives 4.
 */
const add = (a: Value, b: Value): Value => (typeof a === 'string' || typeof b === 'string' ? `${a}${b}` : number(a) + number(b));
/**
 * Two texts compare by their characters, so '10' is before '9'; with a number on one side both
 * become numbers, and '10' is not before 9.
 */
const before = (a: Value, b: Value): boolean => (typeof a === 'string' && typeof b === 'string' ? a < b : number(a) < number(b));
const upTo = (a: Value, b: Value): boolean => (typeof a === 'string' && typeof b === 'string' ? a <= b : number(a) <= number(b));

/**
 * Each operator gets nodes, not values, so that || and && can leave their right side uncomputed. A
 * higher rank binds tighter.
 */
const BINARY: Record<string, readonly [rank: number, make: (a: Node, b: Node) => Value]> = {
  '||': [1, (a, b) => a() || b()],
  '&&': [2, (a, b) => a() && b()],
  '==': [3, (a, b) => same(a(), b())],
  '!=': [3, (a, b) => !same(a(), b())],
  '===': [3, (a, b) => a() === b()],
  '!==': [3, (a, b) => a() !== b()],
  '<': [4, (a, b) => before(a(), b())],
  '>': [4, (a, b) => before(b(), a())],
  '<=': [4, (a, b) => upTo(a(), b())],
  '>=': [4, (a, b) => upTo(b(), a())],
  '+': [5, (a, b) => add(a(), b())],
  '-': [5, (a, b) => number(a()) - number(b())],
  '*': [6, (a, b) => number(a()) * number(b())],
  '/': [6, (a, b) => number(a()) / number(b())],
  '%': [6, (a, b) => number(a()) % number(b())],
  '**': [8, (a, b) => number(a()) ** number(b())],
};
/**
 * Between * and **, so that a sign takes in a power but not a product: -2 ** 2 is -(2 ** 2) = -4,
 * and -2 * 3 is (-2) * 3.
 */
const SIGN_RANK = 7;

type NumberFunction = (...given: never[]) => Value;
const FUNCTIONS: Record<string, NumberFunction> = {
  parseFloat,
  parseInt,
  Number,
  String,
  isNaN: (value: Value) => Number.isNaN(number(value)),
  isFinite,
};

/** Operations of a number; one that is not finite gives the empty text, as a result does. */
const written =
  (form: 'toFixed' | 'toPrecision' | 'toString') =>
  (value: Value, digits?: Value): string => {
    if (typeof value !== 'number') {
      if (form === 'toString') return `${value}`;
      throw new TypeError(`${form} needs a number, not "${value}"`);
    }
    // Missing digits must stay undefined to get the built-in defaults; as NaN they would make
    // toString throw a RangeError.
    return Number.isFinite(value) ? value[form](digits === undefined ? undefined : number(digits)) : '';
  };
const OPERATIONS: Record<string, (value: Value, digits?: Value) => string> = {
  toFixed: written('toFixed'),
  toPrecision: written('toPrecision'),
  toString: written('toString'),
};

/**
 * Splits the text into tokens, then reads them by recursive descent from choice down to primary.
 * Each step returns a function instead of a value, so wrong syntax and unknown functions throw
 * before anything is computed. The reading methods share `at`, which only moves forward: one
 * instance reads its formula once.
 */
class Formula {
  private at = 0;
  private readonly tokens: RegExpExecArray[] = [];

  constructor(
    text: string,
    private readonly names: Names,
  ) {
    // TOKEN takes blanks before a token but not after the last one, so trailing ones would count
    // as unexpected.
    const end = text.trimEnd().length;
    for (let at = 0; at < end; ) {
      TOKEN.lastIndex = at;
      const found = TOKEN.exec(text);
      if (!found) throw new SyntaxError(`Unexpected "${text.slice(at, at + 20).trim()}"`);
      this.tokens.push(found);
      at = TOKEN.lastIndex;
    }
  }

  private get sign(): string | undefined {
    return this.tokens[this.at]?.[4];
  }

  private take(sign: string): boolean {
    if (this.sign !== sign) return false;
    this.at += 1;
    return true;
  }

  private fail(): never {
    const next = this.tokens[this.at]?.[0].trim();
    throw new SyntaxError(next ? `Unexpected "${next}"` : 'Unexpected end of the formula');
  }

  private need(sign: string): void {
    if (!this.take(sign)) this.fail();
  }

  whole(): Node {
    const node = this.choice();
    // Without this, "1 2" would give 1 and drop the rest.
    if (this.at < this.tokens.length) this.fail();
    return node;
  }

  private choice(): Node {
    const test = this.binary(1);
    if (!this.take('?')) return test;
    const yes = this.choice();
    this.need(':');
    const no = this.choice();
    return () => (test() ? yes() : no());
  }

  /**
   * Takes operators of rank `least` or higher. In 10 - 2 - 3 the right side of the first minus is
   * read with 6, stops at the second minus and gives 2; the loop then builds (10 - 2) - 3 = 5.
   */
  private binary(least: number): Node {
    let left = this.unary();
    for (;;) {
      const [rank, make] = BINARY[this.sign ?? ''] ?? [0];
      if (!make || rank < least) return left;
      this.at += 1;
      // ** passes on its own rank and so groups to the right: 2 ** 3 ** 2 is 2 ** 9 = 512. `a`
      // keeps the present node, since a function that used `left` would end up calling itself.
      const [a, b] = [left, this.binary(rank === BINARY['**'][0] ? rank : rank + 1)];
      left = () => make(a, b);
    }
  }

  private unary(): Node {
    const sign = ['-', '+', '!'].find((one) => this.take(one));
    if (!sign) return this.members(this.primary());
    const node = this.binary(SIGN_RANK);
    if (sign === '!') return () => !node();
    return () => (sign === '-' ? -number(node()) : number(node()));
  }

  private args(): Node[] {
    const given: Node[] = [];
    while (!this.take(')')) {
      given.push(this.choice());
      if (this.sign !== ')') this.need(',');
    }
    return given;
  }

  private name(): string {
    return this.tokens[this.at++]?.[2] ?? this.fail();
  }

  private members(start: Node): Node {
    let node = start;
    while (this.take('.')) {
      const [owner, name] = [node, this.name()];
      if (this.take('(')) {
        const operation = owns(OPERATIONS, name) ? OPERATIONS[name] : undefined;
        if (!operation) throw new TypeError(`${name} is not a function of formulas`);
        const [digits] = this.args();
        node = () => operation(owner(), digits?.());
      } else {
        // A member of a text or a number is undefined, so 'abc'.length does not give 3.
        node = () => {
          const record = owner();
          return typeof record === 'object' && owns(record, name) ? (record as Record<string, Value>)[name] : undefined;
        };
      }
    }
    return node;
  }

  private primary(): Node {
    if (this.take('(')) {
      const inside = this.choice();
      this.need(')');
      return inside;
    }
    const [, digits, name, quoted] = this.tokens[this.at] ?? this.fail();
    if (digits !== undefined) return this.constant(Number(digits));
    if (quoted !== undefined)
      return this.constant(quoted.slice(1, -1).replace(/\\([\s\S])/g, (_, sign) => ({ n: '\n', t: '\t' })[sign as 'n'] ?? sign));
    if (name === undefined) this.fail();
    this.at += 1;
    if (name === 'true' || name === 'false') return () => name === 'true';
    if (name === 'Math') return this.mathematics();
    if (this.take('(')) return this.call(FUNCTIONS, name);
    // The name is asked for when the formula is computed, so one in a branch that is not chosen is
    // never refused.
    return () => this.names(name);
  }

  private constant(value: Value): Node {
    this.at += 1;
    return () => value;
  }

  private mathematics(): Node {
    this.need('.');
    const name = this.name();
    if (this.take('(')) return this.call(Math as unknown as Record<string, NumberFunction>, name);
    const value = owns(Math, name) ? (Math as unknown as Record<string, Value>)[name] : undefined;
    return () => value;
  }

  private call(table: Record<string, NumberFunction>, name: string): Node {
    if (!owns(table, name)) throw new ReferenceError(`${name} is not a function of formulas`);
    const given = this.args();
    return () => table[name](...(given.map((one) => one()) as never[]));
  }
}

/** The value of a formula; throws when it cannot be read, and when it uses a name that `names` refuses. */
export const evaluate = (text: string, names: Names): Value => new Formula(text, names).whole()();
