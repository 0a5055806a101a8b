/*
 * Drives the desktop controls in a real browser: buttons, menus, tabs, layouts and panels, then
 * the markup check that warns of misspelt names. A test puts markup into the document, lets
 * `parse` or `start` bring it to life, works it through `call` and key events, and reads back the
 * DOM and the focus. The tests share the document and its focus, so what one leaves behind is
 * removed before the next. Where a control answers only after a frame or a promise, the test polls
 * with `vi.waitFor`.
 */
import $ from 'jquery';
import { afterEach, expect, it, vi } from 'vitest';
import '../../../app/styles/desktop.css';
import { checkMarkup } from '../../lazy/desktopAdvice';
import { call, start } from './control';
import './layout';
import './menu';
import { parse } from './parser';
import './tabs';

/**
 * Goes to whatever has the focus, so a test focuses something first. Such an event sets off no
 * default action of the browser: only what the controls' own handlers do can be seen.
 */
const key = (name: string): void =>
  void document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }));
const focused = () => document.activeElement?.textContent?.trim();
/**
 * The wrapper is in the document before it is parsed, so controls can measure and focus their
 * elements from the start.
 */
const show = (markup: string) => parse($(`<div id="page">${markup}</div>`).appendTo(document.body));

afterEach(() => {
  vi.restoreAllMocks();
  // Popups are removed by class as well, since `openPopup` hangs them on the body or a dialog, not
  // inside `#page`.
  $('#page, .popup').remove();
});

it('a button runs its function by mouse and keyboard, and nothing while it is disabled', () => {
  const run = vi.fn();
  Object.assign(window, { run });
  show('<a id="save" class="desktop-linkbutton" data-options="onclick:run,toggle:true">Save</a>');
  const button = $('#save').trigger('focus');
  key('Enter');
  expect([run.mock.calls.length, button.attr('aria-pressed')]).toEqual([1, 'true']);
  call('linkbutton', button, 'disable');
  call('linkbutton', button, 'setText', '<i>Saved</i>');
  key('Enter');
  // The count stays at 1 although Enter was pressed again, the new label shows its tags as plain
  // text, and the disabled button keeps the focus.
  expect([run.mock.calls.length, button.text(), document.activeElement]).toEqual([1, '<i>Saved</i>', button.get(0)]);
});

it('a menu is used by keyboard, with the level below, and leaves out what does not fit this time', () => {
  show(`<button id="opener">Open</button><div id="menu" class="desktop-menu">
    <div data-options="name:'add'">Add</div><div data-options="name:'paste'">Paste</div><hr>
    <div><span>Export</span><div><div data-options="name:'excel'">Excel</div><div data-options="name:'word'">Word</div></div></div></div>`);
  $('#opener').trigger('focus');
  const chosen: string[] = [];
  start('menu', $('#menu'), { onClick: ({ name }: { name: string }) => chosen.push(name) });
  call('menu', $('#menu'), 'show', { left: 10, top: 10, hidden: ['paste'] });
  expect(
    $('.menu-entry')
      .get()
      .map((entry) => entry.textContent),
  ).toEqual(['Add', 'Export']);
  // This has to land on Export, since only that entry has a level below for ArrowRight to open.
  key('ArrowUp');
  key('ArrowRight');
  expect(focused()).toBe('Excel');
  key('ArrowLeft');
  expect(focused()).toBe('Export');
  key('ArrowRight');
  // A letter moves to the entry that begins with it, here from Excel to Word.
  key('w');
  key('Enter');
  expect([chosen, $('.popup').length, focused()]).toEqual([['word'], 0, 'Open']);
});

it('a menu stays when its press has brought the row into sight, and goes when the page scrolls on', async () => {
  show('<div id="list" style="height: 50px; overflow: auto"><p style="height: 300px"></p></div><div id="menu"><div>Add</div></div>');
  // Scroll events are delivered before a frame's animation callbacks, and the timeout runs after
  // them. When this resolves, the popup has missed the first scroll and has begun to watch for
  // further ones.
  const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  start('menu', $('#menu'));
  $('#list')[0].scrollTop = 40;
  call('menu', $('#menu'), 'show', { left: 10, top: 10 });
  await frame();
  expect($('.popup').length).toBe(1);
  $('#list')[0].scrollTop = 80;
  await vi.waitFor(() => expect($('.popup').length).toBe(0));
});

it('tabs: a frame stays loaded whatever is opened and closed beside it, and the tab shown before comes back', async () => {
  show(`<div id="tabs" class="desktop-tabs" data-options="fit:true"><div data-options="title:'Home'">Home</div></div>`);
  const tabs = $('#tabs');
  const selected: unknown[] = [];
  // Added after parsing, so the first showing of Home is not in the list.
  start('tabs', tabs, { onSelect: (title: string, index: number) => selected.push([title, index]) });
  const loaded = vi.fn();
  // The load listener is attached before the frame enters the page. A frame loads again when it is
  // taken out and put back, so a single load proves that it was never moved.
  call('tabs', tabs, 'add', { title: 'Orders', content: $('<iframe srcdoc="Orders">').on('load', loaded) }).data('id', 'ORDERS');
  await vi.waitFor(() => expect(loaded).toHaveBeenCalledOnce());
  const closed: unknown[] = [];
  call('tabs', tabs, 'add', {
    title: $('<em>Lines</em>'),
    closable: true,
    onClose() {
      closed.push($(this).data('id'));
    },
  }).data('id', 'LINES');
  call('tabs', tabs, 'select', 0);
  call('tabs', tabs, 'select', 'Orders');
  call('tabs', tabs, 'select', 'Lines');
  $('[role=tab]').last().trigger('focus');
  key('Delete');
  expect([closed, call('tabs', tabs, 'selected').data('id'), focused()]).toEqual([['LINES'], 'ORDERS', 'Orders']);
  key('ArrowRight');
  expect([call('tabs', tabs, 'panels').length, focused()]).toEqual([2, 'Home']);
  // Two selections come from adding, three from `select`, one from closing Lines, and the last
  // from ArrowRight, which wraps from Orders to Home. Lines is reported by its text although its
  // title was given as an element.
  expect(selected).toEqual(
    [...['Orders', 'Lines', 'Home', 'Orders', 'Lines', 'Orders', 'Home']].map((title) => [
      title,
      ['Home', 'Orders', 'Lines'].indexOf(title),
    ]),
  );
  expect(loaded).toHaveBeenCalledOnce();
});

it('a layout puts the east below the centre, and the west over it, where there is little room, and an edge moved by keyboard leaves the centre some', async () => {
  show(`<div id="layout" class="desktop-layout" data-options="width:1000,height:400">
    <div data-options="region:'west',width:200,split:true,title:'Menu'">W</div><div data-options="region:'center'">C</div>
    <div data-options="region:'east',width:300,below:900">E</div></div>`);
  const layout = $('#layout');
  const area = (region: 'west' | 'center' | 'east') =>
    call('layout', layout, 'panel', region).parent().get(0)?.getBoundingClientRect() ?? new DOMRect();
  // The centre gets what the sides leave: 1000 - 200 - 300 = 500.
  expect([area('west').width, area('center').width, area('east').width]).toEqual([200, 500, 300]);
  const edge = layout.find('.splitter').trigger('focus');
  key('ArrowRight');
  expect(area('west').width).toBe(216);
  // At 16 pixels a press this asks for far more than there is; the west stops at 620, which leaves
  // the centre 1000 - 300 - 620 = 80.
  for (let time = 0; time < 60; time++) key('ArrowRight');
  expect([edge.length, area('center').width]).toEqual([1, 80]);
  call('layout', layout, 'hide', 'west');
  call('layout', layout, 'resize', { width: 700 });
  await vi.waitFor(() => expect(area('east').top).toBeGreaterThanOrEqual(area('center').bottom));
  expect([area('center').width, area('east').width]).toEqual([700, 700]);
  // Writes into the object that `options` returns, so this works only while that is the panel's
  // live options and not a copy.
  Object.assign(call('panel', call('layout', layout, 'panel', 'west'), 'options'), { below: 900 });
  call('layout', layout, 'show', 'west');
  call('layout', layout, 'resize', { width: 600 });
  await vi.waitFor(() => expect(area('center').top).toBeGreaterThanOrEqual(area('west').bottom));
  expect([area('west').width, area('center').width]).toEqual([600, 600]);
});

it('a panel shows the newest of what it was told to read, and offers another try after a failure', async () => {
  const reads: JQuery.Deferred<unknown>[] = [];
  // Each read stays pending until the test settles it, so answers can arrive in any order. The
  // text is numbered by request: `reads[0]` brings "Part 1".
  vi.spyOn($, 'ajax').mockImplementation((() => {
    const read = $.Deferred();
    reads.push(read);
    return Object.assign(read.promise(), { responseText: `Part ${reads.length}`, status: 0 });
  }) as never);
  show(`<div id="panel" class="desktop-panel" data-options="title:'Part',href:'one'">Old</div>`);
  const panel = $('#panel');
  call('panel', panel, 'refresh', 'two');
  reads[1].resolve();
  // The older request answers last and must not replace "Part 2".
  reads[0].resolve();
  await vi.waitFor(() => expect(panel.text()).toBe('Part 2'));
  call('panel', panel, 'refresh');
  reads[2].reject();
  // Clicking an empty set does nothing, so polling presses the button just once, as soon as it
  // exists; that press makes the fourth request.
  await vi.waitFor(() => expect(panel.find('button').trigger('click').length).toBe(1));
  reads[3].resolve();
  await vi.waitFor(() => expect(panel.text()).toBe('Part 4'));
});

it('the console tells what a misspelt control, option or region should be', () => {
  const told: string[] = [];
  // Both spies stand before the markup is parsed, so warnings given while controls start are
  // counted too.
  vi.spyOn(console, 'warn').mockImplementation((line) => void told.push(line));
  vi.spyOn(console, 'error').mockImplementation((line) => void told.push(line));
  show(`<div class="desktop-pannel" id="a"></div><div class="desktop-dialog" id="b" data-options="closed:true,titel:'Order',widht:3"></div>
    <div class="desktop-tabs" id="c"><div data-options="title:'Lines',closeable:true"></div></div>
    <div class="desktop-layout" id="d"><div data-options="region:'centre'"></div></div>`);
  checkMarkup();
  for (const word of ['"panel"', '"title"', '"width"', '"closable"', 'center'])
    expect(told.filter((line) => line.includes(word)).length).toBe(1);
  // One line for each of the five mistakes, and none for correct options such as `closed`.
  expect(told.length).toBe(5);
});
