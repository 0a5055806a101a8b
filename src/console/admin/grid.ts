// Grids whose rows are changed in a form of their own, and the grids that follow the selected row.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import { keyFields, keysOf, type Row, type SavedSet, type WhereItem } from '../../data/records';
import { rowSets } from '../../data/rowset/rowset';
import { text } from '../../data/texts';
import { askServer } from '../../designer/support/request';
import { saveFor, tellUnsaved } from '../../designer/support/saving';
import { contextOf } from '../../kit/control/registry';
import { call } from '../../kit/desktop/control';
import { fieldsOf } from '../../kit/desktop/fields/form';
import type { Answer, GridOptions } from '../../kit/desktop/grid';
import { mayDelete } from '../../kit/desktop/messages';
import { askBeforeClose } from './asking';
import { checkForm, conditionsOf, isTyped, noteFailed, noteStored, showRecord, stateOf, whenSettled } from './form';

/** What the markup of such a grid says beside the kit's own options. */
export interface AdminGridOptions extends GridOptions {
  /** The form of its rows, which is a dialog too. */
  editForm?: string;
  /** The grid that shows what belongs to the selected row. */
  detailGrid?: string;
  queryParams?: Record<string, unknown> & {
    /** The area that its saves go to, and the server's command that reads and saves its rows. */
    type?: string;
    command?: string;
  };
}

export const optionsFor = (grid: JQuery): AdminGridOptions => call('datagrid', grid, 'options') as AdminGridOptions;

/** Reads the first page with these parameters in place of the former ones of the same names. */
export const loadWith = (grid: JQuery, params: Record<string, unknown>): void =>
  call('datagrid', grid, 'load', { queryParams: { ...optionsFor(grid).queryParams, ...params } });

/** Shows what belongs to a row; without one nothing does. */
export function showDetails(grid: JQuery, row?: Row): void {
  const details = $(optionsFor(grid).detailGrid ?? '');
  if (!details.length) return;
  call('datagrid', details, 'loadData', []); // should the read fail, what stood there would pass for this row's
  const parentRow = row ? JSON.stringify(row) : '';
  if (row) loadWith(details, { parentRow });
  else Object.assign(optionsFor(details).queryParams ?? {}, { parentRow });
}

/** Rows have come: the one that was selected stays so, else it is the first. A double press on one edits it. */
export function showLoaded(grid: JQuery): void {
  const options = optionsFor(grid);
  if (options.editForm) options.onDblClickRow ??= () => editRow(grid);
  selectRow(grid, Math.max(0, call('datagrid', grid, 'getSelectedIndex')));
}

/** Selects a row as the user would, and shows where it is. */
export function selectRow(grid: JQuery, index: number): void {
  const row = call('datagrid', grid, 'getRows')[index];
  call('datagrid', grid, 'selectRow', row ? index : -1);
  call('datagrid', grid, 'getPanel').find('tr.selected')[0]?.scrollIntoView({ block: 'nearest' });
  if (row) optionsFor(grid).onSelect?.call(contextOf(grid[0]), index, row);
  else showDetails(grid);
}

/** A stored row keeps its keys. For a new one all boxes for texts and lists can be typed in; else those that the page has locked stay so. */
function lockKeys(form: JQuery, keys: string[], isStored: boolean): void {
  for (const { type, name, lock } of fieldsOf(form)) {
    const isKey = keys.includes(name);
    if (isKey || (!isStored && (type === 'textbox' || type === 'combobox'))) lock(isStored && isKey);
  }
}

function openForm(grid: JQuery, status: 'inserted' | 'updated', record: Row): void {
  const { editForm = '', keys } = optionsFor(grid);
  const form = $(editForm);
  call('form', form, 'disableValidation');
  lockKeys(form, keyFields(keys), status === 'updated');
  Object.assign(stateOf(form), { status, datagrid: `#${grid.attr('id')}`, record });
  showRecord(form, record);
  askBeforeClose(form, () => isTyped(form));
  call('dialog', form, 'open');
}

/** `record` has what a new row begins with; null means that there can be none now. */
export function insertRow(grid: JQuery, record: Row | null = {}): void {
  if (record) openForm(grid, 'inserted', { ...record });
}

export function editRow(grid: JQuery): void {
  const row = call('datagrid', grid, 'getSelected');
  if (row) openForm(grid, 'updated', row);
}

/** A saved row comes as rows do when they are read; one that a search would hide is shown all the same. */
function asRead(grid: JQuery, row: Row): Row {
  const filtered = optionsFor(grid).loadFilter?.call(contextOf(grid[0]), { rows: [row], total: 1 }) as Answer | undefined;
  const [found] = (Array.isArray(filtered) ? filtered : filtered?.rows) ?? [];
  return found ?? row;
}

/** By the column that names the row above: shows new rows there which were saved for another one than the selected, and tells whether it has. */
export const homes: Record<string, ((row: Row) => boolean) | undefined> = {};
const isElsewhere = (row: Row): boolean => Object.keys(homes).some((column) => column in row && homes[column]?.(row));

function showSaved(grid: JQuery, edited: Row | undefined, { inserted = [], updated = [] }: Partial<SavedSet>): void {
  if (updated.length) {
    const index = edited ? call('datagrid', grid, 'getRowIndex', edited) : -1;
    call('datagrid', grid, 'updateRow', { index, row: asRead(grid, updated[0]) });
  } else if (inserted.length && !isElsewhere(inserted[0])) {
    call('datagrid', grid, 'appendRow', asRead(grid, inserted[0]));
    call('datagrid', grid, 'acceptChanges');
    selectRow(grid, call('datagrid', grid, 'getRows').length - 1); // what the user does next is meant for it
  }
}

function closeForm(form: JQuery): void {
  stateOf(form).status = 'view';
  call('dialog', form, 'close');
}

/** Saves what the form holds, and shows it in the grid. Of a stored row only the changes go out: the rest may be another one's by now. */
export function submitForm(form: JQuery): void {
  checkForm(form, (entered, changes) => {
    const { status = 'view', datagrid = '', record = {} } = stateOf(form);
    if (status === 'view') return;
    const isNew = status === 'inserted';
    if (!isNew && !Object.keys(changes).length) {
      closeForm(form);
      return;
    }
    const grid = $(datagrid);
    const { queryParams: { command = '', type } = {}, keys } = optionsFor(grid);
    const sent = isNew ? Object.assign(record, entered) : keys ? { ...keysOf(record, keys), ...changes } : entered;
    const set = { table: command, inserted: [] as Row[], updated: [] as Row[], deleted: [], [status]: [sent] };
    void saveFor<Partial<SavedSet>[]>(form[0], {
      json: true,
      inserted: set.inserted,
      request: () => ({ type, mode: 'save', command, datas: [set] }),
      done([saved = {}]) {
        noteStored(record);
        showSaved(grid, record, saved);
        closeForm(form);
      },
      failed: (request) => noteFailed(record, changes, request),
    });
  });
}

export const questionOf = (...words: string[]): string => words.map((word) => text(word)).join('');

/** The row goes at once, and comes back when the server refuses. One goes at a time. */
export async function deleteRow(grid: JQuery): Promise<void> {
  const row = call('datagrid', grid, 'getSelected');
  const [column] = call('datagrid', grid, 'getColumnFields', false);
  const isUnderWay = (): boolean => call('datagrid', grid, 'getChanges', 'deleted').length > 0;
  if (!row || isUnderWay() || !(await mayDelete(row[column])) || isUnderWay()) return;
  const index = call('datagrid', grid, 'getRowIndex', row);
  if (index < 0) return;
  const { queryParams: { command = '' } = {} } = optionsFor(grid);
  call('datagrid', grid, 'deleteRow', index);
  showDetails(grid);
  const sent = { table: command, deleted: call('datagrid', grid, 'getChanges', 'deleted') };
  askServer(
    { type: 'security', mode: 'save', command, datas: [sent] },
    {
      json: true,
      done: () => call('datagrid', grid, 'acceptChanges'),
      failed(request) {
        rowSets.get(grid[0])?.restore([sent]);
        call('datagrid', grid, 'redraw');
        selectRow(grid, call('datagrid', grid, 'getRowIndex', row));
        tellUnsaved(request);
        if (isUnanswered(request)) call('datagrid', grid, 'reload');
      },
    },
  );
}

export function openQuery(form: JQuery): void {
  showRecord(form);
  call('dialog', form, 'open');
}

/** Reads the rows that begin with what is entered, or have just that. */
export function runQuery(form: JQuery, grid: JQuery, operator: WhereItem['operator'] = '%'): void {
  whenSettled(form, () => {
    loadWith(grid, { whereItems: conditionsOf(form, operator) });
    call('dialog', form, 'close');
  });
}
