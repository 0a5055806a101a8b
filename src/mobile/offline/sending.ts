// Sends what has waited, one change after the other in the order in which they were made.
import $ from 'jquery';
import { pick, type Row } from '../../data/records';
import type { Resemblance } from '../../data/unanswered';
import { isSameValue } from '../../data/unanswered/alike';
import { afterTyping } from '../../kit/lateMessages';
import type { FailedRequest } from '../../platform/requests';
import { readMarkup, textOf } from '../control/registry';
import { MOST_TIMES, madeFields, makeLater, newsFor, remake } from '../form/making';
import { nameFor, questionFor } from '../form/sameRow';
import { numbersFor, readMasters } from '../server/currentRows';
import type { Master, Source } from '../server/requests';
import { messageOf, plain, warn } from '../texts/messages';
import { noteSaved, url } from './answers';
import { type Entry, isBelow, isSameSource, type Kind, replace } from './entries';
import { findSent, findStored, markFor, save } from './records';
import { reasonOf } from './server';
import { newsIn, type Step, settled, stepFor } from './step';
import { changeEntry, changeWaiting, waiting } from './store';
import { lateComplaint, lateDefaults } from './unasked';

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

async function asks(resemblance: Resemblance): Promise<boolean> {
  const forms = $('.tarn-form').get();
  const form = forms.find((one) => one.getAttribute('tarnic-options')?.includes(`'${resemblance.remoteName}'`));
  return window.confirm(questionFor(resemblance, form).join('\n'));
}

const unmarked = ({ mark, ...entry }: Entry): Entry => entry;
/** Refused: whether it goes out again is for the user to say. */
const patient = ({ isEager, ...entry }: Entry): Entry => entry;
/** Another window may have changed the record while it was sent: that goes out next. */
const done =
  (sent: Entry) =>
  (now: Entry): Entry | undefined =>
    JSON.stringify(now) === JSON.stringify(sent) ? undefined : now;

/** Makes of a new row that went out without an answer what is still to be done for it; nothing when it is stored as wanted. */
async function settle(entry: Entry, taken: Set<Row>, ask?: typeof asks): Promise<Entry | undefined> {
  if (!entry.mark?.doubt) return entry;
  const stored = await findSent(entry, taken, ask);
  return stored || ask ? changeEntry(entry, (now) => settled(now, stored), stored) : entry;
}

/** Without a question: where that is not certain, they go on waiting. */
export async function settleAll(entries: readonly Entry[]): Promise<void> {
  const taken = new Set<Row>();
  for (const entry of entries) await settle(entry, taken);
}

/** The form by which a record was changed, where this is its page. */
function formFor({ source, place }: Entry): HTMLElement | undefined {
  const isIt = (form: HTMLElement): boolean => isSameSource(readMarkup(form) as unknown as Source, source);
  return place.startsWith(url) ? $<HTMLElement>('.tarn-form').get().find(isIt) : undefined;
}

/** Drawings and photos stand there as texts of many letters. */
const LONGEST = 60;

/** What others have entered there: the user reads it before it gives way to his own. */
function theirs(entry: Entry, stored: Row = {}): string {
  const form = formFor(entry);
  const shown = (value: unknown): string => `${value ?? ''}`.replace(new RegExp(`^(.{${LONGEST}}).+`, 's'), '$1…');
  const lines = newsIn(entry, stored).map((name) => `${nameFor(name, form)}: ${shown(stored[name])}`);
  return [REASONS.changed(), ...lines].join('<br/>');
}

/** With what the page makes of the record as others have changed it; nothing where the page isn't there. */
function remade(entry: Entry, stored: Row = {}): Entry | undefined {
  const { kind, made, fields, from = {} } = entry;
  const news = made && newsFor(made, stored, fields);
  if (!news || kind !== 'updated') return entry;
  const form = formFor(entry);
  const again = form && makeLater(form, made, news, stored);
  if (!again) return undefined;
  const names = madeFields(again);
  // Nobody has entered these: what others have there says nothing to the user.
  const reckoned = names.filter((name) => !(name in made.given) || isSameValue(made.given[name], from[name]));
  return {
    ...entry,
    row: { ...entry.row, ...pick(again.row, names) },
    fields: [...new Set([...fields, ...names])],
    from: { ...from, ...pick(stored, reckoned) },
    made: again,
  };
}

/** Once it is stored: somebody may have saved the same record at that moment. Answers false where what was made of it can't be made again. */
async function fits(entry: Entry, masters: readonly Master[], times = 1): Promise<boolean> {
  const { made, keys } = entry;
  const now = made && (await findStored(entry));
  const news = now && newsFor(made, now);
  const form = formFor(entry);
  if (!news || !form) return !news;
  const again = remake(form, made, now, news);
  if (!again?.fields.length || times === MOST_TIMES) return true;
  await save(entry, 'updated', pick({ ...now, ...again.row }, [...keys, ...again.fields]), masters);
  return fits({ ...entry, made: again }, masters, times + 1);
}

/** Answers false when the user has to hear that somebody else was there. */
async function store(entry: Entry, masters: readonly Master[], kind: Kind, row: Row, stored?: Row): Promise<boolean> {
  const mark = await markFor(entry, masters, kind, row, stored);
  const sent = await changeEntry(entry, (now) => ({ ...now, mark }));
  if (!sent) return true; // deleted in another window before it went out
  try {
    await save(entry, kind, row, masters);
  } catch (fault) {
    // A refused request has stored nothing: what was noted before it is of no use.
    if (reasonOf(fault as FailedRequest) !== 'lost') await changeEntry(sent, unmarked);
    throw fault;
  }
  noteSaved(entry.source, kind, row);
  if (!(await fits(entry, masters))) return false;
  await changeEntry(sent, done(sent), { ...stored, ...row });
  return true;
}

/** A new row with the server's default values, and with numbers that were counted without the rows of others. What is entered below it goes with it. */
async function completed(entry: Entry, masters: readonly Master[]): Promise<Entry> {
  const { counted = [], source, kind, id } = entry;
  if (kind !== 'inserted') return entry;
  const values = {
    ...(await lateDefaults(entry)),
    ...(counted.length && (await numbersFor(source, entry.row, counted, masters[0]))),
  };
  if (!Object.keys(values).length) return entry;
  const row = { ...entry.row, ...values };
  await changeWaiting((all) => replace(all, id, (now) => ({ ...now, row: { ...now.row, ...values } }), { row }));
  return waiting().find((one) => one.id === id) ?? entry;
}

/** Answers why the server did not take the change; nothing when it stands there now. */
async function sendOne(waits: Entry, taken: Set<Row>): Promise<string | undefined> {
  const masters = await readMasters(waits.masters);
  if (!masters && waits.kind !== 'deleted') return REASONS.gone();
  const settled = masters && (await settle(waits, taken, asks));
  if (!masters) await changeEntry(waits, done(waits)); // deleted with its master
  if (!masters || !settled) return undefined;
  const kept = await completed(settled, masters);
  const complaint = kept.kind === 'deleted' ? undefined : await lateComplaint(kept);
  if (complaint) return complaint;
  const stored = await findStored(kept);
  const entry = remade(kept, stored);
  if (!entry) return REASONS.changed();
  const step: Step = stepFor(entry, stored);
  if ('send' in step) return (await store(entry, masters, step.send, step.row, stored)) ? undefined : REASONS.changed();
  else if (step.end === 'done') await changeEntry(kept, done(kept));
  else await changeEntry(entry, (now) => ({ ...unmarked(now), from: pick(stored ?? {}, now.fields) })); // the user knows what stands there
  if (!('end' in step) || step.end === 'done') return undefined;
  return step.end === 'changed' ? theirs(entry, stored) : REASONS[step.end]();
}

/** Only what was refused can be given up, and what is entered below a new row goes with it. */
async function offerToGiveUp(entry: Entry, number: number, reason: string): Promise<void> {
  const below = waiting().filter((one) => isBelow(one, entry)).length;
  const [question, more] = (['giveUpMessage', 'giveUpBelowMessage'] as const).map((key) => textOf('datagrid', key));
  const lines = [question.replace('{0}', `${number}`), nameOf(entry.row), plain(reason), below && more.replace('{0}', `${below}`)];
  if (window.confirm(lines.filter(Boolean).join('\n')))
    await changeWaiting((all) => all.filter((one) => one.id !== entry.id && !isBelow(one, entry)));
}

/** When nobody has asked for it to go out now, there is nothing to decide: it waits with the others. */
function tellRefusal({ row }: Entry, reason: string): void {
  const message = `${nameOf(row)}<br/>${reason}`;
  afterTyping(message, () => warn(message));
}

/** Sends these, or all. Throws the failure that has ended the sending before its time: whatever has not gone out goes on waiting. */
export async function sendWaiting(isMeant: (entry: Entry) => boolean = () => true, isByItself = false): Promise<void> {
  const taken = new Set<Row>();
  for (const [at, { id }] of waiting().entries()) {
    // In another window somebody else may have logged on; and what belongs to a new record waits as long as that.
    const entry = waiting().find((one) => one.id === id);
    if (!entry || !isMeant(entry) || waiting().some((one) => isBelow(entry, one))) continue;
    let refusal: string | undefined;
    try {
      refusal = await sendOne(entry, taken);
    } catch (fault) {
      if (fault instanceof Error || reasonOf(fault as FailedRequest) !== 'refused') throw fault;
      refusal = messageOf(fault as FailedRequest);
    }
    if (refusal === undefined) continue;
    await changeEntry(entry, patient);
    if (isByItself) tellRefusal(entry, refusal);
    else await offerToGiveUp(entry, at + 1, refusal);
  }
}
