/*
 * Opens, stacks and closes dialogs of the second kit in a browser and checks which are open, which
 * one has the focus and when the shade goes. Before a test, a fresh form with two fields goes into
 * the page, bound to steps that note their order in `steps`. The tests then go through the
 * functions of modal.ts or the kit's own `modal` call, and wait for the fades with `shown` and
 * `gone`. The list of open dialogs in modal.ts outlives a test, so the cleanup closes what is left
 * and waits for the shade before it removes the markup.
 */
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../../bundles/second';
import '../../../app/styles/second.css';
import { alert, confirm, createModal } from './dialogs';
import { bindDialog, closeDialog, isOpen, openDialog, openForm, openQuery } from './modal';

const shade = () => $('.ui.dimmer.modals');
/**
 * `isOpen` turns true as soon as a dialog is asked for; this waits until the fade is over as well.
 */
const shown = (dialog: Element) => vi.waitFor(() => expect($(dialog).is('.active:visible:not(.animating)')).toBe(true));
const gone = (dialog: Element) => vi.waitFor(() => expect($(dialog).is(':visible')).toBe(false));
/** Presses a key where the focus is; answers whether the browser goes on with it. */
const key = (name: string, shiftKey = false): boolean =>
  !!document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: name, shiftKey, bubbles: true, cancelable: true }));
/**
 * `enter` moves a dialog to the end of its parent, so the last visible one is the one on top.
 */
const message = (): HTMLElement => $('.message-dialog:visible').last().get(0) as HTMLElement;

let form: HTMLElement;
let steps: string[];

beforeEach(() => {
  // The space at the end is there to be trimmed: a button is expected to read exactly `OK` below.
  Object.assign(window, { locale: { ok: 'OK ', cancel: 'Cancel ' } });
  // `confirm` calls `$.alert`, so both have to stand on `$` as they do in a page.
  Object.assign($, { alert, confirm });
  steps = [];
  $(document.body).append(`<button id="opener">Open</button><p>Below</p>
    <form class="ui modal"><div class="header">Row <i class="close icon"></i></div>
      <div class="content"><input name="Name"><input name="City"></div>
      <div class="actions"><button type="button" class="ui positive button">OK</button></div></form>`);
  form = $('form').get(0) as HTMLElement;
  bindDialog(form, {
    opens: () => steps.push('opens'),
    opened: () => steps.push('opened'),
    closed: () => steps.push('closed'),
  });
  // The opener has the focus before a dialog comes, and `enter` keeps it as the place to go back
  // to.
  $('#opener')
    .on('click', () => openDialog(form, true))
    .trigger('focus');
});
afterEach(async () => {
  // `closeDialog` does nothing for a dialog that is not open, so this may run over whatever a test
  // has left.
  for (const dialog of $('.ui.modal').get()) closeDialog(dialog);
  await vi.waitFor(() => expect(shade().is(':visible')).toBe(false));
  $('#opener, p, .ui.modal').remove();
});

it('opens and closes with its steps, as often as asked for, and gives the focus back', async () => {
  // The second round shows that a dialog prepared once can be used again, with its steps still
  // bound.
  for (const _time of [1, 2]) {
    $('#opener').get(0)?.click();
    await shown(form);
    // A page's own OK button asks first; the kit would close at once.
    $(form).find('.button').get(0)?.click();
    // The form was opened as strict, so `isByEscape` refuses the key.
    key('Escape');
    expect(isOpen(form)).toBe(true);
    closeDialog(form);
    // The form is off the list of open dialogs by now, so this call does nothing and `closed` is
    // noted once a round.
    closeDialog(form);
    await gone(form);
    expect(document.activeElement?.id).toBe('opener');
  }
  expect(steps).toEqual(['opens', 'opened', 'closed', 'opens', 'opened', 'closed']);
});

it('opens again at once, and stays, when it is still on its way out', async () => {
  openDialog(form);
  await shown(form);
  closeDialog(form);
  openDialog(form);
  // `enter` calls `finishLeaving`, which triggers the end of the old fade by hand. That is why
  // `closed` stands before the second `opens`; the fifth step, `opened`, has to wait for the new
  // fade.
  expect(steps).toEqual(['opens', 'opened', 'closed', 'opens']);
  await vi.waitFor(() => expect(steps).toHaveLength(5));
  await shown(form);
  expect(shade().is('.active:visible')).toBe(true);
});

it('keeps the tab key within, and the field where somebody types already', async () => {
  openDialog(form);
  const [name, city] = $(form).find('input').get();
  // The focus is set while the form still fades in; `arrived` must then leave it where it is.
  city.focus();
  await shown(form);
  expect(document.activeElement).toBe(city);
  expect(key('Tab')).toBe(true);
  const ok = $(form).find('button').get(0);
  ok?.focus();
  // The key is pressed before the focus is read, as an array is filled from left to right. OK is
  // the last stop, so Tab is held back and leads round to Name; with Shift it leads from Name back
  // to OK.
  expect([key('Tab'), document.activeElement]).toEqual([false, name]);
  expect([key('Tab', true), document.activeElement]).toEqual([false, ok]);
});

it.each<[becomes: string, change: (field: HTMLInputElement) => unknown]>([
  ['locked', (field) => Object.assign(field, { disabled: true })],
  ['hidden', (field) => $(field).hide()],
])('a form has the keyboard at once, and in its next field when the first is %s while it still comes in', async (_, change) => {
  const [name, city] = $(form).find('input').get();
  // Takes the place of the steps bound before the test. `opened` picks the first field that can be
  // used at the time of the call: Name at first, City once Name is locked or hidden.
  bindDialog(form, {
    opens: () => undefined,
    opened: () => void $(form).find('input:visible:enabled').first().trigger('focus'),
    closed: () => undefined,
  });
  openForm(form);
  await Promise.resolve();
  expect(document.activeElement).toBe(name);
  change(name);
  // When the fade ends, `arrived` runs a second time, finds that the form no longer takes keys and
  // calls `opened` again.
  await shown(form);
  expect(document.activeElement).toBe(city);
});

it('shows messages over a form, one over another; each closes alone', async () => {
  const answered = vi.fn();
  openDialog(form, true);
  await shown(form);
  $(form).find('input').last().trigger('focus');
  alert('<b>first</b>\nsecond line', 'danger');
  confirm('Delete?', answered);
  const question = message();
  await shown(question);
  // `confirm` passes `cancel: true` and no words, so the focus starts on OK.
  expect(document.activeElement?.textContent).toBe('OK');
  expect([form.inert, question.inert]).toEqual([true, false]);
  // The key reaches the top dialog alone, and a question closed this way does not call back.
  key('Escape');
  await gone(question);
  const error = message();
  expect($(error).find('.header').html()).toBe('&lt;b&gt;first&lt;/b&gt;<br>second line');
  expect($(error).find('.red.button').length).toBe(1);
  $(error).find('button').get(0)?.click();
  await gone(error);
  expect(answered).not.toHaveBeenCalled();
  expect([isOpen(form), form.inert, document.activeElement?.getAttribute('name')]).toEqual([true, false, 'City']);

  confirm('Delete?', answered);
  const again = message();
  await shown(again);
  // The handler is bound with `one`, so the second click finds none and the answer is given once.
  $(again).find('.ok').trigger('click').trigger('click');
  expect(answered.mock.calls).toEqual([[true]]);
  await vi.waitFor(() => expect($('.message-dialog').length).toBe(0));
  // The form is still open, so the shade has to outlast the message that was removed.
  expect(shade().is(':visible')).toBe(true);
});

it('gives the focus back when two close at once', async () => {
  openDialog(form, true);
  await shown(form);
  $(form).find('input').last().trigger('focus');
  alert('first');
  const error = message();
  confirm('Delete?', vi.fn());
  await shown(message());
  key('Escape');
  // Pressed without waiting: the question is still fading and may hold the focus. `leave` counts a
  // place within an inert element as lost, so City still gets the focus back.
  $(error).find('button').get(0)?.click();
  expect(document.activeElement?.getAttribute('name')).toBe('City');
});

it('takes the shade away when an answer closes the form below at once', async () => {
  openDialog(form);
  await shown(form);
  // The callback runs after the question has left the list. Closing the form here empties the list
  // while both still fade, and the shade must go all the same.
  confirm('Close?', () => closeDialog(form));
  $(message()).find('.ok').trigger('click');
  await gone(form);
  await vi.waitFor(() => expect(shade().is(':visible')).toBe(false));
  openDialog(form);
  await shown(form);
});

it.each([
  ['its sign', (dialog: JQuery) => dialog.find('.close.icon').trigger('click')],
  ['its button', (dialog: JQuery) => dialog.find('button').trigger('click')],
  ['the Escape key', () => key('Escape')],
])(
  'a dialog that a page script opens over a form goes by %s as soon as it has come, again and again, and the form stays',
  async (_, leave) => {
    openDialog(form, true);
    await shown(form);
    const [, city] = $(form).find<HTMLInputElement>('input').get();
    city.focus();
    // The handler names `dialog` before it is set, which works because it runs at a press, long
    // after.
    const dialog = createModal({ body: '<p>Choices</p>', buttons: [{ text: 'OK', handler: () => void dialog.modal('hide') }] });
    // `false` skips both waits: the dialog is left while it fades in, and the next round opens it
    // while it fades out.
    for (const hasCome of [true, false, false, true]) {
      // Asked for twice, it still counts as one: `enter` returns at once for a dialog that is on
      // the list.
      dialog.modal('show').modal('show');
      expect([isOpen(dialog[0]), form.inert, $(form).is(':visible')]).toEqual([true, true, true]);
      if (hasCome) await shown(dialog[0]);
      leave(dialog);
      // Read right after the press, as the list, `inert` and the focus change before the fade. The
      // cut at 90 characters keeps a failure readable when the focus is on something large; the
      // markup of City is shorter.
      expect([isOpen(dialog[0]), dialog[0].inert, form.inert, document.activeElement?.outerHTML.slice(0, 90)]).toEqual([
        false,
        true,
        false,
        city.outerHTML,
      ]);
      if (hasCome) await gone(dialog[0]);
    }
    expect([shade().is('.active:visible'), $(form).is('.active:visible')]).toEqual([true, true]);
  },
);

it('leaves a form open below a dialog that a page script makes of its own markup', async () => {
  openDialog(form);
  await shown(form);
  $(form).find('input').last().trigger('focus');
  const own = $('<div class="ui modal"><input name="Own"></div>').appendTo(document.body);
  // This dialog never goes through `prepare`. The form stays because modal.ts has changed the
  // kit's default settings to allow several dialogs and to call `enter` and `leave`.
  own.modal('show');
  await shown(own[0]);
  expect([isOpen(form), form.inert, document.activeElement?.getAttribute('name')]).toEqual([true, true, 'Own']);
  // Our own key handler passes over a dialog that was not prepared, so the kit must hear this key.
  // An event made with `key` alone has 0 as its `which`.
  const pressed = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  Object.defineProperty(pressed, 'which', { value: 27 }); // by which the kit knows the key
  document.activeElement?.dispatchEvent(pressed);
  await gone(own[0]);
  expect([isOpen(form), form.inert, document.activeElement?.getAttribute('name')]).toEqual([true, false, 'City']);
  closeDialog(form);
  await gone(form);
});

it('closes a query alone with a press beside it', async () => {
  const pressed = async (open: (dialog: HTMLElement) => void): Promise<boolean> => {
    open(form);
    await shown(form);
    // Triggered on the shade itself, so target and current target are the same, as for a press
    // beside the dialog.
    shade().trigger('mousedown');
    return isOpen(form);
  };
  expect(await pressed(openDialog)).toBe(true);
  closeDialog(form);
  expect(await pressed(openQuery)).toBe(false);
});
