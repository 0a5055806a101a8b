// Rows on their way to the server. Whoever sends them (grid, form, list, schedule), no other save sends them again meanwhile,
// and what is changed on screen during the save is told apart from what was sent.
import type { FailedRequest } from '../../platform/requests';
import { type ChangeSet, type Row, type SavedSet, splitRemoteName } from '../records';
import { beginSave } from './turns';

export interface Sender {
  updateData(
    remoteName: string,
    changes: ChangeSet[],
    duplicateCheck: boolean,
    success: (saved: SavedSet[]) => void,
    failure?: (request: FailedRequest) => void,
    completion?: () => void,
  ): void;
}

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

/** Whether the row was changed since it was sent. */
export function isTouched(row: Row): boolean {
  const sent = underWay.get(row);
  return !!sent && Object.keys({ ...sent, ...row }).some((name) => sent[name] !== row[name]);
}

/** Takes over what the server made of a row, but for the values that were changed on screen meanwhile. */
export function mergeSaved(row: Row, saved: Row): void {
  const sent = underWay.get(row) ?? row;
  for (const [name, value] of Object.entries(saved)) if (sent[name] === row[name]) row[name] = value;
}

const answers = new WeakMap<readonly ChangeSet[], SavedSet[]>();

/** What the server answered to a list of change sets that `sendChanges` sent. */
export const answerTo = (sent: readonly ChangeSet[]): SavedSet[] | undefined => answers.get(sent);

/** Sends change sets in one request. The rows count as under way, and reads of their tables wait, until the steps have run. */
export function sendChanges(sender: Sender, remoteName: string, changes: ChangeSet[], steps: SendSteps, duplicateCheck = false): void {
  const rows = rowsOfChanges(changes);
  for (const row of rows) underWay.set(row, { ...row });
  // The transport may write the saved rows into the lists it was given: it gets lists of its own.
  const lists = changes.map(({ table, inserted = [], updated = [], deleted = [] }) => ({
    table,
    inserted: [...inserted],
    updated: [...updated],
    deleted: [...deleted],
  }));
  const shown = [remoteName, ...(steps.shownAs ?? [])].map((name) => splitRemoteName(name).command);
  const end = beginSave([...shown, ...changes.map(({ table }) => table)]);
  let ended = false;
  const completion = (): void => {
    if (ended) return;
    ended = true;
    for (const row of rows) underWay.delete(row);
    try {
      steps.completion?.();
    } finally {
      end();
    }
  };
  const success = (saved: SavedSet[]): void => {
    answers.set(changes, saved);
    steps.success(saved);
  };
  try {
    sender.updateData(remoteName, lists, duplicateCheck, success, (request) => steps.failure?.(request), completion);
  } catch (error) {
    completion(); // what could not be sent holds nothing back
    throw error;
  }
}
