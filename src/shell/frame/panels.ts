// The two side panels that slide in over the page, and the layer behind an open one that closes it.
import $ from 'jquery';
import { text } from '../../data/texts';
import { isOnline } from '../../platform/phone';
import { call } from '../page';
import { coverPage, uncoverPage } from './cover';
import { framedAddress } from './home';

export function closePanels(): void {
  uncoverPage('.active-sidebar-box');
  $('.sidebar-left, .sidebar-right').removeClass('active-sidebar-box');
  $('.sidebar-tap-close').removeClass('active-tap-close');
}

function openPanel(side: 'left' | 'right'): void {
  closePanels();
  coverPage();
  $(`.sidebar-${side}`).addClass('active-sidebar-box').find('a').first().trigger('focus');
  $('.sidebar-tap-close').addClass('active-tap-close');
}

const ADDRESS_BOOK = 'VELDMARK/pvqCONTACT.html';

/** Offline the panels are of no use: there only the address book works, over its own database. */
function openAddressBook(): void {
  window.alert(text('LostInternetConnection'));
  if (framedAddress() !== ADDRESS_BOOK) call('addTab', 'menu_CONTACT', text('AddressBook'), ADDRESS_BOOK);
}

const openOrWarn = (side: 'left' | 'right') => (event: JQuery.TriggeredEvent) => {
  event.preventDefault();
  if (isOnline()) openPanel(side);
  else openAddressBook();
};

/** The controls of the panels, also of those that come later: each menu level makes a new header icon. */
export function startPanels(): void {
  const openLeft = openOrWarn('left');
  const openRight = openOrWarn('right');
  const entries = '.sidebar-left .menu-item:not(.open-submenu), #tabs-a .menu-item';
  $(document).on('click', '.open-left-sidebar', openLeft).on('click', '.open-right-sidebar', openRight).on('click', entries, closePanels);
}
