// The entries of the side menu and of the favourites: icon, caption, and at its end a mark of its own. They are made of one text, since there
// are many.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import { menuIcon } from '../icons';
import { call } from '../page';
import type { Entry } from './items';

export const openEntry = ({ id, caption, address }: Entry): void => void call('addTab', `menu_${id}`, caption, address);

/** Framed pages and the favourites find an entry by this name. */
export const nameOfEntry = (id: string): string => `#menu_${id}`;

export const entryOf = (link: Element): Entry => $(link).data('entry') as Entry;

/** `classWords` and `more` of those that are no entries. */
export const linkMarkup = (icon: string, caption: string, classWords = '', more = ''): string =>
  `<a class="menu-item ${classWords}" href="#"><span class="menu-icon">${icon}</span><span class="menu-text">${escapeText(caption)}</span>${more}</a>`;

export const entryMarkup = ({ icon, caption }: Entry): string =>
  linkMarkup(menuIcon(icon, 'list'), caption, 'menu-entry', '<span class="fav-icon"></span>');

export interface Mark {
  /** The picture's markup. */
  picture: string;
  label: string;
  /** Without one a tap on the mark opens the entry. */
  action?: () => void;
}
const marks = new WeakMap<Element, Mark>();

/** A tap, or a key on the mark, which never opens the entry. */
function press(event: JQuery.TriggeredEvent): void {
  const link = event.currentTarget as HTMLElement;
  const isOnMark = !!(event.target as Element).closest('.fav-mark');
  const { action } = marks.get(link) ?? {};
  if (event.type === 'keydown' && !(isOnMark && action && (event.key === 'Enter' || event.key === ' '))) return;
  event.preventDefault();
  if (!isOnMark || !action) {
    openEntry(entryOf(link));
    return;
  }
  event.stopPropagation();
  action();
}

/** Gives the links that were made of these entries' markup, in their order, what their markup can't say. */
export function bindEntries(links: JQuery, entries: readonly Entry[]): JQuery {
  for (const [i, link] of links.get().entries()) $(link).attr('name', nameOfEntry(entries[i].id)).data('entry', entries[i]);
  return links.on('click keydown', press);
}

/** Puts a mark at the end of an entry. */
export function setMark(link: Element, mark: Mark): void {
  const { picture, label, action } = mark;
  marks.set(link, mark);
  const name = escapeText(label);
  const role = action ? ` role="button" tabindex="0" aria-label="${name}" title="${name}"` : '';
  const place = link.querySelector('.fav-icon');
  if (place) place.innerHTML = `<i class="fav-mark"${role}>${picture}</i>`;
}
