// What only the pages of the organisation and of the roles have.
import $ from 'jquery';
import type { DatasetResult, Row } from '../../../data/records';
import { page } from '../../../designer/support/page';
import { call } from '../../../kit/desktop/control';
import { writeStored } from '../../../kit/desktop/fields/storedDates';
import type { TreeNode } from '../../../kit/desktop/tree';
import type { FailedRequest } from '../../../platform/requests';
import { homes, selectRow } from '../grid';
import { dialog, leaveForm, selectedIn } from '../tree';
import { dateText, timeText } from './cells';

const tree = (): JQuery => $('#treeOrg');
const kinds = (): JQuery => $('#comboOrgKind');

/** The kind whose units the tree shows. */
let shownKind = '';

/** An agent stands under the role that he acts for. */
homes.ROLE_ID = ({ ROLE_ID }) => {
  const roles = $('#gridRole');
  if (!roles.length || call('datagrid', roles, 'getSelected')?.GROUPID === ROLE_ID) return false;
  const at = call('datagrid', roles, 'getRows').findIndex(({ GROUPID }) => GROUPID === ROLE_ID);
  if (at >= 0) selectRow(roles, at);
  return true;
};

const MONTH = 30 * 24 * 60 * 60 * 1000;
const MIDNIGHT = '00:00:00';

export const organisation = {
  /** The tree is read before the list of kinds stands, too. */
  onOrgTreeBeforeLoad(node: TreeNode | undefined, params: Row): void {
    const kind = call('combobox', kinds(), 'getValue') || '0';
    if (!node) shownKind = kind;
    params.whereItems = JSON.stringify([{ field: 'ORG_KIND', operator: '=', value: kind }]);
    page.loading(dialog());
  },

  onOrgTreeLoadError(request: FailedRequest): void {
    page.loaded(dialog());
    page.showError(request);
  },

  onOrgKindComboSelect: (): void =>
    leaveForm(
      tree(),
      () => call('tree', tree(), 'reload'),
      () => call('combobox', kinds(), 'setValue', shownKind),
    ),

  /** Goes to the next unit whose name has the text in it; after the last one comes the first. */
  searchOrg(text: string): void {
    const nodes = call('tree', tree(), 'getChildren');
    const at = nodes.indexOf(selectedIn(tree()) as TreeNode);
    const others = [...nodes.slice(at + 1), ...nodes.slice(0, Math.max(at, 0))];
    const next = others.find((node) => `${node.text ?? ''}`.includes(text));
    if (next) leaveForm(tree(), () => call('tree', tree(), 'select', next));
  },

  /** Only for the list of roles: where rows are ticked, one that is hidden would lose its link. */
  loadRoleFilter(this: JQuery, { rows, total, keys }: DatasetResult): DatasetResult {
    const sought = call('searchbox', $('#searchRole'), 'getValue');
    if (!sought || !$(this).is('#gridRole')) return { rows, total, keys };
    const found = rows.filter((row) => [row.GROUPID, row.GROUPNAME].some((value) => `${value ?? ''}`.startsWith(sought)));
    return { rows: found, total: found.length, keys };
  },

  loadAgentFilter({ rows, total, keys }: DatasetResult): DatasetResult {
    const dates = (row: Row): Row => ({
      START_DATE: dateText(row.START_DATE),
      START_TIME: timeText(row.START_TIME),
      END_DATE: dateText(row.END_DATE),
      END_TIME: timeText(row.END_TIME),
    });
    return { rows: rows.map((row) => ({ ...row, ...dates(row) })), total, keys };
  },

  /** Acts for the selected role; null without one. */
  getNewAgent(): Row | null {
    const role = call('datagrid', $('#gridRole'), 'getSelected');
    return role
      ? {
          ROLE_ID: role.GROUPID,
          FLOW_DESC: '*',
          START_DATE: writeStored(new Date()),
          START_TIME: MIDNIGHT,
          END_DATE: writeStored(new Date(Date.now() + MONTH)),
          END_TIME: MIDNIGHT,
          PAR_AGENT: 'Y',
        }
      : null;
  },
};
