// A window for a file that the server is still making.
import { findBridge } from './phone/bridge';

export interface FileWindow {
  show(address: string): void;
  /** There is no file. */
  close(): void;
}

/** Opens the window at once: browsers open none without a press, and the answer comes later. An app has no windows that could wait. */
export function openFileWindow(waiting: string): FileWindow {
  const opened = findBridge() ? null : window.open('');
  if (opened) opened.document.body.textContent = waiting;
  return {
    show(address) {
      if (!opened) window.open(address);
      else if (!opened.closed) opened.location.replace(address);
    },
    close: () => opened?.close(),
  };
}

/** iPhones show the files that other browsers store, in the place of the page. */
const showsDownloads = (): boolean => 'GestureEvent' in window && window.matchMedia('(pointer: coarse)').matches;

/** The page stays where it is, since the answer is a download. */
export const thisWindow = (): FileWindow => ({ show: (address) => window.location.assign(address), close: () => undefined });

export const openForDownload = (waiting: string): FileWindow => (showsDownloads() ? openFileWindow(waiting) : thisWindow());
