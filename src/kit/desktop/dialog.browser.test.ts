/*
 * Runs dialogs, messages, popups and progress boxes in a real browser and checks what is still
 * open, which element has the keyboard and what the waiting promise answers. Before a test, a page
 * is built with a focused button inside a focusable list, and a dialog that is parsed but still
 * closed; the tests open layers from there. Keys go through `press`, which has a substitute for
 * some engines, or straight through `userEvent` in the `withKeys` tests. What the tests leave
 * standing in the body is removed afterwards.
 */
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { server, userEvent } from 'vitest/browser';
import '../../../app/styles/desktop.css';
import './dialog';
import './fields/textbox';
import { withKeys } from '../../../test/support/keys';
import { call, start } from './control';
import { alert, confirm, mayDelete, mayDrop, prompt } from './messages';
import { parse } from './parser';
import { openPopup } from './popup';
import { followPrint, type PrintStatus } from './printProgress';
import { progress } from './progress';

/** A real key where the engine takes orders: what browsers do by themselves on Escape is part of the matter. */
async function press(key: string): Promise<void> {
  const place = document.activeElement as HTMLElement;
  // A dispatched keydown has no default action, so the click that Enter causes on a focused button
  // is added by hand. `dispatchEvent` answers false when a handler has prevented the key, and then
  // no click follows.
  if (server.browser === 'chromium') await userEvent.keyboard(`{${key}}`);
  else if (place.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })) && key === 'Enter') place.click();
}
/**
 * `build` appends a new dialog to the end of the body, so the last match belongs to the message
 * and not to a form dialog built before it.
 */
const agree = () => $('dialog[open] .button-main').last().trigger('click');
const open = () => $('dialog[open]').length;
const focused = () => document.activeElement?.id;

beforeEach(() => {
  $(document.body).append(`<div id="page"><div id="list" tabindex="0"><p><button id="opener">Open</button></p></div>
    <div id="form" class="desktop-dialog" data-options="title:'Order',closed:true,modal:true,width:300"><input id="field"></div></div>`);
  parse($('#page'));
  // The focus must be here before anything opens: `begin` notes the place at opening, and closing
  // leads back to it.
  $('#opener').trigger('focus');
});
afterEach(() => {
  // A built dialog stands in the body, outside `#page`, and has to be removed by its own selector.
  $('#page, dialog, .popup').remove();
});

it('Escape closes what opened last, and the keyboard goes back to where it was', async () => {
  call('dialog', $('#form'), 'open');
  expect(focused()).toBe('field');
  const answered = confirm('Delete?');
  openPopup($('dialog[open] button').last().get(0) as HTMLElement, $('<input id="list-field">').get(0) as HTMLElement);
  // Popups and dialogs left after each Escape. It starts from one popup and two dialogs: the first
  // press takes the popup, the second the question, the third the form.
  for (const [popups, dialogs] of [
    [0, 2],
    [0, 1],
    [0, 0],
  ]) {
    await press('Escape');
    expect([$('.popup').length, open()]).toEqual([popups, dialogs]);
  }
  expect(await answered).toBe(false);
  expect(focused()).toBe('opener');
});

withKeys('the key that opens a question does not answer it, neither at once nor while it is held', async () => {
  const asked: Promise<boolean>[] = [];
  const ask = (): void => void asked.push(confirm('Drop the changes?'));
  start('searchbox', $('<input id="search">').appendTo('#page'), { searcher: ask });
  $('#list').on('keydown', ({ key }) => key === 'Enter' && ask());
  for (const place of [call('searchbox', $('#search'), 'textbox'), $('#list')]) {
    place.trigger('focus');
    // Four keydowns and then one keyup, as from a held key. The first asks; the repeats must
    // neither ask again nor answer.
    await userEvent.keyboard('{Enter>4/}');
    expect([asked.length, open()]).toEqual([1, 1]);
    // A fresh press answers yes. `pop` empties the list again, so the second round also counts
    // from one.
    await userEvent.keyboard('{Enter}');
    expect([await asked.pop(), open()]).toEqual([true, 0]);
  }
});

withKeys.each<[string, () => Promise<boolean>]>([
  ['Delete', () => mayDelete('Region', 'Rows: 5')],
  ['Discard changes', () => mayDrop()],
])('where something would be lost Enter keeps it, and "%s" has to be pressed', async (word, ask) => {
  const answers = [ask()];
  const buttons = () => $('dialog[open] .panel-buttons button').get();
  expect(buttons().map(({ textContent }) => textContent)).toEqual([word, word === 'Delete' ? 'Cancel' : 'Keep editing']);
  await press('Enter');
  // Asked a second time because Enter has already answered the first one with false; `buttons`
  // looks the page up anew for it.
  answers.push(ask());
  buttons()[0].click();
  expect(await Promise.all(answers)).toEqual([false, true]);
});

it('the keyboard goes to the list when the row from which a dialog opened is drawn anew', () => {
  call('dialog', $('#form'), 'open');
  // The new button has the same id but is another element, so the noted one is gone and the focus
  // falls to the list around it.
  $('#list').html('<p><button id="opener">Open</button></p>');
  call('dialog', $('#form'), 'close');
  expect(focused()).toBe('list');
});

it('a dialog that may not close yet stays, however often Escape is pressed; so does a progress box', async () => {
  const closed = vi.fn();
  start('dialog', $('#form'), { closed: false, onBeforeClose: () => false, onClose: closed });
  // One press would prove too little: a browser may close a native dialog on repeated Escape
  // although its `cancel` event was prevented.
  for (let time = 0; time < 4; time++) await press('Escape');
  expect(open()).toBe(1);
  // `Object.assign` copies a key even when its value is undefined, so this clears the handler from
  // the standing record; leaving the key out would keep it.
  start('dialog', $('#form'), { onBeforeClose: undefined });
  const box = progress('Saving');
  for (let time = 0; time < 4; time++) await press('Escape');
  expect(open()).toBe(2);
  box.close();
  expect(focused()).toBe('field');
  await press('Escape');
  // `close` calls `end`, which deletes the entry in `ends`; the native `close` event that follows
  // finds none and doesn't tell the page a second time.
  expect(closed).toHaveBeenCalledOnce();
});

withKeys('what someone begins to type under a progress box goes nowhere to its end, until he pauses or presses a place', async () => {
  call('dialog', $('#form'), 'open');
  const typed = async (keys: string): Promise<unknown> => {
    await userEvent.keyboard(keys);
    return $('#field').val();
  };
  const box = progress('Saving');
  await typed('1');
  box.close();
  expect([focused(), await typed('3{Enter}4')]).toEqual(['field', '']);
  // The rest grows by 100 ms with each try until a key lands, so the test needn't know how long a
  // pause must be. The loop stops at the first 5 that arrives, hence exactly one in the field.
  for (let rest = 0; !(await typed('5')); rest += 100) await new Promise((done) => setTimeout(done, rest));
  expect($('#field').val()).toBe('5');

  const next = progress('Saving');
  await typed('1');
  next.close();
  await userEvent.click($('#field').get(0) as HTMLElement);
  // The 5 is from before; the 1 typed under the box is lost, and the click lets the 6 in without a
  // pause.
  expect(await typed('6')).toBe('56');
});

withKeys('a message that appears while someone types stays until he has paused', async () => {
  call('dialog', $('#form'), 'open');
  await userEvent.keyboard('1');
  void alert('Locked by anna');
  // Space and Enter would both press a focused button, so they show that the message doesn't take
  // them yet.
  await userEvent.keyboard('3 4{Enter}');
  expect(open()).toBe(2);
  for (let rest = 0; open() > 1; rest += 100) {
    await new Promise((done) => setTimeout(done, rest));
    await userEvent.keyboard('{Enter}');
  }
  expect([focused(), $('#field').val()]).toEqual(['field', '1']);
});

it('messages are text with line breaks, and the same one is not shown twice', async () => {
  const told = [alert('<b>Bold</b>\nNext', { icon: 'error' }), alert('<b>Bold</b>\nNext', { icon: 'error' })];
  expect(open()).toBe(1);
  expect($('.message-text').html()).toBe('&lt;b&gt;Bold&lt;/b&gt;<br>Next');
  agree();
  await Promise.all(told);
  // Sameness counts only while the message stands: once closed, it can be shown again.
  void alert('<b>Bold</b>\nNext', { icon: 'error' });
  expect(open()).toBe(1);
});

it('the second half of a double click that closes a message does nothing to what lies under it', () => {
  const pressed = vi.fn();
  $('#opener').on('click', pressed);
  // `detail` is the click count: 2 marks the second half of a double click. After a click with 1,
  // a 2 belongs to a new double click and must get through.
  const clickUnder = (detail: number) => {
    for (const type of ['mousedown', 'click'])
      $('#opener')
        .get(0)
        ?.dispatchEvent(new MouseEvent(type, { bubbles: true, detail }));
  };
  void alert('Saved');
  agree();
  clickUnder(2);
  expect(pressed).not.toHaveBeenCalled();
  clickUnder(1);
  clickUnder(2);
  expect(pressed).toHaveBeenCalledTimes(2);
});

it('a question gives what was entered, or nothing', async () => {
  const name = prompt('Name', { value: 'orders' });
  expect($(document.activeElement as HTMLElement).val()).toBe('orders');
  $('.message input').val('lines');
  await press('Enter');
  expect(await name).toBe('lines');
  const none = prompt('Name', { value: 'orders' });
  await press('Escape');
  expect(await none).toBeUndefined();
});

it('a popup closes when the user turns to something else, and takes presses within an open dialog', async () => {
  call('dialog', $('#form'), 'open');
  const list = $('<button id="entry">One</button>').get(0) as HTMLElement;
  const show = () => openPopup($('#field').get(0) as HTMLElement, list);
  show();
  const { left, top } = list.getBoundingClientRect();
  // A modal dialog makes what lies outside it unreachable, so being in the page isn't enough: the
  // point must really hit the list.
  expect(document.elementFromPoint(left + 2, top + 2)).toBe(list);
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect($('.popup').length).toBe(0);
  show();
  void alert('Told meanwhile');
  agree();
  expect($('.popup').length).toBe(1);
  await new Promise(requestAnimationFrame); // the page may still scroll for the press that has opened it
  // The margin makes the dialog's body long enough to scroll. Scroll events come later, hence the
  // wait below.
  $('#field').css('margin-top', 900).parent().scrollTop(100);
  await vi.waitFor(() => expect($('.popup').length).toBe(0));
});

it.each<[string, PrintStatus[], string]>([
  ['is ready', [{ message: 'export', value: 1, total: 3 }, { message: 'finish' }], 'finished'],
  ['has an error', [{ error: 'no paper' }], 'no paper'],
  ['can no longer be asked', [], 'line'],
])('print progress: a job that %s', async (_, answers, end) => {
  const ended = await new Promise<string>((done) =>
    followPrint({
      words: 'Print... ',
      look: async () => {
        // With one answer left, the first has already been shown. The error case also has one
        // answer at its first look, so `end` tells them apart.
        if (answers.length === 1 && end === 'finished') {
          expect($('dialog[open] [role=status]').text()).toBe('Exporting... 1/3');
          expect($('.progressbar').attr('aria-valuenow')).toBe('34');
        }
        const next = answers.shift();
        if (next) return next;
        // An empty list stands for a request that fails; its `responseText` is what `failed` hands
        // on.
        throw { responseText: 'line' };
      },
      finished: () => done('finished'),
      failed: (request) => done(request.responseText ?? `${request}`),
    }),
  );
  expect([ended, open()]).toEqual([end, 0]);
});

withKeys('whoever waits no longer for a report gets out by Escape, and hears no more of it', async () => {
  const steps: ((status: PrintStatus) => void)[] = [];
  const told = vi.fn();
  const look = (): Promise<PrintStatus> => new Promise((done) => void steps.push(done));
  followPrint({ words: 'Print... ', look, finished: told, failed: told });
  await userEvent.keyboard('{Escape}');
  expect(open()).toBe(0);
  // The answer comes only now, after Escape, since the test itself holds the promise's `done`.
  steps[0]({ message: 'finish' });
  await Promise.resolve();
  expect(told).not.toHaveBeenCalled();
});
