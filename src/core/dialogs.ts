// The members of the helper table that talk to the user, and the small ones around them.
import $ from 'jquery';
import { toggleMenu } from '../kit/bootstrap/commandMenu';
import { alert, confirm, createButton, createModal, previewPicture } from '../kit/bootstrap/dialogs';
import { loaded, loading } from '../kit/bootstrap/mask';
import { getParameter, getRandomId } from '../platform/address';
import { serverAddress } from '../platform/settings';
import { showError } from './errors';
import { askIfSame } from './sameRecord';

/** Shows a picture of the server's in a dialog. */
function showPreviewDialog(file: string, suffix = ''): void {
  previewPicture(serverAddress(`../file?q=${encodeURIComponent(file)}${suffix}`));
}

const helpers = {
  showError,
  alert,
  confirm,
  /** @internal */
  askIfSame,
  /** @internal */
  getRandomId,
  createButton,
  createModal,
  getParameter,
  showPreviewDialog,
  loading,
  loaded,
  /** @internal */
  toggleMenu,
};
Object.assign($, helpers);
type DialogHelpers = typeof helpers;

declare global {
  interface JQueryStatic extends DialogHelpers {}
}
