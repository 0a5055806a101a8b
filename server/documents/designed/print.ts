// How a report goes onto paper: it has all the width of the sheet, and each sheet has its number.
import { getPropertyValues, type PropertyRow, type PropertyValues, setPropertyValues } from '../../../src/data/properties/rows.ts';
import { PIXELS, sheetOf } from '../../../src/data/report/paper.ts';
import { BANDS, type FreeControl, type Report } from '../../../src/data/report/types.ts';
import { reportSheets } from '../../design/reportSheets.ts';
import { type ReportData, valuesOf } from './control.ts';
import { textOf } from './text.ts';

/** In points: printers leave the edge of a sheet white, and page numbers take a line of their own there. */
const EDGE = 18;
const NUMBERS = 18;

/** What those of a table and of the details in it add to its width. */
const BORDERS = 4;

/** What stands for page numbers until the browser has made the pages. */
const COUNTERS: Record<string, string> = { '\ue000': 'counter(page)', '\ue001': 'counter(pages)' };
const [page, pageCount] = Object.keys(COUNTERS);

const quoted = (text: string): string => `"${text.replace(/[^\p{L}\p{N} ]/gu, (sign) => `\\${sign.codePointAt(0)?.toString(16)} `)}"`;

/** What a label says where it has page numbers; nothing for any other control. */
export function numbersIn({ type, properties }: FreeControl, { variables }: ReportData): string {
  const value = type === 'label' ? `${properties.values().value ?? ''}` : '';
  const parts = textOf(value, { rows: [], decimals: {} }, { ...variables, page, pageCount }).split(/([\ue000\ue001])/);
  if (parts.length < 2) return '';
  return parts
    .filter(Boolean)
    .map((part) => COUNTERS[part] ?? quoted(part))
    .join(' ');
}

/** The page numbers of all labels, by the places at the edges of a sheet where such a label stands on the first or the last one. */
function numberPlaces({ bands }: Report, width: number, data: ReportData): Map<string, string> {
  const places = new Map<string, string>();
  for (const band of BANDS)
    for (const control of bands[band]) {
      const numbers = numbersIn(control, data);
      const middle = control.left + (Number(valuesOf(control).width) || 0) / 2;
      const side = ['left', 'center', 'right'][Math.min(Math.floor((3 * middle) / width), 2)];
      const place = `${band === 'header' ? 'top' : 'bottom'}-${side}`;
      if (numbers) places.set(place, [places.get(place), numbers].filter(Boolean).join(' "  " '));
    }
  return places;
}

/** Where a report is as wide as it needs to be, the sheet grows with it. */
function sheetFor(values: PropertyValues, needed: number): number[] {
  const usual = sheetOf({ ...values, pageSize: 'A4' }) ?? [needed, needed];
  return sheetOf(values) ?? usual.map((side) => side * Math.max(needed / usual[0], 1));
}

/** The letters of a report are as big as on the screen, and its columns as wide as the paper allows; only a wider report gets smaller. */
export function printRules(report: Report, width: number, data: ReportData): string {
  const values = getPropertyValues(setPropertyValues(reportSheets.report as PropertyRow[], report.properties.values()));
  const margin = Math.max(Number(values.margin) || 0, EDGE);
  const [across, down] = sheetFor(values, (width + BORDERS) / PIXELS + 2 * margin);
  const scale = ((across - 2 * margin) * PIXELS) / (width + BORDERS);
  const places = [...numberPlaces(report, width, data)];
  const [top, bottom] = ['top', 'bottom'].map((edge) => margin + (places.some(([place]) => place.startsWith(edge)) ? NUMBERS : 0));
  const boxes = places.map(([place, numbers]) => {
    const inner = place.startsWith('top') ? 'bottom' : 'top';
    return `@${place}{content:${numbers};font:9pt Arial,sans-serif;color:#5a6b7d;vertical-align:${inner};padding-${inner}:4pt}`;
  });
  return `@media print{@page{size:${across.toFixed(2)}pt ${down.toFixed(2)}pt;margin:${top}pt ${margin}pt ${bottom}pt;${boxes.join('')}}
:root{--point:${Math.min(Math.max(scale, 1), PIXELS).toFixed(3)}px}main{zoom:${Math.min(scale, 1).toFixed(3)}}}`;
}
