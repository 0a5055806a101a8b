// Whether these pages work without the server. Log-on, menu and reads store it.
import { local } from '../../platform/storage';
import { hasNetwork } from '../server/network';

export const isOffline = (): boolean => local.get('onLineState') === 'false';
/** An answer of the server has said so. */
export const isOnline = (): boolean => local.get('onLineState') === 'true';
export const setOnline = (isOnline: boolean): void => local.set('onLineState', `${isOnline}`);

/** Requests get no answer, though the phone has a network. Only this page knows: others, and its own reads, go on trying. */
let isUnheard = false;
export const noteSilence = (): void => {
  isUnheard = hasNetwork();
};
const steps: (() => void)[] = [];
/** For what waits until the server answers. */
export const whenAnswered = (step: () => void): void => void steps.push(step);
/** Something could be read. */
export function noteAnswer(): void {
  isUnheard = false;
  if (!isOnline()) setOnline(true);
  for (const step of steps) step();
}

/** Whether the changes of grids that keep their rows wait on the device. */
export const isOutOfReach = (): boolean => isOffline() || isUnheard;
