// The items of a data list: one for each row, made of the columns' cells, with a menu of commands.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { guard, optionsOf } from '../../kit/control/registry';
import { family } from '../family';
import { select } from './rows';
import type { ListColumn, ListOptions } from './types';

const SPACE = '&nbsp;';
/** What the grid's own formatter makes of the stand-in for a missing value. */
const ESCAPED_SPACE = '&amp;nbsp;';

/**
 * Each entry names the option that allows the command, the key of its caption and the datalist
 * operation that it runs. Their order is kept in the menu, and an item without any allowed command
 * gets no menu button.
 */
const COMMANDS = [
  ['viewCommandVisible', 'view', 'viewRow'],
  ['editCommandVisible', 'edit', 'edit_row'],
  ['deleteCommandVisible', 'remove', 'delete_row'],
] as const;

const given = (options: ListOptions) => COMMANDS.filter(([flag]) => options[flag]);

/**
 * Null and undefined both count as missing, while 0, false and an empty string are values. Without
 * a formatter a value goes in as text, so `<b>` shows as characters; a formatter's answer goes in
 * as markup.
 */
function cell(list: HTMLElement, column: ListColumn, row: Row, index: number): JQuery {
  const value = row[column.field] ?? undefined;
  const made = $('<div></div>').addClass(column.columnCls ?? '');
  if (!column.formatter) return value === undefined ? made.html(SPACE) : made.text(`${value}`);
  const shown = guard('datalist', list, () => column.formatter?.(value ?? SPACE, row, index), escapeText(value));
  // A formatter that escapes its input turns the `&nbsp;` it got for a missing value into
  // `&amp;nbsp;`, which would show as the letters of the entity, so a real space takes its place.
  // An answer of null or undefined leaves the cell empty.
  return made.html(value === undefined && shown === ESCAPED_SPACE ? SPACE : `${shown ?? ''}`);
}

export function appendItem(list: HTMLElement, row: Row, index: number): void {
  const options = optionsOf<ListOptions>($(list), 'datalist');
  const content = $('<div class="row"></div>');
  const menu = $('<div class="col-xs-12 list-item-menu"></div>').appendTo(content);
  if (given(options).length) {
    const button = $($.createButton('btn-link', 'glyphicon-list', '', 'showCommand'));
    const names = given(options).map(([, key]) => text(key).trim());
    menu.append(button.attr('aria-label', names.join(', ')));
  }
  for (const column of options.columns ?? []) content.append(cell(list, column, row, index));
  $('<div class="list-item"></div>')
    .addClass(options.listCls ?? '')
    .data('row', row)
    .append(content)
    .appendTo(list);
}

/** The commands act on the selected item: opening the menu of another one selects it. */
function openMenu(list: HTMLElement, button: HTMLElement): void {
  select(list, $(button).closest('.list-item').get(0) as HTMLElement);
  const commands = given($(list).datalist('options')).map(([, key, operation]) => ({
    text: text(key).trim(),
    run: () => $(list).datalist(operation),
  }));
  family().skin.grid.openMenu?.(button, commands);
}

export function bindMenus(list: HTMLElement): void {
  const opener = '[command=showCommand]';
  // Earlier handlers go first, by their namespace: after a second binding one press would
  // otherwise call openMenu twice. The list holds the handlers, so items appended later are
  // covered too.
  $(list).off('.datalistmenu');
  $(list).on('click.datalistmenu', opener, (event) => openMenu(list, event.currentTarget as HTMLElement));
  $(list).on('keydown.datalistmenu', opener, (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    openMenu(list, event.currentTarget as HTMLElement);
  });
}
