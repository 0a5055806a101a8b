// The way of a form's row to the server, as those need it who look for a new row whose save got no answer.
import { isText } from '../../data/conditions';
import { type LoadParams, type Row, splitRemoteName, type WhereItem } from '../../data/records';
import type { Resemblance, Server } from '../../data/unanswered';
import type { FailedRequest } from '../../platform/requests';
import { mastersOf } from '../around';
import { type Changes, changesOf, type QueryWord, type RowsAnswer, readRows, type Source, saveChanges } from '../requests';
import { markSpaces } from '../words';

/** The rows in a save's answer. Many servers send something else. */
export function savedRows(answer: string): Row[] {
  try {
    const rows: unknown = JSON.parse(answer);
    return Array.isArray(rows) ? rows.filter((row) => row && typeof row === 'object') : [];
  } catch {
    return [];
  }
}

const whereOf = (whereItems?: string | null): string =>
  markSpaces((JSON.parse(whereItems || '[]') as WhereItem[]).map(({ field, value }) => isText(field, value)).join(' and '));

/** Among the rows of its master. These reads know no order: the newest rows are taken from the end, where they most likely stand. */
export function look(
  source: Source,
  master: QueryWord | undefined,
  { rows = 1, whereItems, sort }: LoadParams,
  done: (answer: object) => void,
  failure?: Fail,
): void {
  const read = (page: number, then: (answer: RowsAnswer) => void): void =>
    readRows(source, { page, rows }, { ...master, whereString: whereOf(whereItems) }, { success: then, failure });
  read(1, (first) => {
    const total = Number(first.total) || 0;
    const last = Math.ceil(total / rows);
    const end = (all: Row[]): void => done({ ...first, total, rows: all });
    if (!sort || last < 2) end(first.rows ?? []);
    else read(last, ({ rows: newest = [] }) => read(last - 1, ({ rows: before = [] }) => end([...before, ...newest].reverse())));
  });
}

type Fail = (request: FailedRequest) => void;

export interface Way {
  source: Source;
  /** The grid that the form belongs to: its masters' rows go along. */
  grid?: HTMLElement;
  /** Whether a new row may go out. */
  isNew(changes: readonly Changes[]): boolean;
  /** Instead of an answer, when it may not. */
  refused(): void;
  askIfSame(resemblance: Resemblance, answer: (same: boolean) => void): void;
}

export function serverFor({ source, grid, isNew, refused, askIfSame }: Way): Server {
  const masters = mastersOf(grid);
  const target = masters.rows.length ? (masters.source ?? source) : source;
  const [nearest] = masters.rows;
  const master = nearest && { parentRow: nearest.row, parentTableName: nearest.tableName };
  return {
    askIfSame,
    loadData: (_remoteName, params, success, failure) => look(source, master, params, success, failure),
    updateData(_remoteName, [{ table, inserted = [], updated = [], deleted = [] }], mustBeNew, success, failure, completion) {
      const changes = changesOf(source.tableName, 'updated', {}, masters.rows);
      Object.assign(changes[changes.length - 1], { inserted, updated, deleted });
      if (mustBeNew && !isNew(changes)) {
        refused();
        return;
      }
      saveChanges(target, changes, {
        success(answer) {
          const rows = savedRows(answer);
          success([{ table, inserted: rows.slice(0, inserted.length), updated: rows.slice(inserted.length), deleted }]);
        },
        failure,
        completion,
      });
    },
  };
}

/** The name under which what is known of the table's rows is kept. */
export const commandOf = ({ remoteName }: Source): string => splitRemoteName(remoteName).command;
