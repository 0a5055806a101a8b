// A user changes the password.
import { reachPhone } from '../platform/phone/reach';
import { type FailedRequest, send } from '../platform/requests';
import { isUnanswered } from './answers';
import { isReaderKnown } from './reader';

interface Change {
  OPassword: string;
  NPassword: string;
  UserID?: string;
}

interface Steps {
  /** Runs before any of the others. */
  end(): void;
  changed(): void;
  /** With the server's own text, when it gives one. */
  refused(message: string): void;
  failed(request: FailedRequest): void;
}

/** The new password of a change that got no answer: it may be in force by now. */
let unsure: string | undefined;

/** The silent log-on, if there is one, goes on with the new password. */
async function renewKnown(password: string): Promise<void> {
  const store = isReaderKnown() ? reachPhone()?.credentials : undefined;
  if (await store?.get('password')) await store?.set('password', password);
}

export function sendPassword(address: string, change: Change, steps: Steps): void {
  const { OPassword, NPassword } = change;
  /** After a change whose answer got lost the old password is refused. Then the new one opens the door. */
  const mayBeMade = NPassword === unsure && OPassword !== unsure;
  send(
    address,
    { ...change },
    {
      success(answer) {
        if (answer === 'e' && mayBeMade) {
          sendPassword(address, { ...change, OPassword: NPassword }, steps);
          return;
        }
        if (answer !== 'o') {
          steps.end();
          steps.refused(answer === 'e' ? '' : answer);
          return;
        }
        unsure = undefined;
        renewKnown(NPassword)
          .catch(console.error)
          .then(() => {
            steps.end();
            steps.changed();
          });
      },
      failure(request) {
        if (isUnanswered(request)) unsure = NPassword;
        steps.end();
        steps.failed(request);
      },
    },
  );
}
