// The three home tabs: on a phone one at a time, on a wide screen side by side.
import $ from 'jquery';
import { showTabTitle } from './header';

const TABS = [1, 2, 3];
const SLIDE = 250;

function mark(number: number): void {
  $('.home-tabs a').removeClass('active-home-tab').removeAttr('aria-current');
  const tab = $(`.activate-tab-${number}`).addClass('active-home-tab').attr('aria-current', 'true');
  showTabTitle(number === 1 ? '' : tab.find('span').text());
}

function slideTo(number: number): void {
  for (const other of TABS) if (other !== number) $(`#tab-${other}`).slideUp(SLIDE);
  $(`#tab-${number}`).slideDown(SLIDE);
  mark(number);
}

/** Brings the home area to the front, for something that was opened in it. */
export function showHomeTab(): void {
  $('#tab-2, #tab-3').stop(true, true).css('display', 'none');
  $('#tab-1').stop(true, true).css('display', '');
  mark(1);
}

export function startHomeTabs(): void {
  for (const number of TABS) {
    $(`.home-tabs .activate-tab-${number}`).on('click', () => {
      slideTo(number);
      return false;
    });
  }
}

/** Tab groups of the markup: a list whose items name the block that they show. */
export function startTabGroups(): void {
  $('.tabs [data-tab]').on('click', function () {
    const group = $(this).closest('.tabs').parent();
    group.find('.tabs [data-tab], .tab-content').removeClass('current');
    $(this).addClass('current');
    $(document.getElementById(this.dataset.tab ?? '') ?? []).addClass('current');
  });
}
