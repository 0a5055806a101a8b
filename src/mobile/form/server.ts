// The way of a form's row to the server, as those need it who look for a new row whose save got no answer.
import { isUnanswered } from '../../data/answers';
import { type Row, splitRemoteName } from '../../data/records';
import type { Resemblance, Server } from '../../data/unanswered';
import type { FailedRequest } from '../../platform/requests';
import { mastersOf } from '../control/surroundings';
import { noteSilence } from '../offline/flag';
import { look, withKeys } from '../server/currentRows';
import { type Changes, changesOf, type Master, type Source, saveChanges } from '../server/requests';
import { messageOf } from '../texts/messages';

/** The rows in a save's answer. Many servers send something else. */
export function savedRows(answer: string): Row[] {
  try {
    const rows: unknown = JSON.parse(answer);
    return Array.isArray(rows) ? rows.filter((row) => row && typeof row === 'object') : [];
  } catch {
    return [];
  }
}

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
      const save = (above: readonly Master[]): void => {
        const changes = changesOf(source.tableName, 'updated', {}, above);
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
      };
      /** Nothing has gone out. */
      const refuse = (request: FailedRequest): void => {
        if (isUnanswered(request)) noteSilence();
        failure?.({ responseText: messageOf(request), status: 500 });
        completion?.();
      };
      if (masters.rows.length) void withKeys(masters.rows).then(save, refuse);
      else save([]);
    },
  };
}

/** The name under which what is known of the table's rows is kept. */
export const commandOf = ({ remoteName }: Source): string => splitRemoteName(remoteName).command;
