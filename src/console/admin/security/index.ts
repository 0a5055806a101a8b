// The handlers of the pages for users, groups, menu entries and the organisation, as their markup names them.
import $ from 'jquery';
import type { ChangeSet, DatasetResult, Row, SavedSet } from '../../../data/records';
import { text } from '../../../data/texts';
import { askServer } from '../../../designer/support/request';
import { tellUnsaved } from '../../../designer/support/saving';
import { call } from '../../../kit/desktop/control';
import type { ComboOptions } from '../../../kit/desktop/fields/combobox';
import { alert, confirm } from '../../../kit/desktop/messages';
import type { TreeNode } from '../../../kit/desktop/tree';
import { deleteRow, editRow, insertRow, openQuery, questionOf, runQuery, showDetails, showLoaded, submitForm } from '../grid';
import { addNode, cancelNode, deleteNode, editNode, saveNode, saveTree, showNode, showTree, viewForm } from '../tree';
import { cells } from './cells';
import { members } from './members';
import { menus } from './menus';
import { organisation } from './organisation';

const grids = {
  // selectRow calls a grid's onSelect too, so where this is that handler, the detail grid follows
  // the row selected after a load as it does a click.
  onSelectGrid(this: JQuery, _index: number, row: Row): void {
    showDetails($(this), row);
  },
  // Leaving out the record gives insertRow its default, an empty row; null means that no row can
  // be made, and no form opens.
  insertGrid: (grid: string, record?: Row | null): void => insertRow($(grid), record),
  editGrid: (grid: string): void => editRow($(grid)),
  deleteGrid: (grid: string): void => void deleteRow($(grid)),
  reloadGrid: (grid: string): void => call('datagrid', $(grid), 'reload'),
  openQuery: (form: string): void => openQuery($(form)),
  submitForm: (form: string): void => submitForm($(form)),
  // Without an operator runQuery takes '%', so rows that begin with what is entered are found; the
  // log page asks for '='.
  queryForm: (form: string, grid: string): void => runQuery($(form), $(grid)),
  onDataGridLoadSuccess(this: JQuery): void {
    showLoaded($(this));
  },
  /** Entries that the page gives itself stand before those of the server. */
  loadComboFilter(this: JQuery, { rows }: DatasetResult): Row[] {
    const { items = [] } = call('combobox', $(this), 'options') as ComboOptions & { items?: Row[] };
    // Makes a new array each time: items belongs to the combobox's options, and rows added to it
    // would stand there twice after the next load.
    return [...items, ...rows];
  },
};

const trees = {
  onTreeLoadSuccess(this: JQuery, branch?: TreeNode): void {
    showTree($(this), branch);
  },
  onTreeSelect(this: JQuery, node?: TreeNode): void {
    showNode($(this), node);
  },
  editTreeNode: (form: string, tree: string): void => editNode($(form), $(tree)),
  viewTreeNode: (form: string): void => viewForm($(form)),
  addTreeNode: (form: string, tree: string, record: Row, parent: string): void => addNode($(form), $(tree), record, parent),
  deleteTreeNode: (form: string, tree: string): void => void deleteNode($(form), $(tree)),
  // The last four arrive by position and are all strings, so two of them swapped in the markup
  // would go on to saveNode without complaint.
  saveTreeNode: (form: string, tree: string, key: string, caption: string, parent: string, iconCls: string): void =>
    saveNode($(form), $(tree), { key, text: caption, parent, iconCls }),
  cancelTreeNode: (tree: string): void => cancelNode($(tree)),
  saveTree: (tree: string, changes: ChangeSet, done: (saved: Partial<SavedSet>[]) => void): void => saveTree($(tree), changes, done),
};

async function batchActivate(): Promise<void> {
  // A refusal ends it before anything is sent.
  if (!(await confirm(`${questionOf('confirm', 'batch', 'activate')} ?`, { title: text('activate') }))) return;
  askServer(
    { type: 'security', mode: 'activateCloudUsers' },
    {
      progress: 'processing',
      failed: tellUnsaved,
      done() {
        void alert(questionOf('account', 'activate', 'success'));
        // The server changes the accounts, so the grid of users shows that only after a fresh
        // read.
        call('datagrid', $('#gridUser'), 'reload');
      },
    },
  );
}

/**
 * Of two members with the same name the later one wins, without an error: a name in cells would
 * hide one in grids. batchActivate is wrapped so that the markup's handler gets no promise back.
 */
export const security = { ...grids, ...trees, ...members, ...menus, ...organisation, ...cells, batchActivate: () => void batchActivate() };
