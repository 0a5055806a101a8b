// The definitions of columns: captions, order, defaults and editors that pages made by the console begin with.
import type { Database, Row } from '../database.ts';
import { readChangeSets } from '../dataset.ts';
import type { Modes } from './call.ts';
import { columnsOf, isThere, usualEditor } from './columns.ts';
import { readRows, rowsToEdit, saveRows } from './rows.ts';
import { definedTables } from './tree.ts';

const TABLE = 'COLDEF';

const captions = [1, 2, 3, 4, 5, 6].map((language) => `CAPTION${language} TEXT`).join(', ');

export function ensureDefinitions(data: Database): void {
  if (isThere(data, TABLE)) return;
  data.run(`CREATE TABLE ${TABLE} (TABLE_NAME TEXT, FIELD_NAME TEXT, IS_KEY TEXT, CAPTION TEXT, SEQ INTEGER, DEFAULT_VALUE TEXT,
    CHECK_NULL TEXT, FIELD_LENGTH INTEGER, NEEDBOX TEXT, QUERYMODE TEXT, ${captions})`);
  data.run(`CREATE UNIQUE INDEX ${TABLE}_KEY ON ${TABLE} (TABLE_NAME, FIELD_NAME)`);
}

/** The definitions of a table's columns in their order; none for a table that has none. */
export const definitionsOf = (data: Database, table: string): Row[] =>
  isThere(data, TABLE) ? readRows(data, TABLE, { where: ['TABLE_NAME', table], order: 'SEQ' }).rows : [];

/** What a column's declaration tells of it. The server numbers whole-number keys itself. */
function drafted(data: Database, table: string): Row[] {
  const types = data.columns(table);
  return columnsOf(data, table).map(({ name, type, required, isKey }, i) => ({
    TABLE_NAME: table,
    FIELD_NAME: name,
    IS_KEY: isKey ? 'Y' : 'N',
    CAPTION: name,
    SEQ: i + 1,
    CHECK_NULL: (required || isKey) && !(isKey && types.get(name) === 'integer') ? 'Y' : 'N',
    FIELD_LENGTH: /char\((\d+)\)/i.exec(type)?.[1] ?? null,
    NEEDBOX: usualEditor(type),
    QUERYMODE: isKey ? 'Normal' : 'None',
  }));
}

export const coldef: Modes = {
  load({ data, fields }) {
    const { TABLE_NAME = '' } = fields.json<Row>('parentRow', {});
    return isThere(data, TABLE) ? rowsToEdit(data, TABLE, { where: ['TABLE_NAME', TABLE_NAME], order: 'SEQ' }).rows : [];
  },
  /** The tables that have some. */
  tables: ({ data }) => definedTables(data).map((TABLE_NAME) => ({ TABLE_NAME })),
  save({ data, fields }) {
    ensureDefinitions(data);
    for (const changes of readChangeSets(fields.json('datas', []), 'table')) saveRows(data, { ...changes, table: TABLE });
    return [];
  },
  /** Columns that are defined already stay as they are. */
  add({ data, fields }) {
    ensureDefinitions(data);
    const table = fields.get('table');
    const known = definitionsOf(data, table).map(({ FIELD_NAME }) => FIELD_NAME);
    const inserted = drafted(data, table).filter(({ FIELD_NAME }) => !known.includes(FIELD_NAME));
    saveRows(data, { table: TABLE, inserted, updated: [], deleted: [] });
  },
  remove({ data, fields }) {
    ensureDefinitions(data);
    data.run(`DELETE FROM ${TABLE} WHERE TABLE_NAME = ?`, [fields.get('table')]);
  },
};
