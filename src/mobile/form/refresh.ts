// What others have done since a row was opened comes into its form before the row is checked: page functions reckon with it.
import { isUnanswered } from '../../data/answers';
import { hasChanged, noteChanged, noteFilled } from '../../data/recordform/filled';
import type { Row } from '../../data/records';
import { doubtOf } from '../../data/unanswered';
import { isSameValue } from '../../data/unanswered/alike';
import type { FailedRequest } from '../../platform/requests';
import { call, textOf } from '../control/registry';
import { mastersOf } from '../control/surroundings';
import { withWaitingChange } from '../grid/kept';
import { noteSilence } from '../offline/flag';
import { isBelowNew, isCutOff, isOnlyHere } from '../offline/keeping';
import { readRow, rowsBelow } from '../server/currentRows';
import { messageOf } from '../texts/messages';
import { numbersAfter } from '../values/named';
import { countedIn } from '../values/sequence';
import { type Field, fieldsIn, writeField } from './fields';
import { portOf } from './rows';
import { formOptions, gridsOf, keysOf, openingFor, type Shown } from './state';

const isChanged = (field: Field): boolean => hasChanged(field.element, portOf(field));

/** What the user had changed when no answer came may be stored or not: it goes out again, also when he has typed it back. */
export function noteUnsure(form: HTMLElement, shown: Shown): void {
  const changed = fieldsIn(form).filter(isChanged);
  shown.unsure = new Set([...(shown.unsure ?? []), ...changed.map(({ options }) => options.field ?? '')]);
}

/** Since then somebody else has entered something there: the user is told before his own goes over it. */
const isOvertaken = ({ unsure = new Set(), tried = {}, row }: Shown, now: Row): boolean =>
  [...unsure].some((name) => name in now && ![row[name], tried[name]].some((value) => isSameValue(value, now[name])));

/** The fields that the user has left alone show these values. */
function take(form: HTMLElement, shown: Shown, now: Row): void {
  for (const field of fieldsIn(form)) {
    const { field: name = '' } = field.options;
    const value = now[name];
    if (!(name in now) || value === shown.row[name]) continue;
    if (shown.unsure?.has(name) || isChanged(field)) noteChanged(field.element, value);
    else {
      writeField(field, value ?? '', shown.status);
      noteFilled(field.element, portOf(field), value);
    }
  }
  Object.assign(shown.row, now);
}

/** Numbers that the phone has counted may be a colleague's by now. */
function numberAgain(form: HTMLElement, shown: Shown, grid?: HTMLElement): Promise<boolean> | undefined {
  const isUnsure = shown.tried && doubtOf(shown.tried); // it may stand there under its number
  const counted = grid && !isUnsure && !isBelowNew(grid) ? untouchedNumbers(form, grid) : [];
  if (!grid || !counted.length) return undefined;
  return rowsBelow(formOptions(form), mastersOf(grid).rows[0]).then((rows) => {
    take(form, shown, numbersAfter(rows, counted));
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
  return readRow(formOptions(form), keys.join(), shown.row, mastersOf(grid).rows[0]).then((now) => {
    const isOver = !!now && isOvertaken(shown, now);
    if (now) take(form, shown, grid ? withWaitingChange(grid, now) : now);
    if (isOver) call('form', form, 'warning', textOf('datagrid', 'changedMessage'));
    return !isOver;
  });
}

/** Answers whether the row may go out; nothing when there is nothing to read, or when it has just been read. */
export function refresh(form: HTMLElement, shown: Shown): Promise<boolean> | undefined {
  const [grid] = gridsOf(form);
  if (shown.isFresh || isCutOff(grid)) {
    shown.isFresh = false;
    return undefined;
  }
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
