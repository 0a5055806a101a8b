// Texts that go encrypted when the page carries the server's public key, and plain when it has none.

type Encrypt = typeof import('../lazy/rsa').encrypt;
let encrypt: Encrypt | undefined;

const publicKey = (): string => (document.getElementById('_PUBLICKEY') as HTMLInputElement | null)?.value ?? '';

/** Resolves when `secret` can do its work. */
export async function encryptionReady(): Promise<void> {
  if (publicKey()) encrypt ??= (await import('../lazy/rsa')).encrypt;
}

export function secret(text: string): string {
  const key = publicKey();
  if (!key) return text;
  if (!encrypt) throw new Error('encryptData: wait for the encryption routine first');
  return encrypt(key, text);
}
