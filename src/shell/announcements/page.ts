// The announcement page: what the user has not read yet; a tap marks one as read.
import $ from 'jquery';
import { unreadBy } from '../../data/conditions';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import { send } from '../../platform/requests';
import { caption, fillCaptions } from '../captions';
import { type Announcement, readNote } from './read';

const page = window as unknown as { databaseType?: string; getClientInfo(key: string): string };
const grid = (): JQuery => $('#dgMaster');

fillCaptions();

/** Empty until the first, empty read has ended. */
let user: string | undefined;

/** The small screen's menu of commands would have nothing to offer here: its button marks the row as read, like the whole row. */
function showMarks(): void {
  const buttons = grid()
    .find('[command=showCommand]')
    .attr({ command: '', title: caption('HaveRead'), 'aria-label': caption('HaveRead') });
  buttons.removeAttr('aria-haspopup').removeClass('glyphicon-option-horizontal glyphicon-th-list').addClass('glyphicon-remove');
}

function dgMasterOnLoad(): void {
  showMarks();
  if (user !== undefined) return;
  user = page.getClientInfo('_USERCODE');
  grid().datagrid('setWhere', encodeURIComponent(unreadBy(user, page.databaseType)));
}

/** Those that are being marked: a double press means it once. */
const marked = new Set<Row>();

function OnSelectGridM(_index: number, row: Row): void {
  const { ANNOUNCEMENT_ID } = row as unknown as Announcement;
  if (marked.has(row)) return;
  marked.add(row);
  send(...readNote(ANNOUNCEMENT_ID, user ?? ''), { success: () => grid().datagrid('load'), completion: () => marked.delete(row) });
}

/** A cell's formatter gives markup; the announcement is text, whose line breaks the page's style keeps. */
const CONTENT_FS = (value: unknown): string => escapeText(value);

Object.assign(window, { dgMasterOnLoad, OnSelectGridM, CONTENT_FS });
