// The pages for users, groups and the menu, as administrators in a hurry use them: what is not on screen yet is not lost.
import $ from 'jquery';
import { describe, expect, it } from 'vitest';
import { answer, idle, messages, press, resetServer, sent, until } from '../../../../test/support/console';
import { hold, release, tell } from '../../../../test/support/tell';
import { askServer } from '../../../designer/support/request';
import { call } from '../../../kit/desktop/control';
import { design } from '../../page/design';
import '../../page/dialogs';
import '..';
import { security } from '.';

const query = (sql: string): Promise<Record<string, unknown>[]> => tell('query', { sql });
/**
 * Has to be called before the step that sends the request, since it prepares the answer to a
 * request still to come.
 */
const next = (match: string, order: object): Promise<unknown> => tell('next', { match, ...order });
/**
 * Joins the first column of each row with commas, so a query for several rows needs an ORDER BY to
 * be compared reliably.
 */
const column = async (sql: string): Promise<string> => (await query(sql)).map((row) => Object.values(row)[0]).join();
/**
 * Looks at the first table of each save alone; the length of the result is the number of saves
 * sent.
 */
const changes = async () => (await sent('save')).map(({ datas }) => JSON.parse(datas)[0]);

/**
 * The preparation runs after the reset, which would otherwise undo it, and before the page opens,
 * so that the first reads of the page already meet it.
 */
async function open(name: string, prepare?: () => Promise<unknown>): Promise<void> {
  await resetServer();
  await prepare?.();
  $('<base href="/">').prependTo(document.head);
  // Dialogs left by an earlier test would double the IDs and could be taken for the topmost one.
  $('dialog').remove();
  Object.assign(globalThis, { design });
  design.openDialog('Administration', name, { width: 1000, height: 600 });
  await until(() => $('#dialogDesign .admin').length);
  await idle();
}

/**
 * Last in document order among the open ones; looked up anew at each call, because dialogs open
 * and close during a test.
 */
const top = (): JQuery => $('dialog[open]').last();
/**
 * Regions count from 0, so 1 presses a button in the second part of the page, where the same word
 * may stand again.
 */
const tool = (word: string, region = 0): void => press(word, $('#dialogDesign .region').eq(region));
/**
 * Matches a part of the text, with case, and takes the first hit; a short text may therefore
 * choose an earlier row or node.
 */
const choose = (text: string): void => void top().find('td, .tree-node').filter(`:contains(${text})`).first().trigger('click');
/**
 * The input to type into is not the named element itself but lies in the element right after it.
 */
const field = (name: string): HTMLInputElement =>
  $(`dialog[open] [textboxname="${name}"]`).last().next().children<HTMLInputElement>('.field-text')[0];
/**
 * Setting a value by script fires no event, so the input event is sent by hand. The focus stays in
 * the field, which is where a following hit goes.
 */
function type(name: string, value: string): void {
  field(name).focus();
  field(name).value = value;
  field(name).dispatchEvent(new Event('input', { bubbles: true }));
}
/**
 * Goes to whatever has the focus and bubbles from there. A key event made by script triggers no
 * action of the browser itself, so what follows is the work of the page's handlers.
 */
const hit = (key: string): unknown =>
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));

describe('members of a group', () => {
  const members = (): Promise<string> => column("SELECT USERID FROM GROUP_USERS WHERE GROUPID = 'SALES' ORDER BY USERID");
  // Reads the second cell of those rows whose box is ticked, in the order of the grid.
  const ticked = (): string =>
    $('#gridUserGroup tr:has(:checked) td:nth-child(2)')
      .get()
      .map((cell) => cell.textContent)
      .join();

  it('can be saved only when their whole list has come, and stay as another administrator leaves them meanwhile', async () => {
    await open('groups', async () => {
      await query('DELETE FROM GROUP_USERS');
      await query("INSERT INTO GROUP_USERS (GROUPID, USERID) VALUES ('SALES', 'anna'), ('SALES', 'emi')");
    });
    choose('SALES');
    await idle();
    // Holds back the reading of the list, so that the dialog stands open without its rows until
    // the release, and then lets it fail.
    await hold('whereItems', { status: 500, text: 'Out of order' });
    tool('Members', 1);
    press('Save', top());
    // Saving is tried through the button and through the handler itself, first while the list is
    // awaited and again after it has failed.
    security.saveUserForm();
    await release();
    await answer('Out of order');
    press('Save', top());
    security.saveUserForm();
    // No save has gone out, and both members are still there; an unread list taken for an empty
    // one would have removed them.
    expect([await changes(), await members()]).toEqual([[], 'anna,emi']);
    press('Try again', top());
    await until(() => ticked() === 'anna,emi');
    $('#gridUserGroup td:contains(demo)').trigger('click'); // anywhere on the row
    hit('Escape');
    await answer('not saved', 'Keep editing');
    // Another administrator removes emi while her box is still ticked here.
    await query("DELETE FROM GROUP_USERS WHERE USERID = 'emi'");
    press('Save', top());
    await until(() => !$('#dialogUserGroup:visible').length);
    // Only the difference is saved: demo was ticked and is added, while emi, whose box was not
    // touched, is not put back.
    expect(await members()).toBe('anna,demo');
    // who was added without an answer can be taken out again
    tool('Members', 1);
    await until(() => ticked() === 'anna,demo');
    $('#gridUserGroup td:contains(emi)').first().trigger('click');
    // The save that adds emi gets no answer, so the page cannot know whether she is stored.
    await next('mode=save', { lose: true });
    press('Save', top());
    await answer('may have been saved');
    $('#gridUserGroup td:contains(emi)').first().trigger('click');
    press('Save', top());
    await until(() => !$('#dialogUserGroup:visible').length);
    // Unticking emi returns to the list as it was first read, yet it must still be saved, or she
    // would stay in the group.
    expect(await members()).toBe('anna,demo');
    // nothing has been said about them this time
    const { length } = await changes();
    tool('Members', 1);
    await until(() => ticked() === 'anna,demo');
    press('Save', top());
    await until(() => !$('#dialogUserGroup:visible').length);
    // With no box touched, the dialog closes without sending a save, so the count stays the same.
    expect(await changes()).toHaveLength(length);
  });

  it('are never those of the group before', async () => {
    await open('groups');
    choose('OFFICE');
    await idle();
    // The members of OFFICE are on screen when the reading for SALES fails; the grid must then be
    // empty, or they would pass for members of SALES.
    await next('parentRow', { status: 500, text: 'Out of order' });
    choose('SALES');
    await answer('Out of order');
    expect($('#gridGroupUser tbody').text()).toBe('');
  });
});

describe('users', () => {
  const users = (): string =>
    $('#gridUser tbody tr')
      .get()
      .map((line) => line.firstChild?.textContent)
      .join();

  it('one whose deletion is refused comes back, and does not go with the next one', async () => {
    await open('users');
    // An empty outcome means that the deletion goes through. For demo the refusal has to bring the
    // row back, selected as before.
    for (const [user, outcome] of Object.entries({ demo: 'shut yourself out', emi: '' })) {
      choose(user);
      tool('Delete');
      await answer(`Confirm to Delete ${user} ?`, 'Delete');
      if (outcome) await answer(outcome);
      if (outcome) expect([users(), $('#gridUser .selected td').first().text()]).toEqual(['anna,demo,emi', 'demo']);
    }
    await until(async () => (await column('SELECT USERID FROM USERS ORDER BY USERID')) === 'anna,demo');
    // Two saves with one user each: if the refused row were still waiting, the second would read
    // demo and emi.
    expect((await changes()).map(({ deleted }) => deleted.map((row: Record<string, unknown>) => row.USERID))).toEqual([['demo'], ['emi']]);
  });

  it('an untouched record stays as it was, a new one is saved once, and nothing typed goes unasked', async () => {
    // Null values and outer spaces are what a form easily changes by merely showing and reading
    // them.
    await open('users', () => query("UPDATE USERS SET EMAIL = NULL, EXPIRYDATE = NULL, USERNAME = ' Emi ' WHERE USERID = 'emi'"));
    const before = await query('SELECT * FROM USERS');
    choose('emi');
    tool('Edit');
    // The key of a stored row cannot be typed into, so the focus goes to the first field after it.
    expect([field('USERID').readOnly, document.activeElement]).toEqual([true, field('USERNAME')]);
    hit('Enter');
    await until(() => !$('#editUser:visible').length);
    expect(await query('SELECT * FROM USERS')).toEqual(before);
    tool('Add');
    type('USERID', 'mia');
    hit('Escape');
    await answer('not saved', 'Keep editing');
    type('USERNAME', 'Mia');
    type('PASSWORD', 'secret');
    await next('mode=save', { lose: true });
    hit('Enter');
    await answer('may have been saved');
    // The first save did store mia, so a repeated one has to be recognised as a duplicate instead
    // of being sent again.
    hit('Enter');
    await answer('in the table already', 'Cancel');
    // One save in the whole test also proves that the untouched record of emi sent none.
    expect([(await changes()).length, await column("SELECT USERNAME FROM USERS WHERE USERID = 'mia'")]).toEqual([1, 'Mia']);
  });

  it('what the page itself keeps from being typed into stays so when a stored row is edited', async () => {
    await open('users');
    call('textbox', $('#editUser [textboxname=EMAIL]'), 'readonly');
    const locked = (): boolean[] => ['USERID', 'USERNAME', 'EMAIL'].map((name) => field(name).readOnly);
    security.editGrid('#gridUser');
    // USERID is locked because the row is stored, EMAIL because the page locked it; USERNAME stays
    // free.
    expect(locked()).toEqual([true, false, true]);
    design.closeForm($('#editUser'));
    security.insertGrid('#gridUser');
    // For a new row all three are free, the lock that the page set on EMAIL included.
    expect(locked()).toEqual([false, false, false]);
  });

  it('only what was entered is saved: the rest may be of another administrator by now', async () => {
    await open('users');
    // Changed after the page has read its rows, so the copy on screen still has the former role.
    await query("UPDATE USERS SET ROLE = 'SALES' WHERE USERID = 'emi'");
    choose('emi');
    tool('Edit');
    type('EMAIL', 'emi@sato.example');
    hit('Enter');
    await until(() => !$('#editUser:visible').length);
    // The key and the one typed field; sending the whole row would overwrite the new role with the
    // old one.
    expect((await changes())[0].updated).toEqual([{ USERID: 'emi', EMAIL: 'emi@sato.example' }]);
    expect($('#gridUser tr.selected').text()).toMatch(/emi@sato.example.*SALES/);
    // what has gone out without an answer can be taken back
    const stored = await query('SELECT * FROM USERS');
    tool('Edit');
    type('EMAIL', 'wrong');
    // The wrong address is stored, but the page gets no answer about it.
    await next('mode=save', { lose: true });
    hit('Enter');
    await answer('may have been saved');
    // The same value as the one the form opened with. Compared with that alone nothing would seem
    // changed, and the wrong address would remain in the table.
    type('EMAIL', 'emi@sato.example');
    hit('Enter');
    await until(() => !$('#editUser:visible').length);
    expect(await query('SELECT * FROM USERS')).toEqual(stored);
  });
});

describe('the menu', () => {
  const node = (id: string, more: object = {}): object => ({
    id,
    text: id,
    attributes: { MENUID: id, CAPTION0: id, OTHER: 'kept' },
    ...more,
  });
  const answers = (...nodes: object[]) => ({ text: JSON.stringify(nodes) });
  const nodes = (): string =>
    $('#treeMN .tree-node')
      .get()
      .map((line) => line.textContent)
      .join();
  // The node two arrives closed and without children, so what lies below it takes a request of its
  // own.
  const openTree = () => open('menus', () => next('command=MENUS', answers(node('one'), node('two', { state: 'closed' }))));

  it('a branch that opens while a form is being filled in leaves it alone; another entry is chosen only after a question', async () => {
    await openTree();
    tool('Edit');
    type('CAPTION0', 'first');
    // The branch is read while the form holds unsaved text; the nodes that come in must neither
    // reset the form nor move the selection.
    await next('command=MENUS', answers(node('below')));
    $('#treeMN .icon-right').trigger('click');
    await until(() => nodes() === 'one,two,below');
    expect([field('CAPTION0').value, field('CAPTION0').disabled, $('#treeMN .selected').text()]).toEqual(['first', false, 'one']);
    choose('two');
    await answer('not saved', 'Keep editing');
    // Keeping on editing leaves the selection on one, so form and tree still speak of the same
    // entry.
    expect([field('CAPTION0').value, $('#treeMN .selected').text()]).toEqual(['first', 'one']);
    await next('mode=save', answers({}));
    press('Save', '#dialogDesign');
    await until(() => nodes() === 'first,two,below');
    expect((await changes())[0].updated).toEqual([expect.objectContaining({ MENUID: 'one', CAPTION0: 'first' })]);
    // Going away and back fills the form from the node again, which must by then hold the saved
    // caption.
    choose('below');
    choose('first');
    expect(field('CAPTION0').value).toBe('first');
  });

  it('a branch that was never opened is read before it gets a new entry, and before it goes', async () => {
    await openTree();
    choose('two');
    // The page does not know yet that two has children; reading them first is what stops the
    // deletion.
    await next('command=MENUS', { ...answers(node('below')), times: 2 });
    tool('Delete');
    await answer('Can not delete menu with childrens.');
    await openTree();
    choose('two');
    tool('Add below');
    type('CAPTION0', 'new');
    // The server gives the new entry its key, here id, and the answer to the save brings it back.
    await next('mode=save', answers({ inserted: [{ MENUID: 'id' }] }));
    // Reading the branch again yields both the child that was there and the new one, which is then
    // found by its key and selected.
    await next('id=two', answers(node('below'), node('id', { text: 'new' })));
    hit('Enter');
    await until(() => nodes() === 'one,two,below,new' && $('#treeMN .selected').text() === 'new');
    expect((await changes())[0].inserted).toEqual([expect.objectContaining({ CAPTION0: 'new', PARENT: 'two', MODULETYPE: 'B' })]);
    expect(messages()).toBe('');
  });
});

it('an entry of the menu gets another place: below any folder but those below itself', async () => {
  await open('menus');
  choose('Workflow');
  tool('Edit');
  type('CAPTION0', 'Flows');
  $('#place').next().find('.field-text').trigger('click');
  // Compares the whole text, unlike choose, so that Staff does not match a longer name.
  const offered = (name: string): JQuery => $('.combo-tree .tree-node').filter((_, line) => line.textContent === name);
  await until(() => offered('Staff').length);
  // Opens the closed folders first; otherwise a name that counts 0 might merely be hidden in one
  // of them.
  $('.combo-tree [aria-expanded=false] > .tree-hit').trigger('click');
  // Menu and Staff are offered once each, while Workflow itself is not, as an entry cannot lie
  // below itself.
  expect(['Menu', 'Staff', 'Address book', 'Workflow'].map((name) => offered(name).length)).toEqual([1, 1, 0, 0]);
  offered('Staff').trigger('click');
  press('Save', '#dialogDesign');
  await until(() => $('#treeMN .selected').closest('ul').prev().text() === 'Staff');
  // PARENT is in the update because the place was changed here; a mere change of caption leaves it
  // out.
  expect([$('#treeMN .selected').text(), (await changes())[0].updated]).toEqual([
    'Flows',
    [{ MENUID: 'WORKFLOW', CAPTION0: 'Flows', PARENT: 'STAFF' }],
  ]);
});

it('who corrects a caption leaves the entry where another administrator has put it; one that opens a page has none below it', async () => {
  await open('menus');
  const above = (): string => $('#treeMN .selected').closest('ul').prev().text();
  choose('Workflow');
  tool('Edit');
  type('CAPTION0', 'Flows');
  const moved = { MENUID: 'WORKFLOW', PARENT: 'STAFF' };
  const datas = [{ table: 'MENUS', inserted: [], updated: [moved], deleted: [] }];
  // Moves the entry past the page, straight through the server, and waits until that request has
  // ended before the page saves.
  await new Promise<void>((ended) => askServer({ type: 'security', mode: 'save', command: 'MENUS', datas }, { ended }));
  press('Save', '#dialogDesign');
  // The caption was saved without a parent, so the entry now shows where the other administrator
  // put it.
  await until(() => above() === 'Staff');
  for (const name of ['First', 'Second']) {
    tool('Add below');
    type('CAPTION0', name);
    call('combotree', $('#formNode [textboxname=FORM]'), 'setValue', 'Salaries');
    press('Save', '#dialogDesign');
    await until(() => $('#treeMN .selected').text() === name);
    // When Second is added, First is selected, but First opens a page. Second therefore lands
    // beside it, below Flows, and not below First.
    expect(above()).toBe('Flows');
  }
});

it('a new entry that may have been stored stands in the menu when it has been, also for whoever gives it up', async () => {
  await open('menus');
  choose('Staff');
  tool('Add below');
  // The caption's field name is taken from the page, so the test does not depend on which caption
  // column is in use.
  const own = $('#Caption').attr('textboxname') ?? '';
  type(own, 'Stock');
  await next('mode=save', { lose: true });
  tool('Save', 1);
  await answer('may have been saved');
  // Giving up must not hide what the lost save has stored: the tree is read again and shows Stock,
  // while the selection returns to Staff.
  tool('Cancel', 1);
  await until(() => $('#treeMN .tree-node:contains(Stock)').length);
  expect($('#treeMN .selected').text()).toBe('Staff');
});

it('what shows again after a save without an answer is stored when its user saves it', async () => {
  await open('menus');
  choose('Workflow');
  tool('Edit');
  type('CAPTION0', 'Slip');
  // Slip is stored in the table, although the page hears nothing of it and shows Workflow again
  // after Cancel.
  await tell('next', { match: 'mode=save', lose: true });
  press('Save', '#dialogDesign');
  await answer('No answer came');
  press('Cancel', '#dialogDesign');
  tool('Edit');
  press('Save', '#dialogDesign');
  // Nothing was typed the second time, yet the save has to write Workflow, since that is what the
  // user saw and confirmed.
  await until(async () => {
    const [{ ENTRY }] = await tell<{ ENTRY: string }[]>('query', { sql: 'SELECT ENTRY FROM MENU_CHANGES' });
    return JSON.parse(ENTRY).CAPTION0 === 'Workflow';
  });
});

describe('organisation and roles', () => {
  it('a search goes round; another kind of units is shown only when nothing typed is lost', async () => {
    await open('organisation');
    const selected = (): string => $('#treeOrg .selected').text();
    // Each search starts behind the selected unit, so the same letter moves on: Sales, Warehouse,
    // Harbour & Pine. The last search, office, differs in case, finds nothing and leaves Office
    // selected.
    const found = ['a', 'a', 'a', 'Office', 'office'].map((name) => {
      security.searchOrg(name);
      return selected();
    });
    expect(found).toEqual(['Sales', 'Warehouse', 'Harbour & Pine', 'Office', 'Office']);
    await idle();
    tool('Edit');
    type('ORG_DESC', 'Back office');
    const kind = (): string => $('#comboOrgKind').next().find<HTMLInputElement>('.field-text')[0].value;
    const chooseKind = async (): Promise<void> => {
      $('#comboOrgKind').next().find('.field-text').trigger('click');
      await until(() => $('[role=option]').length);
      $('[role=option]').last().trigger('click');
    };
    await chooseKind();
    await answer('not saved', 'Keep editing');
    // Keeping on editing also puts the box back to Company, the kind whose units the tree still
    // shows.
    expect([kind(), selected(), field('ORG_DESC').value]).toEqual(['Company', 'Office', 'Back office']);
    await chooseKind();
    await answer('not saved', 'Discard changes');
    await until(() => !$('#treeOrg .tree-node').length);
    await idle();
    // After discarding, the tree is read for Projects, which has no units, so there is no form to
    // show either.
    expect([kind(), $('#formNode:visible').length]).toEqual(['Projects', 0]);
  });

  it('agents are offered for the selected role alone, and a saved one reads as the others', async () => {
    await open('roles');
    tool('Add', 1);
    type('AGENT', 'Anna Lindqvist');
    press('Save', top());
    await until(() => !$('#editAgent:visible').length);
    const [{ inserted }] = await changes();
    const dated = { START_TIME: '00:00:00', FLOW_DESC: '*', PAR_AGENT: 'Y' };
    // OFFICE is the selected role though the test chose none, and the typed name is stored as its
    // key, anna. The other values come from the defaults of a new agent.
    expect(inserted).toEqual([expect.objectContaining({ ROLE_ID: 'OFFICE', AGENT: 'anna', ...dated })]);
    expect($('#gridAgent tbody').text()).toContain(`${inserted[0].END_DATE} 00:00:00`);
    // one for another role is shown there
    tool('Add', 1);
    // The agent is entered while OFFICE is selected but belongs to SALES, so the selection has to
    // move to that role for the saved row to be seen.
    call('combobox', $('#editAgent [textboxname=ROLE_ID]'), 'setValue', 'SALES');
    type('AGENT', 'Emi');
    press('Save', top());
    await until(() => !$('#editAgent:visible').length);
    await until(() => $('#gridAgent tbody').text().includes('emi'));
    expect([$('#gridRole tr.selected').text(), $('#gridAgent tbody').text().includes('anna')]).toEqual(['SALESSales', false]);
    const search = $('#searchRole').next().find<HTMLInputElement>('.field-text').val('Wa').trigger('focus');
    search[0].dispatchEvent(new Event('input'));
    hit('Enter');
    // The search compares beginnings with case: Wa fits the name Warehouse, not the key WAREHOUSE.
    // The agents of SALES must go once that role has left the list.
    await until(() => $('#gridRole tbody').text() === 'WAREHOUSEWarehouse');
    await until(() => !$('#gridAgent tbody').text());
  });
});
