// `flowgrid`: a work list, or a table inside a workflow dialog. The grid engine over the workflow handler.
import $ from 'jquery';
import { headCells } from '../../core/datagrid/columns';
import { changeOperations, rowOperations } from '../../core/datagrid/engine';
import { call, gridsOf, handle, mask, rowAt } from '../../core/datagrid/grid';
import { commandsFor as commandsIn } from '../../core/datagrid/markup';
import type { Grid, GridProfile, Read, Step, Wait } from '../../core/datagrid/model';
import { leaveEmptyPage } from '../../core/datagrid/reading';
import type { ColumnOptions } from '../../core/datagrid/types';
import { family } from '../../core/family';
import type { DatasetResult, Row } from '../../data/records';
import type { Transport } from '../../data/rowset';
import { clientInfoToCome } from '../../data/user';
import { commandsFor, hasCommands, LISTS } from '../../data/workflow/lists';
import { loadingText } from '../../kit/bootstrap/mask';
import { type Control, parseOptions } from '../../kit/control/registry';
import type { RowCommand } from '../../kit/skin';
import { deviceParameter } from '../../platform/deviceParameter';
import type { Failure } from '../../platform/requests';
import { caption } from '../captions';
import { flow } from '../flow';
import { askFlow } from '../send';
import { type FlowGridOptions, listOperations } from './commands';
import { drawAround } from './keyboard';
import { loadFlowDropDownData, showChosen } from './names';

/** Work lists are read, never saved: the item itself moves on. */
const source: Transport = {
  loadData(_name, { rows, page, whereStr, sort, order, whereItems, parentTable, parentRow, list }, success, failure, completion) {
    const where = [
      ['rows', rows],
      ['page', page],
      ['whereStr', whereStr],
      ['filter', whereStr],
      ['sort', sort],
      ['order', order],
      ['whereItems', whereItems],
      ['parentTable', parentTable],
      ['parentRow', parentRow],
    ] as const;
    const fields = [...where, ...Object.entries((list as object) ?? {}), ['cordovaP', deviceParameter()]] as [string, unknown][];
    const asResult = (answer: DatasetResult | Row[]): void =>
      success(Array.isArray(answer) ? { rows: answer, total: answer.length } : answer);
    // A server without workflow answers with something else than a list: the rows stay as they are.
    const failed: Failure = (request, kind) =>
      kind === 'parsererror' ? console.warn(`No list: ${request.responseText}`) : failure?.(request);
    askFlow<DatasetResult | Row[]>(fields, { json: true, success: asResult, failure: failed, completion });
  },
  addLock: (_name, _keys, row, _type, result) => result(row),
  removeLock: (_name, _keys, _rows, result) => result(),
  askIfSame: (_resemblance, answer) => answer(false),
  updateData: (_name, _changes, _check, _success, _failure, completion) => completion?.(),
};

const boxesOf = (element: Element): JQuery => $(element).find('tbody input[name=todoCheckbox]');

/** The box above a column of boxes ticks all of them. */
function dressCheckBoxes({ element }: Grid): void {
  for (const cell of headCells(element).filter((one) => parseOptions(one).field === 'checkBox')) {
    const box = $('<input type="checkbox">').attr('aria-label', caption('all'));
    box.on('change', () => void boxesOf(element).prop('checked', box.prop('checked')));
    $(cell).addClass('flow-check').attr('title', caption('all')).empty().append(box);
  }
}

/** In a new tab the server has yet to say who is logged on. The rows stand meanwhile. */
let user: Promise<void> | undefined;

function askUser(): void {
  user ??= clientInfoToCome()?.then(() => {
    user = undefined;
  });
}

/** What he can take back offers it as soon as he is known. The other rows stay as they are: somebody may be about to press there. */
function offerRetake(grid: Grid): void {
  for (const [index, row] of grid.set.rows.entries()) {
    const commands = commandsIn(grid, row);
    if (!commands.some(({ command }) => command === 'retake')) continue;
    const cell = $(rowAt(grid, index) ?? []).children('.datagrid-command');
    const focused = cell.find(':focus').attr('command');
    cell.html(family().skin.grid.rowCommands(commands)).find(`[command="${focused}"]`).trigger('focus');
  }
}

const start: Step<void> = (grid) => {
  const { parentObject, parentTable, readonly } = grid.options;
  if ((grid.options as FlowGridOptions).flowType === 'history') askUser();
  const { toolbar, tool } = family().skin.grid;
  dressCheckBoxes(grid);
  if (readonly) toolbar(grid.element).find(tool).hide();
  if (parentObject && !parentTable) return false;
  grid.options.remoteName ||= (grid.options as FlowGridOptions).flowType ?? 'flow';
  call(grid, 'bindEvent');
  if (grid.options.queryObj) call(grid, 'initQuery');
  return true;
};

const gather: Step<Read> = (grid, read) => {
  const { flowType = '', row } = grid.options as FlowGridOptions;
  read.params = { ...grid.set.params(), list: LISTS[flowType]?.(row) };
  return true;
};

/** Rows that a page has added are never saved: nothing is lost by reading others. */
const forgetAdded: Wait<void> = (grid, _, next) => {
  grid.set.dropChanges();
  next();
};

/** The handler hears of the read and can't change it: what it sets counts from the next one on. */
const tellBefore: Step<Read> = (grid) => {
  handle(grid, 'onBeforeLoad', grid.options);
  return true;
};

/** The names of the flows are read with the first rows of a list. */
const readNames: Step<DatasetResult> = (grid) => {
  const { Type } = LISTS[(grid.options as FlowGridOptions).flowType ?? '']?.() ?? {};
  const names = $(document.getElementById(`dd${Type}`) ?? []);
  if (names.find('li').length) showChosen($(grid.element), names);
  else if (names.length) loadFlowDropDownData($(grid.element), Type);
  return true;
};

/** Whoever has done the last item of a search finds the others. One that finds nothing from the start says so. */
const leaveEmptySearch: Step<DatasetResult> = (grid, { rows, total }) => {
  const options = grid.options as FlowGridOptions;
  const { search } = options;
  if (!search || search.whereStr !== options.whereStr) return true; // a page script's own condition
  if (rows.length || total) search.hasFound = true;
  else if (search.hasFound) {
    const { whereStr, whereItems } = parseOptions(grid.element) as FlowGridOptions;
    options.search = undefined;
    call(grid, 'setWhere', whereStr ?? whereItems ?? '1=1');
  }
  return true;
};

const tellLoaded: Step<DatasetResult> = (grid) => {
  $(grid.element).find('.flow-check input').prop('checked', false);
  $(document).trigger('flowlist');
  handle(grid, 'onLoad');
  return true;
};

const commandsOf =
  (flowType: string) =>
  (row: Row): RowCommand[] =>
    commandsFor(flowType, row, (item) => !user && flow.retakeVisible(item)).map(({ command, texts, icon }) => ({
      command,
      caption: caption(...texts),
      icon,
    }));

const commands = ({ flowType = '', showCommand }: FlowGridOptions): ReturnType<GridProfile['commands']> =>
  showCommand === false || !hasCommands(flowType) ? [] : commandsOf(flowType);

const profile: GridProfile = {
  type: 'flowgrid',
  head: ['sort', 'command', 'rownumber'],
  pages: ['first', 'previous', 'pages', 'next', 'last'],
  onclick: ['operation'],
  events: { select: 'onSelect', load: 'onLoad' },
  source: () => source,
  commands,
  keys: [],
  start: [start],
  leave: [forgetAdded],
  read: [gather, tellBefore],
  loaded: [readNames, leaveEmptyPage, leaveEmptySearch, tellLoaded],
  insert: [],
  copy: [],
  enter: [],
  edit: [],
  remove: [],
};

const rows = rowOperations(profile);

const BOXES: Record<string, string> = {
  checkBox: '<input type="checkbox" name="todoCheckbox">',
  radio: '<input type="radio" name="delayRadio">',
};

/**
 * The header's own text names a column, before its option does. Formatters are told the column's position. Two fields stand for no member
 * of the row but for the means to choose it.
 */
function getColumnOption(set: JQuery, field: string, before = 0): ColumnOptions | undefined {
  const options = rows.getColumnOption(set, field, before);
  if (!options) return undefined;
  const box = BOXES[field]?.replace('>', ` aria-label="${caption('select')}">`);
  if (box) return { ...options, title: '', formatter: () => box };
  const at = (set.flowgrid('getColumnFields') as string[]).flatMap((one, i) => (one === field ? [i] : []))[before];
  const { title, formatter } = options;
  return {
    ...options,
    title: headCells(set[0])[at]?.textContent?.trim() || title,
    ...(formatter && {
      formatter(value, row) {
        return formatter.call(this, value, row, at);
      },
    }),
  };
}

/** The list tells how many items it has: beside its tab, or in the title of its card. */
function tellCount({ element }: Grid, total: number): void {
  if (!element.id.includes('dg')) return;
  const id = element.id.replace('dg', 'span');
  $(document.getElementById(id) ?? []).text(total);
  const title = $(element).closest('.tarn-card').find('.card-header-title');
  const key = element.id.replace('dg', '').toLowerCase();
  if (title.length) title.text(`${caption(key)} `).append($('<span class="badge"></span>').attr('id', id).text(total));
}

function loadData(set: JQuery, answer: DatasetResult): void {
  for (const grid of gridsOf(set)) {
    drawAround(grid, () => rows.loadData($(grid.element), answer));
    tellCount(grid, answer.total ?? 0);
    void user?.then(() => offerRetake(grid));
  }
}

const masks = new WeakMap<Element, () => void>();

const methods = {
  ...rows,
  getColumnOption,
  loadData,
  appendRow: changeOperations.appendRow,
  loadFlowDropDownData,
  /** The `message` stands in the place of the usual sign. */
  loading(set: JQuery, message?: string): void {
    for (const grid of gridsOf(set).filter(({ element }) => !masks.has(element))) {
      masks.set(grid.element, mask(grid));
      if (!message) continue;
      const block = $(grid.element).closest('div');
      $.loaded(block);
      loadingText(block, message);
    }
  },
  loaded(set: JQuery): void {
    for (const { element } of gridsOf(set)) {
      masks.get(element)?.();
      masks.delete(element);
    }
  },
  ...listOperations,
};

$.fn.flowgrid = $.createFlowObj('flowgrid', { methods });
type FlowGridMethods = typeof methods;

declare global {
  interface FlowGridOps extends FlowGridMethods {}
  interface JQuery {
    flowgrid: Control<FlowGridOps, FlowGridOptions>;
  }
}
