// A report as its designer holds it, and as it is stored.
import type { PropertyRow } from '../properties/rows';
import type { StoredProperties } from '../properties/stored';

export type BandName = 'header' | 'body' | 'footer';
export const BANDS: readonly BandName[] = ['header', 'body', 'footer'];

export interface Report {
  properties: StoredProperties;
  /** In the order in which their controls were placed. */
  bands: Record<BandName, FreeControl[]>;
}

export interface ReportControl {
  type: string;
  /** Its rows are changed in place by whoever edits them. */
  properties: StoredProperties;
  /** What only a table has. */
  table?: ReportTable;
}

/** A control that stands by itself on a band, in points from the band's corner. */
export interface FreeControl extends ReportControl {
  left: number;
  top: number;
  /** As it was read, and what is written for that as long as nobody changes it. */
  former?: { item: StoredItem; written: string };
}

export interface Cell {
  control?: ReportControl;
}
export type TableRow = Cell[];

/** All rows have the same number of cells. */
export interface ReportTable {
  header: TableRow[];
  body: TableRow[];
  footer: TableRow[];
  /** The outermost first. */
  groups: Group[];
}

export interface Group {
  /** Its record in the table's property `groups` has this in the place of `row`: so a group keeps its rows wherever its record goes. */
  key: number;
  /** `field`, `showHeader`, `showFooter` and more. */
  values: Record<string, unknown>;
  /** Before the rows of the group, and after them. */
  header: TableRow;
  footer: TableRow;
}

// What the server keeps

/** A control on a band has `top` and `left`, one in a cell `row` and `column`. */
export interface StoredItem {
  id?: string;
  type?: string;
  top?: number;
  left?: number;
  row?: number;
  column?: number;
  [property: string]: unknown;
}

export interface StoredTable extends StoredItem {
  header: StoredItem[];
  body: StoredItem[];
  footer: StoredItem[];
  groups: StoredGroup[];
}

export interface StoredGroup {
  /** Several fields are joined by commas. */
  field?: string;
  showHeader?: boolean;
  showFooter?: boolean;
  /** What stands in the footer row, and in the header row. */
  row?: StoredItem[];
  header?: StoredItem[];
  [property: string]: unknown;
}

export interface StoredReport extends StoredItem {
  header: StoredItem[];
  body: StoredItem[];
  footer: StoredItem[];
}

export interface ReportDefinition {
  /** The report alone; nothing as long as it has not been designed. */
  controls: StoredItem[];
  /** For each kind of control the rows of its properties, with their defaults. */
  types?: Record<string, PropertyRow[] | undefined>;
}
