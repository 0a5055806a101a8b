// The log-on fields that go encrypted when the page carries the server's public key, and plain when it has none.
import { byId, fieldOf } from '../fields';

type Encrypt = typeof import('../../lazy/rsa').encrypt;
let encrypt: Encrypt | undefined;

const publicKey = (): string => byId<HTMLInputElement>('_PUBLICKEY')?.value ?? '';

/** Resolves when `encryptData` can do its work. */
export async function encryptionReady(): Promise<void> {
  if (publicKey()) encrypt ??= (await import('../../lazy/rsa')).encrypt;
}

function secret(text: string): string {
  const key = publicKey();
  if (!key) return text;
  if (!encrypt) throw new Error('encryptData: wait for the encryption routine first');
  return encrypt(key, text);
}

/** Adds the fields `user`, `password` and `opassword` to the record, as the form has them. */
export function encryptData<T extends object>(record: T, form: HTMLElement): T & Record<string, string> {
  const fields: Record<string, string> = {};
  const user = fieldOf(form, 'user');
  const password = fieldOf(form, 'password');
  const old = fieldOf(form, 'opassword');
  if (user) fields.user = secret(user.value);
  if (password) fields.password = fieldOf(form, 'rpassword')?.value || secret(password.value);
  if (old) fields.opassword = secret(old.value);
  return Object.assign(record, fields);
}
