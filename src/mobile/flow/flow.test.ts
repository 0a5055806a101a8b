/*
 * Checks, without a page or a server, what each action sends and what a list entry shows or hides.
 * One sample item and one set of entered values run through `actionFields` for every action, and
 * the result is compared by name, order and value. The tables after that cover the quoting of
 * keys, the entries a menu hides, status texts and which items can be taken back.
 */
import { expect, it } from 'vitest';
import type { FlowRow } from '../../data/workflow/item';
import { hiddenEntries, isRetakable, shownIn } from './entries';
import { type Active, actionFields } from './fields';

/**
 * OTHER belongs to no action, so it must never turn up in the fields. The quotes in
 * FORM_PRESENTATION are doubled once more, as stored: `''O''''Brien''` stands for `'O''Brien'`.
 */
const item: FlowRow = {
  LISTID: 'L1',
  FLOWPATH: 'P1',
  FLOWFILENAME: 'Leave.xoml',
  PROVIDER_NAME: 'sStaff.LEAVES',
  FORM_PRESENTATION: "NAME=''O''''Brien'';NO=7",
  FORM_KEYS: 'NAME;NO;',
  STATUS: 'N',
  SENDTO_ID: 'demo',
  D_STEP_ID: 'S1',
  MULTISTEPRETURN: '1',
  ATTACHMENTS: 'old.jpg;',
  OTHER: 'x',
};
/**
 * ATTACHMENTS is in the item too. The entered value has to win, so `new.jpg;` is expected and
 * `old.jpg;` never.
 */
const entered = {
  users: 'U:anna;',
  users1: 'anna:UserId;',
  roles: 'SALES',
  important: true,
  urgent: false,
  ATTACHMENTS: 'new.jpg;',
  returnstep: 'S0',
  returnsteptext: 'First',
  suggest: 'Well',
};

/**
 * The item's values in the order of `keys`, with the quotes halved.
 */
const plain = "sStaff.LEAVES NAME='O''Brien';NO=7 P1 N demo NAME;NO;";
/**
 * Plus, Notify and Hasten send the same item in another order and leave the doubled quotes alone.
 */
const stored = "L1 sStaff.LEAVES NAME;NO; NAME=''O''''Brien'';NO=7 P1 N demo Well";
const marks = 'true false new.jpg;';
const keys = 'PROVIDER_NAME FORM_PRESENTATION FLOWPATH STATUS SENDTO_ID FORM_KEYS';
const asStored = 'LISTID PROVIDER_NAME FORM_KEYS FORM_PRESENTATION FLOWPATH STATUS SENDTO_ID suggest';

// The names are written out again here, so a field added, dropped or moved in `fields.ts` fails
// its row. Preview, for one, takes the two marks but no ATTACHMENTS.
it.each([
  ['Pause', `FLOWFILENAME ${keys}`, `Leave.xoml ${plain}`],
  ['Retake', 'LISTID D_STEP_ID', 'L1 S1'],
  ['FlowDelete', `LISTID ${keys}`, `L1 ${plain}`],
  ['Reject', `LISTID ${keys}`, `L1 ${plain}`],
  ['Submit', `roles important urgent ATTACHMENTS FLOWFILENAME ${keys} suggest`, `SALES ${marks} Leave.xoml ${plain} Well`],
  ['Approve', `roles important urgent ATTACHMENTS LISTID ${keys} suggest`, `SALES ${marks} L1 ${plain} Well`],
  ['Preview', `roles important urgent LISTID FLOWFILENAME ${keys} suggest`, `SALES true false L1 Leave.xoml ${plain} Well`],
  [
    'Return',
    `roles returnstep returnsteptext important urgent ATTACHMENTS LISTID ${keys} MULTISTEPRETURN suggest`,
    `SALES S0 First ${marks} L1 ${plain} 1 Well`,
  ],
  ['Plus', `users users1 roles ${asStored}`, `U:anna; anna:UserId; SALES ${stored}`],
  ['Notify', `users users1 roles ${asStored}`, `U:anna; anna:UserId; SALES ${stored}`],
  ['Hasten', asStored, stored],
])('%s sends %s', (active, names, values) => {
  const fields = actionFields(active as Active, item, entered);
  expect(fields.slice(0, 2)).toEqual([
    ['type', 'Workflow'],
    ['active', active],
  ]);
  expect(fields.slice(2).map(([name]) => name)).toEqual(names.split(' '));
  // Joining turns a missing value into nothing between two spaces, so a field without its value
  // still breaks the comparison.
  expect(
    fields
      .slice(2)
      .map(([, value]) => value)
      .join(' '),
  ).toBe(values);
});

// Quotes are halved only where the value is wrapped in doubled ones: `''x''` becomes `'x'`, while
// `'O''Brien'` is already plain and stays. Percent signs are not decoded, and null goes out as
// empty text.
it.each([
  ["A='O''Brien'", "A='O''Brien'"],
  ["A=''x''", "A='x'"],
  ["A='x%41'", "A='x%41'"],
  ["A=''x'' or 1=1", "A='x' or 1=1"],
  [null, ''],
])('the keys %s go out as %s', (FORM_PRESENTATION, sent) => {
  const fields = Object.fromEntries(actionFields('Reject', { FORM_PRESENTATION: FORM_PRESENTATION as string }));
  expect(fields.FORM_PRESENTATION).toBe(sent);
});

// PLUSROLES must be exactly empty: null means unknown and hides approve and return just as `A;`
// does. Mode 0 or status NP hides return alone.
it.each([
  [{ PLUSROLES: '', FLNAVIGATOR_MODE: '1', STATUS: 'N' }, 'retake'],
  [{ PLUSROLES: '', FLNAVIGATOR_MODE: '0', STATUS: 'NR' }, 'return retake'],
  [{ PLUSROLES: '', FLNAVIGATOR_MODE: '1', STATUS: 'NP' }, 'return retake'],
  [{ PLUSROLES: 'A;', FLNAVIGATOR_MODE: '1', STATUS: 'N' }, 'approve return retake'],
  [{ PLUSROLES: null, FLNAVIGATOR_MODE: '1', STATUS: 'N' }, 'approve return retake'],
  [{ PLUSROLES: '', FLNAVIGATOR_MODE: '1', STATUS: 'NF', S_USER_ID: 'demo' }, ''],
])('the menu of %j hides "%s"', (row, hidden) => {
  expect(hiddenEntries(row, (one) => isRetakable(one, 'demo')).join(' ')).toBe(hidden);
});

// Two codes share one text. A status without a code is shown as it came, and null as nothing.
it.each([
  ['NR', 'Zurück'],
  ['Return', 'Zurück'],
  ['退回', '退回'],
  [null, ''],
])('an item of status %s shows "%s"', (STATUS, shown) => {
  expect(shownIn('STATUS', { STATUS } as FlowRow, { ReturnText: 'Zurück' })).toBe(shown);
});

// The user is the item's own sender in each row, so the status alone decides.
it.each(['NR', 'A', 'Return', 'Plus', '退回', '加簽', '加签'])('an item of status %s is not taken back', (STATUS) => {
  expect(isRetakable({ STATUS, S_USER_ID: 'demo' }, 'demo')).toBe(false);
});
// An empty user ends the check before the item is looked at.
it('neither is one while nobody is known to be logged on', () => expect(isRetakable({ STATUS: 'N' }, '')).toBe(false));
