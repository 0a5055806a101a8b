// The wizards as their users see them: what is chosen, in whichever order the answers come, is what the page is written from.
import $ from 'jquery';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { answer, idle, messages, resetServer, sent, until } from '../../../test/support/console';
import { answered, hold, release, tell } from '../../../test/support/tell';
import type { StoredReport, StoredTable } from '../../data/report/types';
import { hasUnsaved } from '../../data/unsaved';
import { call } from '../../kit/desktop/control';
import type { Control, PageDefinition } from '../definition';
import { design } from '../page/design';
import '../page/dialogs';
import { wizard } from '.';

/**
 * Relative addresses resolve against the root while this element stands in the head. It goes in
 * front, because the first base with an href is the one that counts.
 */
const place = $('<base href="/">');
/**
 * Takes the place of the menu's click handler. Its first call is the sign the tests wait for after
 * saving; open clears it, so calls from an earlier test do not count.
 */
const opened = vi.fn();

async function open(name: string, load: () => void): Promise<void> {
  await resetServer();
  place.prependTo(document.head);
  $('dialog').remove();
  Object.assign(globalThis, { design });
  Object.assign(design, { onMenuTreeClick: opened.mockClear() });
  // Resolves once load has been started, not when it has finished: a promise that load returns is
  // dropped here. Tests whose wizard reads something at the start have to wait for its rows
  // themselves.
  await new Promise<void>((done) =>
    design.openDialog('Wizard', name, {
      onLoad() {
        load();
        done();
      },
    }),
  );
  // A wizard without this field goes on at once. The others wait until it has a value, so that a
  // test does not make its choices before the first template is there.
  await until(() => !$('#contentTemplate').length || $('#contentTemplate').val()); // the first template
}

/**
 * The whole text has to match, and hidden buttons do not count. Where no button fits, found is
 * undefined and the click throws, which fails the test at the step that went wrong.
 */
const press = (word: string, within: string): void => {
  const [found] = $(within)
    .find('.button:visible')
    .get()
    .filter((button) => button.textContent === word);
  found.click();
};
const typed = (id: string, value: string): void => call('textbox', $(id), 'setValue', value);
/**
 * The row is found by the exact text of one of its cells, but the cell returned is the one at
 * column, counted from 1. So cell('#gridMaster', 'REMARK', 3) is the third cell of the row in
 * which REMARK stands anywhere.
 */
const cell = (grid: string, text: string, column = 1): HTMLElement => {
  const [line] = $(`${grid} tbody > tr`)
    .get()
    .filter((row) => [...row.children].some((one) => one.textContent === text));
  return line.children[column - 1] as HTMLElement;
};
/**
 * The pages sent to be stored, in the order of the requests. A refused attempt counts too, and an
 * empty list proves that nothing was sent.
 */
const stored = async (): Promise<PageDefinition[]> => (await sent('add')).map(({ datas }) => JSON.parse(datas));
const texts = (selector: string): string[] =>
  $(selector)
    .get()
    .map((element) => element.textContent ?? '');

/**
 * Returns as soon as OK is pressed, while the columns of the command may still be on their way.
 * Tests either wait with idle or use just this gap to let answers overtake each other.
 */
function pickCommand(remoteName: string, box = '#inputRemoteName'): void {
  $(box).next('.field').find('button').trigger('click');
  const node = call('tree', $('#treeRemoteName'), 'find', remoteName);
  call('tree', $('#treeRemoteName'), 'select', node);
  press('OK', '.dialog:has(#dialogRemoteName)');
}

describe('modules', () => {
  beforeEach(() => open('swizard', wizard.loadServerWizard));

  // Matches a part of the text and clicks every node that has it, so the name must not occur
  // within another one in the tree. ORDERS is not part of ORDER_LINES.
  const select = (table: string): void => void $(`#treeTable .tree-node:contains(${table})`).trigger('click');
  async function pickMasters(...tables: string[]): Promise<void> {
    press('Table', '#dialogDesign');
    await idle();
    for (const table of tables) cell('#gridTable', table).click();
    press('OK', '.dialog:has(#dialogTable)');
  }

  it('are written from picked tables, their details and the ticks of their columns', async () => {
    typed('#inputserver', 'SHOP');
    press('Table', '#dialogDesign');
    await idle();
    cell('#gridTable', 'ORDERS').click();
    // The box is filled besides the search itself, since addCommand looks at it: when the picker
    // opens again for the detail, it empties the box and loads the list without a filter, where
    // ORDER_LINES can be found.
    typed('#searchTable', 'regi');
    wizard.search('regi');
    // ORDERS does not match the filter and stays because it is ticked; keepTicked sees to that.
    // Both tables can therefore be taken with one OK.
    await until(() => texts('#gridTable > tbody > tr').join() === 'ORDERS,Region');
    cell('#gridTable', 'Region').click();
    press('OK', '.dialog:has(#dialogTable)');
    await until(() => !$('#dialogTable:visible').length);
    // addTable has selected the last table added, so these are the columns of Region. They come
    // ticked, and the clicks leave the table without any, which is the fault expected further
    // down.
    for (const name of ['RegionID', 'RegionDescription']) cell('#gridColumn', name).click();
    select('ORDERS');
    cell('#gridColumn', 'REMARK').click();
    press('Detail', '#dialogDesign');
    await until(() => $('#gridTable td:contains(ORDER_LINES)').length);
    await idle();
    // For a detail addCommand hides the column of ticks and pickedNames takes the selected row, so
    // the click goes to the second cell.
    cell('#gridTable', 'ORDER_LINES', 2).click();
    press('OK', '.dialog:has(#dialogTable)');
    await until(() => $('#dialogRelation:visible').length);
    expect(texts('#labelMaster, #labelDetail')).toEqual(['ORDERS', 'ORDER_LINES']);
    // The master's side keeps the proposed ORDER_NO. Two columns against one are no tie, so the
    // dialog stays open with a warning; one against one is accepted and closes it.
    for (const columns of [['ORDER_NO', 'LINE_NO'], ['ORDER_NO']]) {
      call('combobox', $('#comboDetail'), 'setValues', columns);
      press('OK', '.dialog:has(#dialogRelation)');
      if (columns.length > 1) await answer('Choose the columns that tie ORDER_LINES to ORDERS');
    }
    press('Done', '#dialogDesign');
    // faultIn goes through a table and its details before the next table: ORDERS and ORDER_LINES
    // pass, and Region is the first without a tick.
    await answer('Tick at least one column of Region.');
    expect(await stored()).toEqual([]);
    select('Region');
    cell('#gridColumn', 'RegionDescription').click();
    // setKey turns round the mark of the selected rows and does not look at ticks. No key is left
    // afterwards, hence the empty keys of the command below.
    press('Key', '#dialogDesign');
    press('Done', '#dialogDesign');
    await until(() => opened.mock.calls.length);
    const [{ controls }] = await stored();
    // Each table gives its command, its update component and, for a detail, its tie; details come
    // before the next master. So index 4 is the tie of ORDER_LINES and index 5 the command of
    // Region.
    expect(controls.map(({ id }) => id).join()).toBe('ORDERS,ucORDERS,ORDER_LINES,ucORDER_LINES,tdsORDER_LINES,Region,ucRegion');
    expect(controls[0].commandText).not.toContain('REMARK');
    expect(controls[5]).toMatchObject({ commandText: 'SELECT RegionDescription FROM Region', keys: '' });
    expect(controls[4]).toMatchObject({ masterCommand: 'ORDERS', masterColumns: 'ORDER_NO', detailColumns: 'ORDER_NO' });
    expect(opened.mock.calls[0][0]).toMatchObject({ id: 'server_SHOP', attributes: { type: 'server' } });
    expect($('#dialogDesign')).toHaveLength(0);
  });

  it('keep the picker open when a table can not be read, and are not closed by a slip', async () => {
    await tell('next', { match: 'mode=getTable&id=Region', status: 500, text: 'no such table' });
    await pickMasters('ORDERS', 'Region');
    await answer('no such table');
    // The tables are read one after the other, so ORDERS is already in the tree when Region fails.
    // The picker closes only after all have come, and it keeps its ticks for another try.
    expect([texts('#treeTable .tree-node'), $('#dialogTable:visible').length]).toEqual([['ORDERS'], 1]);
    // Both are still ticked, but notPicked leaves out ORDERS, so Region alone is read again and
    // nothing stands in the tree twice.
    press('OK', '.dialog:has(#dialogTable)');
    await until(() => texts('#treeTable .tree-node').join() === 'ORDERS,Region');
    press('Cancel', '#dialogDesign');
    await answer('not saved', 'Keep editing');
    expect($('#treeTable .tree-node')).toHaveLength(2);
  });
});

describe('what has just been made', () => {
  const close = (): void => void $('.dialog:has(#dialogDesign) .dialog-close').trigger('click');

  it('is filled in, names included, and costs nothing to leave', async () => {
    await open('swizard', () => wizard.loadServerWizard('ORDER_LINES'));
    await until(() => $('#gridColumn tbody tr').length);
    expect([call('textbox', $('#inputserver'), 'getValue'), texts('#treeTable .tree-node')]).toEqual(['sOrderLines', ['ORDER_LINES']]);
    close();
    // The table that the wizard was opened with does not count as a change: it closes without a
    // question.
    expect([$('#dialogDesign').length, messages()]).toEqual([0, '']);
    await open('cwizard', () => wizard.loadClientWizard('bootstrap', 'sOrders.ORDERS'));
    await until(() => $('#gridMaster tbody tr').length);
    expect(call('textbox', $('#inputclient'), 'getValue')).toBe('Orders');
    expect(texts('#gridMaster tbody td:nth-child(2)').slice(0, 2)).toEqual(['Order no', 'Customer ID']);
    close();
    expect([$('#dialogDesign').length, messages()]).toEqual([0, '']);
    await open('cwizard', () => wizard.loadClientWizard('bootstrap', 'sOrders.ORDERS'));
    await until(() => $('#gridMaster tbody tr').length);
    expect(hasUnsaved()).toBe(false);
    cell('#gridMaster', 'REMARK', 3).click();
    expect(hasUnsaved()).toBe(true); // for whoever leaves the whole page
    close();
    await answer('not saved', 'Keep editing');
    expect($('#dialogDesign')).toHaveLength(1);
  });
});

describe('data pages', () => {
  beforeEach(() => open('cwizard', () => wizard.loadClientWizard('bootstrap')));

  // The handler is called by hand with the value just set, as a choice from the list would do. A
  // combo that is not in the table only gets its value.
  const choose = (combo: string, value: string): void => {
    call('combobox', $(combo), 'setValue', value);
    const handler = { '#comboboxTemplate': wizard.onTemplateComboSelect, '#comboboxDetail': wizard.onDetailComboSelect }[combo];
    handler?.({ id: value, value });
  };
  const shownColumns = (grid: string): string => texts(`${grid} tbody td:first-child`).join();

  it('take the newest choice; Done waits for its columns, and what could not be read is not chosen', async () => {
    typed('#inputclient', 'Regions');
    choose('#comboboxTemplate', 'bootstrap-details');
    pickCommand('sBasic.Region');
    await idle();
    await tell('next', { match: 'getColumn&remoteName=sOrders.ORDERS', status: 500, text: 'gone' });
    pickCommand('sOrders.ORDERS');
    await answer('gone');
    // The failed choice is undone in both places: the box names the command whose columns are
    // still shown.
    expect([call('textbox', $('#inputRemoteName'), 'getValue'), shownColumns('#gridMaster')]).toEqual([
      'sBasic.Region',
      'RegionID,RegionDescription',
    ]);
    // The answers for ORDERS and its lines are held back while Region is chosen in between. The
    // last choice is ORDERS again, and the page must be written from that one, whatever comes in
    // first.
    await hold('getColumn&remoteName=sOrders.ORDERS');
    pickCommand('sOrders.ORDERS');
    pickCommand('sBasic.Region');
    await hold('getColumn&remoteName=sOrders.ORDER_LINES');
    pickCommand('sOrders.ORDERS');
    // Not awaited yet: saving waits for the held columns, so an await before release would never
    // end.
    const done = wizard.save('client');
    await release();
    await done;
    await until(() => opened.mock.calls.length);
    const [{ controls }] = await stored();
    const form = controls.find(({ id }) => id === 'dfMaster') as Control;
    const [details] = form.childrens ?? [];
    // The test picks no command for the details; the wizard has found sOrders.ORDER_LINES itself
    // from the master.
    expect([form.remoteName, details.remoteName]).toEqual(['sOrders.ORDERS', 'sOrders.ORDER_LINES']);
    expect((details.columns as Control[]).map(({ field }) => field).join()).toContain('PRODUCT_ID');
  });

  it('have what was entered for each column, also for the last one', async () => {
    typed('#inputclient', 'Orders');
    choose('#comboboxTemplate', 'bootstrap-list');
    pickCommand('sOrders.ORDERS');
    await idle();
    press('Next', '#dialogDesign');
    const enter = (name: string, value: string): void => call('textbox', $(`#editMaster [textboxname=${name}]`).first(), 'setValue', value);
    enter('title', 'Number');
    cell('#gridMaster', 'CUSTOMER_ID').click();
    expect(shownColumns('#gridMaster')).toContain('ORDER_NO');
    call('combobox', $('#editMaster .editor'), 'setValue', 'refval');
    enter('remoteName', 'sBasic.Customers');
    cell('#gridMaster', 'REMARK').click();
    press('Done', '#dialogDesign');
    await answer('Choose the stored column of Customer ID.');
    expect(await stored()).toEqual([]);
    // No row is clicked before this: after the warning the wizard has gone back from REMARK to
    // Customer ID, so the fields belong to that column again.
    call('combobox', $('#editMaster [textboxname=valueField]'), 'setValue', 'CustomerID');
    // The third cell holds the tick for the list and the fourth that for the form. The button in
    // the last heading clears the form's column, so that STATUS is the only field ticked there
    // afterwards.
    cell('#gridMaster', 'REMARK', 3).click();
    $('#gridMaster th button').last().trigger('click');
    cell('#gridMaster', 'STATUS', 4).click();
    enter('default', "it's");
    $('#editMaster [name=validate]').trigger('click');
    // No other row is selected after the entries for STATUS, so Done itself has to take them over.
    // It is pressed twice, and still just one page may be stored.
    press('Done', '#dialogDesign');
    press('Done', '#dialogDesign');
    await until(() => opened.mock.calls.length);
    const [{ controls }, ...others] = await stored();
    expect(others).toEqual([]);
    const [grid, form, defaults, checks] = controls as (Control & { columns: Control[] })[];
    expect(grid.columns[0]).toMatchObject({ field: 'ORDER_NO', title: 'Number' });
    expect(grid.columns[1].relation).toMatchObject({
      type: 'refval',
      remoteName: 'sBasic.Customers',
      valueField: 'CustomerID',
      textField: '',
    });
    expect(grid.columns.map(({ field }) => field)).not.toContain('REMARK');
    expect(form.columns.map(({ field }) => field)).toEqual(['STATUS']);
    expect([defaults.columns, checks.columns]).toEqual([
      [{ field: 'STATUS', defaultValue: "constant['it\\'s']" }],
      [{ field: 'STATUS', required: true, validType: '' }],
    ]);
  });

  it('let a lookup choose among the columns that it reads now', async () => {
    pickCommand('sOrders.ORDERS');
    await idle();
    press('Next', '#dialogDesign'); // stays: there is no name yet
    // Goes past the check of nextPage, which would keep the wizard on the first page for want of a
    // name.
    call('tabs', $('#tabClient'), 'select', 1);
    call('combobox', $('#editMaster .editor'), 'setValue', 'refval');
    wizard.onEditorComboSelect.call($('#editMaster .editor'), { value: 'refval' });
    const stored = $('#editMaster [textboxname=valueField]');
    const lookUp = (remoteName: string): void => pickCommand(remoteName, '#editMaster [textboxname=remoteName]');
    lookUp('sBasic.Employees');
    call('combobox', stored, 'setValue', 'LastName');
    await hold('getColumn&remoteName=sBasic.Customers');
    lookUp('sBasic.Customers');
    lookUp('sBasic.Region');
    await release();
    await answered('getColumn&remoteName=sBasic.Customers');
    // LastName belonged to Employees and is dropped with the change of command. The answer for
    // Customers comes after Region was chosen and must not bring its columns into the list.
    expect(call('combobox', stored, 'getValue')).toBe('');
    stored.next().find('input')[0].click();
    await until(() => $('.popup [role=option]').length);
    expect(texts('.popup [role=option]')).toEqual(['RegionID', 'RegionDescription']);
    $('.popup [role=option]').first().trigger('click');
    expect(call('textbox', $('#editMaster [textboxname=valueTitle]'), 'getValue')).toBe('Region ID');
  });

  it('want a name and a command, and ask before they take the name of another page', async () => {
    press('Next', '#dialogDesign');
    expect($('#formclient .field-message')).toHaveLength(2);
    typed('#inputclient', 'Orders');
    // The & keeps requests with mode=loadTemplate from matching. The script given here has to turn
    // up in the stored page.
    await tell('next', { match: 'mode=load&', text: JSON.stringify({ controls: [], script: 'let its;' }) });
    choose('#comboboxTemplate', 'bootstrap-list');
    pickCommand('sOrders.ORDERS');
    await idle();
    await tell('next', { match: 'mode=add', status: 500, text: 'fileExist' });
    // save comes back while the question is still open, since it is answered only afterwards.
    // Overwriting then sends the same data once more, with the overwrite mark set.
    await wizard.save('client');
    await answer('Orders Exists, Overwrite it', 'Overwrite');
    await until(() => opened.mock.calls.length);
    const [first, second] = await sent('add');
    expect([first.overwrite, second.overwrite, second.datas]).toEqual(['', 'true', first.datas]);
    expect((await stored())[0].script).toBe('let its;');
    expect(messages()).toBe('');
  });
});

describe('reports', () => {
  beforeEach(() => open('rwizard', wizard.loadReportWizard));

  const from = (at: number): void => void $('#formclient [type=radio]')[at].click();
  const editor = (name: string): JQuery => $(`#editMaster [textboxname=${name}]`);

  // Both ways have to measure alike. The first is preset, so the radio button is only clicked for
  // the second.
  it.each([
    ['by a template', 0],
    ['as chosen', 1],
  ])('tell whether their columns have room on the paper, and turn it round: %s', async (_, way) => {
    const empty = { header: [], body: [], footer: [] };
    const template = [{ ...empty, type: 'report', body: [{ ...empty, id: 'Master', type: 'table' }] }];
    await tell('next', { match: 'mode=loadTemplate', text: JSON.stringify(template) });
    typed('#inputclient', 'Orders');
    call('combobox', $('#comboboxTemplate'), 'setValue', 'mine');
    wizard.onTemplateComboSelect({ id: 'mine' });
    pickCommand('sOrders.ORDERS');
    await idle();
    if (way) from(way);
    press('Next', '#dialogDesign');
    const words = (): string => $('#paperMaster').text();
    expect(words()).toBe('Printed smaller: columns 423 mm, paper 203 mm');
    press('Turn the paper round', '#dialogDesign');
    for (const name of ['STATUS', 'URGENT', 'PAYMENT', 'REMARK']) cell('#gridMaster', name).click();
    // The four columns taken away were 141 mm wide: 423 less 141 is 282, which fits the 290 mm of
    // the turned paper, so the words about smaller print are gone.
    expect(words()).toBe('Columns 282 mm, paper 290 mm');
    press('Done', '#dialogDesign');
    await until(() => opened.mock.calls.length);
    expect((await stored())[0].controls[0].layout).toBe('landscape');
  });

  it('are laid out as chosen there, also where a template comes late', async () => {
    typed('#inputclient', 'Orders');
    pickCommand('sOrders.ORDERS');
    await idle();
    // This template has a place for details. It arrives after the other way was chosen, so it must
    // not bring in a page of details: the button still says Done.
    const late = [{ type: 'report', header: [], body: [{ id: 'Master' }, { id: 'Detail' }], footer: [] }];
    await hold('mode=loadTemplate', { text: JSON.stringify(late) });
    wizard.onTemplateComboSelect({ id: 'late' });
    from(1);
    await release();
    await answered('mode=loadTemplate');
    expect($('#buttonMaster').text()).toBe('Done');
    press('Next', '#dialogDesign');
    cell('#gridMaster', 'CUSTOMER_ID').click(); // this takes the tick away
    // The second cell selects the row without touching its tick. The column stays out of the body
    // and can still be the one that groups.
    cell('#gridMaster', 'CUSTOMER_ID', 2).click();
    $('#editMaster [name=group]').trigger('click');
    cell('#gridMaster', 'TOTAL', 2).click();
    call('combobox', editor('total'), 'setValue', 'Sum');
    $('#editMaster [name=groupTotal]').trigger('click');
    press('Done', '#dialogDesign');
    await until(() => opened.mock.calls.length);
    const [{ controls }] = await stored();
    const [{ name, body, header }] = controls as unknown as StoredReport[];
    const [master, ...others] = body as StoredTable[];
    // The template has an empty header and a second table. Three header entries and no further
    // table show that nothing of it was used.
    expect([name, header.length, others]).toEqual(['Orders', 3, []]);
    expect(master.body.map(({ value }) => value)).not.toContain('=#CUSTOMER_ID');
    expect(master.groups).toMatchObject([{ field: 'CUSTOMER_ID', row: [{ value: '=Sum("TOTAL")' }] }]);
    expect(master.body.find(({ value }) => value === '=#TOTAL')).toMatchObject({ align: 'right' });
  });
});
