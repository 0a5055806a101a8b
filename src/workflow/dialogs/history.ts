// What has been said of an item so far, step by step.
import type { FlowRow } from '../../data/workflow/item';
import { caption } from '../captions';
import { flowTable, part, type TableColumn } from './builder';

const COLUMNS: readonly (readonly [field: string, key: string, formatter?: string])[] = [
  ['S_STEP_ID', 'workName'],
  ['USER_ID', 'user'],
  ['USERNAME', 'sendFrom'],
  ['STATUS', 'status', 'flow.formatterStatus'],
  ['REMARK', 'remark', 'flow.formatterRemark'],
  ['UPDATE_WHOLE_TIME', 'date'],
];

export const historyTable = (more: readonly TableColumn[] = []): JQuery =>
  flowTable('dgHistoryRemark', [...COLUMNS.map(([field, key, formatter]) => ({ field, title: caption(key), formatter })), ...more], true);

/** The rows of another item must not be taken for this one's: the table is empty until they have arrived. */
export function showHistory(dialog: JQuery, item: FlowRow, onLoad?: (rows: FlowRow[]) => void): void {
  const table = part(dialog, 'dgHistoryRemark');
  table.flowgrid({
    flowType: 'gdvHis',
    whereStr: '',
    showCommand: false,
    pagination: true,
    pageSize: 10,
    row: item,
    onLoad: () => onLoad?.(table.flowgrid('getRows')),
  });
  table.flowgrid('loadData', { rows: [], total: 0 });
  table.flowgrid('load');
}

export const historyTitle = (): string => caption('historyRemark');
