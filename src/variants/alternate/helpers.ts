// What page scripts of the alternate style find on `$` beside the operations that all families have.
import $ from 'jquery';
import { getErrorMessage, showError, tellsTimeOut } from '../../core/errors';
import { askIfSame } from '../../core/sameRecord';
import { SESSION_ENDED } from '../../data/answers';
import { renewForRequests } from '../../data/session';
import { createButton } from '../../kit/second/buttons';
import { alert, confirm, createModal } from '../../kit/second/dialogs';
import { loaded, loading } from '../../kit/second/mask';
import { getRandomId } from '../../platform/address';

const helpers = {
  OrvoTimeOutMessage: SESSION_ENDED,
  getErrorMessage,
  /** An error page has its message in its title; any other answer is told whole. */
  showError: ({ responseText, status }: Parameters<typeof showError>[0]): void =>
    showError({ responseText: $.getErrorMessage(responseText), status }),
  alert,
  confirm,
  askIfSame,
  getRandomId,
  createButton,
  createModal,
  loading,
  loaded,
};
Object.assign($, helpers);
renewForRequests(tellsTimeOut);
