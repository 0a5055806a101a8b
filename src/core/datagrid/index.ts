// The data grid: a table of server rows that people page through, sort, search, edit and save.
import $ from 'jquery';
import { createObj } from '../../kit/control/registry';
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
} from './commands';
import { editInPlace, editKeys, endFirst, enterInPlace, inPlaceOperations, leaveOthers } from './editing';
import { editors } from './editors';
import { changeOperations, gridEngine, rowOperations, shownCommands, startReading } from './engine';
import { documentOperations } from './exporting';
import { openMove } from './links';
import type { GridProfile } from './model';
import { queryRowOperations } from './query';
import { askBeforeLoad, gather, handOver, hideCommands, leaveEmptyPage, tellLoaded } from './reading';
import { totalOperations } from './totals';
import type { CoreGridOps } from './types';

/**
 * The order inside each list counts, and a `Step` that answers false ends its command. A copied
 * row is filled by the same steps as a new one, but `askInsert` is not among them. In `enter` and
 * `edit` the form stands before the edit in place, so it has the first chance to take the row.
 * `removeRow` must stay last in `remove`: the question, the other edits and the lock come before
 * it.
 */
const profile: GridProfile = {
  type: 'datagrid',
  head: ['sort', 'command', 'autoquery', 'rowcheck', 'rownumber'],
  pages: ['reload', 'first', 'previous', 'pages', 'next', 'last'],
  onclick: ['operation', 'page'],
  events: { select: 'onSelect', load: 'onLoad' },
  // jQuery itself is the transport of this family.
  source: () => $,
  commands: shownCommands,
  keys: [editKeys],
  start: [startReading],
  leave: [endFirst],
  read: [handOver, hideCommands, gather, askBeforeLoad],
  loaded: [leaveEmptyPage, tellLoaded],
  insert: [fillFromParent, setContext, fillDefaults, askInsert],
  copy: [fillFromParent, setContext, fillDefaults],
  enter: [enterInForm, enterInPlace],
  edit: [editInForm, editInPlace],
  remove: [askDelete, leaveOthers, confirmDelete, lockForDelete, removeRow],
};

/**
 * Where two of these spreads hold the same name, the later one wins, so their order matters; the
 * two operations written out at the end win over all of them.
 */
const methods: CoreGridOps = {
  ...rowOperations(profile),
  ...changeOperations,
  ...inPlaceOperations,
  ...totalOperations,
  ...queryRowOperations,
  ...documentOperations,
  /** The workflow client, when the page has it, reads the item's row and opens it. */
  flowOpened: (grid, to) => void $.flowOpened?.(grid, to),
  openMove,
};

// The cast shows `createObj` only `methods` as a type, so the compiler does not check `defaults`
// and `engine` against its parameter here.
$.fn.datagrid = createObj('datagrid', { methods, defaults: { editors }, engine: gridEngine } as { methods: object });

declare global {
  // Optional, since a page may lack the client: `flowOpened` in the methods then does nothing.
  interface JQueryStatic {
    /** @internal Filled by the workflow client. */
    flowOpened?: (grid: JQuery, to?: { page?: number }) => void;
  }
}
