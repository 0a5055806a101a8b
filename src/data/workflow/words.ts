// What each workflow client sends for an action, in the words and notations of its server.
import { asText, isEmpty } from '../values';
import { type FlowRow, isForRole, isForUser, isPlus, isSentAgain } from './item';
import { eachEnded, type Person, type Role } from './receivers';

/** The words of one workflow client for what it asks of the server. */
export interface FlowWords {
  /** For the actions whose word does not hang on the item. */
  operations: Record<string, string>;
  /** What a submit is called for a draft or an item that has come back. */
  submitAgain: string;
  /** What an approval is called that was added. */
  approvePlus: string;
  /** Statuses of sent items that can't be taken back. */
  keeps: readonly string[];
  /** Members that go empty with an approval that was added for a user: it is his own, not one of his roles'. */
  emptied: readonly string[];
  /** The names of an item's files in one text. */
  files(names: readonly string[]): string;
  /** The members that carry whom a notice or an added approval goes to, by their IDs. */
  receivers(type: 'notify' | 'plus', item: FlowRow, users: readonly string[], roles: readonly string[]): FlowRow;
  /** The same for a reminder, which goes to the present receiver. */
  reminded(item: FlowRow): FlowRow;
}

export const flowWords: FlowWords = {
  operations: {
    submit: 'Submit',
    approve: 'Approve',
    return: 'Return',
    preview: 'Preview',
    pause: 'Pause',
    retake: 'Retake',
    hasten: 'Hasten',
    reject: 'Reject',
    delete: 'DeleteNotify',
    notify: 'Notify',
    plus: 'Plus',
  },
  submitAgain: 'Approve',
  approvePlus: 'Approve',
  keeps: ['NR', 'A', 'Return', 'Plus'],
  emptied: ['roles'],
  files: eachEnded,
  receivers(type, item, users, roles) {
    const marked = users.map((id) => `${id}:Userid`);
    const people = type === 'notify' ? marked : users.map((id) => `U:${id}`);
    const list = (entries: readonly string[]): string => eachEnded(entries) || ';';
    return {
      RoleID: roles.join(';'),
      SendToIDs: [...roles, ...people].join(';'),
      users: list(people),
      users1: list(marked),
      roles: list(roles),
      role: isForRole(item) ? item.SENDTO_ID : '',
    };
  },
  reminded: (item) => ({
    SENDTO_ID: isForRole(item) ? item.SENDTO_ID : `${item.SENDTO_ID}:UserId`,
    RoleID: item.SendToIDs ?? '',
  }),
};

/** The server's word for an action on an item. */
export function operationFor(action: string, item: FlowRow, words: FlowWords = flowWords): string {
  if (action === 'submit' && isSentAgain(item)) return words.submitAgain;
  if (action === 'approve' && isPlus(item)) return words.approvePlus;
  if (action === 'return' && isPlus(item)) return 'PlusReturnToSender';
  if (action === 'return' && item.ReturnToStep) return 'ReturnToStep';
  return words.operations[action];
}

/** An item as an action sends it: the operation, and what the action itself decides. */
export function itemFor(action: string, item: FlowRow, words: FlowWords = flowWords): FlowRow {
  const sent: FlowRow = { ...item, Operation: operationFor(action, item, words) };
  if (action === 'approve' && isForUser(item) && (isPlus(item) || item.STATUS === 'Plus'))
    for (const name of words.emptied) sent[name] = '';
  if (action === 'delete') sent.SendToIDs = item.SENDTO_ID;
  return sent;
}

/** What a notice or an added approval carries; nothing when nobody was chosen. */
export const receiversOf = (
  type: 'notify' | 'plus',
  item: FlowRow,
  users: readonly Person[],
  roles: readonly Role[],
  words: FlowWords = flowWords,
): FlowRow | undefined => {
  const [people, groups] = [users.map(({ USERID }) => USERID), roles.map(({ GROUPID }) => GROUPID)];
  return people.length || groups.length ? words.receivers(type, item, people, groups) : undefined;
};

/** Whether the user may take back an item of the history: only his own, while nobody has added approvers or sent it back. */
export const mayRetake = (item: FlowRow, user: string, { keeps }: Pick<FlowWords, 'keeps'> = flowWords): boolean =>
  !keeps.includes(asText(item.STATUS)) && isEmpty(item.PLUSROLES) && asText(item.S_USER_ID) === user;
