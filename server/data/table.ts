// One table of sample data: its columns with their types, and its rows in the same order.
export type Value = string | number | null;
export interface Table {
  columns: string;
  rows: Value[][];
}
