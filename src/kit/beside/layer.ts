// What the app's window shows of the server's: files through the phone's own viewer, pages in a frame above its own, which stays as it is.
import { reasonOf } from '../../data/answers';
import { fileName } from '../../data/fileName';
import { messageMarkup } from '../../data/markup';
import { text } from '../../data/texts';
import { questionOf } from '../../data/unsaved';
import { allowedFor } from '../../platform/address';
import { phone } from '../../platform/phone';
import { type FailedRequest, type ReceivedFile, send } from '../../platform/requests';
import { noteChange } from '../doublePress';
import { askFirst } from '../leaving';
import { shown } from './shown';

const STYLE = `
dialog { box-sizing: border-box; padding: 0; border: 0; color: var(--ink); background: var(--paper); font: 15px/1.45 var(--font); }
dialog::backdrop { background: rgba(28, 39, 51, 0.45); }
button { min-height: var(--touch); padding: 8px 16px; border: 1px solid var(--line-strong); border-radius: var(--radius-small);
  color: var(--ink); background: var(--paper); font: inherit; cursor: pointer; }
:focus-visible { outline: 2px solid var(--brand); outline-offset: 2px; }
.wait { width: min(320px, calc(100vw - 24px)); padding: 20px; border-radius: var(--radius); box-shadow: var(--shadow-high); text-align: center; }
.wait p { margin: 0 0 12px; }
progress { display: block; width: 100%; margin-bottom: 16px; accent-color: var(--brand); }
.page { width: 100vw; max-width: none; height: 100vh; height: 100dvh; max-height: none; margin: 0; }
.page[open] { display: flex; flex-direction: column; }
.page header { padding: calc(6px + var(--safe-top)) 4px 6px; border-bottom: 1px solid var(--line); }
.page header button { border-color: transparent; color: var(--brand); font-weight: 600; }
::slotted(iframe) { flex: 1; width: 100%; min-height: 0; border: 0; padding-bottom: var(--safe-bottom); }
`;

function make<K extends keyof HTMLElementTagNameMap>(name: K, words = ''): HTMLElementTagNameMap[K] {
  const element = document.createElement(name);
  element.textContent = words.trim();
  return element;
}

/**
 * Lies above the page until it is closed; pages of all families have it, so it stands in a tree of its own. `leave` runs when its user wants to
 * close it.
 */
function openLayer(kind: string, leave: (close: () => void) => void): { dialog: HTMLDialogElement; close: () => void } {
  const [host, dialog] = [make('div'), make('dialog')];
  const below = shown.close;
  const close = (): void => {
    if (shown.close === end) shown.close = below;
    host.remove();
  };
  const end = (): void => leave(close);
  dialog.className = kind;
  dialog.addEventListener('cancel', (event) => {
    event.preventDefault();
    end();
  });
  // Some browsers close it themselves at the second try.
  dialog.addEventListener('close', () => host.isConnected && dialog.showModal());
  // Keys would reach what lies below.
  dialog.addEventListener('keydown', (event) => event.stopPropagation());
  host.attachShadow({ mode: 'open' }).append(make('style', STYLE), dialog);
  document.body.append(host);
  dialog.showModal();
  noteChange();
  shown.close = end;
  return { dialog, close };
}

function button(word: string, press: () => void): HTMLButtonElement {
  const made = make('button', word);
  made.type = 'button';
  made.addEventListener('click', press);
  return made;
}

const fetchFile = (address: string, signal: AbortSignal): Promise<ReceivedFile> =>
  new Promise((success, failure) => send<ReceivedFile>(address, {}, { method: 'GET', file: true, signal, success, failure }));

/** A page of the server, with a way back to the app's own. */
export function page(address: string): void {
  const frame = make('iframe');
  const { dialog } = openLayer('page', (close) => askFirst(questionOf(frame.contentWindow), close));
  frame.allow = allowedFor(address) ?? '';
  frame.src = address;
  const header = make('header');
  header.append(button(`← ${text('close')}`, () => shown.close?.()));
  dialog.append(header, make('slot'));
  // Only a frame of the document itself counts among those that are asked for unsaved work.
  (dialog.getRootNode() as ShadowRoot).host.append(frame);
}

/** The phone's own dialogs show plain text, and the server answers with a page. */
const asText = (message: string): string =>
  new DOMParser().parseFromString(messageMarkup(message).replace(/<br>/g, '\n'), 'text/html').body.textContent ?? '';

/** What is wrong with a file: the server's reason, or the phone's. */
const reasonFor = (error: FailedRequest | Error): string => ('responseText' in error ? asText(reasonOf(error)) : error.message);

/** A file of the server's, fetched here, where the session is. It can be given up as long as it is on its way. */
export async function file(address: string): Promise<void> {
  const control = new AbortController();
  const { dialog, close } = openLayer('wait', (end) => {
    end();
    control.abort();
  });
  dialog.append(
    make('p', text('loading')),
    make('progress'),
    button(text('cancel'), () => shown.close?.()),
  );
  let problem = '';
  try {
    const { content, disposition } = await fetchFile(address, control.signal);
    if (content.type.startsWith('text/html') && !/^attachment/i.test(disposition ?? '')) {
      close();
      page(address);
      return;
    }
    const name = fileName(address, content.type, disposition);
    if (!(await phone().viewer.show(content, name, control.signal))) problem = `${text('noViewer')}${name}`;
  } catch (error) {
    console.error(error);
    problem = reasonFor(error as FailedRequest | Error);
  }
  if (control.signal.aborted) return;
  close();
  if (problem) await phone().dialogs.alert(problem);
}
