// Sends what has waited, one change after the other in the order in which they were made.
import type { Row } from '../../data/records';
import type { Resemblance } from '../../data/unanswered';
import type { FailedRequest } from '../../platform/requests';
import { controlNamed } from '../control/registry';
import { readMasters } from '../server/currentRows';
import { messageOf } from '../texts/messages';
import { noteSaved } from './answers';
import { type Entry, isBelow } from './entries';
import { owner } from './owner';
import { findStored, markFor, reasonOf, save } from './server';
import { type Step, stepFor } from './step';
import { changeWaiting, waiting } from './store';

const textOf = (control: string, key: string): string => `${controlNamed(control)?.defaults[key] ?? ''}`;

const REASONS = {
  gone: () => textOf('datagrid', 'goneMessage'),
  changed: () => textOf('datagrid', 'changedMessage'),
  exists: () => textOf('validate', 'valueDuplicateMessage'),
};

/** Enough to know a record again. */
const nameOf = (row: Row): string =>
  Object.values(row)
    .map((value) => `${value ?? ''}`)
    .filter((value) => value && value.length < 60)
    .slice(0, 4)
    .join(', ');

const asks = async ({ stored }: Resemblance): Promise<boolean> => window.confirm(`${textOf('form', 'sameRowMessage')}\n${nameOf(stored)}`);

const put = (entry: Entry): Promise<void> => changeWaiting((all) => all.map((one) => (one.id === entry.id ? entry : one)));
const drop = ({ id }: Entry): Promise<void> => changeWaiting((all) => all.filter((one) => one.id !== id));

/** Answers why the server did not take the change; nothing when it stands there now. */
async function sendOne(entry: Entry, taken: Set<Row>): Promise<string | undefined> {
  const masters = await readMasters(entry.masters);
  if (!masters) return entry.kind === 'deleted' ? undefined : REASONS.gone();
  const stored = await findStored(entry, masters, taken, asks);
  const step: Step = stepFor(entry, stored);
  if ('end' in step) return step.end === 'done' ? undefined : REASONS[step.end]();
  const mark = await markFor(entry, masters, step.send, step.row, stored);
  await put({ ...entry, mark: { ...entry.mark, ...mark } });
  await save(entry, step.send, step.row, masters);
  noteSaved(entry.source, step.send, step.row);
  return undefined;
}

/** Only what was refused can be given up. */
function isGivenUp(entry: Entry, number: number, reason: string): boolean {
  const question = textOf('datagrid', 'giveUpMessage').replace('{0}', `${number}`);
  return window.confirm([question, nameOf(entry.row), reason].filter(Boolean).join('\n'));
}

/** Sends these, or all. Throws the failure that has ended the sending before its time: whatever has not gone out goes on waiting. */
export async function sendWaiting(isMeant: (entry: Entry) => boolean = () => true): Promise<void> {
  const taken = new Set<Row>();
  const refused: Entry[] = [];
  for (const [at, entry] of waiting().entries()) {
    // In another window somebody else may have logged on; and what belongs to a new record waits as long as that.
    if (!isMeant(entry) || entry.owner !== owner() || refused.some((one) => isBelow(entry, one))) continue;
    let refusal: string | undefined;
    try {
      refusal = await sendOne(entry, taken);
    } catch (fault) {
      const reason = fault instanceof Error ? undefined : reasonOf(fault as FailedRequest);
      // A refused request has stored nothing: what was noted before it is of no use.
      if (reason && reason !== 'lost') await put(entry);
      if (reason !== 'refused') throw fault;
      refusal = messageOf(fault as FailedRequest);
    }
    if (refusal === undefined || isGivenUp(entry, at + 1, refusal)) {
      await drop(entry);
      continue;
    }
    if (entry.kind === 'inserted') refused.push(entry);
    if (entry.mark) await put({ ...entry, mark: entry.mark.doubt && { doubt: entry.mark.doubt } });
  }
}
