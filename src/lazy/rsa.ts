// Encrypts short texts for the server, loaded only by pages that carry its public key.
import JSEncrypt from 'jsencrypt';

/** The encrypted text; throws when the key cannot be read or the text is too long for it. */
export function encrypt(publicKey: string, text: string): string {
  const routine = new JSEncrypt();
  routine.setPublicKey(publicKey);
  const encrypted = routine.encrypt(text);
  if (!encrypted) throw new Error('The page has a public key that cannot encrypt');
  return encrypted;
}
