// The footer menu: a layer over the whole window whose entries appear one after the other.
import $ from 'jquery';
import { coverPage, uncoverPage } from './cover';

const STEP = 20;
const HIDDEN = 'remove-menu';
const LAYERS = '.footer-menu-background, .footer-menu-tap-close, .footer-menu-close';

let turns: number[] = [];

/** Shows the entries from the last to the first, or hides them from the first to the last. Whatever is still under way ends here. */
function switchEntries(hides: boolean, then: () => void): void {
  for (const turn of turns) clearTimeout(turn);
  const entries = $('.footer-menu-item').get();
  const steps = (hides ? entries : entries.reverse()).map((entry) => () => void $(entry).toggleClass(HIDDEN, hides));
  turns = [...steps, then].map((step, i) => window.setTimeout(step, STEP * i));
}

function open(): boolean {
  coverPage();
  $('.footer-menu-open').addClass(HIDDEN);
  $('.page-menu').add(LAYERS).removeClass(HIDDEN);
  $('.footer-menu-wrapper').removeClass('remove-wrapper');
  switchEntries(false, () => void $('.footer-menu-item:visible').first().trigger('focus'));
  return false;
}

export function closeFooterMenu(): void {
  $('.footer-menu-open').removeClass(HIDDEN);
  uncoverPage('.page-menu');
  $('.footer-menu-close, .footer-menu-tap-close').addClass(HIDDEN);
  switchEntries(true, () => {
    $('.footer-menu-background, .page-menu').addClass(HIDDEN);
    $('.footer-menu-wrapper').addClass('remove-wrapper');
  });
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
