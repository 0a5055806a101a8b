// The last requests, for administrators: when, who, of which kind and with which outcome.
import type { Request, Response } from 'express';
import { localTime } from './clock.ts';
import { isLogged } from './design/settings.ts';
import type { World } from './world.ts';

const KEPT = 500;

const [SYSTEM, PROVIDER, CALL] = ['0', '1', '2'];
const [ANSWERED, WRONG, REFUSED] = ['0', '1', '3'];

/** Never the fields of a request: they may hold anything. */
export function noteRequest(world: World, { method, path }: Request, { statusCode }: Response, mode: string, user = ''): void {
  const isCall = mode === 'callMethod' || mode === 'method';
  const TYPE = statusCode < 400 ? ANSWERED : statusCode < 500 ? WRONG : REFUSED;
  if (!isLogged(world, TYPE)) return;
  const STYLE = isCall ? CALL : /^\/(main|handler\/JqDataHandle\.ashx)$/.test(path) ? PROVIDER : SYSTEM;
  world.requests.push({ LOGTIME: localTime(), USERID: user, TYPE, STYLE, TITLE: `${method} ${path}` });
  if (world.requests.length > KEPT) world.requests.shift();
}
