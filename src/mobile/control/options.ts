// The options of phone pages: members without braces, each with a name, a colon and a value that may be left out.
import { type Options, readOptions } from '../../data/options';

/** The text cut at the commas that stand outside quotes and brackets; `rest` is what was still open at its end. */
export function cut(text: string): { members: string[]; rest: string } {
  const members: string[] = [];
  let [start, depth, quote] = [0, 0, ''];
  for (let at = 0; at < text.length; at++) {
    const sign = text[at];
    if (quote) {
      if (sign === '\\') at++;
      else if (sign === quote) quote = '';
    } else if (sign === "'" || sign === '"') quote = sign;
    else if (sign === '{' || sign === '[') depth++;
    else if (sign === '}' || sign === ']') depth--;
    else if (sign === ',' && !depth) {
      members.push(text.slice(start, at));
      start = at + 1;
    }
  }
  const last = text.slice(start);
  return quote || depth ? { members, rest: last } : { members: [...members, last], rest: '' };
}

type Scope = Record<string, unknown>;

function readValue(name: string, text: string, scope?: Scope): unknown {
  const value = text.trim();
  if (!value) return undefined;
  if (value.startsWith('{') && value.endsWith('}')) return parseOption(value.slice(1, -1), scope);
  return Object.values(readOptions(`${JSON.stringify(name)}:${value}`, scope))[0];
}

/** The record that an options text describes. What is no member is left out, and so is one that never ends; an unreadable value throws. */
export const parseOption = (text?: string | null, scope?: Scope): Options =>
  readMembers(text ?? '', (rest) => console.warn(`These options never end, and are left out: ${rest}`), scope);

/** The same, where somebody else tells what never ends. */
export function readMembers(text: string, leftOut: (rest: string) => void, scope?: Scope): Options {
  const { members, rest } = cut(text);
  if (rest) leftOut(rest);
  const pairs = members.filter((member) => member.indexOf(':') > 0).map((member) => [member, member.indexOf(':')] as const);
  return Object.fromEntries(
    pairs.map(([member, colon]) => {
      const name = member.slice(0, colon).trim();
      return [name, readValue(name, member.slice(colon + 1), scope)];
    }),
  );
}

/** A text as an options text carries it. */
export const quotedOption = (value: unknown): string => `'${`${value ?? ''}`.replace(/['"\\]/g, '\\$&')}'`;
