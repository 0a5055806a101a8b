// A flow as a picture: its steps one under the other, with the present ones marked.
import { markup } from '../documents/table.ts';

const LINE = 86;
const WIDTH = 420;

/** `now`: the steps that somebody has to act on, with the names of those. */
export function flowPicture(name: string, steps: readonly string[], now: ReadonlyMap<string, string>, end: string): string {
  const boxes = [...steps, end].map((step, i) => {
    const top = 56 + i * LINE;
    const who = now.get(step);
    const isEnd = i === steps.length;
    const look = who === undefined ? 'fill="#fff" stroke="#9aa9b8"' : 'fill="#fff4d6" stroke="#d08a00" stroke-width="3"';
    const arrow = isEnd ? '' : `<path d="M210 ${top + 52}v24m-6-8l6 8l6-8" fill="none" stroke="#5c6b7a" stroke-width="2"/>`;
    const below = who ? `<text x="210" y="${top + 42}" font-size="13" fill="#7a5200">${markup(who)}</text>` : '';
    const middle = who ? 23 : 32;
    return `<rect x="60" y="${top}" width="300" height="52" rx="${isEnd ? 26 : 6}" ${look}/>${arrow}
      <text x="210" y="${top + middle}" font-size="16" fill="#1d2a36">${markup(step)}</text>${below}`;
  });
  const height = 76 + (steps.length + 1) * LINE;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${height}" width="${WIDTH}" height="${height}" text-anchor="middle"
    font-family="system-ui, sans-serif"><rect width="${WIDTH}" height="${height}" fill="#f6f8fa"/>
    <text x="210" y="34" font-size="18" font-weight="bold" fill="#1d2a36">${markup(name)}</text>${boxes.join('')}</svg>`;
}
