// A workbook with one sheet: a head row that stays in view, numbers and dates as such.
import { strToU8, zipSync } from 'fflate';
import { dayNumber, markup, type Sheet } from './table.ts';

const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
/**
 * Only the beginning of two namespaces: the content types and the relationships add their own
 * endings below.
 */
const parts = 'http://schemas.openxmlformats.org/package/2006';
const sheetType = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

// Cell styles by position: 0 plain, 1 head, 2 date, 3 date and time.
const styles = `${declaration}<styleSheet xmlns="${main}"><numFmts count="2"><numFmt numFmtId="164" formatCode="yyyy\\-mm\\-dd"/><numFmt numFmtId="165" formatCode="yyyy\\-mm\\-dd\\ hh:mm"/></numFmts><fonts count="2"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts><fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill><fill><patternFill patternType="solid"><fgColor rgb="FFE8EEF4"/></patternFill></fill></fills><borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders><cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs><cellXfs count="4"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/><xf numFmtId="0" fontId="1" fillId="2" borderId="0" xfId="0" applyFont="1" applyFill="1"/><xf numFmtId="164" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/><xf numFmtId="165" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/></cellXfs><cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>`;

/**
 * The name of a column, counted from 0. These letters have no zero, hence the minus one before the
 * next round: 25 gives Z, 26 gives letters(0) and A, so AA, and 702 gives AAA.
 */
export function letters(column: number): string {
  return (column >= 26 ? letters(Math.floor(column / 26) - 1) : '') + String.fromCharCode(65 + (column % 26));
}

export function workbook(sheet: Sheet): Uint8Array {
  // The text stands in the cell itself, so the package needs no part with shared strings. Without
  // `xml:space` blanks at either end could get lost, and without `markup` a bare "&" or "<" would
  // break the sheet.
  const text = (at: string, value: string, style = 0): string =>
    `<c r="${at}" t="inlineStr"${style ? ` s="${style}"` : ''}><is><t xml:space="preserve">${markup(value)}</t></is></c>`;
  const rows = sheet.rows.map((row, i) => {
    const cells = sheet.columns.map(({ field }, column) => {
      // Row 1 is the head and `i` begins at 0, so the second column of the first record is B2.
      const at = `${letters(column)}${i + 2}`;
      const value = row[field] ?? null;
      const day = dayNumber(value);
      // Dates come as texts and must be caught before the last line writes them as such. A whole
      // number of days has no time: 2024-01-01T00:00:00 gives 45292 and style 2, noon of that day
      // 45292.5 and style 3.
      if (day !== undefined) return `<c r="${at}" s="${Number.isInteger(day) ? 2 : 3}"><v>${day}</v></c>`;
      if (typeof value === 'number') return `<c r="${at}"><v>${value}</v></c>`;
      // Nothing is written for an empty value. The cells after it stay in their columns, because
      // each carries its own address.
      return value === null || value === '' ? '' : text(at, String(value));
    });
    return `<row r="${i + 2}">${cells.join('')}</row>`;
  });
  const head = sheet.columns.map(({ title }, column) => text(`${letters(column)}1`, title, 1)).join('');
  // Sheets count widths in characters and columns from 1: 120 pixels become 17.
  const widths = sheet.columns.map(
    ({ width }, i) => `<col min="${i + 1}" max="${i + 1}" width="${Math.round(width / 7)}" customWidth="1"/>`,
  );
  // Excel takes no sheet names with these signs or with more than 31 characters. The cut comes
  // before `markup`, so that it can't split an "&amp;", and before `trim`, as it may leave a blank
  // at the end. A title of which nothing remains becomes "Sheet1".
  const name = markup(
    sheet.title
      .replace(/[\\/?*[\]:]/g, ' ')
      .slice(0, 31)
      .trim() || 'Sheet1',
  );
  // Readers follow these parts by their links: `_rels/.rels` leads to the workbook, and the "rId1"
  // of its sheet must be an Id in `workbook.xml.rels`, which leads to the sheet and the styles. A
  // part that moves needs its path changed here, in its link and in the content types.
  const files: Record<string, string> = {
    '[Content_Types].xml': `${declaration}<Types xmlns="${parts}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/xl/workbook.xml" ContentType="${sheetType}.sheet.main+xml"/><Override PartName="/xl/worksheets/sheet1.xml" ContentType="${sheetType}.worksheet+xml"/><Override PartName="/xl/styles.xml" ContentType="${sheetType}.styles+xml"/></Types>`,
    '_rels/.rels': `${declaration}<Relationships xmlns="${parts}/relationships"><Relationship Id="rId1" Type="${office}/officeDocument" Target="xl/workbook.xml"/></Relationships>`,
    'xl/workbook.xml': `${declaration}<workbook xmlns="${main}" xmlns:r="${office}"><sheets><sheet name="${name}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': `${declaration}<Relationships xmlns="${parts}/relationships"><Relationship Id="rId1" Type="${office}/worksheet" Target="worksheets/sheet1.xml"/><Relationship Id="rId2" Type="${office}/styles" Target="styles.xml"/></Relationships>`,
    'xl/styles.xml': styles,
    'xl/worksheets/sheet1.xml': `${declaration}<worksheet xmlns="${main}"><sheetViews><sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/></sheetView></sheetViews><cols>${widths.join('')}</cols><sheetData><row r="1">${head}</row>${rows.join('')}</sheetData></worksheet>`,
  };
  return zipSync(Object.fromEntries(Object.entries(files).map(([path, content]) => [path, strToU8(content)])));
}
