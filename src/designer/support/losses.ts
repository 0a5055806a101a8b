// What the console tells its user before something goes: what goes with it, or no longer works without it.
import { whileReading } from '../../kit/desktop/progress';
import { ask, type DesignFields } from './request';
import { caption, listed, ownWords } from './words';

/** `words` with the number of rows that such a read finds; nothing where there are none, or where they can't be counted. */
export async function rowsLost(read: DesignFields, words: string): Promise<string> {
  const { total } = await ask<{ total?: number }>({ ...read, page: 1, rows: 1 }).catch(() => ({ total: 0 }));
  return total ? ownWords(words).replace('{0}', total.toLocaleString()) : '';
}

/** The pages that such a question finds: they stay as they are, and have nothing to read when the name that they use has gone. */
export async function pagesLost(fields: Record<string, unknown>): Promise<string> {
  const names = await ask<string[]>({ ...fields, mode: 'usedBy' }).catch(() => []);
  return names.length ? ownWords('Pages and reports that will no longer work: {0}').replace('{0}', () => listed(names)) : '';
}

/** What is to be told; "" when that is nothing. Undefined when the user has given up the wait for it, and with it what was to follow. */
export type Told = string | undefined;

/** All that is to be told, each on a line of its own. The page waits for it. */
export const together = (...told: Promise<string>[]): Promise<Told> =>
  whileReading(
    caption('loading'),
    Promise.all(told).then((all) => all.filter(Boolean).join('\n')),
  );
