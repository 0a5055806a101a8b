/*
 * Drives the page kit in a real browser, through its exported functions, real clicks and the
 * browser's own history. Three pages stand in the document, and two more come through a stubbed
 * fetch. The tests share that document, its history and the records below, so they depend on their
 * order: each starts on the page where the one before it ended. Steps through history end later
 * than the call that starts them, so the tests wait for the page and its address before they go
 * on.
 */
import $ from 'jquery';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import '../../../app/styles/mobile.css';
import { activePage, changePage, closeDialog, openPopup, startPages } from '.';

/**
 * The question is not dismissible, so the back key leaves it open. The dialog's header has no
 * link, so the kit adds the one with data-rel="back" that the tests press.
 */
const MARKUP = `
  <div data-role="page" id="rows"><div data-role="content"><a id="edit" href="#">Edit</a></div></div>
  <div data-role="page" id="form"><div data-role="content"><input></div>
    <div data-role="popup" id="question" data-dismissible="false"><p>Sure?</p><a data-rel="back">Cancel</a></div></div>
  <div data-role="dialog" id="query"><div data-role="header"><h1>Query</h1></div><div data-role="popup" id="help"><p>Help</p></div></div>`;
/**
 * Keyed by file name. The menu's script counts its runs on window, which outlives the page, so
 * data-run tells how often the page was built anew.
 */
const SITE: Record<string, string> = {
  'menu.html': `<title>Menu</title><div data-role="page" id="menu"><ul data-role="listview"><li><a href="flow.html">Flow</a></li></ul>
    <script>window.runs = (window.runs || 0) + 1; document.querySelector('#menu').dataset.run = window.runs</script></div>`,
  'flow.html': '<title>Flow</title><div data-role="page" id="flow"><a href="menu.html">Menu</a></div>',
};

const events: string[] = [];
const unanswered = vi.fn();
/** Pages on which something would be lost, and who waits for the user's word. */
const filled = new Set<string>();
const asked: ((agreed: boolean) => void)[] = [];
/**
 * With nothing to lose it gives undefined, not a promise, and nothing is added to those who wait.
 */
const mayLeave = (pages: readonly HTMLElement[]) =>
  pages.some(({ id }) => filled.has(id)) ? new Promise<boolean>((done) => asked.push(done)) : undefined;
/**
 * Drops folder, query and hash: an address that ends in /menu.html?p=1 gives menu.html. It takes
 * full addresses alone, as URL throws on a relative one.
 */
const nameOf = (address: string): string => new URL(address).pathname.split('/').pop() ?? '';
const shows = (id: string, end: string) =>
  vi.waitFor(() => {
    expect(activePage()?.id).toBe(id);
    // A page is active before it is created, and gets this class on creation; waiting for it keeps
    // a test from going on too early.
    expect(activePage()?.matches('.ui-page')).toBe(true);
    expect(window.location.href.endsWith(end)).toBe(true);
  });
let home: string;

beforeAll(async () => {
  home = nameOf(window.location.href);
  vi.stubGlobal('fetch', async (address: string) => {
    const text = SITE[nameOf(address)];
    // Rejects as fetch does without a network. An answer with an error status would instead make
    // fetchPage give undefined.
    if (!text) throw new TypeError('No line');
    return new Response(text, { headers: { 'Content-Type': 'text/html; charset=utf-8' } });
  });
  $(document.body).append(MARKUP);
  // Must listen before the kit starts, or the events of the first page are lost.
  $(document).on('pagecreated pageshown', ({ type, target }) => events.push(`${type} ${(target as unknown as Element).id}`));
  startPages({ unanswered, mayLeave });
  await vi.waitFor(() => expect(events).toEqual(['pagecreated rows', 'pageshown rows']));
});
afterAll(() => void vi.unstubAllGlobals());

it('goes back from a closed form to where the keyboard was, so that the back key never leads into it', async () => {
  // Going to #rows has to step back, not add an entry. The second visit then replaces the entry
  // ahead, so two visits add one at most.
  const before = window.history.length;
  for (const _time of [1, 2]) {
    $('#edit').trigger('focus');
    changePage('#form', { transition: 'pop' });
    expect($('#form').height()).toBeGreaterThan(0); // with its size at once
    await shows('form', '#form');
    changePage('#rows');
    await vi.waitFor(() => expect(window.location.hash).toBe(''));
    await shows('rows', home);
    expect(document.activeElement?.id).toBe('edit');
  }
  expect(window.history.length - before).toBeLessThanOrEqual(1);
  // Two visits, one creation: the page stays in the document and is merely shown again.
  expect(events.filter((event) => event === 'pagecreated form')).toHaveLength(1);
});

it('takes the back key for what lies on top: a pop-up, then its dialog; a question stays', async () => {
  changePage('#form');
  await shows('form', '#form');
  changePage('#query');
  await shows('query', '#query');
  openPopup($('#help')[0]);
  window.history.back();
  await vi.waitFor(() => expect($('#help').is(':visible')).toBe(false));
  await shows('query', '#query');
  window.history.back();
  await shows('form', '#form');
  openPopup($('#question')[0]);
  const moved = vi.fn();
  window.addEventListener('popstate', moved);
  window.history.back();
  await vi.waitFor(() => expect(moved).toHaveBeenCalledTimes(2)); // back, and here again
  await shows('form', '#form');
  expect($('#question').is(':visible')).toBe(true);
  // A back link inside a pop-up closes it directly, even a strict one, and leaves the history
  // alone.
  $('#question a').get(0)?.click();
  expect($('#question').is(':visible')).toBe(false);
  const [input] = $('#form input').get();
  const under = (): Element | null => {
    const { left, top } = input.getBoundingClientRect();
    return document.elementFromPoint(left + 5, top + 5);
  };
  expect(under()).not.toBe(input); // a double tap on the pop-up changes nothing below it
  await vi.waitFor(() => expect(under()).toBe(input));
  openPopup($('#question')[0]);
  changePage('#query'); // whoever leaves the page leaves its pop-ups
  // Checked without waiting, since the pop-ups close within the call. A shade left anywhere would
  // match the second selector.
  expect($('#question, .ui-popup-shade').is('.ui-popup-active, .ui-popup-shade')).toBe(false);
  $('#query [data-rel="back"]').get(0)?.click();
  await shows('form', '#form');
  changePage('#query');
  await shows('query', '#query');
  closeDialog();
  await shows('form', '#form');
});

it('asks before something is lost: by the back key, a link in a head, a dialog and a link elsewhere, but not on the way further in', async () => {
  const answer = async (agreed: boolean, end: string): Promise<void> => {
    // Exactly one: a question put twice, or one left from a step that should not ask, fails here.
    await vi.waitFor(() => expect(asked).toHaveLength(1));
    const [id] = filled;
    await shows(id, `#${id}`); // the browser, too, stands there: its next step back must not lead further
    asked.pop()?.(agreed);
    await shows(end, end === 'rows' ? home : `#${end}`);
  };
  filled.add('form');
  // The form stays beneath the dialog, so neither opening nor closing it may ask, though the form
  // is filled.
  changePage('#query');
  await shows('query', '#query');
  $('#query [data-rel="back"]').get(0)?.click();
  await shows('form', '#form');
  window.history.back();
  await answer(false, 'form');
  $('<a href="#" data-rel="back">').appendTo('#form')[0].click();
  await answer(false, 'form');
  // Has to be cancelable: unless the kit prevents it at once, the browser follows the link and the
  // test's document is gone.
  const away = new MouseEvent('click', { bubbles: true, cancelable: true });
  $('<a href="menu.html" rel="external">').appendTo('#form')[0].dispatchEvent(away);
  expect(away.defaultPrevented).toBe(true);
  await answer(false, 'form');
  filled.clear();
  filled.add('query');
  changePage('#query');
  await shows('query', '#query');
  $('#query [data-rel="back"]').get(0)?.click();
  await answer(true, 'form');
  filled.clear();
  filled.add('form');
  window.history.back();
  await answer(true, 'rows');
  filled.clear();
});

it('lets the tab key go round among the links of a pop-up', () => {
  const popup = $('<div data-role="popup"><a href="#">OK</a><input disabled><a data-role="button">Cancel</a></div>').appendTo(
    activePage() ?? [],
  )[0];
  openPopup(popup);
  const [ok, cancel] = $(popup).find('a').get();
  const press = (from: HTMLElement, shiftKey = false): Element | null => {
    from.focus();
    from.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', shiftKey, bubbles: true, cancelable: true }));
    return document.activeElement;
  };
  // Made-up key events move no focus by themselves, so the kit must do it: Tab on the last link
  // leads to the first, Shift+Tab on the first or on the pop-up itself to the last. The disabled
  // input is passed over.
  expect([press(cancel), press(ok, true), press(popup, true)]).toEqual([ok, cancel, cancel]);
  popup.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  expect($(popup).is(':visible')).toBe(false);
});

it('makes a fetched page anew at each visit, and stays where it is without an answer', async () => {
  // Emptied in place, because the listener holds this very array.
  events.length = 0;
  changePage('flow.html');
  changePage('menu.html?p=1'); // the newest change counts
  await shows('menu', 'menu.html?p=1');
  expect(document.title).toBe('Menu');
  expect(activePage()?.dataset.run).toBe('1');
  expect(document.activeElement).toBe(activePage());
  changePage('#query');
  await shows('query', 'menu.html?p=1#query');
  // A fetched page beneath a dialog is not left yet, so it stays in the document.
  expect($('#menu')).toHaveLength(1);
  closeDialog();
  await shows('menu', 'menu.html?p=1');
  $('#menu a').get(0)?.click();
  await shows('flow', 'flow.html');
  expect($('#menu')).toHaveLength(0);
  window.history.back();
  await shows('menu', 'menu.html?p=1');
  expect(activePage()?.dataset.run).toBe('2');
  // The flow page appears once, from the link: the change overtaken at the start never created it.
  // The dialog is missing because an earlier test created it.
  expect(events.filter((event) => /^pagecreated/.test(event))).toEqual(['pagecreated menu', 'pagecreated flow', 'pagecreated menu']);

  // An empty text makes the stub reject from here on.
  SITE['flow.html'] = '';
  changePage('flow.html');
  await vi.waitFor(() => expect(unanswered).toHaveBeenCalledTimes(1));
  // The step back left flow.html ahead in the history. The browser goes to that address first, so
  // after the failure the kit has to bring the address back to the menu as well.
  window.history.forward();
  await vi.waitFor(() => expect(unanswered).toHaveBeenCalledTimes(2));
  await shows('menu', 'menu.html?p=1');
  await vi.waitFor(() => expect($('.ui-loading')).toHaveLength(0));
});
