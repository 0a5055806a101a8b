/*
 * Runs the tile menu, the side menu and the favourites together in a real browser, against a test
 * server that is steered through tell, hold and release. Clicks and direct calls start the work,
 * and the tests then read the tiles, the strip of favourites, localStorage and the server's
 * FAVOURITES table. Answers come later than the calls, so most checks wait; those that don't wait
 * claim that something happens at once. Each test starts with a reset server, an emptied
 * localStorage and new containers, but the modules' own variables live on from one test to the
 * next.
 */
import $ from 'jquery';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answered, arrived, hold, release, tell } from '../../../test/support/tell';
import '../../bundles/strings';
import '../handlers';
import type { Phone } from '../../platform/phone';
import { getFavMenu, UpdateFavMenu } from '../favourites/server';
import { highlineMenuItem } from '../favourites/strip';
import { addTab } from '../frames/open';
import { publish } from '../page';
import { loadMainMenu } from './levels';
import { load_fav_menu } from './side';

/**
 * The tests spy on this object's dialogs, which the menu reaches through phone().
 */
const port = (globalThis as unknown as { phonePort(): Phone }).phonePort();
const texts = (selector: string) =>
  $(selector)
    .get()
    .map((element) => element.textContent);
const click = (selector: string) => $(selector).first().trigger('click');

beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  localStorage.clear();
  localStorage.setItem('userID', 'demo');
  // The menu's parts call one another by name through the page, so a tile or an entry does nothing
  // until these are published. The session check is replaced by an empty function, which leaves
  // the menu's requests as the subject.
  publish({ addTab, loadMainMenu, load_fav_menu, getFavMenu, UpdateFavMenu, highlineMenuItem, autoLogon2: () => undefined });
  document.body.innerHTML = `<nav class="navbar-header"></nav><div id="tabs-a"></div><div id="home"></div>
    <div class="sidebar-left"><div class="sidebar-menu"></div></div>`;
});
afterEach(() => vi.restoreAllMocks());

test('levels: the top level, a folder, and back; a folder that is gone shows no tiles', async () => {
  loadMainMenu();
  await vi.waitFor(() => expect(texts('.tile')).toEqual(expect.arrayContaining(['Sales', 'Staff'])));
  expect($('.header-icon-1').hasClass('open-left-sidebar')).toBe(true);
  click('.tile');
  await vi.waitFor(() => expect(texts('.tile')).toContain('Customers'));
  // Needs no wait of its own: show() stores the folder before it fills the home area with the
  // tiles.
  expect(localStorage.getItem('onBackKeyDown')).toBe('SALES');
  click('.header-icon-1');
  // Also without waiting, because showLevel stores "root" before it asks for the menu.
  expect(localStorage.getItem('onBackKeyDown')).toBe('root');
  await vi.waitFor(() => expect(texts('.tile')).toContain('Sales'));
  loadMainMenu('GONE');
  // An unknown folder brings no tile to wait for, so the stored key tells when the answer was
  // handled. The empty level is put in place in the same run, before the next check can look.
  await vi.waitFor(() => expect(localStorage.getItem('onBackKeyDown')).toBe('GONE'));
  expect($('#main_menu').children().length).toBe(0);
});

test('a menu that can not be read is told, and the tiles that stood there stay', async () => {
  // Gives levels.ts a last level to return to; without one, a failure would offer a button to try
  // again instead.
  loadMainMenu('SALES');
  await vi.waitFor(() => expect(texts('.tile')).toContain('Customers'));
  const told = vi.spyOn(port.dialogs, 'alert').mockResolvedValue();
  await tell('next', { match: 'mode=getMenus', title: 'The menu is away' });
  loadMainMenu();
  await vi.waitFor(() => expect(told.mock.calls).toEqual([['The menu is away']]));
  // The failed call had already stored "root". Showing the last level again puts SALES back, so
  // the back key fits the tiles on view.
  expect([texts('.tile'), localStorage.getItem('onBackKeyDown')]).toEqual([expect.arrayContaining(['Customers']), 'SALES']);
});

test('the answer of an earlier menu never takes the place of what was opened since', async () => {
  await hold('mode=getMenus');
  loadMainMenu();
  // Opening a page clears the home area anew, so the turn held by the waiting menu is no longer
  // the current one and its answer is dropped.
  addTab('menu_x', 'X', '/images/icon.svg');
  await release();
  await answered('mode=getMenus');
  expect($('#home > iframe').length).toBe(1);

  await hold('mode=getMenus');
  loadMainMenu();
  await arrived(); // calls of one moment share a request
  loadMainMenu('SALES');
  await vi.waitFor(() => expect(texts('.tile')).toContain('Customers'));
  await release();
  // Three answers in all: one from the first half, then the held one and the one for SALES. Only
  // after the third does it mean something that the tiles are unchanged.
  await answered('mode=getMenus', 3);
  expect(texts('.tile')).toContain('Customers');
  expect(localStorage.getItem('onBackKeyDown')).toBe('SALES');
});

test('captions and icon names are never read as markup', async () => {
  const evil = '<img src=x onerror="top.harmed=1">';
  // Markup stands in the id, the caption and the icon words. iconOf cuts the value at its next
  // equals sign, which leaves glyphicon-x"<img src; no word of it is known, so menuIcon takes its
  // glyphicon branch, where the words go into an attribute.
  const item = {
    MENUID: `"'${evil}`,
    CAPTION: evil,
    ITEMPARAM: `class=glyphicon-x"${evil}`,
    MODULETYPE: 'B',
    FORM: `f');top.harmed=1//`,
    PACKAGE: 'P',
  };
  // The first item has no children and becomes an entry, the second becomes a folder with one
  // entry, so both kinds of tile are tried.
  const menu = [item, { ...item, MENUTABLE1: [item] }];
  await tell('next', { match: 'mode=getMenus', text: JSON.stringify(menu), times: 2 });
  loadMainMenu();
  load_fav_menu();
  await vi.waitFor(() => expect(texts('.tile-caption')).toEqual([evil, evil]));
  await vi.waitFor(() => expect(texts('.sidebar-menu .menu-text')).toHaveLength(5));
  vi.spyOn(window, 'confirm').mockReturnValue(true);
  click('.sidebar-menu .fav-mark');
  load_fav_menu(); // from the device's copy
  expect(texts('#tabs-a .menu-text')).toEqual([evil]);
  // Had any of the texts been read as markup, an img element would stand in the document, and its
  // error handler would have set the member checked next.
  expect($('img').length).toBe(0);
  expect((window.top as { harmed?: number }).harmed).toBeUndefined();
});

test('one folder of the side menu is open at a time, as high as its entries', async () => {
  const folder = (MENUID: string, entries: number) => ({
    MENUID,
    MODULETYPE: 'B',
    MENUTABLE1: Array.from({ length: entries }, (_, i) => ({ MENUID: `${MENUID}${i}`, MODULETYPE: 'B' })),
  });
  await tell('next', { match: 'mode=getMenus', text: JSON.stringify([folder('SALES', 4), folder('STAFF', 3), folder('LINKS', 2)]) });
  load_fav_menu();
  await vi.waitFor(() => expect(texts('.sidebar-menu .menu-number')).toEqual(['4', '3', '2']));
  // For each folder the height of its block, then the greatest height of its list of entries.
  const heights = () =>
    $('.submenu-block')
      .get()
      .map((block) => `${block.style.height} ${$(block).children('.submenu').css('max-height')}`);
  click('#STAFF .open-submenu');
  // The open block is its closed height plus its list: 60 + 185 = 245 for three entries. With
  // four, as below, it is 60 + 245 = 305.
  expect(heights()).toEqual(['60px 0px', '245px 185px', '60px 0px']);
  click('#SALES .open-submenu');
  expect(heights()).toEqual(['305px 245px', '60px 0px', '60px 0px']);
  click('#SALES .open-submenu');
  expect(heights()).toEqual(['60px 0px', '60px 0px', '60px 0px']);
});

test('favourites: added by a heart, kept here and on the server, never shown to another user', async () => {
  const heart = (id: string) => $('.sidebar-menu .menu-item').filter((_, link) => link.getAttribute('name') === `#menu_${id}`);
  const question = vi.spyOn(window, 'confirm').mockReturnValue(false);
  // Takes the place of the real addTab, so that a tap which opens an entry can be counted without
  // loading a frame.
  const opened = vi.fn(() => false as const);
  publish({ addTab: opened });
  const strip = () => texts('#tabs-a .menu-text');
  const start = async () => {
    load_fav_menu();
    await vi.waitFor(() => expect(texts('.sidebar-menu .menu-text').length).toBeGreaterThan(5));
  };
  // The exact lists expected from the table below must come from this test's clicks alone.
  await tell('query', { sql: 'DELETE FROM FAVOURITES' });
  await start();
  heart('PVQSingle1Products').find('.fav-mark').trigger('click');
  expect(question).toHaveBeenCalledWith('Add common features?');
  expect(strip()).toEqual([]);
  question.mockReturnValue(true);
  heart('PVQSingle1Products').find('.fav-mark').trigger('click');
  heart('PVQSingleEmpl').find('.fav-mark').trigger('click');
  expect(strip()).toEqual(['Products', 'Employees']);
  // A mark with an action stops the event, so adding a favourite doesn't open its entry as well.
  expect(opened).not.toHaveBeenCalled();
  heart('PVQSingleEmpl').find('.fav-mark').trigger('click'); // solid now: it opens the entry
  expect(opened).toHaveBeenCalledWith('menu_PVQSingleEmpl', 'Employees', 'PVQ/PVQSingleEmpl.html');

  const sent = async () =>
    (await tell<{ MENUID: string }[]>('query', { sql: 'SELECT MENUID FROM FAVOURITES' })).map(({ MENUID }) => MENUID);
  await vi.waitFor(async () => expect(await sent()).toEqual(['PVQSingle1Products', 'PVQSingleEmpl']));

  // The device's copy wins for its user; for another one the server is asked.
  const copy = JSON.parse(localStorage.getItem('myFavMenu') ?? '');
  // The copy loses its first entry while the server still has both, so a strip with Employees
  // alone can only come from the copy.
  localStorage.setItem('myFavMenu', JSON.stringify({ ...copy, entries: copy.entries.slice(1) }));
  await start();
  expect(strip()).toEqual(['Employees']);
  localStorage.setItem('myFavMenu', JSON.stringify({ ...copy, user: 'anna' }));
  document.querySelector('.sidebar-menu')?.replaceChildren();
  load_fav_menu();
  // Checked before the server can answer: the copy marked for anna must not show even for a
  // moment.
  expect(strip()).toEqual([]);
  await vi.waitFor(() => expect(strip()).toEqual(['Products', 'Employees']));

  $('#tabs-a .fav-mark').first().trigger('click');
  await vi.waitFor(() => expect(strip()).toEqual(['Employees']));
  $('#tabs-a .fav-mark').first().trigger('click');
  await vi.waitFor(async () => expect(await sent()).toEqual([]));
  expect(localStorage.getItem('myFavMenu')).toBe('');
});

test('favourites that could not be read are asked for again before an update goes out', async () => {
  const heart = (id: string) => $(`.sidebar-menu .menu-item[name="#menu_${id}"] .fav-mark`).trigger('click');
  const strip = () => texts('#tabs-a .menu-text');
  const sent = async () =>
    (await tell<{ MENUID: string }[]>('query', { sql: 'SELECT MENUID FROM FAVOURITES' })).map(({ MENUID }) => MENUID).join();
  vi.spyOn(window, 'confirm').mockReturnValue(true);
  // A favourite that only the server knows. An update sent without having read it would lose it.
  await tell('query', { sql: "INSERT INTO FAVOURITES VALUES ('demo', '<--root-->', 'PVQOrders', 'Orders')" });
  const start = async () => {
    document.querySelector('.sidebar-menu')?.replaceChildren();
    load_fav_menu();
    await vi.waitFor(() => expect(texts('.sidebar-menu .menu-text').length).toBeGreaterThan(5));
  };
  // Two failures: one for the reading at the start, one for the second try that the click sets
  // off.
  await tell('next', { match: 'forMyFavor', title: 'Away', times: 2 });
  await start();
  await answered('forMyFavor');
  heart('PVQSingleEmpl');
  await answered('forMyFavor', 2);
  // The new favourite shows at once, but the table is untouched, since the list there is still
  // unknown.
  expect([strip(), await sent()]).toEqual([['Employees'], 'PVQOrders']);

  await hold('forMyFavor');
  await start(); // the device has kept a part of them
  heart('PVQSingle1Products');
  await release();
  // Once the answer is in, the device's own entries come first and the server's missing one is
  // added at the end.
  await vi.waitFor(async () => expect(await sent()).toBe('PVQSingleEmpl,PVQSingle1Products,PVQOrders'));
  expect(strip()).toEqual(['Employees', 'Products', 'Orders']);
  await start();
  expect(strip()).toEqual(['Employees', 'Products', 'Orders']);

  // Another tab takes one away and adds another one.
  const copy = JSON.parse(localStorage.getItem('myFavMenu') ?? '');
  // Employees is dropped and Sample added, which leaves Products, Orders, Sample. The click below
  // then puts Employees at the end.
  copy.entries = [...copy.entries.slice(1), { ...copy.entries[0], id: 'PVQSample', caption: 'Sample' }];
  localStorage.setItem('myFavMenu', JSON.stringify(copy));
  // A browser sends this event only to other documents than the one that wrote, so the test has to
  // send it itself.
  window.dispatchEvent(new StorageEvent('storage', { key: 'myFavMenu' }));
  heart('PVQSingleEmpl');
  await vi.waitFor(async () => expect(await sent()).toBe('PVQSingle1Products,PVQOrders,PVQSample,PVQSingleEmpl'));

  // Somebody else logs on there: what he keeps is not this page's, and the other way round.
  const theirs = JSON.stringify({ ...copy, user: 'anna' });
  Object.assign(localStorage, { userID: 'anna', myFavMenu: theirs });
  window.dispatchEvent(new StorageEvent('storage', { key: 'myFavMenu' }));
  expect(strip()).toHaveLength(4);
  heart('PVQSingle1Customers');
  // The strip grows from four to five in this page, while the stored copy stays exactly as anna
  // left it.
  expect([strip().length, localStorage.getItem('myFavMenu')]).toEqual([5, theirs]);
});
