// What has become of the rows of a save that went out before without an answer.
import { type ChangeSet, type DatasetResult, keyFields, type Row } from '../records';
import { relatedValues } from '../rowset/figures';
import { isEmpty } from '../values';
import { differences, givenOf, isSameValue, resembles } from './alike';
import { findByKeys, type Read, type Resemblance } from './byKeys';
import { deletionOf, doubtOf, masterOf, unsureDeletions } from './doubts';
import { findRecord } from './look';
import { knownOf } from './seen';

export interface Outcome {
  /** The records that new rows have been found to be. */
  records: Map<Row, Row>;
  /** Rows to be deleted that are not there. */
  gone: Set<Row>;
  /** Records that give way to a row, since the user has changed its keys. */
  replaced: Map<Row, Row>;
  /** What relates new details to their master, where that one has been found. */
  relations: Map<Row, Row>;
}

const lostIn = ({ inserted = [], deleted = [] }: ChangeSet): Row[] => [...inserted, ...deleted].filter(doubtOf);
/** New rows, and those that were new before they were deleted. */
const newIn = (set: ChangeSet): Row[] => [...new Set([...(set.inserted ?? []), ...lostIn(set)])];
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
  const first = others.length && inserted.length === 1 && !updated.length && !deleted.length ? inserted[0] : undefined;
  const setWith = (row: Row | undefined): ChangeSet | undefined => changes.find((set) => !!row && set.inserted?.includes(row));
  /** The new row among the others to which a row belongs. */
  const above = (row: Row, set: ChangeSet): Row | undefined => {
    if (set === head) return undefined;
    const master = masterOf(row);
    return setWith(master) ? master : first;
  };
  const below = (master: Row | undefined, set: ChangeSet): Row[] => newIn(set).filter((row) => above(row, set) === master);
  const detailsOf = (master: Row, record: Row, set: ChangeSet): Promise<DatasetResult> =>
    read(nameOf(set), { rows: -1, page: 1, parentTable: setWith(master)?.table, parentRow: JSON.stringify(record) });

  const hasDetails =
    (master: Row) =>
    async (record: Row): Promise<boolean> => {
      for (const set of others) {
        const rows = below(master, set);
        if (rows.length && !pair(rows.filter(doubtOf), await detailsOf(master, record, set)).exact) return false;
      }
      return true;
    };

  async function find(set: ChangeSet, lost: readonly Row[]): Promise<void> {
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
        ...(others.some((one) => below(row, one).length) && { hasDetails: hasDetails(row) }),
        ...(!isDeleted && { ask }),
      });
      if (found) {
        taken.add(found);
        const isMoved = !isDeleted && hasOtherKeys(row, doubt.sent, knownOf(nameOf(set)).keys);
        (isMoved ? replaced : records).set(row, found);
      } else if (isDeleted) gone.add(row);
    }
  }

  for (const set of changes) {
    for (const master of new Set(newIn(set).map((row) => above(row, set)))) {
      const own = below(master, set);
      const record = master && records.get(master);
      if (record) {
        const answer = await detailsOf(master, record, set);
        for (const [row, found] of pair(own.filter(doubtOf), answer).records) records.set(row, found);
        for (const row of own) relations.set(row, relatedValues(answer.relationKeys, record));
      } else if (!master || !doubtOf(master)) await find(set, own.filter(doubtOf));
    }
    for (const row of lostIn(set)) if (!records.has(row) && set.deleted?.includes(row)) gone.add(row);
    for (const row of set.deleted ?? []) {
      const isUnsure = unsureDeletions.has(deletionOf(nameOf(set), row));
      if (isUnsure && !(await findByKeys(read, nameOf(set), knownOf(nameOf(set)).keys, row))) gone.add(row);
    }
  }
  return outcome;
}
