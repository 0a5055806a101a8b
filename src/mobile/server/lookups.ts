// Texts that belong to stored values. A grid reads those of its rows ahead and at the same time; any other is asked for when it is needed.
import { isOneOf, isText } from '../../data/conditions';
import type { Row } from '../../data/records';
import { lookUpTogether } from '../../kit/together';
import { findRow } from '../offline/answers';
import { isOffline, isOutOfReach } from '../offline/flag';
import { findWholeList } from './askedLists';
import { readMatches, type Source } from './requests';

export interface Lookup extends Source {
  displayMember: string;
  valueMember: string;
}

/** What a cell shows through a lookup: the value, and a condition that narrows the rows. */
export interface Sought {
  lookup: Lookup;
  value: unknown;
  condition?: string;
}

const withMore = (where: string, condition?: string): string => where + (condition ? ` and ${condition}` : '');
const whereOf = ({ lookup, value, condition }: Sought): string => withMore(isText(lookup.valueMember, value), condition);

const keyOf = (sought: Sought): string => {
  const { remoteName, tableName, displayMember } = sought.lookup;
  return JSON.stringify([remoteName, tableName, displayMember, whereOf(sought)]);
};

const isMeantBy =
  ({ lookup, value }: Sought) =>
  (row: Row): boolean =>
    `${row[lookup.valueMember] ?? ''}` === `${value ?? ''}`;

/** The texts that each grid has read, until it reads again. */
const known = new Map<Element, Map<string, string>>();

/** Gives nothing after a failure. */
function readAll(lookup: Lookup, where: string, sync: boolean, done: (rows?: Row[]) => void): void {
  let found: Row[] | undefined;
  const success = (rows: Row[]): void => {
    found = Array.isArray(rows) ? rows : [];
  };
  readMatches(lookup, where, sync, { success, completion: () => done(found) });
}

function read(sought: Sought, sync: boolean, done: (text: string) => void): void {
  const { lookup, value, condition } = sought;
  const show = (row?: Row | null): void => done(`${row?.[lookup.displayMember] ?? ''}`);
  const alone = (found: (row?: Row) => void): void => readAll(lookup, whereOf(sought), sync, (rows) => found(rows?.[0]));
  if (sync) {
    alone(show);
    return;
  }
  const all = (values: string[], found: (rows?: Row[]) => void): void =>
    readAll(lookup, withMore(isOneOf(lookup.valueMember, values), condition), false, found);
  const source = JSON.stringify([lookup.remoteName, lookup.tableName, condition]);
  lookUpTogether({ source, field: lookup.valueMember, value, alone, all }, show);
}

/** A text that stands in a list that fields have read needs no request of its own. */
function readOrFind(sought: Sought, done: (text: string) => void): void {
  const { lookup, condition } = sought;
  const end = (rows: readonly Row[] = []): void => {
    const found = rows.find(isMeantBy(sought));
    if (found) done(`${found[lookup.displayMember] ?? ''}`);
    else read(sought, false, done);
  };
  if (condition) end();
  else findWholeList(lookup, end);
}

/** Reads all that the grid's rows need, each different text once; `done` follows when all answers are there. */
export function readAhead(grid: Element, all: readonly Sought[], done: () => void): void {
  for (const other of known.keys()) if (other === grid || !other.isConnected) known.delete(other);
  const texts = new Map<string, string>();
  known.set(grid, texts);
  const different = new Map(all.map((sought) => [keyOf(sought), sought]));
  let missing = different.size;
  if (!missing) done();
  for (const [key, sought] of different)
    readOrFind(sought, (text) => {
      texts.set(key, text);
      missing--;
      if (!missing) done();
    });
}

/** What a grid has looked up, to be kept with its rows, and put back with them. */
export const textsOf = (grid: Element): [string, string][] => [...(known.get(grid) ?? [])];
export const putTexts = (grid: Element, texts: readonly [string, string][]): void => void known.set(grid, new Map(texts));

/** Without a network it is the text that any kept answer has for the value, else the value itself. */
function knownText(sought: Sought, isApart: boolean): string | undefined {
  const key = keyOf(sought);
  const found = [...known.values()].reverse().find((texts) => texts.has(key));
  if (found || !isApart) return found?.get(key);
  const { lookup, value } = sought;
  return `${findRow(lookup, isMeantBy(sought))?.[lookup.displayMember] ?? value ?? ''}`;
}

/** Gives the text for a value when it is there: at once where it was read ahead. */
export function findText(sought: Sought, done: (text: string) => void): void {
  const found = knownText(sought, isOffline());
  if (found === undefined) read(sought, false, done);
  else done(found);
}

/** The text for a value: one that was read ahead, or the server's answer, for which the page waits. */
export function lookUp(sought: Sought): string {
  const found = knownText(sought, isOutOfReach());
  if (found !== undefined) return found;
  let answer = '';
  read(sought, true, (text) => {
    answer = text;
  });
  return answer;
}
