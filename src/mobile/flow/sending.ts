// The requests of the workflow client: lists, choices, and one action at a time.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import type { FlowRow } from '../../data/workflow/item';
import { leaveFreely } from '../../kit/waysOut';
import { type FailedRequest, type Fields, type RequestOptions, send } from '../../platform/requests';
import { handlerAddress } from '../../platform/settings';
import { kit } from '../control/kit';
import { textOf } from '../control/registry';
import { ALERT, warnOn } from '../control/surroundings';
import { messageOf } from '../texts/messages';
import { type Active, actionFields, type Entered } from './fields';

const ask = <T>(fields: Fields, steps: RequestOptions<T>): void => send<T>(handlerAddress('SystemHandle_Flow2.ashx'), fields, steps);

/** A list's items, or what a choice offers. */
export const askList = <T>(type: string, fields: object, steps: RequestOptions<T[]>): void =>
  ask<T[]>({ type, ...fields }, { json: true, ...steps });

/** On the page of the element that has asked: it stays with all that was typed, also when the session has ended. */
export const failureOn =
  (element?: Element) =>
  (request: FailedRequest): void =>
    warnOn(element, messageOf(request), ALERT);

/** In this page's place: the back key doesn't lead to an action that has been done. Nor does its remark hold anybody up who wants to see the list. */
export const toList = (): void => leaveFreely(() => window.location.replace('mainflow.html'));
/** From the form of an item, which stands in a folder of its own. */
const LIST = '../mainflow.html';
export const fromForm = (): void => leaveFreely(() => window.location.replace(LIST));

/** Whether an action was called from the work list, not from the form of an item. */
export const isList = (element: Element): boolean => element.matches('.tarn-flow');

/**
 * Without an answer an action may have been done all the same, and who was faster is a common reason for a refusal: the list knows, and the
 * message brings a way there. What was written stays for whoever closes it.
 */
function failed(element: Element, active: Active, request: FailedRequest): void {
  const isUnsure = isUnanswered(request) && active !== 'Preview';
  failureOn(element)(isUnsure ? { responseText: textOf('flow', 'maybeDoneText'), status: 500 } : request);
  if (active === 'Preview') return;
  $(document).trigger('flowchanged');
  const words = $('.ui-popup-active p').last();
  if (isList(element) || words.find('a').length) return; // an ended session has a way of its own
  $('<a class="ui-btn popup-ok" href="#"></a>')
    .text(textOf('flow', 'listText'))
    .on('click', (event) => {
      event.preventDefault();
      if (element.matches('.tarn-flowpage')) toList();
      else window.location.replace(LIST); // it may not have been done
    })
    .appendTo(words);
}

let isActing = false;
// Who left meanwhile and comes back hears of no outcome any more.
window.addEventListener('pageshow', () => {
  isActing = false;
});

/**
 * Sends an action and hands on the server's words. While one is under way the page takes no press, and no other goes out. `entered` brings
 * what the page has to say, once that is complete; nothing for an action that can't go out. Until then its user may still leave.
 */
export async function act(
  element: Element,
  active: Active,
  item: FlowRow,
  done: (answer: string) => void,
  entered: () => Promise<Entered | undefined> = async () => ({}),
): Promise<void> {
  if (isActing) return;
  isActing = true;
  const [spares] = $(element).find<HTMLElement>('a.close').get();
  const text = textOf('form', 'updatingMessage');
  let uncover = kit().showLoading({ text, isBlocking: !spares, spares });
  const end = (): void => {
    isActing = false;
    uncover();
  };
  const left = new Promise<undefined>((done) => $(document).one('pageshown', () => done(undefined)));
  const page = await Promise.race([entered().catch(console.error), left]);
  uncover();
  uncover = kit().showLoading({ text, isBlocking: true });
  if (!page) {
    end();
    return;
  }
  let answer: string | undefined;
  ask<string>(actionFields(active, item, page), {
    success: (words) => {
      answer = words;
    },
    failure: (request) => failed(element, active, request),
    completion() {
      end();
      if (answer !== undefined) done(answer);
    },
  });
}
