// Covers the whole page at once while something must end before the user goes on. It shows itself only after a moment, so that quick work
// doesn't flicker.
import $ from 'jquery';
import { text } from '../../data/texts';
import { addLayer, notePlace } from './layers';
import { holdKeys } from './typedAhead';

export interface Progress {
  /** Puts other words in the place of those that it shows. */
  tell(words: string): void;
  close(): void;
}

export function progress(words = '', title = text('pleaseWait')): Progress {
  const told = $('<p role="status"></p>').text(words);
  const box = $('<dialog class="progress"><span class="spinner" aria-hidden="true"></span></dialog>');
  box.append($('<div></div>').append($('<strong></strong>').text(title), told));
  const dialog = box.appendTo(document.body).get(0) as HTMLDialogElement;
  const goBack = notePlace();
  dialog.showModal();
  const leave = addLayer(() => undefined);
  dialog.addEventListener('close', () => dialog.isConnected && dialog.showModal()); // a browser's own way out of dialogs
  return {
    tell: (next) => void told.text(next),
    close() {
      if (!dialog.isConnected) return;
      dialog.close();
      dialog.remove();
      leave();
      goBack();
    },
  };
}

/** The same for a user who then goes on where he is: what he types and presses meanwhile follows `then`. */
export function pause(words: string): (then?: () => unknown) => void {
  const box = progress(words);
  const release = holdKeys(document.body);
  return (then = () => undefined) => {
    box.close();
    release(then);
  };
}
