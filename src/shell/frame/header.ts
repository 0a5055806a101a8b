// The one icon at the head of the navigation bar, and the title beside it.
import $ from 'jquery';
import { text } from '../../data/texts';
import { icon } from '../icons';

const shown = { home: '', tab: '' };
const draw = (): void => void $('.header-title').text(shown.tab || shown.home);

/** The title of what fills the home area. */
export function showTitle(title: string): void {
  shown.home = title;
  draw();
}

/** On a phone another tab can lie over the home area, and has its own title then. */
export function showTabTitle(title: string): void {
  shown.tab = title;
  draw();
}

/** The menu icon opens the left panel, like every element of its class; the back arrow does what it is given. */
export function showHeader(kind: 'menu' | 'back', title: string, back?: () => void): void {
  const link = $('<a href="#" class="header-icon header-icon-1">').append(icon(kind)).attr('aria-label', text(kind).trim());
  if (back) {
    link.attr('data-repeats', kind).on('click', () => {
      back();
      return false;
    });
  } else link.addClass('open-left-sidebar');
  const header = $('.navbar-header');
  header.find('.header-icon-1').remove();
  header.prepend(link);
  showTitle(title);
}
