// The grids that stand in several dialogs: what has been said of an item, and its files.
import $ from 'jquery';
import { call } from '../../../kit/desktop/control';
import type { GridColumn, GridOptions } from '../../../kit/desktop/grid';
import { rowToolView } from '../../../kit/desktop/grid/rowTools';
import { openFile } from '../../../platform/fileWindow';
import { serverAddress } from '../../../platform/settings';
import type { StoredFile } from '../../uploads';
import { type Flow, flow } from '../members';
import type { FlowItem } from '../types';
import { desktopWords } from '../words';
import { caption, HAS_FILES } from './builder';
import { startList } from './lists';

export const column = (field: string, width: number, ...keys: string[]): GridColumn => ({ field, width, title: caption(...keys) });

type Cells = 'formatStatus' | 'formatDatetime' | 'formatSize';
/** Looked up when a cell is drawn: a page script may have put its own in place. */
const shown = (name: Cells & keyof Flow): GridColumn['formatter'] =>
  function format(value, row, index) {
    return flow[name](value, row, index);
  };

/** What all grids of these dialogs look like. */
export const LOOK = { rownumbers: true, striped: true, wrapped: true, fitColumns: true, fit: true } satisfies GridOptions;

export function initCommentGrid(grid: JQuery, { LISTID }: FlowItem): void {
  const name = caption('historyRemark');
  startList('datagrid', grid.attr('aria-label', name), name, {
    ...LOOK,
    queryParams: { mode: 'getFlowData', dataType: 'history', value: LISTID },
    columns: [
      column('S_STEP_ID', 85, 'activity', 'name'),
      column('USERNAME', 75, 'user', 'name'),
      { ...column('STATUS', 80, 'status'), formatter: shown('formatStatus') },
      column('REMARK', 130, 'remark'),
      { ...column('DATETIME', 100, 'datetime'), formatter: shown('formatDatetime') },
    ],
  });
}

/** Files that were uploaded here: they stay, whenever the item's own are read. */
const added = new WeakMap<Element, StoredFile[]>();

/** Adds files to the item whose dialog this is, and shows them there. */
export function addFiles(dialog: JQuery, files: readonly StoredFile[]): void {
  dialog.addClass(HAS_FILES);
  for (const grid of dialog.find('.flow-files').get()) {
    added.get(grid)?.push(...files);
    for (const file of files) call('datagrid', grid, 'appendRow', { ...file });
    call('tabs', $(grid).closest('.tabs'), 'select', $(grid).closest('.tab-panel'));
  }
}

export function initAttachmentGrid(grid: JQuery, { ATTACHMENTS = '' }: FlowItem): void {
  const name = caption('attachment');
  const own: StoredFile[] = [];
  added.set(grid.addClass('flow-files')[0], own);
  startList('datagrid', grid.attr('aria-label', name), name, {
    ...LOOK,
    view: rowToolView,
    queryParams: { mode: 'getAttachment', value: ATTACHMENTS },
    loadFilter: (files: StoredFile[]) => [...files, ...own],
    rowToolItems: [{ text: caption('download'), iconCls: 'icon-flow-select', onclick: 'downloadAttachment' }],
    columns: [column('name', 160, 'attachment', 'name'), { ...column('size', 80, 'size'), formatter: shown('formatSize') }],
  });
}

export const attachmentsIn = (grid: JQuery): string => desktopWords.files(call('datagrid', grid, 'getRows').map(({ name }) => `${name}`));

export const fileAddress = (name: unknown): string => serverAddress(`../file?q=${encodeURIComponent(`${name ?? ''}`)}`);

/** The grid's row tool calls it by its name. */
function downloadAttachment(this: JQuery, index: number): void {
  openFile(fileAddress(call('datagrid', $(this), 'getRows')[index]?.name));
}
Object.assign(window, { downloadAttachment });
