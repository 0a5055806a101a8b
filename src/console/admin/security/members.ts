// Who is in a group, who finds an entry in the menu, and which roles belong to a part of the organisation.
import $ from 'jquery';
import type { DatasetResult, Row } from '../../../data/records';
import { call } from '../../../kit/desktop/control';
import { listIn, type Membership, openMembers, saveMembers, showMembers } from '../membership';
import { selectedIn } from '../tree';

type Part = JQuery | Element | string;
/**
 * The cast only satisfies the typings; at run time $ takes a jQuery object, an element or a
 * selector alike.
 */
const found = (part: Part): JQuery => $(part as string);
/**
 * Returns a function, so the grid is looked up when the reload runs and not while this module
 * loads.
 */
const reload = (grid: string) => (): void => call('datagrid', $(grid), 'reload');

const group = (): Row | undefined => call('datagrid', $('#gridGroup'), 'getSelected');

const groupUsers: Membership = {
  key: 'GROUPID',
  master: group,
  // Undefined while no group is selected, as is the master row.
  name: () => group()?.GROUPNAME,
  saved: reload('#gridGroupUser'),
};

const menuGroups: Membership = {
  key: 'MENUID',
  // The row of a tree entry is held in the attributes of its node, so that is the master here, not
  // the node.
  master: () => selectedIn($('#treeMN'))?.attributes,
  name: () => selectedIn($('#treeMN'))?.text,
};

const orgRoles: Membership = {
  key: 'ORG_NO',
  master: () => selectedIn($('#treeOrg'))?.attributes,
  name: () => selectedIn($('#treeOrg'))?.text,
  // Read at each call, so the kind is the one that stands in the box at that moment.
  more: () => ({ ORG_KIND: call('combobox', $('#comboOrgKind'), 'getValue') }),
  saved: reload('#gridOrgRole'),
};

/** The handlers of a list whose dialog and grid have IDs of their own. */
const at = (use: Membership, dialog: string, list: string) => ({
  open: (): void => openMembers(use, $(dialog), $(list)),
  // A method and not an arrow function, because the grid that was loaded comes in as this.
  show(this: JQuery, answer: DatasetResult): void {
    showMembers(use, $(this), answer);
  },
  save: (): void => saveMembers(use, $(dialog), $(list)),
});

const users = at(groupUsers, '#dialogUserGroup', '#gridUserGroup');
const roles = at(orgRoles, '#dialogRoleOrg', '#gridRoleOrg');

export const members = {
  openUserForm: users.open,
  onUserGridLoadSuccess: users.show,
  saveUserForm: users.save,

  // Here the caller names the dialog, and the list is looked up inside it; the other two dialogs
  // have fixed IDs.
  openAccessForm: (dialog: Part): void => openMembers(menuGroups, found(dialog), listIn(found(dialog))),
  onAccessGridLoadSuccess(this: JQuery, answer: DatasetResult): void {
    showMembers(menuGroups, $(this), answer);
  },
  saveAccessForm: (dialog: Part): void => saveMembers(menuGroups, found(dialog), listIn(found(dialog))),

  openRoleForm: roles.open,
  onRoleGridLoadSuccess: roles.show,
  saveRoleForm: roles.save,
};
