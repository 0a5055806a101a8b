// The form as a dialog: shown with the keyboard inside it, and tidied up when it has gone.
import $ from 'jquery';
import { keyFields } from '../../data/records';
import { takesKeys } from '../../kit/focus';
import { gridsOf } from '../datagrid/grid';
import type { Grid } from '../datagrid/model';
import { showAdded } from '../datagrid/selection';
import { mayDrop } from '../mayDrop';
import { fieldsOf } from './fields';
import { call, related, skin } from './form';
import type { Form, ShownField } from './model';
import { showDetails } from './showing';
import { isUnsaved } from './unsaved';

/** A key that may stay empty, and says what it gets then, is given by the server. */
function isGiven({ element, name, label }: ShownField, keys?: string): boolean {
  return keyFields(keys).includes(name) && !label?.required && !!element.getAttribute('placeholder');
}

/** With a mouse at hand the first field to be filled is ready for typing; on a phone that would raise the keyboard over the form. */
function focusFirst(form: Form): void {
  const { element } = form;
  if (document.activeElement !== element && takesKeys(element)) return;
  const free = fieldsOf(form).filter((field) => $(field.element).is(':visible:enabled') && !field.element.hasAttribute('readonly'));
  const first = (free.find((field) => !isGiven(field, form.options.keys)) ?? free[0])?.element;
  if (call(form, 'status') !== 'view' && first && window.matchMedia('(pointer: fine)').matches) first.focus({ preventScroll: true });
  else element.focus();
}

function giveFocusBack(form: Form): void {
  const { element, opener } = form;
  form.opener = undefined;
  const focused = document.activeElement;
  if (focused && focused !== document.body && !element.contains(focused)) return;
  // A button in a row that was drawn anew is gone: the row itself takes its place.
  const back = opener?.isConnected ? opener : related(form, 'getViewGrid').find('tbody > tr[aria-current]').get(0);
  if (back instanceof HTMLElement) back.focus({ preventScroll: true });
}

/** Whoever presses neither OK nor Cancel has not said what is to become of his entries: he is asked, and `close` follows when he drops them. */
export function mayDismiss(form: Form): boolean {
  const asks = isUnsaved(form);
  if (asks) mayDrop('dropChanges', () => call(form, 'close'));
  return !asks;
}

export function bindDialog(form: Form): void {
  const { element, record, profile } = form;
  const viewGrids = (): Grid[] => gridsOf(related(form, 'getViewGrid'));
  skin().bindDialog(element, {
    opens() {
      for (const grid of viewGrids()) grid.added = undefined;
      if (!element.contains(document.activeElement)) form.opener = document.activeElement;
    },
    opened: () => focusFirst(form),
    closed() {
      if (!record.saving && !record.keepsLock) call(form, 'removeLock');
      for (const step of profile.left) step(form);
      giveFocusBack(form);
      viewGrids().forEach(showAdded);
    },
    mayDismiss: () => mayDismiss(form),
  });
}

/** Shows the row again that the form was opened with, to be looked at. */
export function showOpened(form: Form): void {
  const { opened } = form.record;
  call(form, 'resetValidate');
  call(form, 'loadRow', opened);
  showDetails(form, opened, 'view');
  call(form, 'status', 'view');
}

/** Takes the form off the screen. One that is no dialog stays, and shows the row again that it was opened with. */
export function leave(form: Form): void {
  const { element, record } = form;
  record.giveUp();
  if (skin().isDialog(element)) skin().close(element);
  else if (call(form, 'status') !== 'view') {
    if (!record.keepsLock) call(form, 'removeLock');
    showOpened(form);
  }
}
