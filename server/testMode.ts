// Only in test mode: what tests may order from the server. All are POST requests with a JSON body.
//   /test/reset   { user? }                        a fresh copy of all data, sessions, locks and log for this cookie jar alone;
//                                                   with `user` (demo, anna) that user is logged on
//   /test/user    { user }                         another user is logged on, and finds the data as they are
//   /test/next    { match, times?, delay?, hold?, status?, title?, text?, drop?, lose?, seed?, fails? }
//                                                   for the next request whose line contains `match`: wait (`delay`) or stay until the
//                                                   test says so (`hold`), answer an error page with `title`, answer `text` as it is,
//                                                   cut the connection (`drop`), or do the work first and then cut it (`lose`);
//                                                   `text` with `lose` is the answer then
//                                                   with a `seed` chance decides, for each request anew: it waits up to `delay`, and one
//                                                   in `fails` gets an error page or loses its answer
//   /test/release                                   what is held goes on
//   /test/expire  { text? }                        ends all sessions: "timeout" (the rule) or "logoned"
//   /test/log     { clear? }                       the requests received so far, with their fields in the order sent
//   /test/query   { sql, values? }                 runs one statement on the database and answers its rows
//   /test/lock    { user, remoteName, row } or { user, release: true }
//                                                   a record lock held by another user
//   /test/set     { databaseType?, minVersion? }   settings that the handlers answer
// A request's line: "POST /handler/JqDataHandle.ashx mode=update&remoteName=sOrders.ORDERS&...", decoded.
import express, { type Express, type Request, type Response } from 'express';
import type { SqlValue } from 'sql.js';
import { chance } from './chance.ts';
import { commandOf } from './dataset.ts';
import type { Fields } from './fields.ts';
import type { LoggedRequest, Surprise, World } from './world.ts';

const secret = /pass|_key$|^data$/i;

/** A request as tests see it; passwords and keys are left out, also those inside a log-on's record. */
export function logged(method: string, path: string, fields: Fields): LoggedRequest {
  const shown = fields.entries.map(([name, value]): [string, string] => {
    if (!secret.test(name)) return [name, value];
    return [name, name === 'data' ? value.replace(/("password":)"(?:[^"\\]|\\.)*"/g, '$1"***"') : '***'];
  });
  const files = fields.files.map(({ field, name }): [string, string] => [field, name]);
  return { method, path, fields: [...shown, ...files] };
}

const line = ({ method, path, fields }: LoggedRequest): string => `${method} ${path} ${fields.map((field) => field.join('=')).join('&')}`;

/**
 * Breaks an answer off after its first byte. Without one, browsers send the request once more by themselves; and some take what they have
 * for the whole answer, so it reads as that of a gateway that has given up waiting.
 */
function cut(response: Response): Response {
  response.writeHead(504, { 'Content-Length': 9 });
  response.write(' ', () => response.socket?.destroy());
  return response;
}

/** Neighbouring numbers give wholly different ones: else a request that is sent again and again could fail each time. */
function scattered(number: number): number {
  const once = Math.imul(number ^ (number >>> 16), 0x45d9f3b);
  const twice = Math.imul(once ^ (once >>> 16), 0x45d9f3b);
  return (((twice ^ (twice >>> 16)) >>> 1) % 2147483646) + 1;
}

/** The same request gets the same whenever a test runs, in whatever order they come; when it is sent again, it gets something else. */
function drawn(ordered: Surprise, text: string): Partial<Surprise> {
  const { seed = 0, delay = 0, fails = 0 } = ordered;
  ordered.met ??= new Map();
  const count = (ordered.met.get(text) ?? 0) + 1;
  ordered.met.set(text, count);
  const draw = chance(scattered([...text].reduce((sum, sign) => ((sum + sign.charCodeAt(0)) * 48271) % 2147483647, seed + count)));
  return { delay: draw(delay + 1), ...(fails && !draw(fails) && (draw(2) ? { lose: true } : { title: 'Busy' })) };
}

/** Does what a test has ordered for this request; true when it is answered with that. */
export async function surprise(
  world: World,
  request: LoggedRequest,
  response: Response,
  errorPage: (text: string) => string,
): Promise<boolean> {
  const text = line(request);
  const ordered = world.surprises.find(({ match }) => text.includes(match));
  if (!ordered) return false;
  ordered.times = (ordered.times ?? 1) - 1;
  if (ordered.times <= 0) world.surprises.splice(world.surprises.indexOf(ordered), 1);
  await ordered.held;
  const found = ordered.seed === undefined ? ordered : drawn(ordered, text);
  if (found.delay) await new Promise((done) => setTimeout(done, found.delay));
  if (found.drop) {
    response.socket?.destroy();
    return true;
  }
  if (found.lose) {
    const answer = response.send.bind(response);
    response.send = () => (found.text === undefined ? cut(response) : answer(found.text));
    return false;
  }
  if (found.title === undefined && found.text === undefined && !found.status) return false;
  const page = found.text === undefined;
  response.status(found.status ?? (page ? 500 : 200)).type(page ? 'html' : 'text/plain');
  response.send(found.text ?? errorPage(found.title ?? 'Runtime Error'));
  return true;
}

interface Host {
  worldOf(request: Request): World;
  /** Keeps a world for this cookie jar. */
  keep(world: World, request: Request, response: Response): void;
  setSession(request: Request, response: Response, id: string): void;
  fresh: World;
}

const release = (world: World): void => {
  for (const goOn of world.held.splice(0)) goOn();
};

export function testRoutes(app: Express, host: Host): void {
  const route = (name: string, work: (body: never, world: World, request: Request, response: Response) => unknown): void => {
    app.post(`/test/${name}`, express.json({ limit: '5mb' }), (request, response) => {
      response.json(work((request.body ?? {}) as never, host.worldOf(request), request, response) ?? {});
    });
  };
  route('reset', ({ user }: { user?: string }, old, request, response) => {
    release(old);
    const world = host.fresh.copy();
    host.keep(world, request, response);
    host.setSession(request, response, user ? world.begin(user, 'DW_CRUD', 'SOLUTION1').id : 'none');
  });
  route('user', ({ user }: { user: string }, world, request, response) => {
    host.setSession(request, response, world.begin(user, 'DW_CRUD', 'SOLUTION1').id);
  });
  route('next', (order: Surprise, world) => {
    if (order.hold) order.held = new Promise((done) => world.held.push(done));
    world.surprises.push(order);
  });
  route('release', (_, world) => release(world));
  route('expire', ({ text }: { text?: string }, world) => {
    for (const session of world.sessions.values()) world.end(session, text === 'logoned' ? undefined : 'Timeout, relogon please');
  });
  route('log', ({ clear }: { clear?: boolean }, world) => {
    const log = world.log;
    if (clear) world.log = [];
    return log;
  });
  route('query', ({ sql, values }: { sql: string; values?: SqlValue[] }, world) => world.data.all(sql, values));
  route(
    'lock',
    ({ user, remoteName, row, release }: { user: string; remoteName: string; row: Record<string, SqlValue>; release?: boolean }, world) => {
      const holder = { id: `test ${user}`, user };
      if (release) return world.locks.releaseAll(holder.id);
      const [module, command] = remoteName.split('.');
      return world.dataset.lock(commandOf(module, command), row, holder, 'updating');
    },
  );
  route('set', (settings: Partial<World['settings']>, world) => {
    Object.assign(world.settings, settings);
  });
}
