// What differs between the protocols that serve rows. A dialect says what is sent and what an answer means; it sends nothing itself.
import type { Fields } from '../../platform/requests';
import type { ChangeSet, DuplicateCheck, ExportParams, LoadParams, Row, SavedSet, WhereItem } from '../records';

/** Builds the condition text; only dialects whose server takes one ask for it. */
export type Where = (whereStr: string | null | undefined, items: WhereItem[]) => string;

/** The row that a lock gives, or the key of the text that says why there is none. */
export type LockResult = { row: Row } | { refused: 'lockEdit' | 'lockDelete' };

/** A change set as the wire names its members. */
export type SentSet = ChangeSet | (Required<Omit<ChangeSet, 'table'>> & { tableName: string });

export interface Dialect {
  read(remoteName: string, params: LoadParams, where: Where): Fields;
  exportRows(remoteName: string, params: ExportParams, where: Where): Fields;
  /** The address of the file that an export's answer names, relative to the page. */
  fileAddress(answer: string, remoteName: string): string;
  changes(changes: readonly ChangeSet[], remoteName: string): SentSet[];
  save(remoteName: string, changes: readonly SentSet[], duplicateCheck: DuplicateCheck): Fields;
  /** The blocking question before a save whether its new rows exist already; left out where the save itself answers it. */
  duplicates?(remoteName: string, changes: readonly SentSet[]): Fields;
  saved(answer: unknown, changes: readonly SentSet[]): SavedSet[];
  lock(remoteName: string, keys: string, row: Row, lockType: string): Fields;
  locked(answer: unknown): LockResult;
  unlock(remoteName: string, keys: string, rows: readonly Row[]): Fields;
  /** The `mode` of a call of a server method. */
  methodMode: string;
  /** What an upload field needs: where the file goes, what must be told with it, and which answers are refusals. */
  upload: UploadWire;
}

export interface UploadWire {
  fields(options: Record<string, unknown>): Record<string, unknown>;
  /** The message of a refusal, or the stored files. */
  result(answer: string): { error: string } | { files: UploadedFile[] };
  /** Whether the field's `filter`, `onBeforeUpLoad` and `onSuccess` count. */
  handlers: readonly ('filter' | 'onBeforeUpLoad' | 'onSuccess')[];
}

export interface UploadedFile {
  name: string;
  [member: string]: unknown;
}

/** The conditions that a caller hands over as JSON text. */
export function whereItemsOf({ whereItems }: { whereItems?: unknown }): WhereItem[] {
  const items: unknown = typeof whereItems === 'string' ? JSON.parse(whereItems || '[]') : whereItems;
  return Array.isArray(items) ? items : [];
}
