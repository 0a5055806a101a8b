// An entry of the side menu or of the favourites: icon, caption, and at its end a mark of its own.
import $ from 'jquery';
import { menuIcon } from '../icons';
import { call } from '../page';
import type { Entry } from './items';

export const openEntry = ({ id, caption, address }: Entry): void => void call('addTab', `menu_${id}`, caption, address);

/** Framed pages and the favourites find an entry by this name. */
export const nameOfEntry = (id: string): string => `#menu_${id}`;

export const entryOf = (link: Element): Entry => $(link).data('entry') as Entry;

export function createEntryLink(entry: Entry): JQuery {
  const link = $('<a class="menu-item" href="#">').attr('name', nameOfEntry(entry.id)).data('entry', entry);
  link.append($('<span class="menu-icon">').append(menuIcon(entry.icon, 'list')), $('<span class="menu-text">').text(entry.caption));
  link.append($('<span class="fav-icon">'));
  return link.on('click', (event) => {
    event.preventDefault();
    openEntry(entry);
  });
}

/** Puts a mark at the end of an entry; with an action, a tap on it never opens the entry. */
export function setMark(link: Element, picture: Element, label: string, action?: () => void): void {
  const mark = $('<i class="fav-mark">').append(picture);
  if (action) {
    const act = (event: JQuery.TriggeredEvent): void => {
      event.preventDefault();
      event.stopPropagation();
      action();
    };
    mark.attr({ role: 'button', tabindex: 0, 'aria-label': label, title: label }).on('click', act);
    mark.on('keydown', (event) => void ((event.key === 'Enter' || event.key === ' ') && act(event)));
  }
  $(link).find('.fav-icon').empty().append(mark);
}
