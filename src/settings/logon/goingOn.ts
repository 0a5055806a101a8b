// Somebody else has logged on in another window: who goes on with this page? Pages of all families ask it, whatever their kit, so it stands in
// a tree of its own, with nothing but the colours that they share.
import type { Logon } from '../../data/reader';
import { dropCredentials } from '../../data/user';
import type { AskWho } from '../../kit/guard';
import { local, session } from '../../platform/storage';
import { goingOnTexts } from '../strings/goingOn';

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
button:first-of-type { border-color: var(--brand); color: var(--on-brand); background: var(--brand); }
:focus-visible { outline: 2px solid var(--brand); outline-offset: 2px; }
`;

/** Longer than the log-on page needs to keep the password once it has an answer. */
const PATIENCE = 3000;

/** Where two log-ons differ in the place alone, it is named, too. */
const nameOf = ([user, ...place]: Logon, [other]: Logon): string => (user === other ? [user, ...place.filter(Boolean)].join(' · ') : user);

function make<K extends keyof HTMLElementTagNameMap>(name: K, words = ''): HTMLElementTagNameMap[K] {
  const element = document.createElement(name);
  element.textContent = words;
  return element;
}

export const askWho: AskWho = ({ own, other, logonPage, startAfresh }) => {
  const texts = goingOnTexts(local.get('langCode') || navigator.language);
  const record = session.get('clientInfo');
  const [host, dialog] = [make('div'), make('dialog')];
  let frame: HTMLIFrameElement | undefined;
  let isOver = false;

  const words = (name: keyof typeof texts): string =>
    texts[name].replace(/{own}/g, () => nameOf(own, other())).replace(/{other}/g, () => nameOf(other(), own));

  function button(name: keyof typeof texts, press: () => void): HTMLButtonElement {
    const made = make('button', words(name));
    made.type = 'button';
    made.addEventListener('click', press);
    return made;
  }

  function ask(): void {
    frame = undefined;
    dialog.setAttribute('aria-label', words('title'));
    dialog.replaceChildren(
      make('h1', words('title')),
      make('p', words('explanation')),
      button('logOn', logOn),
      button('goOn', startAfresh),
    );
    dialog.querySelector('button')?.focus();
  }

  function logOn(): void {
    dropCredentials(); // the log-on page would offer the other user's
    const page = make('iframe');
    frame = page;
    page.title = words('logOn');
    page.src = logonPage;
    page.addEventListener('load', () => {
      const [user] = page.contentDocument?.querySelectorAll<HTMLInputElement>('#user') ?? [];
      if (user && !user.value) user.value = own[0];
      page.contentDocument?.querySelector<HTMLElement>(user?.value ? '#password' : '#user')?.focus();
      // It is left as soon as somebody has logged on.
      page.contentWindow?.addEventListener('pagehide', () => window.setTimeout(() => (isOver ? host.remove() : ask())));
    });
    dialog.replaceChildren(page);
  }

  /** A page in a frame below can take the keyboard by itself, and with it the password. */
  const takeBack = (): void => {
    if (host.isConnected && document.activeElement?.matches('iframe')) (frame ?? dialog).focus();
  };
  window.addEventListener('blur', () => window.setTimeout(takeBack));

  // Escape would reach what lies below.
  dialog.addEventListener('keydown', (event) => {
    event.stopPropagation();
    if (event.key === 'Escape') event.preventDefault();
  });
  dialog.addEventListener('close', () => host.isConnected && dialog.showModal()); // a browser's own way out of dialogs

  const style = make('style', STYLE);
  host.attachShadow({ mode: 'open' }).append(style, dialog);
  document.body.append(host);
  dialog.showModal();
  ask();

  return () => {
    isOver = true;
    session.set('clientInfo', record);
    if (frame) window.setTimeout(() => host.remove(), PATIENCE);
    else host.remove();
  };
};
