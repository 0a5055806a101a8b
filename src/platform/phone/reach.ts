// The way to a port that is there already, for whoever can do without one: the making of a port is left to the scripts that need it.
import { callWindow } from '../windows';
import type { Phone } from './contract';

/**
 * The top window's port, else the parent's, else this window's own: on some phones
 * a frame has plug-ins too, which never answer.
 */
export const reachPhone = (): Phone | undefined =>
  (callWindow('top', 'phonePort') ?? callWindow('parent', 'phonePort') ?? (globalThis as { phonePort?: () => Phone }).phonePort?.()) as
    | Phone
    | undefined;
