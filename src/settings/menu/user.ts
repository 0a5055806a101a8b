// The user button and what it offers.
import $ from 'jquery';
import { isForeign } from '../../data/reader';
import { clientInfo, forgetUser } from '../../data/user';
import { leavePage } from '../../kit/leaving';
import { leaveForGood } from '../../kit/waysOut';
import { leaveForLogon, sendLogoff } from '../logoff';
import { labelled } from './captions';

/** Milliseconds for the server's answer. Then the page goes all the same, and the log-on page asks for the session's end again. */
const PATIENCE = 1000;

/** Also without a network the user is logged off here. He is forgotten first: else a late request could log him on again. */
function end(): void {
  let isGone = false;
  const leave = (): void => {
    if (!isGone) leaveForGood(leaveForLogon);
    isGone = true;
  };
  document.body.hidden = true; // what is entered from now on would be lost
  window.setTimeout(leave, PATIENCE);
  if (!isForeign()) forgetUser();
  sendLogoff({ success: leave, failure: leave });
}

let mayEnd = (then: () => void): void => then();
/** A page made for phones tells in its frame how many of its changes wait on this device. */
window.addEventListener('message', async ({ data }) => {
  const count = data?.waitingChanges;
  if (!(count >= 0)) return;
  const { askUnsent } = await import('./unsent');
  mayEnd = (then) => (count ? askUnsent(count, then) : then());
});

export const logoff = (): void => leavePage(() => mayEnd(end));

const changeCaption = (): string => locale.change + locale.password;

export function changePassword(): void {
  window.addTab('changeP', changeCaption(), 'changepassword.html');
}

type Messages = JQuery & { msgPush?: (operation: 'load') => void };

/** Shows the user's messages in their dialog. */
export function showMsg(): void {
  const list = $('#PVQMsgPush') as Messages;
  if (list.length) list.msgPush?.('load');
}

/** The pop-over's whole body: three buttons. Their texts come from the string table, so the kit need not clean them. */
function body(close: () => void): JQuery {
  const buttons = [
    ['edit', changeCaption(), 'changePassword'],
    ['envelope', locale.massage, 'showMsg'],
    ['log-out', locale.logoff, 'logoff'],
  ] as const;
  const box = $('<div class="popover user-menu"><div class="arrow"></div></div>');
  for (const [icon, text, action] of buttons) {
    const button = $('<button type="button" class="btn btn-link btn-block">').html(labelled(icon, text.trim()));
    button.on('click', () => {
      close();
      window[action]();
    });
    box.append(button);
  }
  // A press must not take the focus from the user button: the pop-over would be gone before the click.
  return box.on('mousedown', (event) => event.preventDefault());
}

export function showUser(): void {
  const user = clientInfo();
  if (!user) return;
  const button = $('#btn-user');
  button.find('.btn-text').text(user.UserName || user.UserID || '');
  // Made at the first press: the page has more urgent things to do while it starts.
  button.one('focus', () => {
    const close = (): void => {
      button.trigger('focus').popover('hide');
    };
    const menu = body(close);
    const parts = button.add(menu);
    button.popover({
      placement: 'bottom',
      trigger: 'manual',
      animation: false, // what fades could still take the keyboard along
      content: ' ',
      sanitize: false,
      template: menu as unknown as string,
      viewport: { selector: 'body', padding: 8 },
    });
    const open = (): void => void (menu.hasClass('in') || button.popover('show'));
    button.on('focus click', open);
    // The keyboard goes on from the button to what it offers.
    parts.on('focusout', ({ relatedTarget }) => {
      if (!parts.get().some((part) => part.contains(relatedTarget as Node))) button.popover('hide');
    });
    parts.on('keydown', ({ key }) => void (key === 'Escape' && close()));
    open();
  });
  // Some browsers don't give the focus to a pressed button.
  button.on('click', () => void button.trigger('focus'));
}
