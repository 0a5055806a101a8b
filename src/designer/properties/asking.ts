// What an editor's window asks the design endpoint.
import $ from 'jquery';
import { text } from '../../data/texts';
import type { FailedRequest } from '../../platform/requests';
import { page } from '../support/page';
import { askServer, type DesignFields } from '../support/request';

export interface Question<Answer> {
  done(answer: Answer): void;
  /** Without its answer the window does not have all of the value: OK waits for it, and stays off when it fails, which is told. */
  needed?: boolean;
  /** Puts right what the failure has left; then OK goes on again. */
  failed?(request: FailedRequest): void;
  /** Covered until the answer is there, in place of the window. */
  covers?: JQuery;
  /** The answer is no JSON. */
  isText?: boolean;
}

/** Of several questions with the same `mode` only the newest is answered, and none in a closed window. */
export type Ask = <Answer>(fields: DesignFields, question: Question<Answer>) => void;

/** Failures that are not told still lead to the log-on when the session has ended. */
export const tellTimeout = (request: FailedRequest): void => {
  if (request.responseText === 'Timeout') page.showError(request);
};

/** Asks the endpoint for a window, and tells when all that it needs has come. */
export function questions(element: JQuery, settled: (isWhole: boolean) => void): Ask {
  const newest = new Map<string, object>();
  const lacking = new Set<string>();
  const ask: Ask = (fields, asked) => {
    const { done, needed, failed, covers = element, isText } = asked;
    const { mode } = fields;
    const tellFailure = (request: FailedRequest): void => {
      const again = $('<button type="button" class="button"></button>').text(text('tryAgain'));
      const notice = $('<div class="property-notice"></div>').append($('<span role="status"></span>').text(text('notRead')), again);
      again.on('click', () => {
        notice.remove();
        ask(fields, asked);
      });
      notice.appendTo(covers);
      again.trigger('focus'); // the keyboard comes back here from the message
      page.showError(request);
    };
    const question = {};
    const ifNewest = (work: () => void): void => {
      if (element.get(0)?.isConnected && newest.get(mode) === question) work();
    };
    const answered = (work: () => void): void =>
      ifNewest(() => {
        lacking.delete(mode);
        work();
      });
    newest.set(mode, question);
    if (needed) lacking.add(mode);
    settled(!lacking.size);
    page.loading(covers);
    askServer(fields, {
      json: !isText,
      done: (answer) => answered(() => done(answer as never)),
      failed(request) {
        if (failed) answered(() => failed(request));
        else if (needed) ifNewest(() => tellFailure(request));
        else tellTimeout(request);
      },
      ended: () =>
        ifNewest(() => {
          page.loaded(covers);
          settled(!lacking.size);
        }),
    });
  };
  return ask;
}
