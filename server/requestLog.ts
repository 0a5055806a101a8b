// The last requests, for administrators: when, who, what was asked and with which outcome. The terminal says why one was refused.
import type { Request, Response } from 'express';
import { localTime } from './clock.ts';
import { isLogged } from './design/settings.ts';
import { type Fields, queryFields } from './fields.ts';
import type { World } from './world.ts';

const KEPT = 500;

const [SYSTEM, PROVIDER, CALL] = ['0', '1', '2'];
const [ANSWERED, WRONG, REFUSED] = ['0', '1', '3'];

/** The fields that name an operation and its source. The others may hold anything, and stay out. */
const NAMES = 'type mode active module method remotename command tablename table'.split(' ');

/** "POST /design table save Region": rows of a table come with its name in front. */
export function askedIn({ method, path, originalUrl }: Request, { entries }: Fields): string {
  const [, table = ''] = /^\{"table":"([^"]*)"/.exec(entries.find(([name]) => name === 'rows')?.[1] ?? '') ?? [];
  const all = [...queryFields(originalUrl).entries, ...entries, ['table', table]];
  const names = NAMES.flatMap((name) => all.filter(([field, value]) => field.toLowerCase() === name && /^[\w. -]{1,60}$/.test(value)));
  return [method, path, ...new Set(names.map(([, value]) => value))].join(' ');
}

export function noteRequest(world: World, request: Request, { statusCode }: Response, fields: Fields, user = ''): void {
  const mode = fields.get('mode');
  const isCall = mode === 'callMethod' || mode === 'method';
  const TYPE = statusCode < 400 ? ANSWERED : statusCode < 500 ? WRONG : REFUSED;
  if (!isLogged(world, TYPE)) return;
  const STYLE = isCall ? CALL : /^\/(main|handler\/JqDataHandle\.ashx)$/.test(request.path) ? PROVIDER : SYSTEM;
  world.requests.push({ LOGTIME: localTime(), USERID: user, TYPE, STYLE, TITLE: askedIn(request, fields) });
  if (world.requests.length > KEPT) world.requests.shift();
}
