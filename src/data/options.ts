// Reads the object literals of options attributes and the actions of buttons. Nothing is ever run as script:
// the reader knows texts, numbers, lists, records, and names of the page's global functions and values.

export type Options = Record<string, unknown>;
type Scope = Record<string, unknown>;

const ESCAPES: Record<string, string> = { n: '\n', r: '\r', t: '\t', b: '\b', f: '\f', v: '\v', 0: '\0', '\n': '' };
const WORDS: Record<string, unknown> = { true: true, false: false, null: null, undefined: undefined };
const NUMBER = /[-+]?(?:0x[\da-f]+|(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?)/iy;
const NAME = /[\p{L}_$][\p{L}\p{N}_$]*/uy;
const BLANK = /(?:\s|\/\*[\s\S]*?\*\/|\/\/[^\n]*)*/y;

export class Reader {
  private at = 0;
  /** The member that was begun last: messages name it. */
  private member = '';

  constructor(
    private readonly text: string,
    private readonly scope: Scope,
  ) {}

  private match(pattern: RegExp): string {
    pattern.lastIndex = this.at;
    const found = pattern.exec(this.text)?.[0] ?? '';
    this.at += found.length;
    return found;
  }

  fail(expected: string): never {
    const rest = this.text.slice(this.at, this.at + 20);
    throw new SyntaxError(`${this.member}${expected} expected at ${rest ? `"${rest}"` : 'the end'}`);
  }

  /** Takes the sign when it comes next. */
  take(sign: string): boolean {
    this.match(BLANK);
    if (!this.text.startsWith(sign, this.at)) return false;
    this.at += sign.length;
    return true;
  }

  need(sign: string): void {
    if (!this.take(sign)) this.fail(`"${sign}"`);
  }

  atEnd(): boolean {
    this.match(BLANK);
    return this.at >= this.text.length;
  }

  private list<T>(close: string, entry: () => T): T[] {
    const entries: T[] = [];
    while (!this.take(close)) {
      entries.push(entry());
      if (this.take(',')) continue;
      if (!this.take(close)) this.fail(`"," or "${close}"`);
      break;
    }
    return entries;
  }

  /** What stands between "(" and ")". */
  args(): unknown[] {
    return this.list(')', () => this.value());
  }

  private quoted(quote: string): string {
    let result = '';
    for (;;) {
      const sign = this.text[this.at++];
      if (sign === undefined) this.fail(`closing ${quote}`);
      if (sign === quote) return result;
      result += sign === '\\' ? this.escape() : sign;
    }
  }

  private escape(): string {
    const sign = this.text[this.at++] ?? '';
    const code = sign === 'u' ? this.match(/[\da-f]{4}/iy) : sign === 'x' ? this.match(/[\da-f]{2}/iy) : '';
    return code ? String.fromCharCode(Number.parseInt(code, 16)) : (ESCAPES[sign] ?? sign);
  }

  name(): string {
    this.match(BLANK);
    return this.match(NAME);
  }

  private entry(): [string, unknown] {
    const quote = ['"', "'"].find((sign) => this.take(sign));
    const name = quote ? this.quoted(quote) : this.name() || this.match(NUMBER) || this.fail('a member name');
    this.need(':');
    this.member = `${name}: `;
    return [name, this.value()];
  }

  /** A global function or value by its path; the first name must exist, as it must for a script. */
  path(first: string): unknown {
    if (!(first in this.scope))
      throw new ReferenceError(
        `${this.member}${first} is not a global function or value of this page (one declared with const or let is none)`,
      );
    let found = first === 'window' ? this.scope : this.scope[first];
    while (this.take('.')) found = (found as Scope | null | undefined)?.[this.name() || this.fail('a name')];
    return found;
  }

  value(): unknown {
    const quote = ['"', "'", '`'].find((sign) => this.take(sign));
    if (quote) return this.quoted(quote);
    if (this.take('{')) return Object.fromEntries(this.list('}', () => this.entry()));
    if (this.take('[')) return this.list(']', () => this.value());
    const number = this.match(NUMBER);
    if (number) return Number(number);
    const name = this.name() || this.fail('a value');
    return name in WORDS ? WORDS[name] : this.path(name);
  }
}

/** The record that an options text describes; the enclosing braces may be left out. */
export function readOptions(text: string, scope: Scope = globalThis as unknown as Scope): Options {
  const trimmed = text.trim();
  if (!trimmed) return {};
  const reader = new Reader(trimmed.startsWith('{') ? trimmed : `{${trimmed}}`, scope);
  const options = reader.value() as Options;
  if (!reader.atEnd()) reader.fail('the end');
  return options;
}

/** Functions that would run a text as script. */
const RUNNERS = /^(?:eval|Function|setTimeout|setInterval|constructor|write|writeln)$/;

interface Call {
  /** The elements it goes to, when the action names some. */
  selector?: string;
  path: string[];
  given: unknown[];
}

function readSelector(reader: Reader): string {
  const [selector, ...more] = reader.args();
  if (typeof selector !== 'string' || more.length || selector.includes('<')) reader.fail('a selector of elements');
  reader.need('.');
  return selector;
}

function readCall(text: string): Call {
  const reader = new Reader(text, {}); // arguments are literals
  reader.take('return ');
  const readPath = (): string[] => {
    const path = [reader.name() || reader.fail('a function')];
    while (reader.take('.')) path.push(reader.name() || reader.fail('a name'));
    return path;
  };
  let path = readPath();
  let open = reader.take('(');
  let selector: string | undefined;
  if (open && /^(?:\$|jQuery)$/.test(path.join('.'))) {
    selector = readSelector(reader);
    path = readPath();
    open = reader.take('(');
  }
  const given = open ? reader.args() : [];
  while (reader.take(';'));
  if (!reader.atEnd()) reader.fail('one call alone');
  if (path.some((name) => RUNNERS.test(name))) throw new SyntaxError(`${path.join('.')} would run a text as script`);
  return { selector, path, given };
}

/**
 * What a button does: `pageFunction`, `pageFunction(1,'a')`, or one operation of a control, `$('#dg').datagrid('edit_row',3)`.
 * The text is read at once, so that a fault shows early; the function is looked up when the button is pressed, and gets `more` after what the
 * text gives it.
 */
export function readAction(
  text: string,
  scope: Scope = globalThis as unknown as Scope,
): (receiver?: unknown, ...more: unknown[]) => unknown {
  const { selector, path, given } = readCall(text);
  return (receiver, ...more) => {
    const root = selector === undefined ? scope : (scope.$ as (selector: string) => Scope)(selector);
    let owner: unknown = root;
    let called: unknown = root;
    for (const name of path) [owner, called] = [called, (called as Scope | null | undefined)?.[name]];
    if (typeof called !== 'function') throw new ReferenceError(`${path.join('.')} is not a function of this page`);
    return called.apply(owner === scope ? receiver : owner, [...given, ...more]);
  };
}
