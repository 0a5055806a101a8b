// The grids in which a wizard lists the columns of a command.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import { page } from '../../designer/support/page';
import { ask } from '../../designer/support/request';
import { caption } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import type { GridColumn } from '../../kit/desktop/grid';
import { keepEdits, showColumn } from './columnForm';
import { type ColumnRecord, inOrder } from './columns';
import { wizardKinds, wizardType } from './kinds';
import { fillPlace, leavePlace } from './reads';

/** Columns of the grid that are ticked in its cells, and all at once in its head. */
const FLAGS = ['grid', 'form'];

export const readColumns = (remoteName: string): Promise<ColumnRecord[]> => ask({ type: 'schema', mode: 'getColumn', remoteName });

function headOf(grid: JQuery, field: string): JQuery {
  const at = call('datagrid', grid, 'getColumnFields').indexOf(field);
  return at < 0 ? $() : grid.find('th').eq(at);
}

/** The sign over a column of flags: ticked when all are. */
function showAll(grid: JQuery, field: string): void {
  const head = headOf(grid, field);
  const all = call('datagrid', grid, 'getRows').every((row) => row[field]);
  if (!head.find('button').length) {
    const label = caption('selectAll');
    const button = $('<button type="button" class="wizard-all"><span aria-hidden="true"></span></button>').attr('title', label);
    button.on('click', () => checkGrid(button.children(), grid)).prependTo(head);
  }
  const button = head.children('button').attr({ 'aria-pressed': `${all}`, 'aria-label': `${head.text().trim()}: ${caption('selectAll')}` });
  button.children().attr('class', all ? 'icon-checked' : 'icon-unchecked');
}

function redraw(grid: JQuery): void {
  call('datagrid', grid, 'redraw');
  for (const field of FLAGS) showAll(grid, field);
}

export function fillGrid(grid: JQuery, records: readonly ColumnRecord[]): void {
  const isMaster = grid.is('#gridMaster');
  const rows = inOrder(records).map((record) => wizardKinds[wizardType()]?.row?.(record, isMaster) ?? { ...record });
  call('datagrid', grid, 'loadData', rows);
  call('datagrid', grid, 'selectRow', rows.length ? 0 : -1);
  showColumn(grid, rows[0]);
  redraw(grid);
}

/** Lists the columns of a command; without one the grid is emptied. `others` is what has to come with them. */
export function loadGrid<Others = undefined>(
  remoteName: string,
  grid: JQuery,
  { others, filled, undo }: { others?: Promise<Others>; filled?(others?: Others): void; undo?(): void } = {},
): void {
  const place = grid.attr('id') ?? '';
  const box = call('datagrid', grid, 'getPanel');
  const fill = (records: ColumnRecord[], given?: Others): void => {
    page.loaded(box);
    fillGrid(grid, records);
    filled?.(given);
  };
  if (!remoteName) {
    leavePlace(place);
    fill([]);
    return;
  }
  page.loading(box);
  fillPlace(place, Promise.all([readColumns(remoteName), others]), {
    fill: ([records, given]) => fill(records, given),
    undo() {
      page.loaded(box);
      undo?.();
    },
  });
}

/** Before another column is selected. */
export function onGridBeforeSelect(this: JQuery): void {
  keepEdits($(this));
}

export function onGridSelect(this: JQuery, _index: number, row: Row): void {
  keepEdits($(this)); // something may have been entered since
  showColumn($(this), row);
}

/** A box that shows a flag; the cell takes the presses. */
export function onGridFormatter(this: GridColumn, value: unknown): string {
  return `<input type="checkbox" tabindex="-1" class="wizard-flag" aria-label="${escapeText(this.title)}"${value ? ' checked' : ''}>`;
}

export function onGridClickCell(this: JQuery, index: number, field: string, value: unknown): void {
  if (!FLAGS.includes(field)) return;
  call('datagrid', $(this), 'updateRow', { index, row: { [field]: !value } });
  showAll($(this), field);
}

/** Ticks all rows of the column under the sign, or none. */
export function checkGrid(icon: JQuery | Element, grid: JQuery | Element): void {
  const set = $(grid as HTMLElement);
  const isTicked = $(icon as HTMLElement).hasClass('icon-unchecked');
  const field = FLAGS.find((name) => headOf(set, name).has($(icon as HTMLElement)[0]).length) ?? '';
  for (const row of call('datagrid', set, 'getRows')) if (field) row[field] = isTicked;
  redraw(set);
}
