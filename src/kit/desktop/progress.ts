// Covers the whole page while something must end before the user goes on. It takes his keys and presses, so it shows at once.
import $ from 'jquery';
import { text } from '../../data/texts';
import { addLayer, notePlace } from './layers';

export interface Progress {
  /** Puts other words in the place of those that it shows. */
  tell(words: string): void;
  /** False when it was closed before. */
  close(): boolean;
}

export function progress(words = '', title = text('pleaseWait'), onEscape = (): void => undefined): Progress {
  const told = $('<p role="status"></p>').text(words);
  const box = $('<dialog class="progress"><span class="spinner" aria-hidden="true"></span></dialog>');
  box.append($('<div></div>').append($('<strong></strong>').text(title), told));
  const dialog = box.appendTo(document.body).get(0) as HTMLDialogElement;
  const goBack = notePlace();
  dialog.showModal();
  const leave = addLayer(onEscape);
  dialog.addEventListener('close', () => dialog.isConnected && dialog.showModal()); // a browser's own way out of dialogs
  return {
    tell: (next) => void told.text(next),
    close() {
      if (!dialog.isConnected) return false;
      dialog.close();
      dialog.remove();
      leave();
      goBack();
      return true;
    },
  };
}

/** The same while something is read that nobody else waits for. Escape gives it up: then it is nothing. */
export function whileReading<T>(words: string, read: Promise<T>): Promise<T | undefined> {
  return new Promise((done, failed) => {
    const end =
      <Given>(step: (given: Given) => void) =>
      (given: Given): void => {
        if (box.close()) step(given);
      };
    const box = progress(words, undefined, () => end(done)(undefined));
    read.then(end(done), end(failed));
  });
}

/** The same before a step whose place is yet to come: nothing can be typed until then. What it answers runs the step, unless Escape has given it up. */
export function pause(words: string): (step: () => void) => void {
  const box = progress(words, undefined, () => box.close());
  return (step) => box.close() && step();
}
