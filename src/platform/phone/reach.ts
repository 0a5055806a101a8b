// The way to a port that is there already, for whoever can do without one: the making of a port is left to the scripts that need it.
import { local } from '../storage';
import { callWindow } from '../windows';
import type { CredentialName, Phone } from './contract';

/**
 * The top window's port, else the parent's, else this window's own: on some phones
 * a frame has plug-ins too, which never answer.
 */
export const reachPhone = (): Phone | undefined =>
  (callWindow('top', 'phonePort') ?? callWindow('parent', 'phonePort') ?? (globalThis as { phonePort?: () => Phone }).phonePort?.()) as
    | Phone
    | undefined;

/** The name of a secret in the phone's store, and in a browser's storage. */
export const keyOf = (name: string): string => `orvo_${name}`;

/** Forgets a secret, also on pages that have no port: a browser's storage is the same for all of them. */
export function dropSecret(name: CredentialName): void {
  const phone = reachPhone();
  if (phone) phone.credentials.remove(name).catch(console.error);
  else local.remove(keyOf(name));
}
