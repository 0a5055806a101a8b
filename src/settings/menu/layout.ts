// The main page's heights: the side menu and the tab panes fill the window below the navigation bar.
import $ from 'jquery';

const WIDEST_PHONE = 767;

/** `below` is the height of what else stands above the tab panes. */
export function fillWindow(below = 0): void {
  const height = ($(window).height() ?? 0) - ($('nav.navbar').outerHeight() ?? 0);
  $('#menu').css('height', ($(window).width() ?? 0) > WIDEST_PHONE ? height : '');
  $('#tab .tab-content').css('height', height - below);
}
