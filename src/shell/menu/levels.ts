// The tile menu: one level of it fills the home area, the top level or one folder's entries.
import $ from 'jquery';
import { text } from '../../data/texts';
import { leavePage } from '../../kit/leaving';
import { isOnline, phone } from '../../platform/phone';
import { local } from '../../platform/storage';
import { showHeader } from '../frame/header';
import { clearHome, type HomeTurn } from '../frame/home';
import { menuIcon } from '../icons';
import { call } from '../page';
import { isLeaving } from '../session/pages';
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
  showHeader('back', folders[0]?.caption ?? '', () => call('loadMainMenu'));
  return createLevel(folders.flatMap(({ entries }) => entries));
}

interface Level {
  items: Tile[];
  root?: string;
}
let last: Level | undefined;

function show(home: HomeTurn, level: Level): void {
  const { items, root } = level;
  last = level;
  local.set('onBackKeyDown', root || 'root');
  if (!root) showHeader('menu', text('Main'));
  home.fill(root ? showFolder(items, root) : createLevel(items));
}

/** At the start there is nothing to go back to, and an app has no button that loads its page anew. */
function startAgain(reason: string): JQuery {
  const button = $('<button type="button" class="btn btn-default">').text(text('tryAgain').trim());
  button.on('click', () => window.location.reload());
  return $('<div class="menu-unread" role="alert">').append($('<p>').text(reason), button);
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
      // not when another level or a page was opened since
      if (home.isCurrent()) show(home, { items: readMenu(answer, language), root });
    },
    () => home.wait(false),
    (reason) => {
      if (!home.isCurrent() || isLeaving()) return;
      if (last) {
        show(home, last); // whoever wanted another level stays where he was
        phone().dialogs.alert(reason).catch(console.error);
      } else home.fill(startAgain(reason));
    },
  );
}
