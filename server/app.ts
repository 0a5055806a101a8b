// The development server: it stands in for the application server, so that the app can be started, tried and tested.
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import express, { type ErrorRequestHandler, type Express, type Request, type Response } from 'express';
import { packAnswers, packFiles } from './compression.ts';
import { openDatabases } from './database.ts';
import { designEndpoint } from './design/endpoint.ts';
import { inSolution } from './design/modules.ts';
import { consolePage, dataPage, dialogPage } from './design/pages.ts';
import { Fields, queryFields, readFields } from './fields.ts';
import { Files } from './files.ts';
import type { Call, Handler } from './handlers/call.ts';
import { dataHandler } from './handlers/dataHandler.ts';
import { desktopFlow } from './handlers/desktopFlow.ts';
import { desktopMain } from './handlers/desktopMain.ts';
import { mainEndpoint } from './handlers/mainEndpoint.ts';
import { mobileShell } from './handlers/mobileShell.ts';
import {
  captcha,
  deliveredPage,
  exportedFile,
  help,
  messagePage,
  mobileTimeout,
  officeLogon,
  pushService,
  storedFile,
  unknownAddress,
  webLogon,
} from './handlers/pages.ts';
import { reportEntry, reportTemplate } from './handlers/reportTemplate.ts';
import { readConfig, shellHandler } from './handlers/shell.ts';
import { mainUpload, mobileEndpoint, mobileUpload, pageEndpoint, pushHandler, systemHandler, upload } from './handlers/system.ts';
import { controlTable, messageTable } from './handlers/texts.ts';
import { phoneWorkflow, preview, workflow, workflowFile, workflowIcon } from './handlers/workflow.ts';
import { cookie } from './languages.ts';
import { Refusal } from './refusal.ts';
import { askedIn, noteRequest } from './requestLog.ts';
import { solutionOf } from './solutions.ts';
import { logged, surprise, testRoutes } from './testMode.ts';
import { World } from './world.ts';

/**
 * With `port` alone the server answers its handlers from data in memory, serves no built pages and
 * accepts the origins in `appOrigins`.
 */
export interface ServerOptions {
  /** 0 takes a free one. */
  port: number;
  /** Where the data are kept; without it they live in memory, fresh at every start. */
  dataFile?: string;
  /** Answers /test/...: see testMode.ts. */
  testMode?: boolean;
  /** The built app, served at the root. */
  www?: string;
  /** Sites that the packaged app is loaded from; cookies work for these and for no other. */
  origins?: string[];
}
/**
 * `url` names the port really taken, which matters when 0 was asked for. `close` cuts open
 * connections and, without a data file, also removes the uploaded files.
 */
export interface RunningServer {
  url: string;
  close(): Promise<void>;
}

/**
 * Used when no origins are given; a list in the options replaces this one and does not add to it.
 */
export const appOrigins = ['https://app.orvo.internal', 'http://app.orvo.internal', 'capacitor://app.orvo.internal'];

/** The session's cookie is named by the port: browsers keep one set of cookies for all servers of a machine. */
const sessionCookie = ({ headers }: Request): string => `sid${/:(\d+)$/.exec(headers.host ?? '')?.[1] ?? ''}`;

/** Clients show the title of an error page, wherever it stands behind the first character. */
function errorPage(message: string): string {
  // "&" has to go first, or the "&" of a fresh "&lt;" would be escaped again: "a<b" would end as
  // "a&amp;lt;b".
  const text = message.replace(/&/g, '&amp;').replace(/</g, '&lt;');
  return `<!DOCTYPE html>\n<html><head><title>${text}</title></head><body><h1>${text}</h1></body></html>`;
}

/** For what no handler has caught, such as an address that can't be read: the framework would show where the server's files are. */
const tellNothing: ErrorRequestHandler = (error, _request, response, next) => {
  // Once part of an answer is out, its status can't change any more; Express then closes the
  // connection.
  if (response.headersSent) return next(error);
  // An address that can't be decoded is the client's mistake, so it gets 400; an error without a
  // status of its own counts as 500.
  const status = error instanceof URIError ? 400 : (error.status ?? 500);
  if (status >= 500) console.error(error);
  response.status(status).send(errorPage(status < 500 ? 'This server can not read the request.' : 'Runtime Error'));
};

/**
 * Registers everything in the order in which requests are tried: origin check, test routes,
 * packing, handlers, pages, and last the built files. The first route that answers wins, so moving
 * one can hide another.
 */
function serve(app: Express, options: ServerOptions, shared: World, files: Files): void {
  // Worlds of single visitors by the id in their "world" cookie. The map's order of insertion
  // tells which was asked longest ago.
  const worlds = new Map<string, World>();
  const origins = new Set(options.origins ?? appOrigins);
  /** The world that was asked last is the last one to be dropped. */
  const worldOf = (request: Request): World => {
    // Without the cookie, or with one whose world has been dropped, the request goes to the shared
    // world.
    const id = cookie(request.headers.cookie, 'world') ?? '';
    const world = worlds.get(id);
    if (!world) return shared;
    // Deleting and setting again moves the entry to the end of the map, away from being dropped.
    worlds.delete(id);
    worlds.set(id, world);
    return world;
  };
  const isForeign = ({ headers }: Request): boolean => origins.has(headers.origin ?? '');

  const setCookie = (request: Request, response: Response, name: string, value: string): void => {
    // Browsers send a cookie along from another site only with `sameSite: 'none'`, and accept that
    // only together with `secure`.
    const foreign = { httpOnly: true, sameSite: 'none', secure: true, partitioned: true } as const;
    response.cookie(name, value, isForeign(request) ? foreign : { httpOnly: true, sameSite: 'lax' });
  };

  app.disable('x-powered-by');
  app.set('trust proxy', 'loopback'); // one on this machine may bring https
  app.use((request, response, next) => {
    const { origin, host } = request.headers;
    // The preview of typed markup stands in a frame without an origin, and has its sheets, fonts and pictures all the same.
    if (origin === 'null' && request.method === 'GET' && /^\/(styles|images|files)\//i.test(request.path))
      response.set('Access-Control-Allow-Origin', '*');
    else if (isForeign(request)) {
      // Where cookies are allowed, the origin must be named and can't be "*". As the answer then
      // depends on who asks, `Vary` keeps caches from handing it to another origin.
      response.set({ 'Access-Control-Allow-Origin': origin, 'Access-Control-Allow-Credentials': 'true', Vary: 'Origin' });
      response.set('Access-Control-Expose-Headers', 'Held-By, Content-Disposition');
      // The browser's question before the real request is answered right here and reaches no
      // handler.
      if (request.method === 'OPTIONS') {
        response.set({ 'Access-Control-Allow-Methods': 'GET, POST', 'Access-Control-Allow-Headers': 'Content-Type, X-Requested-With' });
        response.status(204).end();
        return;
      }
    } else if (origin && origin.replace(/^https?:\/\//, '') !== host) {
      response.status(403).type('text/plain').send(`Pages of ${origin} may not use this server.`);
      return;
    }
    next();
  });

  /** One answer for every handler: a text as it is, anything else as JSON, a refusal as an error page or as its bare text. */
  const answer = (handler: Handler, plainErrors = false) => {
    // Reads the fields, lets the handler work within the solution, saves the world and sends the
    // result. `plainErrors` makes refusals bare text for the whole endpoint; a refusal can also
    // ask for that itself.
    return async (request: Request, response: Response): Promise<void> => {
      const world = worldOf(request);
      // Stands outside the `try`: an address that can't be decoded goes on to `tellNothing` and
      // gets its 400, not a "Runtime Error".
      const path = decodeURI(request.originalUrl);
      // Empty at first, so that the notes in `catch` and `finally` have something to show even if
      // reading the fields fails.
      let fields = new Fields([]);
      // Looked up before the handler runs, so that a log-off is still noted under the user who
      // left.
      const user = world.sessions.get(cookie(request.headers.cookie, sessionCookie(request)) ?? '')?.user;
      let entry: ReturnType<typeof logged> | undefined;
      try {
        fields = await readFields(request);
        if (options.testMode) {
          entry = logged(request.method, path, fields);
          world.log.push(entry);
          // True means that an ordered surprise has already dealt with the request, so the handler
          // must not run.
          if (await surprise(world, entry, response, errorPage)) return;
        }
        const sessionId = cookie(request.headers.cookie, sessionCookie(request));
        const solution = solutionOf(request, world.sessions.get(sessionId ?? ''));
        const call: Call = {
          world,
          files,
          query: queryFields(request.originalUrl),
          fields,
          request,
          response,
          sessionId,
          solution,
          // Looked up when a handler asks for it, so those that need no session, such as a log-on,
          // can do without.
          session: () => ({ ...world.session(sessionId), solution }),
          begin: (user, database, solution) => {
            // The cookie is a header, so a handler has to begin the session before it sends
            // anything itself.
            const session = world.begin(user, database, solution, sessionId);
            setCookie(request, response, sessionCookie(request), session.id);
            return session;
          },
        };
        const result = await inSolution(world, solution, () => handler(call));
        // Comes before the answer, so a save that throws is reported as an error and not as
        // success.
        world.save();
        // Handlers that send a file or stream write to the response themselves and return it, or
        // have already sent it.
        if (response.headersSent || result === response) return;
        if (!response.get('Content-Type')) response.type('text/plain');
        response.send(typeof result === 'string' ? result : JSON.stringify(result));
      } catch (error) {
        // An unexpected error reaches the client as "Runtime Error" without its text; the error
        // itself goes to the console below.
        const refusal = error instanceof Refusal ? error : new Refusal('Runtime Error');
        if (!options.testMode) console.error(`${askedIn(request, fields)}${user ? `, ${user}` : ''}: ${refusal.message}`);
        if (refusal !== error) console.error(error);
        const plain = plainErrors || refusal.plain;
        response.status(refusal.status).type(plain ? 'text/plain' : 'html');
        response.send(plain ? refusal.message : errorPage(refusal.message));
      } finally {
        // Also runs after a surprise or an error, so the logged entry gets the status that was
        // really set.
        if (entry) entry.status = response.statusCode;
        noteRequest(world, request, response, fields, user);
      }
    };
  };

  if (options.testMode)
    testRoutes(app, {
      worldOf,
      fresh: shared.copy(),
      setSession: (request, response, id) => setCookie(request, response, sessionCookie(request), id),
      keep: (world, request, response) => {
        const id = randomUUID();
        worlds.set(id, world);
        // Read after the new world went in, but it can't be that one: something is dropped only
        // when there are more than 200, and the new one stands last.
        const [oldest] = worlds.keys();
        if (worlds.size > 200) {
          worlds.get(oldest)?.close();
          worlds.delete(oldest);
        }
        setCookie(request, response, 'world', id);
      },
    });

  // Packs what is registered below it; the test routes above are left out.
  app.use(packAnswers);
  app.post('/handler/JqDataHandle.ashx', answer(dataHandler));
  app.post('/handler/PVQHandler.ashx', answer(shellHandler));
  app.post('/handler/JQMobileHandler.ashx', answer(mobileShell));
  app.post('/handler/readConfig.ashx', answer(readConfig));
  app.post('/handler/SystemHandle.ashx', answer(systemHandler));
  app.post('/handler/SystemHandle_Flow.ashx', answer(workflow));
  app.post('/handler/SystemHandle_Flow2.ashx', answer(phoneWorkflow));
  app.post('/handler/PushHandler.ashx', answer(pushHandler));
  app.post('/handler/file_upload.ashx', answer(upload));
  app.post('/handler/UploadHandler.ashx', answer(mobileUpload));
  // With `true`, this endpoint and the four below send refusals as bare text, where the handlers
  // above use an error page.
  app.post('/main', answer(mainEndpoint, true));
  app.post('/flow', answer(desktopFlow, true));
  app.post('/file', answer(mainUpload, true));
  app.post('/logon', answer(officeLogon, true));
  app.post('/design', answer(designEndpoint, true));
  app.get('/design', answer(consolePage(options.www)));
  app.get('/design/:page', answer(dialogPage));
  app.get('/ReportViewerTemplate.aspx', answer(reportTemplate));
  app.get(/^\/report\/[^/]+\.html$/, answer(reportEntry));
  app.get('/file', answer(storedFile));
  app.get('/Files/*path', answer(storedFile));
  app.get('/captcha.png', answer(captcha));
  app.get('/Help/start.aspx', answer(help));
  app.get('/Help/push.aspx', answer(pushService));
  app.get('/Help/messages.aspx', answer(messagePage));
  app.get('/handler/JqFileHandler.ashx', answer(exportedFile));
  app.get('/sysmsg.mobile.xml', answer(controlTable));
  app.get('/sysmsg.xml', answer(messageTable));
  app.get('/MobileTimeout.aspx', answer(mobileTimeout));
  app.get('/PVQTimeout.aspx', (_request, response) => response.redirect('/timeout.html'));
  app.get('/account', answer(deliveredPage(options.www, 'account.html')));
  app.get('/favicon.ico', (_request, response) => response.redirect('/images/icon.svg'));
  app.get('/WorkflowFiles/PreView/:name', answer(preview));
  app.get(/^\/WorkflowFiles\/(WorkFlow\/\/?)?[^/]+$/, answer(workflowFile));
  app.get('/Image/WorkflowIcon/:name', answer(workflowIcon));
  app.use('/Image/MenuTree', express.static(join(import.meta.dirname, 'data/images')));
  // Work lists name their pages without an ending.
  app.all(/^\/client\/[^/.]+$/, (request, _response, next) => {
    // Puts ".html" before the query or, without one, at the end: "/client/orders?x=1" becomes
    // "/client/orders.html?x=1". The routes below then match the new address.
    request.url = request.url.replace(/\?|$/, '.html$&');
    next();
  });
  const delivered = /^\/(edition|alternate|client|bootstrap|semantic|mobile(\/sales)?|InnerPages)\/[^/]+\.html$/;
  // Must precede the next route, whose pattern also covers these folders. Since `answer` never
  // passes a request on, `deliveredPage` gets the GETs of the remaining folders, while the POST
  // route uses the whole pattern.
  app.get(/^\/(client|bootstrap|semantic)\/[^/]+\.html$/, answer(dataPage(options.www)));
  app.get(delivered, answer(deliveredPage(options.www)));
  app.post(delivered, answer(pageEndpoint));
  const pages = join(import.meta.dirname, 'pages');
  app.use('/json', express.static(join(pages, 'json')));
  app.get(/^\/mobile\/(site\.js|worker\.js|css\/.+\.png)$/, packFiles(pages), express.static(pages));
  app.get('/mobile/orvoApp.xml', (_request, response) => response.redirect('/orvoApp.xml'));
  // The pattern after it would match these addresses too, so this one has to stand first.
  app.post(/^\/(mobile|sales)\/[^/]+\.aspx$/, answer(mobileEndpoint));
  app.post(/^\/[^/]+\/[^/]+\.aspx$/, answer(pageEndpoint));
  // Takes any POST left over, so none reaches the built files below.
  app.post(/.*/, answer(unknownAddress));
  app.get('/main', answer(desktopMain(options.www)));
  // The log-on page hands its query on.
  app.get('/main.html', ({ query }, response, next) => (query.desktop ? response.redirect('/main') : next()));
  if (options.www) app.get('/logon', answer(webLogon(join(resolve(options.www), 'index.html'))));
  if (options.www) app.get('/', (_request, response) => response.redirect('/default.htm'));
  const setHeaders = (response: Response): void => {
    // The time is one year: 365 × 86400 seconds.
    if (response.req.query.v) response.set('Cache-Control', 'max-age=31536000, immutable'); // another release has another `?v=`
  };
  if (!options.www) return;
  // Comes before the plain files, so that clients that accept it get the packed form first.
  app.use(packFiles(resolve(options.www), setHeaders));
  // Without an index, since "/" is redirected above; the framework's own cache header is off, so
  // that only `setHeaders` decides.
  app.use(express.static(resolve(options.www), { index: false, cacheControl: false, setHeaders }));
}

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const world = new World(await openDatabases(options.dataFile));
  // Uploads lie beside the data file, so "data/server.db" goes with "data/files"; without one they
  // get a temporary folder that `close` removes.
  const folder = options.dataFile ? join(dirname(options.dataFile), 'files') : mkdtempSync(join(tmpdir(), 'files-'));
  const app = express();
  serve(app, options, world, new Files(resolve(folder)));
  // Has to come after the routes, as Express passes an error only to handlers registered later.
  app.use(tellNothing);
  const server = await new Promise<import('node:http').Server>((done, failed) => {
    // Listens on this machine alone. A port that is taken rejects the promise.
    const starting = app.listen(options.port, '127.0.0.1', (error?: Error) => (error ? failed(error) : done(starting)));
  });
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close: async () => {
      // Connections that clients keep open would otherwise hold up `server.close`.
      server.closeAllConnections();
      await new Promise((done) => server.close(done));
      world.close();
      // A folder beside a data file stays, because its uploads belong to the data kept there.
      if (!options.dataFile) rmSync(folder, { recursive: true, force: true });
    },
  };
}
