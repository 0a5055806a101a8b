import { reachPhone } from '../../platform/phone/reach';

/** Whether the device reports a network; that does not say that an answer comes. */
export const hasNetwork = (): boolean => navigator.onLine && reachPhone()?.network.type() !== 'none';
