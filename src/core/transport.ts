// The operations by which every control reaches the server, made from a dialect. A page's later scripts may put others in their place,
// so they are always called by name through `$`.
import $ from 'jquery';
import { isUnanswered, reasonOf } from '../data/answers';
import type { ChangeSet, DatasetResult, DuplicateCheck, ExportParams, LoadParams, LockType, Row, SavedSet } from '../data/records';
import { findText, text } from '../data/texts';
import type { Dialect, Where } from '../data/wire/dialect';
import { leaveFreely } from '../kit/waysOut';
import { isLeaving } from '../platform/leaving';
import { type FailedRequest, type Failure, type Fields, send as plainSend, sendOnLeaving } from '../platform/requests';
import { serverAddress } from '../platform/settings';
import { type AskLock, HeldLocks } from './locks';

type Name = string | null | undefined;
export type LockStep = (row: Row | null, isOpen?: boolean, words?: string) => void;

export interface Transport {
  /**
   * Reads rows of a source. `success` gets `{rows,total}`, or with `total:false` the list of rows alone:
   * `$.loadData('sBasic.Customers',{whereStr:"City='London'",total:false},function(rows){…})`.
   */
  loadData<T = DatasetResult>(name: Name, params: LoadParams, success?: (answer: T) => void, failure?: Failure, end?: () => void): void;
  /** @internal The row with the highest value in a field, before the call returns; nothing when it can't be read. */
  findHighest(name: Name, field: string, params?: LoadParams): Row | undefined;
  /** @internal Has the server write rows into a file; `success` gets the file's address, ready to be opened. */
  exportData(name: Name, params: ExportParams, success?: (address: string) => void, failure?: Failure, end?: () => void): void;
  /**
   * Saves rows, those of a master before its details'. `success` gets them as the server has them now:
   * `$.updateData('sBasic.Customers',[{table:'Customers',updated:[row]}],false,function(saved){…})`.
   */
  updateData(
    name: Name,
    changes: ChangeSet[],
    duplicateCheck?: DuplicateCheck,
    success?: (saved: SavedSet[]) => void,
    failure?: Failure,
    end?: () => void,
  ): void;
  /**
   * @internal `result` gets the row to work on, or null when the row may not be used; the user has then been told why, in these words. With `isOpen`
   * nobody has refused it: the question has failed.
   */
  addLock(name: Name, keys: Name, row: Row, lockType: LockType, result?: LockStep): void;
  /** @internal */
  removeLock(name: Name, keys: Name, rows: Row[] | null | undefined, result?: () => void): void;
  /** Runs a method of a server module. `result` gets the answer as text; with `true` in its place the page stands still until the call gives the answer. */
  callMethod(module: string, method: string, parameters?: object | null, result?: ((answer: string) => void) | true): string | null;
  /** The same with `true`. */
  callSyncMethod(module: string, method: string, parameters?: object | null): string | null;
}

export interface Wire {
  dialect: Dialect;
  /** Where requests go, asked at each call. */
  address(): string;
  where?: Where;
  /** For a server that wants more in every request. */
  send?: typeof plainSend;
  leave?: typeof sendOnLeaving;
  /** What the user reads for the text of a refused lock. */
  wordsFor?(known: string, request: FailedRequest): string;
}

const noCondition: Where = () => '';

/** A refused lock: the server's answer may be the key of a text. Answers what the user then reads. */
function showRefusal(request: FailedRequest, wordsFor: Wire['wordsFor']): string | undefined {
  const known = findText(request.responseText);
  const words = known === undefined ? undefined : (wordsFor?.(known, request) ?? known);
  if (words === undefined) $.showError(request);
  else $.alert(words, 'warning');
  return words;
}

let startsAnew = false;
/** The browser shows a left page again as it was, but the record that is open there may be somebody else's by now. */
function startAnew(): void {
  startsAnew = true; // it holds no lock that it could give back again
  leaveFreely(() => window.location.reload());
}

export function createTransport({
  dialect,
  address,
  where = noCondition,
  send = plainSend,
  leave = sendOnLeaving,
  wordsFor,
}: Wire): Transport {
  const post = <T>(fields: Fields, success?: (answer: T) => void, failure?: Failure, completion?: () => void): void =>
    send<T>(address(), fields, { json: true, success, failure, completion });

  const askLock: AskLock = (name, keys, row, lockType, result) =>
    post(
      dialect.lock(name, keys, row, lockType),
      (answer) => result(dialect.locked(answer)),
      (request) => result(request.responseText === 'lockEdit' ? { refused: 'lockEdit' } : { failed: { responseText: reasonOf(request) } }),
    );
  const locks = new HeldLocks(askLock, { loadData: (...given) => $.loadData(...given) });

  /** Whether the rows may be saved; the user has been told when not. */
  function isNew(fields: Fields): boolean {
    let allowed = false;
    const success = (answer: string): void => {
      allowed = answer !== 'false';
      if (!allowed) $.alert(text('validateDuplicate').replace('({0})', ''), 'warning');
    };
    send(address(), fields, { sync: true, success, failure: (request) => $.showError(request) });
    return allowed;
  }

  return {
    loadData(name, params, success, failure, end) {
      if (name) post(dialect.read(name, params, where), success, failure, end);
    },

    findHighest(name, field, params) {
      const found: Row[] = [];
      if (!name) return undefined;
      const first = { ...params, page: 1, rows: 1, sort: field, order: 'desc' };
      const success = ({ rows }: DatasetResult): void => void found.push(...rows);
      send<DatasetResult>(address(), dialect.read(name, first, where), { sync: true, json: true, success });
      return found[0];
    },

    exportData(name, params, success, failure, end) {
      if (!name) return;
      const done = (answer: string): void => success?.(serverAddress(dialect.fileAddress(answer, name)));
      send(address(), dialect.exportRows(name, params, where), { success: done, failure, completion: end });
    },

    updateData(name, changes, duplicateCheck, success, failure, end) {
      if (!name) return;
      const sent = dialect.changes(changes, name);
      if (duplicateCheck && sent[0]?.inserted?.length && dialect.duplicates) {
        let allowed = false;
        try {
          allowed = isNew(dialect.duplicates(name, sent));
        } finally {
          if (!allowed) end?.();
        }
        if (!allowed) return;
      }
      const done = (answer: unknown): void => {
        locks.saved(name, changes);
        success?.(dialect.saved(answer, sent));
      };
      const turn = locks.turnFor(name, changes);
      const completion = (): void => {
        turn.end();
        end?.();
      };
      const failed: Failure = (request, ...why) => {
        if (isUnanswered(request)) locks.unsure(name, changes);
        failure?.(request, ...why);
      };
      const steps = { before: turn.begin, success: done, failure: failed, completion };
      send(address(), dialect.save(name, sent, duplicateCheck), { json: true, ...steps });
    },

    addLock(name, keys, row, lockType, result) {
      if (!lockType || !keys) {
        result?.(row);
        return;
      }
      const taken = locks.take(name ?? '', keys, lockType, row);
      const done = (answer: unknown): void => {
        const lock = dialect.locked(answer);
        taken('row' in lock ? lock.row : undefined);
        if ('refused' in lock) {
          const words = text(lock.refused);
          $.alert(words, 'warning');
          result?.(null, false, words);
        } else result?.(lock.row);
      };
      const failure = (request: FailedRequest): void => {
        taken();
        const words = showRefusal(request, wordsFor);
        result?.(null, words === undefined, words ?? reasonOf(request));
      };
      post(dialect.lock(name ?? '', keys, row, lockType), done, failure);
    },

    removeLock(name, keys, rows, result) {
      const completion = name && keys && rows ? locks.give(name, keys, rows) : undefined;
      if (!name || !keys || !rows?.length || startsAnew) result?.();
      else if (isLeaving()) {
        leave(address(), dialect.unlock(name, keys, rows));
        window.addEventListener('pageshow', startAnew);
      } else {
        const success = (): void => result?.();
        send(address(), dialect.unlock(name, keys, rows), { success, failure: (request) => $.showError(request), completion });
      }
    },

    callMethod(module, method, parameters, result) {
      const fields = { mode: dialect.methodMode, module, method, parameters: JSON.stringify(parameters ?? {}) };
      let returned: string | null = null;
      const sync = result === true;
      const success = (answer: string): void => {
        if (result === true) returned = answer;
        else result?.(answer);
      };
      send(address(), fields, { sync, success, failure: (request) => $.showError(request) });
      return returned;
    },

    callSyncMethod: (module, method, parameters) => $.callMethod(module, method, parameters, true),
  };
}

declare global {
  interface JQueryStatic extends Transport {}
}
