// Moves workflow items: who has to act next, what has been said so far, and what is refused because the item has moved on.

import { randomUUID } from 'node:crypto';
import { localTime } from '../clock.ts';
import { type Database, quoted, type Row } from '../database.ts';
import type { Files } from '../files.ts';
import { type Flow, flows, type Step } from './flows.ts';
import { isConcerned, isOthersFile, mine } from './people.ts';

/** An action that can't be done, told to the user as an exception of the flow. */
export class FlowException extends Error {}

/**
 * The person for whom one Machine acts. The role is used together with the user id to decide which
 * items are his.
 */
export interface Actor {
  user: string;
  name: string;
  role: string;
}
type Fields = Record<string, string>;
/**
 * keyof lists public members only, so making a method of Machine public also makes it an operation
 * that run accepts. Helpers have to stay private.
 */
export type Operation = Exclude<keyof Machine, 'run'>;

/**
 * The property names are columns of WORK_ITEMS, so wait can spread a receiver into its row. Kind 1
 * is a role and kind 2 a user.
 */
interface Receiver {
  SENDTO_ID: string;
  SENDTO_KIND: '1' | '2';
  SENDTO_NAME: string;
}

/**
 * Turns 2027-02-01T10:00:00 into 2027/02/01 10:00:00, the form in which times are stored.
 */
const stamp = (date = new Date()): string => localTime(date).replace('T', ' ').replace(/-/g, '/');
/**
 * Accepts the word of a checked box and the stored mark. Anything else, "true" and a missing value
 * included, becomes 0.
 */
const mark = (value: string | undefined): string => (value === 'checked' || value === '1' ? '1' : '0');
const text = (value: unknown): string => String(value ?? '');
/**
 * An empty suggest still wins over Remark, because only a missing one falls through. Retake relies
 * on this to clear the words.
 */
const saidIn = ({ suggest, Remark }: Fields): string => suggest ?? Remark ?? '';
const namesOf = (receivers: readonly Receiver[]): string => receivers.map(({ SENDTO_NAME }) => SENDTO_NAME).join(', ');
/**
 * A role and a user may have the same id, so the kind has to match as well.
 */
const isSame = (one: Row | Receiver, other: Row | Receiver): boolean =>
  one.SENDTO_ID === other.SENDTO_ID && one.SENDTO_KIND === other.SENDTO_KIND;
const STRANGER = 'Only those who have taken part can do this.';
const MOVED_ON = 'Somebody has acted on this item already.';

/**
 * Items are found by LISTID and FLOWPATH together. Each new item gets a new FLOWPATH, so a stale
 * copy on somebody's screen finds nothing after the step has moved. FLNAVIGATOR_MODE tells items
 * apart: 0 is back with the one who asks, 1 waits for a decision, 3 is a notice, 6 is what remains
 * of an ended flow and 7 belongs to somebody asked as well.
 */
export class Machine {
  constructor(
    private readonly data: Database,
    private readonly actor: Actor,
    private readonly files: Files,
  ) {}

  /**
   * Names and values come from the same object and so stay in the same order. Values are bound;
   * names can't be, so they are quoted.
   */
  private insert(table: string, row: Row): void {
    const names = Object.keys(row);
    this.data.run(
      `INSERT INTO ${quoted(table)} (${names.map(quoted).join(', ')}) VALUES (${names.map(() => '?').join(', ')})`,
      Object.values(row),
    );
  }

  /**
   * Falls back to the id if there is no such user. A name is therefore no proof that the user
   * exists; isThere has to be asked for that.
   */
  private nameOf(user: string): string {
    return text(this.data.all('SELECT USERNAME FROM USERS WHERE USERID = ?', [user])[0]?.USERNAME ?? user);
  }

  private user(id: string): Receiver {
    return { SENDTO_ID: id, SENDTO_KIND: '2', SENDTO_NAME: this.nameOf(id) };
  }

  private role(id: string): Receiver {
    const [role] = this.data.all('SELECT GROUPNAME FROM ROLES WHERE GROUPID = ?', [id]);
    return { SENDTO_ID: id, SENDTO_KIND: '1', SENDTO_NAME: text(role?.GROUPNAME ?? id) };
  }

  private isThere({ SENDTO_ID, SENDTO_KIND }: Receiver): boolean {
    const known = SENDTO_KIND === '1' ? 'SELECT 1 FROM ROLES WHERE GROUPID = ?' : 'SELECT 1 FROM USERS WHERE USERID = ?';
    return this.data.all(known, [SENDTO_ID]).length > 0;
  }

  /** An item that went to nobody would wait for ever. */
  private receiverOf(step: Step, instance: Row): Receiver {
    // A step says "role X" or "user X" in to. One without it goes to whoever started the flow.
    const [kind, id] = step.to?.split(' ') ?? ['user', text(instance.STARTER)];
    const to = kind === 'role' ? this.role(id) : this.user(id);
    if (!this.isThere(to)) throw new FlowException(`"${step.name}" is for ${to.SENDTO_NAME.trim()}, who is no longer there.`);
    return to;
  }

  /**
   * A missing id becomes an empty text and is looked up like any other, so callers get either a
   * row or an exception.
   */
  private instance(listId: unknown): Row {
    const [instance] = this.data.all('SELECT * FROM FLOWS WHERE LISTID = ?', [text(listId)]);
    if (!instance) throw new FlowException('This flow does not exist.');
    return instance;
  }

  /** For what concerns the flow as a whole. */
  private knownInstance(listId: unknown): Row {
    const instance = this.instance(listId);
    if (!isConcerned(this.data, this.actor, text(listId))) throw new FlowException(STRANGER);
    return instance;
  }

  /**
   * A flow whose file is no longer among the definitions is treated as the first one, so callers
   * need no check for undefined.
   */
  private flowOf = (instance: Row): Flow => flows.find(({ file }) => file === instance.FLOW) ?? flows[0];

  /**
   * The condition in mine takes its two values last, user before role. Adding a placeholder before
   * it means changing the order of this array too.
   */
  private isMine({ LISTID, FLOWPATH }: Row): boolean {
    const { user, role } = this.actor;
    return (
      this.data.all(`SELECT 1 FROM WORK_ITEMS WHERE LISTID = ? AND FLOWPATH = ? AND ${mine}`, [LISTID, FLOWPATH, user, role]).length > 0
    );
  }

  private find({ LISTID, FLOWPATH }: Fields): Row {
    // Items in mode 6 only record that a flow has ended, so nothing can be done with them. Notices
    // are still found here, which DeleteNotify needs.
    const waiting = "SELECT * FROM WORK_ITEMS WHERE LISTID = ? AND FLOWPATH = ? AND FLNAVIGATOR_MODE <> '6'";
    const [item] = this.data.all(waiting, [LISTID ?? '', FLOWPATH ?? '']);
    if (!item) throw new FlowException(MOVED_ON);
    return item;
  }

  /** The item as the server has it, unless it has moved on. The flow does not wait for those who are only told of it. */
  private item(fields: Fields): Row {
    const item = this.find(fields);
    if (item.FLNAVIGATOR_MODE === '3') throw new FlowException('This is a notice: it can be read, told on and deleted.');
    return item;
  }

  private ownItem(fields: Fields): Row {
    const item = this.item(fields);
    // An item can be there and yet be somebody else's: a transfer changes the receiver but keeps
    // the FLOWPATH. The former receiver then hears the same message as for an item that is gone.
    if (!this.isMine(item)) throw new FlowException(MOVED_ON);
    return item;
  }

  /** A step goes on, or back, once all have answered who were asked as well. */
  private hasAnswers({ PLUSROLES }: Row): void {
    // PLUSROLES ends each name with a semicolon, so "Emi Sato;" splits into the name and an empty
    // rest, which the filter drops.
    const names = text(PLUSROLES).split(';').filter(Boolean);
    if (names.length) throw new FlowException(`This still waits for ${names.join(', ')}.`);
  }

  /** The user's item when his word decides the whole step. */
  private decidedItem(fields: Fields): Row {
    const item = this.ownItem(fields);
    // Items of those asked as well have an empty PLUSROLES and would pass the next check, so they
    // must be turned away here.
    if (item.STATUS === 'A') throw new FlowException('You were asked as well: you can approve this or give it back.');
    this.hasAnswers(item);
    return item;
  }

  /** An item that waits for others: whoever has had to do with its flow may hasten it, or give it to somebody else. */
  private others(fields: Fields): Row {
    const item = this.item(fields);
    // A remark in the history is the proof of having taken part. It allows someone who no longer
    // holds the item to hasten or transfer it.
    const said = 'SELECT 1 FROM FLOW_REMARKS WHERE LISTID = ? AND USER_ID = ?';
    if (!this.isMine(item) && !this.data.all(said, [item.LISTID, this.actor.user]).length) throw new FlowException(STRANGER);
    return item;
  }

  private remove({ LISTID, FLOWPATH }: Row): void {
    this.data.run('DELETE FROM WORK_ITEMS WHERE LISTID = ? AND FLOWPATH = ?', [LISTID, FLOWPATH]);
  }

  /**
   * Adds one line to the history under the actor's name. The receiver is given only when the flow
   * moves to somebody by this remark.
   */
  private remark(listId: unknown, step: unknown, status: string, fields: Fields, to?: Receiver): void {
    this.insert('FLOW_REMARKS', {
      LISTID: text(listId),
      S_STEP_ID: text(step),
      USER_ID: this.actor.user,
      USERNAME: this.actor.name,
      STATUS: status,
      REMARK: saidIn(fields),
      ATTACHMENTS: fields.ATTACHMENTS ?? '',
      SENDTO_NAME: to?.SENDTO_NAME ?? '',
      UPDATE_WHOLE_TIME: stamp(),
    });
  }

  /** What the work lists say of the record as it is now. */
  private describe(instance: Row): string {
    const flow = this.flowOf(instance);
    const record = this.record(flow, text(instance.FORM_PRESENTATION));
    // If the record has been deleted meanwhile, the text from the beginning of the flow is used.
    return record ? flow.text(record) : text(instance.FORM_PRESENT_CT);
  }

  private record({ source: { table, key: column } }: Flow, presentation: string): Row | undefined {
    // Takes the first quoted value after an equals sign and turns doubled quotes into single ones:
    // NAME='O''Neil' gives O'Neil. Table and column come from the flow's definition, never from
    // the text that the client sent.
    const key = /='((?:[^']|'')*)'/.exec(presentation)?.[1].replace(/''/g, "'") ?? '';
    return this.data.all(`SELECT * FROM ${quoted(table)} WHERE ${quoted(column)} = ?`, [key])[0];
  }

  /** Lets a step wait for somebody. */
  private wait(instance: Row, step: Step, to: Receiver, fields: Fields, more: Row): void {
    const flow = this.flowOf(instance);
    const time = stamp();
    // The spread of more comes last on purpose: callers override the status, the modes and
    // PLUSAPPROVE of an ordinary waiting item. FLOWPATH is the flow, the index of the step and a
    // random part, such as Leave;1;3f9a0c12 for the second step. A step without a fixed receiver
    // gets PLUSAPPROVE 0, so nobody else can be asked there.
    this.insert('WORK_ITEMS', {
      LISTID: instance.LISTID,
      FLOWPATH: `${flow.file.split('.')[0]};${flow.steps.indexOf(step)};${randomUUID().slice(0, 8)}`,
      FLOW_DESC: flow.name,
      D_STEP_ID: step.name,
      S_USER_ID: this.actor.user,
      USERNAME: this.actor.name,
      ...to,
      STATUS: 'N',
      PLUSROLES: '',
      PLUSAPPROVE: step.to ? '1' : '0',
      FLNAVIGATOR_MODE: '1',
      NAVIGATOR_MODE: '2',
      WEBFORM_NAME: flow.page,
      FORM_NAME: flow.phonePage,
      PROVIDER_NAME: flow.source.provider,
      FORM_KEYS: flow.source.key,
      FORM_PRESENTATION: instance.FORM_PRESENTATION,
      FORM_PRESENT_CT: this.describe(instance),
      ATTACHMENTS: fields.ATTACHMENTS ?? '',
      FLOWIMPORTANT: mark(fields.FLOWIMPORTANT),
      FLOWURGENT: mark(fields.FLOWURGENT),
      REMARK: saidIn(fields),
      UPDATE_WHOLE_TIME: time,
      UPDATE_DATE: time.slice(0, 10).replace(/\//g, '-'),
      PARAMETERS: '',
      ...more,
    });
  }

  /** Nobody has to act any more; one item stays, for the lists of finished ones. */
  private end(instance: Row, step: Step, state: 'Z' | 'X', fields: Fields): void {
    this.data.run('UPDATE FLOWS SET STATE = ? WHERE LISTID = ?', [state, instance.LISTID]);
    // This has to come before the wait below, or it would delete the closing item as well. Notices
    // stay until their receivers delete them.
    this.data.run("DELETE FROM WORK_ITEMS WHERE LISTID = ? AND FLNAVIGATOR_MODE <> '3'", [instance.LISTID]);
    const nobody = { SENDTO_ID: '', SENDTO_KIND: '2', SENDTO_NAME: '' } as const;
    this.wait(instance, step, nobody, fields, { STATUS: state, FLNAVIGATOR_MODE: '6', NAVIGATOR_MODE: '0', PLUSAPPROVE: '0' });
  }

  /**
   * A notice names the first step whatever the flow has reached, because it does not stand for a
   * step. Mode 3 keeps it out of the way of decisions and lets it outlive the flow.
   */
  private tell(instance: Row, to: Receiver, status: string, fields: Fields): void {
    const [first] = this.flowOf(instance).steps;
    this.wait(instance, first, to, fields, { STATUS: status, FLNAVIGATOR_MODE: '3', NAVIGATOR_MODE: '0', PLUSAPPROVE: '0' });
  }

  /** The step after this one waits next; behind the last one the flow is closed, and whoever started it hears of it. */
  private goOn(instance: Row, from: Step, status: string, fields: Fields): string {
    const { steps } = this.flowOf(instance);
    // Behind the last step the index is out of range and gives undefined. The search goes by
    // identity, so from must be an object out of this same array.
    const next = steps[steps.indexOf(from) + 1];
    if (next) {
      // The receiver is looked up before anything is written, since a step whose receiver is gone
      // throws here.
      const to = this.receiverOf(next, instance);
      this.remark(instance.LISTID, from.name, status, fields, to);
      this.wait(instance, next, to, fields, {});
      return `Sent to ${to.SENDTO_NAME}: ${next.name}.`;
    }
    this.remark(instance.LISTID, from.name, 'Z', fields);
    this.end(instance, from, 'Z', fields);
    const starter = this.user(text(instance.STARTER));
    // Whoever finishes his own flow needs no notice. A starter who is no longer there is passed
    // over without an exception, so the flow can still end.
    if (instance.STARTER !== this.actor.user && this.isThere(starter)) this.tell(instance, starter, 'Z', fields);
    return 'The flow is finished.';
  }

  /**
   * Items keep the name of their step, not its position. If a changed definition has dropped the
   * name, the item counts as being at the first step.
   */
  private stepOf(instance: Row, item: Row): Step {
    const { steps } = this.flowOf(instance);
    return steps.find(({ name }) => name === item.D_STEP_ID) ?? steps[0];
  }

  /** The flow of a record that nobody has sent on yet: a new one, or the user's draft. */
  private begin(fields: Fields): Row {
    const flow = flows.find(({ file }) => file === (fields.FLOWFILENAME || fields.XomlName));
    if (!flow) throw new FlowException(`There is no flow "${fields.FLOWFILENAME ?? ''}".`);
    const record = this.record(flow, fields.FORM_PRESENTATION ?? '');
    if (!record) throw new FlowException('The record does not exist.');
    const { key } = flow.source;
    const presentation = `${key}='${text(record[key]).replace(/'/g, "''")}'`; // one record has one flow, however its key was written
    // A record can have several flows once one was rejected and begun again, so only the one
    // inserted last counts.
    const latest = 'SELECT * FROM FLOWS WHERE FORM_PRESENTATION = ? AND FLOW = ? ORDER BY rowid DESC LIMIT 1';
    const [present] = this.data.all(latest, [presentation, flow.file]);
    // With no earlier flow the state is undefined, none of the checks below apply and a new flow
    // is made.
    const [state, isOthers] = [present?.STATE, !!present && present.STARTER !== this.actor.user];
    // Whoever has given up a request may correct it and ask again.
    if (state === 'Z' || (state === 'X' && isOthers)) throw new FlowException('The flow of this record is finished.');
    // A returned or retaken request is still in state open. It goes on by approving its item, not
    // by another Submit.
    if (state === 'open' || (state === 'draft' && isOthers)) throw new FlowException('This record is on its way already.');
    if (state === 'draft') {
      // Whichever way the draft goes on, a new item will replace the old one; pausing twice
      // therefore leaves one draft, not two.
      this.data.run("DELETE FROM WORK_ITEMS WHERE LISTID = ? AND FLNAVIGATOR_MODE <> '3'", [present.LISTID]);
      return present;
    }
    // A new flow starts as a draft and keeps that state after Pause; Submit opens it in the same
    // transaction.
    const instance = {
      LISTID: randomUUID(),
      FLOW: flow.file,
      FORM_PRESENTATION: presentation,
      FORM_PRESENT_CT: flow.text(record),
      STARTER: this.actor.user,
      STATE: 'draft',
    };
    this.insert('FLOWS', instance);
    return instance;
  }

  /** Does all of an operation or nothing. Whoever could send others' files along would read them, also those that are still to come. */
  run(operation: Operation, fields: Fields): ReturnType<Machine[Operation]> {
    // Each name between semicolons has to be a stored file that does not belong to others. Both
    // failures give one message. The check sits here and not in the operations, so they have to be
    // called through run.
    const strange = text(fields.ATTACHMENTS)
      .split(';')
      .find((name) => name && (!this.files.find(name) || isOthersFile(this.data, this.actor, name)));
    if (strange) throw new FlowException(`There is no file "${strange}".`);
    // An exception thrown halfway, for example because the next receiver is gone, undoes what was
    // written before it. The operations depend on this and do not clean up after themselves.
    return this.data.transaction(() => this[operation](fields));
  }

  // What clients ask for, by the word that they send.

  Submit(fields: Fields): string {
    const instance = this.begin(fields);
    // This must come before goOn: in a flow of one step goOn closes it at once, and setting the
    // state afterwards would open it again.
    this.data.run("UPDATE FLOWS SET STATE = 'open' WHERE LISTID = ?", [instance.LISTID]);
    return this.goOn(instance, this.flowOf(instance).steps[0], 'P', fields);
  }

  Pause(fields: Fields): string {
    const instance = this.begin(fields);
    const [first] = this.flowOf(instance).steps;
    // The draft is an item addressed to its own author, in mode 0. The state of the flow stays
    // draft, so begin lets him take it up again.
    this.wait(instance, first, this.user(this.actor.user), fields, { STATUS: 'NP', FLNAVIGATOR_MODE: '0' });
    return 'Kept as a draft.';
  }

  Approve(fields: Fields): string {
    // Those asked as well have to be sorted out first, as decidedItem would refuse them. Their
    // approval adds a remark but does not move the step.
    if (this.ownItem(fields).STATUS === 'A') {
      this.answer(fields, 'A');
      return 'Your approval has been added.';
    }
    const item = this.decidedItem(fields);
    const instance = this.instance(item.LISTID);
    this.remove(item);
    // An approved draft is still in state draft; for other items this changes nothing. It precedes
    // goOn, which may set the closing state.
    this.data.run("UPDATE FLOWS SET STATE = 'open' WHERE LISTID = ?", [instance.LISTID]);
    // Mode 0 means that the person who asks is sending a draft or a corrected request, so the
    // history gets P as it does from Submit. N is a real approval.
    return this.goOn(instance, this.stepOf(instance, item), item.FLNAVIGATOR_MODE === '0' ? 'P' : 'N', fields);
  }

  /** The word of somebody who was asked as well. */
  private answer(fields: Fields, status: string): Row {
    const item = this.ownItem(fields);
    if (item.STATUS !== 'A') throw new FlowException('Only those who were asked as well can do this.');
    // Removed before nameAsked runs, because that counts the items still there and would otherwise
    // go on waiting for this answer.
    this.remove(item);
    this.remark(item.LISTID, item.D_STEP_ID, status, fields);
    this.nameAsked(item);
    return item;
  }

  private asked({ LISTID }: Row): Row[] {
    // The order of insertion makes the names appear in the order in which people were asked.
    return this.data.all("SELECT * FROM WORK_ITEMS WHERE LISTID = ? AND STATUS = 'A' ORDER BY rowid", [LISTID]);
  }

  /** The item of a step names all whose answer it waits for. */
  private nameAsked(item: Row): void {
    // Built from scratch each time, not edited: after "Emi Sato;Anna Lindqvist;" and emi's answer
    // only "Anna Lindqvist;" remains. Calling it once too often does no harm.
    const names = this.asked(item).map(({ SENDTO_NAME }) => `${SENDTO_NAME};`);
    // Leaves out the questions themselves, notices and the closing item, so the names land on the
    // item that waits for the answers.
    const step = "LISTID = ? AND STATUS <> 'A' AND FLNAVIGATOR_MODE NOT IN ('3', '6')";
    this.data.run(`UPDATE WORK_ITEMS SET PLUSROLES = ? WHERE ${step}`, [names.join(''), item.LISTID]);
  }

  private back(fields: Fields, choose: (steps: Step[], now: number) => number): string {
    const item = this.decidedItem(fields);
    const instance = this.instance(item.LISTID);
    const { steps } = this.flowOf(instance);
    const now = steps.indexOf(this.stepOf(instance, item));
    // The lower limit keeps a return from the first step at the first step, where now - 1 would
    // give -1.
    const step = steps[Math.max(choose(steps, now), 0)];
    const to = this.receiverOf(step, instance);
    this.remove(item);
    this.remark(item.LISTID, item.D_STEP_ID, 'NR', fields, to);
    // A step without a fixed receiver is the starter's own, so its item gets mode 0 and approving
    // it will count as sending again.
    this.wait(instance, step, to, fields, { STATUS: 'NR', FLNAVIGATOR_MODE: step.to ? '1' : '0' });
    return `Returned to ${to.SENDTO_NAME}: ${step.name}.`;
  }

  Return = (fields: Fields): string => this.back(fields, (_steps, now) => now - 1);
  ReturnToStep = (fields: Fields): string =>
    this.back(fields, (steps, now) => {
      const chosen = steps.findIndex(({ name }) => name === fields.ReturnToStep);
      // Only an earlier step can be chosen. At index 2, a choice of 0 goes to 0, while 2 itself or
      // an unknown name goes back one step, to 1.
      return chosen < 0 || chosen >= now ? now - 1 : chosen;
    });

  PlusReturnToSender(fields: Fields): string {
    // The item was sent by whoever asked, so its USERNAME is the person who gets the question
    // back.
    return `Returned to ${this.answer(fields, 'Return').USERNAME}.`;
  }

  Retake(fields: Fields): string {
    // Not ownItem, because the item to be taken back is usually in somebody else's hands; being
    // its sender is what counts.
    const item = this.item(fields);
    if (item.S_USER_ID !== this.actor.user) throw new FlowException(MOVED_ON);
    // Returned items, questions and items already taken back have other statuses, so only a step
    // that was sent forward qualifies.
    if (item.STATUS !== 'N') throw new FlowException('Only what you have sent on can be taken back.');
    this.hasAnswers(item);
    const instance = this.instance(item.LISTID);
    const { steps } = this.flowOf(instance);
    const step = steps[Math.max(steps.indexOf(this.stepOf(instance, item)) - 1, 0)];
    this.remove(item);
    this.remark(item.LISTID, step.name, 'NF', fields);
    const mine = { STATUS: 'NF', FLNAVIGATOR_MODE: step.to ? '1' : '0' };
    // The item goes to the actor himself, even where the step is meant for a role. The words stay
    // in the remark but are cleared here, so that he does not get his own message. The local mine
    // hides the imported condition of that name.
    this.wait(instance, step, this.user(this.actor.user), { ...fields, suggest: '' }, mine);
    return 'Taken back.';
  }

  Reject(fields: Fields): string {
    const item = this.decidedItem(fields);
    const instance = this.instance(item.LISTID);
    this.remark(item.LISTID, item.D_STEP_ID, 'X', fields);
    // Deletes the item along with any others that wait, so no separate remove is needed. State X
    // lets the starter, and nobody else, begin anew with this record.
    this.end(instance, this.stepOf(instance, item), 'X', fields);
    return 'The flow has been rejected.';
  }

  Hasten(fields: Fields): string {
    const item = this.others(fields);
    this.data.run("UPDATE WORK_ITEMS SET FLOWURGENT = '1', REMARK = ? WHERE LISTID = ? AND FLOWPATH = ?", [
      fields.suggest?.trim() || item.REMARK,
      item.LISTID,
      item.FLOWPATH,
    ]);
    return `${item.SENDTO_NAME} has been reminded.`;
  }

  private refuseUnknown(chosen: Receiver): void {
    if (!this.isThere(chosen)) throw new FlowException(`There is no "${chosen.SENDTO_ID}" any more. Please choose again.`);
  }

  private receivers({ SendToIDs = '' }: Fields): Receiver[] {
    const ids = SendToIDs.split(';').filter(Boolean);
    if (!ids.length) throw new FlowException('Choose whom to ask or to tell.');
    // Reads "U:emi" and "emi:Userid" both as the user emi, in upper or lower case, and "OFFICE" as
    // a role. Duplicates can only be seen after this, once both spellings have become the same
    // receiver.
    const named = ids.map((id) => (/^U:|:userid$/i.test(id) ? this.user(id.replace(/^U:|:userid$/gi, '')) : this.role(id)));
    for (const one of named) this.refuseUnknown(one);
    return named.filter((one, i) => named.findIndex((other) => isSame(one, other)) === i);
  }

  Notify(fields: Fields): string {
    const instance = this.knownInstance(fields.LISTID);
    const receivers = this.receivers(fields);
    // Who gets no answer tells them once more: they have that notice already.
    const same = "SELECT * FROM WORK_ITEMS WHERE LISTID = ? AND STATUS = 'F' AND S_USER_ID = ? AND REMARK = ?";
    const notices = this.data.all(same, [instance.LISTID, this.actor.user, saidIn(fields)]);
    // Repeating a message with the same words from the same sender adds no second notice. The
    // reply names all receivers all the same, as each of them has it.
    for (const to of receivers) if (!notices.some((notice) => isSame(notice, to))) this.tell(instance, to, 'F', fields);
    return `Told ${namesOf(receivers)}.`;
  }

  Plus(fields: Fields): string {
    const item = this.ownItem(fields);
    // The first step, questions and notices carry 0 here, so a person who was asked can't ask
    // others in turn.
    if (item.PLUSAPPROVE !== '1') throw new FlowException('Nobody else can be asked here.');
    const receivers = this.receivers(fields);
    const again = receivers.filter((one) => this.asked(item).some((other) => isSame(one, other)));
    // One repeated name refuses the whole request before anything is written; the others have to
    // be sent again without it.
    if (again.length) throw new FlowException(`Asked already: ${namesOf(again)}.`);
    const instance = this.instance(item.LISTID);
    const step = this.stepOf(instance, item);
    for (const to of receivers) this.wait(instance, step, to, fields, { STATUS: 'A', FLNAVIGATOR_MODE: '7', PLUSAPPROVE: '0' });
    this.remark(item.LISTID, item.D_STEP_ID, 'Plus', fields);
    // Comes after the new items are in place, since the names are read from them. From here on the
    // step can't be decided until all have answered.
    this.nameAsked(item);
    return `Asked ${namesOf(receivers)} as well.`;
  }

  DeleteNotify(fields: Fields): { Status: string; Message: string } {
    // Uses find and not item, because item refuses just the notices that are wanted here.
    const item = this.find(fields);
    if (!this.isMine(item)) throw new FlowException(MOVED_ON);
    if (item.FLNAVIGATOR_MODE !== '3') throw new FlowException('Only notices can be deleted.');
    this.remove(item);
    return { Status: 'Normal', Message: 'Deleted.' };
  }

  /** The picture's file name: of a flow under way, else of the one that would begin. */
  Preview({ LISTID, FLOWFILENAME = '' }: Fields): string {
    // A LISTID wins over a file name. Either may turn out to be a definition, which needs no
    // check: Order.xoml gives Order.svg. An id of a running flow has to concern the user.
    const id = LISTID || FLOWFILENAME.replace(/\.xoml$/, '');
    const isDefinition = flows.some(({ file }) => file === `${id}.xoml`);
    return `${isDefinition ? id : this.knownInstance(id).LISTID}.svg`;
  }

  /** Nobody gets to decide what he has begun, or has just sent on. Whom one has asked as well one may answer for: the step is still one's own. */
  private refuseOwn(item: Row, { SENDTO_ID, SENDTO_KIND }: Receiver): void {
    const instance = this.instance(item.LISTID);
    // Questions and the first step are exempt: the first step belongs to the starter by nature,
    // and a question does not decide anything.
    if (item.STATUS === 'A' || this.stepOf(instance, item) === this.flowOf(instance).steps[0]) return;
    // The sender counts only when he is the one transferring. Otherwise null goes into the list,
    // and in SQL that matches no user.
    const sender = item.S_USER_ID === this.actor.user ? item.S_USER_ID : null;
    // For a role the question is whether the starter or sender has that role himself, since he
    // could then decide it as one of its people.
    const named = `SELECT USERNAME FROM USERS WHERE USERID IN (?, ?) AND ${SENDTO_KIND === '1' ? 'ROLE' : 'USERID'} = ?`;
    const [own] = this.data.all(named, [instance.STARTER, sender, SENDTO_ID]);
    if (own) throw new FlowException(`${own.USERNAME} has begun this or sent it on: somebody else has to decide it.`);
  }

  FlowTransfer(fields: Fields): string {
    const item = this.others(fields);
    const id = fields.SENDTO_ID ?? '';
    // The kind of the item stays as it is, so an item for a role can go only to another role and
    // one for a user only to a user.
    const to = item.SENDTO_KIND === '1' ? this.role(id) : this.user(id);
    this.refuseUnknown(to);
    this.refuseOwn(item, to);
    // Sender, status and FLOWPATH are left alone. The sender can still take the item back, and the
    // new receiver can act on a copy read before the transfer.
    this.data.run(
      'UPDATE WORK_ITEMS SET SENDTO_ID = ?, SENDTO_NAME = ?, UPDATE_WHOLE_TIME = ?, UPDATE_DATE = ? WHERE LISTID = ? AND FLOWPATH = ?',
      [to.SENDTO_ID, fields.SENDTO_NAME || to.SENDTO_NAME, stamp(), stamp().slice(0, 10).replace(/\//g, '-'), item.LISTID, item.FLOWPATH],
    );
    // If a question was passed on, the waiting step must name its new receiver; for any other item
    // the names come out the same.
    this.nameAsked(item);
    return 'ok';
  }

  /**
   * Lists the users whose own role this is; agents who stand in for it are not among them.
   */
  FlowUserGroups = ({ GroupID }: Fields): Row[] => this.data.all('SELECT USERID, USERNAME FROM USERS WHERE ROLE = ?', [GroupID ?? '']);
}
