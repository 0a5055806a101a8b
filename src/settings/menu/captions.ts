// The captions of the workflow tabs and of the work lists' header cells.
import $ from 'jquery';
import { escapeText } from '../../data/markup';

/** Tab link, text, and the badge that shows how many items wait there. */
const TABS = [
  ['home', 'homepage'],
  ['flow', 'userFlow'],
  ['todo', 'todo', 'spanTodo'],
  ['history', 'history', 'spanHistory'],
  ['notify', 'notify', 'spanNotify'],
  ['delay', 'delay', 'spanDelay'],
] as const;

/** Cells whose content stays: it is an icon. */
const ICON_CELLS = [
  ['FLOWIMPORTANT', 'important'],
  ['FLOWURGENT', 'urgent'],
] as const;

const CELLS = [
  ['FLOW_DESC', 'flow'],
  ['D_STEP_ID', 'workName'],
  ['USERNAME', 'sendFrom'],
  ['STATUS', 'status'],
  ['FORM_PRESENT_CT', 'flowCondition'],
  ['REMARK', 'remark'],
  ['UPDATE_WHOLE_TIME', 'date'],
  ['ATTACHMENTS', 'file'],
  ['SENDTO_NAME', 'sendTo'],
] as const;

const cell = (name: string): string => `th[name="${name}"]`;

export function localize(): void {
  for (const [tab, key, badge] of TABS) {
    const link = $(`a[href="#${tab}"]`).text(locale[key]);
    if (badge) link.append($('<span class="badge">').attr('id', badge));
  }
  for (const [name, key] of ICON_CELLS) window.setThTitle(cell(name), locale[key]);
  for (const [name, key] of CELLS) {
    $(cell(name)).text(locale[key]);
    window.setThTitle(cell(name), locale[key]);
  }
}

const TITLE = /\btitle:'(?:[^'\\]|\\.)*'/;

/** Writes a title into the options of header cells; their other options stay. */
export function setThTitle(selector: string, title: string): void {
  const option = `title:'${title.replace(/['\\]/g, '\\$&')}'`;
  for (const element of $(selector).get()) {
    const options = element.getAttribute('data-options');
    if (options !== null)
      element.setAttribute(
        'data-options',
        options.replace(TITLE, () => option),
      );
  }
}

/** The content of a button: an icon and a text. */
export const labelled = (icon: string, text: string): string =>
  `<i class="glyphicon glyphicon-${icon}" aria-hidden="true"></i> <span>${escapeText(text)}</span>`;
