// What each area of the console's endpoint gets, and what it is.
import type { Database } from '../database.ts';
import type { Call } from '../handlers/call.ts';
import type { Session } from '../world.ts';
import type { Definition } from './definitions.ts';

export interface DesignCall extends Call {
  /** The session of the developer who asks. */
  developer: Session;
  /** The database chosen in the console. */
  data: Database;
}
/** The operations of an area; an error is answered as its text. */
export type Modes = Record<string, (call: DesignCall) => unknown>;

/** Where documents of one sort are kept. */
export interface Documents {
  load(call: DesignCall): Definition;
  save(call: DesignCall, content: string): void;
  remove(call: DesignCall): void;
}
