// A dialog over everything, for pages of all families, whatever their kit: it stands in a tree of its own, with nothing but the colours that they
// share. The log-on page opens in it, and the page below stays as it is.
import type { Logon } from '../../data/reader';

const STYLE = `
dialog { box-sizing: border-box; width: min(440px, calc(100vw - 24px)); max-height: calc(100vh - 24px); padding: 20px; border: 0;
  border-radius: var(--radius); color: var(--ink); background: var(--paper); box-shadow: var(--shadow-high); font: 15px/1.45 var(--font);
  text-align: start; }
dialog::backdrop { background: rgba(28, 39, 51, 0.45); }
h1 { margin: 0 0 8px; font-size: 18px; line-height: 1.3; }
p { margin: 0 0 16px; }
h1, p, button { overflow-wrap: anywhere; }
iframe { display: block; width: 100%; height: min(480px, 60vh); border: 0; }
button { display: block; width: 100%; min-height: var(--touch); margin-top: 8px; padding: 8px 12px; border: 1px solid var(--line-strong);
  border-radius: var(--radius-small); color: var(--ink); background: var(--paper); font: inherit; cursor: pointer; }
.first { border-color: var(--brand); color: var(--on-brand); background: var(--brand); }
:focus-visible { outline: 2px solid var(--brand); outline-offset: 2px; }
`;

export function make<K extends keyof HTMLElementTagNameMap>(name: K, words = ''): HTMLElementTagNameMap[K] {
  const element = document.createElement(name);
  element.textContent = words;
  return element;
}

export function makeButton(words: string, press: () => void): HTMLButtonElement {
  const made = make('button', words);
  made.type = 'button';
  made.addEventListener('click', press);
  return made;
}

/** Answers the dialog, and the element that ends it when it is taken away. */
export function openOver(label: string): [host: HTMLElement, dialog: HTMLDialogElement] {
  const [host, dialog] = [make('div'), make('dialog')];
  dialog.setAttribute('aria-label', label);

  /** A page in a frame below can take the keyboard by itself, and with it the password. */
  const takeBack = (): void => {
    if (host.isConnected && document.activeElement?.matches('iframe')) (dialog.querySelector('iframe') ?? dialog).focus();
  };
  window.addEventListener('blur', () => window.setTimeout(takeBack));

  // Escape would reach what lies below.
  dialog.addEventListener('keydown', (event) => {
    event.stopPropagation();
    if (event.key === 'Escape') event.preventDefault();
  });
  dialog.addEventListener('close', () => host.isConnected && dialog.showModal()); // a browser's own way out of dialogs

  host.attachShadow({ mode: 'open' }).append(make('style', STYLE), dialog);
  document.body.append(host);
  dialog.showModal();
  return [host, dialog];
}

/** The log-on page in a frame. `left` runs as soon as that page is left, as it is when somebody has logged on. */
export function logonFrame(address: string, title: string, [user]: Logon, left: () => void): HTMLIFrameElement {
  const frame = make('iframe');
  frame.title = title;
  frame.src = address;
  const offerUser = (): void => {
    const [name, password] = frame.contentDocument?.querySelectorAll<HTMLInputElement>('#user, #password') ?? [];
    if (user && name && name.value !== user) {
      name.value = user;
      password.value = ''; // the device may know somebody else
    }
    (name?.value ? password : name)?.focus();
  };
  frame.addEventListener('load', () => {
    const page = frame.contentWindow as (Window & { $?: (whenStarted: () => void) => void }) | null;
    page?.$?.(offerUser);
    page?.addEventListener('pagehide', () => window.setTimeout(left));
  });
  return frame;
}
