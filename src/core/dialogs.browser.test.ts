/*
 * Checks in a browser's page how the helpers on `$` open, stack and close dialogs, menus and
 * loading masks, and where the focus stands meanwhile. The imports without names run for their
 * effects, such as putting those helpers on `$`. The tests share one document, `$` and `window`:
 * the hook before each test sets captions and turns transitions off, the one after it closes
 * dialogs and empties the body. Much happens late, so tests poll with `vi.waitFor` instead of
 * counting on a fixed delay.
 */
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { holdFades } from '../../test/support/fades';
import { type } from '../../test/support/keys';
import '../kit/bootstrap/dropDowns';
import '../kit/bootstrap/stacking';
import './model';
import './actions';
import './dialogs';
import { errorDisplay, getErrorMessage } from './errors';

/**
 * Wherever this lands as markup, the picture fails to load and sets `window.hacked`, which the
 * hook after each test looks for. Where it lands as text, it reads back unchanged.
 */
const PAYLOAD = '<img src=x onerror="window.hacked=1"> & <b>bold</b>';
const open = () => $('.modal.in');
const shown = (): Promise<unknown> => vi.waitFor(() => expect(open().length).toBeGreaterThan(0));
/**
 * Counts backdrops, not dialogs: Bootstrap takes the backdrop away at the end of closing, just
 * before it restores the body's class and padding.
 */
const gone = (): Promise<unknown> => vi.waitFor(() => expect($('.modal-backdrop').length).toBe(0));

beforeEach(() => {
  $.support.transition = false; // no waiting for fades
  // The captions end in a space on purpose: tests that expect 'OK' and 'Cancel' show that the
  // space is trimmed.
  Object.assign(window, { locale: { ok: 'OK ', cancel: 'Cancel ', loading: 'Loading... ', LostInternetConnection: 'Lost!' } });
});
afterEach(() => {
  // Closing comes before emptying, so that Bootstrap can undo what it did to the body; removing
  // the elements alone would leave that to the next test.
  open().modal('hide');
  $(document.body).empty();
  expect((window as { hacked?: number }).hacked).toBeUndefined();
});

it('a drop-down list closes when the keyboard leaves it, and not before', () => {
  const list = $(
    '<div class="btn-group"><button data-toggle="dropdown">Flows</button><ul class="dropdown-menu"><li><a href="#">All</a></li></ul></div>',
  );
  const next = $('<button>Next</button>');
  $(document.body).append(list, next);
  list.children('button').trigger('click');
  // Focus goes to the entry inside the list, then to the button after it, and the class is read
  // after each step: true, then false.
  const open = [list.find('a'), next].map((place) => place.trigger('focus') && list.hasClass('open'));
  expect([...open, list.children('button').attr('aria-expanded')]).toEqual([true, false, 'false']);
});

// Safari's way with pressed buttons and links, which the engines of the tests don't have.
const FLOWS = '<button data-toggle="dropdown">Flows</button><ul class="dropdown-menu"><li><a href="#">Delete</a></li></ul>';
// Each row gives the markup of an opener, the selector of the entry to press and the way to open
// the menu and attach `run`. `.open a` matches only while the list is open, so a list that closed
// too early leaves `run` uncalled.
it.each<[what: string, opener: string, entry: string, open: (opener: HTMLElement, run: () => void) => void]>([
  ['a command menu', '<button>Menu</button>', '.command-menu button', (opener, run) => $.toggleMenu(opener, [{ text: 'Delete', run }])],
  ['a drop-down list', FLOWS, '.open a', (opener, run) => $(opener).trigger('click').next().on('click', run)],
])('%s stays open when a press on its entry gives the focus to the dialog around it', (_, markup, entry, open) => {
  const dialog = $('<div class="modal in" tabindex="-1"></div>').appendTo(document.body);
  const opener = $(`<div class="btn-group">${markup}</div>`).appendTo(dialog).children().get(0) as HTMLElement;
  const run = vi.fn();
  opener.focus();
  open(opener, run);
  // Stands in for the browser's move of the focus to the nearest focusable element around the
  // entry, which is the dialog with its tabindex of -1.
  dialog.trigger('focus');
  $(entry).trigger('click');
  expect(run).toHaveBeenCalledTimes(1);
});

describe('alert and confirm', () => {
  it('shows text, with line breaks and character entities alone at work', async () => {
    $.alert(`${PAYLOAD}\nsecond<br/>third &amp; &#27700; &bogus`, 'danger');
    await shown();
    const heading = open().find('h4');
    expect(
      heading
        .find('*')
        .get()
        .map((element) => element.tagName),
    ).toEqual(['BR', 'BR']);
    // One BR comes from the line break and one from `<br/>`, and neither adds to the text. `&amp;`
    // and `&#27700;` become their characters, while the unknown `&bogus` and the tags of the
    // payload stay as written.
    expect(heading.text()).toBe(`${PAYLOAD}secondthird & 水 &bogus`);
    expect(open().find('.alert-danger .btn-danger').text()).toBe('OK');
  });

  it('what an answer brings while somebody types waits until he pauses, and is told once', async () => {
    const field = $('<input>').appendTo(document.body).trigger('focus');
    type(field, 'B');
    for (let i = 0; i < 2; i++) window.setTimeout(() => $.showError({ responseText: '', status: 0 }));
    // This timer is queued after the two that report errors, so both have run when it fires. The
    // field must still have the focus, with no dialog open.
    await new Promise((done) => window.setTimeout(done));
    expect([document.activeElement === field[0], open().length]).toEqual([true, 0]);
    await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('OK'));
    expect(open().length).toBe(1);
  });

  it('asks: only OK goes on, and only once; answered questions leave the page', async () => {
    const go = vi.fn();
    $.alert('first', 'warning');
    $.confirm('Delete?', go);
    await shown();
    const question = open().last();
    expect(
      question
        .find('button')
        .get()
        .map((button) => button.textContent),
    ).toEqual(['OK', 'Cancel']);
    question.find('.btn-default').trigger('click');
    expect(go).not.toHaveBeenCalled();
    $.confirm('Delete?', go);
    // The second press lands on a question that is already answered, and must not call `go` again.
    open().last().find('.btn-ok').trigger('click').trigger('click');
    expect(go.mock.calls).toEqual([[true]]);
    // Both questions have left the page, the cancelled one and the confirmed one; the first alert,
    // still unanswered, is all that remains.
    await vi.waitFor(() => expect($('.modal').text()).toMatch(/^\s*first\s*OK\s*$/));
  });

  it('leaves a dialog below it in working order', async () => {
    const form = $.createModal({ id: 'form', title: 'Edit', body: '<input id="name">' });
    form.modal('show');
    $('#name').trigger('focus');
    $.alert('Saved', 'warning');
    await shown();
    const message = open().last();
    await vi.waitFor(() => expect(document.activeElement?.className).toContain('btn-ok'));
    expect(Number(message.css('z-index'))).toBeGreaterThan(Number(form.css('z-index')));
    message.find('.btn-ok').trigger('click');
    await vi.waitFor(() => expect(document.activeElement?.id).toBe('name'));
    // The form is still open after the message above it has closed, so the body must keep its
    // class and padding until the form closes as well.
    expect(document.body.className).toContain('modal-open');
    expect(document.body.style.paddingRight).toBe('17px');
    form.modal('hide');
    await gone();
    expect(document.body.style.paddingRight).not.toBe('17px');
  });

  it('says in clear words that no answer came, once for all controls that meet it', async () => {
    // The display made by `errorDisplay` reads messages through `$.getErrorMessage`, which the
    // helper table does not bring along.
    Object.assign($, { getErrorMessage });
    for (const show of [$.showError, errorDisplay(() => '/timeout.html')]) {
      show({ responseText: '', status: 0 });
      show({ responseText: '' });
      show({ responseText: '', status: 502 });
      for (const _ of 'ab') show({ responseText: 'Full', status: 500 });
      await shown();
      const texts = open()
        .get()
        .map((dialog) => $(dialog).find('.alert-danger h4').text());
      // Five calls give four dialogs. Status 0 and a missing status mean the same lost connection
      // and are told once, while a text from the server is told each time, so 'Full' stands there
      // twice.
      expect(texts).toEqual(['Lost!', 'HTTP 502', 'Full', 'Full']);
      open().modal('hide').remove();
    }
  });

  // `confirm` must look up `$.alert` when it is called, so that a page which replaces `$.alert`
  // changes its questions too.
  it('is called by name, also by confirm', () => {
    const standing = $.alert;
    $.alert = vi.fn();
    $.confirm('Sure?');
    expect($.alert).toHaveBeenCalledWith('Sure?', 'warning', { cancel: true }, undefined);
    $.alert = standing;
  });
});

describe('createModal', () => {
  it('takes the title and captions as text, and the body as markup', () => {
    const handler = vi.fn();
    const dialog = $.createModal({
      title: PAYLOAD,
      body: '<em>body</em>',
      buttons: [{ text: PAYLOAD, btnCls: 'btn-primary', handler }, {}],
    });
    // Without an id the dialog gets `modal`. A button without a text has an empty caption, and a
    // dialog without buttons has no footer.
    expect(dialog.attr('id')).toBe('modal');
    expect(dialog.find('.modal-title').text()).toBe(PAYLOAD);
    expect(dialog.find('.modal-body em')).toHaveLength(1);
    const buttons = dialog.find('.modal-footer .btn');
    expect(buttons.get().map((button) => button.textContent)).toEqual([PAYLOAD, '']);
    buttons.first().trigger('click');
    expect(handler).toHaveBeenCalledOnce();
    expect($.createModal({ id: 'plain' }).find('.modal-footer')).toHaveLength(0);
  });
});

describe('createButton', () => {
  it('gives a button, or an anchor for the command menu', () => {
    const plain = $($.createButton('btn-link', 'glyphicon-eye-open', PAYLOAD, 'viewRow'));
    expect([plain.prop('tagName'), plain.attr('command'), plain.attr('title'), plain.text()]).toEqual([
      'BUTTON',
      'viewRow',
      undefined,
      PAYLOAD,
    ]);
    for (const index of [0, 1]) {
      const menu = $($.createButton('', 'glyphicon-list', '', 'showCommand')).appendTo(document.body);
      // The first anchor gets tabindex 0 and the second, made while the first is on the page, gets
      // 1. The single child is the icon, as the caption is empty.
      expect([menu.prop('tagName'), menu.attr('title'), menu.attr('tabindex'), menu.children().length]).toEqual(['A', '', `${index}`, 1]);
    }
  });

  it('runs its action when it is pressed, and reports one that cannot be read', () => {
    const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
    const act = vi.fn();
    Object.assign(window, { act });
    const around = $('<div>').appendTo(document.body);
    // The first action holds literals only, an escaped quote among them, and arrives as "it's" and
    // 2. The second names an object of the page as its argument: it is reported to the console and
    // not run.
    around.append($.createButton('', 'x', '', 'a', "act('it\\'s',2)"), $.createButton('', 'x', '', 'b', 'act(document.cookie)'));
    // Stops the click at the button, so the action has to run without help from a handler further
    // up the page.
    around.find('button').on('click', (event) => event.stopPropagation());
    around.find<HTMLElement>('i')[0].click();
    expect(act.mock.calls).toEqual([["it's", 2]]);
    around.find<HTMLElement>('[command=b]')[0].click();
    expect(errors.mock.calls[0][0]).toMatch(/button .*command="b".*document/);
    errors.mockRestore();
  });
});

describe('the loading mask', () => {
  it('covers once, and goes', () => {
    const part = $('<div style="width:400px;height:300px">').appendTo(document.body);
    $.loading(part, 'text');
    const message = part.children('.datagrid-mask-msg');
    expect(Number.parseInt(message.css('top'), 10)).toBeGreaterThan(100);
    $.loading(part);
    // The second call neither stacks another mask on the first nor keeps the message: one mask is
    // left.
    expect(
      part
        .children()
        .get()
        .map((element) => element.className),
    ).toEqual(['datagrid-mask']);
    $.loaded(part);
    expect(part.children()).toHaveLength(0);
  });

  it('keeps its message in sight on a flat container', () => {
    const part = $('<div style="width:400px;height:10px">').appendTo(document.body);
    $.loading(part);
    // The middle of a container 10 pixels high would lie at 5, so the message gets a top of 30px
    // instead.
    expect(part.children('.datagrid-mask-msg').css('top')).toBe('30px');
  });
});

it('a dialog that a late answer opens comes in below a message that nobody has read', async () => {
  // Makes both dialogs cover the whole window, so that `elementFromPoint` at the OK button tells
  // which of them lies on top.
  const style = $('<style>.modal { position: fixed; inset: 0 }</style>').appendTo(document.body);
  const form = $.createModal({ id: 'late', body: '<input>' });
  $.alert('Busy');
  await shown();
  form.on('shown.bs.modal', () => form.find('input').trigger('focus')).modal('show');
  const ok = $('#alertModal .btn-ok')[0];
  const { x, y } = ok.getBoundingClientRect();
  // The form asks for the focus as soon as it is shown, yet OK must keep it and stay within reach
  // of the mouse. The form gets the focus once the message is closed.
  expect([document.activeElement, document.elementFromPoint(x + 2, y + 2)]).toEqual([ok, ok]);
  ok.click();
  await vi.waitFor(() => expect(form[0].contains(document.activeElement)).toBe(true));
  style.remove();
});

it('previews pictures in one dialog', () => {
  $.showPreviewDialog('a&b.png', '&f=Images');
  $.showPreviewDialog('c.png');
  expect($('#previewModal img')).toHaveLength(1);
  // The second call reuses the dialog and replaces the picture. The end of the pattern also shows
  // that nothing of the first call's suffix is left.
  expect($('#previewModal img').attr('src')).toMatch(/\/file\?q=c\.png$/);
});

it('closes a command menu also while it still fades in', async () => {
  const endFades = holdFades();
  Object.assign($.support, { transition: { end: 'transitionend' } });
  const opener = $('<button>').appendTo(document.body)[0];
  // Presses alternate between opening and closing, so after four of them no menu may be left,
  // although no fade has ended in between.
  for (let press = 0; press < 4; press += 1) $.toggleMenu(opener, [{ text: 'Edit', run: () => undefined }]);
  endFades(); // throws when something fades that is gone
  expect($('.popover')).toHaveLength(0);
});
