// The rows behind a grid, list or form: which are shown, which wait to be saved, what is being read or saved right now.
// A row is one object: the record on screen is the record in the change lists, and nothing here copies it.
import type { FailedRequest } from '../../platform/requests';
import { type ChangeSet, type DatasetResult, keyFields, type LoadParams, type LockType, pick, type Row, type WhereItem } from '../records';
import { doubtOf, seeAnswer } from '../unanswered';
import { withoutLost } from '../unanswered/alike';
import { changedIn, noteRead, originals, readAs, takeInto } from './ownChanges';
import { SaveQueue } from './queue';
import { type ReadSteps, Reads } from './reads';
import { answerTo, asSent, isTouched, isUnderWay, mergeSaved, newRowsOf, rowsOfChanges, type Sender } from './sending';
import { forgetReason, noteUnstored } from './unstored';
import { type DetailSet, detailsKept, detailsOf, detailsSent, hasDetails, keepDetails } from './waiting';

/** The server, asked by name at each call: the page's `$` is one. */
export interface Transport extends Sender {
  loadData(
    remoteName: string,
    params: LoadParams,
    // biome-ignore lint/suspicious/noExplicitAny: the answer is a dataset, or a bare list when the caller asked for no total
    success: (answer: any) => void,
    failure?: (request: FailedRequest) => void,
    completion?: () => void,
  ): void;
  /** With `isOpen` nobody has refused the row: the question has failed. `words` tell why somebody has. */
  addLock(
    remoteName: string,
    keys: string,
    row: Row,
    type: LockType,
    result: (row: Row | null, isOpen?: boolean, words?: string) => void,
  ): void;
  removeLock(remoteName: string, keys: string, rows: Row[], result: () => void): void;
}

/** What a row set keeps where page scripts look for it: in the options record of its control. */
export interface RowSetState {
  /** The server's source of the rows, as "module.command": `sOrders.ORDERS`. */
  remoteName?: string;
  /**
   * A condition on the rows as SQL text, until users look for something. Prefer `whereItems`: text that is put together from what users type is
   * unsafe.
   */
  whereStr?: string | null;
  /** Conditions on the rows. What users look for takes their place; a condition that must always hold is added in `onBeforeLoad`. */
  whereItems?: WhereItem[] | null;
  /**
   * The table of the master.
   * @readonly
   */
  parentTable?: string | null;
  /**
   * The record of the master.
   * @readonly
   */
  parentRow?: Row | null;
  /**
   * The master's fields and the detail's matching ones, "M1,M2;D1,D2".
   * @readonly
   */
  relationKeys?: string;
  /**
   * The key fields, joined by ",".
   * @readonly
   */
  keys?: string;
  /** The field by which the rows are sorted. */
  sort?: string;
  /** "asc" or "desc", for `sort`. */
  order?: 'asc' | 'desc' | (string & {});
  /** Reads the rows page by page, as many as `pageSize` says, and shows the list of pages. */
  pagination?: boolean;
  /** How many rows a page has. */
  pageSize?: number;
  /** The page that is shown, counted from 1. */
  page?: number;
  /** @internal */
  pageCount?: number;
  /**
   * What the server totals, by field.
   * @readonly
   */
  totalColumns?: Record<string, string> | null;
  /** @internal New, changed and deleted rows that wait to be saved. */
  insertedRows?: Row[];
  /** @internal */
  updatedRows?: Row[];
  /** @internal */
  deletedRows?: Row[];
}

type Lists = Required<Pick<RowSetState, 'insertedRows' | 'updatedRows' | 'deletedRows'>>;

/** A row with the fields that its user has changed, and those that somebody else has: what is computed from both fits neither. */
export interface Merged {
  row: Row;
  own: readonly string[];
  news: readonly string[];
}

const without = (rows: Row[], row: Row): boolean => {
  const at = rows.indexOf(row);
  if (at >= 0) rows.splice(at, 1);
  return at >= 0;
};

export class RowSet<State extends RowSetState = RowSetState> extends Reads<State> {
  /** The rows shown, in order. */
  rows: Row[] = [];
  /** The row in edit: while it is a new one, no save sends it. */
  editing?: Row;
  /** New rows that have not passed their checks: no save sends them until they have. */
  readonly faulty = new Set<Row>();
  /** The server knows the rows better, such as by keys that did not arrive: they must be read again as soon as nothing waits. */
  needsReload = false;
  readonly saves: SaveQueue;
  /** Rows have been asked for, and none have come yet: nobody knows what there is. */
  unread?: boolean;
  /** What the rows were found with: the state names something else while that is being read. Whoever is refused goes on from here. */
  found?: Pick<RowSetState, 'page' | 'whereStr' | 'whereItems'>;
  /** What the newest read has asked for; when it has failed, that of the rows shown. */
  asked?: LoadParams;
  private answered?: LoadParams;
  /** How often others are known to have changed something here, now and when the rows shown were asked for. */
  news = 0;
  seen = 0;

  private readonly locked = new Set<Row>();
  /** Stored rows that wait only because details of theirs do. */
  private readonly unfinished = new Set<Row>();
  /** Deleted rows as they stood on screen, by the record in `deletedRows`. */
  private readonly removed = new Map<Row, { row: Row; at: number; updated: boolean }>();
  /** Changed rows as they are on the server, as far as is known. */
  readonly originals = originals;
  readonly merged = new Map<Row, Merged>();
  /** New rows that were deleted while they were being stored. */
  private readonly orphans = new Set<Row>();

  constructor(
    state: State,
    readonly transport: Transport,
  ) {
    super(state);
    this.saves = new SaveQueue(transport, () => state.remoteName ?? '');
    this.dropChanges();
  }

  // Reading

  /** A read as the state stands, members in the order of the wire. */
  params(): LoadParams {
    const { pagination, pageSize, page, whereStr, whereItems, parentTable, parentRow, totalColumns, sort, order } = this.state;
    const text = (value: unknown): string | null => (value ? JSON.stringify(value) : null);
    return {
      rows: pagination ? pageSize : -1,
      page,
      ...(whereStr !== undefined && { whereStr }),
      whereItems: text(whereItems),
      parentTable: parentTable || null,
      parentRow: text(parentRow),
      totalColumns: text(totalColumns),
      ...(sort !== undefined && { sort }),
      ...(order !== undefined && { order }),
    };
  }

  /** Reads through the transport; false when there is no source to read, and then no step runs. */
  read<Answer = DatasetResult>(params: LoadParams, steps: ReadSteps<Answer>): boolean {
    const { remoteName } = this.state;
    if (!remoteName) return false;
    this.unread ??= true;
    this.asked = params;
    const failure = (request: FailedRequest): void => {
      this.asked = this.answered;
      steps.failure?.(request);
    };
    this.ask<Answer>({ ...steps, failure }, (success, ...others) => {
      const { news } = this;
      const seen = (answer: Answer): void => {
        this.seen = news;
        this.answered = params;
        seeAnswer(remoteName, params, answer);
        success(answer);
      };
      this.transport.loadData(remoteName, params, seen, ...others);
    });
    return true;
  }

  /** Whether somebody else may have changed the rows since they were read. */
  get isOutdated(): boolean {
    return this.news > this.seen && !this.unread && !!this.asked;
  }

  protected override whenSaved(read: () => void): void {
    if (this.saves.busy) this.saves.whenIdle(() => this.whenSaved(read));
    else super.whenSaved(read);
  }

  /** Takes an answer as the rows to show. The change lists stay as they are; a caller that drops them calls `dropChanges`. */
  show({ rows, keys, relationKeys }: DatasetResult): void {
    const { state } = this;
    state.keys = keys || '';
    if (relationKeys) state.relationKeys = relationKeys;
    this.rows = [...(rows ?? [])];
    this.rows.forEach(noteRead);
    this.editing = undefined;
    this.needsReload = false;
    this.unread = false;
    const { page, whereStr, whereItems } = state;
    this.found = { page, whereStr, whereItems };
  }

  // Rows

  private get lists(): Lists {
    return this.state as unknown as Lists;
  }

  /** Whether the row was added here and is not stored yet. */
  isNew(row: Row): boolean {
    return this.lists.insertedRows.includes(row);
  }

  /** The position of the record, else of the row with the same keys; -1 when it is gone. */
  indexOf(row: Row): number {
    const at = this.rows.indexOf(row);
    return at >= 0 ? at : this.indexOfKeys(row);
  }

  private indexOfKeys(row: Row): number {
    const keys = keyFields(this.state.keys);
    return keys.length ? this.rows.findIndex((shown) => keys.every((key) => `${shown[key]}` === `${row[key]}`)) : -1;
  }

  append(row: Row): void {
    this.rows.push(row);
    this.lists.insertedRows.push(row);
  }

  /** Merges values into a row in place and records the change; members without a value are skipped. */
  update(row: Row, values: Row): void {
    this.unfinished.delete(row);
    const news = Object.entries(values).filter(([name, value]) => value !== undefined && (value ?? '') !== (row[name] ?? ''));
    if (news.length) forgetReason(row);
    if (!this.lists.updatedRows.includes(row)) this.originals.set(row, readAs(row) ?? { ...row });
    for (const [name, value] of Object.entries(values)) if (value !== undefined) row[name] = value;
    if (!this.isNew(row) && !this.lists.updatedRows.includes(row)) this.lists.updatedRows.push(row);
  }

  /** Takes a row off the screen. A stored one is recorded for deletion as `fresh`, the record that its lock answered. */
  remove(row: Row, fresh: Row = row): void {
    const { insertedRows, updatedRows, deletedRows } = this.lists;
    const at = this.rows.indexOf(row);
    without(this.rows, row);
    this.faulty.delete(row);
    keepDetails(row, []);
    if (this.editing === row) this.editing = undefined;
    if (without(insertedRows, row)) {
      if (isUnderWay(row)) this.orphans.add(row);
      else this.deleteUnsure(row);
    } else {
      forgetReason(fresh); // whoever deletes it asks anew
      this.removed.set(fresh, { row, at, updated: without(updatedRows, row) });
      deletedRows.push(fresh);
    }
  }

  /** A new row whose save got no answer may be on the server: it has to be deleted there, and whether it was shows after the next read. */
  private deleteUnsure(row: Row): void {
    if (!doubtOf(row)) return;
    this.lists.deletedRows.push(row);
    this.needsReload = true;
  }

  /** Takes back the rows whose deletion the server refused, also below the rows that are left, and gives its own. They carry the reason. */
  restore(sent: readonly ChangeSet[], request?: FailedRequest): Row[] {
    const stored = sent.flatMap(({ deleted = [] }) => deleted).filter((fresh) => !doubtOf(fresh));
    const { insertedRows, updatedRows, deletedRows } = this.lists;
    for (const row of [...insertedRows, ...updatedRows]) detailsKept(row, new Set(stored));
    const refused = stored.filter((fresh) => without(deletedRows, fresh));
    const restored = refused.reverse().map((fresh) => {
      const { row, at, updated } = this.removed.get(fresh) ?? { row: fresh, at: this.rows.length, updated: false };
      this.rows.splice(at, 0, row);
      this.removed.delete(fresh);
      if (updated) updatedRows.push(row);
      else this.unlock([row]);
      return row;
    });
    if (request) noteUnstored(restored, request);
    return restored;
  }

  // Changes

  /** Whether changes wait to be saved, new rows in edit or at fault included. */
  get waits(): boolean {
    const { insertedRows, updatedRows, deletedRows } = this.lists;
    return insertedRows.length + updatedRows.length + deletedRows.length > 0;
  }

  /** What a save would send now: not what is under way, nor a new row that is in edit or at fault. */
  changes(only?: (row: Row) => boolean): ChangeSet | undefined {
    const ready = (row: Row): boolean => !isUnderWay(row) && !this.faulty.has(row) && (only?.(row) ?? true);
    const inserted = this.lists.insertedRows.filter((row) => ready(row) && row !== this.editing);
    const updated = this.lists.updatedRows.filter(ready);
    const deleted = this.lists.deletedRows.filter(ready);
    if (!inserted.length && !updated.length && !deleted.length) return undefined;
    return { table: this.table, inserted, updated, deleted };
  }

  /** The change lists start anew: whatever waits is gone. */
  dropChanges(): void {
    for (const row of this.lists.updatedRows ?? []) {
      if (!this.rows.includes(row)) continue; // it may have to be laid over rows that have just been read
      this.originals.delete(row);
      noteRead(row);
    }
    Object.assign(this.state, { insertedRows: [], updatedRows: [], deletedRows: [] });
    for (const kept of [this.faulty, this.unfinished, this.removed, this.orphans]) kept.clear();
    for (const row of this.rows) keepDetails(row, []);
  }

  /**
   * What a save has sent leaves the change lists: a row changed meanwhile stays as updated, and rows take over what the server has of them by
   * now. New ones, and those that others have changed too, are given back. Sets of other tables are passed over.
   */
  accept(sent: readonly ChangeSet[]): Row[] {
    const answer = answerTo(sent);
    const { insertedRows, updatedRows, deletedRows } = this.lists;
    for (const row of [...insertedRows, ...updatedRows]) detailsSent(row, sent);
    for (const row of this.unfinished) if (!hasDetails(row) && this.unfinished.delete(row)) this.settle(row, updatedRows);
    return sent.flatMap((set, position) => {
      const { inserted = [], updated = [], deleted = [] } = set;
      const renewed = updated.filter((row) => this.rows.includes(row) && this.takeAnswer(row, answer?.[position]?.updated));
      for (const row of updated) {
        if (isTouched(row) || hasDetails(row)) this.originals.set(row, asSent(row));
        else this.settle(row, updatedRows);
      }
      for (const row of deleted) if (this.settle(row, deletedRows)) this.removed.delete(row);
      // The rows of the next page have moved up to one that has lost all of its own.
      if (deleted.length && this.state.pagination && !this.rows.length) this.needsReload = true;
      return [...renewed, ...this.stored(inserted, newRowsOf(set, answer?.[position]?.inserted, this.state.keys))];
    });
  }

  /** Whether there is news in it. */
  private takeAnswer(row: Row, answered: readonly Row[] = []): boolean {
    const keys = keyFields(this.state.keys);
    const before = { ...row };
    const now = answered.find((one) => one !== row && keys.length && keys.every((key) => `${one[key]}` === `${row[key]}`));
    if (now) mergeSaved(row, now);
    return changedIn(row, before).length > 0;
  }

  private settle(row: Row, list: Row[]): boolean {
    this.locked.delete(this.removed.get(row)?.row ?? row);
    this.originals.delete(row);
    noteRead(row);
    return without(list, row);
  }

  /** New rows are on the server now. A transport that has no news of a row hands back the record that it was given. */
  private stored(sent: Row[], answered: Row[] | undefined): Row[] {
    const { insertedRows, updatedRows, deletedRows } = this.lists;
    const own = sent.filter((row) => this.orphans.has(row) || insertedRows.includes(row));
    for (const [at, row] of sent.entries()) if (answered && hasDetails(row) && !own.includes(row)) mergeSaved(row, answered[at]);
    for (const row of own) {
      const touched = isTouched(row);
      if (answered) mergeSaved(row, answered[sent.indexOf(row)]);
      if (touched || hasDetails(row)) this.originals.set(row, asSent(row));
      else noteRead(row);
      if (!answered || keyFields(this.state.keys).some((key) => (row[key] ?? '') === '')) this.needsReload = true;
      if (this.orphans.delete(row)) deletedRows.push(row);
      else if (without(insertedRows, row) && (touched || hasDetails(row))) {
        updatedRows.push(row);
        if (!touched) this.unfinished.add(row);
        for (const below of rowsOfChanges(detailsOf(row))) forgetReason(below); // they were refused with it
      }
    }
    return own.filter((row) => this.rows.includes(row));
  }

  /** A save has failed: new rows deleted meanwhile were not stored, as far as is known. */
  saveFailed(sent: readonly ChangeSet[]): void {
    for (const { inserted = [] } of sent) for (const row of inserted) if (this.orphans.delete(row)) this.deleteUnsure(row);
  }

  /** Changes of rows that are yet to be read: a save sends them all the same. */
  expect({ inserted = [], updated = [], deleted = [], relationKeys }: DetailSet): void {
    Object.assign(this.state, { insertedRows: [...inserted], updatedRows: [...updated], deletedRows: [...deleted] });
    this.state.relationKeys ??= relationKeys;
  }

  /** Puts changes that waited elsewhere over freshly read rows. */
  layOver({ inserted = [], updated = [], deleted = [] }: ChangeSet): void {
    this.rows = withoutLost(this.rows, [...inserted, ...deleted], this.state.keys ?? '');
    for (const row of inserted) this.append(row);
    for (const row of updated) {
      const at = this.indexOfKeys(row);
      this.lists.updatedRows.push(row);
      if (at >= 0) {
        this.refresh(row, this.rows[at]);
        this.rows[at] = row;
      } else if (this.state.keys && !this.state.pagination) this.rows.push(row); // somebody else has deleted it: its user can do so, too
    }
    for (const row of deleted) {
      const at = this.indexOfKeys(row);
      if (at >= 0) this.remove(this.rows[at], row);
      else this.lists.deletedRows.push(row);
    }
  }

  // Locks

  /** Locks a stored row on the server (`type` empty: none) and gives the row to work on, or null when it may not be used. */
  lock(row: Row, type: LockType, result: Parameters<Transport['addLock']>[4]): void {
    const { remoteName = '', keys = '' } = this.state;
    const wanted = this.isNew(row) ? '' : type;
    this.transport.addLock(remoteName, keys, row, wanted, (fresh, ...why) => {
      if (fresh && wanted) this.locked.add(row);
      result(fresh && wanted === 'edit' ? this.refresh(row, fresh) : fresh, ...why);
    });
  }

  /** The server's row must not hide changes that wait here, nor these what others have changed beside them. Answers a copy of both. */
  refresh(row: Row, fresh: Row): Row {
    const isChanged = this.lists.updatedRows.includes(row) && !this.unfinished.has(row);
    const former = isChanged ? this.originals.get(row) : row;
    if (!former) return row;
    const own = isChanged ? changedIn(row, former) : [];
    const changes = pick(row, own);
    const news = Object.keys(fresh).filter((name) => fresh[name] !== former[name] && !own.includes(name));
    if (own.length && news.length) this.merged.set(row, { row, own, news });
    if (isChanged) this.originals.set(row, fresh);
    takeInto(row, fresh);
    return { ...Object.assign(row, changes) };
  }

  /** The rows in which others' changes stand beside the user's own since this was last asked. */
  takeMerged(): Merged[] {
    const merged = [...this.merged.values()];
    this.merged.clear();
    return merged;
  }

  /** Whether the lock of a row lasts until its waiting change is saved or dropped. */
  keepsLock(row: Row): boolean {
    return this.locked.has(row) && (this.lists.updatedRows.includes(row) || [...this.removed.values()].some((one) => one.row === row));
  }

  /** All rows that are locked on the server on behalf of these. */
  get lockedRows(): Row[] {
    return [...this.locked];
  }

  /** Takes over the lock of a row that somebody else has locked on the server. */
  keepLock(row: Row): void {
    this.locked.add(row);
  }

  /** Gives back the locks of rows whose waiting changes are dropped: call it before `dropChanges()`. */
  unlock(rows: Row[] = this.lockedRows.filter((row) => this.keepsLock(row)), then: () => void = () => undefined): void {
    const { remoteName = '', keys = '' } = this.state;
    const held = rows.filter((row) => this.locked.delete(row));
    if (held.length) this.transport.removeLock(remoteName, keys, held, then);
    else then();
  }
}

/** The row set of a control, by its element; one record for all scripts of the page. */
export const rowSets = new WeakMap<object, RowSet>();
