// A report as a page of its own, made to be read on a phone and to be printed.
import type { SqlValue } from 'sql.js';
import { cellText, decimalsOf, markup, type Sheet } from './table.ts';

/** On paper all columns have room: the letters of a table follow the width of the sheet, whichever that is. */
const style = `body{font:15px/1.5 system-ui,sans-serif;margin:1.5rem auto;max-width:72rem;padding:0 1rem;color:#1d2733}
h1{font-size:1.5rem;margin:0}h2{font-size:1.1rem;margin:2rem 0 .5rem}p{color:#5b6875;margin:.25rem 0 1.25rem}
.wide{overflow-x:auto}table{border-collapse:collapse;width:100%}th,td{padding:.35rem .6rem;text-align:left;border-bottom:1px solid #dfe5ea;vertical-align:top}
th{background:#eef2f6}.number{text-align:right}.number,.date{font-variant-numeric:tabular-nums;white-space:nowrap}
tfoot td{font-weight:600;border-top:2px solid #8a97a3}
@media print{@page{margin:10mm}body{margin:0;max-width:none;padding:0}.wide{overflow:visible}table{font-size:min(1em,100vw/7/var(--columns))}th,td{padding:.37em .64em}
tr{break-inside:avoid}h2,thead{break-after:avoid}tfoot{display:table-row-group;break-before:avoid}}`;

function table({ title, columns, rows }: Sheet, totals: string[]): string {
  const decimals = decimalsOf(rows);
  const kind = (value: unknown): string =>
    typeof value === 'number' ? ' class="number"' : /^\d{4}-\d\d-\d\d/.test(`${value}`) ? ' class="date"' : '';
  const head = columns.map(({ title: name, field }) => `<th${kind(rows[0]?.[field])}>${markup(name)}</th>`);
  const cell = (value: SqlValue, field: string): string => `<td${kind(value)}>${markup(cellText(value, decimals[field]))}</td>`;
  const body = rows.map((row) => `<tr>${columns.map(({ field }) => cell(row[field], field)).join('')}</tr>`);
  const sum = (field: string): string => rows.reduce((all, row) => all + Number(row[field] ?? 0), 0).toFixed(2);
  const foot = columns.map(({ field }) => (totals.includes(field) ? `<td class="number">${sum(field)}</td>` : '<td></td>'));
  const totalRow = totals.length ? `<tfoot><tr>${foot.join('')}</tr></tfoot>` : '';
  const content = `<table style="--columns:${columns.length}"><thead><tr>${head.join('')}</tr></thead><tbody>${body.join('\n')}</tbody>${totalRow}</table>`;
  return `<h2>${markup(title)}</h2><div class="wide">${content}</div>`;
}

/** The sheets one below the other under one title; columns named in `totals` are summed. */
export function report(title: string, remark: string, sheets: Sheet[], totals: string[]): string {
  const body = sheets.map((sheet) => table(sheet, totals)).join('');
  return `<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${markup(title)}</title>
<style>${style}</style></head><body><h1>${markup(title)}</h1><p>${markup(remark)}</p>${body}</body></html>`;
}
