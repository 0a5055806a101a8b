// Phone calls and text messages. The operations are the page's own functions: grids, fields and page scripts call them by name.
import { phone } from '../platform/phone';
import { reasonOf } from '../platform/phone/bridge';

/** Calls this number. */
function makeAPhoneCall(phoneNumber: string): void {
  phone()
    .calls.call(phoneNumber)
    .catch(() => window.alert('Failed to Call TEL via Android Intent'));
}

/** Sends this text message. `done` runs when the phone has taken it. */
function sendAMessage(phoneNumber: string, message: string, done?: () => void): void {
  phone()
    .calls.message(phoneNumber, message.replace(/\\n/g, '\n')) // page scripts may write a new line as two characters
    .then(
      () => done?.(),
      (error) => window.alert(`Message Failed:${reasonOf(error)}`),
    );
}

export const calls = { makeAPhoneCall, sendAMessage };
/** The functions in force: a page script may have put its own in their place, also before these came. */
export const page = window as unknown as typeof calls;
page.makeAPhoneCall ??= makeAPhoneCall;
page.sendAMessage ??= sendAMessage;
