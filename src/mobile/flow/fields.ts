// What each action on a workflow item sends: these fields alone, in this order.
import { plainPresentation } from '../../data/conditions';
import type { FlowRow } from '../../data/workflow/item';

const KEYS = 'PROVIDER_NAME FORM_PRESENTATION FLOWPATH STATUS SENDTO_ID FORM_KEYS';
const MARKS = 'important urgent ATTACHMENTS';
const REMINDER = 'LISTID PROVIDER_NAME FORM_KEYS FORM_PRESENTATION FLOWPATH STATUS SENDTO_ID suggest';

const SENT = {
  Pause: `FLOWFILENAME ${KEYS}`,
  Retake: 'LISTID D_STEP_ID',
  FlowDelete: `LISTID ${KEYS}`,
  Reject: `LISTID ${KEYS}`,
  Submit: `roles ${MARKS} FLOWFILENAME ${KEYS} suggest`,
  Approve: `roles ${MARKS} LISTID ${KEYS} suggest`,
  Preview: `roles important urgent LISTID FLOWFILENAME ${KEYS} suggest`,
  Return: `roles returnstep returnsteptext ${MARKS} LISTID ${KEYS} MULTISTEPRETURN suggest`,
  Plus: `users users1 roles ${REMINDER}`,
  Notify: `users users1 roles ${REMINDER}`,
  Hasten: REMINDER,
};

/** The operation, as the server calls it. */
export type Active = keyof typeof SENT;

/** The item's keys go to these as they are stored. */
const AS_STORED: readonly Active[] = ['Plus', 'Notify', 'Hasten'];

/** What the user has entered on an action page; it goes before the item's own values. */
export type Entered = Record<string, string | boolean | undefined>;

export function actionFields(active: Active, item: FlowRow, entered: Entered = {}): [string, unknown][] {
  const stored = `${item.FORM_PRESENTATION ?? ''}`;
  const values: FlowRow = { ...item, ...entered, FORM_PRESENTATION: AS_STORED.includes(active) ? stored : plainPresentation(stored) };
  const fields = SENT[active].split(' ').map((name): [string, unknown] => [name, values[name]]);
  return [['type', 'Workflow'], ['active', active], ...fields];
}
