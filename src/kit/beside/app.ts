// The app's window shows what its pages, and those of the server in its frames, have beside them.
import { isOnServer } from '../../platform/address';
import { answerFrames } from '../../platform/askApp';
import { findBridge } from '../../platform/phone/bridge';
import { type Kind, NAME } from '.';

/** Only what the server has. */
export async function showBeside(kind: Kind, address: string): Promise<void> {
  if (!isOnServer(address)) return;
  const layer = await import('./layer');
  await layer[kind](address);
}

if (findBridge() && window.top === window) {
  Object.assign(globalThis, { [NAME]: showBeside });
  answerFrames({
    async showBeside(what) {
      if (what) void showBeside(what.kind, what.address);
      return true;
    },
  });
}
