// The definitions of columns: the tables that have them, and those of the selected table.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { editRow, endEditing, holdsChanges } from '../../designer/support/editing';
import { askServer, type DesignFields, type DesignSteps } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { mayLose } from '../../designer/support/unsaved';
import { call } from '../../kit/desktop/control';
import { mayDelete } from '../../kit/desktop/messages';
import type { TreeNode } from '../../kit/desktop/tree';
import { reloadFolder } from '../page/nodes';
import { sameRow } from '../sameRow';
import { noteSent, withSent } from '../sentRows';
import { askBeforeClose } from './asking';
import { dialog } from './tree';
import { readRows } from './whole';

const tree = (): JQuery => $('#treeColdef');
const grid = (): JQuery => $('#gridColdef');
const selected = (): TreeNode | undefined => call('tree', tree(), 'getSelected');
const isUnsaved = (): boolean => holdsChanges(grid());

/**
 * `failed` stands before the spread, so steps that bring their own `failed` replace the usual
 * message.
 */
const ask = (mode: string, fields: Omit<DesignFields, 'mode'>, steps: DesignSteps<unknown>): void =>
  askServer({ type: 'coldef', mode, ...fields }, { failed: tellUnsaved, ...steps });

/** Definitions have come for a table, or gone: the console's own tree lists it, too. */
const change = (mode: 'add' | 'remove', table: unknown, steps: DesignSteps<unknown>): void =>
  ask(mode, { table }, { ...steps, ended: () => reloadFolder('coldef') });

/** Lists the definitions of a table; without one there are none to list. */
function show(table?: string): void {
  // Set before the rows are read, because the answer to that very request has to pass through
  // `sameRow`.
  call('datagrid', grid(), 'options').loadFilter = (answer) => sameRow(grid(), answer);
  // For a table "Orders" the server gets `{"TABLE_NAME":"Orders"}` as text; without a table it
  // gets an empty string.
  readRows(grid(), { parentRow: table === undefined ? '' : JSON.stringify({ TABLE_NAME: table }) });
}

function showAdded(table: string): void {
  const find = (): TreeNode | undefined => call('tree', tree(), 'find', table);
  // A table that is listed already isn't appended again. The filter gives the new node the table's
  // name as its ID, which is what `find` looks for on the next line.
  if (!find()) call('tree', tree(), 'append', { data: coldef.coldefTreeFilter([{ TABLE_NAME: table }]) });
  const node = find();
  // The node may be the selected one already, and then its rows are read again directly instead of
  // by way of a selection.
  if (node && node === selected())
    show(table); // columns may have come in
  else call('tree', tree(), 'select', node);
}

export const coldef = {
  onColdefTreeSelect(node: TreeNode): void {
    // Returning false holds the selection back while there are changes; the question gets the same
    // selection to repeat if the user agrees to lose them.
    call('tree', tree(), 'options').onBeforeSelect = (next) => {
      if (isUnsaved()) mayLose(true, () => call('tree', tree(), 'select', next));
      return !isUnsaved();
    };
    askBeforeClose(dialog(), isUnsaved);
    show(node.text);
  },

  onColdefGridClickRow: editRow,

  addCDNode: (): void => call('dialog', $('#dialogTable'), 'open'),

  /** One that is listed already gets definitions for its new columns. */
  addColdef(): void {
    const table = call('datagrid', $('#gridTable'), 'getSelected')?.text;
    if (table === undefined) return;
    const done = (): void => {
      showAdded(`${table}`);
      call('dialog', $('#dialogTable'), 'close');
    };
    // Asked before the request goes out, since `showAdded` fills the grid anew and typed changes
    // would go with its rows.
    mayLose(isUnsaved(), () => change('add', table, { progress: 'adding', done }));
  },

  /** With what has been typed into them. */
  async deleteCDNode(): Promise<void> {
    const node = selected();
    if (!node || !(await mayDelete(node.text))) return;
    const done = (): void => {
      // Has to be read before the node is removed: afterwards it can't be the selected one, and
      // the grid would keep the definitions of a table that is gone.
      const isShown = node === selected();
      call('tree', tree(), 'remove', node);
      if (isShown) show();
    };
    change('remove', node.text, { done });
  },

  saveColdef(): void {
    // The row still open in the editor is closed first, so that what was typed there counts among
    // the changes.
    endEditing(grid(), () => {
      // Only updates are sent from here; rows come and go with `addColdef` and `deleteCDNode`.
      const changes = { inserted: [], updated: call('datagrid', grid(), 'getChanges', 'updated'), deleted: [] };
      if (!changes.updated.length) return;
      noteSent(changes);
      const datas = [{ table: 'coldef', ...withSent(changes, []) }];
      const done = (): void => {
        // Accepted before the reload, so that the grid no longer counts the saved rows as changed.
        call('datagrid', grid(), 'acceptChanges');
        call('datagrid', grid(), 'reload'); // others may have changed the same definitions
      };
      ask('save', { datas }, { json: true, progress: 'saving', done });
    });
  },

  // ID and text are both the table name: a row with TABLE_NAME "Orders" becomes the node "Orders".
  // `showAdded` relies on this to find it.
  coldefTreeFilter: (rows: readonly Row[]): TreeNode[] =>
    rows.map(({ TABLE_NAME }) => ({ id: TABLE_NAME, text: `${TABLE_NAME}`, iconCls: 'icon-table' })),
};
