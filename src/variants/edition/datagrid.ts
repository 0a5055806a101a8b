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
import type { Grid, GridProfile, Read, Step } from '../../core/datagrid/model';
import { askBeforeLoad, gather, handOver, leaveEmptyPage, tellLoaded } from '../../core/datagrid/reading';
import { openReportPage } from '../../core/datagrid/reportPage';
import { itemOpener } from '../../core/workItems';
import { allHold } from '../../data/conditions';
import type { ChangeSet, LoadParams, Row } from '../../data/records';
import { openingStatus } from '../../data/workflow/opening';
import { createObj } from '../../kit/control/registry';
import { beginQuery, commands, readonly, showTools, tellBeforeLoad } from '../shared/grids';
import { conditionOf } from './conditions';
import { dialect, members } from './transport';

/** Fields with a number of their own go on from the highest one in the grid. */
const numberRow: Step<Row> = ({ options }, row) => {
  const form = byId(options.editForm);
  if (form.length) Object.assign(row, form.form('getAutoSeq', row));
  return true;
};

/** Page scripts find a list of conditions as text among the options, too. */
function writeText({ options }: Grid): void {
  const { whereItems } = options;
  if (whereItems) options.whereStr = conditionOf({ whereItems });
}

const writeMembers: Step<Read> = (grid, read) => {
  writeText(grid);
  read.params = { tableName: grid.options.tableName, ...members({ ...read.params, whereStr: grid.options.whereStr }) };
  return true;
};

/** A read names its condition three times: what the page's handler writes into one of the first two holds in all, beside what was there. */
const askPage: Step<Read> = (grid, read) => {
  const { params } = read;
  const { whereStr, whereString, queryWord } = params;
  tellBeforeLoad(askBeforeLoad)(grid, read);
  const isAsBefore = params.whereStr === whereStr && params.whereString === whereString;
  if (isAsBefore || params.queryWord !== queryWord) return true;
  const all = params.whereStr === whereStr ? `${params.whereString}` : allHold(params.whereStr, `${params.whereString ?? ''}`);
  const word = JSON.stringify({ ...JSON.parse(`${queryWord || '{}'}`), whereString: all });
  Object.assign(params, { whereStr: all, whereString: all, whereItems: null, queryWord: word });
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
  start: [showTools, startReading, beginQuery],
  leave: [],
  read: [handOver, gather, writeMembers, askPage],
  loaded: [leaveEmptyPage, tellLoaded],
  insert: [fillFromParent, setContext, fillDefaults, numberRow, askInsert],
  copy: [fillFromParent, setContext, fillDefaults, numberRow, askInsert],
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

const exportRows: typeof documentOperations.export = (set, given) => {
  gridsOf(set).forEach(writeText);
  documentOperations.export(set, given);
};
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
