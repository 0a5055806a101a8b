// Passwords and push secrets: in the phone's protected store, and in memory while a page lives. Never in clear text anywhere else.
import { local } from '../storage';
import { type Bridge, pluginOf } from './bridge';
import type { CredentialName, Credentials } from './contract';
import { keyOfThisBrowser } from './keys';
import { keyOf } from './reach';

/**
 * Keeps a few named secrets in a lasting vault, with a copy in memory that answers at once. The
 * vault is the phone's secure store where its plug-in exists, otherwise the browser's local
 * storage with encrypted values. `load` fills the memory once; until then `peek` gives "" for
 * whatever has not been set. Changes go to memory first and then to the vault, so memory is what
 * decides when the two overlap.
 */
const NAMES: CredentialName[] = ['password', 'server_api_key', 'p12_file_password'];

interface Vault {
  read(name: string): Promise<string>;
  /** `isCurrent` tells whether the value still stands when it is ready to be written. */
  write(name: string, value: string, isCurrent: () => boolean): Promise<void>;
  remove(name: string): Promise<void>;
}

/** The calls of the phone's store as its plug-in names them. */
interface SecureStorage {
  internalGetItem(item: { prefixedKey: string; sync: boolean }): Promise<{ data: string | null }>;
  internalSetItem(item: { prefixedKey: string; data: string; sync: boolean; access: number }): Promise<void>;
  internalRemoveItem(item: { prefixedKey: string; sync: boolean }): Promise<unknown>;
}

const ONLY_ON_THIS_PHONE = 1;

const phoneVault = (store: SecureStorage): Vault => ({
  // A missing entry comes as null and is read as "", the same as in the browser's vault.
  read: async (name) => (await store.internalGetItem({ prefixedKey: keyOf(name), sync: false })).data ?? '',
  write: (name, data) => store.internalSetItem({ prefixedKey: keyOf(name), data, sync: false, access: ONLY_ON_THIS_PHONE }),
  remove: async (name) => void (await store.internalRemoveItem({ prefixedKey: keyOf(name), sync: false })),
});

const toText = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes));
const toBytes = (text: string): Uint8Array<ArrayBuffer> => Uint8Array.from(atob(text), (char) => char.charCodeAt(0));

/** Encrypted with a key that scripts cannot read. Plain http pages have no cryptography: nothing is kept there. */
const browserVault = (): Vault => ({
  async read(name) {
    const kept = local.get(keyOf(name));
    // The key is fetched only when something is stored, so an empty entry costs no key lookup.
    const key = kept ? await keyOfThisBrowser() : undefined;
    if (!key) return '';
    const bytes = toBytes(kept);
    // The first 12 bytes are the initialisation vector that `write` put there, the rest is the
    // ciphertext with its tag. Decryption rejects when the key or the data doesn't match, and
    // `loadOne` turns that into "".
    const plain = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: bytes.slice(0, 12) }, key, bytes.slice(12));
    return new TextDecoder().decode(plain);
  },
  async write(name, value, isCurrent) {
    const key = await keyOfThisBrowser();
    if (!key) return;
    // AES-GCM must never use a vector twice with the same key, so each write draws a new one. A
    // value of 4 bytes is stored as 12 + 4 + 16 = 32 bytes, before base64.
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const secret = new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(value)));
    // Encrypting takes time. If `set` or `remove` has changed the value meanwhile, writing now
    // would bring the old one back.
    if (isCurrent()) local.set(keyOf(name), toText(new Uint8Array([...iv, ...secret])));
  },
  remove: async (name) => local.remove(keyOf(name)),
});

export function createCredentials(bridge?: Bridge): Credentials & { load(): Promise<void> } {
  const store = pluginOf<SecureStorage>(bridge, 'SecureStorage');
  const vault = store ? phoneVault(store) : browserVault();
  const memory = new Map<string, string>();
  let loading: Promise<void> | undefined;

  const loadOne = async (name: string): Promise<void> => {
    const value = await vault.read(name).catch(() => '');
    // A value set or removed while the vault was being read is newer than what was read, and
    // stays.
    if (!memory.has(name)) memory.set(name, value);
  };
  const load = (): Promise<void> => {
    // All callers share one promise, so the vault is read once. A failed read counts as "" and
    // doesn't hold up the other names.
    loading ??= Promise.all(NAMES.map(loadOne)).then(() => undefined);
    return loading;
  };
  const peek = (name: CredentialName): string => memory.get(name) ?? '';
  return {
    load,
    peek,
    get password() {
      return peek('password');
    },
    async get(name) {
      await load();
      return peek(name);
    },
    set(name, value) {
      memory.set(name, value);
      return vault.write(name, value, () => memory.get(name) === value);
    },
    remove(name) {
      // An empty entry, not a deleted one: `loadOne` would fill a missing name with the old value
      // if its read were still under way.
      memory.set(name, '');
      return vault.remove(name);
    },
  };
}
