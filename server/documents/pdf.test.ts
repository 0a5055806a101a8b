/*
 * Reads texts and their positions back out of the finished file and checks the layout by them.
 * This relies on drawing commands that are uncompressed and have their letters in hex, so a change
 * of their form has to be made here as well.
 */
import { expect, test } from 'vitest';
import { pdf } from './pdf.ts';
import type { Sheet } from './table.ts';

interface Drawn {
  text: string;
  x: number;
  y: number;
}

/** What stands on each page, in its order there. */
function pagesOf(sheet: Sheet): Drawn[][] {
  // The content of a page starts with BT because its title is drawn first; what stands between two
  // contents starts otherwise and falls away.
  const pages = pdf(sheet)
    .toString('latin1')
    .split('stream\n')
    .filter((part) => part.startsWith('BT'));
  return pages.map((page) =>
    [...page.matchAll(/BT (\S+) (\S+) Td (.*) ET/g)].map(([, x, y, runs]) => {
      // Two digits make one letter, which holds for Western runs only: the others have four.
      const codes = [...runs.matchAll(/<(\w*)>/g)].flatMap(([, hex]) => hex.match(/../g) ?? []);
      return { text: codes.map((code) => String.fromCharCode(Number.parseInt(code, 16))).join(''), x: Number(x), y: Number(y) };
    }),
  );
}

const columns = ['NO', 'AMOUNT', 'REMARK'].map((field) => ({ field, title: field, width: 120 }));

test('amounts have as many decimals as the others of their column and end below each other', () => {
  const amounts = [3967.8, 531, 0.1 + 0.2, 1 / 3, null];
  const rows = amounts.map((AMOUNT, i) => ({ NO: 24001 + i, AMOUNT, REMARK: null }));
  const [drawn] = pagesOf({ title: 'Orders', columns, rows });
  const found = drawn.filter(({ text }) => /^\d+\.\d+$/.test(text));
  expect(found.map(({ text }) => text)).toEqual(['3967.80', '531.00', '0.30', '0.33']);
  expect(found[0].x).toBeLessThan(found[1].x);
  expect(drawn.map(({ text }) => text)).toContain('24001');
});

test('long texts are whole, on as many lines and pages as they take, and none leaves the paper', () => {
  const words = Array.from({ length: 4000 }, (_, i) => `word${i}`);
  const rows = [words.slice(0, 20), words, ['x'.repeat(900)]].map((texts, NO) => ({ NO, AMOUNT: null, REMARK: texts.join(' ') }));
  const pages = pagesOf({ title: 'Orders', columns, rows });
  expect(pages.length).toBeGreaterThan(1);
  const all = pages.flat();
  const text = all.map((one) => one.text).join('');
  for (const word of words) expect(text).toContain(word);
  expect(text.match(/x/g)).toHaveLength(900);
  // The sheet is 842 by 595 with a margin of 36: 842 - 36 = 806 and 595 - 36 = 559.
  expect(all.filter(({ x, y }) => x < 36 || x > 806 || y < 36 || y > 559)).toEqual([]);
});
