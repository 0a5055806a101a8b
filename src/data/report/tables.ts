// The rows, columns and groups of a report's tables.
import type { PropertyValues } from '../properties/rows';
import { newRow } from './controls';
import type { Cell, Group, ReportControl, ReportTable, TableRow } from './types';

export type PartName = 'header' | 'body' | 'footer';
export const PARTS: readonly PartName[] = ['header', 'body', 'footer'];

/** All rows from top to bottom: inner groups stand within outer ones. */
export function rowsOf({ header, body, footer, groups }: ReportTable): TableRow[] {
  const after = groups.map((group) => group.footer).reverse();
  return [...header, ...groups.map((group) => group.header), ...body, ...after, ...footer];
}

export const columnsOf = ({ header }: ReportTable): number => header[0].length;

/** Whether the head is seen, unless it is switched off, and the foot, once it is switched on. */
export const showsHead = ({ showHeader }: PropertyValues): boolean => `${showHeader}` !== 'false';
export const showsFoot = ({ showFooter }: PropertyValues): boolean => `${showFooter}` === 'true';
/** With groups it is the other way round. */
export const showsGroupHead = ({ values }: Group): boolean => `${values.showHeader}` === 'true';
export const showsGroupFoot = ({ values }: Group): boolean => `${values.showFooter}` !== 'false';

export function shownRows({ header, body, footer, groups }: ReportTable, values: PropertyValues): number {
  const ofGroups = groups.filter(showsGroupHead).length + groups.filter(showsGroupFoot).length;
  return (showsHead(values) ? header.length : 0) + body.length + ofGroups + (showsFoot(values) ? footer.length : 0);
}

export interface CellPlace {
  row: number;
  column: number;
  /** None in the row of a group. */
  part?: PartName;
}

export function placeOf(table: ReportTable, cell: Cell): CellPlace | undefined {
  const rowIn = (rows: readonly TableRow[]): number => rows.findIndex((row) => row.includes(cell));
  const part = PARTS.find((name) => rowIn(table[name]) >= 0);
  const rows = part ? table[part] : rowsOf(table);
  const row = rowIn(rows);
  return row < 0 ? undefined : { row: part ? row : 0, column: rows[row].indexOf(cell), part };
}

export function addColumn(table: ReportTable, at = columnsOf(table)): void {
  for (const row of rowsOf(table)) row.splice(at, 0, {});
}

const MOST_COLUMNS = 100;

/** How many columns a control takes, where it has so many to its right. */
export const spanOf = (control?: ReportControl): number =>
  Math.min(Math.max(Math.trunc(Number(control?.properties.values().span)) || 1, 1), MOST_COLUMNS);

const USUAL_WIDTH = 100;

/** How wide the columns are printed: as many as are in use, and one at least. */
export function columnWidths(table: ReportTable): number[] {
  const { header, body, footer } = table;
  const lines = rowsOf(table);
  const ends = lines.flatMap((cells) => cells.map(({ control }, i) => (control ? i + spanOf(control) : 0)));
  return Array.from({ length: Math.max(1, ...ends) }, (_, column) => {
    const controls = [...header, ...body, ...footer].map((cells) => cells[column]?.control).filter((one) => spanOf(one) === 1);
    return Math.max(...controls.map((one) => Number(one?.properties.values().width) || 0)) || USUAL_WIDTH;
  });
}

/** Whether a label can be put there without the loss of another one, and is printed: none to its left reaches over the place. */
export const isFree = (row: TableRow | undefined, column: number): boolean =>
  !row?.some(({ control }, i) => control && i <= column && i + spanOf(control) > column);

/** In place of the last one stands an empty one. */
export function removeColumn(table: ReportTable, at: number): void {
  for (const row of rowsOf(table)) row.splice(at, 1);
  if (!columnsOf(table)) addColumn(table);
}

export function addRow(table: ReportTable, part: PartName, at = table[part].length): TableRow {
  const row = newRow(columnsOf(table));
  table[part].splice(at, 0, row);
  return row;
}

/** Each part keeps its last row. */
export function removeRow(table: ReportTable, part: PartName, at: number): void {
  if (table[part].length > 1) table[part].splice(at, 1);
}

export function swapCells(one: Cell, other: Cell): void {
  [one.control, other.control] = [other.control, one.control];
}

/** The cell at a place, with the rows and columns that it takes. */
export function cellAt(table: ReportTable, part: PartName, row: number, column: number): Cell {
  while (table[part].length <= row) addRow(table, part);
  while (columnsOf(table) <= column) addColumn(table);
  return table[part][row][column];
}

// Groups

let lastKey = 0;

export const newGroup = (columns: number): Group => ({ key: ++lastKey, values: {}, header: newRow(columns), footer: newRow(columns) });

/** The table's property `groups`, as its editor gets it. */
export const groupRecords = (groups: readonly Group[]): Record<string, unknown>[] =>
  groups.map(({ key, values }) => ({ ...values, row: key }));

/**
 * Follows the table's property `groups` once that has changed: each group takes its rows along. Records that come from another table, as one
 * value for several tables, mean the groups in the same places.
 */
export function arrangeGroups({ properties, table }: ReportControl): void {
  if (!table) return;
  const given = properties.values().groups;
  const records = Array.isArray(given) ? (given as Record<string, unknown>[]) : [];
  const own = records.map(({ row }) => table.groups.find(({ key }) => key === row));
  const inPlace = (i: number): Group | undefined => {
    const group = table.groups[i];
    return records[i].row === undefined || own.includes(group) ? undefined : group;
  };
  table.groups = records.map(({ row: _, ...values }, i) => ({ ...(own[i] ?? inPlace(i) ?? newGroup(columnsOf(table))), values }));
  const property = properties.rows.find(({ name }) => name === 'groups');
  if (property) property.value = groupRecords(table.groups);
}
