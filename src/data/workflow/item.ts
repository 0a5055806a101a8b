// Workflow items: one step of a running flow that waits for a user, or that the user has handled. Members as the server names them.
import type { Row } from '../records';
import { asText, isEmpty } from '../values';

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

/** Whether the item waits for a user, not for a role. */
export const isForUser = ({ SENDTO_KIND }: FlowRow): boolean => asText(SENDTO_KIND) === '2';
export const isForRole = ({ SENDTO_KIND }: FlowRow): boolean => asText(SENDTO_KIND) === '1';

export const modeOf = ({ FLNAVIGATOR_MODE, FLNAVMODE }: FlowRow): string => (FLNAVMODE === 'Submit' ? '0' : asText(FLNAVIGATOR_MODE));

/** Whether a page that was opened with these parameters has an item to act on. */
export const hasActions = ({ FLNAVIGATOR_MODE, FLNAVMODE }: FlowRow): boolean => !!FLNAVIGATOR_MODE || FLNAVMODE === 'Submit';

/** A draft, or an item that has come back: it is sent on as an approval. */
export const isSentAgain = ({ STATUS }: FlowRow): boolean => ['NR', 'NF', 'NP'].includes(asText(STATUS));
/** An added approval. */
export const isPlus = ({ STATUS }: FlowRow): boolean => ['A', 'AA'].includes(asText(STATUS));

/** What may be done with an item, by its mode; "other" stands for those that the table doesn't name. */
export type ActionTable = Record<string, (item: FlowRow) => Action[]>;

/** Who decides may also notify others and comment. */
export const decide = (...actions: Action[]): Action[] => [...actions, 'notify', 'comment'];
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
