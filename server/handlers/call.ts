// What every handler gets, and what it may answer: a text as it is, anything else as JSON.
import type { Request, Response } from 'express';
import type { Fields } from '../fields.ts';
import type { Files } from '../files.ts';
import type { Session, World } from '../world.ts';

export interface Call {
  world: World;
  files: Files;
  /** The fields of the address and of the form. */
  query: Fields;
  fields: Fields;
  request: Request;
  response: Response;
  sessionId: string | undefined;
  /** The one whose pages and modules are meant. */
  solution: string;
  /** The cookie's session, in this solution; throws the text of an expired one. */
  session(): Session;
  /** Logs a user on for the requests that follow. */
  begin(user: string, database: string, solution: string): Session;
}
export type Handler = (call: Call) => unknown;

/** The whole condition field of the handler dialect, or the main endpoint's two. */
export const numberOf = (text: string): number | undefined => (text === '' ? undefined : Number(text));
