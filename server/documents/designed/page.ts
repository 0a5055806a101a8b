// A report as its developer has laid it out, on one long page.

import { shownRows } from '../../../src/data/report/tables.ts';
import { BANDS, type FreeControl, type Report } from '../../../src/data/report/types.ts';
import { markup } from '../table.ts';
import { contentOf, type ReportData, styleOf, valuesOf } from './control.ts';
import { tableText } from './table.ts';

const style = `body{margin:40px;font:13px/1.5 Arial,sans-serif;color:#1d2733;background:#fff}@media(max-width:700px){body{margin:16px}}
main{width:max-content;min-width:570px;margin:0 auto}
section+section{margin-top:24px}.line{display:grid;justify-items:start;align-items:start}.line>*{grid-area:1/1}
.text,th,td{white-space:pre-line;overflow-wrap:break-word}img{display:block;max-width:100%}table{border-collapse:collapse}
th,td{padding:5px 8px;text-align:left;vertical-align:top;font-variant-numeric:tabular-nums}th{vertical-align:bottom}th,.total td{font-weight:600}
thead{border-bottom:2px solid #8a97a3}tfoot{border-top:2px solid #8a97a3}tbody{break-inside:avoid}
.cell>*>tr>*{border:1px solid #d5dce3}.cell>thead th{background:#eef2f6}.row>tbody{border-bottom:1px solid #d5dce3}
.details>td{padding:4px 24px 16px}.after td{border:0!important}.caption{color:#5a6b7d}.caption:not(:first-child){padding-left:32px}`;

/** How high a text or a row is on the canvas, at least. */
const LINE = 20;

function itemText(control: FreeControl, top: number, data: ReportData): string {
  const values = valuesOf(control);
  const place = `margin:${control.top - top}px 0 0 ${control.left}px;`;
  if (control.table) return `<div style="${place}">${tableText(control, data)}</div>`;
  const width = Number(values.width) ? `width:${Number(values.width)}px;` : '';
  return `<div class="text" style="${place}${width}${styleOf(values)}">${contentOf(control, { rows: [], decimals: {} }, data)}</div>`;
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
    return `<div class="line" style="margin-top:${gap}px">${html}</div>`;
  });
  return texts.length ? `<section>${texts.join('\n')}</section>` : '';
}

export function designedPage({ bands }: Report, data: ReportData): string {
  const own = BANDS.map((band) => bands[band].filter((control) => !data.sources.get(control)?.master));
  return `<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${markup(data.variables.reportName)}</title>
<style>${style}</style></head><body><main>${own.map((controls) => bandText(controls, data)).join('\n')}</main></body></html>`;
}
