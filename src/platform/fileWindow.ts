// A window for a file that the server is still making.
import { findBridge } from './phone/bridge';
import { type Failure, send } from './requests';

export interface FileWindow {
  /** `failure` hears why there is no file, unless the window itself shows that. */
  show(address: string, failure?: Failure): void;
  /** There is no file. */
  close(): void;
}

/** What is shown there can't act in this page, but has its session storage: without an opener from the start it would get none. */
function openAlone(address: string): Window | null {
  const opened = window.open(address);
  if (opened) opened.opener = null;
  return opened;
}

/** Opens the window at once: browsers open none without a press, and the answer comes later. An app has no windows that could wait. */
export function openFileWindow(waiting: string): FileWindow {
  const opened = findBridge() ? null : openAlone('');
  if (opened) opened.document.body.textContent = waiting;
  return {
    show(address) {
      if (!opened) openAlone(address);
      else if (!opened.closed) opened.location.replace(address);
    },
    close: () => opened?.close(),
  };
}

/** iPhones show the files that other browsers store, in the place of the page. */
const showsDownloads = (): boolean => 'GestureEvent' in window && window.matchMedia('(pointer: coarse)').matches;

/** A download arrives nowhere. What does arrive in the frame is no file, or one that the browser shows: only then may it take the page's place. */
function download(address: string, failure?: Failure): void {
  const frame = document.createElement('iframe');
  frame.addEventListener('load', () => {
    frame.remove();
    send(address, {}, { method: 'GET', success: () => window.location.assign(address), failure });
  });
  frame.hidden = true;
  frame.src = address;
  document.body.append(frame);
}

/** The page stays where it is, since the answer is a download. */
export const thisWindow = (): FileWindow => ({ show: download, close: () => undefined });

export const openForDownload = (waiting: string): FileWindow => (showsDownloads() ? openFileWindow(waiting) : thisWindow());
