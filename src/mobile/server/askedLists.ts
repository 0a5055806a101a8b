// The lists that a page has asked for: those that are on their way, and those that were read ahead for its fields.
import type { Row } from '../../data/records';
import type { FailedRequest } from '../../platform/requests';
import type { CacheOptions } from '../offline/options';
import type { Page, RowsAnswer, Source } from './requests';

export interface Wanted extends Source, Page, Omit<CacheOptions, 'id' | 'remoteName' | 'tableName'> {
  whereString: string;
}

export type Done = (answer?: RowsAnswer, refusal?: FailedRequest) => void;

export interface Asked {
  /** Whose page the answer was read ahead for: it is there as long as that. */
  owner?: Element;
  answer?: RowsAnswer;
  waiting: Done[];
}

export const asked = new Map<string, Asked>();

export const keyOf = ({ remoteName, tableName, whereString, page, rows }: Wanted): string =>
  JSON.stringify([remoteName, tableName, whereString, page, rows]);

/** Gives all rows of a source when a field's list of them has been read ahead, or is on its way; else nothing, at once. */
export function findWholeList({ remoteName, tableName }: Source, done: (rows?: readonly Row[]) => void): void {
  const found = asked.get(keyOf({ remoteName, tableName, whereString: '' }));
  if (found && !found.answer) found.waiting.push((answer) => done(answer?.rows));
  else done(found?.answer?.rows);
}
