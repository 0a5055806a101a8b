// Fields for texts of several lines know one kind of line end. What comes out of them gets back those that the text had.

export const plainLines = (text: string): string => text.replace(/\r\n?/g, '\n');

/** What a field says now, where `given` is the text that it was filled with: to the letter when nobody has changed it. */
export function linesAsGiven(given: string, now: string): string {
  if (now === plainLines(given)) return given;
  return given.includes('\r\n') ? now.replace(/\n/g, '\r\n') : now;
}
