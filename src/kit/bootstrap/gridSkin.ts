// How grids look on responsive pages.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { GridSkin, PageSign } from '../skin';
import { toggleMenu } from './commandMenu';

const signButton: GridSkin['signButton'] = (name, sign, title, command) => {
  const words = escapeText(title);
  // The icon has no text, so the title also serves as the button's spoken name. Without a command
  // the attribute is left out.
  const told = `${command ? ` command="${command}"` : ''} title="${words}" aria-label="${words}"`;
  return `<button type="button" class="${name} glyphicon glyphicon-${sign}"${told}></button>`;
};

const SIGNS: Record<string, string> = { refresh: '<i class="glyphicon glyphicon-refresh" aria-hidden="true"></i>' };

function pageEntry({ value, sign, title = '', state }: PageSign): string {
  // An empty title adds neither attribute, and the entry is then named by its sign.
  const label = title && ` title="${escapeText(title)}" aria-label="${escapeText(title)}"`;
  const told = state === 'active' ? ' aria-current="page"' : state === 'disabled' ? ' aria-disabled="true" tabindex="-1"' : '';
  // `showPages` finds the pressed entry again by this value after a redraw, and tells the active
  // and disabled ones by their class. A sign outside `SIGNS` is shown as it is.
  return `<li value="${value}"${state && ` class="${state}"`}><a href="#"${label}${told}>${SIGNS[sign] ?? sign}</a></li>`;
}

export const gridSkin: GridSkin = {
  selected: 'selected info',
  totals: 'bg-info',
  fault: 'has-error',
  column: { hidden: 'hidden', narrow: 'hidden-xs', middle: 'hidden-sm', nowrap: 'nowrap' },
  commands: { head: 'command', cell: 'datagrid-command nowrap' },
  /** On extra-small screens the commands stand in a menu of their own. */
  rowCommands(commands) {
    // Otherwise a row without commands would still get the menu button.
    if (!commands.length) return '';
    // `hidden-xs` here and `visible-xs-inline-block` on the menu button complement each other: a
    // screen shows either the single buttons or the menu.
    const buttons = commands.map(({ command, caption, icon }) => signButton('datagrid-btn hidden-xs', icon, caption, command));
    // Captions "Edit" and "Delete" name the menu button "Edit, Delete".
    const names = escapeText(commands.map(({ caption }) => caption).join(', '));
    const menu = `<button type="button" class="datagrid-btn visible-xs-inline-block glyphicon glyphicon-th-list" command="showCommand" aria-haspopup="true" aria-label="${names}"></button>`;
    return buttons.join('') + menu;
  },
  signButton,
  textButton: (name, caption, title) =>
    `<button type="button" class="btn btn-default ${name}" title="${escapeText(title)}">${escapeText(caption)}</button>`,
  sortSign: 'glyphicon-sort',
  plain: (name) => `<div class="table-responsive"><table class="${name} table table-hover table-condensed">
    <thead><tr></tr></thead><tbody></tbody></table></div><div class="text-center"><ul class="pagination"></ul></div>`,
  // Finds the toolbar only directly before the element; anything between them gives an empty
  // result.
  toolbar: (table) => $(table).prev('div.datagrid-toolitem'),
  tool: '.btn',
  caption: '.btn-text',
  // Follows the markup of `plain`: from the table up to its scrolling wrapper, then to the next
  // `div`, which holds the list. Change both together.
  pager: (table) => $(table).parent().nextAll('div').first().find('ul.pagination'),
  page: 'li',
  pages: (signs) => signs.map(pageEntry).join(''),
  more: 'btn btn-link btn-block',
  notice: 'alert alert-warning',
  openMenu: toggleMenu,
};
