// Connection strings: parts of a key, "=" and a value, joined by ";". A value in quotes or braces may hold any sign.

const CLOSING: Record<string, string> = { '"': '"', "'": "'", '{': '}' };
const QUOTED = `"(?:[^"]|"")*"|'(?:[^']|'')*'|\\{(?:[^}]|\\}\\})*\\}`;
const PART = new RegExp(`([^=;]*)(?:=(\\s*(?:${QUOTED})\\s*(?=;|$)|[^;]*))?(?:;|$)`, 'g');
const WHOLE_QUOTED = new RegExp(`^(?:${QUOTED})$`);
const NEEDS_QUOTES = /;|^["'{\s]|\s$/;

/** Goes with every connection of the type "sql"; no field shows it. */
const DRIVER = { key: 'driver', value: 'SQL Server Native Client 11.0' };

interface Part {
  key: string;
  value: string;
  /** What stands there: the whole part, and its value. */
  whole: string;
  written: string;
  /** What the value begins with. */
  quote: string;
}

function partOf([part, key, value = '']: RegExpMatchArray): Part {
  const written = value.trim();
  const quote = WHOLE_QUOTED.test(written) ? written[0] : '';
  const closing = CLOSING[quote];
  return {
    key: key.trim().toLowerCase(),
    value: quote
      ? written
          .slice(1, -1)
          .split(closing + closing)
          .join(closing)
      : written,
    whole: part.replace(/;$/, '').trim(),
    written,
    quote,
  };
}

const partsOf = (text: string): Part[] => [...text.matchAll(PART)].map(partOf).filter(({ whole }) => whole);

/** Its values by their keys in lower case. */
export const readConnection = (text: string): Record<string, string> =>
  Object.fromEntries(partsOf(text).map(({ key, value }) => [key, value]));

/** In quotes where it had them, or needs them. */
function written(value: string, former?: Part): string {
  if (former?.value === value) return former.written;
  const quote = value && (former?.quote || (NEEDS_QUOTES.test(value) ? '"' : ''));
  const closing = CLOSING[quote];
  return quote ? `${quote}${value.split(closing).join(closing + closing)}${closing}` : value;
}

/**
 * The string with these values, in their order; `without` leaves one of them out. Parts with other keys stay, after them.
 */
export function writeConnection(
  former: string,
  values: Record<string, string>,
  { type, without }: { type: string; without?: string },
): string {
  const parts = partsOf(former);
  const formerOf = (name: string): Part | undefined => parts.filter(({ key }) => key === name.toLowerCase()).pop();
  const given = Object.keys(values).filter((name) => name !== without);
  const known = Object.keys(values).map((name) => name.toLowerCase());
  const isDriver = ({ key, value }: Part): boolean => key === DRIVER.key && (type === 'sql' || value === DRIVER.value);
  return [
    ...given.map((name) => `${name}=${written(values[name], formerOf(name))}`),
    ...parts.filter((part) => !known.includes(part.key) && !isDriver(part)).map(({ whole }) => whole),
    ...(type === 'sql' ? [`${DRIVER.key}=${DRIVER.value}`] : []),
  ].join(';');
}
