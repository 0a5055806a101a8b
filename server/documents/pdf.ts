// A printed table. Western text uses the reader's own Helvetica, everything else its own Chinese typeface, so no font is carried.
import { linesOf, widthOf, wordsOf } from './lines.ts';
import { cellText, decimalsOf, type Sheet } from './table.ts';

/**
 * In points, an A4 sheet on its side. As PDF counts y from the bottom, rows go down by lowering
 * it.
 */
const page = { width: 842, height: 595, margin: 36 };
const room = page.width - 2 * page.margin;
const SIZE = 8;
/** Bold letters are a little wider. */
const BOLD = 1.1;
/** Above and below the text of a row. */
const PADDING = 3;
/**
 * The second set is the exact opposite of the first, so the runs together hold the whole text in
 * its order.
 */
const western = /[\u0020-\u007e\u00a0-\u00ff]+|[^\u0020-\u007e\u00a0-\u00ff]+/g;

/**
 * Takes UTF-16 units, not whole characters: a letter beyond the first 65536 becomes two codes, as
 * the encoding of F3 expects. "A" gives <41>, or <0041> when wide. Hex also spares escaping
 * parentheses and backslashes.
 */
const hex = (text: string, wide: boolean): string => {
  const codes = [...Array(text.length).keys()].map((i) => text.charCodeAt(i));
  return `<${codes.map((code) => code.toString(16).padStart(wide ? 4 : 2, '0')).join('')}>`;
};

/** Letters of neither typeface, such as "ł", lose their marks. */
const plainLetters = (text: string): string =>
  text.replace(/[\u0100-\u024f]/g, (letter) => ({ ł: 'l', Ł: 'L', ı: 'i' })[letter] ?? letter.normalize('NFD')[0]);

/**
 * The position is the left end of the baseline. It is set once, since each run moves on to where
 * the next one starts, whichever typeface that has.
 */
function draw(text: string, x: number, y: number, size: number, isBold = false): string {
  const runs = (plainLetters(text).match(western) ?? []).map((run) => {
    const wide = run.charCodeAt(0) > 0xff;
    return `/${wide ? 'F3' : isBold ? 'F2' : 'F1'} ${size.toFixed(2)} Tf ${hex(run, wide)} Tj`;
  });
  return `BT ${x.toFixed(2)} ${y.toFixed(2)} Td ${runs.join(' ')} ET`;
}

const rule = (y: number, grey: number): string =>
  `${grey} G ${page.margin} ${y.toFixed(2)} m ${page.width - page.margin} ${y.toFixed(2)} l S`;

const sum = (values: readonly number[]): number => values.reduce((all, value) => all + value, 0);

const widest = (texts: readonly string[]): number => texts.reduce((most, text) => Math.max(most, widthOf(text.trimEnd(), SIZE)), 0);

/**
 * The columns share the paper as they are asked for. What one does not need goes to those with longer texts, and none is narrower than its
 * longest word: for very many columns all letters get smaller. Between two columns there is room for a letter.
 */
function layOut({ columns }: Sheet, texts: readonly string[][]): { size: number; widths: number[] } {
  const asked = sum(columns.map(({ width }) => width));
  const wishes = columns.map(({ title, width }, i) => {
    const column = texts.map((row) => row[i]);
    const head = widest(wordsOf(title)) * BOLD;
    const [word, whole] = [column.flatMap(wordsOf), column].map((parts) => Math.max(head, widest(parts)) + SIZE);
    const share = (room * width) / asked;
    // Three columns of equal width have a share of 770 / 3 = 256.67 each. One whose longest text
    // takes 60 gets 60 and wants no more; one with a text of 900 and short words gets 256.67 and
    // wants 643.33 more. An overlong word claims an eighth of the room at most.
    const least = Math.max(Math.min(word, room / 8), Math.min(whole, share));
    return { share, least, more: whole - least };
  });
  const least = sum(wishes.map((wish) => wish.least));
  const more = sum(wishes.map((wish) => wish.more));
  // Below 1 only if even the least widths exceed the room; then nothing is free and the letters
  // shrink by the same factor as the columns.
  const scale = Math.min(room / least, 1);
  const free = room - least * scale;
  const used = Math.min(free / (more || 1), 1);
  // With two columns of 60 and one of 256.67, 393.33 is free, so the long one gets 643.33 * 0.611
  // more and ends at 650: together 770. If all wishes are met, the rest is dealt out by share, so
  // the widths still fill the room.
  const widths = wishes.map((wish) => wish.least * scale + wish.more * used + ((free - more * used) * wish.share) / room);
  return { size: SIZE * scale, widths };
}

/** How many lines of text the highest cell has. */
const heightOf = (cells: readonly string[][]): number => Math.max(0, ...cells.map(({ length }) => length));

function pages(sheet: Sheet): string[] {
  const { title, columns, rows } = sheet;
  const decimals = decimalsOf(rows);
  const heads = columns.map((column) => column.title);
  const texts = rows.map((row) => columns.map(({ field }) => cellText(row[field], decimals[field])));
  // Empty values don't decide, but a column with nothing else is not one of numbers.
  const areNumbers = columns.map(({ field }) => {
    const values = rows.map((row) => row[field] ?? '').filter((value) => value !== '');
    return values.length > 0 && values.every((value) => typeof value === 'number');
  });
  const { size, widths } = layOut(sheet, texts);
  const step = size * 1.25;
  const drawn: string[][] = [];
  // The upper edge of the next row; print lowers it and turn sets it back to the top.
  let y = 0;

  const print = (cells: string[][], isHead = false): void => {
    const height = heightOf(cells) * step;
    const scale = isHead ? BOLD : 1;
    let x = page.margin;
    for (const [i, lines] of cells.entries()) {
      // Numbers end one letter size before the next column, which keeps the gap that layOut has
      // added.
      const left = (line: string): number => (areNumbers[i] ? x + widths[i] - size - widthOf(line.trimEnd(), size) * scale : x);
      for (const [n, line] of lines.entries())
        if (line) drawn.at(-1)?.push(draw(line, left(line), y - PADDING - size - n * step, size, isHead));
      x += widths[i];
    }
    y -= height + 2 * PADDING;
    drawn.at(-1)?.push(rule(y, isHead ? 0.5 : 0.85));
  };
  // linesOf measures plain letters, so for bold ones the width is made smaller instead.
  const linesIn = (row: readonly string[], scale = 1): string[][] => row.map((text, i) => linesOf(text, (widths[i] - size) / scale, size));
  // Has to run before anything is printed, as print adds to the last page and would drop its
  // output without one.
  const turn = (): void => {
    drawn.push([draw(title, page.margin, page.height - page.margin - 14, 14, true)]);
    y = page.height - page.margin - 26;
    print(linesIn(heads, BOLD), true);
  };
  /** How many lines of text the page still takes. */
  const left = (): number => Math.max(Math.floor((y - page.margin - 2 * PADDING) / step), 0);

  turn();
  // Taken before the first row, this is what a fresh page holds below its headings: with letters
  // of 8 and headings of one line, y is 517 and (517 - 42) / 10 gives 47 lines.
  const most = left();
  for (const row of texts) {
    const cells = linesIn(row);
    const count = heightOf(cells);
    // A row that fits a fresh page moves there whole; a higher one starts here, unless no line is
    // left.
    if (count > left() && (count <= most || left() < 1)) turn();
    // what no page can hold goes on over the next ones
    while (heightOf(cells) > left()) {
      // At least one line goes out each time, so the loop ends even where the headings fill the
      // page. The splice takes the printed lines out of the cells, which leaves the rest for the
      // next page.
      const now = Math.max(left(), 1);
      print(cells.map((lines) => lines.splice(0, now)));
      turn();
    }
    print(cells);
  }
  // Numbers come last because the count of pages is known only now.
  return drawn.map((parts, i) => {
    const number = `${i + 1} / ${drawn.length}`;
    return [...parts, draw(number, page.width - page.margin - widthOf(number, 9), page.height - page.margin - 14, 9)].join('\n');
  });
}

export function pdf(sheet: Sheet): Buffer {
  const contents = pages(sheet);
  const font = (name: string): string => `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`;
  const chinese = '<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UTF16-H /DescendantFonts [6 0 R] >>';
  const descendant =
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 4 >> /DW 1000 /FontDescriptor 7 0 R >>';
  const descriptor =
    '<< /Type /FontDescriptor /FontName /STSong-Light /Flags 6 /FontBBox [-25 -254 1000 880] /ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>';
  // Objects are numbered by their order in the list: 1 to 7 are catalog, page tree and fonts, then
  // each page is followed by its content, 8 and 9 for the first. Another object in between would
  // shift these references.
  const kids = contents.map((_, i) => `${8 + 2 * i} 0 R`).join(' ');
  const objects = ['<< /Type /Catalog /Pages 2 0 R >>', `<< /Type /Pages /Kids [${kids}] /Count ${contents.length} >>`];
  objects.push(font('Helvetica'), font('Helvetica-Bold'), chinese, descendant, descriptor);
  contents.forEach((content, i) => {
    const fonts = '/Resources << /Font << /F1 3 0 R /F2 4 0 R /F3 5 0 R >> >>';
    objects.push(`<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${page.width} ${page.height}] ${fonts} /Contents ${9 + 2 * i} 0 R >>`);
    // The length has to be in bytes; letters are written in hex, so the content is plain ASCII and
    // its characters count as such.
    objects.push(`<< /Length ${content.length} >>\nstream\n${content}\nendstream`);
  });
  let file = '%PDF-1.5\n';
  // Each offset is the length of the file so far, which is right only as latin1 makes one byte of
  // each character. An entry has to be exactly 20 bytes, hence the blank before its line break.
  const places = objects.map((object, i) => {
    const at = file.length;
    file += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(at).padStart(10, '0')} 00000 n \n`;
  });
  const start = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  return Buffer.from(`${file}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`, 'latin1');
}
