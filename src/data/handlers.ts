// The functions that handle events in a designer's script: their names, where they stand, and new empty ones.

const OTHER = [
  /([(,=:[!&|?{};]\s*)\/(?![*/])(?:\\.|\[(?:\\.|[^\]\\\n])*\]|[^/\\\n[])+\//, // a pattern, where a value can begin
  /\/\/.*|\/\*[\s\S]*?\*\//,
  /"(?:\\.|[^"\\\n])*"|'(?:\\.|[^'\\\n])*'|`(?:\\[\s\S]|[^`\\])*`/,
];
const NO_CODE = new RegExp(OTHER.map(({ source }) => source).join('|'), 'g');

/** The script with blanks in place of comments, patterns and texts, as long as it was. */
const codeAlone = (script: string): string =>
  script.replace(NO_CODE, (found, before = '') => before + found.slice(before.length).replace(/[^\n]/g, ' '));

export interface HandlerStyle {
  /** What stands around the name, and at the end. */
  before: string;
  after: string;
  end: string;
  /** Finds one that is there, however it was typed. */
  known(name: string): string;
}

const FUNCTION = '(?:async\\s*)?(?:function\\b|\\([^)]*\\)\\s*=>|[\\p{ID_Continue}$]+\\s*=>)';

/** Functions that the server runs, and those of a page. */
export const handlerStyles = {
  event: { before: 'exports.', after: ' = function(', end: '};', known: (name) => `exports\\s*\\.\\s*${name}\\s*=` },
  script: {
    before: 'function ',
    after: '(',
    end: '}',
    known: (name) => `(?:function(?:\\s+|\\s*\\*\\s*)${name}\\s*(?=\\()|(?:window\\s*\\.\\s*)?${name}\\s*=(?=\\s*${FUNCTION}))`,
  },
} satisfies Record<string, HandlerStyle>;

/** Parts of a name joined; signs that no function's name may hold become "_". */
export function handlerName(...parts: unknown[]): string {
  const name = parts
    .filter((part) => `${part ?? ''}`)
    .join('_')
    .replace(/[^\p{ID_Continue}$]/gu, '_');
  return !name || /^[\p{ID_Start}$_]/u.test(name) ? name : `_${name}`;
}

/** Where the brackets have closed that open at `at`. */
function behindBrackets(code: string, at: number): number {
  let depth = 0;
  for (let i = at; i < code.length; i += 1) {
    if (code[i] === '(') depth += 1;
    else if (code[i] === ')') depth -= 1;
    if (!depth) return i + 1;
  }
  return code.length;
}

const lengthOf = (pattern: RegExp, text: string): number => pattern.exec(text)?.[0].length ?? 0;

/** Where the function of that name begins its work; undefined when the script has none. */
export function findHandler(script: string, name: string, { known }: HandlerStyle): number | undefined {
  const code = codeAlone(script);
  const found = new RegExp(`(?:^|[^.\\p{ID_Continue}$])${known(name.replace(/[$.]/g, '\\$&'))}`, 'u').exec(code);
  if (!found) return undefined;
  const start = found.index + found[0].length;
  const open = start + lengthOf(/^[^;\n({=]*(?=\(|=>)/, code.slice(start));
  const behind = code[open] === '(' ? behindBrackets(code, open) : open;
  return behind + lengthOf(/^\s*(?:=>\s*)?(?:\{[\t ]*(?:\r?\n[\t ]*)?)?/, code.slice(behind));
}

export interface Handler {
  name: string;
  /** The names of what it is given. */
  arguments?: readonly string[];
  /** A line of its body. */
  content?: string;
}

/** The script with an empty function at its end. */
export function addHandler(script: string, { name, arguments: given, content }: Handler, { before, after, end }: HandlerStyle): string {
  const lines = [`${before}${name}${after}${(given ?? []).join(', ')})`, '{', content ? `\t${content}` : '', end, ''];
  return `${script && `${script}\r\n`}${lines.join('\r\n')}`;
}
