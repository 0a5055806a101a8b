// The embedded database engine, and what a file gives it.
import { readFileSync } from 'node:fs';
import { relative } from 'node:path';
import initSqlJs, { type Database as Engine, type SqlJsStatic } from 'sql.js';
import { barred } from './accounts.ts';
import { Refusal } from './refusal.ts';

let sql: SqlJsStatic | undefined;

export async function loadEngine(): Promise<void> {
  sql ??= await initSqlJs();
}

/** A database in memory: an empty one, or one with this content. */
export function engineWith(content?: Uint8Array): Engine {
  if (!sql) throw new Error('No database is open');
  const engine = new sql.Database(content);
  // the engine itself knows the letters of English alone; "ß" has no other case in databases
  engine.create_function('upper', (value) => value && `${value}`.replace(/[^ß]+/g, (letters) => letters.toUpperCase()));
  engine.create_function('may_enter', (USERTYPE, EXPIRYDATE) => Number(!barred({ USERTYPE, EXPIRYDATE })));
  return engine;
}

/** What a file holds, or the reason why it can't be read. An empty one has lost its content: only a missing file begins with the sample. */
export function engineOf(file: string): Engine | Refusal {
  const content = readFileSync(file);
  try {
    const engine = engineWith(content);
    if (content.length && engine.exec('PRAGMA quick_check(1)')[0].values[0][0] === 'ok') return engine;
  } catch {
    // told below
  }
  const port = process.env.PORT ? `PORT=${process.env.PORT} ` : '';
  return new Refusal(`The database ${relative('', file)} is damaged. Stop the server, put a copy of this file in its place, and start again. \
Or run "${port}npm run reset": it throws away all data and uploads, and brings back the sample's.`);
}
