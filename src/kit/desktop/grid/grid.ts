// One grid on the page: its tables, its options, its rows, and how its parts reach each other.
import $ from 'jquery';
import type { FieldPort } from '../../../data/recordform/filled';
import type { Row } from '../../../data/records';
import type { RowSet } from '../../../data/rowset';
import { contextOf, guard } from '../../control/registry';
import type { Slices } from '../../slices';
import type { Lock } from '../lock';
import type { GridColumn, GridEditor, GridOptions, GridSteps } from './types';

export interface Column extends GridColumn {
  width: number;
  /** Its options as the page has written them: whoever looks at the page finds them at its title. */
  markup?: string | null;
}

/** The editor inside one cell of the row in edit, behind the same port as a form's field. */
export interface CellEditor extends Omit<FieldPort, 'lock'> {
  column: Column;
  cell: HTMLTableCellElement;
  element: JQuery;
  type: GridEditor;
  /** Whether the user has typed in it, be it the same text once more. */
  isTyped(): boolean;
}

/**
 * Its user is in it; or he has gone on, and it closes as soon as it has what it waits for; or that has proved it wrong, and it stays until he
 * comes back.
 */
export type Phase = 'open' | 'closing' | 'wrong';

export interface Edit {
  readonly row: Row;
  phase: Phase;
  /** The row was added for this edit: a user who gives the edit up does not want the row. */
  readonly isNew: boolean;
  /** It was added for a user who enters one row after the other: when he leaves it as it is, it goes. */
  isOffered?: boolean;
  cells: CellEditor[];
  /** One in each part. */
  readonly lines: readonly HTMLTableRowElement[];
  lock?: Lock;
  /** While it closes: ends with the next answer, when it may have closed. */
  answer?: Promise<void>;
  /** Takes back what its user has changed since he came back to it. */
  undo?(): void;
}

/** A table with some of the columns: the frozen ones, or the others. */
export interface Part {
  table: HTMLTableElement;
  head: HTMLTableSectionElement;
  foot: HTMLTableSectionElement;
  columns: Column[];
}

export interface Grid {
  /** The element that the grid was started on: the table that scrolls. */
  readonly element: HTMLTableElement;
  readonly options: GridOptions;
  set: RowSet<GridOptions>;
  /** Everything that belongs to it, and within it what scrolls. */
  readonly box: HTMLElement;
  readonly view: HTMLElement;
  /** From left to right; a grid without frozen columns has one. */
  parts: Part[];
  /** The rows on screen: those of a former set until new ones have come. */
  shown: Row[];
  selected: Set<Row>;
  ticked: Set<Row>;
  /** The edit that counts: its user's, or for the length of a call one that is closing. */
  edit?: Edit;
  /** All of them, in the order in which they were left. */
  edits: readonly Edit[];
  /** This row's edit was refused under the user's hands: until he leaves it, keys do there what they would have done in its editors. */
  barred?: Row;
  /** Rows may still be on their way into a long list. */
  pending?: Slices;
  footer: Row[];
}

export const grids = new WeakMap<Element, Grid>();

export const gridsOf = (set: JQuery): Grid[] => set.get().flatMap((element) => grids.get(element) ?? []);

/** Runs a handler of the page with the grid as its context; one that throws is reported and gives nothing. */
export function handle(grid: Grid, name: string, ...given: unknown[]): unknown {
  const handler = grid.options[name];
  if (typeof handler !== 'function') return undefined;
  return guard(`datagrid ${name}`, grid.element, () => handler.apply(contextOf(grid.element), given), undefined);
}

/** Tells a family of one of its moments; a family that has nothing to do there answers nothing. */
export function tell<K extends keyof GridSteps>(
  { element, options }: Grid,
  name: K,
  ...given: Parameters<GridSteps[K]>
): ReturnType<GridSteps[K]> | undefined {
  const step = options.steps?.[name] as ((this: JQuery, ...given: unknown[]) => ReturnType<GridSteps[K]>) | undefined;
  return step?.call($(element), ...given);
}

export const columnsOf = ({ parts }: Grid): Column[] => parts.flatMap(({ columns }) => columns);
export const columnOf = (grid: Grid, field?: string): Column | undefined => columnsOf(grid).find((column) => column.field === field);

const headRows = ({ head }: Part): number => head.rows.length;

/** The lines of a row, one in each part, also of a long list that is still filling. */
export function linesOf(grid: Grid, index: number): HTMLTableRowElement[] {
  if (index < 0 || index >= grid.set.rows.length) return [];
  grid.pending?.upTo(index + 1);
  return grid.parts.flatMap((part) => part.table.rows[headRows(part) + index] ?? []);
}

/** The position of the row that an element stands in; -1 outside the rows. */
export function indexAt(grid: Grid, target: Element): number {
  const line = target.closest('tr');
  const part = grid.parts.find(({ table }) => line?.parentElement?.parentElement === table);
  return part && line?.parentElement?.tagName === 'TBODY' ? line.rowIndex - headRows(part) : -1;
}

/** The cell of a column in a row; at -1 its title. */
export function cellIn(grid: Grid, index: number, column: Column | undefined): HTMLTableCellElement | undefined {
  const at = grid.parts.findIndex(({ columns }) => !!column && columns.includes(column));
  const line = index < 0 ? grid.parts[at]?.head.rows[0] : linesOf(grid, index)[at];
  return line?.cells[grid.parts[at].columns.indexOf(column as Column)];
}

/** The cells that show a field: several columns may, each in its own way. */
export const cellsAt = (grid: Grid, index: number, field: string): HTMLTableCellElement[] =>
  columnsOf(grid).flatMap((column) => (column.field === field && cellIn(grid, index, column)) || []);

/** The column of the cell that an element stands in. */
export function columnAt(grid: Grid, target: Element): Column | undefined {
  const cell = target.closest<HTMLTableCellElement>('td, th');
  return grid.parts.find(({ table }) => cell && table.contains(cell))?.columns[cell?.cellIndex ?? -1];
}

/** An element that a page names by what finds it. */
export const found = (named: unknown): JQuery => $((named ?? []) as string);
