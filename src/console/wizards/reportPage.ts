// A report as the wizard writes it: a table for the rows of a command, one for their details, and labels above and below.
import { apart } from '../../data/report/stored';
import type { StoredGroup, StoredItem, StoredReport, StoredTable } from '../../data/report/types';
import { fieldValue } from '../../data/reportValue';
import { type Control, getItem, type Part } from '../definition';
import type { ColumnRecord } from './columns';
import { titleOf } from './names';

export interface ReportColumn {
  field: string;
  title?: string;
  dataType?: string;
  /** It is printed. */
  checked: boolean;
  /** The rows stand in groups of the same value, whether that is printed or not. */
  group: boolean;
  /** The name of its total, such as "Sum", and whether that also stands below each group. */
  total?: string;
  groupTotal: boolean;
}

export const reportColumn = ({ value, text, dataType }: ColumnRecord): ReportColumn => ({
  ...{ field: value, title: titleOf({ value, text }), checked: true },
  ...{ group: false, groupTotal: false, dataType },
});

const newTable = (id: Part): StoredTable => ({
  ...{ id, type: 'table', border: 'none' },
  ...(id === 'Detail' && { parentObject: 'Master' }),
  ...{ header: [], body: [], footer: [], groups: [] },
  ...{ top: id === 'Master' ? 10 : 100, left: 0 },
});

export const newReport = (layout: string, hasDetail: boolean): StoredReport => ({
  ...{ type: 'report', layout, header: [] },
  body: [newTable('Master'), ...(hasDetail ? [newTable('Detail')] : [])],
  footer: [],
});

const WIDTH = 100;
/** Of a value that stands beside its caption. */
const WIDE = 150;

const NUMBERS = ['int', 'numeric', 'decimal', 'money'];

const valueText = ({ field, dataType }: ReportColumn): string => fieldValue(field, { format: dataType === 'datetime' ? 'yyyy/MM/dd' : '' });

/** Where the columns stand: each has one of the table, or pairs of caption and value fill its lines. */
const placeIn = (pairs: number, i: number): { row: number; column: number } =>
  pairs ? { row: Math.floor(i / pairs), column: (i % pairs) * 2 + 1 } : { row: 0, column: i };

export interface TableContent {
  remoteName: string;
  columns: readonly ReportColumn[];
  /** Captions with their values in a line; 0 for columns below their captions. */
  pairs: number;
}

/** How wide so many columns get, or so many pairs in a line. */
export const lineWidth = (columns: number, pairs: number): number => (pairs ? pairs * (WIDTH + WIDE) : columns * WIDTH);

/** Answers how wide the table gets. */
export function fillTable(controls: readonly Control[], part: Part, { remoteName, columns, pairs }: TableContent): number {
  const table = getItem(controls, part) as StoredTable | undefined;
  if (!table) return 0;
  const width = pairs ? WIDE : WIDTH;
  const printed = columns.filter(({ checked }) => checked);
  const groupedBy = columns.filter(({ group }) => group).map(({ field }) => field);
  const group: StoredGroup | undefined = groupedBy.length ? { field: groupedBy.join(','), afterGroup: 'addRow', row: [] } : undefined;
  Object.assign(table, { remoteName, showHeader: !pairs, border: pairs ? 'row' : 'cell' });
  if (group) table.groups = [...(table.groups ?? []), group];
  for (const [i, column] of printed.entries()) {
    const place = placeIn(pairs, i);
    const caption = { type: 'label', width: WIDTH, value: column.title };
    if (pairs) table.body.push({ ...caption, row: place.row, column: place.column - 1 });
    else table.header.push({ ...caption, ...place });
    const align = NUMBERS.includes(column.dataType ?? '') ? 'right' : '';
    table.body.push({ type: 'label', width, value: valueText(column), ...place, align });
    if (!column.total) continue;
    const total = { type: 'label', width, value: fieldValue(column.field, { method: column.total }), row: 0, column: place.column };
    table.showFooter = true;
    table.footer = apart([...table.footer, total], 'row');
    if (group && column.groupTotal) group.row = apart([...(group.row ?? []), total], 'column');
  }
  return lineWidth(printed.length, pairs);
}

/** So much room a line of a table has in the designer. */
const LINE = 30;

const linesOf = (cells: readonly StoredItem[]): number => Math.max(0, ...cells.map(({ row = 0 }) => row + 1));

/** The details stand below their master, however many lines that has. */
export function placeDetail(controls: readonly Control[]): void {
  const [master, detail] = ['Master', 'Detail'].map((id) => getItem(controls, id) as StoredTable | undefined);
  if (!master || !detail) return;
  const { header, body, footer, groups = [], top = 0 } = master;
  const lines = linesOf(header) + linesOf(body) + linesOf(footer) + groups.length;
  detail.top = Math.max(detail.top ?? 0, top + (lines + 1) * LINE);
}

// The labels above and below

/** No report is narrower than its title. */
const LEAST = 570;

const ALIGNED: Record<string, number | undefined> = { right: 1, center: 0.5 };

/** How far from the left a label of this width stands, in a report of that one. */
const leftOf = (align: unknown, width: number, page: number): number | undefined => {
  const part = ALIGNED[`${align}`];
  return part && Math.max((Math.max(page, LEAST) - width) * part, 0);
};

/** Those of a template follow the width of the report. */
export function alignLabels({ header, footer }: StoredReport, page: number): void {
  for (const label of [...header, ...footer]) {
    const left = leftOf(label.align, Number(label.width), page);
    if (label.width && left !== undefined) label.left = left;
  }
}

type OwnLabel = readonly ['header' | 'footer', StoredItem];

const OWN_LABELS: Record<string, OwnLabel | undefined> = {
  reportName: ['header', { value: '=$reportName', width: 550, font: '14px', align: 'center', top: 0 }],
  reportDate: ['header', { value: '="印表日期: "+$("today","yyyy/MM/dd")', width: 200, align: 'right', top: 40 }],
  reportID: ['header', { value: '="報表編號: "+$reportId', align: 'left', top: 80 }],
  reportPage: ['header', { value: '="页次: "+$page+"/"+$pageCount', width: 200, align: 'right', top: 80 }],
  reportDatetime: ['footer', { value: '="印表时间: "+$("today","yyyy/MM/dd hh:mm:ss")', align: 'left', top: 0 }],
  reportUserName: ['footer', { value: '="用户名: "+$userName', width: 200, align: 'right', top: 0 }],
};

/** Adds labels by their names. */
export function addLabels(report: StoredReport, names: readonly string[], page: number): void {
  for (const name of names) {
    const [band, label] = OWN_LABELS[name] ?? [];
    if (band && label) report[band].push({ type: 'label', ...label, left: leftOf(label.align, Number(label.width), page) ?? 0 });
  }
}
