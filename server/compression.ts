// Texts go out compressed, as real servers send them: whoever tries the app on a phone waits no longer than its users will.
import { readFile, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { gzip, gzipSync } from 'node:zlib';
import type { Request, RequestHandler, Response } from 'express';

/** Less than this fits into one packet as it is. */
const WORTH_IT = 1400;

const takesGzip = (request: Request): boolean => !!request.acceptsEncodings('gzip');
const markPacked = (response: Response): Response => response.vary('Accept-Encoding').set('Content-Encoding', 'gzip');

/** For the texts that handlers send. */
export const packAnswers: RequestHandler = (request, response, next) => {
  const { send } = response;
  response.send = (body) => {
    const isLong = typeof body === 'string' && body.length > WORTH_IT;
    return isLong && takesGzip(request) ? send.call(markPacked(response), gzipSync(body)) : send.call(response, body);
  };
  next();
};

const pack = promisify(gzip);
const TEXT_FILE = /^\/(?!.*\.\.)[\w/.-]+\.(js|css|html?|xml|svg|map)$/;

/** For the files of a release: each is compressed once, until the next build changes it. */
export function packFiles(folder: string, setHeaders?: (response: Response) => void): RequestHandler {
  const packed = new Map<string, { changed: number; bytes: Promise<Buffer> }>();
  return async (request, response, next) => {
    const file = join(folder, request.path);
    const isText = request.method === 'GET' && TEXT_FILE.test(request.path) && takesGzip(request);
    const found = isText ? await stat(file).catch(() => undefined) : undefined;
    if (!found?.isFile() || found.size < WORTH_IT) return next();
    if (packed.get(file)?.changed !== found.mtimeMs)
      packed.set(file, { changed: found.mtimeMs, bytes: readFile(file).then((bytes) => pack(bytes)) });
    setHeaders?.(response);
    markPacked(response).type(extname(file)).set('Last-Modified', found.mtime.toUTCString());
    response.send(await packed.get(file)?.bytes);
  };
}
