// Makes this phone known to the push service and to the server, and shows what arrives while a page is open. The functions are the page's: the
// log-on calls the first one, and page scripts may put their own in the place of the others.
import $ from 'jquery';
import { afterTyping } from '../../kit/lateMessages';
import { loadSettings } from '../../kit/pushSettings';
import { isAndroid, type PushNotification, phone } from '../../platform/phone';
import { local } from '../../platform/storage';
import { call } from '../control/registry';
import type { PushAddress } from '../server/system';
import { openItem } from './item';

interface Payload {
  title?: string;
  body?: string;
  /** The list and the path of a workflow item. */
  listID?: string;
  flowpath?: string;
}

interface AndroidEvent {
  event: 'registered' | 'message' | 'error';
  regid?: string;
  foreground?: boolean;
  /** The tap on the message has started the app. */
  coldstart?: boolean;
  payload?: Payload;
}

const report = (address: PushAddress): unknown => call('logon', $('.tarn-logon'), 'registerDevice', address);
const tell = (message: string): Promise<void> => phone().dialogs.alert(message);

const FRONT = 'OrvoApp是目前在前景執行的APP';
const STARTED = 'OrvoApp新執行';
const BACK = 'OrvoApp是在背景執行的APP,現在回覆到前景執行';

const functions = {
  registerDevice(): void {
    loadSettings('orvoApp.xml', () => phone().lifecycle.ready(start));
  },
  successHandler(_result?: unknown): void {},
  errorHandler: (error: unknown): void => void tell(`errorHandler-error = ${error}`),
  tokenHandler: (tokenID: string): unknown => report({ tokenID }),
  async onNotification({ event, regid, foreground, coldstart, payload = {} }: AndroidEvent): Promise<void> {
    if (event === 'registered' && regid) report({ regID: regid });
    if (event !== 'message') return;
    const { title, body, listID, flowpath } = payload;
    const words = `${title}:\n\n${body}`;
    await tell(foreground ? `${FRONT}\n\n${words}` : coldstart ? STARTED + words : `${BACK}\n\n${words}`);
    if (foreground && listID) openItem(listID, flowpath);
  },
  onNotificationAPN: ({ alert }: { alert: string }): void => void tell(alert),
};
Object.assign(window, functions);

/** Those in force. */
const page = window as unknown as typeof functions;

const toAndroid = ({ message, title, additionalData, listID, flowpath }: PushNotification): AndroidEvent => ({
  event: 'message',
  ...additionalData,
  payload: { title, body: message, listID, flowpath },
});

function start(): void {
  const isOn = local.get(isAndroid() ? 'gcm_active' : 'apn_acvive') === 'true';
  if (!isOn) return;
  phone().push.start({
    registration({ registrationId }) {
      if (!isAndroid()) page.tokenHandler(registrationId);
      else {
        page.successHandler('OK');
        void page.onNotification({ event: 'registered', regid: registrationId });
      }
    },
    notification(notification) {
      afterTyping(notification.message, () => {
        if (isAndroid()) void page.onNotification(toAndroid(notification));
        else page.onNotificationAPN({ alert: notification.message });
      });
    },
    error: ({ message }) => page.errorHandler(message),
  });
}
