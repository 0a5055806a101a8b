// The log-on page: its lists, its texts, and the ways in. The page's own script binds the buttons.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import { endFormerSession } from '../../data/logoff';
import { noteLogon } from '../../data/reader';
import { dropSecret, reachPhone } from '../../platform/phone/reach';
import type { FailedRequest, RequestOptions } from '../../platform/requests';
import { cookies, local } from '../../platform/storage';
import { kit } from '../control/kit';
import { setCaption } from '../control/markup';
import { controlNamed, createControl } from '../control/registry';
import { noteOfflineLogon } from '../offline/offlineLogon';
import { developerID } from '../server/address';
import { hasNetwork } from '../server/network';
import * as system from '../server/system';
import { sysmsgTable } from '../texts';
import { messageOf, warn } from '../texts/messages';
import { page } from './helpers';

const defaults = {
  userIDText: 'UserID',
  passwordText: 'Password',
  databaseText: 'Database',
  solutionText: 'Solution',
  rememberText: 'Remember',
  logonText: 'Logon',
  cancelText: 'Cancel',
  userIDValidateMessage: 'UserID can not be empty.',
  noCookiesMessage: 'This browser blocks cookies, without which nobody can log on. Allow them for this site, then try again.',
};

const pageValue = (name: string): string | undefined => (globalThis as unknown as Record<string, string | undefined>)[name];

/** In the page's own pop-up, when it has one. */
function tell(message: string): void {
  const popup = document.getElementById('error');
  if (!popup) {
    warn(message);
    return;
  }
  setCaption($(popup).find('p'), message);
  kit().openPopup(popup);
}

type Choices = [text: string, value: string][];
type Read = Pick<RequestOptions<Choices>, 'success' | 'failure'>;

const LISTS = {
  database: ({ success, failure }: Read) =>
    system.getDatabases({ success: (names) => success?.(names.map((name) => [name, name])), failure }),
  solution: ({ success, failure }: Read) =>
    system.getSolutions({ success: (list) => success?.(list.map(({ ID, Name }) => [Name, ID])), failure }),
};
type ListName = keyof typeof LISTS;
const NAMES = Object.keys(LISTS) as ListName[];

function choose(list: JQuery, value: string): void {
  if (value) list.val(value);
  for (const field of list) kit().refresh(field);
}

/** Shows what was chosen last. */
const readList = (list: JQuery, name: ListName): Promise<void> =>
  new Promise((done, failure) => {
    const success = (choices: Choices): void => {
      list.html(choices.map(([text, value]) => page.createOption(text, value)).join(''));
      choose(list, local.get(name));
      done();
    };
    LISTS[name]({ success, failure });
  });

/** A list that the page brings itself shows what was chosen last in the app; the others are read. */
function fillList(element: JQuery, name: ListName): void {
  const list = element.find(`#${name}`);
  if (list.children('option').length) choose(list, cookies.get(name));
  else if (list.length) readList(list, name).catch(() => undefined); // asked for again when it is needed
}

/** Writes the captions in the user's language. */
function refreshText(set: JQuery): void {
  const element = set.first();
  if (!element.length) return;
  const { userIDText, passwordText, databaseText, solutionText, rememberText, logonText, cancelText } = defaults;
  const labels = { userID: userIDText, password: passwordText, database: databaseText, solution: solutionText, remember: rememberText };
  for (const [name, text] of Object.entries(labels)) setCaption(element.find(`label[for="${name}"]`), text);
  element.find('#userID').attr('placeholder', userIDText);
  element.find('#password').attr('placeholder', passwordText);
  setCaption($('a.logon'), logonText);
  setCaption($('a.cancel'), cancelText);
}

function initialize(element: JQuery): void {
  if (developerID()) $('#database, #solution').closest('div').hide();
  else {
    for (const name of NAMES) fillList(element, name);
  }
  if (!developerID()) endFormerSession(page.getSystemUrl());
  const userID = local.get('userID');
  if (userID) element.find('#userID').val(userID);
  refreshText(element);
}

/** What the page was opened with goes along. */
function enter(isOnline: boolean): void {
  local.set('onLineState', `${isOnline}`);
  if (!developerID()) (isOnline ? noteLogon : noteOfflineLogon)();
  kit().changePage(`main.html${window.location.search}`, { transition: 'slideup' });
}

/** The script that registers phones for push messages may be missing, and may fail. */
function startPush(): void {
  try {
    (globalThis as { registerDevice?: () => void }).registerDevice?.();
  } catch (error) {
    console.error('registerDevice:', error);
  }
}

/** The workflow's messages are titled in the user's language. */
function nameMessages(): void {
  const flow = controlNamed('flow');
  if (flow) flow.defaults.Info = `${sysmsgTable('getValue', 'OrvoNetClient/FrmClientMain/ToDoListColumns')}`.split(',')[4] ?? '';
}

const isStoredUser = (userID: string): boolean => !!userID && userID.toLowerCase() === local.get('userID').toLowerCase();

function readFields(element: JQuery): system.LogonFields {
  const read = (name: string): string | undefined => (element.find(`#${name}`).val() as string | null) ?? undefined;
  /** A list that is still on its way, or can't be had, would show what was chosen last. */
  const listed = (name: string): string | undefined => (element.find(`#${name}`).is(':empty') ? local.get(name) || undefined : read(name));
  const chosen = developerID() ? pageValue : listed;
  return {
    userID: read('userID')?.trim() ?? '',
    password: read('password') ?? '',
    deviceID: local.get('uuid') || undefined,
    database: chosen('database'),
    solution: chosen('solution'),
  };
}

let isUnderWay = false;

/** Logs on with what the fields say. */
function logon(set: JQuery): void {
  const element = set.first();
  if (!element.length || isUnderWay) return;
  const fields = readFields(element);
  if (!fields.deviceID) void reachPhone()?.dialogs.alert('Device is not ready', 'Error', 'Done');
  if (!fields.userID) tell(defaults.userIDValidateMessage);
  else if (hasNetwork()) void withLists(element, () => sendLogon(element, readFields(element)));
  else if (isStoredUser(fields.userID)) enter(false);
  else tell(messageOf({ responseText: '' }));
}

/** A new device knows no database until the lists have come. */
async function withLists(element: JQuery, goOn: () => void): Promise<void> {
  const missing = developerID() ? [] : NAMES.filter((name) => element.find(`#${name}`).is(':empty') && !local.get(name));
  if (!missing.length) {
    goOn();
    return;
  }
  const end = kit().showLoading({ text: defaults.logonText, isBlocking: true });
  isUnderWay = true;
  try {
    await Promise.all(missing.map((name) => readList(element.find(`#${name}`), name)));
    goOn();
  } catch (request) {
    isUnderWay = false;
    tell(messageOf(request as FailedRequest));
  } finally {
    end();
  }
}

function sendLogon(element: JQuery, fields: system.LogonFields): void {
  const end = kit().showLoading({ text: defaults.logonText, isBlocking: true });
  isUnderWay = true;
  local.set('onLineState', 'true');
  system.logOn(fields, {
    success() {
      if (!navigator.cookieEnabled) {
        tell(defaults.noCookiesMessage); // the session would be lost at once
        return;
      }
      if (!isStoredUser(fields.userID)) dropSecret('password'); // the app would offer it under this user's name
      for (const name of ['userID', 'database', 'solution'] as const) local.set(name, fields[name] ?? '');
      element.find('#password').val(''); // this page may stay in the document
      startPush();
      nameMessages();
      enter(true);
    },
    failure: (request) => tell(messageOf(request)),
    completion() {
      isUnderWay = false;
      end();
    },
  });
}

/** Logs on without a password, as the user who is stored on the device, where the server knows that device. */
function deviceLogon(_set: JQuery, deviceID: string): void {
  if (developerID() || !local.get('userID')) return;
  if (!hasNetwork()) {
    enter(false);
    return;
  }
  system.checkDevice(deviceID, {
    success(reason) {
      if (reason) {
        tell(reason);
        return;
      }
      startPush();
      enter(true);
    },
    failure: (request) => (isUnanswered(request) ? enter(false) : tell(messageOf(request))),
  });
}

/** @internal */
const registerDevice = (_set: JQuery, address: system.PushAddress): void => system.registerDevice(address);

const control = createControl('logon', {
  marker: 'tarn-logon',
  defaults,
  methods: { initialize, refreshText, logon, deviceLogon, registerDevice },
});

declare module '../control/registry' {
  interface Controls {
    logon: typeof control;
  }
}
