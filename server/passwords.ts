// Passwords: stored as salted hashes; a log-on page may send them encrypted with the server's public key.
import { constants, generateKeyPairSync, privateDecrypt, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

export function hashPassword(password: string, salt = randomBytes(16).toString('hex')): string {
  return `${salt}:${scryptSync(password, salt, 32, { N: 1024 }).toString('hex')}`;
}

export function isPassword(password: string, hash: string): boolean {
  return timingSafeEqual(Buffer.from(hashPassword(password, hash.split(':')[0])), Buffer.from(hash));
}

let keys: { publicKey: string; privateKey: string } | undefined;

function keyPair(): { publicKey: string; privateKey: string } {
  keys ??= generateKeyPairSync('rsa', {
    modulusLength: 2048,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });
  return keys;
}

export const publicKey = (): string => keyPair().publicKey;

/** The text behind an encrypted field; undefined when it was not encrypted with our key. */
export function decrypt(text: string): string | undefined {
  const bytes = Buffer.from(text, 'base64');
  if (bytes.length !== 256) return undefined;
  try {
    // The padding is read here: this version of the library refuses to do it.
    const raw = privateDecrypt({ key: keyPair().privateKey, padding: constants.RSA_NO_PADDING }, bytes);
    const end = raw.indexOf(0, 2);
    return raw[0] === 0 && raw[1] === 2 && end > 9 ? raw.subarray(end + 1).toString('utf8') : undefined;
  } catch {
    return undefined;
  }
}
