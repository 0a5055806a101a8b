// What phone pages show for a stored value: a format is a letter, a hyphen and its parts, or a word that the other families know.
import { ERA, readDate } from '../../data/formats/dates';
import { type Shown, toMarkup } from '../../data/formats/pieces';
import { isTrue, mask } from '../../data/formats/words';
import type { Row } from '../../data/records';
import { asText } from '../../data/values';
import { type Lookup, lookUp, type Sought } from '../server/lookups';
import * as pieces from './elements';

/** What a format's code makes of a value; `rest` is all that stands behind the code, and `parts` the same in pieces. */
type Code = (value: unknown, given: { rest: string; parts: string[]; parameter: unknown }) => Shown | Shown[];

/** Decimals are cut and never filled; a whole number gets as many zeros as there may be decimals. */
function formatNumber(value: unknown, spec: string): string {
  const text = asText(value);
  if (!text) return '';
  const parts = text.split('.');
  const fraction = parts.length === 2 ? parts[1] : '';
  const places = spec.length > 1 ? Math.max(Number.parseInt(spec.slice(1), 10) || 0, 0) : fraction.length;
  const decimals = fraction ? fraction.slice(0, places) : '0'.repeat(spec.length > 1 ? places : 0);
  const whole = parts[0].replace(/\B(?=(\d{3})+$)/g, ',');
  return `${spec.startsWith('C') ? '$' : ''}${whole}${decimals && `.${decimals}`}`;
}

const DATE_PARTS: Record<string, (date: Date) => string> = {
  yyyy: (date) => `${date.getFullYear()}`,
  yy: (date) => `${date.getFullYear() % 100}`.padStart(2, '0'),
  mm: (date) => `${date.getMonth() + 1}`.padStart(2, '0'),
  dd: (date) => `${date.getDate()}`.padStart(2, '0'),
  YYY: (date) => `${date.getFullYear() - ERA}`.padStart(3, '0'),
  YY: (date) => `${(date.getFullYear() - ERA) % 100}`.padStart(2, '0'),
};

function formatDate(value: unknown, pattern: string): string {
  const date = typeof value === 'number' ? new Date(value) : readDate(value);
  if (!date || Number.isNaN(date.getTime())) return asText(value);
  return pattern.replace(/yyyy|yy|mm|dd|YYY|YY/g, (part) => DATE_PARTS[part](date));
}

/** What a cell with that format has to look up; nothing for other formats, and where the value is its own text. */
export function soughtBy(value: unknown, format: string | undefined, condition?: unknown): Sought | undefined {
  const [remoteName, tableName, displayMember, valueMember] = /^r-/i.test(format ?? '') ? (format ?? '').slice(2).split('-') : [];
  if (!valueMember || displayMember === valueMember) return undefined;
  const lookup: Lookup = { remoteName, tableName, displayMember, valueMember };
  return { lookup, value, condition: asText(condition) };
}

const CODES = {
  /**
   * Covers part of a text: a "?" shows its own character, any other sign stands in its place.
   * @example S-???-****
   */
  s: (value, { rest }) => (typeof value === 'string' ? asText(mask.show(value, rest)) : ''),
  /**
   * One word for 1, "y" and "true", and another for all else; `L-checkbox` shows a box that is ticked or empty.
   * @example L-Yes-No
   */
  l: (value, { rest, parts: [yes, no = ''] }) => {
    const holds = isTrue(asText(value));
    return rest === 'checkbox' ? pieces.checkbox(holds) : holds ? yes : no;
  },
  /**
   * A number with its thousands marked. A whole one gets two decimals, any other keeps its own up to the second: 1,234.00, but 1,234.5. "C2" puts "$"
   * before it, and "N" alone leaves the decimals as they are.
   * @example N2
   */
  n: (value, { rest }) => formatNumber(value, rest),
  /**
   * A date: "yyyy" or "yy" is the year, "YYY" or "YY" that of the Republic, "mm" the month and "dd" the day.
   * @example yyyy/mm/dd
   */
  d: (value, { rest }) => formatDate(value, rest),
  /**
   * Another source's text for the value: its `remoteName` and `tableName`, the field with the text, and the field with the value.
   * @example R-sBasic.Customers-Customers-CompanyName-CustomerID
   */
  r(value, { rest, parts, parameter }) {
    if (parts.length > 1) {
      const sought = soughtBy(value, `R-${rest}`, parameter);
      return sought ? lookUp(sought) : asText(value);
    }
    const items = Array.isArray(parameter) ? (parameter as { value?: unknown; text?: unknown }[]) : [];
    const found = items.find((item) => asText(item.value) === asText(value));
    return asText(found ? found.text : value);
  },
  /**
   * The picture of that name on the server, with its folder, and its height in pixels. A press shows it whole.
   * @example I-products-60
   */
  i: (value, { parts: [folder, height] }) => pieces.image(asText(value), folder, height),
  /**
   * A link to the file of that name on the server, with its folder.
   * @example A-orders
   */
  a: (value, { parts: [folder] }) => pieces.download(asText(value), folder),
  /**
   * A QR code, with its side in pixels.
   * @example Q-60
   */
  q: (value, { parts: [size] }) => pieces.qrcode(asText(value), size),
  /**
   * An address on a small map, with its height in pixels; `map,height:120,geo:true` shows "latitude,longitude".
   * @example M-120
   */
  m: (value, { parts: [height] }) => pieces.map(asText(value), height),
  /**
   * A link to what belongs to the row: the id of a `drilldown`, and the fields of the row that go along, joined by ";". The column must also have
   * `formatParameters:'fullRow'`.
   * @example W-orderLines-ORDER_NO
   */
  w: (value, { parts: [target, fields = ''], parameter }) =>
    pieces.drilldown(asText(value), target, fields.split(';').filter(Boolean), (parameter ?? {}) as Row),
} satisfies Record<string, Code>;

export type Codes = typeof CODES;

/** "folder:photos" of the comma-separated parts of a word. */
const partOf = (word: string, name: string): string | undefined =>
  word
    .split(',')
    .find((part) => part.startsWith(name))
    ?.slice(name.length);

/** The same for parts whose values keep their case. */
const settingsOf = (word: string): Record<string, string | undefined> =>
  Object.fromEntries(
    word
      .split(',')
      .map((part) => part.split(':'))
      .filter((pair) => pair.length === 2)
      .map(([name, value]) => [name.toLowerCase(), value]),
  );

/** The words of other families, and the links; the first that fits the lower-case text decides. */
const WORDS: readonly (readonly [
  fits: RegExp,
  show: (value: unknown, format: string, word: string, parameter: unknown) => Shown | Shown[],
])[] = [
  [/^call/, (value) => pieces.call(asText(value))],
  [/^sms/, (value) => pieces.message(asText(value))],
  [/^media/, (value, _format, word) => pieces.video(asText(value), partOf(word, 'folder:'), partOf(word, 'volume:'))],
  [/yy/, (value, format) => formatDate(value, format)],
  [/\?/, (value, format) => (typeof value === 'string' ? asText(mask.show(value, format)) : '')],
  [/^[nc]/, (value, format) => formatNumber(value, format)],
  [/^image,/, (value, _format, word) => pieces.image(asText(value), partOf(word, 'folder:'), partOf(word, 'height:') || '80')],
  [/^download,/, (value, _format, word) => pieces.download(asText(value), partOf(word, 'folder:'))],
  [/^qrcode,/, (value, _format, word) => pieces.qrcode(asText(value), partOf(word, 'size:') || '120')],
  [/^l,checkbox$/, (value) => pieces.checkbox(isTrue(asText(value)))],
  [/^map,/, (value, _format, word) => pieces.map(asText(value), partOf(word, 'height:') || '80', partOf(word, 'geo:') !== 'true')],
  [
    /^drilldown,/,
    (value, format, _word, parameter) => {
      const { drillobjectid = '', drillfields = '' } = settingsOf(format);
      return pieces.drilldown(asText(value), drillobjectid, drillfields.split(';').filter(Boolean), (parameter ?? {}) as Row);
    },
  ],
  [
    /^signature/,
    (value, format) => {
      const { height, format: kind } = settingsOf(format);
      return pieces.signature(asText(value), height, kind);
    },
  ],
];

const codeIn = (text: string): Code | false | undefined =>
  text.length > 2 && text[1] === '-' && (CODES as Record<string, Code | undefined>)[text[0].toLowerCase()];

export const isFormat = (text: string): boolean => !!codeIn(text) || WORDS.some(([fits]) => fits.test(text.toLowerCase()));

/** A text, or the pieces that stand for the value. */
export function shownFor(value: unknown, format?: string | null, parameter?: unknown): Shown | Shown[] {
  const text = format ?? '';
  const code = codeIn(text);
  const rest = text.slice(2);
  if (code) return code(value, { rest, parts: rest.split('-'), parameter });
  const word = text.toLowerCase();
  return WORDS.find(([fits]) => fits.test(word))?.[1](value, text, word, parameter) ?? asText(value);
}

const MARKUP = /^(?:[iaqmw]-.|l-checkbox$|call|sms|media|image,|download,|qrcode,|l,checkbox$|map,|drilldown,|signature)/;

/** Whether a format's results are markup; those of all others enter the page as text. */
export const givesMarkup = (format?: string | null): boolean => {
  const word = (format ?? '').toLowerCase();
  return MARKUP.test(word) && !(/yy|\?/.test(word) && /^(?!.-|call|sms|media)/.test(word));
};

/** A value as a format shows it, such as `$.getFormatedValue(1234,'N2')`. Formats that show more than a text give markup. */
export function getFormatedValue(value: unknown, format?: string | null, parameter?: unknown): string {
  const shown = shownFor(value, format, parameter);
  return typeof shown === 'string' ? shown : toMarkup(shown);
}
