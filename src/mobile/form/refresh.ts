// What others have done since a row was opened comes into its form before the row is checked: page functions reckon with it.
import { isUnanswered } from '../../data/answers';
import { hasChanged, noteChanged, noteFilled } from '../../data/recordform/filled';
import type { Row } from '../../data/records';
import { forgetSent, noteSent, sentOf } from '../../data/rowset/ownChanges';
import { doubtOf } from '../../data/unanswered';
import { isSameValue } from '../../data/unanswered/alike';
import type { FailedRequest } from '../../platform/requests';
import { call, textOf } from '../control/registry';
import { mastersOf } from '../control/surroundings';
import { withWaitingChange } from '../grid/kept';
import { noteSilence } from '../offline/flag';
import { isBelowNew, isCutOff, isOnlyHere } from '../offline/keeping';
import { numbersFor, readRow } from '../server/currentRows';
import { messageOf } from '../texts/messages';
import { countedIn } from '../values/sequence';
import { captionOf } from './checks';
import { type Field, fieldsIn, readField, writeField } from './fields';
import { isEntered, missedDefaults, portOf } from './rows';
import { formOptions, gridsOf, keysOf, openingFor, type Shown } from './state';

const isChanged = (field: Field): boolean => hasChanged(field.element, portOf(field));

/** What the user had changed when no answer came may be stored or not, also when he types it back. */
export function noteUnsure(form: HTMLElement, shown: Shown): void {
  const changed = fieldsIn(form).filter(isChanged);
  noteSent(shown.row, Object.fromEntries(changed.map((field) => [field.options.field ?? '', readField(field)])));
}

const isTouched = ({ row }: Shown, field: Field): boolean => !!sentOf(row)?.has(field.options.field ?? '') || isChanged(field);

/** What others have entered where the user has changed something himself. He reads it before his own goes over it. */
function overtaken(form: HTMLElement, shown: Shown, now: Row): string[] {
  const { row, tried = {} } = shown;
  const isNews = (field: Field): boolean => {
    const { field: name = '' } = field.options;
    const known = [row[name], tried[name], readField(field)];
    return name in row && name in now && isTouched(shown, field) && !known.some((value) => isSameValue(value, now[name]));
  };
  return fieldsIn(form)
    .filter((field) => isEntered(field) && isNews(field))
    .map((field) => `${captionOf(form, field)}: ${now[field.options.field ?? ''] ?? ''}`);
}

/** The fields that the user has left alone show these values, and his own that have arrived are no changes any more. */
function take(form: HTMLElement, shown: Shown, now: Row): void {
  for (const field of fieldsIn(form)) {
    const { field: name = '' } = field.options;
    const value = now[name];
    if (!(name in now) || value === shown.row[name]) continue;
    const isOwn = isTouched(shown, field);
    if (isOwn && !isSameValue(readField(field), value)) {
      noteChanged(field.element, value);
      continue;
    }
    if (!isOwn) writeField(field, value ?? '', shown.status);
    noteFilled(field.element, portOf(field), value);
  }
  Object.assign(shown.row, now);
  forgetSent(shown.row);
}

/** Numbers may be a colleague's by now. */
function numberAgain(form: HTMLElement, shown: Shown, grid?: HTMLElement): Promise<boolean> | undefined {
  const isUnsure = shown.tried && doubtOf(shown.tried); // it may stand there under its number
  const counted = grid && !isUnsure && !isBelowNew(grid) ? untouchedNumbers(form, grid) : [];
  if (!grid || !counted.length) return undefined;
  const now = Object.fromEntries(fieldsIn(form).map((field) => [field.options.field ?? '', readField(field)]));
  return numbersFor(formOptions(form), now, counted, mastersOf(grid).rows[0]).then((numbers) => {
    take(form, shown, numbers);
    return true;
  });
}

/** Those that the user has not entered himself. */
export function untouchedNumbers(form: HTMLElement, grid?: HTMLElement): ReturnType<typeof countedIn> {
  const changed = fieldsIn(form)
    .filter(isChanged)
    .map(({ options }) => options.field);
  return countedIn(grid, form).filter(({ field }) => !changed.includes(field));
}

function readAnew(form: HTMLElement, shown: Shown, grid?: HTMLElement): Promise<boolean> | undefined {
  const keys = keysOf(form);
  const { record } = openingFor(form);
  if (!keys.length || (record && isOnlyHere(record))) return undefined;
  return readRow(formOptions(form), keys.join(), shown.row, mastersOf(grid).rows[0]).then((stored) => {
    const now = grid && stored ? withWaitingChange(grid, stored) : stored;
    const news = now ? overtaken(form, shown, now) : [];
    if (now) take(form, shown, now);
    if (news.length) call('form', form, 'warning', [textOf('form', 'overtakenMessage'), ...news].join('<br/>'));
    return !news.length;
  });
}

/** Answers whether the row may go out; nothing when there is nothing to read, or when it has just been read. */
export function refresh(form: HTMLElement, shown: Shown): Promise<boolean> | undefined {
  const [grid] = gridsOf(form);
  if (shown.isFresh || isCutOff(grid)) {
    shown.isFresh = false;
    return undefined;
  }
  const late = missedDefaults(form, shown);
  if (late) take(form, shown, late);
  const read = (shown.status === 'insert' ? numberAgain : readAnew)(form, shown, grid);
  return read?.then(
    (mayGoOn) => {
      shown.isFresh = mayGoOn;
      return mayGoOn;
    },
    (request: FailedRequest) => {
      if (isUnanswered(request)) noteSilence();
      call('form', form, 'warning', messageOf(request));
      return false;
    },
  );
}
