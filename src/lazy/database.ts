// The browser's stand-in for the phone's databases: the SQL engine in memory, its file kept in the browser's record store.
import type { Database as Engine } from 'sql.js';
import startEngine from 'sql.js/dist/sql-wasm-inline.js';
import type { Database, SqlRow, SqlStatement, SqlValue } from '../platform/phone/contract';
import { openStore, type RecordStore } from '../platform/phone/records';

function rowsOf(engine: Engine, sql: string, values: readonly SqlValue[]): SqlRow[] {
  const statement = engine.prepare(sql);
  try {
    statement.bind([...values]);
    const rows: SqlRow[] = [];
    while (statement.step()) rows.push(statement.getAsObject() as SqlRow);
    return rows;
  } finally {
    statement.free();
  }
}

function runAll(engine: Engine, statements: SqlStatement[]): void {
  engine.run('BEGIN');
  try {
    for (const { sql, values = [] } of statements) engine.run(sql, [...values]);
    engine.run('COMMIT');
  } catch (error) {
    engine.run('ROLLBACK');
    throw error;
  }
}

/** Writes the file once after a burst of changes; the promise of each change waits for the write that holds it. */
function keeper(engine: Engine, name: string, store: RecordStore<Uint8Array> | undefined): () => Promise<void> {
  let next: Promise<void> | undefined;
  return () => {
    next ??= new Promise<void>((done) => setTimeout(done, 50)).then(() => {
      next = undefined;
      return store?.put(name, engine.export());
    });
    return next;
  };
}

export async function openDatabase(name: string): Promise<Database> {
  const store = await openStore<Uint8Array>('databases').catch(() => undefined);
  const [{ Database: Sql }, file] = await Promise.all([startEngine(), store?.get(name)]);
  const engine = new Sql(file);
  const keep = keeper(engine, name, store);
  return {
    query: async (sql, values = []) => rowsOf(engine, sql, values),
    async run(...statements) {
      runAll(engine, statements);
      await keep();
    },
  };
}
