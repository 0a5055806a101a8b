// The push messages that the server keeps for its user, and the sending of one. Families name their own handler and show them in their way.
import { reasonOf } from '../data/answers';
import type { Options } from '../data/options';
import { isPageAddress } from '../platform/address';
import { type CredentialName, phone } from '../platform/phone';
import { type RequestOptions, send, sendOnLeaving } from '../platform/requests';
import { local } from '../platform/storage';

/** A push message as the server keeps it; its time is all that tells one from another. */
export interface PushMessage {
  MESSAGE?: string | null;
  /** yyyyMMddHHmmss */
  SENDTIME?: string | number | null;
  /** "N" until the user has read it. */
  STATUS?: string | null;
  /** The address that a tap on the message opens. */
  PARAS?: string | null;
}

export const isNew = ({ STATUS }: PushMessage): boolean => STATUS === 'N';

export const shownTime = ({ SENDTIME }: PushMessage): string =>
  `${SENDTIME ?? ''}`.replace(/^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/, '$1/$2/$3 $4:$5:$6');

/** Where it leads; an address that would run as a script opens nothing. */
export const addressIn = ({ PARAS }: PushMessage): string | undefined => (PARAS && isPageAddress(PARAS) ? PARAS : undefined);

type Steps = Pick<RequestOptions<unknown>, 'failure' | 'completion'>;

export function getMessages(handler: string, success: (messages: PushMessage[]) => void, steps?: Steps): void {
  send<PushMessage[]>(
    handler,
    { mode: 'getMessages' },
    { ...steps, json: true, success: (messages) => Array.isArray(messages) && success(messages) },
  );
}

/** The page may be left right after. */
export const markRead = (handler: string, { SENDTIME }: PushMessage): void =>
  sendOnLeaving(handler, { mode: 'readMessage', datetime: SENDTIME });

export function deleteMessages(handler: string, messages: readonly PushMessage[], success: () => void, steps?: Steps): void {
  send(handler, { mode: 'deleteMessages', datetimes: messages.map(({ SENDTIME }) => SENDTIME ?? '').join(';') }, { ...steps, success });
}

export const deleteAllMessages = (handler: string, success: () => void): void => send(handler, { mode: 'deleteAllMessages' }, { success });

/** Which of them the server reads besides these is the page's business. */
export interface SendOptions {
  /** The page function that answers the message's text, or its name; given to `send`. */
  getBodyFunction?: string | (() => unknown);
  /** The message's text. */
  body?: string;
  [name: string]: unknown;
}

function bodyOf({ getBodyFunction: given }: SendOptions): { body?: unknown } {
  const found = typeof given === 'string' ? (window as unknown as Record<string, unknown>)[given] : given;
  return typeof found === 'function' ? { body: found() } : {};
}

/** A function among the options travels by its name. */
const wireValue = (value: unknown): unknown => (typeof value === 'function' ? value.name : value);

/** Sends a message with what markup and page script say, and with what the server must know to reach the push service. */
export async function pushMessage(handler: string, markup: Options, given: SendOptions = {}, completion?: () => void): Promise<void> {
  const secret = (name: CredentialName): Promise<string> => phone().credentials.get(name);
  try {
    const options = Object.entries({ ...markup, ...given, ...bodyOf(given) });
    const fields = {
      ...Object.fromEntries(options.map(([name, value]) => [name, wireValue(value)])),
      server_api_key: await secret('server_api_key'),
      p12_file_path: local.get('p12_file_path'),
      p12_file_password: await secret('p12_file_password'),
      apn_type: local.get('apn_type'),
    };
    send(handler, fields, { failure: (request) => console.error(`Push message: ${reasonOf(request)}`), completion });
  } catch (error) {
    console.error(error);
    completion?.();
  }
}
