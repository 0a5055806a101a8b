// Views and stored procedures. The engine has no procedures: their texts are kept, and never run.
import { systemTables } from '../data/places.ts';
import { type Database, quoted } from '../database.ts';
import { Refusal } from '../refusal.ts';
import type { DesignCall, Modes } from './call.ts';
import { isThere } from './columns.ts';

const TABLE = 'PROCEDURES';

function ensure(data: Database): void {
  // Made at the first write, so whoever reads has to ask isThere first. NOCASE on the key makes
  // "Totals" and "TOTALS" the same procedure.
  if (!isThere(data, TABLE)) data.run(`CREATE TABLE ${TABLE} (NAME TEXT COLLATE NOCASE PRIMARY KEY, DEFINITION TEXT)`);
}

const viewsOf = (data: Database): string[] =>
  data.all(`SELECT name FROM sqlite_master WHERE type = 'view' ORDER BY name COLLATE NOCASE`).map(({ name }) => `${name}`);
const proceduresOf = (data: Database): string[] =>
  isThere(data, TABLE) ? data.all(`SELECT NAME FROM ${TABLE} ORDER BY NAME`).map(({ NAME }) => `${NAME}`) : [];

const nodes = (names: string[], iconCls: string): object[] => names.map((text) => ({ id: `node_view_${text}`, text, iconCls }));

/**
 * Looks among views first, then among procedures, and ignores case in both. saveViewSP calls it
 * just for the refusal when neither is found.
 */
const definitionOf = (data: Database, name: string): string => {
  const [view] = data.all(`SELECT sql FROM sqlite_master WHERE type = 'view' AND name = ? COLLATE NOCASE`, [name]);
  const [procedure] = isThere(data, TABLE) ? data.all(`SELECT DEFINITION FROM ${TABLE} WHERE NAME = ?`, [name]) : [];
  if (!view && !procedure) throw new Refusal(`There is no "${name}" any more.`);
  return `${(view ?? { sql: procedure.DEFINITION }).sql}`;
};

/**
 * Whatever is not a view counts as a procedure. Dropping a missing view fails, while deleting a
 * missing procedure does nothing.
 */
function remove(data: Database, type: string, name: string): void {
  if (type === 'view') data.run(`DROP VIEW ${quoted(name)}`);
  else data.run(`DELETE FROM ${TABLE} WHERE NAME = ?`, [name]);
}

/**
 * Both callers wrap this in a transaction, because a view is tried out only after it has been
 * created, and the trial may fail.
 */
function write({ data, fields }: DesignCall): void {
  const [type, name, param, sql] = ['ctype', 'name', 'param', 'sql'].map((field) => fields.get(field));
  if (!name.trim() || !sql.trim()) throw new Refusal('It needs a name and a text.');
  // An empty param is filtered out, so the name is followed directly by AS.
  const text = [quoted(name), param, 'AS', sql].filter(Boolean).join(' ');
  if (type === 'view') {
    data.run(`CREATE VIEW ${text}`);
    data.all(`SELECT * FROM ${quoted(name)} LIMIT 0`); // what it reads has to be there
  } else {
    ensure(data);
    data.run(`INSERT INTO ${TABLE} (NAME, DEFINITION) VALUES (?, ?)`, [name, `CREATE PROCEDURE ${text}`]);
  }
}

export const views: Modes = {
  view: ({ data }) => nodes(viewsOf(data), 'icon-table'),
  sp: ({ data }) => nodes(proceduresOf(data), 'icon-script'),
  systable: ({ data }) => systemTables.filter((name) => isThere(data, name)).map((text) => ({ id: text, text, iconCls: 'icon-table' })),
  getView: ({ data, fields }) => definitionOf(data, fields.get('name')),
  createViewSP(call) {
    // Procedures are rows and not objects of the database, so their names need a look of their
    // own, without regard to case.
    const name = call.fields.get('name');
    if (isThere(call.data, name) || proceduresOf(call.data).some((one) => one.toLowerCase() === name.toLowerCase()))
      throw new Refusal(`${name} exists already.`);
    call.data.transaction(() => write(call));
  },
  saveViewSP(call) {
    const { data, fields } = call;
    data.transaction(() => {
      // The order matters: first make sure that it still exists, then remove it, then write.
      // Writing first would meet the old name, which is still taken.
      definitionOf(data, fields.get('name'));
      remove(data, fields.get('ctype'), fields.get('name'));
      write(call);
    });
  },
  deleteViewSP: ({ data, fields }) => remove(data, fields.get('ctype'), fields.get('name')),
};
