// The box that says that something is on its way.

export interface Loading {
  /** What is on its way. */
  text?: string;
  /** Without it only those hear the text who can't see the box. */
  isTextVisible?: boolean;
  /** Keeps presses away from the page, as while a form is saved. */
  isBlocking?: boolean;
}

/** All that wait, the newest last. */
let waiting: Loading[] = [];
let box: HTMLElement | undefined;

function makeBox(): HTMLElement {
  const made = document.createElement('div');
  made.className = 'ui-loading';
  made.setAttribute('role', 'status');
  made.append(document.createElement('p'));
  return made;
}

function show(): void {
  const newest = waiting[waiting.length - 1];
  if (!newest) {
    box?.remove();
    return;
  }
  box ??= makeBox();
  if (!box.isConnected) document.body.append(box);
  const { text = '', isTextVisible = true } = newest;
  const words = box.firstElementChild as HTMLElement;
  if (words.textContent !== text) words.textContent = text;
  box.classList.toggle('has-text', !!text && isTextVisible);
  box.classList.toggle(
    'is-blocking',
    waiting.some(({ isBlocking }) => isBlocking),
  );
}

/** Answers what ends this waiting. The box stays until the last one has ended. */
export function showLoading(loading: Loading = {}): () => void {
  const own = { ...loading };
  waiting.push(own);
  show();
  return () => {
    waiting = waiting.filter((other) => other !== own);
    show();
  };
}

// Who left with the box on and comes back finds the page as it was, but nothing is on its way any more.
window.addEventListener('pageshow', ({ persisted }) => {
  if (!persisted) return;
  waiting = [];
  show();
});
