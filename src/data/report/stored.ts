// A report from its stored definition, and back. Members that no property row names stay as they are, and so does a control that nobody changes.
import { storedProperties } from '../properties/stored';
import { newTable, snap } from './controls';
import { addColumn, cellAt, columnsOf, groupRecords, newGroup, PARTS } from './tables';
import type {
  BANDS,
  FreeControl,
  Report,
  ReportControl,
  ReportDefinition,
  ReportTable,
  StoredGroup,
  StoredItem,
  StoredReport,
  TableRow,
} from './types';

type Types = NonNullable<ReportDefinition['types']>;

/**
 * Anything but an array counts as empty. The items themselves are not checked.
 */
const listIn = <T = StoredItem>(value: unknown): T[] => (Array.isArray(value) ? (value as T[]) : []);

/** No two in one cell: the later one goes on, downwards or to the right, to the next place that is free. */
export function apart<T extends StoredItem>(items: readonly T[], way: 'row' | 'column'): (T & { row: number; column: number })[] {
  // Two items at row 0, column 1 end in rows 0 and 1 by `row`, or in columns 1 and 2 by `column`.
  // A moved item takes its new cell, so one that comes later and belongs there has to move as
  // well.
  const taken = new Set<string>();
  return items.map((item) => {
    const place = { row: item.row ?? 0, column: item.column ?? 0 };
    const key = (): string => `${place.row} ${place.column}`;
    while (taken.has(key())) place[way]++;
    taken.add(key());
    return { ...item, ...place };
  });
}

function readGroup(table: ReportTable, { row, header, ...values }: StoredGroup, types: Types): void {
  const group = { ...newGroup(columnsOf(table)), values };
  // The group has to be in the table before its cells are filled: addColumn lengthens only rows
  // that the table has, and the loop below would not end without that.
  table.groups.push(group);
  const fill = (cells: TableRow, items: unknown): void => {
    // A group has one row for each of its ends, so a stored row number is dropped. Items from rows
    // 3 and 0 in the same column then stand side by side.
    for (const item of apart(
      listIn(items).map((one) => ({ ...one, row: 0 })),
      'column',
    )) {
      // A label in column 8 widens a table of 6 columns to 9, in all its rows.
      while (cells.length <= item.column) addColumn(table);
      cells[item.column].control = readControl(item, types);
    }
  };
  fill(group.footer, row);
  fill(group.header, header);
}

function readTable(
  { header, body, footer, groups, ...values }: StoredItem,
  rows: Types[string],
  types: Types,
): Omit<ReportControl, 'type'> {
  const table = newTable();
  const parts = { header, body, footer };
  for (const part of PARTS)
    for (const item of apart(listIn(parts[part]), 'row')) cellAt(table, part, item.row, item.column).control = readControl(item, types);
  for (const group of listIn<StoredGroup>(groups)) readGroup(table, group, types);
  // The property `groups` gets records with keys in place of the stored ones. The labels live in
  // `table.groups` alone, and arrangeGroups finds them by these keys.
  return { table, properties: storedProperties(rows ?? [], { ...values, groups: groupRecords(table.groups) }) };
}

/**
 * The place is no property: it is taken out here, and the writers add it from where the control
 * stands.
 */
function readControl({ type = '', top, left, row, column, ...values }: StoredItem, types: Types): ReportControl {
  const rows = types[type];
  return { type, ...(type === 'table' ? readTable(values, rows, types) : { properties: storedProperties(rows ?? [], values) }) };
}

function readFree(item: StoredItem, types: Types): FreeControl {
  // What is missing or no number becomes 0; the text '14' becomes 10.
  const [left, top] = [item.left, item.top].map((place) => snap(Number(place) || 0));
  const control: FreeControl = { ...readControl(item, types), left, top };
  // `former` is not set yet, so writeFree answers a newly built item here. That is what later
  // writes are compared with.
  control.former = { item, written: JSON.stringify(writeFree(control)) };
  return control;
}

export function readReport({ controls: [stored], types = {} }: ReportDefinition): Report {
  const read = (band: (typeof BANDS)[number]): FreeControl[] => listIn(stored?.[band]).map((item) => readFree(item, types));
  return {
    properties: storedProperties(types.report ?? [], stored),
    bands: { header: read('header'), body: read('body'), footer: read('footer') },
  };
}

/**
 * Empty cells are not written, so rows and columns that are empty at the end are gone after the
 * next reading.
 */
const writeCells = (rows: readonly TableRow[]): StoredItem[] =>
  rows.flatMap((cells, row) => cells.flatMap(({ control }, column) => (control ? [{ ...writeControl(control), row, column }] : [])));

export function writeControl({ type, properties, table }: ReportControl): StoredItem {
  const item = { ...properties.values(), type };
  if (!table) return item;
  const { header, body, footer, groups } = table;
  // These come after the properties and replace the records in `groups`. An edit of that property
  // is therefore written only once arrangeGroups has brought it into the table.
  return {
    ...item,
    ...{ header: writeCells(header), body: writeCells(body), footer: writeCells(footer) },
    groups: groups.map((group) => ({ ...group.values, row: writeCells([group.footer]), header: writeCells([group.header]) })),
  };
}

function writeFree({ left, top, former, ...control }: FreeControl): StoredItem {
  const item = { ...writeControl(control), top, left };
  // Moving a control or editing a value makes the texts differ, and then the grid's place is
  // written, such as 280 for a stored 285. Undoing the change brings the first item back.
  return former?.written === JSON.stringify(item) ? former.item : item;
}

/** Changes nothing in the report, and shares nothing with it that the report changes. */
export function writeReport({ properties, bands }: Report): { controls: StoredReport[] } {
  const write = (controls: readonly FreeControl[]): StoredItem[] => controls.map(writeFree);
  const { header, body, footer } = bands;
  // The bands follow the properties, so the present controls win over a member of the same name
  // among the values.
  return {
    controls: [{ ...properties.values(), type: 'report', header: write(header), body: write(body), footer: write(footer) }],
  };
}
