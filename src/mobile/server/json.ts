// The JSON texts that phone pages send: members without a value are left out.

/** A value as JSON text, without the members that have no value. */
export function toJSONString(value: unknown): string {
  if (value === undefined) return '';
  if (typeof value === 'function' || value instanceof RegExp) return `${value}`;
  if (Array.isArray(value))
    return `[${value
      .filter((entry) => entry !== undefined)
      .map(toJSONString)
      .join(',')}]`;
  if (value === null || typeof value !== 'object') return JSON.stringify(value);
  const members = Object.entries(value).filter(([, member]) => member !== null && member !== undefined);
  return `{${members.map(([name, member]) => `${JSON.stringify(name)}:${toJSONString(member)}`).join(',')}}`;
}

/** For `JSON.stringify`: texts go without the white space at their ends. */
export const ify = (_name: string, value: unknown): unknown => (typeof value === 'string' ? value.trim() : value);
