// Pages that open over the console, one at a time.
import $ from 'jquery';
import { text } from '../../data/texts';
import { page } from '../../designer/support/page';
import { using } from '../../designer/support/using';
import { call, start } from '../../kit/desktop/control';
import { scriptAddress } from '../editors';
import { install } from './design';

export interface DialogPageOptions {
  width?: number;
  height?: number;
  iconCls?: string;
  /** The part that brings the handlers of the page: its markup names them. Without it they are those of the administration. */
  script?: string;
  /** Runs with the dialog when the page stands in it. */
  onLoad?(this: JQuery): void;
  onClose?(): void;
}

/** A page that has captions in several languages brings this. */
const captions = globalThis as { inOwnLanguage?(part: Element): void };

const ID = 'dialogDesign';
const standing = (): JQuery => $(`#${ID}`);
/** What the page says in place of itself. */
const errorIn = (dialog: JQuery): string | undefined => dialog.find('#error').val() as string | undefined;

function openDialog(title: string, name: string, options: DialogPageOptions = {}): void {
  const { width = 500, height = 500, iconCls, script = 'consoleadmin', onLoad, onClose } = options;
  const dialog = $('<div></div>').attr('id', ID);
  const showPage = (): void => call('dialog', dialog, 'refresh', `design/${name}`);
  start('dialog', dialog, {
    title,
    width,
    height,
    iconCls,
    modal: true,
    content: $('<p class="notice" role="status"></p>').text(text('loading')),
    onMarkup: () => captions.inOwnLanguage?.(dialog[0]),
    onLoad() {
      const error = errorIn(dialog);
      if (error === undefined) onLoad?.call(dialog);
      else page.showError({ responseText: error });
    },
    onClose() {
      call('dialog', dialog, 'destroy');
      call('dialog', $('.inner-dialog'), 'destroy');
      onClose?.();
    },
  });
  using(scriptAddress(script), showPage, () => call('dialog', dialog, 'close'));
}

/** A page that could not be shown in the former session is read again. */
export function refreshFailed(): void {
  if (errorIn(standing()) !== undefined) call('dialog', standing(), 'refresh');
}

const handlers = {
  openDialog,
  closeDialog: (): void => call('dialog', standing(), 'close'),
  closeForm: (dialog: JQuery | Element): void => call('dialog', $(dialog as HTMLElement), 'close'),
};
install(handlers);

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
