// The browser's own encryption key: made once, kept by the browser, and not to be taken out of it.
import { openStore } from './records';

/** Undefined where the page has no cryptography or may keep nothing. */
export async function keyOfThisBrowser(): Promise<CryptoKey | undefined> {
  if (!globalThis.crypto?.subtle) return undefined;
  try {
    const store = await openStore<CryptoKey>('keys');
    const kept = await store.get('credentials');
    if (kept) return kept;
    const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
    return await store.keepFirst('credentials', made);
  } catch {
    return undefined;
  }
}
