// The data grid: a table of server rows that people page through, sort, search, edit and save.
import $ from 'jquery';
import type { DatasetResult, LoadParams } from '../../data/records';
import { createObj } from '../registry';
import {
  askDelete,
  askInsert,
  confirmDelete,
  fillDefaults,
  fillFromParent,
  leaveEdit,
  lockForDelete,
  removeRow,
  setContext,
} from './commands';
import { editors } from './editors';
import { gridOperations, leave } from './engine';
import { gridsOf } from './grid';
import { listAfter } from './pager';
import type { GridProfile } from './profile';
import { askBeforeLoad, gather, handOver, hideCommands, readRows } from './reading';
import './unsaved';

export const coreProfile: GridProfile = {
  type: 'datagrid',
  selected: 'selected info',
  head: ['sort', 'command', 'autoquery', 'rowcheck', 'rownumber'],
  pager: { of: listAfter, items: ['reload', 'first', 'previous', 'pages', 'next', 'last'] },
  toolbar: { of: (table) => $(table).prev('div.datagrid-toolitem'), onclick: ['operation', 'page'] },
  events: { select: 'onSelect', load: 'onLoad' },
  read: [handOver, hideCommands, gather, askBeforeLoad],
  insert: [fillFromParent, setContext, fillDefaults, askInsert],
  copy: [fillFromParent, setContext, fillDefaults],
  remove: [askDelete, leaveEdit, confirmDelete, lockForDelete, removeRow],
};

/** What scripts that load later need of the engine itself. */
const engine = {
  gridOperations,
  coreProfile,
  leave,
  /** A read of their own making: masked, numbered and shown like the grid's. */
  read(set: JQuery, params: LoadParams, then?: (answer: DatasetResult) => void): void {
    for (const grid of gridsOf(set)) readRows(grid, params, then);
  },
};
export type GridEngine = typeof engine;

$.fn.datagrid = createObj('datagrid', { methods: gridOperations(coreProfile), defaults: { editors }, engine } as { methods: object });

declare global {
  interface JQueryStatic {
    /** Filled by the workflow client. */
    flowOpened?: (grid: JQuery, to?: { page?: number }) => void;
  }
}
