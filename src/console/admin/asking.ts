// Dialogs in which something can be entered ask before they close over it.
import $ from 'jquery';
import { holdsUnsaved, mayHold, mayLose } from '../../designer/support/unsaved';
import { call } from '../../kit/desktop/control';
import type { DialogOptions } from '../../kit/desktop/dialog';

/** Whatever closes the dialog, the user is asked first while `isUnsaved` says so. A second call replaces the answer of the first. */
export function askBeforeClose(dialog: JQuery, isUnsaved: () => boolean): void {
  const [body] = dialog.get();
  if (!body) return;
  mayHold(dialog, isUnsaved);
  const close = (): void => {
    mayHold(dialog, () => false);
    call('dialog', dialog, 'close');
  };
  const onBeforeClose = (): boolean => {
    const asks = holdsUnsaved(body);
    if (asks) mayLose(true, close);
    return !asks;
  };
  Object.assign(call('dialog', dialog, 'options'), { onBeforeClose } satisfies DialogOptions);
}

/** The same for pages of the console that nothing tells of their opening; each is known by an element that only it has. */
export const askOnPage = (mark: string, isUnsaved: () => boolean): void =>
  void $(document).on('focusin', '#dialogDesign', ({ currentTarget }) => {
    if ($(currentTarget).find(mark).length) askBeforeClose($(currentTarget), isUnsaved);
  });
