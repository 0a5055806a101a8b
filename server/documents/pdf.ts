// A printed table. Western text uses the reader's own Helvetica, everything else its own Chinese typeface, so no font is carried.
import { type Sheet, shown } from './table.ts';

const page = { width: 842, height: 595, margin: 36, line: 16 };
const western = /[\u0020-\u007e\u00a0-\u00ff]+|[^\u0020-\u007e\u00a0-\u00ff]+/g;

const hex = (text: string, wide: boolean): string => {
  const codes = [...Array(text.length).keys()].map((i) => text.charCodeAt(i));
  return `<${codes.map((code) => code.toString(16).padStart(wide ? 4 : 2, '0')).join('')}>`;
};

/** Letters of neither typeface, such as "ł", lose their marks. */
const plainLetters = (text: string): string =>
  text.replace(/[\u0100-\u024f]/g, (letter) => ({ ł: 'l', Ł: 'L', ı: 'i' })[letter] ?? letter.normalize('NFD')[0]);

/** One line of text, cut at the right edge of its cell. */
function cell(text: string, x: number, y: number, width: number, size: number, bold: boolean): string {
  const runs = (plainLetters(text).replace(/\s+/g, ' ').match(western) ?? []).map((run) => {
    const wide = run.charCodeAt(0) > 0xff;
    return `/${wide ? 'F3' : bold ? 'F2' : 'F1'} ${size} Tf ${hex(run, wide)} Tj`;
  });
  return `q ${x} ${y - 4} ${width - 4} ${size + 6} re W n BT ${x} ${y} Td ${runs.join(' ')} ET Q`;
}

function pages({ title, columns, rows }: Sheet): string[] {
  const wanted = columns.reduce((sum, column) => sum + column.width, 0) || 1;
  const scale = (page.width - 2 * page.margin) / wanted;
  const each = Math.floor((page.height - 2 * page.margin - 40) / page.line);
  const count = Math.max(1, Math.ceil(rows.length / each));
  return Array.from({ length: count }, (_, number) => {
    let y = page.height - page.margin - 14;
    const drawn = [
      cell(title, page.margin, y, 600, 14, true),
      cell(`${number + 1} / ${count}`, page.width - page.margin - 40, y, 44, 9, false),
    ];
    const line = (text: (column: Sheet['columns'][0]) => string, bold: boolean): void => {
      let x = page.margin;
      y -= page.line;
      for (const column of columns) {
        drawn.push(cell(text(column), x, y, column.width * scale, 8, bold));
        x += column.width * scale;
      }
    };
    y -= 8;
    line((column) => column.title, true);
    drawn.push(`0.6 G ${page.margin} ${y - 5} m ${page.width - page.margin} ${y - 5} l S`);
    for (const row of rows.slice(number * each, (number + 1) * each)) line((column) => shown(row[column.field]), false);
    return drawn.join('\n');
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
  const kids = contents.map((_, i) => `${8 + 2 * i} 0 R`).join(' ');
  const objects = ['<< /Type /Catalog /Pages 2 0 R >>', `<< /Type /Pages /Kids [${kids}] /Count ${contents.length} >>`];
  objects.push(font('Helvetica'), font('Helvetica-Bold'), chinese, descendant, descriptor);
  contents.forEach((content, i) => {
    const fonts = '/Resources << /Font << /F1 3 0 R /F2 4 0 R /F3 5 0 R >> >>';
    objects.push(`<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${page.width} ${page.height}] ${fonts} /Contents ${9 + 2 * i} 0 R >>`);
    objects.push(`<< /Length ${content.length} >>\nstream\n${content}\nendstream`);
  });
  let file = '%PDF-1.5\n';
  const places = objects.map((object, i) => {
    const at = file.length;
    file += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(at).padStart(10, '0')} 00000 n \n`;
  });
  const start = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  return Buffer.from(`${file}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`, 'latin1');
}
