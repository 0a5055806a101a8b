// The embedded database: one engine in memory, written to its file after every change.
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import initSqlJs, { type Database as Engine, type SqlJsStatic, type SqlValue } from 'sql.js';
import { commands, views } from './data/commands.ts';
import { sampleTables } from './data/sample.ts';
import { hashPassword } from './passwords.ts';

export type Row = Record<string, SqlValue>;
export type ColumnType = 'text' | 'integer' | 'number' | 'datetime';

const sqlTypes: Record<ColumnType, string> = { text: 'TEXT', integer: 'INTEGER', number: 'REAL', datetime: 'DATETIME_TEXT' };
let sql: SqlJsStatic | undefined;

export const quoted = (name: string): string => `"${name.replace(/"/g, '""')}"`;

/** "2026/3/4", "20260304" or "2026-03-04T10:00:00.000Z" as the text that datetime columns hold; undefined when it is no date. */
export function storedDate(text: string): string | undefined {
  if (/Z$|[+-]\d\d:\d\d$/.test(text) && !Number.isNaN(Date.parse(text))) {
    const date = new Date(text);
    return new Date(date.getTime() - date.getTimezoneOffset() * 60000).toISOString().slice(0, 19);
  }
  const parts =
    /^(\d{4})([-/])(\d\d?)\2(\d\d?)(?:[T ](\d\d?):(\d\d)(?::(\d\d)(?:\.\d+)?)?)?$/.exec(text) ?? /^(\d{4})()(\d\d)(\d\d)$/.exec(text);
  if (!parts) return undefined;
  const [year, month, day, hour, minute, second] = [1, 3, 4, 5, 6, 7].map((i) => (parts[i] ?? '0').padStart(2, '0'));
  const stored = `${year}-${month}-${day}T${hour}:${minute}:${second}`;
  return Number.isNaN(Date.parse(`${stored}Z`)) || new Date(`${stored}Z`).getUTCDate() !== Number(day) ? undefined : stored;
}

export class Database {
  private types = new Map<string, Map<string, ColumnType>>();
  private changed = false;

  private constructor(
    private engine: Engine,
    private file?: string,
  ) {
    // the engine itself knows the letters of English alone; "ß" has no other case in databases
    engine.create_function('upper', (value) => value && `${value}`.replace(/[^ß]+/g, (letters) => letters.toUpperCase()));
  }

  /** Opens the file, or makes it with the sample data; without a file the data live in memory. */
  static async open(file?: string): Promise<Database> {
    sql ??= await initSqlJs();
    const found = file !== undefined && existsSync(file);
    const database = new Database(new sql.Database(found ? readFileSync(file) : undefined), file);
    database.fill();
    database.save();
    return database;
  }

  /** Another database in memory with the same content. */
  copy(): Database {
    if (!sql) throw new Error('No database is open');
    return new Database(new sql.Database(this.engine.export()));
  }

  /** Makes the tables that are missing or have got other columns since; all others keep their rows. */
  private fill(): void {
    const present = (table: string): string[] => this.all('SELECT name FROM pragma_table_info(?)', [table]).map(({ name }) => String(name));
    const missing = Object.entries(sampleTables()).flatMap(([table, { columns, rows }]) => {
      const fields = columns.split(',').map((column) => column.trim().split(' ') as [string, ColumnType]);
      return fields.map(([name]) => name).join() === present(table).join() ? [] : [{ table, fields, rows }];
    });
    if (missing.length) this.make(missing);
    for (const [name, text] of Object.entries(views)) {
      const sql = `CREATE VIEW ${quoted(name)} AS ${text}`;
      if (this.all('SELECT 1 FROM sqlite_master WHERE sql = ?', [sql]).length) continue;
      this.run(`DROP VIEW IF EXISTS ${quoted(name)}`);
      this.run(sql);
    }
  }

  private make(missing: { table: string; fields: [string, ColumnType][]; rows: SqlValue[][] }[]): void {
    this.transaction(() => {
      for (const { table, fields, rows } of missing) {
        this.run(`DROP TABLE IF EXISTS ${quoted(table)}`);
        const password = fields.findIndex(([name]) => name === 'PASSWORD');
        this.run(`CREATE TABLE ${quoted(table)} (${fields.map(([name, type]) => `${quoted(name)} ${sqlTypes[type]}`).join(', ')})`);
        const statement = this.engine.prepare(`INSERT INTO ${quoted(table)} VALUES (${fields.map(() => '?').join(', ')})`);
        for (const row of rows) {
          if (row.length > fields.length)
            throw new Error(`Sample data: a row of ${table} has ${row.length} values for ${fields.length} columns`);
          const values = fields.map(([, type], i) =>
            type === 'datetime' && row[i] ? (storedDate(String(row[i])) ?? null) : (row[i] ?? null),
          );
          if (password >= 0) values[password] = hashPassword(String(values[password]));
          statement.run(values);
        }
        statement.free();
      }
      for (const { table, keys } of commands.filter(({ sums }) => !sums))
        this.run(`CREATE UNIQUE INDEX IF NOT EXISTS ${quoted(`${table}_KEY`)} ON ${quoted(table)} (${keys.map(quoted).join(', ')})`);
      this.run('CREATE TABLE IF NOT EXISTS SERIES (NAME TEXT PRIMARY KEY, LAST INTEGER)');
    });
  }

  all(text: string, values: SqlValue[] = []): Row[] {
    const statement = this.engine.prepare(text);
    try {
      statement.bind(values);
      const names = statement.getColumnNames();
      const rows: Row[] = [];
      while (statement.step()) {
        const values = statement.get();
        rows.push(Object.fromEntries(names.map((name, i) => [name, values[i]])));
      }
      return rows;
    } finally {
      statement.free();
    }
  }

  /** Runs a change and answers the number of rows that it touched. */
  run(text: string, values: SqlValue[] = []): number {
    this.engine.run(text, values);
    this.changed = true;
    return this.engine.getRowsModified();
  }

  transaction<T>(work: () => T): T {
    this.engine.run('BEGIN');
    try {
      const result = work();
      this.engine.run('COMMIT');
      return result;
    } catch (error) {
      this.engine.run('ROLLBACK');
      throw error;
    }
  }

  /** The columns of a table in their order, with the types that the sample data declare. */
  columns(table: string): Map<string, ColumnType> {
    let types = this.types.get(table);
    if (!types) {
      const names = Object.entries(sqlTypes) as [ColumnType, string][];
      const found = this.all(`SELECT name, type FROM pragma_table_info(?)`, [table]);
      types = new Map(found.map(({ name, type }) => [String(name), names.find(([, sqlType]) => sqlType === type)?.[0] ?? 'text']));
      this.types.set(table, types);
    }
    return types;
  }

  /** Writes the file when something changed: to a new name first, so that a broken write never costs the data. */
  save(): void {
    if (!this.changed) return;
    this.changed = false;
    if (!this.file) return;
    mkdirSync(dirname(this.file), { recursive: true });
    writeFileSync(`${this.file}.new`, this.engine.export());
    renameSync(`${this.file}.new`, this.file);
  }

  close(): void {
    this.save();
    this.engine.close();
  }
}
