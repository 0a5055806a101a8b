// Fields for amounts, which are typed as lists show them. Number fields of the browser's own answer the empty text for an entry that they can't
// read themselves, such as "1,250.50".
import { isGrouped, readNumber } from '../data/formats/numbers';

/** What stands there and is no number, until the user types on. */
const refused = new WeakMap<Element, string>();

const isUnread = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === 'number' && target.validity.badInput && !refused.has(target);

/** Puts the number that is meant in the place of the entry; false when it is none. Only a selection tells how the entry reads. */
function readEntry(input: HTMLInputElement): boolean {
  input.select();
  const entry = `${document.getSelection()}`;
  const number = readNumber(entry);
  if (number === undefined) refused.set(input, entry);
  else input.value = number;
  return number !== undefined;
}

/** Text fields that ask for the keys of numbers. Some of these hold codes, in which nothing but thousands is marked by a comma. */
const isAmount = ({ type, inputMode, value }: HTMLInputElement): boolean =>
  type === 'text' && (inputMode === 'decimal' || (inputMode === 'numeric' && isGrouped(value)));

/** What somebody has typed into since it was read last. */
const typed = new WeakSet<EventTarget>();

function readAmount(target: EventTarget | null): void {
  if (!(target instanceof HTMLInputElement) || !typed.delete(target) || !isAmount(target)) return;
  target.value = readNumber(target.value) ?? target.value;
}

document.addEventListener(
  'input',
  ({ target }) => {
    if (!(target instanceof Element)) return;
    refused.delete(target);
    typed.add(target);
  },
  true,
);
// Whoever hears of the change finds the number.
document.addEventListener(
  'change',
  ({ target }) => {
    if (isUnread(target)) readEntry(target);
    else readAmount(target);
  },
  true,
);
// Browsers tell no change where the field was empty before. The selection has brought the focus back: it goes on to where it was going.
document.addEventListener(
  'focusout',
  ({ target, relatedTarget }) => {
    if (!isUnread(target) || document.activeElement === target) return;
    const isRead = readEntry(target);
    if (relatedTarget instanceof HTMLElement) relatedTarget.focus();
    else target.blur();
    if (isRead) target.dispatchEvent(new Event('change', { bubbles: true }));
  },
  true,
);

/** What the user has typed into a plain field and what is no value there; an empty text when the field can be read. */
export function unreadable(input: Element): string {
  if (isUnread(input)) readEntry(input);
  else readAmount(input);
  return input instanceof HTMLInputElement && input.validity.badInput ? (refused.get(input) ?? '…') : '';
}
