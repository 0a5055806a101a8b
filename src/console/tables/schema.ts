// Edits the columns of a table, and makes new tables.
import { isUnanswered } from '../../data/answers';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { defineEditor, editor, editorOptions } from '../../designer/support/control';
import { endEditing } from '../../designer/support/editing';
import { page } from '../../designer/support/page';
import { ask, type DesignFields, queryOf } from '../../designer/support/request';
import { ownWords } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import type { Answer, GridColumn } from '../../kit/desktop/grid';
import { gridsOf } from '../../kit/desktop/grid/grid';
import { prompt } from '../../kit/desktop/messages';
import type { TreeNode } from '../../kit/desktop/tree';
import { sameRow } from '../sameRow';
import { type Changes, noteSent } from '../sentRows';
import { Known, keysOf, mayGo, onTopOf } from './altering';
import { keySign, tickedFor } from './cells';
import { addRow, appendGrid, isShown, noteChange, noteSaved, readAgain, removeRow, showRows } from './editing';
import { changesOf, gridOf, save, waits } from './saving';

const NAME = 'schema';

/** One list: a grid that gets it again keeps its rows on screen until the new ones are there. */
const columns: GridColumn[] = [
  { field: 'key', title: '', width: 32, formatter: keySign },
  { field: 'name', title: ownWords('Column Name'), width: 200, editor: { type: 'validatebox', options: { required: true } } },
  {
    field: 'dataType',
    title: ownWords('Data Type'),
    width: 160,
    editor: {
      type: 'combobox',
      options: {
        url: '../design',
        queryParams: queryOf({ type: 'table', mode: 'loadDataTypes' }),
        textField: 'value',
        freeText: true,
        panelHeight: 400,
      },
    },
  },
  {
    field: 'allowNull',
    title: ownWords('Allow Null'),
    width: 100,
    alignment: 'center',
    formatter: tickedFor(1),
    editor: { type: 'checkbox', options: { on: 1, off: 0 } },
  },
];

/**
 * An empty name means that the table is still to be made. The other functions decide by this
 * between creating and altering, and a save that succeeds sets the id, which turns the same editor
 * from one to the other.
 */
const tableOf = (set: JQuery): string => editorOptions(set, NAME).id ?? '';

/** Makes the selected column part of the key, or takes it out. A key is never empty. */
function turnKey(set: JQuery): void {
  // The change runs only once the open cell has been closed; a cell that can't be left, such as an
  // empty name, stops it.
  const grid = gridOf(set);
  endEditing(grid, () => {
    const row = call('datagrid', grid, 'getSelected');
    if (!row) return;
    // A key column may not be null, so marking one also clears Allow Null. Taking it out again
    // does not bring that back: { key: false, allowNull: '1' } becomes { key: true, allowNull: 0
    // }, then { key: false, allowNull: 0 }.
    for (const own of gridsOf(grid)) own.set.update(row, row.key ? { key: false } : { key: true, allowNull: 0 });
    call('datagrid', grid, 'updateRow', { index: call('datagrid', grid, 'getRowIndex', row) });
    noteChange(set, NAME);
  });
}

/** A new table begins with a column to add. */
function begin(set: JQuery): void {
  set.find('.datagrid-notice > span').text(ownWords('Name its columns and their types, and mark the key.'));
  set.find('.button:has(> .icon-add)').trigger('focus');
}

/** Without a table's name there is nothing to read yet. */
function loadData(set: JQuery, shown: { columns: GridColumn[] }): void {
  const table = tableOf(set);
  const queryParams = queryOf({ type: 'table', mode: 'loadSchema', table });
  // What a read brings is what is stored, so the record of an earlier save has nothing more to
  // tell. Rows count as the same by their name, which lets the grid find them again.
  const loadFilter = (answer: unknown): Answer => {
    known.delete(set[0]);
    return sameRow(gridOf(set), answer, 'name');
  };
  // Without a name the grid gets an empty list and no url, so nothing is requested. Once the first
  // save has set the id, the same call reads from the server and passes no data.
  showRows(set, NAME, { ...shown, loadFilter, queryParams, ...(table ? { url: '../design', data: undefined } : { data: [] }) });
  if (!table) begin(set);
}

/** The name of a new table; nothing when the user gives none. */
const askName = (value?: string): Promise<string | undefined> =>
  prompt(['input', 'table', 'name'].map(text).join('').concat(':'), { title: text('add'), value });

/** As long as a save has got no answer. */
const known = new WeakMap<Element, Known>();
/** The name under which a new table went out without an answer. */
const sentAs = new WeakMap<Element, string>();

/**
 * Gives the request for a new table, or undefined when the user gives no name or only blanks, and
 * then nothing is sent.
 */
async function creation(set: JQuery, columns: Changes): Promise<DesignFields | undefined> {
  const table = (await askName(sentAs.get(set[0])))?.trim();
  if (!table) return undefined;
  const rows = call('datagrid', gridOf(set), 'getRows');
  // Nothing was stored before, hence the empty list. The record and the name are kept before the
  // request goes out, because isMade needs both if no answer comes.
  const own = new Known();
  own.sends([], rows, columns);
  known.set(set[0], own);
  sentAs.set(set[0], table);
  return { type: 'table', mode: 'changeSchema', changeType: 'create', table, columns, keys: keysOf(rows) };
}

/** Whether a new table is there that went out without an answer; nothing when that can't be read. */
async function isMade(set: JQuery): Promise<boolean | undefined> {
  // Three outcomes: false lets creation ask for a name, true leads on to alteration, and undefined
  // ends the save, as a guess could make the table twice.
  const table = sentAs.get(set[0]);
  if (!table) return false;
  const there = async (): Promise<Row[]> => {
    const tables = await ask<TreeNode[]>({ type: 'schema', mode: 'getTable', filter: table }, 'saving');
    // The list is compared by the exact name, so another table in the answer does not count. If
    // the name is missing, no columns are read and the empty list stands for a table that isn't
    // there.
    return tables.some(({ id }) => id === table) ? ask<Row[]>({ type: 'table', mode: 'loadSchema', table }, 'saving') : [];
  };
  const columns = await there().catch(page.showError);
  // A table of that name with other columns is not taken for the one that was sent.
  return columns ? !!known.get(set[0])?.isAll(columns) : undefined;
}

async function alteration(set: JQuery, all: Changes): Promise<DesignFields | undefined> {
  const table = tableOf(set);
  const [grid] = gridsOf(gridOf(set));
  if (!grid) return undefined;
  const read = () => ask<Row[]>({ type: 'table', mode: 'loadSchema', table }, 'saving').catch(page.showError);
  // A record is left when a request was prepared and neither a finished save nor a read has
  // cleared it. Only then is a first read needed, to see which of those changes have arrived.
  const former = known.get(set[0]);
  const there = former && (await read());
  if (former && !there) return undefined;
  const own = former ?? new Known();
  own.compare(there ?? []);
  // What the table already has is dropped here, so that a deletion or a rename isn't done a second
  // time.
  const changes = own.left(all);
  // Finds a column under the name that the server knows: as the record has it stored, else as the
  // grid first read it, else as it is, for a new row.
  const asRead = (row: Row): Row => own.asStored(row) ?? grid.set.originals.get(row) ?? row;
  // The filter's index still fits changes.updated, as map keeps the order. NAME changed to TITLE
  // is listed as NAME; a column with only another type is not listed.
  const renamed = changes.updated.map(asRead).filter((one, i) => one.name !== changes.updated[i].name);
  if (!(await mayGo(table, changes.deleted.map(asRead), renamed))) return undefined;
  // Reads after the question and not before it, since others may have changed the table while it
  // was open. The changes are put on top of this newest state.
  const stored = await read();
  if (!stored) return undefined;
  const { columns, all: after } = onTopOf(stored, changes, asRead);
  own.sends(stored, after, changes);
  noteSent({ updated: changes.updated, inserted: [] }, asRead);
  known.set(set[0], own);
  // The keys are taken from all columns after the change, including those that somebody else has
  // added to the key.
  return { type: 'table', mode: 'changeSchema', changeType: 'alter', table, columns, keys: keysOf(after) };
}

function saveColumns(set: JQuery): void {
  endEditing(gridOf(set), () => {
    const changes = changesOf(set);
    // An existing table without changes counts as saved. A new one does not, as nothing of it is
    // stored.
    if (!waits(changes)) {
      if (tableOf(set)) noteSaved(set, NAME);
      return;
    }
    // Handed over as a function, so that its reads and questions belong to the save that is under
    // way and no second one can begin beside them.
    const request = async (): Promise<DesignFields | undefined> => {
      const made = !tableOf(set) && (await isMade(set));
      // Has to come before the next line, where tableOf then finds the name and chooses
      // alteration.
      if (made) editorOptions(set, NAME).id = sentAs.get(set[0]);
      return made === undefined ? undefined : tableOf(set) ? alteration(set, changes) : creation(set, changes);
    };
    const saved = ({ table, keys }: DesignFields): void => {
      // The id must be set before the load below, which would otherwise show an empty new table.
      Object.assign(editorOptions(set, NAME), { id: `${table}`, keys });
      known.delete(set[0]);
      editor(NAME, set, 'load');
      noteSaved(set, NAME);
    };
    // whether new columns are there already shows before they go out again
    void save(set, { inserted: [] }, request, saved, (failure) => {
      if (!isUnanswered(failure)) sentAs.delete(set[0]); // another table has that name
    });
  });
}

/** Also tries again what could not be read at first. */
function refresh(set: JQuery): void {
  if (isShown(set)) readAgain(set);
  else editor(NAME, set, 'load');
}

const operations = defineEditor(NAME, {
  initialize(set) {
    // The layout comes first: load fills the grid that it appends.
    editor(NAME, set, 'createLayout');
    editor(NAME, set, 'load');
  },
  createLayout: (set) =>
    appendGrid(set, [
      { iconCls: 'icon-key', text: 'key', ofRow: true, run: turnKey },
      { iconCls: 'icon-add', text: 'add', run: addRow(NAME, () => ({ allowNull: '1', dataType: 'char(10)', key: false })) },
      { iconCls: 'icon-remove', text: 'remove', ofRow: true, run: removeRow(NAME) },
      { iconCls: 'icon-reload', text: 'refresh', run: refresh },
    ]),
  loadData,
  load: (set) => void editor(NAME, set, 'loadData', { columns }),
  save: saveColumns,
  change: (set) => noteChange(set, NAME),
});

declare module '../../designer/support/control' {
  // Adds this editor to the shared type, so that calls such as editor('schema', set, 'save') are
  // checked.
  interface Editors {
    schema: typeof operations;
  }
}
