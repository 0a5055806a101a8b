// The side menu: the whole menu at once, its folders as an accordion.
import $ from 'jquery';
import { text } from '../../data/texts';
import { restoreStrip } from '../favourites/strip';
import { icon, menuIcon } from '../icons';
import { call } from '../page';
import { type Folder, isFolder, type MenuItem, readMenu } from './items';
import { createEntryLink } from './link';
import { askMenu, language } from './request';

const ROW = 60;

function createFixedLink(classWords: string, picture: Element, caption: string, action: () => void): JQuery {
  const link = $('<a class="menu-item" href="#">').addClass(classWords);
  link.append($('<span class="menu-icon">').append(picture), $('<span class="menu-text">').text(caption));
  return link.on('click', (event) => {
    event.preventDefault();
    action();
  });
}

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

function createFolder(folder: Folder): JQuery {
  const link = createFixedLink('open-submenu', menuIcon(folder.icon, 'folder'), folder.caption, () => {
    const isOpen = link.hasClass('active-item');
    $('.sidebar-menu .open-submenu').removeClass('active-item');
    link.toggleClass('active-item', !isOpen);
    fold();
  });
  link.append($('<strong class="menu-number">').text(folder.entries.length), $('<i class="menu-fold">').append(icon('chevron')));
  const list = $('<div class="submenu">').append(folder.entries.map(createEntryLink));
  return $('<div class="submenu-block">').attr('id', folder.id).append(link, list);
}

function createSideMenu(menu: MenuItem[]): JQuery[] {
  const main = createFixedLink('', icon('home'), text('Main'), () => call('loadMainMenu'));
  const items = readMenu(menu, language).map((item) => (isFolder(item) ? createFolder(item) : createEntryLink(item)));
  const logoff = createFixedLink('logout-sidebar', icon('external'), text('logoff').trim(), () => call('logoff'));
  return [main, ...items, logoff.attr('name', 'logout-sidebar')];
}

function showSideMenu(menu: MenuItem[]): void {
  for (const place of $('.sidebar-menu').get()) $(place).empty().append(createSideMenu(menu));
  fold();
  call('highlineMenuItem');
}

/** The favourites as this device keeps them, or else the server's, and the side menu, whose hearts add to them. */
export function load_fav_menu(): void {
  const restored = restoreStrip();
  askMenu((menu) => {
    if (!restored) call('getFavMenu', menu);
    window.setTimeout(showSideMenu, 0, menu); // it is out of sight as yet: the tiles are painted first
  });
}
