// What a question says of the rows that something takes with it.
import { ask, type DesignFields } from '../designer/support/request';
import { ownWords } from '../designer/support/words';

/** `words` with the number of rows that such a read finds; nothing where there are none, or where they can't be counted. */
export async function rowsLost(read: DesignFields, words: string): Promise<string> {
  const { total } = await ask<{ total?: number }>({ ...read, page: 1, rows: 1 }, 'loading').catch(() => ({ total: 0 }));
  return total ? ownWords(words).replace('{0}', total.toLocaleString()) : '';
}
