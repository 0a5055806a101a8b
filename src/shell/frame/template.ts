// The behaviour of the main page's frame: panels, footer menu, home tabs, folds and device classes.
import $ from 'jquery';
import { call } from '../page';
import { startBlocks } from './blocks';
import { detectDevice, keepLinksInside } from './device';
import { closeFooterMenu, startFooterMenu } from './footer';
import { closePanels, startPanels } from './panels';
import { onSwipe } from './swipe';
import { startHomeTabs, startTabGroups } from './tabs';

/** Closes the panels and brings what stands beside them back to its place. */
function closeAll(): void {
  closePanels();
  $('.material-menu').removeClass('opacity-out');
  $('.header, .footer-menu').css('transform', 'translateX(0px)');
}

function startClosing(): void {
  $('.sidebar-tap-close, .close-sidebar').on('click', () => {
    closeAll();
    return false;
  });
  // What the bar's own buttons open comes after this, on the way up.
  $('nav.navbar.navbar-default').on('click', (event) => {
    event.preventDefault();
    closeAll();
  });
  $('.tab-content').on('click', closePanels);
  onSwipe('.sidebar-left', 'left', closePanels);
  onSwipe('.sidebar-right', 'right', closePanels);
  $(document).on('keydown', ({ key }) => {
    if (key !== 'Escape') return;
    closePanels();
    if ($('.footer-menu-close').is(':visible')) closeFooterMenu();
  });
}

export function init_template(): void {
  startBlocks();
  startFooterMenu();
  call('calculate_menu');
  $(window).on('resize', () => call('calculate_menu'));
  startPanels();
  startClosing();
  keepLinksInside();
  detectDevice();
  startHomeTabs();
  startTabGroups();
}
