// The work list of phone pages and the pages that send an item on, over the development server.
import $ from 'jquery';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { answered, hold, release, tell } from '../../../test/support/tell';
import { hasUnsaved } from '../../data/unsaved';
import type { FlowRow } from '../../data/workflow/item';
import * as pageKit from '../../kit/mobile';
import { setKit } from '../control/kit';
import { call, start } from '../control/registry';
import { addressOf } from '../pages/itemPage';
import '../form';
import '../grid';
import '.';
import './page';

/**
 * Collects the addresses that the stubbed `changePage` is given. The stub below holds on to this
 * very array, so `beforeEach` empties it through its length instead of replacing it.
 */
const left: unknown[] = [];
// The rest of the kit stays real, so pop-ups and list styling work as on a phone. The whole body
// counts as the active page, and a change of page is only noted, which keeps the test document in
// place.
setKit({ ...pageKit, activePage: () => document.body, wayHere: () => [document.body], changePage: (to) => void left.push(to) });

/**
 * Each name becomes the class of a link within its own `li`. The menu needs both: it finds
 * `a.approve` by class, but shows or hides the `li` around it as well.
 */
const links = (...names: string[]): string => `<ul>${names.map((name) => `<li><a class="${name}">${name}</a></li>`).join('')}</ul>`;
const LIST = `<div data-role="page" id="list"><div id="flow" class="tarn-flow"><a class="todolist"></a><a class="todohis"></a></div><ul class="flow"></ul>
  <div class="ToDoListPopUp" data-role="popup">${links('open', 'approve', 'return')}</div>
  <div class="ToDoHisPopUp" data-role="popup">${links('open', 'retake', 'hasten')}</div></div>`;
const PAGE = `<div data-role="page" id="page"><div id="flow"><textarea class="suggest"></textarea><select class="role"></select>
  <input type="checkbox" class="urgent"><ul class="user"></ul><ul class="role"></ul><ul class="files"></ul><a class="ok">OK</a></div></div>`;

const texts = (place: string): string[] =>
  $(place)
    .get()
    .map((element) => element.textContent?.trim() ?? '');
const alerts = vi.fn();
/**
 * The requests of one action, from the server's log. The pairs become an object, so the order of
 * fields is lost here, and values are compared as the text that arrived, such as 'false' for an
 * unticked box.
 */
const sent = async (active: string): Promise<Record<string, string>[]> =>
  (await tell<{ fields: [string, string][] }[]>('log'))
    .map(({ fields }) => Object.fromEntries(fields))
    .filter((fields) => fields.active === active);
const items = async (): Promise<FlowRow[]> =>
  tell('query', { sql: "SELECT * FROM WORK_ITEMS WHERE FLNAVIGATOR_MODE = '1' AND SENDTO_ID = 'demo'" });

// The tests share one document and one server. An item left in `localStorage`, a list type in
// `sessionStorage` or a state in the history entry would otherwise reach the next test.
beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  localStorage.clear();
  sessionStorage.clear();
  window.history.replaceState(null, '');
  left.length = 0;
  alerts.mockClear();
  vi.spyOn(window, 'alert').mockImplementation(alerts);
});

it('shows the list that was asked for last, and opens the menu for the item that was pressed', async () => {
  document.body.innerHTML = LIST;
  await hold('type=ToDoList');
  start('flow', $('#flow'));
  call('flow', $('#flow'), 'refresh', 'ToDoHis');
  await vi.waitFor(() => expect(texts('.flow li')[0]).toMatch(/^History/));
  await release();
  await answered('type=ToDoList');
  expect(texts('.flow li')[0]).toMatch(/^History/);
  expect($('.todohis').is('.ui-btn-active') && !$('.todolist').is('.ui-btn-active')).toBe(true);
  call('flow', $('#flow'), 'refresh', 'ToDoList');
  await vi.waitFor(() => expect(texts('.flow li')[0]).toMatch(/^Todo/));
  $('ul.flow li > a').last().trigger('click');
  $('.ToDoListPopUp .approve').trigger('click');
  // The list keeps each row as data on its `li`. The address and the stored item together show
  // that the menu acted on the row pressed, not on the first or a former one.
  const row = $('ul.flow li').last().data('row') as FlowRow;
  expect([left, JSON.parse(localStorage.flowrow).FLOWPATH]).toEqual([['approve.html'], row.FLOWPATH]);
});

it('reads the list anew for whoever goes back to it from an item', async () => {
  document.body.innerHTML = LIST;
  start('flow', $('#flow'));
  call('flow', $('#flow'), 'refresh', 'ToDoHis');
  // Two entries are the divider and one item. The wait matters: rows deleted before the first
  // answer would leave nothing to tell the old list from the new one.
  await vi.waitFor(() => expect(texts('.flow li')).toHaveLength(2));
  await tell('query', { sql: 'DELETE FROM WORK_ITEMS' });
  window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
  await vi.waitFor(() => expect(texts('.flow li')).toEqual(['History 0']));
});

it('says so when an item has no page here', async () => {
  await tell('query', { sql: "UPDATE WORK_ITEMS SET FORM_NAME = '', WEBFORM_NAME = 'https://elsewhere/leave'" });
  document.body.innerHTML = LIST;
  start('flow', $('#flow'));
  // The divider is the first `li` and has no link, so only a second one proves that there is an
  // item to press.
  await vi.waitFor(() => expect(texts('.flow li').length).toBeGreaterThan(1));
  $('ul.flow li > a').last().trigger('click');
  $('.ToDoListPopUp .open').trigger('click');
  expect(alerts).toHaveBeenCalledWith('This item has no page here that could be opened.');
});

it('shows the list from which an item was opened to whoever comes back from there, once', async () => {
  document.body.innerHTML = LIST;
  sessionStorage.setItem('flowList', 'ToDoHis');
  start('flow', $('#flow'));
  await vi.waitFor(() => expect(texts('.flow li')[0]).toMatch(/^History/));
  expect(texts('.flow li')[1]).toContain('status: Approve');
  start('flow', $('#flow'));
  await vi.waitFor(() => expect(texts('.flow li')[0]).toMatch(/^Todo/));
});

it('names the reason when a list or an action is refused, and keeps the page', async () => {
  document.body.innerHTML = LIST;
  await tell('next', { match: 'type=ToDoList', title: 'No list today' });
  start('flow', $('#flow'));
  await vi.waitFor(() => expect($('.ui-popup-active').text()).toContain('No list today'));
  // No item has this LISTID, so the server refuses the action. Both refusals must show in a pop-up
  // of the page; `window.alert` stays unused.
  call('flow', $('#flow'), 'retakeFlow', { LISTID: 'gone', D_STEP_ID: 'x' });
  await vi.waitFor(() => expect($('.ui-popup-active').text()).toContain('Somebody has acted'));
  expect(alerts).not.toHaveBeenCalled();
});

// One refused list, a changed store and a double press are combined here, since each could make
// the page send the wrong thing or send it twice.
test('an action page sends its own item once, as it was when the page was opened, with what was ticked', async () => {
  const [first, second] = await items();
  localStorage.flowrow = JSON.stringify(first);
  document.body.innerHTML = PAGE;
  // Refuses the first request for the roles of the select. The action later waits for its lists,
  // asks for this one again and only then sends, hence the one option at the end.
  await tell('next', { match: 'ddlRoles', title: 'Not now' });
  start('flowpage', $('#flow'));
  await vi.waitFor(() => expect($('ul.user input, ul.role input').length).toBeGreaterThan(4));
  // Puts another item in the store, as a second tab might. The page took its item when it was
  // started, so the notice must still carry the LISTID of the first.
  localStorage.flowrow = JSON.stringify(second);
  $('#anna, #OFFICE').prop('checked', true);
  $('textarea').val('Look at <b>this</b>');
  // The second call comes before the first has an answer, so the page still holds its item. Only
  // the log can show that a single request went out.
  for (let i = 0; i < 2; i++) call('flowpage', $('#flow'), 'notifyFlow');
  await vi.waitFor(() => expect(alerts).toHaveBeenCalledWith('Told Anna Lindqvist, Office.'));
  const [notice, ...others] = await sent('Notify');
  expect(others).toEqual([]);
  // Ticked ids are sent in two forms: `anna` becomes `U:anna;` and `anna:UserId;`. For a notice
  // the roles come from the ticked boxes, each ended by a semicolon, and not from the select.
  expect(notice).toMatchObject({ LISTID: first.LISTID, users: 'U:anna;', users1: 'anna:UserId;', roles: 'OFFICE;' });
  expect([$('select.role option').length, $('.ok').is(':visible')]).toEqual([1, false]); // the list was asked for again
});

test('who is ticked, and which files go along, counts as lost with the page', async () => {
  const [item] = await items();
  localStorage.flowrow = JSON.stringify({ ...item, ATTACHMENTS: 'plan.pdf;' });
  // `$&` puts the matched text back, giving `id="flow" class="tarn-flowpage"`. Pages are asked
  // about unsaved entries by this class.
  document.body.innerHTML = PAGE.replace('id="flow"', '$& class="tarn-flowpage"');
  start('flowpage', $('#flow'));
  await vi.waitFor(() => expect($('ul.user input').length).toBeGreaterThan(0));
  const box = $('ul.user input').first();
  const counts = [hasUnsaved()];
  // Unticking must bring the count back to false: it is worked out from what the page holds now,
  // not from whether it was ever touched. Removing `plan.pdf` then makes the files differ from
  // those of the item.
  for (const isTicked of [true, false]) {
    box.prop('checked', isTicked);
    counts.push(hasUnsaved());
  }
  $('ul.files [data-icon=delete]').trigger('click');
  expect([...counts, hasUnsaved()]).toEqual([false, true, false, true]);
});

test('a refused action leaves the page and what was written', async () => {
  const [item] = await items();
  // The outdated FLOWPATH makes the server refuse. The receiver is a role, BOARD, which the select
  // then offers and the request carries as `roles`.
  localStorage.flowrow = JSON.stringify({ ...item, FLOWPATH: 'old', SENDTO_KIND: '1', SENDTO_ID: 'BOARD', SENDTO_NAME: 'Board' });
  document.body.innerHTML = PAGE;
  start('flowpage', $('#flow'));
  $('textarea').val('Fine');
  call('flowpage', $('#flow'), 'approveFlow');
  await vi.waitFor(() => expect($('.ui-popup-active').text()).toContain('Somebody has acted'));
  expect([$('textarea').val(), $('.ok').is(':visible')]).toEqual(['Fine', true]);
  expect(await sent('Approve')).toMatchObject([{ roles: 'BOARD', suggest: 'Fine', urgent: 'false' }]);
  await tell('expire');
  // The same page can send again because its item is let go only after a success. The wait is for
  // a new text, as the earlier pop-up may still be open.
  call('flowpage', $('#flow'), 'approveFlow');
  await vi.waitFor(() => expect($('.ui-popup-active').text()).toContain('Timeout'));
  expect($('textarea').val()).toBe('Fine');
});

// Only the first dot turns into a slash: `sales.new.form` gives `sales/new.form.html`. FORM_NAME
// counts only with `M:` before it, otherwise WEBFORM_NAME is used. The item's fields follow as
// encoded parameters, null as the text "null". A name that would lead to a script or another host
// gives an empty address.
test.each([
  [{ WEBFORM_NAME: 'sales.new.form' }, 'sales/new.form.html?IsWorkflow=1&WEBFORM_NAME=sales.new.form'],
  [{ FORM_NAME: 'M:a.b', WEBFORM_NAME: 'c.d' }, 'a/b.html?IsWorkflow=1&FORM_NAME=M%3Aa.b&WEBFORM_NAME=c.d'],
  [{ FORM_NAME: 'a.b', WEBFORM_NAME: 'c.d', X: null }, 'c/d.html?IsWorkflow=1&FORM_NAME=a.b&WEBFORM_NAME=c.d&X=null'],
  [{ FORM_NAME: 'M:a.b', FLNAVMODE: 6, T: 'x&y=z' }, 'a/b.html?IsWorkflow=1&FORM_NAME=M%3Aa.b&FLNAVMODE=6&T=x%26y%3Dz'],
  [{ FORM_NAME: 'M:javascript:alert(1)//.x' }, ''],
  [{ FORM_NAME: 'M://evil.example' }, ''],
  [{}, ''],
])('%j opens %s', (item, address) => expect(addressOf(item as unknown as FlowRow)).toBe(address));
