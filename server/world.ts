// Everything the server remembers: data, who is logged on, record locks. Each test file can have a world of its own.
import { randomUUID } from 'node:crypto';
import { localTime } from './clock.ts';
import { type Database, type Row, saveAll } from './database.ts';
import { Dataset } from './dataset.ts';
import { Locks } from './locks.ts';
import type { Keys } from './passwords.ts';
import { Refusal } from './refusal.ts';

export interface Session {
  id: string;
  user: string;
  name: string;
  role: string;
  database: string;
  solution: string;
  /** The phone on which it began. */
  device?: string;
  /** What the user has chosen in the design console; the app's own choice is another. */
  design?: { database: string; solution: string };
}
export interface LoggedRequest {
  method: string;
  path: string;
  fields: [string, string][];
  status?: number;
}
export interface NotedRequest {
  LOGTIME: string;
  USERID: string;
  TYPE: string;
  STYLE: string;
  TITLE: string;
}
/** What a test has ordered for a coming request. */
export interface Surprise {
  match: string;
  times?: number;
  delay?: number;
  hold?: boolean;
  held?: Promise<void>;
  status?: number;
  title?: string;
  text?: string;
  drop?: boolean;
  lose?: boolean;
  seed?: number;
  fails?: number;
  /** How often each request has come, where chance decides. */
  met?: Map<string, number>;
}

export class World {
  readonly data: Database;
  readonly locks = new Locks();
  readonly dataset: Dataset;
  readonly sessions = new Map<string, Session>();
  /** Sessions that have ended, with the text that their next request gets. */
  readonly ended = new Map<string, string>();
  readonly printJobs = new Map<string, number>();
  readonly captchas = new Map<string, string>();
  /** Those of the log-on, once an administrator has asked for new ones. */
  keys?: Keys;
  readonly settings = { databaseType: 'sqlite', minVersion: '1.0.0' };
  readonly surprises: Surprise[] = [];
  /** Lets each go on that a test holds back. */
  readonly held: (() => void)[] = [];
  log: LoggedRequest[] = [];
  /** The last requests for administrators, the oldest first. */
  readonly requests: NotedRequest[] = [];

  /** The app reads the first database; only the design console tells them apart. */
  constructor(readonly databases: Map<string, Database>) {
    [this.data] = databases.values();
    this.dataset = new Dataset(this.data, this.locks);
  }

  /** Another world with the same data, kept in memory. */
  copy(): World {
    return new World(new Map([...this.databases].map(([name, data]) => [name, data.copy()])));
  }

  /** The record of a user, password and all. */
  user(id: string): Row | undefined {
    return this.data.all('SELECT * FROM USERS WHERE USERID = ?', [id])[0];
  }

  save(): void {
    saveAll(this.databases.values());
  }

  close(): void {
    for (const data of this.databases.values()) data.close();
  }

  /**
   * A living session of the same user goes on, with the records that it has locked: another window may work in it. Any other one is out of
   * this browser's reach from now on, and nobody could give its records free.
   */
  begin(user: string, database: string, solution: string, living?: string): Session {
    const known = this.sessions.get(living ?? '');
    if (known?.user === user && known.database === database && known.solution === solution) return known;
    if (known) this.locks.releaseAll(known.id);
    const row = this.user(user) ?? {};
    const [day, time] = localTime().split('T');
    this.data.run('UPDATE USERS SET LASTDATE = ?, LASTTIME = ? WHERE USERID = ?', [
      day.replaceAll('-', ''),
      time.replaceAll(':', ''),
      user,
    ]);
    const design = known?.user === user ? known.design : undefined;
    const session = { id: randomUUID(), user, name: String(row.USERNAME), role: String(row.ROLE ?? ''), database, solution, design };
    this.sessions.set(session.id, session);
    return session;
  }

  end(session: Session, text = `User ${session.user} not logoned.`): void {
    this.sessions.delete(session.id);
    this.ended.set(session.id, text);
    this.locks.releaseAll(session.id);
  }

  /** The session behind a cookie; without one the request is refused in the words that clients know. */
  session(id: string | undefined): Session {
    const session = this.sessions.get(id ?? '');
    if (!session) throw new Refusal(this.ended.get(id ?? '') ?? 'Timeout, relogon please');
    return session;
  }
}
