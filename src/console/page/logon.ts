// The log-on without leaving the page: what is open and typed stays when the session has ended.
import $ from 'jquery';
import { getErrorMessage, unanswered } from '../../data/answers';
import type { LogonInPlace } from '../../data/session';
import { findText, text } from '../../data/texts';
import { clientInfo, keepClientInfo } from '../../data/user';
import { page } from '../../designer/support/page';
import { caption } from '../../designer/support/words';
import { guard } from '../../kit/control/registry';
import { call, start } from '../../kit/desktop/control';
import { progress } from '../../kit/desktop/progress';
import { encryptionReady, secret } from '../../kit/encryption';
import { type FailedRequest, send } from '../../platform/requests';
import { design, install } from './design';
import { refreshFailed } from './dialogs';
import { atPlace, isSomebodyHere } from './place';
import { readEmptyTree } from './tree';

interface Answer {
  /** "LogonSuccess", else the key of a text, or a text. */
  message?: string;
  clientInfo?: { userName?: string };
}

const dialog = (): JQuery => $('#dialogLogon');
const form = (): JQuery<HTMLFormElement> => $('#devlogon');
const field = (of: JQuery, name: string): JQuery => of.find(`#${name}`);
const isOpen = (): boolean => call('dialog', dialog(), 'options').closed === false;

const tell = (words: string): void => void $('#result').text(words);
const forgetPassword = (): void => call('textbox', field(form(), 'password'), 'clear');

/** The pages in tabs ask here when their requests are refused; these go out again in the new session. */
const waiting: ((renewed: boolean) => void)[] = [];
const sessionEnded: LogonInPlace = (end) => {
  waiting.push(end);
  design.openLogonDialog();
};
const settle = (pages: typeof waiting, renewed: boolean): void => {
  for (const end of pages) guard('sessionEnded', undefined, () => end(renewed), undefined);
};
Object.assign(globalThis, { sessionEnded });

function succeed({ clientInfo: info }: Answer): void {
  keepClientInfo(info);
  $('#labelUser').text(`${caption('user')}: ${info?.userName}`);
  forgetPassword();
  const pages = waiting.splice(0);
  call('dialog', dialog(), 'close');
  atPlace((objection) => {
    settle(pages, true);
    if (objection) {
      page.showError(objection);
      return;
    }
    readEmptyTree();
    refreshFailed();
    design.refreshTab();
  });
}

/** The server has another key after each new start, and when an administrator wants one. Only this page tells it without ending a session. */
const readKey = (): Promise<FailedRequest | undefined> =>
  new Promise((done) =>
    send(
      '../design',
      {},
      {
        method: 'GET',
        before: (go) => go(),
        success(markup) {
          const key = new DOMParser().parseFromString(markup, 'text/html').querySelector<HTMLInputElement>('#_PUBLICKEY');
          if (key) $('#_PUBLICKEY').val(key.value);
          done(undefined);
        },
        failure: done,
      },
    ),
  );

const handlers = {
  openLogonDialog(): void {
    if (isOpen()) return; // another request that came too late: what is being typed stays
    const user = clientInfo()?.user;
    if (user) {
      call('textbox', field(form(), 'user'), 'setValue', user);
      call('textbox', field(form(), 'user'), 'readonly');
    }
    forgetPassword();
    tell('');
    const isBack = isSomebodyHere();
    $('#logonReason').prop('hidden', !isBack);
    start('dialog', dialog(), {
      closed: false,
      closable: isBack,
      onClose() {
        settle(waiting.splice(0), false);
        if (!isSomebodyHere()) design.openLogonDialog(); // a browser's own way out of dialogs
      },
    });
    dialog().parent().attr('aria-describedby', 'logonReason');
  },

  /** Adds user and password as they go to the server. */
  encryptData<T extends object>(param: T, within: JQuery | Element): T {
    const read = (name: string): string => call('textbox', field($(within as HTMLElement), name), 'getValue');
    return Object.assign(param, { user: secret(read('user').trim()), password: secret(read('password')) });
  },

  async logon(): Promise<void> {
    if (!['user', 'password'].every((name) => call('textbox', field(form(), name), 'validate'))) return;
    const box = progress(text('logoning'));
    const refuse = (message: string): void => {
      box.close();
      tell(message);
    };
    const failed = ({ responseText, status }: FailedRequest): void => refuse(getErrorMessage(responseText) || unanswered(status));
    const refusal = await readKey();
    if (refusal) return failed(refusal);
    try {
      await encryptionReady();
      const own = Object.fromEntries(new FormData(form()[0]) as unknown as Iterable<[string, string]>);
      const fields = { ...own, mode: 'logon', dev: 'true', locale: navigator.language };
      send<Answer>('../logon', design.encryptData(fields, form()), {
        json: true,
        success(answer) {
          const { message = '' } = answer;
          if (message !== 'LogonSuccess') return refuse(findText(message) ?? message);
          box.close();
          succeed(answer);
        },
        failure: failed,
      });
    } catch (error) {
      console.error(error);
      refuse(text('keyWrong'));
    }
  },
};
install(handlers);

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
