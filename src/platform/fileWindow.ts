// A window for a file that the server is still making.
import { type Failure, send } from './requests';

/** What an app has in place of windows and downloads, which lead nowhere on a phone. */
export interface Viewer {
  file(address: string): void;
  page(address: string): void;
}

let viewer: Viewer | undefined;
export const setViewer = (next: typeof viewer): void => {
  viewer = next;
};

/** What has to show a file in place of a frame: phones show pages there, but no documents. */
export const viewerFor = (file: string): Viewer | undefined => (/\.html?$/i.test(file) ? undefined : viewer);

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

/** The phone's own viewer opens when the file is there. */
const inApp = ({ file }: Viewer): FileWindow => ({ show: (address) => file(address), close: () => undefined });

/** Opens the window at once: browsers open none without a press, and the answer comes later. */
export function openFileWindow(waiting: string): FileWindow {
  if (viewer) return inApp(viewer);
  const opened = openAlone('');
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

/** Stores a file that the browser would show. One of another site it shows all the same, but in a tab of its own. */
const store = (address: string): void =>
  Object.assign(document.createElement('a'), { href: address, download: '', target: '_blank', rel: 'noopener' }).click();

/** A download arrives nowhere. What does arrive in the frame is no file, or one that the browser shows. */
function download(address: string, failure?: Failure): void {
  const frame = document.createElement('iframe');
  frame.addEventListener('load', () => {
    frame.remove();
    send(address, {}, { method: 'GET', success: () => store(address), failure });
  });
  frame.hidden = true;
  frame.src = address;
  document.body.append(frame);
}

/** The page stays where it is, since the answer is a download. */
export const thisWindow = (): FileWindow => (viewer ? inApp(viewer) : { show: download, close: () => undefined });

export const openForDownload = (waiting: string): FileWindow => (showsDownloads() ? openFileWindow(waiting) : thisWindow());

/** Opens a file that is there already, in a window of its own. */
export function openFile(address: string): void {
  if (viewer) viewer.file(address);
  else window.open(address, '_blank', 'noopener');
}

/** Opens a page of the server's beside this one. It gets the parameters that are stored for it, for which a window needs its opener. */
export function openPage(address: string): void {
  if (viewer) viewer.page(address);
  else window.open(address);
}
