// Rows as a list, each in lines of captions and values: a grid that is drawn in another way. All it lacks here is the grid's.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { kit } from '../control/kit';
import { call, controlNamed, createControl } from '../control/registry';
import { bringToLife, fillCell } from '../grid/cells';
import { dataFor, getData, indexAround, setRecord } from '../grid/drawn';
import { type Column, type GridOptions, optionsOfGrid, stateOf } from '../grid/model';
import { commandsFor, isNarrow } from '../grid/table';
import { openMenu } from './menu';

const isCompact = ({ gridViewType }: GridOptions): boolean => gridViewType === 'listitem';

/** How many columns share a line, but for the first, which has one of its own. */
function columnsPerLine(options: GridOptions): number {
  if (isNarrow()) return isCompact(options) ? 2 : 1;
  // A listColumnCount of 0 or none puts no limit on a line: everything after the first column
  // shares one.
  return isCompact(options) ? 4 : options.listColumnCount || Number.POSITIVE_INFINITY;
}

/**
 * Six columns a to f with two per line give [a], [b, c], [d, e], [f]. With an infinite count just
 * the second column opens a new line, since 0 % Infinity is 0 and any later position leaves a
 * remainder. No columns give no lines.
 */
export function inLines<T>(columns: readonly T[], perLine: number): T[][] {
  const lines = columns.slice(0, 1).map((first) => [first]);
  columns.slice(1).forEach((column, at) => {
    if (at % perLine) lines[lines.length - 1].push(column);
    else lines.push([column]);
  });
  return lines;
}

function cellsFor(grid: HTMLElement, column: Column, row: Row): HTMLElement[] {
  const options = optionsOfGrid(grid);
  const caption = $('<td class="ui-li-caption"><div class="ui-li-desc"></div></td>');
  const value = $('<td><div class="ui-li-desc"></div></td>');
  // A compact list shows no captions, but the empty cell stays, so a column is a pair of cells in
  // both looks.
  if (isCompact(options)) caption.css('width', 0);
  else
    caption
      .css('width', options.listCaptionWidth ?? '')
      .children()
      .html(column.caption ?? '');
  // Compared by identity, which holds because inLines regroups the column objects without copying
  // them.
  value.toggleClass('ui-li-title', isCompact(options) && column === options.columns[0]);
  fillCell(value.children()[0], grid, column, row);
  return [caption[0], value[0]];
}

const drawLine = (grid: HTMLElement, line: readonly Column[], row: Row): JQuery =>
  $('<table><tbody><tr></tr></tbody></table>')
    .find('tr')
    .append(line.flatMap((column) => cellsFor(grid, column, row)))
    .end();

/** What stands in an entry may be pressed for itself. */
function isForEntry({ target }: JQuery.TriggeredEvent, source: JQuery): boolean {
  // Climbs from what was pressed to the nearest thing that could take the press. Plain text in a
  // line leads to the source link and counts for the entry; a button inside a cell is met first
  // and keeps the press to itself.
  const [pressed] = $(target as Element).closest('a, input, button, [data-role="popup"], li');
  return pressed === source[0] || !!pressed?.matches('li');
}

/**
 * An entry has one of two forms: with allowPopMenu its lines stand in a link that opens the menu,
 * otherwise the row's command buttons stand beside the lines.
 */
function drawItem(grid: HTMLElement, lines: readonly Column[][], row: Row, index: number): HTMLElement {
  const { allowPopMenu, detailObjectID } = optionsOfGrid(grid);
  const item = document.createElement('li');
  setRecord(item, row, index);
  const drawn = lines.map((line) => drawLine(grid, line, row));
  if (!allowPopMenu) return $(item).append($('<p class="ui-li-aside"></p>').append(commandsFor(grid, !!detailObjectID)), ...drawn)[0];
  const source = $('<a href="#" class="popupSource ui-btn ui-btn-icon-right ui-icon-carat-r"></a>').append(...drawn);
  return $(item)
    .append(source)
    .on('click', (event) => {
      // A press that something inside has already dealt with opens no menu.
      if (event.isDefaultPrevented() || !isForEntry(event, source)) return;
      event.preventDefault();
      // The index is looked up at the press, from the record that setRecord has tied to the item.
      openMenu(grid, item, indexAround(item));
    })[0];
}

function loadData(set: JQuery, rows: readonly Row[] = []): void {
  for (const grid of set.get()) {
    const [options, state] = [optionsOfGrid(grid), stateOf(grid)];
    state.isUnread = false;
    // The table stays in the document, hidden, because the list, the note and the bars are placed
    // relative to it.
    $(grid).hide();
    $(state.list ?? []).remove();
    call('datagrid', grid, 'createToolItem', rows);
    // Remembered for resize, which compares it with the present width.
    options.actualColumnCount = columnsPerLine(options);
    const lines = inLines(options.columns ?? [], options.actualColumnCount);
    const list = $('<ul data-role="listview" data-inset="true"></ul>').append(rows.map((row, index) => drawItem(grid, lines, row, index)));
    // Directly after the grid, and so above the note and the footer that createToolItem has
    // placed.
    [state.list] = list.insertAfter(grid).get();
    kit().enhance(list[0]);
    bringToLife(list[0]);
  }
}

/** Draws the rows anew when the screen has become wide or narrow since. */
function resize(set: JQuery): void {
  for (const grid of set.get()) {
    const options = optionsOfGrid(grid);
    const narrowest = isCompact(options) ? 2 : 1;
    const { actualColumnCount = 0 } = options;
    // A compact list drawn wide has 4 and is redrawn on a narrow screen, as 4 > 2; drawn narrow it
    // has 2 and is redrawn on a wide one. Before the first drawing the count is 0, which matches
    // neither case.
    const isOther = isNarrow() ? actualColumnCount > narrowest : actualColumnCount === narrowest;
    if (isOther) call('datalist', grid, 'loadData', getData($(grid)));
  }
}

const control = createControl('datalist', {
  marker: 'tarn-datalist',
  fallback: 'datagrid',
  methods: {
    // Looked up when it is called, and does nothing if no datagrid is registered.
    initialize: (set, given?: object) => void controlNamed('datagrid')?.methods.initialize(set, given),
    /** @internal */
    loadData,
    /** @internal */
    getData: dataFor,
    /** @internal */
    resize,
  },
});

/**
 * For the compiler alone: it lets calls to 'datalist' be checked against the methods above.
 */
declare module '../control/registry' {
  interface Controls {
    datalist: typeof control;
  }
}

/**
 * The last width seen, shared by all lists of the window; each list then decides for itself
 * whether to redraw.
 */
let width = window.innerWidth;
window.addEventListener('resize', () => {
  if (width === window.innerWidth) return; // a keyboard takes only of the height
  width = window.innerWidth;
  call('datalist', $('.tarn-datalist'), 'resize');
});
