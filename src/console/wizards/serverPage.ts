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
const listed = (list = ''): string[] => list.split(',').filter(Boolean);

/** Remote names have one dot, which stands before the command. */
export const commandName = (table: string): string => table.replace(/\./g, '_');

/** What is ticked, and what ties the table to those above and below it: without these columns no row would know where it belongs. */
function columnsRead({ columns, relation, details = [] }: PickedTable): string[] {
  const ties = [relation?.detail, ...details.map((detail) => detail.relation?.master)].flatMap(listed);
  return names(columns.filter(({ id, checked }) => checked || ties.includes(id)));
}

/** The controls of one table; a detail hangs on its master. */
export function tableControls(table: PickedTable, master?: PickedTable): Control[] {
  const { columns, relation } = table;
  const id = commandName(table.id);
  const keys = names(columns.filter(({ key }) => key)).join(',');
  const tie = master && {
    id: `tds${id}`,
    masterCommand: commandName(master.id),
    detailCommand: id,
    masterColumns: relation?.master,
    detailColumns: relation?.detail,
    type: 'tarndatasource',
  };
  const commandText = `SELECT ${columnsRead(table).map(nameInSql).join(',')} FROM ${nameInSql(table.id)}`;
  return [
    { id, commandText, keys, type: 'tarncommand' },
    { id: `uc${id}`, tarncommand: id, type: 'updatecomponent' },
    ...(tie ? [tie] : []),
  ];
}

export const moduleControls = (tables: readonly PickedTable[], master?: PickedTable): Control[] =>
  tables.flatMap((table) => [...tableControls(table, master), ...moduleControls(table.details ?? [], table)]);

/** Details mostly have the key of their master under the same names. */
export function usualRelation(master: readonly TableColumn[], detail: readonly TableColumn[]): { master: string; detail: string } {
  const keys = master.filter(({ key }) => key);
  const sameAs = ({ id }: TableColumn): TableColumn | undefined => detail.find((one) => one.id.toLowerCase() === id.toLowerCase());
  const pairs = keys.flatMap((key): [TableColumn, TableColumn][] => {
    const same = sameAs(key);
    return same ? [[key, same]] : [];
  });
  if (!pairs.length) pairs.push([keys[0] ?? master[0], detail[0]]);
  return { master: names(pairs.map(([one]) => one)).join(','), detail: names(pairs.map(([, one]) => one)).join(',') };
}

/** Two tables are tied by pairs of columns. */
export const isTie = ({ master, detail }: NonNullable<PickedTable['relation']> = {}): boolean =>
  listed(master).length > 0 && listed(master).length === listed(detail).length;

export type Fault = readonly ['columns' | 'key' | 'relation', ...names: string[]];

/** What keeps the tables from being a module: the first fault, and whose it is. */
export function faultIn(tables: readonly PickedTable[], master?: PickedTable): Fault | undefined {
  for (const table of tables) {
    const { id, columns, relation, details = [] } = table;
    const strange = columns.find(({ id, key }) => key && id.includes(',')); // keys are listed with commas between them
    if (!columns.some(({ checked }) => checked)) return ['columns', id];
    if (strange) return ['key', strange.id];
    if (master && !isTie(relation)) return ['relation', master.id, id];
    const below = faultIn(details, table);
    if (below) return below;
  }
  return undefined;
}
