// How rules compare what was typed with their limits: by leading numbers where both have them, else as texts.

const LEADING = /^\s*[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?/i;

/** The number with which a text begins. */
export const leadingNumber = (value: unknown): number | undefined => {
  const found = LEADING.exec(`${value ?? ''}`)?.[0];
  return found === undefined ? undefined : Number(found);
};

type Order = (a: number | string, b: number | string) => boolean;
const least: Order = (a, b) => a >= b;
const most: Order = (a, b) => a <= b;

function compare(value: unknown, limit: unknown, holds: Order): boolean {
  const [a, b] = [leadingNumber(value), leadingNumber(limit)];
  if (a !== undefined && b !== undefined) return holds(a, b);
  return typeof limit === 'string' ? holds(`${value}`, limit) : holds(Number(`${value}`), Number(limit));
}

export const atLeast = (value: unknown, limit: unknown): boolean => compare(value, limit, least);
export const atMost = (value: unknown, limit: unknown): boolean => compare(value, limit, most);

export function within(value: unknown, low: unknown, high: unknown): boolean {
  const [a, b, c] = [value, low, high].map(leadingNumber);
  if (a !== undefined && b !== undefined && c !== undefined) return a >= b && a <= c;
  return low === '' || (atLeast(value, low) && atMost(value, high));
}
