// A view with buttons in every row. Which of them a row has, the page may decide.
import $ from 'jquery';
import { escapeText } from '../../../data/markup';
import { readAction } from '../../../data/options';
import type { Row } from '../../../data/records';
import { wordFor } from '../../../data/texts';
import { contextOf, guard } from '../../control/registry';
import { controlNamed, optionsOf } from '../control';
import type { GridColumn, GridView, RowTool } from './types';

const SIGN = 28;
const PADDING = 8;
const LETTER = 8;

type Asked = (tool: RowTool, index: number, row: Row) => unknown;

/** The page's function is looked up at each drawing: it may come with a later script. */
function isOffered(tool: RowTool, index: number, row: Row): boolean {
  const { onRenderRowToolItem: ask } = window as { onRenderRowToolItem?: Asked };
  return typeof ask !== 'function' || guard('datagrid row tool', undefined, () => ask(tool, index, row), true) !== false;
}

function buttonOf({ iconCls, text = '', name }: RowTool, at: number): string {
  const sign = iconCls ? `<span class="${escapeText(iconCls)}" aria-hidden="true"></span>` : '';
  const title = escapeText(text || wordFor(name || iconCls?.replace(/^icon-/, '')));
  return `<button type="button" class="datagrid-tool" tabindex="-1" data-tool="${at}" title="${title}">${sign}${escapeText(text)}</button>`;
}

/**
 * An operation of the grid, else a function of the page: it gets the row's index, with the grid as its receiver. In a list with an address
 * of its own the page's comes first, since what families add to grids is meant for their own rows.
 */
function runTool(grid: JQuery, { onclick }: RowTool, index: number): void {
  const { methods = {} } = controlNamed('datagrid') ?? {};
  const isPages = !!optionsOf(grid, 'datagrid')?.url && typeof (window as unknown as Record<string, unknown>)[`${onclick}`] === 'function';
  if (typeof onclick === 'function') onclick.call(contextOf(grid[0]), index);
  else if (onclick && !isPages && Object.prototype.hasOwnProperty.call(methods, onclick)) methods[onclick](grid, index);
  else if (onclick) readAction(onclick)(contextOf(grid[0]), index);
}

const widthOf = (tools: readonly RowTool[]): number =>
  tools.reduce((sum, { iconCls, text = '' }) => sum + (iconCls ? SIGN : PADDING) + text.length * LETTER, PADDING);

export const rowToolView: GridView = {
  columns: ({ rowToolItems = [] }): GridColumn[] => [
    {
      field: '_command',
      command: true,
      width: widthOf(rowToolItems),
      formatter: (_value, row, index) => rowToolItems.map((tool, at) => (isOffered(tool, index, row) ? buttonOf(tool, at) : '')).join(''),
      press(index, _row, button) {
        const tool = rowToolItems[Number((button as HTMLElement).dataset.tool)];
        if (tool) guard('datagrid row tool', button, () => runTool($(this), tool, index), undefined);
      },
    },
  ],
};
