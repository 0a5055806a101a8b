// Whom an action goes to, in the notations of the server.
import type { Row } from '../records';
import { type FlowRow, isForRole } from './item';

export interface Person {
  USERID: string;
  USERNAME?: string;
}
export interface Role {
  GROUPID: string;
  GROUPNAME?: string;
}

/** The roles to act in. An item that waits for a role is acted on in that one alone, also when it is missing among the user's. */
export function rolesFor(item: FlowRow, roles: readonly Row[]): Row[] {
  const own = `${item.SENDTO_ID ?? ''}`;
  const isKnown = !isForRole(item) || !own || roles.some(({ GROUPID }) => `${GROUPID}` === own);
  return isKnown ? [...roles] : [...roles, { GROUPID: own, GROUPNAME: item.SENDTO_NAME || own }];
}

const each = (ends: readonly string[]): string => ends.map((end) => `${end};`).join('');

/** The chosen users and roles in one line, as the user sees them: "Ann(a1);Sales(s1)". */
export function chosenText(users: readonly Person[], roles: readonly Role[]): string {
  const names = users.map(({ USERID, USERNAME }) => `${USERNAME ?? ''}(${USERID})`);
  const groups = roles.map(({ GROUPID, GROUPNAME }) => `${GROUPNAME ?? ''}(${GROUPID})`);
  return `${names.join(';')}${names.length ? ';' : ''}${groups.join(';')}`;
}

/** What a notice or an added approval carries; nothing when nobody was chosen. */
export function receiversOf(type: 'notify' | 'plus', item: FlowRow, users: readonly Person[], roles: readonly Role[]): FlowRow | undefined {
  if (!users.length && !roles.length) return undefined;
  const groups = roles.map(({ GROUPID }) => GROUPID);
  const marked = users.map(({ USERID }) => `${USERID}:Userid`);
  const people = type === 'notify' ? marked : users.map(({ USERID }) => `U:${USERID}`);
  const list = (entries: readonly string[]): string => each(entries) || ';';
  return {
    RoleID: groups.join(';'),
    SendToIDs: [...groups, ...people].join(';'),
    users: list(people),
    users1: list(marked),
    roles: list(groups),
    role: isForRole(item) ? item.SENDTO_ID : '',
  };
}

/** Whom a reminder reaches: the present receiver. */
export const hastened = (item: FlowRow): FlowRow => ({
  SENDTO_ID: isForRole(item) ? item.SENDTO_ID : `${item.SENDTO_ID}:UserId`,
  RoleID: item.SendToIDs ?? '',
});

export const fileNames = (attachments: unknown): string[] => `${attachments ?? ''}`.split(';').filter(Boolean);

/** File names as an item holds them. */
export const attachmentsText = (names: readonly string[]): string => each(names);
