// When a page uses what it has kept though the server could be asked.

const two = (part: number): string => `${part}`.padStart(2, '0');

/** When an answer came, as it is stored with it: the day, or the second. */
export function timeText(mode: string | undefined, at: Date): string {
  const day = [`${at.getFullYear()}`, two(at.getMonth() + 1), two(at.getDate())];
  if (mode === 'daily') return day.join('');
  return `${day.join('-')} ${at.getHours()}:${at.getMinutes()}:${at.getSeconds()}`;
}

/** Year, month and day are compared one by one. */
export function isOfToday(stored: string, now: Date): boolean {
  const today = timeText('daily', now);
  const parts = (text: string): string[] => [text.slice(0, 4), text.slice(4, 6), text.slice(6, 8)];
  return !!stored && parts(today).every((part, at) => part <= parts(stored)[at]);
}

/** Date parsers differ on times such as "9:5:0". */
function readTime(text: string): number {
  const [, ...parts] = /^(\d{4})-(\d\d)-(\d\d) (\d+):(\d+):(\d+)$/.exec(text) ?? [];
  const [year, month, day, hour, minute, second] = parts.map(Number);
  const read = parts.length ? new Date(year, month - 1, day, hour, minute, second) : new Date(text);
  return Math.floor(read.getTime() / 1000);
}

/** Whether the rows have not changed on the server since; `latest` is when they last did. */
export const isStillTrue = (stored: string, latest: string): boolean => !!stored && !!latest && readTime(stored) >= readTime(latest);
