// The side menu: the whole menu at once, its folders as an accordion.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import { text } from '../../data/texts';
import { afterPaint } from '../../kit/painted';
import { restoreStrip } from '../favourites/strip';
import { iconMarkup, menuIcon } from '../icons';
import { call } from '../page';
import { type Folder, isFolder, type MenuItem, readMenu } from './items';
import { bindEntries, entryMarkup, linkMarkup } from './link';
import { askMenu, language } from './request';

const ROW = 60;

/** Opens the marked folder and closes every other one. */
function fold(): void {
  for (const block of $('.sidebar-menu .submenu-block').get()) {
    const list = $(block).children('.submenu');
    const count = list.children().length;
    const link = $(block).children('.open-submenu');
    const isOpen = link.hasClass('active-item');
    const height = isOpen ? count * ROW + 5 : 0;
    link.attr('aria-expanded', String(isOpen));
    list.toggleClass(`sub-${count}`, isOpen).css({ height, maxHeight: height });
    list.children().css('height', isOpen ? ROW : 0);
    $(block).css('height', ROW + height);
  }
}

/** Opens a folder, or closes it again. */
function toggle(event: JQuery.TriggeredEvent): void {
  event.preventDefault();
  const link = $(event.currentTarget as HTMLElement);
  const isOpen = link.hasClass('active-item');
  $('.sidebar-menu .open-submenu').removeClass('active-item');
  link.toggleClass('active-item', !isOpen);
  fold();
}

function folderMarkup({ id, icon, caption, entries }: Folder): string {
  const more = `<strong class="menu-number">${entries.length}</strong><i class="menu-fold">${iconMarkup('chevron')}</i>`;
  const link = linkMarkup(menuIcon(icon, 'folder'), caption, 'open-submenu', more);
  return `<div class="submenu-block" id="${escapeText(id)}">${link}<div class="submenu">${entries.map(entryMarkup).join('')}</div></div>`;
}

const run = (action: () => void) => (event: JQuery.TriggeredEvent) => {
  event.preventDefault();
  action();
};

function showSideMenu(menu: MenuItem[]): void {
  const items = readMenu(menu, language);
  const main = linkMarkup(iconMarkup('home'), text('Main'), 'menu-main');
  const logoff = linkMarkup(iconMarkup('external'), text('logoff').trim(), 'logout-sidebar');
  const markup = main + items.map((item) => (isFolder(item) ? folderMarkup(item) : entryMarkup(item))).join('') + logoff;
  for (const element of $('.sidebar-menu').get()) {
    const place = $(element).html(markup);
    bindEntries(
      place.find('.menu-entry'),
      items.flatMap((item) => (isFolder(item) ? item.entries : item)),
    );
    place.find('.open-submenu').on('click', toggle);
    place.children('.menu-main').on(
      'click',
      run(() => call('loadMainMenu')),
    );
    place
      .children('.logout-sidebar')
      .attr('name', 'logout-sidebar')
      .on(
        'click',
        run(() => call('logoff')),
      );
  }
  fold();
  call('highlineMenuItem');
}

/** The favourites as this device keeps them, or else the server's, and the side menu, whose hearts add to them. */
export function load_fav_menu(): void {
  const restored = restoreStrip();
  askMenu((menu) => {
    afterPaint(() => {
      if (!restored) call('getFavMenu', menu);
      showSideMenu(menu); // it is out of sight as yet
    });
  });
}
