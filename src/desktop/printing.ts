// Reports and exports that the server makes, and what shows them: the progress of a long one, a picture or a document over the page.
import $ from 'jquery';
import { splitRemoteName } from '../data/records';
import { findText, text } from '../data/texts';
import { openDialog } from '../kit/desktop/dialog';
import { followPrint, type PrintStatus } from '../kit/desktop/printProgress';
import { pause } from '../kit/desktop/progress';
import { type FailedRequest, type Fields, send } from '../platform/requests';
import { serverAddress } from '../platform/settings';
import { install, page } from './page';

const PRINT = /^print:/;

/** Where a produced file is fetched; one shown in the page is named by what it was made of. */
export const fileAddress = (id: string, remoteName = '', inline = false): string => {
  const { command } = splitRemoteName(remoteName);
  return serverAddress(`../file?q=${encodeURIComponent(id)}&n=${encodeURIComponent(command)}${inline ? '&t=inline' : ''}`);
};

/** @internal Follows a print job; `result` gets its file. */
function showProgressDialog(id: string, result: (file: string) => void): void {
  const look = (): Promise<PrintStatus> =>
    new Promise((success, failure) => send(serverAddress('../main'), { mode: 'getPrintStatus', id }, { json: true, success, failure }));
  followPrint({
    words: text('printing'),
    look,
    finished: () => result(id.replace(PRINT, '')),
    failed: (request) => page.showError(request),
  });
}

/** Shows a picture of the server's in a dialog. */
function showPreviewDialog(file: string, suffix = ''): void {
  const picture = $('<img class="preview">').attr({ src: serverAddress(`../file?q=${encodeURIComponent(file)}${suffix}`), alt: file });
  openDialog({ title: file, content: picture }).addClass('picture-dialog');
}

/** Has the server make a file; `result` gets its identifier as soon as it is there. */
export function produce(fields: Fields, result: (file: string) => void, failed: (request: FailedRequest) => void = page.showError): void {
  const release = pause(text('printing').trim());
  const take = (answer: string): void => {
    if (PRINT.test(answer)) page.showProgressDialog(answer, result);
    else result(answer);
  };
  send(serverAddress('../main'), fields, {
    success: (answer: string) => release(() => take(answer)),
    failure: (request) => release(() => failed(request)),
    completion: () => release(() => undefined),
  });
}

/** Has a report made. The server names by a key what is wrong with it. */
export const produceReport = (id: string, request: object, result: (file: string) => void): void =>
  produce({ mode: 'exportReport', id, param: JSON.stringify(request) }, result, (failure) => {
    const reason = findText(failure.responseText);
    page.showError(reason === undefined ? failure : { responseText: `${reason}:${id}` });
  });

const helpers = { showProgressDialog, showPreviewDialog };
install(helpers);

type Helpers = typeof helpers;

declare module './page' {
  interface Page extends Helpers {}
}
