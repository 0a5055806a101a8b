// Whom an action goes to, and the files that go with it.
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

/** The chosen users and roles in one line, as the user sees them: "Ann(a1);Sales(s1)". */
export function chosenText(users: readonly Person[], roles: readonly Role[]): string {
  const names = users.map(({ USERID, USERNAME }) => `${USERNAME ?? ''}(${USERID})`);
  const groups = roles.map(({ GROUPID, GROUPNAME }) => `${GROUPNAME ?? ''}(${GROUPID})`);
  return `${names.join(';')}${names.length ? ';' : ''}${groups.join(';')}`;
}

export const fileNames = (attachments: unknown): string[] => `${attachments ?? ''}`.split(';').filter(Boolean);

/** A list in a text, in which each name is followed by a ";". */
export const eachEnded = (names: readonly string[]): string => names.map((name) => `${name};`).join('');
