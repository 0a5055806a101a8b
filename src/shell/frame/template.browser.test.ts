/*
 * Runs the frame's whole start-up against a small copy of the page's markup and checks by classes,
 * the location and checkbox states what taps, swipes, timers and user agents lead to. Before each
 * test the markup is made anew and init_template binds to it, so a test begins with closed panels
 * and fresh handlers. Two things outlive the markup: listeners on the document, and the flag that
 * stands for unsaved input. The setup clears the jQuery listeners, and a test that changes
 * anything else puts it back itself.
 */
import $ from 'jquery';
import { beforeEach, expect, test, vi } from 'vitest';
import '../../bundles/strings';
import { mayHoldUnsaved } from '../../data/unsaved';
import type { Phone } from '../../platform/phone';
import { publish } from '../page';
import { detectDevice, keepLinksInside } from './device';
import { calculate_menu } from './footer';
import { init_template } from './template';

let isFilled = false;
mayHoldUnsaved(() => isFilled);

/**
 * Looks for the panel's class and for that of the layer behind it, so a closer that forgets one of
 * the two still counts as open.
 */
const isOpen = () => $('.active-sidebar-box, .active-tap-close').length > 0;

beforeEach(() => {
  // The panels and the Escape key listen on the document, which new markup does not replace.
  // Without this, each test would add one more set of handlers to those of the tests before.
  $(document).off();
  document.body.innerHTML = `
    <nav class="navbar navbar-default"><a class="open-left-sidebar" href="#away"></a><b></b></nav>
    <div class="sidebar-left"><a class="close-sidebar"></a></div><div class="sidebar-right"></div><div class="sidebar-tap-close"></div>
    <div class="tab-content"><input></div>
    <a class="footer-menu-open"></a>
    <div class="page-menu"><div class="footer-menu-background"></div><div class="footer-menu-wrapper">
      <a class="footer-menu-item"></a><a class="footer-menu-item"></a><a class="footer-menu-item"></a></div><a class="footer-menu-close"></a></div>
    <section><ul class="tabs"><li data-tab="one" class="current"></li><li data-tab="two"></li></ul>
      <p class="tab-content current" id="one"></p><p class="tab-content" id="two"></p></section>
    <section><a class="activate-toggle button"></a><input type="checkbox" checked></section>
    <i class="show-android"></i><i class="show-ios"></i><i class="show-windows"></i><i class="show-blackberry"></i>
    <i class="show-download"></i><i class="show-no-detection disabled"></i>`;
  // init_template calls calculate_menu by its published name, so it has to be published first. The
  // markup must stand by then too, because most handlers are bound directly to the elements found
  // at that moment.
  publish({ calculate_menu });
  init_template();
});

/** A plain event with touches: not every engine lets scripts make real ones. */
const swipe = (selector: string, by: number) => {
  const touch = (type: string, clientX: number) =>
    $(selector)
      .get(0)
      ?.dispatchEvent(Object.assign(new Event(type), { changedTouches: [{ clientX, clientY: 10 }] }));
  // The finger starts at 200 and keeps its height, so only the way across counts. With by = -60 it
  // ends at 140, which is 60 pixels to the left and more than the threshold of 50.
  touch('touchstart', 200);
  touch('touchend', 200 + by);
};

test('the menu icon opens the panel, though it stands in the bar whose tap closes it', () => {
  const closers = {
    'the bar': () => $('nav b').trigger('click'),
    'the layer': () => $('.sidebar-tap-close').trigger('click'),
    'its button': () => $('.close-sidebar').trigger('click'),
    'the content': () => $('.tab-content input').trigger('click'),
    'a swipe': () => swipe('.sidebar-left', -60),
  };
  for (const [name, close] of Object.entries(closers)) {
    // A native click, because jQuery's trigger does not follow a link: only this way can the hash
    // at the end show that "#away" was held back. The bar's handler closes first, then the click
    // reaches the document, where the panel is opened.
    ($('.open-left-sidebar').get(0) as HTMLElement).click();
    // Neither swipe may close the left panel: 40 pixels are too short, and 60 to the right count
    // as -60.
    swipe('.sidebar-left', -40);
    swipe('.sidebar-left', 60);
    expect(isOpen(), `before ${name}`).toBe(true);
    close();
    expect(isOpen(), name).toBe(false);
  }
  expect(window.location.hash).toBe('');
});

test('offline a panel does not open: the address book does, once', () => {
  const opened = vi.fn(() => false as const);
  publish({ addTab: opened });
  const warned = vi.spyOn(window, 'alert').mockReturnValue();
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const tap = () => ($('.open-left-sidebar').get(0) as HTMLElement).click();
  tap();
  expect(opened).toHaveBeenCalledWith('menu_CONTACT', 'Address book', 'VELDMARK/pvqCONTACT.html');
  // With the address book already framed in the home area, the second tap warns again but calls
  // addTab no more.
  $('<div id="home">').append($('<iframe>').attr('src', 'VELDMARK/pvqCONTACT.html')).appendTo(document.body);
  tap();
  expect(warned.mock.calls).toEqual([['Lost Internet connection!'], ['Lost Internet connection!']]);
  expect([opened.mock.calls.length, isOpen()]).toEqual([1, false]);
  vi.restoreAllMocks();
});

test('the footer menu starts closed, opens from its last entry on, and closes with its layer last', async () => {
  const shown = () =>
    $('.footer-menu-item')
      .get()
      .map((item) => (item.classList.contains('remove-menu') ? '-' : 'x'))
      .join('');
  // The start hides the entries in a timeout of its own. That one has to run on the real clock
  // before the fake one takes over.
  await vi.waitFor(() => expect(shown()).toBe('---'));
  vi.useFakeTimers();
  $('.footer-menu-open').trigger('click');
  // Opening takes the entries in reverse at 0, 20 and 40 ms. advanceTimersByTime returns vi
  // itself, so the && goes on to read the state after each step.
  const steps = [0, 20, 20].map((time) => vi.advanceTimersByTime(time) && shown());
  expect(steps).toEqual(['--x', '-xx', 'xxx']);
  $('.footer-menu-close').trigger('click');
  // Closing hides the three entries at 0, 20 and 40 ms and the menu itself at 60. At 59 the
  // entries are gone and the menu still stands.
  vi.advanceTimersByTime(59);
  expect([shown(), $('.page-menu').hasClass('remove-menu')]).toEqual(['---', false]);
  vi.advanceTimersByTime(1);
  expect($('.page-menu').hasClass('remove-menu')).toBe(true);
  vi.useRealTimers();
});

test('tab groups, and a toggle that turns its inputs over', () => {
  $('[data-tab="two"]').trigger('click');
  expect(
    $('.current')
      .get()
      .map((element) => element.id || element.dataset.tab),
  ).toEqual(['two', 'two']);
  const box = $('section input');
  $('.activate-toggle').trigger('click');
  // The toggle is also a button, so the same tap leaves a ripple, which stays for 800 ms.
  expect([box.prop('checked'), $('.button-effect').length]).toEqual([false, 1]);
  $('.activate-toggle').trigger('click');
  expect(box.prop('checked')).toBe(true);
});

test.each([
  ['Android 14', 'show-android'],
  ['iPhone', 'show-ios'],
  ['Android iPhone IEMobile', 'show-windows'],
  ['X11; Linux', 'show-download show-no-detection'],
  ['Opera Mini', 'show-android show-ios show-windows show-blackberry show-download'],
])('elements for the device "%s"', (agent, expected) => {
  // The setup has already run detectDevice with the real browser's agent. This puts the classes
  // back to those of the markup, where only the last element is disabled.
  $('i').removeClass('disabled').last().addClass('disabled');
  detectDevice(agent);
  expect(
    $('i:not(.disabled)')
      .get()
      .map((element) => element.className)
      .join(' '),
  ).toBe(expected);
});

test('on the home screen of a phone, whose browser asks nobody, a link asks before it takes the page away', () => {
  const { dialogs } = (globalThis as unknown as { phonePort(): Phone }).phonePort();
  const asked = vi.spyOn(dialogs, 'confirm').mockResolvedValue(1);
  // Keeps the arguments of the listener that keepLinksInside adds, so that the same function can
  // be removed at the end.
  const listen = vi.spyOn(document, 'addEventListener');
  Object.defineProperty(navigator, 'standalone', { configurable: true, value: true });
  keepLinksInside();
  const press = (href: string): void => $(`<a href="${href}">`).appendTo(document.body).get(0)?.click();
  isFilled = true;
  press('#part');
  expect([asked.mock.calls.length, window.location.hash]).toEqual([0, '#part']);
  press('/elsewhere.html');
  expect(asked).toHaveBeenCalledOnce();
  isFilled = false;
  // The setup's off() removes jQuery handlers only. This native listener would stay and catch link
  // clicks from then on.
  document.removeEventListener(...(listen.mock.lastCall as Parameters<typeof document.addEventListener>));
  Reflect.deleteProperty(navigator, 'standalone');
  vi.restoreAllMocks();
});
