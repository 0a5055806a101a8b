// Rows on their way to the server. Whoever sends them (grid, form, list, schedule), no other save sends them again meanwhile,
// and what is changed on screen during the save is told apart from what was sent.
import type { FailedRequest } from '../../platform/requests';
import { type ChangeSet, type DuplicateCheck, keyFields, type Row, type SavedSet, splitRemoteName } from '../records';
import { knownOf, type Server, saveOnce } from '../unanswered';
import { idOf } from '../unanswered/seen';
import { asText } from '../values';
import { forgetSent, noteSent, originals, toSend } from './ownChanges';
import { beginSave } from './turns';
import { forgetReason } from './unstored';

export type Sender = Server;

export interface SendSteps {
  success(saved: SavedSet[]): void;
  failure?(request: FailedRequest): void;
  completion?(): void;
  /** Further remote names under which the page shows these rows: their reads wait for the save too. */
  readonly shownAs?: readonly string[];
}

/** Each row under way with its values as they were sent. */
const underWay = new Map<Row, Row>();

export const isUnderWay = (row: Row): boolean => underWay.has(row);

export const rowsOfChanges = (changes: readonly ChangeSet[]): Row[] =>
  changes.flatMap(({ inserted = [], updated = [], deleted = [] }) => [...inserted, ...updated, ...deleted]);

/** The change sets with only those rows that are to stay. */
export function keepRows<Changes extends ChangeSet>(changes: readonly Changes[], stays: (row: Row) => boolean): Changes[] {
  const left = (rows: Row[] = []): Row[] => rows.filter(stays);
  return changes
    .map((set) => ({ ...set, inserted: left(set.inserted), updated: left(set.updated), deleted: left(set.deleted) }))
    .filter((set) => rowsOfChanges([set]).length);
}

/** Whether the row was changed since it was sent. */
export function isTouched(row: Row): boolean {
  const sent = underWay.get(row);
  return !!sent && Object.keys({ ...sent, ...row }).some((name) => sent[name] !== row[name]);
}

/** The row as the server has it once the save under way is through. */
export const asSent = (row: Row): Row => ({ ...(underWay.get(row) ?? row) });

/** Takes over what the server made of a row, but for the values that were changed on screen meanwhile. */
export function mergeSaved(row: Row, saved: Row): void {
  const sent = underWay.get(row) ?? row;
  for (const [name, value] of Object.entries(saved)) if (sent[name] === row[name]) sent[name] = row[name] = value;
}

const likeness = (sent: Row, answered: Row): number =>
  Object.entries(sent).filter(([name, value]) => asText(answered[name]) === asText(value)).length;

/**
 * What the server made of the new rows of a change set, in the order of those; undefined when that cannot be told. It may answer in another
 * order than it was asked, and name the changed rows, which their keys tell apart, among the new ones.
 */
export function newRowsOf({ inserted = [], updated = [] }: ChangeSet, answered: Row[] | undefined, keys = ''): Row[] | undefined {
  if (!answered) return inserted;
  const keyOf = (row: Row): string => JSON.stringify(keyFields(keys).map((key) => asText(row[key])));
  const changed = new Set(updated.map(keyOf));
  const rows = answered.filter((row) => !changed.has(keyOf(row)));
  const isOwn = (row: Row, index: number): boolean => {
    const sent = underWay.get(row) ?? row;
    const own = likeness(sent, rows[index]);
    return own === Object.keys(sent).length || rows.every((other) => likeness(sent, other) <= own);
  };
  return rows.length === inserted.length && inserted.every(isOwn) ? rows : undefined;
}

/** A changed row, what goes out of it, and what was known of it. */
interface Going {
  row: Row;
  own: Row;
  known: Row;
}

/** Servers may answer with what they were sent: whoever hears of a save gets whole rows. */
function wholeRow(answered: Row, going: readonly Going[], keys: string): Row {
  const same = going.find(({ own }) => own === answered);
  const one = same ?? (keys ? going.find(({ own }) => idOf(own, keys) === idOf(answered, keys)) : undefined);
  return same ? same.row : { ...(one && asSent(one.row)), ...answered };
}

const answers = new WeakMap<readonly ChangeSet[], SavedSet[]>();

/** What the server answered to a list of change sets that `sendChanges` sent. */
export const answerTo = (sent: readonly ChangeSet[]): SavedSet[] | undefined => answers.get(sent);

/**
 * Sends change sets in one request, and stores each new row once. Until the steps have run the rows count as under way, and reads of their
 * tables wait.
 */
export function sendChanges(
  sender: Sender,
  remoteName: string,
  changes: ChangeSet[],
  steps: SendSteps,
  duplicateCheck?: DuplicateCheck,
): void {
  const rows = rowsOfChanges(changes);
  for (const row of rows) underWay.set(row, { ...row });
  const { module } = splitRemoteName(remoteName);
  const going = changes.map(({ table, updated = [] }) => {
    const { keys } = knownOf(`${module}.${table}`);
    return { keys, updated: updated.map((row): Going => ({ row, own: toSend(row, keys), known: originals.get(row) ?? row })) };
  });
  const sent = going.flatMap(({ updated }) => updated);
  // The transport may write the saved rows into the lists it was given: it gets lists of its own.
  const lists = changes.map(({ table, inserted = [], deleted = [] }, at) => ({
    table,
    inserted: [...inserted],
    updated: going[at].updated.map(({ own }) => own),
    deleted: [...deleted],
  }));
  const shown = [remoteName, ...(steps.shownAs ?? [])].map((name) => splitRemoteName(name).command);
  const end = beginSave([...shown, ...changes.map(({ table }) => table)]);
  const thenEnd =
    <Given extends unknown[]>(step: (...given: Given) => void) =>
    (...given: Given): void => {
      try {
        step(...given);
      } finally {
        end();
      }
    };
  let ended = false;
  const completion = thenEnd(() => {
    if (ended) return;
    ended = true;
    for (const row of rows) underWay.delete(row);
    steps.completion?.();
  });
  const success = thenEnd((answer: SavedSet[]) => {
    const saved = answer?.map((set, at) => {
      const { updated = [], keys = '' } = going[at] ?? {};
      return { ...set, updated: set.updated?.map((row) => wholeRow(row, updated, keys)) };
    });
    answers.set(changes, saved);
    for (const { known } of sent) forgetSent(known);
    for (const row of rows) forgetReason(row);
    steps.success(saved);
  });
  const failure = thenEnd((request: FailedRequest) => {
    if (request.status === 0) for (const { own, known } of sent) noteSent(known, own);
    steps.failure?.(request);
  });
  try {
    saveOnce(sender, remoteName, lists, duplicateCheck, success, failure, completion);
  } catch (error) {
    completion(); // what could not be sent holds nothing back
    throw error;
  }
}
