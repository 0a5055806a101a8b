// What the pages of the edition find on `$` beside the operations that all families have.
import $ from 'jquery';
import { errorDisplay, getErrorMessage, tellsTimeOut } from '../../core/errors';
import { SESSION_ENDED } from '../../data/answers';
import { escapeText } from '../../data/markup';
import { renewForRequests } from '../../data/session';
import { loadingText } from '../../kit/bootstrap/mask';

/** The markup of a small link that is a button; `theme` is one of the page kit's styles. */
const createTextButton = (text: string, theme = 'default', name = ''): string =>
  `<a href="#" role="button" class="btn btn-xs btn-${escapeText(theme)} ${escapeText(name)}">${escapeText(text)}</a>`;

const helpers = {
  OrvoTimeOutMessage: SESSION_ENDED,
  getErrorMessage,
  showError: errorDisplay(() => '../PVQTimeout.aspx'),
  loading: loadingText,
  createTextButton,
};
Object.assign($, helpers);
renewForRequests(tellsTimeOut);

declare global {
  interface JQueryStatic {
    /** A small link that is a button, as markup; `theme` is one of the page kit's styles. */
    createTextButton: typeof createTextButton;
  }
}
