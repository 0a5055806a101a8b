// The form as a dialog: shown at the right size, with the keyboard inside it, and tidied up when it has gone.
import $ from 'jquery';
import { workflowItem } from '../datagrid/reading';
import { leaveItem } from '../workItems';
import { controlsOf } from './fields';
import { fitBody } from './skin';
import { formState, isDialog } from './state';

$(window).on('resize', () => {
  for (const form of $('.bootstrap-form.modal.in').get()) fitBody($(form));
});

/** With a mouse at hand the first field is ready for typing; on a phone that would raise the keyboard over the form. */
function focusFirst(form: JQuery): void {
  const element = form.get(0);
  if (!element || (document.activeElement !== element && element.contains(document.activeElement))) return;
  const first = controlsOf(form).find((control) => $(control).is(':visible:enabled') && !control.hasAttribute('readonly'));
  if (form.form('status') !== 'view' && first && window.matchMedia('(pointer: fine)').matches) first.focus({ preventScroll: true });
  else element.focus();
}

function shown(form: JQuery): void {
  fitBody(form);
  form.find('.modal-body').scrollTop(0);
  focusFirst(form);
}

/** The page of a workflow item ends with its form; a tab in which a new flow was started stays for the next one. */
function closeTab({ isShowFlowIcon }: { isShowFlowIcon?: boolean }): void {
  const item = workflowItem();
  if (!isShowFlowIcon || !item) return;
  const mode = item.NAVIGATOR_MODE;
  leaveItem(mode !== undefined && Number(mode) === 0);
}

function hidden(element: HTMLElement): void {
  const form = $(element);
  const state = formState(element);
  if (!state) return;
  const { record, opener } = state;
  if (!record.saving && !record.keepsLock) form.form('removeLock');
  closeTab(state.options);
  state.opener = undefined;
  const focused = document.activeElement;
  if (focused && focused !== document.body && !element.contains(focused)) return;
  // A button in a row that was drawn anew is gone: the row itself takes its place.
  const back = opener?.isConnected ? opener : form.form('getViewGrid').find('tbody > tr.selected').get(0);
  if (back instanceof HTMLElement) back.focus({ preventScroll: true });
}

function noteOpener(element: HTMLElement): void {
  const state = formState(element);
  if (state && !element.contains(document.activeElement)) state.opener = document.activeElement;
}

/** The page kit takes the focus to a dialog that has come in, also from a field where the user types by then: it goes back there. */
function keepPlace(element: HTMLElement): void {
  const giveBack = ({ target, relatedTarget }: FocusEvent): void => {
    if (target === element && relatedTarget instanceof HTMLElement && element.contains(relatedTarget)) relatedTarget.focus();
  };
  element.addEventListener('focusin', giveBack);
  $(element).one('shown.bs.modal hide.bs.modal', () => element.removeEventListener('focusin', giveBack));
}

/** Nested dialogs send the same events through this one: only its own count. */
export function bindDialog(element: HTMLElement): void {
  const own =
    (work: () => void) =>
    ({ target }: JQuery.TriggeredEvent): void => {
      if (target === element) work();
    };
  $(element)
    .off('.formDialog')
    .on(
      'show.bs.modal.formDialog',
      own(() => {
        noteOpener(element);
        keepPlace(element);
      }),
    )
    .on(
      'shown.bs.modal.formDialog',
      own(() => shown($(element))),
    )
    .on(
      'hidden.bs.modal.formDialog',
      own(() => hidden(element)),
    );
}

interface Kit {
  options: { keyboard?: boolean };
  $backdrop?: JQuery | null;
}

/** A dialog that still fades out, or its shade, would take the row that it is opened with off the screen again: it ends its way out first. */
export function finishLeaving(element: HTMLElement): void {
  const form = $(element);
  if (!isDialog(element) || element.classList.contains('in')) return;
  const { end } = ($.support as { transition?: { end: string } }).transition ?? {};
  const { $backdrop } = (form.data('bs.modal') as Kit | undefined) ?? {};
  if (end) for (const part of [form, $backdrop]) part?.trigger(end);
}

/** Typed values must not be lost by a touch beside the dialog or a stray key; the page's markup may allow either. */
export function showDialog(element: HTMLElement): void {
  const state = formState(element);
  if (!isDialog(element) || !state) return;
  const form = $(element);
  const { backdrop, keyboard } = element.dataset;
  form.modal({ backdrop: backdrop === undefined ? 'static' : undefined, show: false });
  if (keyboard === undefined) (form.data('bs.modal') as Kit).options.keyboard = form.form('status') === 'view';
  form.modal('show');
}

/** Takes the form off the screen. One that is no dialog stays, and shows the row again that it was opened with. */
export function leave(element: HTMLElement): void {
  const form = $(element);
  const record = formState(element)?.record;
  record?.giveUp();
  if (isDialog(element)) form.modal('hide');
  else if (record && form.form('status') !== 'view') {
    if (!record.keepsLock) form.form('removeLock');
    form.form('loadRow', record.opened);
    form.form('loadDetail', { row: record.opened });
    form.form('status', 'view');
  }
}
