// The dialog in which roles and users are chosen who are told of an item, or asked for their approval as well.
import $ from 'jquery';
import type { Row } from '../../../data/records';
import { text } from '../../../data/texts';
import type { Person, Role } from '../../../data/workflow/receivers';
import { receiversOf } from '../../../data/workflow/words';
import { call, start } from '../../../kit/desktop/control';
import { keepTicked } from '../../../kit/desktop/keepTicked';
import { type DialogMembers, flow } from '../members';
import type { FlowItem } from '../types';
import { desktopWords } from '../words';
import { buttonsIn, caption, close, closeButton, finish, openFlowDialog, region, remarkBox, tell } from './builder';
import { column, LOOK } from './grids';
import { flowAddress } from './lists';

/**
 * Builds a dialog with two searchable grids, one of roles and one of users, whose ticked rows
 * become the receivers of a workflow item. Each grid asks the flow address for its own rows and
 * hands back a function that reads the ticks at the time of the press. The press merges both sets
 * into the item and sends it through the flow member named after the purpose. An answer that tell
 * does not accept leaves the dialog open, with ticks and remark as they were.
 */
type Purpose = Parameters<DialogMembers['showUserRoleDialog']>[1];

interface Kind {
  dataType: 'role' | 'user';
  id: string;
  name: string;
}
const ROLES: Kind = { dataType: 'role', id: 'GROUPID', name: 'GROUPNAME' };
const USERS: Kind = { dataType: 'user', id: 'USERID', name: 'USERNAME' };

function addSearch(grid: JQuery, { dataType }: Kind): void {
  const field = $('<input>').attr('aria-label', caption('query', dataType));
  const request = { mode: 'getFlowData', dataType };
  // An emptied box sends the request without a value, the same one with which the grid started, so
  // the full list comes back.
  const searcher = (value: string): void => call('datagrid', grid, 'load', { queryParams: value ? { ...request, value } : request });
  call('panel', call('datagrid', grid, 'getPanel'), 'head').append($('<span></span>').append(field));
  start('searchbox', field, { width: 120, prompt: caption('query', dataType), searcher });
}

function peopleGrid(kind: Kind): { part: JQuery; chosen(): Row[] } {
  const { dataType, id, name } = kind;
  const grid = $('<table></table>').attr('aria-label', caption(dataType));
  const part = $('<div></div>').append(grid);
  start('datagrid', grid, {
    ...LOOK,
    rownumbers: false,
    title: caption(dataType),
    showCheckbox: true,
    url: flowAddress(),
    queryParams: { mode: 'getFlowData', dataType },
    loadFilter: keepTicked(grid, id),
    columns: [column(id, 95, dataType, 'id'), column(name, 95, dataType, 'name')],
  });
  // Has to follow the start of the grid: the search box goes into the head of the panel that the
  // started grid provides.
  addSearch(grid, kind);
  return { part, chosen: () => call('datagrid', grid, 'getChecked') };
}

export function showUserRoleDialog(item: FlowItem, purpose: Purpose, sent?: () => void): void {
  const [roles, users] = [peopleGrid(ROLES), peopleGrid(USERS)];
  const remark = remarkBox().removeAttr('autofocus'); // first the receivers
  const send = (): void => {
    const receivers = receiversOf(purpose, item, users.chosen() as unknown as Person[], roles.chosen() as unknown as Role[], desktopWords);
    if (!receivers) {
      tell(dialog, { Status: 'Exception', Message: text('selectRoleUser') });
      return;
    }
    tell(dialog, { Status: 'Normal' });
    // Runs before the request goes out, so the caller learns that receivers were chosen, not that
    // the action succeeded.
    sent?.();
    // The purpose picks the member, so 'plus' calls flow.plusFlow. Receivers and remark are spread
    // last and win over fields of the same name in the item.
    flow[`${purpose}Flow`]({ ...item, ...receivers, Remark: `${remark.val()}` }, (result) => {
      if (!tell(dialog, result)) return;
      finish(dialog, buttonsIn(dialog).first());
      if (purpose !== 'plus') return;
      flow.hideToolItems(['approve', 'return']);
      flow.reloadGrid(['#gridTodo']); // the item waits for others now
    });
  };
  const title = caption(purpose);
  const dialog = openFlowDialog({
    title,
    width: 550,
    height: 500,
    regions: [region('people', roles.part, users.part), region('remark-part', $('<h3></h3>').text(caption('remark')), remark)],
    buttons: [{ text: title, iconCls: `icon-flow-${purpose}`, main: true, onclick: send }, closeButton(() => close(dialog))],
  });
}
