/** A moment as its own place writes it: "2026-03-04T10:00:00". */
export const localTime = (date = new Date()): string =>
  new Date(date.getTime() - date.getTimezoneOffset() * 60000).toISOString().slice(0, 19);

export const today = (): string => localTime().slice(0, 10);
