// What users do with workflow items, as requests to the workflow handler. One action at a time: until its answer is there, what is on
// screen is covered, and no other one goes out.
import $ from 'jquery';
import { leaveItem, listBehind } from '../core/workItems';
import { isSessionOver, isUnanswered, unanswered } from '../data/answers';
import { text } from '../data/texts';
import type { FlowRow } from '../data/workflow/item';
import { openDialogs } from '../kit/bootstrap/dialogs';
import { deviceParameter } from '../platform/deviceParameter';
import { type FailedRequest, type Fields, type RequestOptions, send } from '../platform/requests';

/** A text, or a record that tells whether the action was done. */
export type FlowCallResult = string | { Status?: 'Normal' | 'Exception' | (string & {}); Message?: string };

export const isException = (result: FlowCallResult): boolean => typeof result === 'object' && result?.Status === 'Exception';
export const messageOf = (result: FlowCallResult): string => (typeof result === 'object' ? (result?.Message ?? '') : `${result ?? ''}`);

/** Why an action was refused, with a note on what was done all the same. */
export const refusalOf = (result: FlowCallResult, note?: string): string => [messageOf(result), note].filter(Boolean).join('\n');

/** These members of an item stay with the server. */
const KEPT = ['UPDATE_WHOLE_TIME', 'EMAIL_ADD', 'EMAIL_STATUS', 'VDSNAME', 'VERSION'];

export const actionFields = (item: FlowRow): [string, unknown][] => [
  ['Type', 'Workflow'],
  ...Object.entries(item).filter(([name]) => !KEPT.includes(name)),
  ['Active', item.Operation],
  ['IsPVQ', 'true'],
  ['cordovaP', deviceParameter()],
];

/** Asks the workflow handler; failures go to the error display unless the caller has a step for them. */
export function askFlow<T = string>(fields: Fields, options: RequestOptions<T>): void {
  const failure = (request: FailedRequest): void => $.showError(request);
  send<T>($.url_SystemHandle_Flow(), fields, { failure, ...options });
}

/** An answer that the server sends as a record is one. */
export function readResult(answer: string): FlowCallResult {
  if (!/^\s*\{/.test(answer)) return answer;
  try {
    return JSON.parse(answer) as FlowCallResult;
  } catch {
    return answer;
  }
}

const acting = new Map<HTMLElement, number>();

/** Whether an action waits for its answer: no button sends anything then. */
export const isActing = (): boolean => acting.size > 0;

// Nor does its dialog close: the answer would come to the next item that is shown there.
document.addEventListener(
  'keydown',
  (event) => {
    if (event.key === 'Escape' && isActing()) event.stopImmediatePropagation();
  },
  true,
);

/** What is covered loses the focus. It goes back to the button that was pressed, or to its dialog when that button has gone by then. */
function keepFocus(dialog: HTMLElement | undefined): () => void {
  const pressed = document.activeElement as HTMLElement | null;
  return () => {
    if (pressed?.matches('button')) pressed.focus({ preventScroll: true });
    window.setTimeout(() => {
      const isLost = [document.body, pressed].includes(document.activeElement as HTMLElement);
      if (isLost && !$(pressed ?? []).is('button:visible')) dialog?.focus({ preventScroll: true });
    });
  };
}

/** Covers the open dialog, or the page, until the answer is called; several actions of one batch share a cover. */
export function coverWhile(): () => void {
  const [dialog] = openDialogs().slice(-1);
  const part = dialog?.querySelector<HTMLElement>('.modal-content') ?? document.body;
  const count = (more: number): number => {
    const now = (acting.get(part) ?? 0) + more;
    if (now) acting.set(part, now);
    else acting.delete(part);
    return now;
  };
  const giveBack = keepFocus(dialog);
  if (count(1) === 1) window.flow.loading(text('loading'), part);
  let ended = false;
  return () => {
    if (!ended && count(-1) === 0) {
      window.flow.loaded(part);
      giveBack();
    }
    ended = true;
  };
}

/** Lists that an action may have changed. What has failed may have been done, by the user himself or by others. */
const readLists = (): void => window.flow.reloadGrid(['#dgTodo', '#dgHistory', '#dgNotify', '#dgDelay']);

/** What stood in the open dialogs when they were opened. */
export const saidBefore = new Map<HTMLElement, string>();

/** New requests that are stored, and that nobody has got yet, by their keys. */
export const unsent = new Set<unknown>();

/** Whoever gives up an item that has moved on is not asked about what he has said of it. */
export function backToList(): void {
  saidBefore.clear();
  leaveItem();
}

/** Tells that an action failed; from an item's own page there is a way to the list, which knows more. */
export function tellFailed(message: string): void {
  if (listBehind()) $.alert(`${message}\n${text('backToList')}?`, 'danger', { cancel: true }, backToList);
  else $.alert(message, 'danger');
}

/** The end of an action without an answer, or refused by the server itself. */
export function failAction(request: FailedRequest): void {
  if (isUnanswered(request)) tellFailed(text('maybeDone'));
  else $.showError(request);
  readLists();
}

/**
 * Sends an item as its `Operation` says. In a batch the answer of a failed request is an exception for the caller; else the failure is
 * shown and the caller hears nothing.
 */
export function callMethod(item: FlowRow, then?: (result: FlowCallResult) => void, inBatch = false): void {
  const uncover = coverWhile();
  const changes = item.Operation !== 'Preview';
  const failed = (request: FailedRequest): void => {
    if (changes && isUnanswered(request)) unsent.delete(item.FORM_PRESENTATION); // others may have it
    const message = changes && isUnanswered(request) ? text('maybeDone') : $.getErrorMessage(request.responseText);
    // An ended session ends a batch too.
    if (inBatch && !isSessionOver(message, $.OrvoTimeOutMessage))
      then?.({ Status: 'Exception', Message: message || unanswered(request.status) });
    else if (changes) failAction(request);
    else $.showError(request);
  };
  let result: FlowCallResult | undefined;
  askFlow<string>(actionFields(item), {
    success: (answer) => {
      result = readResult(answer);
    },
    failure: (request) => {
      uncover();
      failed(request);
    },
    completion: () => {
      uncover();
      if (result === undefined) return;
      then?.(result);
      if (changes && !inBatch && isException(result)) readLists();
    },
  });
}
