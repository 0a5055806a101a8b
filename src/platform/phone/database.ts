// SQL on the phone: the plug-in's databases, or in a browser the same engine with its file in the browser's record store.
import type { CapacitorSQLitePlugin } from '@capacitor-community/sqlite';
import { type Bridge, pluginOf } from './bridge';
import type { Database, Databases, SqlRow, SqlStatement } from './contract';

/** On some phones the first row only lists the columns, and the others have theirs in no order. */
function inOrder(rows: Record<string, unknown>[]): SqlRow[] {
  const columns = rows[0]?.ios_columns as string[] | undefined;
  if (!columns) return rows as SqlRow[];
  return rows.slice(1).map((row) => Object.fromEntries(columns.map((column) => [column, row[column] ?? null])) as SqlRow);
}

async function openOnPhone(plugin: CapacitorSQLitePlugin, name: string): Promise<Database> {
  const database = name.replace(/\.db$/, '');
  await plugin.createConnection({ database, version: 1, encrypted: false, mode: 'no-encryption', readonly: false });
  await plugin.open({ database, readonly: false });
  const runOne = ({ sql, values = [] }: SqlStatement): Promise<unknown> =>
    values.length
      ? plugin.run({ database, statement: sql, values: [...values], transaction: false, returnMode: 'no' })
      : plugin.execute({ database, statements: sql, transaction: false });
  const runAll = async (statements: SqlStatement[]): Promise<void> => {
    await plugin.beginTransaction({ database });
    try {
      for (const statement of statements) await runOne(statement);
      await plugin.commitTransaction({ database });
    } catch (error) {
      await plugin.rollbackTransaction({ database });
      throw error;
    }
  };
  let last: Promise<unknown> = Promise.resolve();
  return {
    query: async (sql, values = []) => inOrder((await plugin.query({ database, statement: sql, values: [...values] })).values ?? []),
    run(...statements) {
      // one transaction at a time: a second one would join the first
      const done = last.then(() => runAll(statements));
      last = done.catch(() => undefined);
      return done;
    },
  };
}

const openInBrowser = async (name: string): Promise<Database> => (await import('../../lazy/database')).openDatabase(name);

export function createDatabases(bridge?: Bridge): Databases {
  const plugin = pluginOf<CapacitorSQLitePlugin>(bridge, 'CapacitorSQLite');
  const opened = new Map<string, Promise<Database>>();
  // The connections of the page before this one are still open on the phone.
  let fresh: Promise<unknown> | undefined;
  const connect = async (name: string): Promise<Database> => {
    if (!plugin) return openInBrowser(name);
    fresh ??= plugin.checkConnectionsConsistency({ dbNames: [], openModes: [] }).catch(() => undefined);
    await fresh;
    return openOnPhone(plugin, name);
  };
  return {
    open(name) {
      let database = opened.get(name);
      if (!database) {
        database = connect(name);
        opened.set(name, database);
        database.catch(() => opened.delete(name));
      }
      return database;
    },
  };
}
