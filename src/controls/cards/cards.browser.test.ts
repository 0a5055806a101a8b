// A board of cards on a page: its start, what the user does to it, and what is kept for the next visit.
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import './index';
import '../../core/model';
import '../../core/dialogs';
import { setViewer } from '../../platform/fileWindow';

const KEY = `cards_u01${window.location.pathname.replace(/\//g, '_')}`;
const card = (id: string): JQuery => $(`#${id}`);
const shown = (): string[] =>
  $('.tarn-card:not(.card-hidden)')
    .get()
    .map(({ id, offsetLeft, offsetTop }) => `${id} ${offsetLeft},${offsetTop}`);
const kept = (): unknown => JSON.parse(localStorage.getItem(KEY) ?? 'null');

function board(cards: Record<string, string>): void {
  const markup = Object.entries(cards).map(
    ([id, options]) => `<div class="tarn-card" id="${id}" data-options="${options}"><div class="card-body"></div></div>`,
  );
  $(`<div class="board" style="width:1000px;margin:60px 0 0 40px">${markup.join('')}</div>`).appendTo(document.body);
  $.fn.card.load();
}
const four = { a: "title:'First',height:100,commands:'hide,open'", b: 'height:100', c: 'height:100', d: 'height:100' };
const settle = async (): Promise<void> => void (await vi.advanceTimersByTimeAsync(4000));

/** Presses a card's header and lets go over another card, which may still be growing from its middle. */
function drag(id: string, onto: string): void {
  const at = (element: Element, y: number) => {
    const { left, top } = element.getBoundingClientRect();
    return { clientX: left + 40, clientY: top + y, bubbles: true, isPrimary: true, button: 0, pointerType: 'mouse' };
  };
  const header = card(id).children('.card-header')[0];
  vi.spyOn(header, 'setPointerCapture').mockReturnValue();
  header.dispatchEvent(new PointerEvent('pointerdown', at(header, 10)));
  header.dispatchEvent(new PointerEvent('pointermove', at(card(onto)[0], 40)));
  expect($('.card-drag').length).toBe(1);
  header.dispatchEvent(new PointerEvent('pointerup', at(card(onto)[0], 40)));
}

beforeEach(() => {
  vi.useFakeTimers();
  sessionStorage.setItem('clientInfo', '{"UserID":"u01"}');
  $(
    '<style>.tarn-card{position:absolute;box-sizing:border-box}.card-hidden{width:0!important;height:0!important;overflow:hidden}.card-header{height:30px}</style>',
  ).appendTo(document.body);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  document.body.textContent = '';
  localStorage.clear();
  sessionStorage.clear();
  Object.assign(window, { addTab: undefined });
});

it('cards grow one after another, and show their pages when they stand', async () => {
  board({ ...four, b: "height:100,url:'about:blank'" });
  const times: number[] = [];
  for (let time = 0; time <= 600; time += 200) {
    await vi.advanceTimersByTimeAsync(time ? 200 : 0);
    times.push(shown().length);
  }
  expect(times).toEqual([1, 2, 3, 4]);
  expect(card('b').find('iframe').length).toBe(1);
  expect(shown()).toEqual(['a 15,40', 'b 350,40', 'c 15,155', 'd 350,155']);
  expect(kept()).toBe(null);
});

it('a dropped card takes its place at once, for the next visit too', async () => {
  board(four);
  await settle();
  drag('d', 'a');
  expect($('.card-drag, .dropover, .dragging').length).toBe(0);
  expect(kept()).toEqual([
    { id: 'a', index: 1, hidden: false },
    { id: 'b', index: 2, hidden: false },
    { id: 'c', index: 3, hidden: false },
    { id: 'd', index: 0, hidden: false },
  ]);
  await settle();
  expect(shown()).toEqual(['a 350,40', 'b 15,155', 'c 350,155', 'd 15,40']);
  card('a')
    .children('.card-header')
    .trigger($.Event('keydown', { key: 'ArrowDown' }));
  await settle();
  expect(shown().slice(0, 2)).toEqual(['a 15,155', 'b 350,40']);

  document.body.textContent = '';
  board({ ...four, e: 'height:100' }); // a card that the kept layout does not know
  await settle();
  expect(sortedIds()).toBe('dbace');
});
const sortedIds = (): string =>
  $('.tarn-card')
    .sortByIndex()
    .map(({ id }) => id)
    .join('');

it('a hidden card leaves its place to the others, and comes back from the list or by a reset', async () => {
  board(four);
  await settle();
  expect($('.card-open').css('display')).toBe('none');
  card('a').find('.card-button').trigger('click');
  $('.command-menu button').first().trigger('click');
  await settle();
  expect(shown()).toEqual(['b 15,40', 'c 350,40', 'd 15,155']);
  expect(kept()).toContainEqual({ id: 'a', index: 0, hidden: true });
  $('.card-open').trigger('click');
  expect($('.command-menu').text()).toBe('First');
  $('.command-menu button').trigger('click');
  await settle();
  expect(shown()[0]).toBe('a 15,40');
  card('c').card('moveTop');
  card('b').card('hide');
  await settle();
  expect(sortedIds()).toBe('cabd');
  $.fn.card.reset();
  await settle();
  expect([sortedIds(), shown().length]).toEqual(['abcd', 4]);
  localStorage.removeItem(KEY);
  card('a').card('moveTop'); // it is there already
  expect(kept()).toBe(null);
});

it('opens its page as a tab, when the page agrees', () => {
  const addTab = vi.fn();
  vi.spyOn(window, 'open').mockReturnValue(null);
  Object.assign(window, { yes: () => true, silent: () => undefined });
  (window.top as unknown as { addTab?: unknown }).addTab = addTab;
  board({
    a: "title:'A',height:90,url:'x.html',onOpen:yes",
    b: "height:90,url:'x.html',onOpen:silent",
    c: "height:90,url:'https://firm.test/x'",
    d: "height:90,url:'HTTP://firm.test/x'",
  });
  $('.tarn-card').card('open');
  const page = window.location.pathname.replace(/\//g, '_');
  expect(addTab.mock.calls).toEqual([
    [`cards_a${page}`, 'A', '../bootstrap/x.html'],
    [`cards_c${page}`, '', 'https://firm.test/x'],
    [`cards_d${page}`, '', '../bootstrap/HTTP://firm.test/x'],
  ]);
  (window.top as unknown as { addTab?: unknown }).addTab = undefined;
});

it('without tabs its page opens in a window, which a phone has for foreign pages alone', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const page = vi.fn();
  board({ a: "height:90,url:'x.html'", c: "height:90,url:'https://firm.test/x'" });
  $('.tarn-card').card('open');
  setViewer({ page, file: vi.fn() });
  $('.tarn-card').card('open');
  setViewer(undefined);
  const foreign = ['https://firm.test/x'];
  expect([open.mock.calls, page.mock.calls]).toEqual([[['../bootstrap/x.html'], foreign, foreign], [['../bootstrap/x.html']]]);
});

it('unreadable layouts are passed over, and without a log-on nothing is kept', async () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  localStorage.setItem(KEY, '{"a":1}');
  board(four);
  expect([sortedIds(), error.mock.calls.length]).toEqual(['abcd', 1]);
  sessionStorage.clear();
  localStorage.clear();
  card('d').card('moveTop');
  expect([sortedIds(), localStorage.length]).toEqual(['dabc', 0]);
  expect(() => $('<p id="x"></p>').card('index')).toThrow("card:'x' has not z-index.");
});
