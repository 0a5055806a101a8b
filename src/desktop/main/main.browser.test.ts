// What the menu and the work lists do, against the development server.
import $ from 'jquery';
import { beforeEach, expect, test, vi } from 'vitest';
import '../../bundles/desktopflow';
import '../../bundles/desktopmain';
import { holdUnsaved, idle, messages, next, query, reset, sent, show, textOf, told, type, until } from '../../../test/support/desk';
import type { Row } from '../../data/records';
import { call } from '../../kit/desktop/control';
import { flow } from '../workflow/members';
import type { Entry } from './functions';

/**
 * Where `this` is a `JQuery`, the function takes its row from the grid that calls it, so the tests
 * pass the grid with `.call`.
 */
interface Functions {
  openForm(id: string, title: string, iconCls: string, entry: Entry): unknown;
  openFlow(this: JQuery, index: number): void;
  onRenderRowToolItem(tool: { name: string }, index: number, row: Row): boolean;
  approveFlow(this: JQuery, index: number): void;
  approveAllFlow(): void;
  deleteAllFlow(): void;
  reloadGrid(grid: string): void;
  reloadFlowGrid(lists: string[]): void;
  openQuery(dialog: string): void;
  queryForm(dialog: string, grid: string): void;
  closeCurrentTab(page?: Window | null): void;
}
const main = window as unknown as Functions;

/**
 * `openFlow` is bound twice, to a button in the row and to a double click on it; the test of
 * double presses depends on both. The checkboxes are there for the batches, which read the ticked
 * rows.
 */
const list = (id: string, flowType: string): string =>
  `<table id="${id}" class="desktop-datagrid" data-options="url:'/flow',queryParams:{mode:'getFlowList',flowType:'${flowType}'},showCheckbox:true,rowToolItems:[{name:'open',onclick:'openFlow'}],onDblClickRow:openFlow">
    <thead><tr><th data-options="field:'FORM_PRESENT_CT'"></th></tr></thead></table>`;

/**
 * The ids are fixed: the batches look for `#gridTodo` and `#gridNotify`, `showHistory` for
 * `#gridHistory`, and the search for open pages for `#tabMain`.
 */
const open = (): Promise<void> =>
  show(`<div id="tabMain" class="desktop-tabs"><div data-options="title:'Lists'">
    ${list('gridTodo', 'todo')}${list('gridHistory', 'history')}${list('gridNotify', 'notify')}</div></div>
    <form id="search" class="desktop-form desktop-dialog" data-options="closed:true"><input class="desktop-textbox" name="FLOW_DESC"><input class="desktop-textbox" name="USERNAME"></form>`);

const rowsOf = (grid: string): Row[] => call('datagrid', $(grid), 'getRows');
/** The addresses that the tabs show, each with the record that its page gets. */
const tabs = (): [address: string, parameters: unknown][] =>
  $('#tabMain iframe')
    .get()
    .map((frame) => {
      // "client/orders.html?view=1&p=KEY" gives the address up to "view=1" and KEY. An address
      // without `p` leaves the key empty, and the record is then `null`.
      const [address, key = ''] = `${frame.getAttribute('src')}`.split(/[?&]p=/);
      return [address, JSON.parse(sessionStorage.getItem(key) ?? 'null')];
    });

// Storage is emptied before the page is shown: the parameters of opened tabs and `clientInfo` are
// kept there and would reach into the next test.
beforeEach(async () => {
  await reset();
  sessionStorage.clear();
  await open();
});

test('a page opens in one tab; pressed again it is read afresh, each time with the parameters of its entry', () => {
  const frames = (): HTMLElement[] => $('#tabMain iframe').get();
  main.openForm('a', 'Orders', '', { form: 'orders.html?view=1', param: 'A=1&B&C=2=3' });
  main.openForm('b', 'Old', '', { form: '../PVQ/old.html', type: 'B' });
  // An entry without a `form` opens no tab, so two are expected below.
  main.openForm('c', 'Folder', '', {});
  // Of "A=1&B&C=2=3" only A remains: B has no value, and C has a second equals sign. Type "B"
  // leads to the bootstrap folder, and an entry without parameters has no record.
  const opened = [
    ['client/orders.html?view=1', { A: '1' }],
    ['bootstrap/../PVQ/old.html', null],
  ];
  expect(tabs()).toEqual(opened);
  const before = frames();
  // Opening the entry again has to write its own parameters over this draft, or the second
  // comparison of the tabs would find the draft.
  for (const key of Object.keys(sessionStorage)) sessionStorage.setItem(key, '{"LISTID":"a draft"}'); // as its page does
  expect(main.openForm('a', 'Orders', '', { form: 'orders.html?view=1', param: 'A=1&B&C=2=3' })).toBe(true);
  expect(tabs()).toEqual(opened);
  // The frame of the repeated entry is a new one in the same place; the other page keeps its frame
  // and with it whatever it was showing.
  expect(frames().map((frame) => before.includes(frame))).toEqual([false, true]);
  expect($('.tab[aria-selected=true]').text()).toBe('Orders');
  // The window names the page to close. Orders is the selected tab here, yet the other one has to
  // go.
  main.closeCurrentTab((frames()[1] as HTMLIFrameElement).contentWindow);
  expect($('.tab').text()).toBe('ListsOrders'); // the user had gone on to another page
  main.closeCurrentTab();
  main.closeCurrentTab(); // the lists stay
  expect($('.tab').text()).toBe('Lists');
});

// Unlike an entry of the menu, an item never reuses a tab: the same row opened twice gives two
// equal tabs.
test('an item opens in a tab of its own each time; one of the past is there to be read, and the list stays as it was', async () => {
  await query("UPDATE WORK_ITEMS SET PARAMETERS = 'A=1&B' WHERE FORM_PRESENT_CT = 'Order 24155'");
  await open();
  const [item] = rowsOf('#gridTodo');
  // `item` is the grid's own row, so a copy is needed to show afterwards that opening has not
  // changed it.
  const before = { ...item };
  main.openFlow.call($('#gridTodo'), 0);
  main.openFlow.call($('#gridTodo'), 0);
  main.openFlow.call($('#gridHistory'), 0);
  // The page gets the pairs of PARAMETERS as fields of their own and not the text itself: "A=1&B"
  // adds A and drops B, which has no value.
  const { PARAMETERS, ...others } = before;
  const opened = { ...others, A: '1' };
  expect(tabs()).toEqual([
    ['client/PVQOrders', opened],
    ['client/PVQOrders', opened],
    ['client/PVQLeave', expect.objectContaining({ FLNAVIGATOR_MODE: '6' })],
  ]);
  expect([item, PARAMETERS]).toEqual([before, 'A=1&B']);
  // The tab before the last is the second one of the order; the last belongs to the finished item.
  expect($('#tabMain [role=tab]').last().prev().attr('title')).toBe('Order approval: Order 24155');
  // Changes the grid's row in place. `openFlow` reads the row at each call, so the next one meets
  // the empty name and must open nothing.
  item.WEBFORM_NAME = '';
  main.openFlow.call($('#gridTodo'), 0);
  await told('This item has no page here');
  expect(tabs()).toHaveLength(3);
});

test('pages of the app have the lists read anew, under the names that they know', async () => {
  await query("DELETE FROM WORK_ITEMS WHERE FORM_PRESENT_CT LIKE 'Order%'");
  // `reloadFlowGrid` turns `#dgTodo` into `#gridTodo`. Of the four items three are orders, so one
  // is left once the list is read again.
  main.reloadFlowGrid(['#dgTodo', '#dgHistory']);
  await until(() => rowsOf('#gridTodo').length === 1);
});

test('a double press opens an item once, wherever it meets the row', () => {
  // Imitates what a browser sends for a double click: presses and clicks with a `detail` of 1 and
  // then 2, and a `dblclick` at the end.
  const pressTwice = (part: string): void => {
    const target = $(`#gridTodo tbody ${part}`).get(0);
    for (const detail of [1, 2])
      for (const type of ['mousedown', 'click']) target?.dispatchEvent(new MouseEvent(type, { bubbles: true, detail }));
    target?.dispatchEvent(new MouseEvent('dblclick', { bubbles: true, detail: 2 }));
  };
  // The button gets two clicks and the row a double click, three chances to open the item, and one
  // tab may result. The cell adds one more, and the input opens none, since pressing it twice is
  // ticking and unticking.
  pressTwice('button');
  expect(tabs()).toHaveLength(1);
  pressTwice('td:last-child');
  expect(tabs()).toHaveLength(2);
  pressTwice('input');
  expect(tabs()).toHaveLength(2);
});

// Each case is the mode, the status and, if needed, a third word: "waits" fills PLUSROLES, which
// takes away all three tools, and "anna" makes somebody else the sender, which takes away
// `retake`. With "5 NR" `approve` is missing, with "5 N" `return`.
test.each([
  ['1 N', 'approve return retake'],
  ['0 N', 'approve retake'],
  ['5 N', 'approve retake'],
  ['5 NR', 'return'],
  ['1 A', 'approve return'],
  ['1 AA', 'approve return'],
  ['1 N waits', ''],
  ['1 N anna', 'approve return'],
])('a row with %s has the tools "%s"', (words, tools) => {
  const [FLNAVIGATOR_MODE, STATUS, more] = words.split(' ');
  sessionStorage.setItem('clientInfo', '{"user":"demo"}');
  const row = { FLNAVIGATOR_MODE, STATUS, PLUSROLES: more === 'waits' ? 'BOARD' : '', S_USER_ID: more === 'anna' ? 'anna' : 'demo' };
  const offered = ['approve', 'return', 'retake', 'open'].filter((name) => main.onRenderRowToolItem({ name }, 0, row));
  // `open` has no rule in `MISSING`, so it is offered in each case. The trim is for the case
  // without other tools.
  expect(offered.join(' ')).toBe(`${tools} open`.trim());
});

test('ticked items are decided together, but for those that wait for others: they are named', async () => {
  await query("UPDATE WORK_ITEMS SET PLUSROLES = 'BOARD;' WHERE FORM_PRESENT_CT = 'Order 24157'");
  await open();
  const show = vi.spyOn(flow, 'showBatDialog').mockReturnValue();
  // Nothing is ticked yet: the empty list passes through `withSaved`, which does not call the
  // dialog for it.
  main.approveAllFlow();
  expect(show).not.toHaveBeenCalled();
  call('datagrid', $('#gridTodo'), 'checkAll');
  main.approveAllFlow();
  await told('Order 24157: Wait BOARD to approve');
  // The dialog is asked for only after the warning about the left out item has been answered, so
  // its call has to be waited for.
  await until(() => show.mock.calls.length);
  const [items] = show.mock.calls[0];
  expect(items.map(({ FORM_PRESENT_CT }) => FORM_PRESENT_CT)).toEqual(['Order 24155', expect.stringContaining('Holiday'), 'Order 24158']);
  // `toContain` compares by identity: the dialog must get copies, not the rows of the grid.
  expect(rowsOf('#gridTodo')).not.toContain(items[0]);
  await query("DELETE FROM WORK_ITEMS WHERE FORM_PRESENT_CT = 'Order 24155'");
  main.reloadGrid('#gridTodo');
  await until(() => rowsOf('#gridTodo').length === 3);
  expect(call('datagrid', $('#gridTodo'), 'getChecked').length).toBe(3); // one was decided alone, the others stay ticked
  show.mockRestore();
});

test('the page of an item that was decided in the list is there to be read, and frees its record', async () => {
  for (const index of [0, 1, 2]) main.openFlow.call($('#gridTodo'), index);
  const modes = (): unknown[] => tabs().map(([, item]) => (item as Row).FLNAVIGATOR_MODE);
  // A dialog that is closed without a decision passes nothing on, so `endItem` is not reached and
  // the modes stay "1".
  const decide = vi.spyOn(flow, 'showDialog').mockImplementation((_item, _action, closed) => closed?.());
  main.approveFlow.call($('#gridTodo'), 0);
  expect(modes()).toEqual(['1', '1', '1']);
  // With `true` the item counts as decided: its stored record gets mode "6" and its page is loaded
  // again.
  decide.mockImplementation((_item, _action, closed) => closed?.(true));
  main.approveFlow.call($('#gridTodo'), 0);
  call('datagrid', $('#gridTodo'), 'checkRow', 2);
  // Reports the first item of the batch as done. Only row 2 is ticked, so the third tab changes
  // and the middle one, never decided, keeps "1".
  const decideAll = vi.spyOn(flow, 'showBatDialog').mockImplementation(([item], _action, done) => done?.(item));
  main.approveAllFlow();
  expect(modes()).toEqual(['6', '1', '6']);
  decide.mockRestore();
  decideAll.mockRestore();
});

test('an item whose page holds unsaved work is not decided in the list; a batch names it and goes on without it', async () => {
  const [draft] = rowsOf('#gridTodo');
  // Opened from the menu, not from the list. It still counts as the item's page, because `pagesOf`
  // compares only LISTID and FLOWPATH of the stored record.
  main.openForm('PVQOrders', 'Order approval', '', { form: 'PVQOrders', param: `LISTID=${draft.LISTID}&FLOWPATH=${draft.FLOWPATH}` });
  main.openFlow.call($('#gridTodo'), 2);
  const frames = $<HTMLIFrameElement>('#tabMain iframe').get();
  await holdUnsaved(frames[0]);
  const tab = (): string => $('.tab[aria-selected=true]').text();
  const [decide, decideAll] = [vi.spyOn(flow, 'showDialog').mockReturnValue(), vi.spyOn(flow, 'showBatDialog').mockReturnValue()];
  // Back to the lists, so that the move to the unsaved page can be seen.
  call('tabs', $('#tabMain'), 'select', 0);
  main.approveFlow.call($('#gridTodo'), 0);
  await told('Please save data first');
  // With no other item left to decide, the unsaved page is brought to the front. The message names
  // no item, as there was only one.
  expect([tab(), $('#tabMain > :not([hidden]) > iframe').get()]).toEqual(['Order approval', [frames[0]]]);
  call('tabs', $('#tabMain'), 'select', 0);
  for (const index of [0, 2]) call('datagrid', $('#gridTodo'), 'checkRow', index);
  main.approveAllFlow();
  // The saved item waits, too, until the warning has been answered.
  expect(decideAll).not.toHaveBeenCalled();
  await told('Please save data firstOrder 24155');
  await until(() => decideAll.mock.calls.length);
  // Row 2 goes on without the draft. Because something was left to decide, the user stays on the
  // lists.
  expect([decide.mock.calls.length, decideAll.mock.calls[0][0].map(({ FORM_PRESENT_CT }) => FORM_PRESENT_CT), tab()]).toEqual([
    0,
    ['Order 24157'],
    'Lists',
  ]);
  decide.mockRestore();
  decideAll.mockRestore();
});

test('notices are deleted one after another, until one is refused', async () => {
  // The copies equal the first notice in everything but FLOWPATH, which is set on the row inserted
  // last. With the original this makes three.
  const copy = "INSERT INTO WORK_ITEMS SELECT * FROM WORK_ITEMS WHERE FLNAVIGATOR_MODE = '3' AND SENDTO_ID = 'demo' LIMIT 1";
  for (const path of ['two', 'three']) {
    await query(copy);
    await query(`UPDATE WORK_ITEMS SET FLOWPATH = '${path}' WHERE rowid = (SELECT MAX(rowid) FROM WORK_ITEMS)`);
  }
  await open();
  // Hides the imported `told` within this test. The texts are gathered by an observer because each
  // of them stands only until the next notice is begun.
  const told = new Set<string>();
  const watch = new MutationObserver(() => void told.add($('dialog.progress p').text()));
  watch.observe(document.body, { childList: true, subtree: true, characterData: true });
  const deleteAll = (): void => {
    call('datagrid', $('#gridNotify'), 'checkAll');
    main.deleteAllFlow();
  };
  await next({ match: 'three', status: 500, text: 'Not now' });
  // The place of the refused notice is looked up, so the numbers below hold for any order of the
  // list.
  const at = rowsOf('#gridNotify').findIndex(({ FLOWPATH }) => FLOWPATH === 'three');
  deleteAll();
  await until(() => messages().includes('Not now'));
  // Those before the refused one and that one itself were sent, none after it. With `at` = 1 that
  // is two calls, and two notices remain.
  expect(await sent('callMethod')).toHaveLength(at + 1);
  await until(() => rowsOf('#gridNotify').length === 3 - at);
  $('dialog[open] .panel-buttons button').trigger('click');
  // Only the second run is to be counted, whose total is the number of notices that were left.
  // Texts are empty while no progress box is there, hence the filter below.
  told.clear();
  deleteAll();
  await until(() => !rowsOf('#gridNotify').length);
  await idle();
  expect([...told].filter(Boolean)).toContain(`Processing...  1/${3 - at}`);
  watch.disconnect();
});

test('whoever has done the last item of a search finds the others', async () => {
  main.openQuery('#search');
  type('search', 'FLOW_DESC', 'Leave');
  main.queryForm('#search', '#gridTodo');
  await idle();
  expect(rowsOf('#gridTodo')).toHaveLength(1);
  await query("DELETE FROM WORK_ITEMS WHERE FLOW_DESC LIKE 'Leave%'");
  main.reloadGrid('#gridTodo');
  // The search for "Leave" no longer finds anything, yet the reload shows the three other items
  // instead of an empty list.
  await until(() => rowsOf('#gridTodo').length === 3);
});

test('a query asks for what its fields hold, and for everything when they are empty', async () => {
  const search = async (words: string): Promise<number> => {
    main.openQuery('#search');
    // The dialog opens empty each time, though the search before it left words in the field.
    expect(textOf('search', 'FLOW_DESC')).toBe('');
    type('search', 'FLOW_DESC', words);
    main.queryForm('#search', '#gridTodo');
    await idle();
    return rowsOf('#gridTodo').length;
  };
  // The searches run one after another in this order, which is what lets the last three requests
  // be matched with them.
  const counts = [await search("order's"), await search('order'), await search('')];
  const asked = (await sent('getFlowList')).slice(-3).map(({ whereItems }) => whereItems);
  // The empty USERNAME adds no condition, and the apostrophe is sent as it was typed. With both
  // fields empty there is no condition at all, not one for an empty text.
  expect(asked).toEqual([
    `[{"field":"FLOW_DESC","value":"order's","operator":"%%"}]`,
    '[{"field":"FLOW_DESC","value":"order","operator":"%%"}]',
    '',
  ]);
  expect(counts).toEqual([0, 3, 4]);
  expect(call('datagrid', $('#gridTodo'), 'options').queryParams?.whereItems).toBeNull();
});
