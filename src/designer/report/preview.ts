// What a report looks like, once the server has made it.
import $ from 'jquery';
import { openDialog } from '../../kit/desktop/dialog';
import { followPrint, type PrintStatus } from '../../kit/desktop/printProgress';
import { send } from '../../platform/requests';
import { run } from '../support/designers';
import { page } from '../support/page';
import { fileAddress } from '../support/request';
import { caption } from '../support/words';

/**
 * Bound to the start, so a file with these characters further on in its name isn't taken for a
 * job.
 */
const JOB = /^print:/;
/** So much of the window stays free around it. */
const AROUND = 20;

export function showPreviewDialog(file: string): void {
  const frame = $('<iframe></iframe>').attr({ src: fileAddress(file, 'preview', true), title: caption('preview') });
  openDialog({
    title: caption('preview'),
    content: $('<div class="preview"></div>').append(frame),
    width: window.innerWidth - AROUND,
    height: window.innerHeight - AROUND,
    draggable: false,
  });
}

/** `job` names it with its prefix. */
export function showProgressDialog(set: JQuery, job: string): void {
  // Turns the callbacks of `send` into a promise. The server is asked with the full `job`, prefix
  // included.
  const look = (): Promise<PrintStatus> =>
    new Promise((success, failure) => send('../main', { mode: 'getPrintStatus', id: job }, { json: true, success, failure }));
  followPrint({
    words: caption('saving'),
    look,
    // Without its prefix the job's name is the name of the finished file: `print:abc` leads to the
    // preview of `abc`.
    finished: () => void run(set, 'showPreviewDialog', job.replace(JOB, '')),
    failed: page.showError,
  });
}

/**
 * The answer is either a file that is ready or a job to wait for; both go through `run`, and a job
 * comes back to the preview later.
 */
export const showResult = (set: JQuery, answer: string): void =>
  void run(set, JOB.test(answer) ? 'showProgressDialog' : 'showPreviewDialog', answer);
