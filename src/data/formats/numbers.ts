// Numbers as cells show them, and as users type them.

/** The shortest decimal form, without an exponent. */
function plain(value: number): string {
  const [digits, exponent] = `${value}`.split('e');
  if (!exponent) return digits;
  const sign = digits.startsWith('-') ? '-' : '';
  const [whole, fraction = ''] = digits.replace('-', '').split('.');
  const shift = Number(exponent);
  return shift < 0 ? `${sign}0.${'0'.repeat(-shift - 1)}${whole}${fraction}` : `${sign}${whole}${fraction.padEnd(shift, '0')}`;
}

const LIMIT = 20;

/** A value with its thousands marked, with exactly so many decimals when they are given; undefined when it is no number. */
export function formatNumber(value: unknown, decimals?: number): string | undefined {
  const number = Number(`${value}`);
  if (!Number.isFinite(number)) return undefined;
  const fixed = decimals === undefined || Math.abs(number) >= 1e21 ? plain(number) : number.toFixed(Math.min(Math.max(decimals, 0), LIMIT));
  const [whole, fraction] = fixed.split('.');
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ',');
  return fraction === undefined ? grouped : `${grouped}.${fraction}`;
}

const NUMBER = /^-?(\d+(\.\d+)?|\.\d+)$/;
const GROUPED = /^-?[1-9]\d{0,2}(,\d{3})+(\.|$)/;

/** Whether the thousands are marked. */
export const isGrouped = (typed: string): boolean => GROUPED.test(typed.trim());

/**
 * A typed number, its decimals behind a point; undefined for what is none. A comma stands between thousands, as numbers are shown; anywhere
 * else its writer means the decimals.
 */
export function readNumber(typed: string): string | undefined {
  const entry = typed.normalize('NFKC').trim().replace(/^\+/, ''); // wide digits are digits too
  const number = (GROUPED.test(entry) ? entry.replace(/,/g, '') : entry.replace(',', '.')).replace(/(\d)\.$/, '$1');
  return NUMBER.test(number) ? number : undefined;
}
