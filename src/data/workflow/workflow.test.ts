/*
 * Checks the rules for workflow items from end to end: which actions and commands an item offers,
 * which operation and receivers are sent for it, and how its page opens. Items are written as
 * short texts that `item` turns into rows, so that a table line reads as a case. Where the two
 * clients differ, the same item goes through `flowWords` and `desktopWords`, and the expected pair
 * stands in that order. The last test covers the texts of conditions.
 */
import { describe, expect, it } from 'vitest';
import { desktopWords } from '../../desktop/workflow/words';
import { flowCondition, presentationOf, presentationText } from '../conditions';
import { type FlowRow, visibleActions } from './item';
import { commandsFor, openedItem } from './lists';
import { openingStatus } from './opening';
import { chosenText, fileNames, rolesFor } from './receivers';
import { flowWords, itemFor, mayRetake, receiversOf } from './words';

/** "mode 5, N, plus roles, may add": an item in few words. */
const item = (text: string): FlowRow =>
  Object.assign(
    {},
    ...text.split(', ').map((word) => {
      // Without a match the empty array leaves `mode` undefined. "mode 0" still counts, because
      // the captured "0" is a string and therefore truthy.
      const [, mode] = /^mode (\d)$/.exec(word) ?? [];
      if (mode) return { FLNAVIGATOR_MODE: mode };
      if (word === 'waits') return { PLUSROLES: 'R1' };
      if (word === 'may add') return { PLUSAPPROVE: '1' };
      if (word === 'starts') return { FLNAVMODE: 'Submit' };
      if (word === 'for a user') return { SENDTO_KIND: '2' };
      // A number here and a text for a user: the kind has to be understood in both notations.
      if (word === 'for a role') return { SENDTO_KIND: 1 };
      if (word === 'to a step') return { ReturnToStep: 'S1' };
      // Whatever is no keyword is a status, so a new keyword needs its line above this one. Of two
      // statuses in one text the later wins.
      return { STATUS: word };
    }),
  );

// The expected text fixes the order of the actions too, and an empty one means that none is
// offered. Waiting outweighs the right to add: "mode 1, waits, may add" has no plus, while "mode
// 1, may add" has it.
describe('what may be done with an item on its form', () => {
  it.each([
    ['mode 0, NR', 'submit comment reject'],
    ['mode 0, NP', 'submit comment reject'],
    ['mode 0, N', 'pause submit'],
    ['starts', 'pause submit'],
    ['starts, mode 1, NF', 'submit comment reject'],
    ['mode 1, waits, may add', 'notify comment'],
    ['mode 1, may add', 'approve return notify comment plus'],
    ['mode 1, N', 'approve return notify comment'],
    ['mode 3, F', 'notify delete comment'],
    ['mode 5, N, waits', 'notify comment'],
    ['mode 5, N, may add', 'approve notify comment plus'],
    ['mode 5, AA', 'approve notify comment'],
    ['mode 5, NR, may add', 'return notify comment'],
    ['mode 5, A', ''],
    ['mode 6, N', 'comment'],
    ['mode 7, AA', 'approve return notify comment plus'],
    ['mode 7, A, may add', 'approve return notify comment'],
    ['N', ''],
  ])('%s: %s', (words, actions) => expect(visibleActions(item(words)).join(' ')).toBe(actions));
});

// For an approval of an added item only the desktop column tells the branches apart, since the
// framed client says "Approve" either way. "AA, to a step" shows the order in `operationFor`: the
// added approval is asked about before the step to return to.
describe('the operation that an action sends, on framed pages and on desktop pages', () => {
  it.each([
    ['submit', 'NR', 'Approve', 'Approve'],
    ['submit', 'NF', 'Approve', 'Approve'],
    ['submit', 'NP', 'Approve', 'Approve'],
    ['submit', 'N', 'Submit', 'Submit'],
    ['approve', 'N', 'Approve', 'Approve'],
    ['approve', 'A', 'Approve', 'PlusReturn'],
    ['approve', 'AA', 'Approve', 'PlusReturn'],
    ['return', 'AA, to a step', 'PlusReturnToSender', 'PlusReturnToSender'],
    ['return', 'N, to a step', 'ReturnToStep', 'ReturnToStep'],
    ['return', 'N', 'Return', 'Return'],
    ['delete', 'F', 'DeleteNotify', 'DeleteNotify'],
    ['hasten', 'N', 'Hasten', 'Notify'],
    ['notify', 'N', 'Notify', 'Notify'],
    ['plus', 'N', 'Plus', 'PlusApprove'],
    ['reject', 'NR', 'Reject', 'Reject'],
  ])('%s on %s: %s, %s', (action, words, framed, desktop) => {
    const sent = [flowWords, desktopWords].map((own) => itemFor(action, item(words), own).Operation);
    expect(sent).toEqual([framed, desktop]);
  });

  // Roles are emptied only when the item is for a user and is an added approval or has the status
  // "Plus". The framed words list `roles` in `emptied`; the desktop keeps "R2" in every case.
  it.each([
    ['A, for a user', '', 'R2'],
    ['Plus, for a user', '', 'R2'],
    ['A, for a role', 'R2', 'R2'],
    ['N, for a user', 'R2', 'R2'],
  ])('an approval of %s goes with the role "%s", "%s"', (words, framed, desktop) => {
    const sent = [flowWords, desktopWords].map((own) => itemFor('approve', { ...item(words), roles: 'R2' }, own).roles);
    expect(sent).toEqual([framed, desktop]);
  });
});

// The clients differ by their `keeps`: the framed one holds back "Return" and "Plus" but not "AA",
// the desktop the other way round. "N, waits" fails for its PLUSROLES, whatever the status.
describe('only the sender takes an item back, and only while nobody else is at it', () => {
  it.each([
    ['N', 'ann', true, true],
    ['N', 'bob', false, false],
    ['N, waits', 'ann', false, false],
    ['NR', 'ann', false, false],
    ['A', 'ann', false, false],
    ['AA', 'ann', true, false],
    ['Return', 'ann', false, true],
    ['Plus', 'ann', false, true],
  ])('%s, sent by ann, taken back by %s: %s, %s', (words, user, framed, desktop) => {
    const sent = { ...item(words), S_USER_ID: 'ann' };
    expect([flowWords, desktopWords].map((own) => mayRetake(sent, user, own))).toEqual([framed, desktop]);
  });
});

it.each([
  ['todo', 'mode 1', 'open approve return'],
  ['todo', 'mode 5', 'open approve'],
  ['todo', 'mode 1, waits', 'open'],
  ['history', 'N', 'open retake hasten'],
  ['history', 'NR', 'open hasten'],
  ['end', 'Z', 'open'],
  ['notify', 'F', 'open deleteNotify'],
  ['delay', 'N', 'open transfer'],
  ['gdvHis', 'N', ''],
])('commands of a row in the list %s (%s): %s', (list, words, commands) => {
  const found = commandsFor(list, item(words), ({ STATUS }) => STATUS !== 'NR');
  expect(found.map(({ command }) => command).join(' ')).toBe(commands);
});

it('an opened item knows its list and its own parameters', () => {
  const row = { LISTID: 'L1', FLNAVIGATOR_MODE: '1', PARAMETERS: 'A=1&&B=2=3&C&D=x' };
  // Of the parameters only A and D arrive: the empty piece, "B=2=3" and "C" are dropped, and so is
  // PARAMETERS itself.
  expect(openedItem(row, 'todo')).toEqual({ LISTID: 'L1', FLNAVIGATOR_MODE: '1', openStatus: 'todo', A: '1', D: 'x' });
  expect(openedItem({ ...row, PARAMETERS: null }, 'delay').FLNAVIGATOR_MODE).toBe('6');
  // The item's own parameters are applied after the mode "6" that the list sets, so they win.
  expect(openedItem({ PARAMETERS: 'FLNAVIGATOR_MODE=1' }, 'end').FLNAVIGATOR_MODE).toBe('1');
});

// The order of the questions matters: mode "6" beats everything, then "2" beats NAVMODE "Insert",
// which counts only after both.
it.each([
  [{ NAVIGATOR_MODE: '1' }, 'inserted'],
  [{ NAVIGATOR_MODE: '2', NAVMODE: 'Insert' }, 'updated'],
  [{ NAVIGATOR_MODE: '0', NAVMODE: 'Insert' }, 'inserted'],
  [{ NAVIGATOR_MODE: '0' }, 'view'],
  [{ NAVIGATOR_MODE: '2', FLNAVIGATOR_MODE: '6' }, 'view'],
  [{}, 'view'],
])('the page of %j opens its record as "%s"', (row, status) => expect(openingStatus(row)).toBe(status));

describe('receivers', () => {
  const [ann, bob] = [{ USERID: 'a1', USERNAME: 'Ann' }, { USERID: 'b2' }];
  const sales = { GROUPID: 's1', GROUPNAME: 'Sales' };
  it('of a notice, and of an added approval', () => {
    // Roles come before users in SendToIDs. The role that the item waits for goes into `role` and
    // is not mixed with the chosen ones.
    expect(receiversOf('notify', { SENDTO_KIND: '1', SENDTO_ID: 'R' }, [ann, bob], [sales])).toEqual({
      RoleID: 's1',
      SendToIDs: 's1;a1:Userid;b2:Userid',
      users: 'a1:Userid;b2:Userid;',
      users1: 'a1:Userid;b2:Userid;',
      roles: 's1;',
      role: 'R',
    });
    // An added approval marks users with "U:" in front, but `users1` keeps the marking of a
    // notice. Without roles the list is a lone ";", while RoleID is empty.
    expect(receiversOf('plus', { SENDTO_KIND: '2', SENDTO_ID: 'x' }, [ann], [])).toEqual({
      RoleID: '',
      SendToIDs: 'U:a1',
      users: 'U:a1;',
      users1: 'a1:Userid;',
      roles: ';',
      role: '',
    });
    expect(receiversOf('plus', {}, [], [])).toBeUndefined();
  });
  it('on desktop pages', () => {
    const sent = (type: 'notify' | 'plus') => receiversOf(type, {}, [ann, bob], [sales], desktopWords);
    expect(sent('notify')).toEqual({ RoleID: 's1', SendToIDs: 's1;a1:userid;b2:userid' });
    expect(sent('plus')).toEqual(sent('notify'));
    expect(receiversOf('notify', {}, [], [], desktopWords)).toBeUndefined();
  });
  it('an item that waits for a role keeps it, also when the user has it no longer', () => {
    // The user has only the role Sales, so a further name in the result was added by `rolesFor`.
    // An empty SENDTO_NAME falls back to the ID, giving "b9".
    const named = (row: FlowRow) => rolesFor(row, [{ ...sales }]).map(({ GROUPNAME }) => GROUPNAME);
    const waiting = { SENDTO_KIND: '1', SENDTO_ID: 'b9', SENDTO_NAME: 'Board' };
    expect([named(waiting), named({ ...waiting, SENDTO_NAME: '' }), named({ ...waiting, SENDTO_ID: 's1' })]).toEqual([
      ['Sales', 'Board'],
      ['Sales', 'b9'],
      ['Sales'],
    ]);
    // SENDTO_ID names a user here and must not turn up as a role.
    expect(named({ SENDTO_KIND: '2', SENDTO_ID: 'ann' })).toEqual(['Sales']);
  });
  it('as the user sees them', () => {
    // The ";" after the users stays even when no role follows.
    expect([chosenText([ann], [sales]), chosenText([ann], []), chosenText([], [sales])]).toEqual([
      'Ann(a1);Sales(s1)',
      'Ann(a1);',
      'Sales(s1)',
    ]);
  });
  it('of a reminder', () => {
    const toUser = { SENDTO_KIND: '2', SENDTO_ID: 'u' };
    const toRole = { SENDTO_KIND: 1, SENDTO_ID: 'r', SendToIDs: 'x' };
    // `map` takes the functions off their objects, so `reminded` has to work without `this`.
    expect([toUser, toRole].map(flowWords.reminded)).toEqual([
      { SENDTO_ID: 'u:UserId', RoleID: '' },
      { SENDTO_ID: 'r', RoleID: 'x' },
    ]);
    expect([toUser, toRole].map(desktopWords.reminded)).toEqual([
      { SendToIDs: 'u:userid', RoleID: 'u:userid' },
      { SendToIDs: 'r', RoleID: 'r' },
    ]);
  });
  it('file names are a list in a text', () => {
    expect(fileNames('a.pdf;;b.doc;')).toEqual(['a.pdf', 'b.doc']);
    // The framed client ends each name with ";", the desktop puts it only between them. No files
    // give an empty text in both.
    expect([flowWords, desktopWords].map(({ files }) => [files(['a.pdf', 'b.doc']), files([])])).toEqual([
      ['a.pdf;b.doc;', ''],
      ['a.pdf;b.doc', ''],
    ]);
  });
});

it('conditions keep quotes and semicolons inside values', () => {
  const keys = presentationOf(['A', 'B'], { A: "x'y;z", B: 2 });
  // Quotes are doubled inside a value, and the semicolon there must not be taken for the one
  // between two keys. The number 2 is quoted like a text.
  expect(keys).toBe("A='x''y;z';B='2'");
  expect(presentationText(keys)).toBe("A='x''y;z' and B='2'");
  const name = ['USERID', 'USERNAME'].map((column) => ['contains', column, "O'B"] as const);
  expect(flowCondition(name, 'OR')).toBe("(USERID like '%O''B%' OR USERNAME like '%O''B%')");
  expect(flowCondition([['is', 'FLOW_DESC', "It's 50%27 off"]])).toBe("FLOW_DESC='It''s 50%2527 off'"); // the server decodes it once more
  // A search for an empty text sets no condition, so it leaves no stray AND behind.
  expect(
    flowCondition([
      ['contains', 'A', ''],
      ['from', 'D', '2026-03-01'],
      ['to', 'D', '2026-03-02'],
    ]),
  ).toBe("D>='2026-03-01' AND D<='2026-03-02'");
});
