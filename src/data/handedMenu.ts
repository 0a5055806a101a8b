// The user's menu: the log-on page reads it while it waits for other answers, and hands it to the main page, for this very log-on alone.
import { type Failure, send } from '../platform/requests';
import { readRecord, session } from '../platform/storage';
import { logonTime } from './reader';

const KEY = 'menu';

/** What the server says; nothing after a `failure`. */
export const readMenu = (address: string, failure?: Failure): Promise<unknown> =>
  new Promise((done) => {
    const fields = { mode: 'getMenus', MODULETYPE: 'PVQ' };
    send<unknown>(address, fields, { json: true, success: done, failure, completion: () => done(undefined) });
  });

export async function handMenuOn(address: string): Promise<void> {
  const logon = logonTime();
  const menu = await readMenu(address);
  if (menu) session.set(KEY, JSON.stringify({ logon, menu }));
}

/** Counts once. Where there is one, its user has logged on a moment ago. */
export function takeHandedMenu(): unknown {
  const { logon, menu } = readRecord<{ logon?: number; menu?: unknown }>(session, KEY) ?? {};
  session.remove(KEY);
  return logon === logonTime() ? menu : undefined;
}
