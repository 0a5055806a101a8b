// How the console tells page authors what cannot be meant, each thing once.
import { meant } from '../../data/meant';
import type { Sentences } from './vocabulary';

const told = new Set<string>();

export function tell(where: string, message: string): void {
  const line = `${where}: ${message}`;
  if (!told.has(line)) console.warn(line);
  told.add(line);
}

export const idOf = (element: Element | null): string => `#${element?.closest('[id]')?.id ?? '?'}`;

/** The global functions of the page are what markup may name. */
export const pageHas = (name: unknown): boolean => typeof (window as unknown as Record<string, unknown>)[`${name}`] === 'function';

const wordsOf = (name: string): string[] => name.split(/(?=[A-Z])|[^A-Za-z0-9]+/).map((word) => word.toLowerCase());

/**
 * What exists, in words to add: the name that was meant, else those that have a word in common with it, or of which that is told, each with
 * what is told of it; else all names.
 */
export function whatExists(name: string, known: readonly string[], told: Sentences = {}): string {
  const near = meant(name, known);
  if (near) return `; did you mean "${near}"? ${told[near] ?? ''}`.trim();
  const words = wordsOf(name);
  const inCommon = known.filter((one) => wordsOf(one).some((word) => word.length > 2 && words.includes(word)));
  const says = new RegExp(`(?<![\\w-])${name.replace(/\W/g, '\\$&')}(?![\\w-])`);
  const alike = inCommon.length || name.length < 3 ? inCommon : known.filter((one) => says.test(told[one] ?? ''));
  const explained = alike.filter((one) => told[one]);
  if (explained.length) return `; there is${explained.map((one) => `\n  ${one}: ${told[one]}`).join('')}`;
  const listed = alike.length ? alike : known;
  return listed.length ? `; there is ${listed.map((one) => (/[,:?]/.test(one) ? `"${one}"` : one)).join(', ')}` : '';
}
