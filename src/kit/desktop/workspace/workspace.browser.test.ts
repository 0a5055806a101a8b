/*
 * Drives the workspace in a real browser page: tabs are opened, closed and left through its own
 * methods, buttons in dialogs are pressed by their words, and the keyboard is read from the active
 * element. The page is built before a test and taken away after it, whereas the workspace and the
 * profile with its mocks are made once and shared. Closing, logging on and moving the keyboard end
 * partly in later tasks, so such results are waited for, while those that must come at once are
 * checked without a wait.
 */
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../../../bundles/strings';
import { hold, release } from '../../../../test/support/tell';
import { mayHoldUnsaved } from '../../../data/unsaved';
import { openDialog } from '../dialog';
import { holdKeyboard } from '../layers';
import { parse } from '../parser';
import { makeWorkspace, type WorkspaceProfile } from './index';
import { logonInPlace } from './logon';

const afterLogoff = vi.fn();
const profile: WorkspaceProfile = {
  themeCookie: 'testTheme',
  userLabel: ({ userName }) => `User: ${userName}`,
  holdsUnsaved: (panel) => !!$(panel).data('changed'),
  tell: vi.fn(),
  afterLogoff,
  logoffFailed: vi.fn(),
};
/**
 * Can outlive the page of a test, since it looks up #tabMain and #layoutMain at each call. Its
 * flag for an open question lives on too: a test that leaves a question unanswered makes a later
 * `mayLeave` answer false.
 */
const workspace = makeWorkspace(profile);
const dialog = () => $('dialog[open]');
/**
 * A word that stands on no button presses nothing and raises no error, so what follows must check
 * the effect.
 */
const answer = (word: string) =>
  dialog()
    .find('button')
    .filter((_, button) => button.textContent === word)
    .trigger('click');
const titles = () =>
  $('[role=tab]')
    .get()
    .map((tab) => tab.textContent);

// The markup is in the document before `parse` sees it, as `appendTo` runs first. Home is the one
// tab at the start and has no frame.
beforeEach(() => {
  parse(
    $(`<div id="page"><input type="hidden" id="_CLIENTINFO" value='{"user":"demo","userName":"<i>Ann</i>"}'><span id="labelUser"></span>
    <div id="layoutMain" class="desktop-layout"><div data-options="region:'center'">
    <div id="tabMain" class="desktop-tabs" data-options="fit:true"><div data-options="title:'Home'">Home</div></div></div></div></div>`).appendTo(
      document.body,
    ),
  );
});
afterEach(() => {
  $('#page, dialog').remove();
  sessionStorage.clear();
  vi.restoreAllMocks();
});

it('keeps who is logged on, and names him', () => {
  workspace.showUser();
  // The label takes the name as text. Put in as markup, the tags would vanish and the label would
  // read "User: Ann".
  expect([JSON.parse(sessionStorage.clientInfo).user, $('#labelUser').text()]).toEqual(['demo', 'User: <i>Ann</i>']);
});

it('tabs with unsaved work are closed by hand only after a question, by the page at once', async () => {
  const gone: unknown[] = [];
  const onDestroy = (panel: JQuery) => void gone.push(panel.data('id'));
  // Orders and Parts are marked as changed, Lines is not. The marks are set after the panel is
  // made, as data, where the profile's `holdsUnsaved` reads them.
  const [orders] = ['Orders', 'Lines', 'Parts'].map((title) =>
    workspace.addTab({ id: title, title, element: $('<p>'), marks: { changed: title !== 'Lines' }, onDestroy }),
  );
  // `:contains` also matches a part of a title, so no title here may contain another.
  const cross = (title: string) => $(`[role=tab]:contains(${title}) .tab-close`).trigger('click');
  cross('Lines');
  // No wait is needed: with nothing unsaved `mayLeave` reaches no await, and the tab is gone
  // before the press returns.
  expect([gone, dialog().length]).toEqual([['Lines'], 0]);
  cross('Orders');
  // Parts was added last and was showing; `mayLeave` brings Orders to the front before it asks. A
  // single tab is named in the title of the question, so there is no list.
  expect([workspace.findTab('Orders').is(':visible'), dialog().find('li').length]).toEqual([true, 0]);
  answer('Keep editing');
  await vi.waitFor(() => expect(dialog().length).toBe(0));
  expect(titles()).toEqual(['Home', 'Orders', 'Parts']);
  const goOn = vi.fn();
  void workspace.mayLeave($('#tabMain > .tab-panel'), goOn);
  // Home and the two others were passed in, but the list names just those with unsaved work, in
  // the order of the tabs.
  expect(dialog().find('li').text()).toBe('OrdersParts');
  answer('Keep editing');
  await vi.waitFor(() => expect(dialog().length).toBe(0));
  expect(goOn).not.toHaveBeenCalled();
  cross('Orders');
  answer('Discard changes');
  await vi.waitFor(() => expect(titles()).toEqual(['Home', 'Parts']));
  // Parts is still marked as changed, yet `closeTabs` puts no question.
  workspace.closeTabs(workspace.findTab('Parts'));
  expect([titles(), gone, orders.parent().length]).toEqual([['Home'], ['Lines', 'Orders', 'Parts'], 0]);
});

it('the keyboard goes into the page that opens, and on to the one shown next, but stays in the strip for whoever uses it there', () => {
  // Seen from this document, the active element is the frame, even when the keyboard is in the
  // page inside it.
  const at = () => document.activeElement?.getAttribute('title');
  const [one, two] = ['One', 'Two', 'Three'].map((title) => workspace.addTab({ id: title, title, address: 'about:blank' }));
  expect(at()).toBe('Three');
  workspace.closeTabs(workspace.findTab('Three'));
  expect(at()).toBe('Two');
  workspace.selectTab(one);
  expect(at()).toBe('One');
  // The keyboard is in the frame of One, neither on the body nor on a tab, so `closeTabs` leaves
  // it there.
  workspace.closeTabs(two); // behind the one in which the user is
  expect(at()).toBe('One');
  $('[role=tab]:contains(One)')
    .trigger('focus')
    .trigger($.Event('keydown', { key: 'Delete' }));
  expect(at()).toBe('Home');
});

it('whoever opens a page from a list goes on in that list, also when its rows were drawn anew', () => {
  // A div takes the keyboard only with a tabindex; without it the list could not stand in for a
  // lost row.
  const list = $('<div tabindex="-1"><button>Row</button></div>').appendTo('#tabMain > .tab-panel');
  const openAndClose = (meanwhile?: () => void) => {
    list.children().trigger('focus');
    const panel = workspace.addTab({ title: 'Item', address: 'about:blank' });
    meanwhile?.();
    workspace.closeTabs(panel);
    return document.activeElement;
  };
  expect(openAndClose()).toBe(list.children()[0]);
  // The remembered row is no longer in the page, so the next place outwards on the kept path gets
  // the keyboard: the list.
  expect(openAndClose(() => void list.html('<button>Next row</button>'))).toBe(list[0]);
});

it.each(['demo', 'anna'])('refused requests wait for one log-on, and go out again for their own user: %s', async (user) => {
  const startAfresh = vi.fn();
  const ask = logonInPlace(startAfresh);
  const ends = [vi.fn(), vi.fn()];
  workspace.showUser();
  for (const end of ends) ask(end);
  expect(dialog().length).toBe(1);
  // Must be there before the frame loads, when the user is compared. Case does not count: DEMO is
  // still demo, ANNA is somebody else.
  sessionStorage.clientInfo = JSON.stringify({ UserID: user.toUpperCase() });
  // Its path alone, ending in /main.html, tells the dialog that the log-on is done.
  dialog().find('iframe').attr('src', '/server/pages/main.html');
  if (user === 'demo') {
    await vi.waitFor(() => expect(ends.map((end) => end.mock.calls)).toEqual([[[true]], [[true]]]));
    // The record written above has no `user`, so finding it here shows that the earlier record was
    // put back.
    expect([dialog().length, JSON.parse(sessionStorage.clientInfo).user]).toEqual([0, 'demo']);
  } else {
    await vi.waitFor(() => expect(startAfresh).toHaveBeenCalledOnce());
    // Requests of the former user must not go out under the new one, so their callbacks stay
    // uncalled.
    expect(ends.flatMap((end) => end.mock.calls)).toEqual([]);
  }
});

it('what the page itself holds unsaved is not left unasked, either', () => {
  let words = '';
  // Registered before the workspace adds its own check, which must not displace this one.
  mayHoldUnsaved(() => !!words);
  makeWorkspace(profile);
  // `dispatchEvent` answers false when a listener has prevented the default, which is how leaving
  // is held up.
  const isHeld = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect(isHeld()).toBe(false);
  words = 'A remark';
  expect(isHeld()).toBe(true);
  words = '';
});

it('who logs off can enter nothing until the server has answered, and goes on when it has refused', async () => {
  await hold('mode=logoff', { title: 'Out of order' });
  workspace.logoff();
  expect(dialog().length).toBe(1);
  await release();
  await vi.waitFor(() => expect(profile.logoffFailed).toHaveBeenCalled());
  expect([dialog().length, afterLogoff.mock.calls.length]).toEqual([0, 0]);
  workspace.logoff();
  await vi.waitFor(() => expect(afterLogoff).toHaveBeenCalled());
  // After success the progress box stays, as the window is about to go elsewhere.
  expect(dialog().length).toBe(1);
});

it('a page in a tab takes the keyboard from no dialog that lies over it', async () => {
  const panel = workspace.addTab({ title: 'Slow', address: 'about:blank', marks: { changed: true } });
  workspace.closeTab(panel);
  const [{ contentWindow }] = panel.children('iframe').get() as HTMLIFrameElement[];
  contentWindow?.focus();
  await vi.waitFor(() => expect(document.activeElement?.closest('dialog')).toBeTruthy());
  // Ends the question, so that the shared workspace can ask again.
  answer('Keep editing');
});

it('nor from a page that stands in a dialog', async () => {
  const fieldIn = async (place: JQuery): Promise<HTMLElement> => {
    const [frame] = place.children('iframe').get() as HTMLIFrameElement[];
    await vi.waitFor(() => expect(frame.contentDocument?.readyState).toBe('complete'));
    return $('<input>').appendTo(frame.contentDocument?.body as HTMLElement)[0];
  };
  const under = await fieldIn(workspace.addTab({ title: 'Slow', address: 'about:blank' }));
  const dialog = openDialog({ frame: 'about:blank' });
  const password = await fieldIn(dialog);
  // Done by hand here, as `logonInPlace` does when its page has loaded.
  holdKeyboard(password.ownerDocument.defaultView as Window);
  // A document keeps its active element when the keyboard goes to another frame, so `hasFocus`
  // must be asked as well.
  const isHere = () => password.ownerDocument.hasFocus() && password.ownerDocument.activeElement === password;
  password.focus();
  expect(isHere()).toBe(true);
  await new Promise((done) => setTimeout(done)); // the page around it looks after that step first
  under.focus();
  expect(isHere()).toBe(false);
  await vi.waitFor(() => expect(isHere()).toBe(true));
});
