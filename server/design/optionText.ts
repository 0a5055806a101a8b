// Options as pages write them into an element's markup.
import { markup } from '../documents/table.ts';

type Value = string | number | boolean | null | undefined | Value[] | { [name: string]: Value };
export type Options = Record<string, Value>;

/** Handlers and formatters are named: the page has a function of that name. A switch has texts and values for "on". */
const isName = (member: string, value: Value): boolean =>
  /^(on(?!(Text|Value)$)[A-Z]|formatter$|rowStyler$)/.test(member) && /^[$_\p{L}][$_.\p{L}\p{N}]*$/u.test(`${value}`);

function literal(value: Value): string {
  if (typeof value === 'string') return `'${value.replace(/[\\']/g, '\\$&').replace(/\r?\n/g, '\\n')}'`;
  if (Array.isArray(value)) return `[${value.map(literal).join(',')}]`;
  return value && typeof value === 'object' ? `{${members(value)}}` : String(value);
}

/** Members without a value are left out: what was emptied in an editor was never meant as an option. */
const members = (options: Options): string =>
  Object.entries(options)
    .filter(([name, value]) => value !== undefined && value !== null && value !== '' && /^[$\w]+$/.test(name))
    .map(([name, value]) => `${name}:${isName(name, value) ? value : literal(value)}`)
    .join(',');

export const optionText = (options: Options): string => `data-options="${markup(members(options))}"`;
