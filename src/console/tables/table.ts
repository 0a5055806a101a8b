// Edits the rows of a table page by page, or the definitions of its columns.
import type { Row } from '../../data/records';
import { defineEditor, type EditorOptions, editor, editorOptions } from '../../designer/support/control';
import { endEditing } from '../../designer/support/editing';
import { page } from '../../designer/support/page';
import { askServer, type DesignFields, queryOf } from '../../designer/support/request';
import { fitWidths } from '../../designer/support/widths';
import { call } from '../../kit/desktop/control';
import type { Answer, GridColumn, GridOptions } from '../../kit/desktop/grid';
import { sameRow } from '../sameRow';
import { type Changes, noteSent, withSent } from '../sentRows';
import { nullOr } from './cells';
import { columns as definitionColumns, frozenColumns } from './definitions';
import { addRow, appendGrid, isShown, noteChange, noteSaved, readAgain, removeRow, showRows } from './editing';
import { changesOf, gridOf, save, waits } from './saving';

/**
 * Shows the rows of a table, or the definitions of its columns, in one grid; the `type` option
 * picks which. Loading first gets the columns from the kind, and these decide whether the grid is
 * built anew or only reads its page again. Saving ends the open edit, collects the changes, sends
 * them and then shows what is stored. Reading and saving are linked by `totals`: each answer
 * leaves its number of rows there, and `showStored` works out the last page from it.
 */
const NAME = 'table';

interface Columns {
  columns: GridColumn[];
  frozenColumns?: GridColumn[];
}

/** What differs between the two kinds of rows. */
interface Kind {
  /**
   * `then` gets the columns, and `ended` takes back the loading state that `load` has set. A kind
   * that asks no server has to call both itself.
   */
  columns(id: string, then: (columns: Columns) => void, ended: () => void): void;
  query(id: string): DesignFields;
  newRow(id: string): Row;
  save(id: string, changes: Changes): DesignFields;
  grid: Partial<GridOptions>;
  /** Runs when rows have come. */
  shown?(grid: JQuery): void;
}

const rowColumn = ({ id }: { id: string }): GridColumn => ({
  field: id,
  title: id,
  width: 100,
  editor: 'text',
  formatter: nullOr,
});

const kinds: Record<string, Kind> = {
  table: {
    columns: (id, then, ended) =>
      askServer<{ id: string }[]>(
        { type: 'schema', mode: 'getTable', id },
        { json: true, done: (fields) => then({ columns: fields.map(rowColumn) }), ended },
      ),
    query: (id) => ({ type: 'table', mode: 'load', table: id }),
    newRow: () => ({}),
    save: (id, changes) => ({ type: 'table', mode: 'save', rows: { table: id, ...changes } }),
    grid: { pagination: true, pageSize: 50, pageList: [20, 50, 100, 500] },
    shown: fitWidths,
  },
  coldef: {
    columns(_id, then, ended) {
      then({ columns: definitionColumns(), frozenColumns: frozenColumns() });
      ended();
    },
    query: (id) => ({ type: 'coldef', command: 'coldef', mode: 'load', parentTable: 'coldefTable', parentRow: { TABLE_NAME: id } }),
    // The new row carries the name of the opened table, the same value that `query` sends as
    // `parentRow`, so it belongs to the rows that are read for this id.
    newRow: (id) => ({ TABLE_NAME: id, IS_KEY: 'N' }),
    save: (_id, changes) => ({ type: 'coldef', mode: 'save', datas: [{ table: 'coldef', ...changes }] }),
    grid: { pagination: false },
  },
};

function kindOf(set: JQuery): { id: string; kind: Kind } {
  const { id = '', type = '' } = editorOptions<EditorOptions>(set, NAME);
  // A missing or unknown type is treated as `table`.
  return { id, kind: kinds[type] ?? kinds.table };
}

/** How many rows there were when they were read last. */
const totals = new WeakMap<Element, number>();

/**
 * Runs as the grid's `loadFilter`, so the total is noted anew with each answer, under the editor's
 * own element.
 */
function found(set: JQuery, answer: unknown): Answer {
  const shown = sameRow(gridOf(set), answer);
  totals.set(set[0], shown.total);
  return shown;
}

function loadData(set: JQuery, { columns, frozenColumns = [] }: Columns): void {
  const { id, kind } = kindOf(set);
  // Copies are marked, and the definitions stay as they were. They go in front of the other
  // columns in one list, the same order in which `load` compares them.
  const frozen = frozenColumns.map((column) => ({ ...column, frozen: true }));
  const loadFilter = (answer: unknown): Answer => found(set, answer);
  const read = { url: '../design', queryParams: queryOf(kind.query(id)), loadFilter };
  showRows(set, NAME, { ...kind.grid, ...read, columns: [...frozen, ...columns] }, kind.shown);
}

/**
 * Order counts as well as names, while titles and widths do not. No columns at all give "[]".
 */
const fieldsOf = (columns: readonly GridColumn[] = []): string => JSON.stringify(columns.map(({ field }) => field));

/** The page of rows that is shown stays, unless the table has got other columns. */
function load(set: JQuery): void {
  const { id, kind } = kindOf(set);
  const show = (found: Columns): void => {
    // Before the grid is shown there is nothing to compare, so columns that were found differ from
    // "[]" and `loadData` builds the grid.
    const shown = isShown(set) ? (call('datagrid', gridOf(set), 'options').columns as GridColumn[]) : undefined;
    if (fieldsOf(shown) === fieldsOf([...(found.frozenColumns ?? []), ...found.columns])) readAgain(set);
    else editor(NAME, set, 'loadData', found);
  };
  // This has to come first: `coldef` calls `ended` before `columns` returns, and the loading state
  // would otherwise be set after it was taken back.
  page.loading(set);
  kind.columns(id, show, () => page.loaded(set));
}

/** Shows what is stored by now: others may have changed the same rows. New ones have got their keys, and stand at the end of their table. */
function showStored(set: JQuery, { inserted, deleted }: Changes): void {
  const grid = gridOf(set);
  const { pageSize = 0, pagination } = call('datagrid', grid, 'options');
  // With 120 rows at the last reading, 3 inserted and 1 deleted, the total is 122. At 50 rows a
  // page, 122 / 50 is rounded up and page 3 is loaded.
  const total = (totals.get(set[0]) ?? 0) + inserted.length - deleted.length;
  // Rows are compared as objects, not by their values. The empty object stands in when no row is
  // selected, and is never among the inserted ones.
  const isAtNew = inserted.includes(call('datagrid', grid, 'getSelected') ?? {});
  if (isAtNew && pagination) call('datagrid', grid, 'load', { page: Math.ceil(total / pageSize) });
  else readAgain(set);
}

function saveRows(set: JQuery): void {
  const { id, kind } = kindOf(set);
  // The changes are collected in the callback, after the open edit has ended, so that what was
  // typed last is among them.
  endEditing(gridOf(set), () => {
    const changes = changesOf(set);
    if (!waits(changes)) {
      noteSaved(set, NAME);
      return;
    }
    // `changes` is the list taken before sending, so `showStored` counts what this save has sent.
    const saved = (): void => {
      noteSaved(set, NAME);
      showStored(set, changes);
    };
    // A function, so that the rows are taken from the grid when the request is built and not when
    // the save was asked for. `noteSent` has to run before `withSent`.
    const request = (): DesignFields => {
      noteSent(changes);
      return kind.save(id, withSent(changes, call('datagrid', gridOf(set), 'getRows')));
    };
    void save(set, changes, request, saved);
  });
}

const operations = defineEditor(NAME, {
  initialize(set) {
    editor(NAME, set, 'createLayout');
    editor(NAME, set, 'load');
  },
  createLayout: (set) =>
    appendGrid(set, [
      { iconCls: 'icon-add', text: 'add', run: addRow(NAME, (own) => kindOf(own).kind.newRow(kindOf(own).id)) },
      { iconCls: 'icon-remove', text: 'remove', ofRow: true, run: removeRow(NAME) },
      { iconCls: 'icon-reload', text: 'refresh', run: (set) => void editor(NAME, set, 'load') },
    ]),
  loadData,
  load,
  save: saveRows,
  change: (set) => noteChange(set, NAME),
});

declare module '../../designer/support/control' {
  interface Editors {
    table: typeof operations;
  }
}
