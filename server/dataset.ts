// Reads, saves and locks the rows of commands. Both wire dialects stand on this.
import type { SqlValue } from 'sql.js';
import { asText, isEmpty } from '../src/data/values.ts';
import { type Columns, type Condition, readCondition } from './conditions.ts';
import { type Command, commands, findCommand } from './data/commands.ts';
import { type ColumnType, type Database, quoted, type Row, storedDate } from './database.ts';
import { knownCommands } from './design/modules.ts';
import type { Holder, Locks } from './locks.ts';
import { Refusal, wrongRequest } from './refusal.ts';
import { fromTable, inTable, sourceOf, storedName, toTable } from './stored.ts';

export interface Query {
  where?: Condition[];
  /** A detail's master: the parent command and its row. */
  parent?: { command: string; row: Row };
  page?: number;
  /** Rows of a page; below 1 for all. */
  rows?: number;
  sort?: string;
  order?: string;
  totals?: Record<string, string>;
}
export interface Result {
  rows: Row[];
  total: number;
  keys: string;
  relationKeys: string;
  footer?: Row[];
}
export interface ChangeSet {
  table: string;
  inserted: Row[];
  updated: Row[];
  deleted: Row[];
}

const totalKinds = ['sum', 'max', 'min', 'avg', 'count'];

export function commandOf(module: string, name: string): Command {
  const command = findCommand(module, name);
  if (command) return command;
  const known = knownCommands();
  const made = known.find((one) => one.module === module && one.command === name);
  if (made) return made;
  const near = known.find((one) => `${one.module}.${one.command}`.toLowerCase() === `${module}.${name}`.toLowerCase());
  throw new Refusal(`There is no command "${module}.${name}"${near ? `, but "${near.module}.${near.command}"` : ''}.`);
}

function refuseReadOnly({ command, readOnly, sums }: Command): void {
  if (readOnly || sums) throw new Refusal(`The rows of ${command} are for reading alone.`);
}

const all = (conditions: Condition[]): Condition => ({
  sql: conditions.map(({ sql }) => `(${sql})`).join(' AND ') || '1 = 1',
  values: conditions.flatMap(({ values }) => values),
});

function summed({ table, keys }: Command, sums: readonly string[], where: Condition): string {
  const [groups, totals] = [
    keys.map(quoted).join(', '),
    sums
      .map(quoted)
      .map((name) => `ROUND(SUM(${name}), 2) AS ${name}`)
      .join(', '),
  ];
  return `(SELECT ${groups}, ${totals} FROM ${quoted(table)} WHERE ${where.sql} GROUP BY ${groups})`;
}

const isBlank = (value: unknown): boolean => asText(value).trim() === '';
/** As people and programs write numbers: "0x10" is none. */
const DECIMAL = /^[-+]?(\d+\.?\d*|\.\d+)(e[-+]?\d+)?$/i;

function numberIn(value: unknown): number | undefined {
  const number = typeof value === 'string' && !DECIMAL.test(value.trim()) ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : undefined;
}

/** What the columns that hold no text take, and how; nothing for a value that is none. */
const TAKEN: Record<Exclude<ColumnType, 'text'>, [kind: string, read: (value: unknown) => SqlValue | undefined]> = {
  integer: ['a number', numberIn],
  number: ['a number', numberIn],
  datetime: ['a date', (value) => storedDate(String(value))],
};

/** A value that was sent, as a column of this type holds it; `place` names that in a refusal. */
export function storedValue(value: unknown, type: ColumnType, place: string): SqlValue {
  if (value !== null && typeof value === 'object') throw new Refusal(`${place} holds no plain value.`);
  if (value === null || value === undefined) return null;
  if (type === 'text') return String(value);
  if (isBlank(value)) return null;
  const [kind, read] = TAKEN[type];
  const stored = read(value);
  if (stored === undefined) throw new Refusal(`${place} takes ${kind}, not "${value}".`);
  return stored;
}

export class Dataset {
  constructor(
    readonly data: Database,
    readonly locks: Locks,
    /** In place of those that pages can name. */
    private readonly own?: readonly Command[],
  ) {}

  private commandNamed = (module: string, name: string): Command =>
    this.own?.find(({ command }) => command === name) ?? commandOf(module, name);

  columns(command: Command): Columns {
    const types = this.data.columns(sourceOf(command));
    return command.columns ? new Map(command.columns.map((name) => [name, types.get(name) ?? 'text'])) : types;
  }

  /** Also those that only come with the rows. */
  readColumns(command: Command): Columns {
    return new Map([...this.columns(command), ...Object.keys(command.texts ?? {}).map((name) => [name, 'text'] as const)]);
  }

  /** The columns of its rows; a condition can also name others of the table that they are the sums of. */
  rowColumns(command: Command): Columns {
    const all = this.readColumns(command);
    return command.sums ? new Map([...command.keys, ...command.sums].map((name) => [name, all.get(name) ?? 'text'])) : all;
  }

  condition(command: Command, text: string): Condition[] {
    const condition = readCondition(text, this.readColumns(command), (name) => {
      const isMeant = (known: string): boolean => known.toUpperCase() === name.toUpperCase();
      const found =
        commands.find((one) => isMeant(one.command) || isMeant(one.table)) ?? knownCommands().find((one) => isMeant(one.command));
      return found && { table: sourceOf(found), columns: this.columns(found) };
    });
    return condition ? [condition] : [];
  }

  /** The column with this name; a name in other letters is refused, as the real server would not find it either. */
  private column(command: Command, name: string): string {
    const names = [...this.readColumns(command).keys()];
    if (names.includes(name)) return name;
    const near = names.find((one) => one.toLowerCase() === name.toLowerCase());
    throw new Refusal(`${command.command} has no column "${name}"${near ? `, but "${near}"` : `. It has ${names.join(', ')}`}.`);
  }

  private relation(command: Command, parent: Query['parent']): Condition[] {
    if (!parent) return [];
    if (command.parent?.command !== parent.command) throw new Refusal(`${command.command} is not a detail of "${parent.command}".`);
    return command.parent.on.map(([field, own]) => ({ sql: `${quoted(own)} = ?`, values: [parent.row[field] ?? null] }));
  }

  /** The table's rows with the texts that are read with them; developers may have changed the tables since. */
  private rowsOf(command: Command): string {
    const source = sourceOf(command);
    const found = Object.entries(command.texts ?? {}).map(([name, [other, key, text, by]]) => {
      const isThere = [key, text].every((column) => this.data.columns(other).has(column)) && this.data.columns(source).has(by);
      const found = `(SELECT o.${quoted(text)} FROM ${quoted(other)} o WHERE o.${quoted(key)} = t.${quoted(by)})`;
      return `, ${isThere ? found : 'NULL'} AS ${quoted(name)}`;
    });
    return found.length ? `(SELECT t.*${found.join('')} FROM ${quoted(source)} t)` : quoted(source);
  }

  read = (command: Command, query: Query): Result => this.data.withoutSecrets(() => this.found(command, query));

  private found(command: Command, query: Query): Result {
    const { sums } = command;
    const names = [...this.rowColumns(command).keys()].map(quoted).join(', ');
    const where = all([...(query.where ?? []), ...this.relation(command, query.parent)]);
    const source = `FROM ${sums ? summed(command, sums, where) : `${this.rowsOf(command)} WHERE ${where.sql}`}`;
    const order = command.isSorted && !query.sort ? [] : command.keys.length ? command.keys.map(quoted) : ['1'];
    if (query.sort) order.unshift(`${quoted(this.column(command, query.sort))} ${query.order?.toLowerCase() === 'desc' ? 'DESC' : 'ASC'}`);
    const size = query.rows && query.rows > 0 ? Math.floor(query.rows) : -1;
    const from = size > 0 ? (Math.max(1, Math.floor(query.page ?? 1)) - 1) * size : 0;
    const sorted = order.length ? ` ORDER BY ${order.join(', ')}` : '';
    const rows = this.data.all(`SELECT ${names} ${source}${sorted} LIMIT ? OFFSET ?`, [...where.values, size, from]);
    // a last page tells how many there are; only others have to be counted
    const isLast = size < 0 || (rows.length < size && (rows.length > 0 || !from));
    const total = isLast ? from + rows.length : Number(this.data.all(`SELECT COUNT(*) AS N ${source}`, where.values)[0].N);
    const { parent } = command;
    const relationKeys = parent ? `${parent.on.map(([field]) => field).join(',')};${parent.on.map(([, own]) => own).join(',')}` : '';
    const result: Result = { rows, total, keys: command.keys.join(','), relationKeys };
    const totals = Object.entries(query.totals ?? {});
    if (totals.length)
      result.footer = this.data.all(`SELECT ${totals.map((one) => this.total(command, one)).join(', ')} ${source}`, where.values);
    return result;
  }

  private total(command: Command, [name, kind]: [string, string]): string {
    const column = quoted(this.column(command, name));
    if (!totalKinds.includes(kind)) return `'' AS ${column}`;
    const value = kind === 'sum' || kind === 'avg' ? `ROUND(${kind}(${column}), 6)` : `${kind}(${column})`;
    return `COALESCE(${value}, 0) AS ${column}`;
  }

  /** A number is the same one however it was written: else a row could be changed past its lock. */
  private keysOf(command: Command, row: Row): SqlValue[] {
    const types = this.columns(command);
    return command.keys.map((key) => {
      const value = row[key];
      if (value === undefined || value === null || value === '')
        throw new Refusal(`A row of ${command.command} comes without its key "${key}".`);
      return ['integer', 'number'].includes(types.get(key) ?? '') ? (numberIn(value) ?? value) : value;
    });
  }

  private one(command: Command, keys: SqlValue[]): Row | undefined {
    const where = { sql: command.keys.map((key) => `${quoted(key)} = ?`).join(' AND '), values: keys };
    return this.read(command, { where: [where] }).rows[0];
  }

  /** A row that was just saved; it may be none of those any more that the command's query chooses. */
  private saved(command: Command, keys: SqlValue[]): Row {
    return this.one(command, keys) ?? fromTable(command, this.one(inTable(command), keys) as Row);
  }

  /** Locks a row for this session: the row as it is now, "gone", or who holds it. */
  lock(command: Command, row: Row, holder: Holder, kind: string): { row?: Row; heldBy?: string; kind?: string } {
    refuseReadOnly(command);
    const keys = this.keysOf(command, row);
    const other = this.locks.other(command.table, keys, holder);
    if (other) return { heldBy: other.user, kind: other.kind };
    const now = this.one(command, keys);
    if (now) this.locks.take(command.table, keys, holder, kind);
    return { row: now };
  }

  unlock(command: Command, rows: Row[], holder: Holder): void {
    for (const row of rows) this.locks.release(command.table, this.keysOf(command, row), holder);
  }

  /** The keys of the first new row that is stored already. */
  duplicate(module: string, sets: ChangeSet[]): string | undefined {
    if (!sets.length) return undefined;
    const command = this.commandNamed(module, sets[0].table);
    for (const row of sets[0].inserted) {
      const keys = command.keys.map((key) => row[key] ?? '');
      if (!keys.includes('') && this.one(inTable(command), keys)) return keys.join(',');
    }
    return undefined;
  }

  /** Stores all changes or none, and answers the sets with the rows as they are stored. */
  save(module: string, sets: ChangeSet[], holder: Holder): ChangeSet[] {
    const saved = this.data.transaction(() => {
      const done: ChangeSet[] = [];
      const gone = new Set<string>();
      for (const set of sets) {
        const command = this.commandNamed(module, set.table);
        refuseReadOnly(command);
        for (const row of set.deleted) this.remove(command, row, holder, gone);
        const updated = set.updated.map((row) => this.update(command, row, holder));
        const inserted = set.inserted.map((row) => this.insert(command, this.withParent(command, row, done)));
        done.push({ table: set.table, inserted, updated, deleted: set.deleted });
        this.sumUp(command, [...inserted, ...updated, ...set.deleted]);
      }
      for (const { table, inserted } of done) this.refuseOrphans(this.commandNamed(module, table), inserted);
      return done;
    });
    for (const set of saved) {
      const command = this.commandNamed(module, set.table);
      // sums, and what a query works out, may depend on rows that were saved later
      const now = (row: Row): Row => this.one(command, this.keysOf(command, row)) ?? row;
      Object.assign(set, { inserted: set.inserted.map(now), updated: set.updated.map(now) });
      for (const row of [...set.updated, ...set.deleted]) this.locks.release(command.table, this.keysOf(command, row), holder);
    }
    return saved;
  }

  /** In the masters of these rows; developers may have changed the tables since. */
  private sumUp({ module, table, parent }: Command, rows: readonly Row[]): void {
    for (const [total, column] of Object.entries(parent?.sums ?? {})) {
      const master = this.commandNamed(module, parent?.command ?? '').table;
      if (!this.data.columns(master).has(total) || !this.data.columns(table).has(column)) continue;
      for (const row of rows) {
        const [above, below] = [0, 1].map((side) =>
          all((parent?.on ?? []).map((pair) => ({ sql: `${quoted(pair[side])} = ?`, values: [row[pair[1]] ?? null] }))),
        );
        const sum = `SELECT CASE COUNT(*) WHEN 0 THEN 0 ELSE ROUND(SUM(${quoted(column)}), 2) END FROM ${quoted(table)} WHERE ${below.sql}`;
        const values = [...below.values, ...above.values];
        this.data.run(`UPDATE ${quoted(master)} SET ${quoted(total)} = (${sum}) WHERE ${above.sql}`, values);
      }
    }
  }

  private values(command: Command, row: Row): [string, SqlValue][] {
    const columns = this.columns(command);
    return Object.entries(row).flatMap(([name, value]) => {
      const type = columns.get(this.column(command, name));
      return type ? [[name, storedValue(value, type, `"${name}" of ${command.command}`)]] : []; // a text belongs to its own table
    });
  }

  /** A new detail belongs to the master saved with it: that one's number was not known to the page. */
  private withParent(command: Command, row: Row, done: ChangeSet[]): Row {
    if (!command.parent) return row;
    const masters = done.filter((set) => set.table === command.parent?.command).flatMap((set) => [...set.inserted, ...set.updated]);
    if (masters.length !== 1) return row;
    const missing = command.parent.on.filter(([, own]) => isEmpty(row[own]));
    return { ...row, ...Object.fromEntries(missing.map(([field, own]) => [own, masters[0][field]])) };
  }

  /** Somebody else may have deleted the master of a new detail: whatever gets its number later must begin without this one. */
  private refuseOrphans({ module, command, keys, parent }: Command, rows: readonly Row[]): void {
    if (!parent || parent.stay || parent.command === command) return; // the topmost rows of a tree have none
    if (!parent.on.every(([, own]) => keys.includes(own))) return; // a bill with a number of its own may name a customer whom nobody keeps
    const master = (this.own ?? knownCommands()).find((one) => one.module === module && one.command === parent.command);
    if (!master || master.readOnly) return;
    const names = parent.on.map(([field]) => storedName(master, field) ?? '');
    if (!names.every((name) => this.data.columns(master.table).has(name))) return; // developers may have changed the tables since
    for (const row of rows) {
      const values = parent.on.map(([, own]) => row[own] ?? null);
      // a detail may keep the text "007" as a number
      const where = names.map((name, i) => `${quoted(name)} = ${typeof values[i] === 'number' ? 'CAST(? AS NUMERIC)' : '?'}`);
      const sql = `SELECT 1 FROM ${quoted(master.table)} WHERE ${where.join(' AND ')} LIMIT 1`;
      if (!values.some(isEmpty) && !this.data.all(sql, values).length)
        throw new Refusal(`${master.command} ${values.join(', ')} no longer exists.`);
    }
  }

  private insert(command: Command, row: Row): Row {
    const own = inTable(command);
    const stored = Object.fromEntries(this.values(own, toTable(command, row))); // a date in its key, too, can be written in several ways
    const numbered = own.numbered ? own.keys[own.keys.length - 1] : undefined;
    const complete = numbered && isBlank(stored[numbered]) ? { ...stored, [numbered]: this.number(own, numbered, stored) } : stored;
    const keys = this.keysOf(own, complete);
    if (this.one(own, keys)) throw new Refusal(`${command.command} ${keys.join(', ')} exists already.`);
    const names = Object.keys(complete).map(quoted).join(', ');
    const places = Object.keys(complete).map(() => '?');
    this.data.run(`INSERT INTO ${quoted(own.table)} (${names}) VALUES (${places.join(', ')})`, Object.values(complete));
    return this.saved(command, keys);
  }

  /** The next number of a table, or of a detail under its master. A number is never given twice, also after a delete. */
  private number(command: Command, column: string, row: Row): number {
    const others = command.keys.filter((key) => key !== column);
    const values = others.map((key) => row[key] ?? null);
    const where = others.map((key) => `${quoted(key)} = ?`).join(' AND ') || '1 = 1';
    const [{ N }] = this.data.all(`SELECT MAX(${quoted(column)}) AS N FROM ${quoted(command.table)} WHERE ${where}`, values);
    const name = JSON.stringify([command.table, ...values.map(String)]);
    const last = this.data.all('SELECT LAST FROM SERIES WHERE NAME = ?', [name])[0]?.LAST ?? 0;
    const next = Math.max(Number(N ?? 0), Number(last)) + 1;
    this.data.run('INSERT OR REPLACE INTO SERIES (NAME, LAST) VALUES (?, ?)', [name, next]);
    return next;
  }

  latest(command: Command, field: string): string {
    const column = quoted(this.column(command, field));
    return `${this.data.look(`SELECT MAX(${column}) AS LATEST FROM ${quoted(sourceOf(command))}`).rows[0].LATEST ?? ''}`;
  }

  /** The next number of a column, for a row that is not stored yet; also behind rows that the command leaves out. */
  next(command: Command, field: string, start: number, step: number): number {
    const column = quoted(command.query?.stored.get(field) ?? this.column(command, field));
    const [{ N }] = this.data.look(`SELECT MAX(CAST(${column} AS INTEGER)) AS N FROM ${quoted(command.table)}`).rows;
    return Math.max(Number(N ?? start - step), start - step) + step;
  }

  private refuseLocked(command: Command, keys: SqlValue[], holder: Holder): void {
    if (this.locks.hasLost(command.table, keys, holder)) throw new Refusal('Your lock was released, please open the record again');
    const other = this.locks.other(command.table, keys, holder);
    if (other) throw new Refusal(`${command.command} ${keys.join(', ')} is being edited by ${other.user}.`);
  }

  private update(command: Command, row: Row, holder: Holder): Row {
    const own = inTable(command);
    const keys = this.keysOf(command, row);
    this.refuseLocked(command, keys, holder);
    const values = this.values(own, toTable(command, row)).filter(([name]) => !own.keys.includes(name));
    const set = values.map(([name]) => `${quoted(name)} = ?`).join(', ');
    const where = own.keys.map((key) => `${quoted(key)} = ?`).join(' AND ');
    if (!this.one(command, keys)) throw new Refusal(`${command.command} ${keys.join(', ')} no longer exists.`);
    if (set) this.data.run(`UPDATE ${quoted(own.table)} SET ${set} WHERE ${where}`, [...values.map(([, value]) => value), ...keys]);
    return this.saved(command, keys);
  }

  /**
   * Deletes a row with the details under it, also with those that `seen`, the command for the user, leaves out; `gone` remembers them, since a
   * page may name them too.
   */
  private remove(command: Command, row: Row, holder: Holder, gone: Set<string>, seen = command): void {
    const own = inTable(command);
    const keys = this.keysOf(command, row);
    const name = JSON.stringify([command.table, ...keys.map(String)]);
    if (gone.has(name)) return;
    this.refuseLocked(command, keys, holder);
    if (!this.one(seen, keys)) throw new Refusal(`${command.command} ${keys.join(', ')} no longer exists.`);
    const isDetail = ({ module, parent, readOnly }: Command): boolean =>
      module === command.module && parent?.command === command.command && !parent.stay && !readOnly;
    for (const detail of (this.own ?? knownCommands()).filter(isDetail)) {
      const all = inTable(detail);
      for (const under of this.read(all, { parent: { command: command.command, row } }).rows)
        this.remove(detail, fromTable(detail, under), holder, gone, all);
    }
    const where = own.keys.map((key) => `${quoted(key)} = ?`).join(' AND ');
    this.data.run(`DELETE FROM ${quoted(own.table)} WHERE ${where}`, keys);
    gone.add(name);
  }
}

/** The change sets of a save, checked for their members. */
export function readChangeSets(list: unknown, tableMember: string): ChangeSet[] {
  const members = [tableMember, 'inserted', 'deleted', 'updated'];
  if (!Array.isArray(list)) throw wrongRequest('The changes are no list of change sets.');
  return list.map((set: Record<string, unknown>) => {
    const strange = Object.keys(set).find((name) => !members.includes(name));
    if (strange) throw wrongRequest(`A change set has the members ${members.join(', ')}, not "${strange}".`);
    if (typeof set[tableMember] !== 'string') throw wrongRequest(`A change set lacks "${tableMember}".`);
    const rows = (name: string): Row[] => {
      const value = set[name] ?? [];
      if (!Array.isArray(value)) throw wrongRequest(`"${name}" of a change set is no list of rows.`);
      return value as Row[];
    };
    return { table: set[tableMember] as string, inserted: rows('inserted'), updated: rows('updated'), deleted: rows('deleted') };
  });
}
