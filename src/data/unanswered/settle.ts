// What has become of the rows of a save that went out before without an answer.
import { type ChangeSet, type DatasetResult, keyFields, type Row } from '../records';
import { relatedValues } from '../rowset/figures';
import { differences, givenOf, isEmpty, isSameValue, resembles } from './alike';
import { findByKeys, type Read, type Resemblance } from './byKeys';
import { deletionOf, doubtOf, unsureDeletions } from './doubts';
import { findRecord } from './look';
import { knownOf } from './seen';

export interface Outcome {
  /** The records that new rows have been found to be. */
  records: Map<Row, Row>;
  /** Rows to be deleted that are not there. */
  gone: Set<Row>;
  /** Records that give way to a row, since the user has changed its keys. */
  replaced: Map<Row, Row>;
  /** What relates the details to their master, where that one has been found, by their change set. */
  relations: Map<ChangeSet, Row>;
}

const lostIn = ({ inserted = [], deleted = [] }: ChangeSet): Row[] => [...inserted, ...deleted].filter(doubtOf);
const sentOf = (row: Row): Row => doubtOf(row)?.sent ?? row;

/** Whether the user has changed a key since the row was sent. */
const hasOtherKeys = (row: Row, sent: Row, keys: string): boolean =>
  keyFields(keys).some((field) => !isEmpty(sent[field]) && !isSameValue(sent[field], row[field]));

/** Finds each row its record among those of its master: an equal one, else one that the server may have made of it. */
function pair(lost: readonly Row[], { rows, keys, relationKeys }: DatasetResult): { records: Map<Row, Row>; exact: boolean } {
  const records = new Map<Row, Row>();
  const fromServer = `${keys},${relationKeys?.split(';')[1]}`;
  const free = [...rows];
  const take = (fits: (sent: Row, stored: Row) => boolean): void => {
    for (const row of lost) {
      const at = records.has(row) ? -1 : free.findIndex((stored) => fits(givenOf(sentOf(row), fromServer), stored));
      if (at >= 0) records.set(row, free.splice(at, 1)[0]);
    }
  };
  take((sent, stored) => !differences(sent, stored).length);
  const exact = records.size === lost.length && !free.length;
  take(resembles);
  return { records, exact };
}

export async function settle(
  module: string,
  changes: readonly ChangeSet[],
  read: Read,
  ask: (resemblance: Resemblance) => Promise<boolean>,
): Promise<Outcome> {
  const outcome: Outcome = { records: new Map(), gone: new Set(), replaced: new Map(), relations: new Map() };
  const { records, gone, replaced, relations } = outcome;
  const nameOf = ({ table }: ChangeSet): string => `${module}.${table}`;
  const [head, ...others] = changes;
  const { inserted = [], updated = [], deleted = [] } = head;
  /** A new row whose details go with it is alone in the first change set. */
  const master = others.length && inserted.length === 1 && !updated.length && !deleted.length ? inserted[0] : undefined;
  const detailsOf = (record: Row, set: ChangeSet): Promise<DatasetResult> =>
    read(nameOf(set), { rows: -1, page: 1, parentTable: head.table, parentRow: JSON.stringify(record) });

  async function hasDetails(record: Row): Promise<boolean> {
    for (const set of others) if (!pair(lostIn(set), await detailsOf(record, set)).exact) return false;
    return true;
  }

  async function find(set: ChangeSet): Promise<void> {
    const lost = lostIn(set);
    const taken = new Set<Row>();
    for (const [at, row] of lost.entries()) {
      const doubt = doubtOf(row);
      if (!doubt) continue;
      const twins = lost.slice(at).filter((one) => !differences(sentOf(one), doubt.sent).length).length;
      const isDeleted = !set.inserted?.includes(row);
      const found = await findRecord({
        read,
        remoteName: nameOf(set),
        doubt,
        lost: lost.length,
        twins,
        taken,
        ...(row === master && { hasDetails }),
        ...(!isDeleted && { ask }),
      });
      if (found) {
        taken.add(found);
        const isMoved = !isDeleted && hasOtherKeys(row, doubt.sent, knownOf(nameOf(set)).keys);
        (isMoved ? replaced : records).set(row, found);
      } else if (isDeleted) gone.add(row);
    }
  }

  await find(head);
  const found = master && records.get(master);
  for (const set of others) {
    if (found) {
      const answer = await detailsOf(found, set);
      for (const [row, record] of pair(lostIn(set), answer).records) records.set(row, record);
      relations.set(set, relatedValues(answer.relationKeys, found));
    } else if (!master || !doubtOf(master)) await find(set);
    for (const row of lostIn(set)) if (!records.has(row) && set.deleted?.includes(row)) gone.add(row);
  }
  for (const set of changes) {
    for (const row of set.deleted ?? []) {
      const isUnsure = unsureDeletions.has(deletionOf(nameOf(set), row));
      if (isUnsure && !(await findByKeys(read, nameOf(set), knownOf(nameOf(set)).keys, row))) gone.add(row);
    }
  }
  return outcome;
}
