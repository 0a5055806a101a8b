// A module as the wizard writes it: for each table the command that reads it, what saves its changes, and its tie to the table above it.
import { nameInSql } from '../../data/sqlText';
import type { Control } from '../definition';

export interface TableColumn {
  id: string;
  /** The command reads it. */
  checked?: boolean;
  key?: boolean;
}

/** A table and those whose rows belong to its rows. */
export interface PickedTable {
  id: string;
  columns: readonly TableColumn[];
  /** Of a detail: the columns by which it hangs on the table above, joined by commas. */
  relation?: { master?: string; detail?: string };
  details?: readonly PickedTable[];
}

const names = (columns: readonly TableColumn[]): string[] => columns.map(({ id }) => id);

/** The controls of one table; a detail hangs on its master. */
export function tableControls({ id, columns, relation }: PickedTable, master?: PickedTable): Control[] {
  const chosen = names(columns.filter(({ checked }) => checked)).map(nameInSql);
  const keys = names(columns.filter(({ key }) => key)).join(',');
  const tie = master && {
    id: `tds${id}`,
    masterCommand: master.id,
    detailCommand: id,
    masterColumns: relation?.master,
    detailColumns: relation?.detail,
    type: 'tarndatasource',
  };
  return [
    { id, commandText: `SELECT ${chosen.join(',')} FROM ${nameInSql(id)}`, keys, type: 'tarncommand' },
    { id: `uc${id}`, tarncommand: id, type: 'updatecomponent' },
    ...(tie ? [tie] : []),
  ];
}

export const moduleControls = (tables: readonly PickedTable[], master?: PickedTable): Control[] =>
  tables.flatMap((table) => [...tableControls(table, master), ...moduleControls(table.details ?? [], table)]);

/** The first table from which nothing would be read. */
export function tableWithoutColumns(tables: readonly PickedTable[]): string | undefined {
  for (const { id, columns, details = [] } of tables) {
    const found = columns.some(({ checked }) => checked) ? tableWithoutColumns(details) : id;
    if (found !== undefined) return found;
  }
  return undefined;
}
