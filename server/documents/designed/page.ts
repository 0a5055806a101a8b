// A report as its developer has laid it out, on one long page.

import { shownRows } from '../../../src/data/report/tables.ts';
import { BANDS, type FreeControl, type Report } from '../../../src/data/report/types.ts';
import { markup } from '../table.ts';
import { contentOf, points, type ReportData, styleOf, valuesOf } from './control.ts';
import { numbersIn, printRules } from './print.ts';
import { AROUND, tableText, tableWidth } from './table.ts';

/** In points. */
const LEAST = 570;

/**
 * In print nothing may stand behind the lines of a long record, no free space and no border: that would take the whole record to the next sheet.
 * So the space between two stands above the second.
 */
const style = `:root{--point:1px}body{margin:40px;font:13px/1.5 Arial,sans-serif;color:#1d2733;background:#fff}@media(max-width:700px){body{margin:16px}}
main{width:max-content;min-width:${points(LEAST)};margin:0 auto}
section+section{margin-top:24px}.line{display:grid;justify-items:start;align-items:start}.line>*{grid-area:1/1}
.text,th,td{white-space:pre-line;overflow-wrap:break-word}img{display:block;max-width:100%}table{border-collapse:collapse}
th,td{padding:5px 8px;text-align:left;vertical-align:top;font-variant-numeric:tabular-nums}th{vertical-align:bottom}th,.total td{font-weight:600}
thead{border-bottom:2px solid #8a97a3}tfoot{border-top:2px solid #8a97a3}
.cell>*>tr>*{border:1px solid #d5dce3}.cell>thead th{background:#eef2f6}.row>tbody{border-bottom:1px solid #d5dce3}
.details>td{padding:4px ${AROUND}px 16px}.after td{border:0!important}.caption{color:#5a6b7d}.caption:not(:first-child){padding-left:32px}
@media print{body{margin:0}main{width:fit-content;max-width:100%}.numbers{display:none}tbody,tr{break-inside:avoid}
tbody:has(>.details),.details{break-inside:auto}tr:has(~.details),.first{break-after:avoid}.total:not(.first){break-before:avoid}tfoot{display:table-row-group}
.details>td{padding-bottom:0;border-bottom:0!important}tbody:has(>.details)+tbody>tr:first-child>td{padding-top:14px}
.row>tbody:has(>.details){border-bottom:0}.row>tbody+tbody:has(>.details){border-top:1px solid #d5dce3}}`;

/** How high a text or a row is on the canvas, at least. */
const LINE = 20;

function itemText(control: FreeControl, top: number, data: ReportData): string {
  const values = valuesOf(control);
  const place = `margin:${points(control.top - top)} 0 0 ${points(control.left)};`;
  if (control.table) return `<div style="${place}">${tableText(control, data)}</div>`;
  const width = Number(values.width) ? `width:${points(Number(values.width))};` : '';
  const mark = numbersIn(control, data) ? ' numbers' : '';
  return `<div class="text${mark}" style="${place}${width}${styleOf(values)}">${contentOf(control, { rows: [], decimals: {} }, data)}</div>`;
}

/** Controls beside each other share a line: whatever grows pushes down what stands below it. */
function bandText(controls: readonly FreeControl[], data: ReportData): string {
  const lines: { top: number; gap: number; items: FreeControl[] }[] = [];
  let end = 0;
  for (const control of [...controls].sort((one, other) => one.top - other.top)) {
    const { top, table } = control;
    if (!lines.length || top >= end) lines.push({ top, gap: Math.min(top - end, 2 * LINE), items: [] });
    lines.at(-1)?.items.push(control);
    end = Math.max(end, top + LINE * (table ? shownRows(table, valuesOf(control)) : 1));
  }
  const texts = lines.map(({ top, gap, items }) => {
    const html = items.map((control) => itemText(control, top, data)).join('');
    return `<div class="line" style="margin-top:${points(gap)}">${html}</div>`;
  });
  return texts.length ? `<section>${texts.join('\n')}</section>` : '';
}

export function designedPage(report: Report, data: ReportData): string {
  const own = BANDS.map((band) => report.bands[band].filter((control) => !data.sources.get(control)?.master));
  const widthOf = (control: FreeControl): number =>
    control.left + (control.table ? tableWidth(control, data) : Number(valuesOf(control).width) || 0);
  const width = Math.max(LEAST, ...own.flat().map(widthOf));
  return `<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${markup(data.variables.reportName)}</title>
<style>${style}
${printRules(report, width, data)}</style></head><body><main>${own.map((controls) => bandText(controls, data)).join('\n')}</main></body></html>`;
}
