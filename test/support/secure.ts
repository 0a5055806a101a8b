// Answers https for any name, with a certificate made on the spot: browsers of tests are told to take it.
import { generateKeyPairSync, sign } from 'node:crypto';
import { type IncomingMessage, request, type ServerResponse } from 'node:http';
import { createServer, type Server } from 'node:https';
import { pipeline } from 'node:stream';

const SEQUENCE = 0x30;
const NUMBER = 0x02;
const BITS = 0x03;
const TIME = 0x17;
const VERSION = 0xa0;

/** One value with its kind and its length, as certificates write them. */
function part(kind: number, ...inner: (Buffer | number[] | string)[]): Buffer {
  const body = Buffer.concat(inner.map((one) => Buffer.from(one as string)));
  const { length } = body;
  const size = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255];
  return Buffer.concat([Buffer.from([kind, ...size]), body]);
}

function makeCertificate(): { key: string; cert: string } {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' });
  const signedWith = part(SEQUENCE, [6, 8, 0x2a, 0x86, 0x48, 0xce, 0x3d, 4, 3, 2]); // ECDSA with SHA-256
  const nobody = part(SEQUENCE);
  const times = part(SEQUENCE, part(TIME, '200101000000Z'), part(TIME, '491231235959Z'));
  const head = [part(VERSION, part(NUMBER, [2])), part(NUMBER, [1]), signedWith, nobody, times, nobody];
  const told = part(SEQUENCE, ...head, publicKey.export({ type: 'spki', format: 'der' }));
  const whole = part(SEQUENCE, told, signedWith, part(BITS, [0], sign('sha256', told, privateKey)));
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }) as string,
    cert: `-----BEGIN CERTIFICATE-----\n${whole.toString('base64')}\n-----END CERTIFICATE-----\n`,
  };
}

type Answer = (request: IncomingMessage, response: ServerResponse) => void;

/** Hands everything on to a server without https; what breaks off there breaks off here. */
export const passTo =
  (address: string): Answer =>
  (asked, response) => {
    const { method, headers, url = '/' } = asked;
    const next = request(`${address}${url}`, { method, headers: { ...headers, 'x-forwarded-proto': 'https' } }, (answer) => {
      response.writeHead(answer.statusCode ?? 500, answer.headers);
      pipeline(answer, response, () => undefined);
    });
    next.on('error', () => response.destroy());
    response.on('close', () => next.destroy());
    asked.pipe(next);
  };

export const serveSecurely = (answer: Answer): Promise<Server> =>
  new Promise((done) => {
    const server = createServer(makeCertificate(), answer).listen(0, '127.0.0.1', () => done(server));
  });
