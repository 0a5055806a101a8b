// Where the rows of desktop pages come from and go to: the server's main endpoint, in the dialect of this family.
import { createTransport, type LockStep } from '../core/transport';
import type { ExportParams, LockType, Row } from '../data/records';
import { text } from '../data/texts';
import type { Dialect } from '../data/wire/dialect';
import { mainDialect } from '../data/wire/main';
import { progress } from '../kit/desktop/progress';
import { serverAddress } from '../platform/settings';
import { install } from './page';

const present = (params: object): Record<string, unknown> =>
  Object.fromEntries(Object.entries(params).filter(([, value]) => value !== undefined));

const dialect: Dialect = {
  ...mainDialect,
  /** What is not asked for is not named; a condition that was taken back goes as an empty field. */
  read: (remoteName, params, where) => mainDialect.read(remoteName, present(params), where),
  exportRows: (remoteName, { title, ...params }, where) => mainDialect.exportRows(remoteName, present(params) as ExportParams, where),
  save: (remoteName, changes, duplicateCheck) => mainDialect.save(remoteName, changes, duplicateCheck ?? undefined),
};

const transport = createTransport({
  dialect,
  address: () => serverAddress('../main'),
  wordsFor: (known, { heldBy }) => (heldBy ? `${known} (${heldBy})` : known),
});

let isBeside = false;

/** A lock that is asked for within `ask` keeps nobody from his work. */
export function besideWork(ask: () => void): void {
  isBeside = true;
  try {
    ask();
  } finally {
    isBeside = false;
  }
}

/** While the server is asked, the user begins nothing else. */
function addLock(name: string, keys: string, row: Row, lockType: LockType, result?: LockStep): void {
  if (isBeside || !lockType || !keys) {
    transport.addLock(name, keys, row, lockType, result);
    return;
  }
  const { close } = progress(text('loading').trim());
  transport.addLock(name, keys, row, lockType, (...answer) => {
    close();
    result?.(...answer);
  });
}

install({ ...transport, addLock });
