// The entries of a work list: what each shows, what may be done with it, and where it opens.
import { type Piece, toMarkup } from '../../data/formats/pieces';
import type { FlowRow } from '../../data/workflow/item';
import { mayRetake } from '../../data/workflow/words';

export type ListType = 'ToDoList' | 'ToDoHis' | 'Notify' | 'Delay';

const COMMON = ['STATUS', 'FORM_PRESENT_CT', 'REMARK', 'UPDATE_WHOLE_TIME'];
export const columnsOf = (type: ListType): string[] => ['D_STEP_ID', type === 'ToDoList' ? 'USERNAME' : 'SENDTO_NAME', ...COMMON];

/** The texts for what a step waits for, or for what was decided. Some servers send these words themselves. */
const STATUSES: Record<string, string> = {
  N: 'ApproveText',
  NR: 'ReturnText',
  Return: 'ReturnText',
  NF: 'RetakeText',
  NP: 'DraftText',
  A: 'PlusText',
  AA: 'PlusText',
  Plus: 'PlusText',
  F: 'NotifyText',
  P: 'SubmitText',
  V: 'ValidateText',
  X: 'RejectText',
  Z: 'CloseText',
};

/** What an item or a remark shows in a column. */
export function shownIn(column: string, row: FlowRow, texts: Record<string, unknown>): string {
  const value = `${row[column] ?? ''}`;
  return column === 'STATUS' ? `${texts[STATUSES[value]] ?? value}` : value;
}

export interface EntryOptions {
  row: FlowRow;
  titleColumn: string;
  columns: readonly string[];
}

/** The title, and under it the columns, two to a row. */
export function entryMarkup({ row, titleColumn, columns }: EntryOptions, captions: Record<string, unknown>): string {
  const textIn = (column: string): string => shownIn(column, row, captions);
  const cells = columns.map((column): Piece => {
    const caption = { tag: 'span', attributes: { class: 'ui-li-caption' }, inside: `${captions[column] || column}: ` };
    return { tag: 'td', attributes: { style: 'width:50%' }, inside: [caption, textIn(column)] };
  });
  const rows = cells.flatMap((_cell, i): Piece[] => (i % 2 ? [] : [{ tag: 'tr', inside: cells.slice(i, i + 2) }]));
  const title: Piece = { tag: 'h3', inside: `${captions[titleColumn] || titleColumn}: ${textIn(titleColumn)}` };
  const table: Piece = { tag: 'table', attributes: { style: 'width:100%' }, inside: { tag: 'tbody', inside: rows } };
  return toMarkup({ tag: 'li', inside: { tag: 'a', attributes: { href: '#' }, inside: [title, table] } });
}

/** Statuses of sent items that can't be taken back; some servers say them in Chinese. */
const KEPT = { keeps: ['NR', 'A', 'Return', 'Plus', '退回', '加簽', '加签'] };

export const isRetakable = (item: FlowRow, user: string): boolean => !!user && mayRetake(item, user, KEPT);

/** An item whose added approvals are unknown can't be decided upon, either. */
const isDecidable = ({ PLUSROLES }: FlowRow): boolean => PLUSROLES === '';

/** The entries of a pop-up menu that an item hides. */
export function hiddenEntries(item: FlowRow, isMine: (item: FlowRow) => boolean): string[] {
  const isReturned = isDecidable(item) && !['0', '5'].includes(`${item.FLNAVIGATOR_MODE}`) && item.STATUS !== 'NP';
  const shown: Record<string, () => boolean> = { approve: () => isDecidable(item), return: () => isReturned, retake: () => isMine(item) };
  return Object.keys(shown).filter((name) => !shown[name]());
}
