// The wizard for modules: tables picked from the database, their columns, and the ties between them.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { commandFields } from '../../designer/support/commands';
import { page } from '../../designer/support/page';
import { ask } from '../../designer/support/request';
import { caption, lostWith, ownWords } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import { keepTicked } from '../../kit/desktop/keepTicked';
import { firstPlace } from '../../kit/desktop/layers';
import { alert, mayDelete } from '../../kit/desktop/messages';
import { whileReading } from '../../kit/desktop/progress';
import type { TreeNode } from '../../kit/desktop/tree';
import type { Control } from '../definition';
import { wizardKinds, wizardType } from './kinds';
import { moduleFor, suggestName } from './names';
import { begin } from './save';
import {
  commandName,
  type Fault,
  faultIn,
  isTie,
  moduleControls,
  type PickedTable,
  type TableColumn,
  tableControls,
  usualRelation,
} from './serverPage';

interface TableNode extends TreeNode {
  id: string;
  text: string;
  attributes: { columns: TableColumn[]; relation?: PickedTable['relation'] };
  children?: TableNode[];
}

const tree = (): JQuery => $('#treeTable');
const selectedTable = (): TableNode | undefined => call('tree', tree(), 'getSelected') as TableNode | undefined;
const masterOf = (node: TableNode): TableNode | undefined => call('tree', tree(), 'getParent', node) as TableNode | undefined;

const tableOf = ({ id, attributes, children = [] }: TableNode): PickedTable => ({ id, ...attributes, details: children.map(tableOf) });
const picked = (): PickedTable[] => (call('tree', tree(), 'getRoots') as TableNode[]).map(tableOf);

wizardKinds.server = {
  create: () => moduleControls(picked()),
  missing() {
    const fault = faultIn(picked());
    return fault ? told(fault) : picked().length ? undefined : text('selectData');
  },
};

const FAULTS: Record<Fault[0], () => string> = {
  columns: () => text('selectColumns'),
  key: () => ownWords('"{0}" can\'t belong to a key: there is a comma in its name.'),
  relation: () => ownWords('Choose the columns that tie {1} to {0}, the same number on both sides.'),
};
const told = ([fault, ...names]: Fault): string => FAULTS[fault]().replace(/\{(\d)\}/g, (_, at) => names[at]);

export function createServerControl(node: TableNode): Control[] {
  const master = masterOf(node);
  return tableControls(tableOf(node), master && tableOf(master));
}

/** What can only be done with the selected table. */
function setTools(isSelected: boolean): void {
  $('#toolbarColumn').toggle(isSelected);
  call('linkbutton', $('.wizard-selected'), isSelected ? 'enable' : 'disable');
}

/** With a table the wizard begins with that one: its user has just made it. */
export async function loadServerWizard(table?: string): Promise<void> {
  setTools(false);
  begin('server', () => picked().length > 0);
  if (!table || !(await bring([table]))) return;
  call('tree', tree(), 'select', nodeNamed(table));
  firstPlace($('#formserver')[0])?.focus();
}

// Picking tables

export function addCommand(isDetail: boolean): void {
  if (isDetail && !selectedTable()) return;
  const grid = $('#gridTable');
  const field = $('#searchTable');
  if (call('searchbox', field, 'getValue')) {
    call('searchbox', field, 'setValue', '');
    search('');
  }
  $('#dialogTable').data('isDetail', isDetail);
  call('dialog', $('#dialogTable'), 'open');
  call('datagrid', grid, 'selectRow');
  call('datagrid', grid, 'uncheckAll');
  call('datagrid', grid, isDetail ? 'hideColumn' : 'showColumn', 'check');
}

export function search(filter: string): void {
  const grid = $('#gridTable');
  const options = call('datagrid', grid, 'options');
  options.loadFilter = keepTicked(grid, 'id');
  call('datagrid', grid, 'load', { queryParams: { ...options.queryParams, filter } });
}

/** Masters are ticked, several at once; a detail is the selected row, as is a master where nothing is ticked. */
function pickedNames(isDetail: boolean): string[] {
  const ticked = isDetail ? [] : call('datagrid', $('#gridTable'), 'getChecked');
  const rows = ticked.length ? ticked : call('datagrid', $('#gridTable'), 'getSelectedRows');
  return rows.map((row) => `${row.text}`);
}

const nodeNamed = (name: string): TableNode | undefined => call('tree', tree(), 'find', name) as TableNode | undefined;

/** Those whose commands would have names of their own. */
function notPicked(names: readonly string[]): string[] {
  const taken = new Set((call('tree', tree(), 'getChildren') as TableNode[]).map(({ id }) => commandName(id)));
  return names.filter((name) => !taken.has(commandName(name)) && taken.add(commandName(name)));
}

/** The modules that there are, the system's own among them. A name that is free is only a suggestion: without their list any may be. */
const modulesThere = (): Promise<string[]> =>
  ask<TreeNode[]>(commandFields).then(
    (nodes) => nodes.map(({ text = '' }) => text.toLowerCase()),
    () => [],
  );

/** Reads the columns of one table after the other, and puts each table into the tree as soon as they are there, while somebody waits for them. */
async function addTables(names: string[], isAwaited: () => boolean, parent?: TableNode): Promise<void> {
  const taken = parent ? [] : await modulesThere();
  for (const id of names) {
    const columns = await ask<TableColumn[]>({ type: 'schema', mode: 'getTable', id });
    if (!isAwaited()) return;
    const node = { id, text: id, iconCls: 'icon-tarncommand', attributes: { columns } };
    call('tree', tree(), 'append', { parent, data: [node] });
    if (!parent) suggestName($('#inputserver'), moduleFor(picked()[0].id, taken));
  }
}

/** The page waits meanwhile; whether all of them have come. */
async function bring(names: string[], parent?: TableNode): Promise<boolean> {
  let isAwaited = true;
  const added = addTables(names, () => isAwaited, parent).then(() => true);
  const have = await whileReading(caption('adding'), added).catch(page.showError);
  isAwaited = false;
  return !!have;
}

/** A table stands in a module once: its name is that of its command. */
export async function addTable(): Promise<void> {
  const isDetail = !!$('#dialogTable').data('isDetail');
  const names = pickedNames(isDetail);
  const others = notPicked(names);
  if (!names.length) return;
  if (!others.length) {
    await alert(`${names.join(', ')}: ${caption('exist')}`, { icon: 'warning' });
    return;
  }
  if (!(await bring(others, isDetail ? selectedTable() : undefined))) return;
  const last = nodeNamed(others[others.length - 1]);
  call('dialog', $('#dialogTable'), 'close');
  call('tree', tree(), 'select', last);
  if (!isDetail || !last) return;
  last.attributes.relation = {};
  addRelation();
}

/** A double press takes the row, with those that are ticked. */
export function pickTable(index: number): void {
  if (!$('#dialogTable').data('isDetail')) call('datagrid', $('#gridTable'), 'checkRow', index);
  void addTable();
}

const namesBelow = ({ children = [] }: TableNode): string[] => children.flatMap((one) => [one.text, ...namesBelow(one)]);

export async function removeTable(): Promise<void> {
  const node = selectedTable();
  if (!node || !(await mayDelete(node.text, lostWith(namesBelow(node))))) return;
  call('tree', tree(), 'remove', node);
  call('datagrid', $('#gridColumn'), 'loadData', []);
  setTools(false);
}

// The columns of the selected table

export function onTableTreeSelect(node: TableNode): void {
  setTools(true);
  $('#buttonRelation').toggle(!!masterOf(node));
  call('datagrid', $('#gridColumn'), 'loadData', node.attributes.columns as unknown as Row[]);
}

/** The ticks are those of the rows' own marks. */
export function onGridLoadSuccess(this: JQuery): void {
  const rows = call('datagrid', $(this), 'getRows');
  rows.forEach((row, index) => void call('datagrid', $(this), row.checked ? 'checkRow' : 'uncheckRow', index));
  call('datagrid', $(this), 'selectRow', rows.length ? 0 : -1);
}

function noteTick(row: Row, checked: boolean): void {
  row.checked = checked;
  wizardKinds[wizardType()]?.ticked?.();
}
export const onGridCheck = (_index: number, row: Row): void => noteTick(row, true);
export const onGridUncheck = (_index: number, row: Row): void => noteTick(row, false);

export function setKey(): void {
  const grid = $('#gridColumn');
  for (const row of call('datagrid', grid, 'getSelectedRows'))
    call('datagrid', grid, 'updateRow', { index: call('datagrid', grid, 'getRowIndex', row), row: { key: !row.key } });
}

export const formatKey = (value: unknown): string =>
  value ? `<span class="icon-key" style="height:21px" role="img" aria-label="${escapeText(caption('key'))}"></span>` : '';

// What ties a detail to its master

const offer = (combo: string, columns: readonly TableColumn[], names = ''): void => {
  // several are listed with commas between them
  call('combobox', $(combo), 'loadData', columns.filter(({ id }) => !id.includes(',')) as unknown as Row[]);
  call('combobox', $(combo), 'setValues', names.split(','));
};

export function addRelation(): void {
  const node = selectedTable();
  const master = node && masterOf(node);
  if (!master) return;
  const { columns, relation } = node.attributes;
  const shown = relation?.master ? relation : usualRelation(master.attributes.columns, columns);
  $('#labelMaster').text(master.text);
  $('#labelDetail').text(node.text);
  offer('#comboMaster', master.attributes.columns, shown.master);
  offer('#comboDetail', columns, shown.detail);
  call('dialog', $('#dialogRelation'), 'open');
}

export function setRelation(): void {
  const node = selectedTable();
  const chosen = (combo: string): string => call('combobox', $(combo), 'getValues').join(',');
  const relation = { master: chosen('#comboMaster'), detail: chosen('#comboDetail') };
  if (!isTie(relation)) {
    void alert(told(['relation', $('#labelMaster').text(), $('#labelDetail').text()]), { icon: 'warning' });
    return;
  }
  if (node) node.attributes.relation = relation;
  call('dialog', $('#dialogRelation'), 'close');
}
