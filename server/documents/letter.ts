// A text document of one record: a heading and a table of field and value.
import { strToU8, zipSync } from 'fflate';
import { cellText, decimalsOf, markup, type Sheet } from './table.ts';

const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
/**
 * The namespaces for content types and for relationships both start with this.
 */
const parts = 'http://schemas.openxmlformats.org/package/2006';
const words = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';

/**
 * A line break inside a w:t would count as a mere blank, so each line gets an element of its own,
 * with w:br between them. The marks are run properties and have to come first in the run; without
 * marks that element is left out.
 */
function paragraph(text: string, marks = ''): string {
  const lines = text.split(/\r?\n/).map((line) => `<w:t xml:space="preserve">${markup(line)}</w:t>`);
  return `<w:p><w:r>${marks && `<w:rPr>${marks}</w:rPr>`}${lines.join('<w:br/>')}</w:r></w:p>`;
}

/**
 * Takes the first row alone, however many the sheet holds. Without rows an empty record takes its
 * place, and the titles are still written.
 */
export function letter({ title, columns, rows: [row = {}] }: Sheet): Uint8Array {
  const border = (side: string): string => `<w:${side} w:val="single" w:sz="4" w:space="0" w:color="C9D2DB"/>`;
  const cell = (width: number, content: string): string => `<w:tc><w:tcPr><w:tcW w:w="${width}" w:type="dxa"/></w:tcPr>${content}</w:tc>`;
  const decimals = decimalsOf([row]);
  const lines = columns.map(
    (column) =>
      `<w:tr>${cell(2800, paragraph(column.title, '<w:b/>'))}${cell(6200, paragraph(cellText(row[column.field], decimals[column.field])))}</w:tr>`,
  );
  const borders = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map(border).join('');
  // Widths are in twentieths of a point: 2800 + 6200 = 9000, which fits between the margins, 11906
  // - 2 * 1134 = 9638. The grid repeats the widths of the cells, so they have to change together.
  const table = `<w:tbl><w:tblPr><w:tblW w:w="9000" w:type="dxa"/><w:tblBorders>${borders}</w:tblBorders></w:tblPr><w:tblGrid><w:gridCol w:w="2800"/><w:gridCol w:w="6200"/></w:tblGrid>${lines.join('')}</w:tbl>`;
  const page =
    '<w:sectPr><w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:top="1134" w:right="1134" w:bottom="1134" w:left="1134" w:header="567" w:footer="567" w:gutter="0"/></w:sectPr>';
  const files = {
    '[Content_Types].xml': `${declaration}<Types xmlns="${parts}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>`,
    '_rels/.rels': `${declaration}<Relationships xmlns="${parts}/relationships"><Relationship Id="rId1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/document.xml': `${declaration}<w:document xmlns:w="${words}"><w:body>${paragraph(title, '<w:b/><w:sz w:val="36"/>')}${table}${paragraph('')}${page}</w:body></w:document>`,
  };
  // strToU8 writes UTF-8, as the declaration at the top of each part says.
  return zipSync(Object.fromEntries(Object.entries(files).map(([path, content]) => [path, strToU8(content)])));
}
