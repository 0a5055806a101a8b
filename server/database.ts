// The embedded database: one engine in memory, written to its file after every change.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Database as Engine, SqlValue } from 'sql.js';
import { localTime } from './clock.ts';
import { commands, views } from './data/commands.ts';
import { hiddenTables, secrets, systemTables } from './data/places.ts';
import { sampleTables } from './data/sample.ts';
import { engineOf, engineWith, loadEngine } from './engine.ts';
import { hashPassword } from './passwords.ts';
import { Refusal, unwritten } from './refusal.ts';

export type Row = Record<string, SqlValue>;
export type ColumnType = 'text' | 'integer' | 'number' | 'datetime';

const sqlTypes: Record<ColumnType, string> = { text: 'TEXT', integer: 'INTEGER', number: 'REAL', datetime: 'DATETIME_TEXT' };
/** The type of a column that was declared in the usual words: "char(10)", "int", "decimal(10,2)", "datetime". */
export function columnType(declared: string): ColumnType {
  if (/^(small)?date|^timestamp/i.test(declared)) return 'datetime';
  if (/int|^bit|^bool/i.test(declared)) return 'integer';
  return /^(real|float|double|dec|num|(small)?money)/i.test(declared) ? 'number' : 'text';
}

export const quoted = (name: string): string => `"${name.replace(/"/g, '""')}"`;

/** "2026/3/4", "20260304" or "2026-03-04T10:00:00.000Z" as the text that datetime columns hold; undefined when it is no date. */
export function storedDate(text: string): string | undefined {
  if (/Z$|[+-]\d\d:\d\d$/.test(text) && !Number.isNaN(Date.parse(text))) return localTime(new Date(text));
  const parts =
    /^(\d{4})([-/])(\d\d?)\2(\d\d?)(?:[T ](\d\d?):(\d\d)(?::(\d\d)(?:\.\d+)?)?)?$/.exec(text) ?? /^(\d{4})()(\d\d)(\d\d)$/.exec(text);
  if (!parts) return undefined;
  const [year, month, day, hour, minute, second] = [1, 3, 4, 5, 6, 7].map((i) => (parts[i] ?? '0').padStart(2, '0'));
  const stored = `${year}-${month}-${day}T${hour}:${minute}:${second}`;
  return Number.isNaN(Date.parse(`${stored}Z`)) || new Date(`${stored}Z`).getUTCDate() !== Number(day) ? undefined : stored;
}

interface SampleItem {
  create: string;
  fields?: [string, ColumnType][];
  rows?: SqlValue[][];
}
type Sample = Map<string, SampleItem>;

/** The sample tables and views, each with the statement that makes it. */
function sampleItems(): Sample {
  const tables = Object.entries(sampleTables()).map(([name, { columns, rows }]): [string, SampleItem] => {
    const fields = columns.split(',').map((column) => column.trim().split(' ') as [string, ColumnType]);
    const list = fields.map(([field, type]) => `${quoted(field)} ${sqlTypes[type]}`).join(', ');
    return [name, { create: `CREATE TABLE ${quoted(name)} (${list})`, fields, rows }];
  });
  const more = Object.entries(views).map(([name, text]): [string, SampleItem] => [
    name,
    { create: `CREATE VIEW ${quoted(name)} AS ${text}` },
  ]);
  return new Map([...tables, ...more]);
}

/** A column as its table declares it. */
interface Declared {
  name: string;
  type: string;
  required: number;
}

/** As it stands in the statement that makes its table: outside quotes the engine knows no type such as "nvarchar(max)". */
export const declaration = ({ name, type, required }: { name: string; type: string; required: unknown }): string =>
  `${quoted(name)} ${type && quoted(type)}${required ? ' NOT NULL' : ''}`;

const named = (columns: readonly Declared[], name: string): Declared | undefined =>
  columns.find((column) => column.name.toUpperCase() === name.toUpperCase());

/** The columns of the sample's table as people have changed them, and those that they have added. */
function joined(now: readonly Declared[], standing: readonly Declared[], former: readonly Declared[]): Declared[] {
  const isOwn = (column: Declared): boolean => JSON.stringify(column) !== JSON.stringify(named(former, column.name));
  const own = standing.filter(isOwn);
  return [
    ...now.map((column) => ({ ...column, ...named(own, column.name), name: column.name })),
    ...own.filter(({ name }) => !named(now, name)),
  ];
}

const keysInSample = (table: string): string[] => commands.find((one) => one.table === table && !one.sums)?.keys ?? [];

/** The databases that the console offers: the first is the system's own, with the sample data. */
export async function openDatabases(file?: string): Promise<Map<string, Database>> {
  const system = await Database.open(file);
  const opened = new Map<string, Database>();
  for (const { NAME, FILE } of system.all(
    "SELECT NAME, FILE FROM CONNECTIONS WHERE SETTING IS NOT 'removed' ORDER BY SETTING = 'system' DESC",
  ))
    opened.set(`${NAME}`, FILE ? await system.another(`${FILE}`) : system);
  return opened;
}

/** Writes all that has changed, or undoes all of it: nobody is to take for stored what a new start would not find. */
export function saveAll(databases: Iterable<Database>): void {
  const changed = [...databases].filter((one) => one.isChanged);
  try {
    for (const one of changed) one.write();
    for (const one of changed) one.replace();
  } catch (error) {
    for (const one of changed) one.undo();
    throw unwritten(error);
  }
}

export class Database {
  private types = new Map<string, Map<string, ColumnType>>();
  private changed = false;

  private constructor(
    private standing: Engine | Refusal,
    private file?: string,
  ) {}

  /** A database that can't be read stops whoever asks for it, and nobody else. */
  private get engine(): Engine {
    if (this.standing instanceof Refusal) throw this.standing;
    return this.standing;
  }

  /** Opens the file, or makes it with this sample; without a file the data live in memory. */
  static async open(file?: string, sample = sampleItems()): Promise<Database> {
    await loadEngine();
    const database = new Database(file && existsSync(file) ? engineOf(file) : engineWith(), file);
    if (database.standing instanceof Refusal) return database;
    database.fill(sample);
    saveAll([database]);
    return database;
  }

  /** An empty one in a file beside this one, or what that file holds already. */
  another(name: string): Promise<Database> {
    return Database.open(this.file && join(dirname(this.file), `${name}.db`), new Map());
  }

  /** Another database in memory with the same content. */
  copy(): Database {
    return new Database(this.standing instanceof Refusal ? this.standing : engineWith(this.engine.export()));
  }

  /** The tables and views that are there, with their types and texts. */
  private present(): Map<string, Row> {
    const found = this.all("SELECT name, type, sql FROM sqlite_master WHERE type IN ('table', 'view')");
    return new Map(found.map((one) => [String(one.name), one]));
  }

  /** Makes what is new in the sample, or has changed there since this file was made. What developers have changed or dropped stays so. */
  private fill(sample: Sample): void {
    const present = this.present();
    const items = [...sample];
    if (!present.has('SAMPLE')) {
      this.run('CREATE TABLE SAMPLE (NAME TEXT PRIMARY KEY, CONTENT TEXT)');
      this.run('CREATE TABLE IF NOT EXISTS SERIES (NAME TEXT PRIMARY KEY, LAST INTEGER)');
      // a file from before the sample was remembered
      for (const [name] of items) if (present.has(name)) this.remember(name, present.get(name)?.sql);
    }
    const known = new Map(this.all('SELECT NAME, CONTENT FROM SAMPLE').map(({ NAME, CONTENT }) => [NAME, CONTENT]));
    this.make(items.filter(([name, { create }]) => (known.has(name) ? known.get(name) !== create : !present.has(name))));
  }

  /** Brings back the sample tables and views that are missing; those of the system itself are never gone. */
  addSample(): void {
    const kept = [...this.present().keys(), ...systemTables, ...hiddenTables];
    this.make([...sampleItems()].filter(([name]) => !kept.includes(name)));
  }

  private remember(name: string, text: SqlValue = null): void {
    this.run('INSERT OR REPLACE INTO SAMPLE (NAME, CONTENT) VALUES (?, ?)', [name, text]);
  }

  private make(items: [string, SampleItem][]): void {
    if (!items.length) return;
    const present = this.present();
    const known = new Map(this.all('SELECT NAME, CONTENT FROM SAMPLE').map(({ NAME, CONTENT }) => [NAME, CONTENT]));
    this.transaction(() => {
      for (const [name, item] of items) {
        const { type, sql: text } = present.get(name) ?? {};
        const isView = /^create view/i.test(item.create);
        this.remember(name, item.create);
        if (!type) this.makeNew(name, item);
        else if (!isView && type === 'table') this.remake(name, item, `${known.get(name)}`);
        else if (isView && text === known.get(name)) {
          this.run(`DROP VIEW ${quoted(name)}`);
          this.run(item.create);
        }
      }
    });
  }

  private makeNew(name: string, { create, fields = [], rows = [] }: SampleItem): void {
    this.run(create);
    if (rows.length) this.addRows(name, fields, rows);
    this.addKey(name, keysInSample(name));
  }

  private addKey(table: string, keys: readonly string[]): void {
    if (!keys.length) return;
    this.run(`CREATE UNIQUE INDEX IF NOT EXISTS ${quoted(`${table}_KEY`)} ON ${quoted(table)} (${keys.map(quoted).join(', ')})`);
  }

  private declared = (table: string): Declared[] =>
    this.all('SELECT name, type, "notnull" AS required FROM pragma_table_info(?)', [table]) as unknown as Declared[];

  /**
   * The sample's table has got other columns: its rows stay, users and pages and all, and take what they lack of the sample's. So do its key
   * and the columns that people have added or changed since the statement `known` made it.
   */
  private remake(table: string, item: SampleItem, known: string): void {
    const former = this.all(`SELECT * FROM ${quoted(table)}`);
    const keys = this.all('SELECT name FROM pragma_index_info(?)', [`${table}_KEY`]).map(({ name }) => `${name}`);
    const standing = this.declared(table);
    const drop = (): number => this.run(`DROP TABLE IF EXISTS ${quoted(table)}`);
    drop();
    const made = this.madeBy(known, table);
    drop();
    this.makeNew(table, item);
    const sample = this.all(`SELECT * FROM ${quoted(table)}`);
    const columns = joined(this.declared(table), standing, made);
    drop();
    const lines = columns.map(declaration);
    this.run(`CREATE TABLE ${quoted(table)} (${lines.join(', ')})`);
    this.addKey(table, keys.every((key) => named(columns, key)) ? keys : []);
    const nameNow = (name: string): string => named(columns, name)?.name ?? name;
    const rows = former.map((row) => Object.fromEntries(Object.entries(row).map(([name, value]) => [nameNow(name), value])));
    this.bringBack(table, columns, rows, sample);
  }

  /** The columns that a statement gives a table; none when it can't be run any more. */
  private madeBy(create: string, table: string): Declared[] {
    try {
      this.run(create);
      return this.declared(table);
    } catch {
      return [];
    }
  }

  private bringBack(table: string, columns: readonly Declared[], rows: readonly Row[], sample: readonly Row[]): void {
    const keys = keysInSample(table);
    const common = Object.keys(sample[0] ?? {}).filter((name) => name in (rows[0] ?? {}));
    const known = keys.length && keys.every((key) => common.includes(key)) ? keys : common;
    const nameOf = (row: Row): string => JSON.stringify(known.map((name) => row[name]));
    const lacked = new Map(sample.map((row) => [nameOf(row), row]));
    for (const row of rows) {
      const whole: Row = { ...lacked.get(nameOf(row)), ...row };
      const values = columns.map(({ name }) => whole[name] ?? null);
      this.run(`INSERT INTO ${quoted(table)} VALUES (${values.map(() => '?').join(', ')})`, values);
    }
  }

  private addRows(table: string, fields: [string, ColumnType][], rows: SqlValue[][]): void {
    const password = fields.findIndex(([name]) => name === 'PASSWORD');
    const statement = this.engine.prepare(`INSERT INTO ${quoted(table)} VALUES (${fields.map(() => '?').join(', ')})`);
    for (const row of rows) {
      if (row.length > fields.length)
        throw new Error(`Sample data: a row of ${table} has ${row.length} values for ${fields.length} columns`);
      const values = fields.map(([, type], i) => (type === 'datetime' && row[i] ? (storedDate(String(row[i])) ?? null) : (row[i] ?? null)));
      if (password >= 0) values[password] = hashPassword(String(values[password]));
      statement.run(values);
    }
    statement.free();
  }

  all(text: string, values: SqlValue[] = []): Row[] {
    return this.query(text, values).rows;
  }

  /** Reads while there are no secrets: what developers and pages ask may reach any table, by ways that nobody can list. It changes nothing. */
  withoutSecrets<T>(read: () => T): T {
    this.engine.run('SAVEPOINT LOOK');
    try {
      for (const [table, columns = []] of Object.entries(secrets)) {
        const there = columns.filter((column) => this.columns(table).has(column));
        if (there.length) this.engine.run(`UPDATE ${table} SET ${there.map((column) => `${column} = NULL`).join(', ')}`);
      }
      return read();
    } finally {
      this.engine.run('ROLLBACK TO LOOK');
      this.engine.run('RELEASE LOOK');
    }
  }

  /** What a typed query gives to look at, with the names of its columns. */
  look = (text: string, values: SqlValue[] = []): { names: string[]; rows: Row[] } => this.withoutSecrets(() => this.query(text, values));

  private query(text: string, values: SqlValue[]): { names: string[]; rows: Row[] } {
    const statement = this.engine.prepare(text);
    try {
      statement.bind(values);
      const names = statement.getColumnNames();
      const rows: Row[] = [];
      while (statement.step()) {
        const values = statement.get();
        rows.push(Object.fromEntries(names.map((name, i) => [name, values[i]])));
      }
      return { names, rows };
    } finally {
      statement.free();
    }
  }

  /** Runs a change and answers the number of rows that it touched. */
  run(text: string, values: SqlValue[] = []): number {
    try {
      this.engine.run(text, values);
    } catch (error) {
      const [, table, column] = /^NOT NULL constraint failed: (.+?)\.(.+)/.exec((error as Error).message) ?? [];
      throw column ? new Refusal(`"${column}" of ${table} needs a value.`) : error;
    }
    const rows = this.engine.getRowsModified();
    if (rows || !/^\s*(insert|update|delete)\b/i.test(text)) this.changed = true;
    if (/^\s*(create|alter|drop)\b/i.test(text)) this.types.clear();
    return rows;
  }

  /** Does all of it or nothing, also as a part of another one. */
  transaction<T>(work: () => T): T {
    this.engine.run('SAVEPOINT WORK');
    try {
      const result = work();
      this.engine.run('RELEASE WORK');
      return result;
    } catch (error) {
      this.engine.run('ROLLBACK TO WORK');
      this.engine.run('RELEASE WORK');
      this.types.clear();
      throw error;
    }
  }

  /** The columns of a table or view in their order. */
  columns(table: string): Map<string, ColumnType> {
    let types = this.types.get(table);
    if (!types) {
      const found = this.all('SELECT name, type FROM pragma_table_info(?)', [table]);
      types = new Map(found.map(({ name, type }) => [String(name), columnType(String(type))]));
      this.types.set(table, types);
    }
    return types;
  }

  /** A view of a typed statement: its rows are read as those of a table are. */
  view(text: string): string {
    const name = `VIEW_${createHash('sha1').update(text).digest('hex')}`;
    this.engine.run(`CREATE TEMP VIEW IF NOT EXISTS ${name} AS ${text}`);
    this.columns(name); // only this finds a table that is missing
    return name;
  }

  get isChanged(): boolean {
    return this.changed && !!this.file;
  }

  /** Writes the content beside its file, so that a broken write never costs the data. */
  write(): void {
    mkdirSync(dirname(`${this.file}`), { recursive: true });
    writeFileSync(`${this.file}.new`, this.engine.export());
  }

  /** What has been written takes the place of the file. */
  replace(): void {
    renameSync(`${this.file}.new`, `${this.file}`);
    this.changed = false;
  }

  /** Goes back to what the file holds. */
  undo(): void {
    rmSync(`${this.file}.new`, { force: true });
    if (!existsSync(`${this.file}`)) return;
    this.engine.close();
    this.standing = engineOf(`${this.file}`);
    this.types.clear();
    this.changed = false;
  }

  close(): void {
    if (this.standing instanceof Refusal) return;
    saveAll([this]);
    this.engine.close();
  }
}
