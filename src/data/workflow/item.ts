// Workflow items: one step of a running flow that waits for a user, or that the user has handled. Members as the server names them.
import type { Row } from '../records';

export interface FlowRow extends Row {
  LISTID?: string;
  FLOWPATH?: string;
  /** What the step waits for; see the string table, which has a text for each code. */
  STATUS?: string;
  /** Roles whose added approval is still open. */
  PLUSROLES?: string | null;
  /** "1" when further approvers may be added at this step. */
  PLUSAPPROVE?: string;
  /** "0" submit, "1" approve, "3" notice, "5" continue, "6" history, "7" added approval. */
  FLNAVIGATOR_MODE?: string;
  /** "Submit" counts as mode "0". */
  FLNAVMODE?: string;
  /** How the item's page opens its record: "1" a new one, "2" to edit, else to view. */
  NAVIGATOR_MODE?: string;
  /** "Insert" asks for a new one too. */
  NAVMODE?: string;
  SENDTO_ID?: string;
  /** "1" a role, "2" a user. */
  SENDTO_KIND?: string | number;
  SENDTO_NAME?: string;
  /** Who sent it. */
  S_USER_ID?: string;
  /** The keys of the item's record: "A='1';B='2'". */
  FORM_PRESENTATION?: string;
  FORM_PRESENT_CT?: string;
  /** File names, each followed by ";". */
  ATTACHMENTS?: string;
  Operation?: string;
}

export type Action = 'pause' | 'plus' | 'notify' | 'delete' | 'comment' | 'reject' | 'submit' | 'approve' | 'return';

const asText = (value: unknown): string => `${value ?? ''}`;
export const isEmpty = (value: unknown): boolean => asText(value) === '';

/** Whether the item waits for a user, not for a role. */
export const isForUser = ({ SENDTO_KIND }: FlowRow): boolean => asText(SENDTO_KIND) === '2';
export const isForRole = ({ SENDTO_KIND }: FlowRow): boolean => asText(SENDTO_KIND) === '1';

export const modeOf = ({ FLNAVIGATOR_MODE, FLNAVMODE }: FlowRow): string => (FLNAVMODE === 'Submit' ? '0' : asText(FLNAVIGATOR_MODE));

/** Whether a page that was opened with these parameters has an item to act on. */
export const hasActions = ({ FLNAVIGATOR_MODE, FLNAVMODE }: FlowRow): boolean => !!FLNAVIGATOR_MODE || FLNAVMODE === 'Submit';

/** A draft, or an item that has come back: it is sent on as an approval. */
export const isSentAgain = ({ STATUS }: FlowRow): boolean => ['NR', 'NF', 'NP'].includes(asText(STATUS));
/** An added approval. */
const isPlus = ({ STATUS }: FlowRow): boolean => ['A', 'AA'].includes(asText(STATUS));

/** What may be done with an item, by its mode; "other" stands for those that the table doesn't name. */
export type ActionTable = Record<string, (item: FlowRow) => Action[]>;

const decide = (...actions: Action[]): Action[] => [...actions, 'notify', 'comment'];
const withPlus = (may: boolean, ...actions: Action[]): Action[] => [...decide(...actions), ...(may ? (['plus'] as const) : [])];
const waits = ({ PLUSROLES }: FlowRow): boolean => !isEmpty(PLUSROLES);
const mayAdd = ({ PLUSAPPROVE }: FlowRow): boolean => asText(PLUSAPPROVE) === '1';

const flowActions: ActionTable = {
  0: (item) => (isSentAgain(item) ? ['submit', 'comment', 'reject'] : ['pause', 'submit']),
  1: (item) => (waits(item) ? decide() : withPlus(mayAdd(item), 'approve', 'return')),
  3: () => ['notify', 'delete', 'comment'],
  5(item) {
    const status = asText(item.STATUS);
    if (waits(item)) return decide();
    if (status === 'NR') return decide('return');
    return status === 'N' || status === 'AA' ? withPlus(mayAdd(item), 'approve') : [];
  },
  6: () => ['comment'],
  7: ({ STATUS }) => withPlus(asText(STATUS) === 'AA', 'approve', 'return'),
};

/** What may be done with an item on its form. A family whose server sees it otherwise brings its own table. */
export function visibleActions(item: FlowRow, table: ActionTable = flowActions): Action[] {
  const mode = modeOf(item);
  return (Object.prototype.hasOwnProperty.call(table, mode) ? table[mode] : table.other)?.(item) ?? [];
}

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
  // An approval that was added for a user is his own: no role goes with it.
  if (action === 'approve' && isForUser(item) && (isPlus(item) || item.STATUS === 'Plus')) sent.roles = '';
  if (action === 'delete') sent.SendToIDs = item.SENDTO_ID;
  return sent;
}

/** Whether the user may take back an item of the history: only his own, while nobody has added approvers or sent it back. */
export const mayRetake = (item: FlowRow, user: string, { keeps }: Pick<FlowWords, 'keeps'> = flowWords): boolean =>
  !keeps.includes(asText(item.STATUS)) && isEmpty(item.PLUSROLES) && asText(item.S_USER_ID) === user;
