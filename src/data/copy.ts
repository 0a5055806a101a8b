/** A copy that shares nothing with the value but its functions. Records lead nowhere back to themselves. */
export function copyOf<T>(value: T): T {
  if (value === null || typeof value !== 'object') return value;
  if (value instanceof Date) return new Date(value) as T;
  if (Array.isArray(value)) return Array.from(value, copyOf) as T;
  if (!(value instanceof Object)) throw new Error("Unable to copy obj! Its type isn't supported.");
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, copyOf(member)])) as T;
}
