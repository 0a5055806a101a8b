// Follows something that the server makes in the background, such as a report, until it is ready, or its user waits no longer.
import $ from 'jquery';
import { findText, text } from '../../data/texts';
import { call, start } from './control';
import { openDialog } from './dialog';
import './progressbar';

/** How far it is: an error, "finish", or the word of its present step. */
export interface PrintStatus {
  error?: string;
  message?: string;
  value?: number;
  total?: number;
}

export interface PrintJob {
  /** What is shown until the first step has a word. */
  words: string;
  /** Asks how far it is; fails with the request. */
  look(): Promise<PrintStatus>;
  /** Runs when it is ready and the dialog has closed. */
  finished(): void;
  /** Runs when there will be nothing, with what a failed request would tell. */
  failed(request: { responseText: string }): void;
}

const NEXT_LOOK = 500;

function showStep(note: JQuery, bar: JQuery, { message, value = 0, total }: PrintStatus): void {
  if (message) note.text((findText(`${message}ing`) ?? message) + (total ? `${value}/${total}` : ''));
  call('progressbar', bar, 'setValue', total ? Math.ceil((value / total) * 100) : 0);
}

export function followPrint({ words, look, finished, failed }: PrintJob): void {
  const note = $('<p role="status"></p>').text(words);
  const bar = $('<div></div>');
  start('progressbar', bar, { width: 246 });
  let isOver = false;
  const onClose = (): void => {
    isOver = true;
  };
  const dialog = openDialog({ title: text('pleaseWait'), content: note.add(bar), width: 300, onClose });
  const ended = (tell: () => void): void => {
    if (isOver) return;
    call('dialog', dialog, 'close');
    tell();
  };
  const next = (): void =>
    void look().then(
      (status) => {
        if (status.error) ended(() => failed({ responseText: `${status.error}` }));
        else if (status.message === 'finish') ended(finished);
        else if (!isOver) {
          showStep(note, bar, status);
          window.setTimeout(next, NEXT_LOOK);
        }
      },
      (request) => ended(() => failed(request)),
    );
  next();
}
