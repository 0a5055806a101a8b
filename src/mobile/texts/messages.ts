// What phone pages tell their user, and ask.
import $ from 'jquery';
import { getErrorMessage, isSessionOver, isUnanswered, SESSION_ENDED } from '../../data/answers';
import { renewByApp, renewWith } from '../../data/appSession';
import { messageMarkup } from '../../data/markup';
import { isGuest } from '../../platform/askApp';
import { reachPhone } from '../../platform/phone/reach';
import type { FailedRequest } from '../../platform/requests';
import { baseAddress } from '../../platform/settings';
import { local } from '../../platform/storage';
import { memberOf, openIn } from '../../platform/windows';
import { kit } from '../control/kit';
import { controlNamed, createTable } from '../control/registry';
import { hasNetwork } from '../server/network';

const defaults = { lostConnectionMessage: 'Lost Internet connection!', logonText: 'Log on' };

/** Pages whose server says otherwise that a session has ended put its words here. */
const settings = { OrvoTimeOutMessage: SESSION_ENDED };

/** What a failed request has to say. */
export function messageOf(request: FailedRequest): string {
  if (isUnanswered(request)) return defaults.lostConnectionMessage;
  return getErrorMessage(request.responseText) || `HTTP ${request.status}`;
}

/** The same as a pop-up shows it, for the browser's own questions, which know no markup. */
export function plain(message: unknown): string {
  const words = $('<p></p>').html(messageMarkup(message));
  words.find('br').replaceWith('\n');
  return words.text();
}

const tellsTimeOut = (message: string): boolean => isSessionOver(message, ($ as unknown as typeof settings).OrvoTimeOutMessage);
if (isGuest()) renewWith(renewByApp, (answer) => tellsTimeOut(getErrorMessage(answer)));
const timeOutPage = (): string => `${baseAddress()}/MobileTimeout.aspx`;

/** Fills in the words of a pop-up, which are read out as soon as it opens. */
const say = (popup: JQuery, message: unknown): JQuery => popup.find('p').attr('role', 'alert').html(messageMarkup(message));

/** Shows a message in a pop-up. One that tells of an ended session brings a way to a new one beside this page, which stays as it is. */
export function openMessage(popup: HTMLElement, message: unknown, color?: string): void {
  const words = say($(popup), message);
  if (color !== undefined) words.css('color', color);
  if (!isGuest() && `${message}`.split('<br/>').some(tellsTimeOut))
    $('<a class="ui-btn popup-ok" target="_blank"></a>')
      .attr('href', timeOutPage())
      .text(defaults.logonText)
      .on('click', () => kit().closePopup(popup))
      .appendTo(words.last());
  kit().openPopup(popup);
}

/** Where something may have been typed. */
const FORMS = '.tarn-form, .tarn-flowpage, .tarn-password';

/**
 * Shows why a request has failed. Whose session has ended goes to the server's page for that, with all windows around, unless a form would
 * be lost, or the other pages in the tabs of a desk.
 */
export function showFailure(request: FailedRequest, show: (message: string) => void = warn): void {
  const message = messageOf(request);
  if (!tellsTimeOut(message)) show(message);
  else if (
    isGuest() ||
    kit()
      .wayHere()
      .some((page) => page.querySelector(FORMS)) ||
    memberOf('top', 'sessionEnded')
  )
    warn(message);
  else openIn('parent', timeOutPage());
}

/** The same for the rows of a grid: a phone that has no network is told nothing, and remembers it. */
export function showFailedRead(request: FailedRequest, show?: (message: string) => void): void {
  if (hasNetwork()) showFailure(request, show);
  else local.set('onLineState', 'false');
}

/** An alert of the phone's own, else of the web view; ends when the user has read it. */
export async function tell(message: string): Promise<void> {
  const phone = reachPhone();
  const [title, button] = [controlNamed('flow')?.defaults.Info ?? ' ', controlNamed('form')?.defaults.okText ?? 'OK'];
  if (phone) await phone.dialogs.alert(message, `${title}`, `${button}`);
  else window.alert(message);
}

const ERROR = 'errorPopup';

/** The page's one pop-up for messages that have none of their own. */
function show(message: unknown): void {
  const found = document.getElementById(ERROR);
  const popup =
    found ?? $(`<div id="${ERROR}" data-role="popup" class="ui-content" data-overlay-theme="a" data-theme="d"><p></p></div>`)[0];
  if (!found) document.body.append(popup);
  openMessage(popup, message);
}

const warning = Object.assign(createTable({ show }), { marker: 'tarn-warning', defaults });

/** Shows a message in that pop-up, or as page scripts have it. */
export const warn = (message: unknown): void => void ($.fn as unknown as { warning: typeof warning }).warning('show', message);

const button = (look: string, theme: string, text: unknown): JQuery =>
  $(`<a href="#" class="${look}" data-role="button" data-inline="true" data-mini="true" data-theme="${theme}"></a>`).text(`${text}`);

/** Asks the user; the step gets true for OK, and nothing for Cancel. */
function confirm(_title: unknown, message: unknown, callback?: (agreed?: true) => void): void {
  const { okText = 'OK', cancelText = 'Cancel' } = controlNamed('form')?.defaults ?? {};
  const popup = $('<div data-role="popup" data-theme="b" data-dismissible="false"><div data-role="content"><p></p></div></div>');
  say(popup, message);
  const end = (agreed?: true) => (event: JQuery.Event) => {
    event.preventDefault();
    kit().closePopup(popup[0]);
    popup.remove();
    if (agreed) callback?.(true);
    else callback?.();
  };
  const ok = button('popup-ok', 'b', okText).on('click', end(true));
  popup.children().append(ok, button('popup-cancel', 'c', cancelText).on('click', end()));
  $(kit().activePage() ?? document.body).append(popup);
  kit().enhance(popup[0]);
  kit().openPopup(popup[0], { width: 200, isStrict: true });
}

Object.assign($.fn, { warning });
Object.assign($, { messager: { confirm }, ...settings });
