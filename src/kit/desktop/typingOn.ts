// Someone types on when the page takes the keyboard from under him, by a progress box or by a message. Half a word helps nobody: the rest of it
// goes nowhere, not into the field that has the keyboard next, nor on the button that closes a message unread.
import { PAUSE } from '../typing';

const FIELDS = 'input, textarea, [contenteditable]';

interface Entry {
  /** When its last key went down. */
  at: number;
  isLost: boolean;
  /** The message in which it is typed. */
  message?: Element | null;
}

const NONE: Entry = { at: Number.NEGATIVE_INFINITY, isLost: false };
let entry = NONE;

const isCovered = (): boolean => !!document.querySelector('dialog.progress');

// A press leads on; its second half may not.
window.addEventListener(
  'mousedown',
  ({ detail, timeStamp }) => {
    if (isCovered()) entry = { at: timeStamp, isLost: true };
    else if (detail < 2) entry = NONE;
  },
  true,
);

window.addEventListener(
  'keydown',
  (event) => {
    const { key, timeStamp, ctrlKey, metaKey } = event;
    if (key === 'Escape') return;
    const target = event.target instanceof Element ? event.target : document.body; // a script may tell the document of a key
    const message = target.closest('[role=alertdialog]');
    const isKept = isCovered(); // by the box, which has the keyboard
    const goesOn = timeStamp - entry.at < PAUSE;
    const isLost = isKept || (goesOn && (entry.isLost || (!!message && message !== entry.message)));
    const isText = key.length === 1 && !ctrlKey && !metaKey && target.matches(FIELDS);
    entry = isLost || isText ? { at: timeStamp, isLost, message } : NONE; // another key has ended it
    if (!isLost || isKept) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  },
  true,
);
