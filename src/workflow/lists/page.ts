// The page of the work lists: its lists start and are read, and its fixed parts show the system's texts.
import $ from 'jquery';
import { guard } from '../../kit/control/registry';
import { readRecord, session } from '../../platform/storage';
import { caption } from '../captions';
import { dressTabs, paneOf } from '../tabs';
import { LEFT, type LeftList } from './commands';

const LISTS = ['dgTodo', 'dgHistory', 'dgFlowRunOver', 'dgNotify', 'dgDelay'];
/** Read at the start; the finished items are read when somebody asks for them. */
const READ = ['dgTodo', 'dgHistory', 'dgNotify', 'dgDelay'];

const byIds = (ids: readonly string[]): JQuery => $(ids.flatMap((id) => document.getElementById(id) ?? []));

const HEADS: Record<string, [key: string, smallOnly?: boolean]> = {
  FLOWIMPORTANT: ['important', true],
  FLOWURGENT: ['urgent', true],
  FLOW_DESC: ['flow'],
  D_STEP_ID: ['workName'],
  USERNAME: ['sendFrom'],
  STATUS: ['status'],
  FORM_PRESENT_CT: ['flowCondition'],
  REMARK: ['remark'],
  UPDATE_WHOLE_TIME: ['date'],
  ATTACHMENTS: ['file'],
  SENDTO_NAME: ['sendTo'],
};

const BUTTONS: Record<string, readonly string[]> = {
  btnApproveAll: ['approve', 'all'],
  btnReturnAll: ['back', 'all'],
  btnDeleteAll: ['remove', 'all'],
  btnRefresh: ['refresh'],
  btnQuery: ['query'],
};

/** Names columns, in their header and in the labels of their cells; `smallOnly` leaves the header without a text. */
function setThTitle(cells: JQuery, title: string, smallOnly = false): void {
  for (const cell of cells.get()) {
    $(cell).children('.title').remove();
    if (!smallOnly) $(cell).prepend($('<span class="title"></span>').text(title));
    const options = cell.getAttribute('data-options');
    const written = `title:'${title.replace(/[\\']/g, '\\$&')}'`;
    if (options !== null)
      cell.setAttribute(
        'data-options',
        options.replace(/\btitle\s*:\s*(?:'(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*")/, () => written),
      );
  }
}

/** Puts the texts in force on the page; parts that it lacks are passed over. */
function localize(): void {
  const link = (name: string): JQuery => $(`a[href="#${name}"]`);
  link('home').text(caption('homepage'));
  link('flow').text(caption('userFlow'));
  for (const name of ['todo', 'history', 'notify', 'delay']) {
    const count = $('<span class="badge"></span>').attr('id', `span${name[0].toUpperCase()}${name.slice(1)}`);
    link(name)
      .text(`${caption(name)} `)
      .append(count);
  }
  for (const [name, [key, smallOnly]] of Object.entries(HEADS)) setThTitle($(`.flowgrid th[name=${name}]`), caption(key), smallOnly);
  for (const [id, keys] of Object.entries(BUTTONS)) byIds([id]).text(caption(...keys));
}

/** This part comes after the page's own scripts, which may have functions of these names. */
const own = window as unknown as { localize: typeof localize; setThTitle: typeof setThTitle };
own.localize ??= localize;
own.setThTitle ??= setThTitle;

/** The tabs behind which lists stand. */
const tabsOf = (lists: JQuery): JQuery => $('[data-toggle="tab"]').filter((_, tab) => lists.closest(paneOf(tab)).length > 0);

/** The list from which an item was opened last: at the same page, and with the flow that was chosen there or what was searched for. */
function lastList(): { list: JQuery; page?: number } {
  const wanted = window.location.hash.slice(1);
  const list = byIds(LISTS).filter((_, one) => ($(one).flowgrid('options') as LeftList).flowType === wanted);
  const { flowType, page, ...conditions } = readRecord<LeftList>(session, LEFT) ?? {};
  session.remove(LEFT);
  if (!list.length || flowType !== wanted) return { list };
  Object.assign(list.flowgrid('options'), conditions);
  return { list, page };
}

/** The texts come first: the lists read their column titles from the header. A page's own function has the last word on them. */
export function startLists(): void {
  if (!byIds(LISTS).length) return;
  localize();
  if (own.localize !== localize) guard('localize', undefined, own.localize, undefined);
  byIds(LISTS).flowgrid('init');
  const { list, page } = lastList();
  byIds(READ).not(list).flowgrid('load');
  dressTabs(tabsOf(byIds(LISTS)).closest('ul'));
  if (list.is('#dgFlowRunOver')) list.flowgrid('gotoEnd');
  list.flowgrid('load', { page });
  tabsOf(list).tab('show');
  // Whoever goes back from an item finds the page as it was left; the item may have moved on.
  window.addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return;
    for (const list of byIds(LISTS).get()) {
      const { page } = $(list).flowgrid('options');
      if (page) $(list).flowgrid('load', { page });
    }
  });
}
