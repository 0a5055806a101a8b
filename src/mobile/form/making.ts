// What the page's own function makes of a row before it is saved, an amount for example. Where a colleague has changed what that was made of, it is
// made once more.
import { keyFields, pick, type Row } from '../../data/records';
import { watchMissed } from '../../data/rowset/missed';
import { knownOf } from '../../data/unanswered';
import { isSameValue } from '../../data/unanswered/alike';
import { guard } from '../../kit/control/faults';
import { call, readMarkup } from '../control/registry';
import { mastersOf } from '../control/surroundings';
import { type GridOptions, optionsOfGrid } from '../grid/model';
import { type Made, recordId } from '../offline/entries';
import { readRow } from '../server/currentRows';
import type { Source } from '../server/requests';
import { type FormOptions, formOptions, gridsOf, keysOf, type Shown, shownIn } from './state';

/** Some functions never come to an end: they write the time, or count. */
export const MOST_TIMES = 4;

/** Pages stop an action with one of these; no result lets it go on. */
export const isStop = (result: unknown): boolean => result === false || result === 0 || result === '';

/** Nothing when the page says no. `stored` is the record as it stands there, unless it is new. */
export function make(form: HTMLElement, given: Row, stored: Row = {}): Made | undefined {
  const row = { ...given };
  // A form that has not been opened yet knows its markup alone.
  const { onApply } = { ...(readMarkup(form) as Partial<FormOptions>), ...formOptions(form) };
  if (isStop(guard('form onApply', form, () => onApply?.call(form, row), false))) return undefined;
  // A member without a value doesn't go out: what the function has emptied is sent as what the user empties.
  for (const name of Object.keys(row)) if (row[name] === null && (stored[name] ?? '') !== '') row[name] = '';
  return { given, row };
}

/**
 * The same once more with these news, when its form may show another record. What the page has made of details stays where those on screen are
 * another one's by now.
 */
export function makeLater(form: HTMLElement, made: Made, news: Row, now: Row): Made | undefined {
  const [again, lists] = watchMissed(() => make(form, { ...made.given, ...news }, now));
  const { remoteName } = readMarkup(form) as unknown as Source;
  const keys = keyFields(knownOf(remoteName).keys);
  const id = recordId(now, keys);
  const isOther = (grid: HTMLElement): boolean => {
    const { parentObjectID, parentRow = {} } = { ...(readMarkup(grid) as Partial<GridOptions>), ...optionsOfGrid(grid) };
    return !!parentObjectID && (!id || recordId(parentRow, keys) !== id);
  };
  return (lists as HTMLElement[]).some(isOther) ? made : again;
}

const differing = (one: Row, other: Row): string[] =>
  Object.keys(one).filter((name) => name in other && !isSameValue(one[name], other[name]));

export const madeFields = ({ given, row }: Made): string[] => Object.keys(row).filter((name) => row[name] !== given[name]);

/** What others have changed of all that the row was made of, if anything; `own` is what is still to be sent. */
export function newsFor(made: Made, now: Row, own: readonly string[] = []): Row | undefined {
  const names = differing(made.given, now).filter((name) => !own.includes(name) && !madeFields(made).includes(name));
  return names.length ? pick(now, names) : undefined;
}

/** A stored row as the page makes it with these news, and the fields that then differ from what stands there. */
export function remake(form: HTMLElement, made: Made, now: Row, news: Row): (Made & { fields: string[] }) | undefined {
  const again = makeLater(form, made, news, now);
  if (!again) return undefined;
  // What the user can enter himself, a colleague may have entered since.
  const sent = { ...made.given, ...made.row };
  const isTheirs = (name: string): boolean => name in made.given && !isSameValue(sent[name], now[name]);
  const differs = differing(again.row, now);
  return { ...again, fields: madeFields(again).filter((name) => differs.includes(name) && !isTheirs(name)) };
}

/** The row as it is stored now. Many servers answer a save with it. */
async function storedNow(form: HTMLElement, { given, row }: Made, answer: Row = {}): Promise<Row | undefined> {
  if (Object.keys(given).every((name) => name in answer)) return answer;
  const [grid] = gridsOf(form);
  return readRow(formOptions(form), keysOf(form).join(), row, mastersOf(grid).rows[0]);
}

/** After a save: what is to be sent once more, and the row as the page makes it now; nothing when it fits to what is stored. */
export async function makeAgain(form: HTMLElement, shown: Shown, made: Made, answer?: Row): Promise<(Made & { sent: Row }) | undefined> {
  const now = await storedNow(form, made, answer);
  const news = now && newsFor(made, now);
  if (!news) return undefined;
  if (shownIn(form) === shown) call('form', form, 'updateRow', news);
  const again = remake(form, made, now, news);
  return again?.fields.length ? { ...again, sent: pick(again.row, [...keysOf(form), ...again.fields]) } : undefined;
}
