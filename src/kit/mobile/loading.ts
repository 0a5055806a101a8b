// The box that says that something is on its way.
import $ from 'jquery';
import { giveBackFocus } from '../focus';
import { activePage } from './pages';

export interface Loading {
  /** What is on its way. */
  text?: string;
  /** Without it only those hear the text who can't see the box. */
  isTextVisible?: boolean;
  /** Keeps presses away from the page, as while a form is saved. Whoever leaves that page leaves it behind. */
  isBlocking?: boolean;
  /** A button that gives up: nothing else of its page takes presses or keys. */
  spares?: HTMLElement;
}

interface Waiting extends Loading {
  page?: HTMLElement;
}

/** All that wait, the newest last. */
let waiting: Waiting[] = [];
let box: HTMLElement | undefined;

function makeBox(): HTMLElement {
  const made = document.createElement('div');
  made.className = 'ui-loading';
  made.setAttribute('role', 'status');
  made.append(document.createElement('p'));
  return made;
}

function show(): void {
  const here = waiting.filter(({ isBlocking, page }) => !isBlocking || page === activePage());
  const newest = here[here.length - 1];
  if (!newest) {
    box?.remove();
    return;
  }
  box ??= makeBox();
  if (!box.isConnected) document.body.append(box);
  const { text = '', isTextVisible = true, spares } = newest;
  const words = box.firstElementChild as HTMLElement;
  if (words.textContent !== text) words.textContent = text;
  box.classList.toggle('has-text', !!text && isTextVisible);
  // Not over the button that gives up.
  const { top = 0 } = spares?.getBoundingClientRect() ?? {};
  box.style.inset = spares ? (top < window.innerHeight / 2 ? '50% 0 0' : '0 0 50%') : '';
  box.classList.toggle(
    'is-blocking',
    here.some(({ isBlocking }) => isBlocking),
  );
}

$(document).on('pageshown', show);

/** All of the page but this element, the way back in its header, and what lies over the page. Answers what gives it free. */
function holdBeside(spared: HTMLElement): () => void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && !spared.contains(activeElement)) activeElement.blur(); // a field tells what was typed last
  const beside = $(spared)
    .parentsUntil(activePage() ?? document.body)
    .addBack()
    .siblings<HTMLElement>(':not([data-role="header"], [data-role="popup"], .ui-popup-shade, script, [inert])')
    .get();
  for (const other of beside) other.inert = true;
  return () => {
    for (const other of beside) other.inert = false;
    if (document.activeElement === document.body) giveBackFocus(activeElement);
  };
}

/** Answers what ends this waiting. The box stays until the last one has ended. */
export function showLoading(loading: Loading = {}): () => void {
  const own = { ...loading, page: activePage() };
  const free = own.spares && holdBeside(own.spares);
  waiting.push(own);
  show();
  return () => {
    if (!waiting.includes(own)) return;
    waiting = waiting.filter((other) => other !== own);
    free?.();
    show();
  };
}

// Who left with the box on and comes back finds the page as it was, but nothing is on its way any more.
window.addEventListener('pageshow', ({ persisted }) => {
  if (!persisted) return;
  waiting = [];
  show();
});
