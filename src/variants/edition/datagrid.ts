// The grid of the edition: rows are entered and changed in a form of their own.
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
import { byId, gridsOf } from '../../core/datagrid/grid';
import type { GridProfile, Read, Step } from '../../core/datagrid/model';
import { askBeforeLoad, gather, handOver, leaveEmptyPage, tellLoaded } from '../../core/datagrid/reading';
import { openReportPage } from '../../core/datagrid/reportPage';
import { itemOpener } from '../../core/workItems';
import type { ChangeSet, LoadParams, Row } from '../../data/records';
import { openingStatus } from '../../data/workflow/opening';
import { createObj } from '../../kit/control/registry';
import { commands, readonly, showTools, tellBeforeLoad } from '../shared/grids';
import { bothHold, conditionOf } from './conditions';
import { dialect, members } from './transport';

/** Fields with a number of their own go on from the highest one in the grid. */
const numberRow: Step<Row> = ({ options }, row) => {
  const form = byId(options.editForm);
  if (form.length) Object.assign(row, form.form('getAutoSeq', row));
  return true;
};

/** The page's handler may change what is sent, and its scripts find the condition in force as text among the options. */
const writeMembers: Step<Read> = ({ options }, read) => {
  // The text of a list of conditions is only written for page scripts.
  const params = options.whereItems ? { ...read.params, whereStr: null } : read.params;
  read.params = { tableName: options.tableName, ...members(params) };
  if (options.whereItems) options.whereStr = read.params.whereString as string;
  return true;
};

/** The condition that a page's handler writes into `whereStr` holds wherever the read names one. */
const askPage: Step<Read> = (grid, read) => {
  const { whereStr } = read.params;
  tellBeforeLoad(askBeforeLoad)(grid, read);
  const { params } = read;
  if (params.whereStr === whereStr) return true;
  const whereString = bothHold(params.whereStr, `${whereStr ?? ''}`);
  const queryWord = JSON.stringify({ ...JSON.parse(`${params.queryWord || '{}'}`), whereString });
  Object.assign(params, { whereStr: whereString, whereString, queryWord });
  return true;
};

/** An item's row is asked for by its condition alone. */
function membersOfItem(params: LoadParams): LoadParams {
  const { whereStr: _text, queryWord: _query, ...others } = members(params);
  return others;
}

const profile: GridProfile = {
  type: 'datagrid',
  head: ['command', 'rownumber'],
  pages: ['first', 'previous', 'pages', 'next', 'last'],
  onclick: ['operation', 'page'],
  events: { select: 'onSelect', load: 'onLoad' },
  source: () => $,
  commands,
  keys: [],
  start: [showTools, startReading],
  leave: [],
  read: [handOver, gather, writeMembers, askPage],
  loaded: [leaveEmptyPage, tellLoaded],
  insert: [fillFromParent, setContext, fillDefaults, numberRow, askInsert],
  copy: [fillFromParent, setContext, fillDefaults, askInsert],
  enter: [enterInForm],
  edit: [editInForm],
  remove: [askDelete, confirmDelete, lockForDelete, removeRow],
};

/** Page scripts know a table by the name that the page has for it; the engine's own name stands out of their sight. */
const getChangedDatas: typeof changeOperations.getChangedDatas = (set) =>
  gridsOf(set).flatMap(({ element, options: { remoteName = '' } }) =>
    changeOperations
      .getChangedDatas($(element))
      .map((one) =>
        'tableName' in one ? one : Object.defineProperty(dialect.changes([one], remoteName)[0] as ChangeSet, 'table', { value: one.table }),
      ),
  );

const { export: exportRows } = documentOperations;
const methods = {
  ...rowOperations(profile),
  ...changeOperations,
  getChangedDatas,
  readonly,
  export: exportRows,
  exportReport: openReportPage(conditionOf),
  flowOpened: itemOpener({
    delay: 0,
    members: membersOfItem,
    /** The item names its row: a list of conditions would take the place of that. */
    prepare: (grid) => void Object.assign(grid.datagrid('options'), { whereItems: null }),
    status: openingStatus,
  }),
};

$.fn.datagrid = createObj('datagrid', { methods, engine: gridEngine } as { methods: object });
