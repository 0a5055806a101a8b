// New rows that are about to be saved get the next numbers where somebody else has used theirs since these were given.
import { type ChangeSet, keyFields, type Row, splitRemoteName } from '../records';
import { equal, findByKeys, type Read } from '../unanswered/byKeys';
import { doubtOf, masterOf } from '../unanswered/doubts';
import { knownOf } from '../unanswered/seen';
import { isEmpty } from '../values';
import { relateBelow } from './division';
import { relatedValues } from './figures';
import { type Counted, numbers as counted, storedNumbers } from './numbers';

interface Numbered extends Counted {
  row: Row;
  /** The number counts among the rows that have the same values here. */
  within: string[];
}

/** Databases may keep a number without the zeros before it. */
const isSame = (one: unknown, other: unknown): boolean => `${one}` === `${other}` || (!isEmpty(one) && Number(one) === Number(other));

/** A key must differ where all other keys are the same, any other number below one master. */
async function fieldsAround(read: Read, remoteName: string, field: string): Promise<string[]> {
  const keys = keyFields(knownOf(remoteName).keys);
  if (keys.includes(field)) return keys.filter((key) => key !== field);
  return Object.keys(relatedValues((await read(remoteName, { rows: 1, page: 1 })).relationKeys, {}));
}

/** What may be counted anew: what was entered instead stays, and so does a number under which the row may have been stored. */
async function numbersIn(read: Read, remoteName: string, rows: readonly Row[]): Promise<Numbered[]> {
  const all: Numbered[] = [];
  for (const row of rows.filter((one) => !doubtOf(one)))
    for (const number of counted.get(row) ?? []) {
      const value = row[number.field];
      if (storedNumbers.has(number.count) || !isSame(value, number.value)) continue;
      const within = await fieldsAround(read, remoteName, number.field);
      if (!within.some((name) => isEmpty(row[name]))) all.push({ ...number, row, value, within });
    }
  return all;
}

/** The rule that has given the number gives the next one: its page may have a rule of its own. */
function countOver(rows: readonly Row[], { context, datagrid, count }: Counted): unknown {
  Object.assign(context, { datagrid, counted: rows });
  try {
    return count();
  } finally {
    context.counted = undefined;
  }
}

/** Answers those of these new rows of one table that have another number now. Those of `deleted`, which go out with them, are free. */
export async function renumber(read: Read, remoteName: string, rows: readonly Row[], deleted: readonly Row[] = []): Promise<Row[]> {
  const isFreed = ({ row, field, within }: Numbered): boolean =>
    deleted.some((one) => [...within, field].every((name) => isSame(one[name], row[name])));
  const numbers = (await numbersIn(read, remoteName, rows)).filter((number) => !isFreed(number));
  const owners = await Promise.all(numbers.map(({ row, field, within }) => findByKeys(read, remoteName, [...within, field].join(), row)));
  const changed: Row[] = [];
  for (const number of numbers.filter((_, at) => owners[at])) {
    const { row, field, value, within } = number;
    const highest = await read(remoteName, { rows: 1, page: 1, whereItems: equal(row, within), sort: field, order: 'desc' });
    const own = rows.filter((one) => within.every((name) => isSame(one[name], row[name])));
    const free = countOver([...highest.rows, ...own], number);
    if (isEmpty(free) || row[field] !== value) continue;
    row[field] = free;
    counted.set(row, [...(counted.get(row) ?? []).filter((one) => one.field !== field), { ...number, value: free }]);
    changed.push(row);
  }
  return changed;
}

/** The same for all new rows among these changes. What waits below them follows. */
export async function renumberChanges(read: Read, remoteName: string, changes: readonly ChangeSet[]): Promise<Row[]> {
  const { module } = splitRemoteName(remoteName);
  const added = changes.flatMap(({ inserted = [] }) => inserted);
  const changed: Row[] = [];
  for (const { table, inserted = [], deleted } of changes) {
    const rows = inserted.filter((row) => !added.includes(masterOf(row) ?? {})); // nothing is stored below a new row
    changed.push(...(await renumber(read, `${module}.${table}`, rows, deleted)));
  }
  for (const row of changed) relateBelow(row);
  return changed;
}
