// The grid of the alternate style: rows are entered and changed in a form of their own.
import $ from 'jquery';
import {
  askDelete,
  askInsert,
  confirmDelete,
  editInForm,
  enterInForm,
  fillDefaults,
  fillFromParent,
  lockForDelete,
  removeRow,
  setContext,
} from '../../core/datagrid/commands';
import { changeOperations, gridEngine, rowOperations, startReading } from '../../core/datagrid/engine';
import { documentOperations } from '../../core/datagrid/exporting';
import type { GridProfile } from '../../core/datagrid/model';
import { gather, leaveEmptyPage, tellLoaded } from '../../core/datagrid/reading';
import type { DatasetResult, Row } from '../../data/records';
import { createObj } from '../../kit/control/registry';
import { beginQuery, commands, readonly, showToolsOf } from '../shared/grids';

const profile: GridProfile = {
  type: 'datagrid',
  head: ['command'],
  pages: ['first', 'previous', 'pages', 'next', 'last'],
  onclick: ['operation'],
  events: { select: 'onClickRow', load: 'onLoadSuccess' },
  source: () => $,
  commands,
  keys: [],
  start: [showToolsOf('.datagrid-btn'), startReading, beginQuery],
  leave: [],
  read: [gather],
  loaded: [leaveEmptyPage, tellLoaded],
  insert: [fillFromParent, setContext, fillDefaults, askInsert],
  copy: [],
  enter: [enterInForm],
  edit: [editInForm],
  remove: [askDelete, confirmDelete, lockForDelete, removeRow],
};

const { formatDisplay: _display, ...rows } = rowOperations(profile);
const { copy_row: _copy, ...changes } = changeOperations;
const { export: exportRows } = documentOperations;
const methods = {
  ...rows,
  ...changes,
  readonly,
  export: exportRows,
  /** Page scripts cover the grid while they work on its rows. */
  loading: (set: JQuery, words?: string): void => $.loading(set.closest('div'), words),
  loaded: (set: JQuery): void => $.loaded(set.closest('div')),
};

$.fn.datagrid = createObj('datagrid', { methods, engine: gridEngine } as { methods: object });

declare module '../../core/datagrid/types' {
  interface GridOptions {
    /** A row has been pressed. */
    onClickRow?: (this: JQuery, index: number, row: Row) => unknown;
    /** The rows of `answer.rows` are shown. */
    onLoadSuccess?: (this: JQuery, answer: DatasetResult) => unknown;
  }
}
