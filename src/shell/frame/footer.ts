// The footer menu: a layer over the whole window whose entries appear one after the other.
import $ from 'jquery';
import { coverPage, uncoverPage } from './cover';

const STEP = 20;
const HIDDEN = 'remove-menu';
const LAYERS = '.footer-menu-background, .footer-menu-tap-close, .footer-menu-close';

/** Each entry is switched, not set, when its turn comes. */
function switchEntries(turnOf: (index: number, count: number) => number): number {
  const entries = $('.footer-menu-item').get();
  entries.forEach((entry, i) => void setTimeout(() => $(entry).toggleClass(HIDDEN), STEP * turnOf(i, entries.length)));
  return entries.length;
}

function open(): boolean {
  coverPage();
  $('.footer-menu').prop('inert', false);
  $('.footer-menu-open').addClass(HIDDEN);
  $('.page-menu').add(LAYERS).removeClass(HIDDEN);
  $('.footer-menu-wrapper').removeClass('remove-wrapper');
  const count = switchEntries((i, all) => all - 1 - i);
  setTimeout(() => $('.footer-menu-item:visible').first().trigger('focus'), STEP * count);
  return false;
}

export function closeFooterMenu(): void {
  $('.footer-menu').prop('inert', true); // on its way out it takes no second press, which would meet another entry
  $('.footer-menu-open').removeClass(HIDDEN);
  uncoverPage('.page-menu');
  $('.footer-menu-close, .footer-menu-tap-close').addClass(HIDDEN);
  const count = switchEntries((i) => i);
  setTimeout(() => {
    $('.footer-menu-background, .page-menu').addClass(HIDDEN);
    $('.footer-menu-wrapper').addClass('remove-wrapper');
  }, STEP * count);
}

export function startFooterMenu(): void {
  setTimeout(() => {
    $('.footer-menu-item, .page-menu').addClass(HIDDEN);
    $('.footer-menu-wrapper').addClass('remove-wrapper').removeClass(HIDDEN);
  }, 0);
  $('.footer-menu-open').on('click', open);
  $('.footer-menu-item').on('click', closeFooterMenu);
  $('.footer-menu-close, .footer-menu-tap-close').on('click', () => {
    closeFooterMenu();
    return false;
  });
}

/** Sizes the footer menu to the window and shows its end, where the thumb is. */
export function calculate_menu(): void {
  const scroll = $('.footer-menu-scroll');
  scroll.scrollTop((scroll.height() ?? 0) + 100);
  $('.footer-menu').css({ height: $(window).height() ?? '', width: $(window).width() ?? '' });
}
