// The tile menu: one level of it fills the home area, the top level or one folder's entries.
import $ from 'jquery';
import { text } from '../../data/texts';
import { leavePage } from '../../kit/leaving';
import { isOnline } from '../../platform/phone';
import { local } from '../../platform/storage';
import { showHeader } from '../frame/header';
import { clearHome } from '../frame/home';
import { menuIcon } from '../icons';
import { call } from '../page';
import { type Entry, type Folder, isFolder, readMenu } from './items';
import { openEntry } from './link';
import { askMenu, language } from './request';

type Tile = Folder | Entry;

function createTile(item: Tile): JQuery {
  const folder = isFolder(item);
  const link = $('<a class="tile" href="#">').toggleClass('tile-folder', folder);
  link.append($('<span class="tile-icon">').append(menuIcon(item.icon, folder ? 'folder' : 'list')));
  link.append($('<span class="tile-caption">').text(item.caption));
  link.on('click', (event) => {
    event.preventDefault();
    if (folder) call('loadMainMenu', item.id);
    else openEntry(item);
  });
  return $('<li>').append(link);
}

const createLevel = (tiles: Tile[]): JQuery =>
  $('<div class="landing-homepage">').append($('<ul id="main_menu">').append(tiles.map(createTile)));

function showFolder(items: Tile[], root: string): JQuery {
  const folders = items.filter(isFolder).filter(({ id }) => id === root);
  local.set('onBackKeyDown', root);
  showHeader('back', folders[0]?.caption ?? '', () => call('loadMainMenu'));
  return createLevel(folders.flatMap(({ entries }) => entries));
}

export function loadMainMenu(root?: string): void {
  if (isOnline()) leavePage(() => showLevel(root));
}

function showLevel(root?: string): void {
  const home = clearHome(); // before the check, which keeps a page that holds something unsaved
  call('autoLogon2');
  if (!root) local.set('onBackKeyDown', 'root');
  home.wait(true);
  askMenu(
    (answer) => {
      if (!home.isCurrent()) return; // another level or a page was opened since
      const items = readMenu(answer, language);
      if (root) home.fill(showFolder(items, root));
      else {
        showHeader('menu', text('Main'));
        home.fill(createLevel(items));
      }
    },
    () => home.wait(false),
  );
}
