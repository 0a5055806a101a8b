// The push messages that the server keeps for its user, and the sending of one. Families name their own handler and show them in their way.
import { type CredentialName, phone } from '../platform/phone';
import { send, sendOnLeaving } from '../platform/requests';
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

/** Nothing happens when the server does not answer. */
export function getMessages(handler: string, success: (messages: PushMessage[]) => void, completion?: () => void): void {
  send<PushMessage[]>(
    handler,
    { mode: 'getMessages' },
    { json: true, success: (messages) => Array.isArray(messages) && success(messages), completion },
  );
}

/** The page may be left right after. */
export const markRead = (handler: string, { SENDTIME }: PushMessage): void =>
  sendOnLeaving(handler, { mode: 'readMessage', datetime: SENDTIME });

export function deleteMessages(handler: string, messages: readonly PushMessage[], success: () => void, completion?: () => void): void {
  send(handler, { mode: 'deleteMessages', datetimes: messages.map(({ SENDTIME }) => SENDTIME ?? '').join(';') }, { success, completion });
}

export const deleteAllMessages = (handler: string, success: () => void): void => send(handler, { mode: 'deleteAllMessages' }, { success });

/** Sends a message with the fields of the page, and with what the server must know to reach the push service. */
export async function pushMessage(handler: string, fields: Record<string, unknown>): Promise<void> {
  const secret = (name: CredentialName): Promise<string> => phone().credentials.get(name);
  send(handler, {
    ...fields,
    server_api_key: await secret('server_api_key'),
    p12_file_path: local.get('p12_file_path'),
    p12_file_password: await secret('p12_file_password'),
    apn_type: local.get('apn_type'),
  });
}
