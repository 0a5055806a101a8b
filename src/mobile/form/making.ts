// What the page's own function makes of a row before it is saved, an amount for example. Where a colleague has changed at the same moment what that
// was made of, it is made once more.
import type { Row } from '../../data/records';
import { isSameValue } from '../../data/unanswered/alike';
import { guard } from '../../kit/control/faults';
import { call } from '../control/registry';
import { mastersOf } from '../control/surroundings';
import { pick } from '../offline/entries';
import { readRow } from '../server/currentRows';
import { formOptions, gridsOf, keysOf, type Shown, shownIn } from './state';

/** A row before and after the page's function. */
export interface Made {
  given: Row;
  row: Row;
}

/** Pages stop an action with one of these; no result lets it go on. */
export const isStop = (result: unknown): boolean => result === false || result === 0 || result === '';

/** Nothing when the page says no. */
export function make(form: HTMLElement, given: Row): Made | undefined {
  const row = { ...given };
  const { onApply } = formOptions(form);
  return isStop(guard('form onApply', form, () => onApply?.call(form, row), false)) ? undefined : { given, row };
}

const differing = (one: Row, other: Row): string[] =>
  Object.keys(one).filter((name) => name in other && !isSameValue(one[name], other[name]));

/** The row as it is stored now. Many servers answer a save with it. */
async function storedNow(form: HTMLElement, { given, row }: Made, answer: Row = {}): Promise<Row | undefined> {
  if (Object.keys(given).every((name) => name in answer)) return answer;
  const [grid] = gridsOf(form);
  return readRow(formOptions(form), keysOf(form).join(), row, mastersOf(grid).rows[0]);
}

/** After a save: what is to be sent once more, and the row as the page makes it now; nothing when it fits to what is stored. */
export async function makeAgain(form: HTMLElement, shown: Shown, made: Made, answer?: Row): Promise<(Made & { sent: Row }) | undefined> {
  const now = await storedNow(form, made, answer);
  const isMade = (name: string): boolean => made.row[name] !== made.given[name];
  const moved = now ? differing(made.given, now).filter((name) => !isMade(name)) : [];
  if (!now || !moved.length) return undefined;
  const news = pick(now, moved);
  if (shownIn(form) === shown) call('form', form, 'updateRow', news);
  const again = make(form, { ...made.given, ...news });
  // What the user can enter himself, a colleague may have entered since.
  const isTheirs = (name: string): boolean => name in made.given && !isSameValue(made.row[name], now[name]);
  const fields = again ? differing(again.row, now).filter((name) => again.row[name] !== again.given[name] && !isTheirs(name)) : [];
  return again && fields.length ? { ...again, sent: pick(again.row, [...keysOf(form), ...fields]) } : undefined;
}
