// Rows as a table, whose rows the style sheet makes cards of on narrow screens.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { kit } from '../control/kit';
import { call, controlNamed } from '../control/registry';
import { page } from '../pages/helpers';
import { isSecondTap } from '../pages/secondTap';
import { bringToLife, fillCell } from './cells';
import { drawnIn, indexAround, setRecord } from './drawn';
import { defaults, type GridOptions, optionsOfGrid, stateOf } from './model';
import { keepFocus } from './tools';

const NARROW = 540;
/** Asked without a look at the window's own width, for which the browser would lay out what has just been drawn. */
export const isNarrow = (): boolean => window.matchMedia(`(max-width: ${NARROW}px)`).matches;

/** What can be done with a row: its look, sign, text and operation, and the option that may forbid it. */
const COMMANDS = [
  ['grid-view', 'check', 'viewText', 'viewRow', 'allowView'],
  ['grid-edit', 'edit', 'updateText', 'editRow', 'allowUpdate'],
  ['grid-delete', 'delete', 'deleteText', 'deleteRow', 'allowDelete'],
  ['grid-detail', 'grid', 'detailText', 'openDetail', undefined],
] as const;

/** The buttons of a row, which find it by where they stand. */
export function commandsFor(grid: HTMLElement, hasDetail: boolean): JQuery {
  const options = optionsOfGrid(grid);
  const made = COMMANDS.filter(([look]) => look !== 'grid-detail' || hasDetail).map(([look, icon, text, operation, allowed]) => {
    const button = $(page.createButton(defaults[text], icon, grid.dataset.theme ?? '', look));
    if (allowed && options[allowed] === false) return button.hide();
    return button.on('click', (event) => {
      event.preventDefault();
      if (operation !== 'deleteRow' || !isSecondTap(event)) call('datagrid', grid, operation, indexAround(event.currentTarget));
    });
  });
  return $(made.flatMap((button) => button.get()));
}

/** A master whose details stand on its edit page needs no button for them. */
function hasDetailButton({ detailObjectID, editPage }: GridOptions): boolean {
  const { marker } = controlNamed('datagrid') ?? {};
  return !!detailObjectID && !$(editPage ?? '').find(`.${marker}`).length;
}

function drawRow(grid: HTMLElement, row: Row, index: number, hasDetail: boolean): HTMLElement {
  const drawn = document.createElement('tr');
  setRecord(drawn, row, index);
  $('<td align="center" nowrap></td>').append(commandsFor(grid, hasDetail)).appendTo(drawn);
  for (const column of optionsOfGrid(grid).columns ?? []) {
    const cell = document.createElement('td');
    cell.setAttribute('field', column.field ?? '');
    if (column.nowrap) cell.setAttribute('nowrap', '');
    fillCell(cell, grid, column, row);
    drawn.append(cell);
  }
  return drawn;
}

export function resize(set: JQuery): void {
  if (isNarrow()) set.children('tbody').find('td[field]').removeAttr('style');
}

export function loadData(set: JQuery, rows: readonly Row[] = []): void {
  for (const grid of set.get()) {
    stateOf(grid).isUnread = false;
    const giveFocus = keepFocus(drawnIn(grid));
    call('datagrid', grid, 'createToolItem', rows);
    const head = $(grid).children('thead');
    head.find('.commandheader').remove();
    $(grid).children('tbody').remove();
    const hasDetail = hasDetailButton(optionsOfGrid(grid));
    const body = $('<tbody></tbody>').append(rows.map((row, index) => drawRow(grid, row, index, hasDetail)));
    if (head.length) body.insertAfter(head);
    else body.appendTo(grid);
    head.children('tr').prepend('<th class="commandheader"></th>');
    call('datagrid', grid, 'resize');
    kit().enhance(grid);
    giveFocus(drawnIn(grid));
    bringToLife(body[0]);
  }
}
