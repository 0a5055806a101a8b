// A validation rule as a grid of properties: a row for each argument.
import { quoted, type RuleArgument, readRule } from '../rules/text';
import { asText } from '../values';
import { editorOf, isTicked, type PropertyRow, setPropertyValues } from './rows';

function literal(row: PropertyRow): string {
  const { type } = editorOf(row);
  if (type === 'checkbox') return `${isTicked(row)}`;
  const words = asText(row.value);
  const isNumber = type === 'numberbox' && words.trim() !== '' && !Number.isNaN(Number(words));
  return isNumber ? `${Number(words)}` : quoted(words);
}

export interface RuleRows {
  rows: PropertyRow[];
  /** The rule as its rows say it now. An argument that nobody has touched stays as it is written, also one without a row. */
  text(): string;
}

/** What a stored text says. An argument list that can't be read gives no rows their values; it stays while nobody touches them. */
export function storedRule(text: unknown): { name: string; args: RuleArgument[] } {
  const words = asText(text);
  try {
    return readRule(words) ?? { name: '', args: [] };
  } catch {
    return { name: /[A-Za-z_]+/.exec(words)?.[0] ?? '', args: [] };
  }
}

/** The rows of a rule; `stored` is the text that it comes from. */
export function ruleRows(name: string, definitions: readonly PropertyRow[], stored?: string): RuleRows {
  const { args } = storedRule(stored);
  const rows = setPropertyValues(definitions).map((row, i) => {
    const value = args[i]?.value;
    return asText(value) === '' ? row : { ...row, value: editorOf(row).type === 'checkbox' ? `${value}` : value };
  });
  const shown = rows.map(({ value }) => asText(value));
  const isTouched = ({ value }: PropertyRow, i: number): boolean => asText(value) !== shown[i];
  const text = (): string => {
    if (stored !== undefined && !rows.some(isTouched)) return stored;
    const written = rows.map((row, i) => (args[i] && !isTouched(row, i) ? args[i].text : literal(row)));
    const all = [...written, ...args.slice(rows.length).map((argument) => argument.text)];
    return all.length ? `${name}[${all.join(',')}]` : name;
  };
  return { rows, text };
}
