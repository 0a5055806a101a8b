// How grids look on pages of the second kit.
import $ from 'jquery';
import type { GridSkin, PageSign } from '../skin';
import { createButton } from './buttons';

const LOOK = 'basic primary';

/**
 * From the names that grids use to those of this kit. A sign without an entry keeps its own name
 * in `signButton`, but is shown as text in `pageButton`, as page numbers are.
 */
const SIGNS: Record<string, string> = {
  'eye-open': 'eye',
  refresh: 'refresh',
  '«': 'angle double left',
  '‹': 'angle left',
  '›': 'angle right',
  '»': 'angle double right',
};

function pageButton({ value, sign, title, state }: PageSign): string {
  const icon = SIGNS[sign];
  // The active page gets `active disabled` and `aria-current`, and stays in the order of the tab
  // key. A disabled one, such as « on the first page, gets `disabled` and is taken out of that
  // order.
  const off = state && (state === 'active' ? ' active disabled' : ' disabled');
  const told = state === 'active' ? ' aria-current="page"' : state && ' aria-disabled="true" tabindex="-1"';
  const attributes = ` value="${value}"${told}`;
  return createButton(`${icon ? 'icon ' : ''}${LOOK}${off}`, icon, icon ? '' : sign, '', null, { title, attributes });
}

const signButton: GridSkin['signButton'] = (name, sign, title, command) =>
  createButton(`icon ${name} ${LOOK}`, SIGNS[sign] ?? sign, '', command, null, { title });

export const gridSkin: GridSkin = {
  selected: 'selected active',
  totals: 'totals',
  fault: 'error',
  column: { hidden: 'hidden', narrow: 'not-narrow', middle: 'not-middle', nowrap: 'nowrap' },
  commands: { head: 'command one wide', cell: 'datagrid-command right aligned' },
  rowCommands(commands) {
    const buttons = commands.map(({ command, caption, icon }) => signButton('datagrid-btn', icon, caption, command));
    // A row without commands gets no group at all.
    return buttons.length ? `<div class="ui small buttons">${buttons.join('')}</div>` : '';
  },
  signButton,
  textButton: (name, caption, title) => createButton(`${name} basic`, null, caption, '', null, { title }),
  sortSign: 'unsorted',
  plain: (name) => `<table class="${name} ui selectable striped table"><thead><tr></tr></thead><tbody></tbody></table>
    <div class="ui small buttons"></div>`,
  // The tools and the list of pages are both `div.buttons` and differ by place: tools stand right
  // before the table, while the pages are the first such block after it, at any distance.
  toolbar: (table) => $(table).prev('div.buttons'),
  tool: '.button',
  caption: '.btn-text',
  pager: (table) => $(table).nextAll('div.buttons').first(),
  page: '.button',
  pages: (signs) => signs.map(pageButton).join(''),
  more: 'ui fluid basic button',
  notice: 'ui warning message',
};
