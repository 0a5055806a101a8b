// What stands for a value, described without touching an element, and turned into markup only where it enters the page.
import { escapeText } from '../markup';

export interface Piece {
  tag: string;
  /** Set by name; undefined ones are left out, true ones stand without a value. */
  attributes?: Record<string, string | number | boolean | undefined>;
  inside?: Shown | Shown[];
}

/** The text of a value, or an element of its own. */
export type Shown = string | Piece;

const EMPTY = new Set(['img', 'input']);

function attributesOf({ attributes = {} }: Piece): string {
  const given = Object.entries(attributes).filter(([, value]) => value !== undefined && value !== false);
  return given.map(([name, value]) => (value === true ? ` ${name}` : ` ${name}="${escapeText(value)}"`)).join('');
}

export function toMarkup(shown: Shown | Shown[]): string {
  if (Array.isArray(shown)) return shown.map(toMarkup).join('');
  if (typeof shown === 'string') return escapeText(shown);
  const start = `<${shown.tag}${attributesOf(shown)}>`;
  return EMPTY.has(shown.tag) ? start : `${start}${toMarkup(shown.inside ?? '')}</${shown.tag}>`;
}

/** The text of an options attribute whose values are carried as data. */
export const optionsText = (options: Record<string, unknown>): string => JSON.stringify(options).slice(1, -1);
