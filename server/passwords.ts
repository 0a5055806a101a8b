// Passwords: stored as salted hashes; a log-on page may send them encrypted with the server's public key.
import { constants, generateKeyPairSync, privateDecrypt, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

export function hashPassword(password: string, salt = randomBytes(16).toString('hex')): string {
  return `${salt}:${scryptSync(password, salt, 32, { N: 1024 }).toString('hex')}`;
}

/** A user who has been given none can't be meant by any. */
export function isPassword(password: string, hash: string): boolean {
  return hash.includes(':') && timingSafeEqual(Buffer.from(hashPassword(password, hash.split(':')[0])), Buffer.from(hash));
}

export interface Keys {
  publicKey: string;
  privateKey: string;
  /** The length of an encrypted text. */
  size: number;
}
export function newKeys(bits: number): Keys {
  const pair = generateKeyPairSync('rsa', {
    modulusLength: bits,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });
  return { ...pair, size: bits / 8 };
}

/** Until an administrator asks for others. */
let first: Keys | undefined;
function keysOf({ keys }: { keys?: Keys }): Keys {
  first ??= newKeys(2048);
  return keys ?? first;
}

/** As pages need it to encrypt what is typed. */
export const publicKey = (world: { keys?: Keys }): string => keysOf(world).publicKey.replace(/-----[A-Z ]+-----|\s/g, '');

/** The text behind an encrypted field; undefined when it was not encrypted with our key. */
export function decrypt(world: { keys?: Keys }, text: string): string | undefined {
  const { privateKey, size } = keysOf(world);
  const bytes = Buffer.from(text, 'base64');
  if (bytes.length !== size) return undefined;
  try {
    // The padding is read here: this version of the library refuses to do it.
    const raw = privateDecrypt({ key: privateKey, padding: constants.RSA_NO_PADDING }, bytes);
    const end = raw.indexOf(0, 2);
    return raw[0] === 0 && raw[1] === 2 && end > 9 ? raw.subarray(end + 1).toString('utf8') : undefined;
  } catch {
    return undefined;
  }
}
