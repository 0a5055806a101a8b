// People and what they may do: the rows behind the administration's grids, trees and lists of members.
import { randomUUID } from 'node:crypto';
import type { Command } from '../data/commands.ts';
import { item } from '../data/menus.ts';
import type { Row } from '../database.ts';
import { type ChangeSet, Dataset, readChangeSets } from '../dataset.ts';
import { numberOf } from '../handlers/call.ts';
import { itemsCondition } from '../handlers/mainEndpoint.ts';
import { hashPassword } from '../passwords.ts';
import { Refusal, wrongRequest } from '../refusal.ts';
import type { DesignCall, Modes } from './call.ts';
import { pageNamed } from './definitions.ts';
import { changeUsers, forgetUser } from './editing.ts';
import { forgetMember, linksNamed, readMembers, saveMembers } from './links.ts';
import { captionColumn, type Entry, entriesOf, keepEntry } from './menuEntries.ts';
import { leavePage, removeEntry } from './newPages.ts';

/**
 * Answers the administration's requests to load and save. The command in the request, or the table
 * of a change set, picks one of three ways: lists of members, the menu, or a few commands that are
 * read and saved through a Dataset. Menu and organisation come back as trees. When saving, each
 * change set is handled by itself, with rules of its own for menu entries, users, agents and the
 * organisation, and deleted records are then taken out of the lists of members.
 */
const MODULE = 'Administration';

/** For developers alone, so they stand apart from those that pages can name. */
const commands: Command[] = [
  {
    ...{ module: MODULE, command: 'USERS', table: 'USERS', keys: ['USERID'] },
    columns: ['USERID', 'USERNAME', 'EMAIL', 'ROLE', 'USERTYPE', 'EXPIRYDATE', 'LASTDATE', 'LASTTIME'],
  },
  { module: MODULE, command: 'GROUPS', table: 'ROLES', keys: ['GROUPID'] },
  {
    ...{ module: MODULE, command: 'AGENTS', table: 'ROLE_AGENTS', keys: ['ROLE_ID', 'AGENT', 'FLOW_DESC'] },
    parent: { command: 'GROUPS', on: [['GROUPID', 'ROLE_ID']] },
  },
  { module: MODULE, command: 'ORGANISATION', table: 'ORGANISATION', keys: ['ORG_NO'], numbered: true },
];

/**
 * It knows just the commands above, but shares data and locks with the rest of the server, so a
 * record locked elsewhere is seen as locked here.
 */
const datasetOf = ({ world }: DesignCall): Dataset => new Dataset(world.data, world.locks, commands);

/**
 * Only names from the list above are let through; the request can't bring a table of its own.
 */
function commandSent({ fields }: DesignCall): Command {
  const command = commands.find((one) => one.command === fields.get('command'));
  if (!command) throw wrongRequest(`The administration has no command "${fields.get('command')}".`);
  return command;
}

/**
 * A node as the tree on the page takes it: closed marks one whose inner nodes are not open yet,
 * and attributes carries the whole record.
 */
interface TreeNode {
  id: unknown;
  text: string;
  iconCls: string;
  state?: 'closed';
  attributes: object;
  children?: TreeNode[];
}

/** Records as a tree. One whose parent is gone stands at the top, where it can be found. */
function treeOf<T extends object>(all: readonly T[], key: keyof T, parent: keyof T, looks: (one: T) => Partial<TreeNode>): TreeNode[] {
  // Goes down from the given records, comparing parent and key as text, so a missing parent counts
  // as ''.
  const below = (records: readonly T[]): TreeNode[] =>
    records.map((attributes) => {
      const children = below(all.filter((one) => `${one[parent] ?? ''}` === `${attributes[key]}`));
      // Spread last, so that it overrules the closed state that looks may have given to a record
      // without children.
      const branch = children.length ? { children } : { state: undefined }; // nothing is left to be read
      return { id: attributes[key], text: '', iconCls: '', ...looks(attributes), attributes, ...branch };
    });
  // With A at the top, B below A and C below a missing X, the result is A with B inside, and C
  // beside A. Records in a ring all have a parent, so none of them would start a branch; that is
  // why saving refuses loops.
  return below(all.filter((one) => !all.some((other) => `${other[key]}` === `${one[parent] ?? ''}`)));
}

/**
 * An entry without a caption in the reader's language borrows the first one that is filled.
 */
function menuNodes({ world, solution, request }: DesignCall): TreeNode[] {
  const own = captionColumn(request);
  return treeOf(entriesOf(world, solution), 'MENUID', 'PARENT', (entry) => ({
    text: entry[own] || entry.CAPTION || entry.CAPTION0 || entry.CAPTION1 || entry.CAPTION2,
    iconCls: `icon-menu-${entry.IMAGEURL || (entry.FORM ? 'page' : 'folder')}`,
    state: 'closed',
  }));
}

function load(call: DesignCall): unknown {
  const { fields } = call;
  const links = linksNamed(fields.get('command'));
  // Members and menu come before commandSent, which would refuse their names.
  if (links) return readMembers(call, links);
  if (fields.get('command') === 'MENUS') return menuNodes(call);
  const command = commandSent(call);
  const result = datasetOf(call).read(command, {
    where: itemsCondition(call, command, fields.json('whereItems', []) ?? []),
    parent: command.parent && { command: command.parent.command, row: fields.json<Row>('parentRow', {}) },
    page: numberOf(fields.get('page')),
    rows: numberOf(fields.get('rows')),
  });
  if (command.command !== 'ORGANISATION') return result;
  // The tree is built from the rows just read, so a record whose parent a condition has left out
  // stands at the top.
  return treeOf(result.rows, 'ORG_NO', 'UPPER_ORG', ({ ORG_DESC }) => ({ text: `${ORG_DESC}`, iconCls: 'icon-menu-users' }));
}

/** A record that stood below itself would be in nobody's sight. */
function refuseLoop<T extends object>(all: readonly T[], key: keyof T, parent: keyof T): void {
  // The record directly above, or undefined at the top.
  const above = (one: T): T | undefined => all.find((other) => `${other[key]}` === `${one[parent] ?? ''}`);
  for (const one of all) {
    let next = above(one);
    // Without a ring, a climb among n records ends in fewer than n steps. Whoever still has
    // something above after that is going round: with A below B and B below A it never ends.
    for (let level = 0; next && level < all.length; level += 1) next = above(next);
    if (next) throw new Refusal('Nothing can stand below itself. Please open the page again: somebody else may have moved it, too.');
  }
}

/** An entry that opens a page has none below it, where nobody would find the page any more: what is put there stands beside it. */
function placeOf(entries: readonly Entry[], parent: string): string {
  // Climbs until it meets an entry without a page. What is dropped on page P in folder F thus
  // lands in F; a parent that isn't in the list is kept as given.
  const above = entries.find(({ MENUID }) => MENUID === parent);
  return above?.FORM ? placeOf(entries, above.PARENT) : parent;
}

/**
 * The fields of an entry, taken from an empty one. Whatever else a sent row carries is dropped
 * when saving.
 */
const columns = Object.keys(item('', ['', '', ''], {})) as (keyof Entry)[];

/** Changes entries of the menu. One that gets another page leads to a page of the console. */
function saveMenus({ world, solution }: DesignCall, set: ChangeSet): ChangeSet {
  // The menu as it was before this change set; all rows below are compared with it.
  const entries = entriesOf(world, solution);
  const going = set.deleted.map(({ MENUID }) => MENUID);
  // Entries that are deleted in the same change don't count, so a folder can go together with its
  // contents.
  const hasBelow = (id: unknown): boolean => entries.some(({ MENUID, PARENT }) => PARENT === id && !going.includes(MENUID));
  const keep = (row: Row): Row => {
    const former = entries.find(({ MENUID }) => MENUID === row.MENUID);
    // An id that isn't found means a deleted entry, which must not come back as a new one. A row
    // without an id is a new entry and gets a fresh one.
    if (row.MENUID && !former) throw new Refusal('This entry of the menu no longer exists.');
    // Sent values cover the stored ones, and columns that were not sent keep theirs.
    const merged: Row = { ...former, ...row, MENUID: former?.MENUID ?? randomUUID() };
    const entry = Object.fromEntries(columns.map((name) => [name, `${merged[name] ?? ''}`])) as unknown as Entry;
    entry.MODULETYPE ||= pageNamed(world, solution, 'semantic', entry.FORM) ? 'A' : 'B'; // the console names no kind for these
    // The former package belonged to the former page.
    if (entry.FORM !== (former?.FORM ?? '')) entry.PACKAGE = '';
    if (entry.FORM && !former?.FORM && hasBelow(entry.MENUID))
      throw new Refusal('Other entries stand below this one, so nobody would find its page. Please add an entry for the page.');
    // Uses the former entry, and so must run before the new one is kept.
    if (former && (entry.FORM !== former.FORM || entry.MODULETYPE !== former.MODULETYPE)) leavePage(world, solution, former);
    if (entry.PARENT !== former?.PARENT) entry.PARENT = placeOf(entries, entry.PARENT);
    // An entry that ends up as it was is not written again.
    if (columns.some((name) => entry[name] !== former?.[name])) keepEntry(world, solution, entry.MENUID, entry);
    return { ...entry };
  };
  // Checked before the transaction begins, so nothing has been removed yet when this refuses.
  if (going.some(hasBelow))
    throw new Refusal('Other entries stand below this one, which would be open to everybody. Please open the page again.');
  return world.data.transaction(() => {
    for (const id of going) removeEntry(world, solution, `${id}`);
    const saved = { ...set, inserted: set.inserted.map(keep), updated: set.updated.map(keep) };
    // Reads the menu anew, because two moves that are fine alone can make a ring together: A below
    // B and B below A. Inside the transaction a refusal still undoes them.
    refuseLoop(entriesOf(world, solution), 'MENUID', 'PARENT');
    return saved;
  });
}

/**
 * Parts of fixed width, the largest first, so comparing two such texts compares the moments:
 * 08:30:00 stands before 17:00:00.
 */
const readable = /^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/;

/** An agent acts from one moment to a later one. */
function refusePeriod({ START_DATE, START_TIME, END_DATE, END_TIME }: Row): void {
  const [start, end] = [`${START_DATE} ${START_TIME}`, `${END_DATE} ${END_TIME}`];
  // A missing part turns into the word undefined or null and fails here, too.
  if (!readable.test(start) || !readable.test(end)) throw new Refusal('Times are written as 08:30:00.');
  if (start >= end) throw new Refusal('An agent acts until a later time than he begins.');
}

function saveRows(call: DesignCall, set: ChangeSet): ChangeSet {
  const { data } = call.world;
  return data.transaction(() => {
    // One set goes in, so the first of the answer is the one that was saved.
    const [saved] = datasetOf(call).save(MODULE, [set], call.developer);
    // Both checks follow the saving, within its transaction: the loop shows only in the whole
    // table, and periods are read from the rows as saved.
    if (set.table === 'ORGANISATION') refuseLoop(data.all('SELECT * FROM ORGANISATION'), 'ORG_NO', 'UPPER_ORG');
    if (set.table === 'AGENTS') [...saved.inserted, ...saved.updated].forEach(refusePeriod);
    return saved;
  });
}

/** Passwords come apart from the rest: they are stored as hashes, and an empty one changes nothing. */
function saveUsers(call: DesignCall, set: ChangeSet): ChangeSet {
  const { world, developer } = call;
  const passwords = new Map<string, string>();
  const without = ({ PASSWORD, ...row }: Row): Row => {
    const user = { ...row, USERID: `${row.USERID ?? ''}`.trim().toLowerCase() }; // as it is looked for at the log-on
    // Kept under the tidied USERID, the same that is saved, so that the update below finds its
    // row.
    if (PASSWORD) passwords.set(user.USERID, `${PASSWORD}`);
    return user;
  };
  // Also fills the map of passwords, so it has to come before the check for new users.
  const [inserted, updated] = [set.inserted.map(without), set.updated.map(without)];
  if (inserted.some(({ USERID }) => !passwords.has(USERID as string))) throw new Refusal('A new user needs a password.');
  return changeUsers(call, () => {
    const [saved] = datasetOf(call).save(MODULE, [{ ...set, inserted, updated }], developer);
    for (const { USERID } of saved.deleted) forgetUser(world, `${USERID}`); // a new one may have got the name at once
    // After the rows are saved, since a new user must exist before the update can reach him.
    for (const [user, password] of passwords)
      world.data.run('UPDATE USERS SET PASSWORD = ? WHERE USERID = ?', [hashPassword(password), user]);
    return saved;
  });
}

/**
 * Lists of members are returned as they were sent; the other sets as they were saved.
 */
function saveSet(call: DesignCall, set: ChangeSet): ChangeSet {
  const links = linksNamed(set.table);
  if (links) saveMembers(call, links, set);
  if (links) return set;
  if (set.table === 'MENUS') return saveMenus(call, set);
  const saved = set.table === 'USERS' ? saveUsers(call, set) : saveRows(call, set);
  // Reads the request's command, not the set's table, so a request to save must carry both.
  const [key] = commandSent(call).keys;
  for (const row of saved.deleted) forgetMember(call.world, key, row[key]);
  return saved;
}

export const security: Modes = {
  load,
  // Sets are saved in the order in which they were sent.
  save: (call) => readChangeSets(call.fields.json('datas', []), 'table').map((set) => saveSet(call, set)),
  activateCloudUsers: ({ world }) => void world.data.run("UPDATE USERS SET USERTYPE = '' WHERE USERTYPE = 'V'"),
};
