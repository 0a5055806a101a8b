// The pages for databases, settings, column definitions, fonts, locks and messages: nothing typed gets lost, and what is saved whole is whole.
import $ from 'jquery';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { answer, idle, messages, press, resetServer, sent, typeInto, until } from '../../../test/support/console';
import { withKeys } from '../../../test/support/keys';
import { answered, tell } from '../../../test/support/tell';
import { askServer as ask } from '../../designer/support/request';
import { call } from '../../kit/desktop/control';
import { design } from '../page/design';
import '../page/dialogs';
import '../page/tree';
import { database } from './database';
import { font } from './font';
import { global } from './global';
import { log } from './log';
import '.';

/**
 * Drives the administration pages in a browser against a test server, the way a user would: open()
 * shows a page in the dialog, buttons are pressed and fields filled through the kit's controls,
 * and the outcome is read from the page or from the requests that went out. How a request ends is
 * ordered beforehand with tell('next'), whose match picks the request that is to be refused, lost,
 * held or answered with a given text; the order has to stand before the press that sends it.
 * Document, dialog and server are shared by the tests, so open() clears away old dialogs and,
 * unless told otherwise, resets the server. elsewhere() saves past the page, as a second
 * administrator would, and its requests count among those that sent() lists.
 */
const place = $('<base href="/">');
const PAGE = '#dialogDesign';

/**
 * Pass false for `resets` where the test has already stored something or ordered an answer that a
 * reset would take away.
 */
async function open(name: string, onLoad?: () => void, resets = true): Promise<void> {
  if (resets) await resetServer();
  place.prependTo(document.head);
  $('dialog').remove();
  Object.assign(globalThis, { design });
  // The page's own loader runs inside onLoad, before the promise settles, so that the idle() below
  // also waits for what that loader has asked for.
  await new Promise<void>((done) => {
    design.openDialog(name, name, {
      onLoad() {
        onLoad?.();
        done();
      },
    });
  });
  await idle();
}

/**
 * Holds for one request: the next one with this mode fails with status 500 and the text, and the
 * same button pressed again gets through.
 */
const refuse = (mode: string, text = 'refused'): Promise<unknown> => tell('next', { match: `mode=${mode}`, status: 500, text });
const type = (name: string, value: string, form = PAGE): void => call('textbox', $(form).find(`[textboxname=${name}]`), 'setValue', value);
/**
 * The list that went out with the last request of this mode, or an empty one if there was none.
 * Saves made by elsewhere() count too, so ask after the page's own save.
 */
const datas = async (mode: string): Promise<Record<string, unknown>[]> => {
  await idle();
  return JSON.parse((await sent(mode)).at(-1)?.datas ?? '[]');
};
/** Another administrator does this meanwhile. */
const elsewhere = (type: string, fields: Record<string, unknown>): Promise<unknown> =>
  new Promise<void>((done) => ask({ type, mode: 'save', ...fields }, { ended: done }));
const toolbar = (): JQuery => $(`${PAGE} #divAED`);
const nodes = (): string[] =>
  $(`${PAGE} .tree-node`)
    .get()
    .map((node) => `${node.textContent}`);
/**
 * Matches a part of the text, so a name that is contained in another would click both nodes.
 */
const choose = (text: string): void => void $(`${PAGE} .tree-node:contains(${text})`).trigger('click');

describe('databases', () => {
  const openPage = (): Promise<void> => open('databases', database.viewDBNode);
  // Ends with the press on OK. Whether the name is taken shows afterwards, as a message or as a
  // new node, and the caller waits for the one it expects.
  async function add(name: string): Promise<void> {
    press('Add', toolbar());
    await until(() => messages().includes('Input Database Name'));
    $('dialog[open] .message input').val(name);
    press('OK', $('dialog[open]').last());
  }

  it('a new one that is cancelled or left behind is never stored; one whose save got no answer is stored once', async () => {
    await openPage();
    const before = nodes();
    await add('DW_CRUD');
    await answer("Database:'DW_CRUD'  is already exist.");
    await add('ONE');
    await until(() => nodes().includes('ONE'));
    press('Cancel', '#divSC');
    expect(nodes()).toEqual(before);
    await add('ZERO');
    await until(() => nodes().includes('ZERO'));
    type('conn_str', 'database=zero');
    // Without an answer the page cannot know whether ZERO is stored, and the second press on Save
    // must not make two of it.
    await tell('next', { match: 'mode=save', lose: true });
    press('Save', '#divSC');
    await answer('may have been saved');
    press('Save', '#divSC');
    await until(() => $('#divSC').prop('hidden'));
    // From here on ZERO belongs to what has to be there, while ONE was cancelled and TWO will be
    // discarded.
    before.push('ZERO');
    await add('TWO');
    await until(() => nodes().includes('TWO'));
    choose('DW_CRUD');
    await answer('is not saved', 'Keep editing');
    expect(nodes()).toContain('TWO');
    choose('DW_ARCHIVE');
    await answer('is not saved', 'Discard changes');
    expect([nodes(), $('[name=name]').val()]).toEqual([before, 'DW_ARCHIVE']);
    // Sends the list as the page now holds it: ZERO has to be in it once, and ONE and TWO not at
    // all.
    database.saveDBConfig();
    expect((await datas('save')).map(({ name }) => name)).toEqual(before);
  });

  it('a failed save is told, and what was typed stays; so does one whose deletion is refused', async () => {
    await openPage();
    choose('DW_ARCHIVE');
    press('Edit', toolbar());
    type('name', 'DW_CRUD');
    press('Save', '#divSC');
    await answer("Database:'DW_CRUD'  is already exist.");
    type('name', 'DW_OLD');
    await refuse('save');
    press('Save', '#divSC');
    await answer('refused');
    // After the refusal the tree still shows the stored names, while the field keeps DW_OLD and
    // the buttons stay, so that the next press can simply try again.
    expect([nodes(), $('[name=name]').val(), $('#divSC').prop('hidden')]).toEqual([['DW_CRUD', 'DW_ARCHIVE'], 'DW_OLD', false]);
    press('Save', '#divSC');
    await until(() => nodes().includes('DW_OLD'));
    choose('DW_CRUD');
    press('Delete', toolbar());
    await answer('Confirm to Delete DW_CRUD ?', 'Delete');
    await answer('The system itself works in');
    choose('DW_OLD');
    press('Delete', toolbar());
    await answer('Confirm to Delete DW_OLD ?', 'Delete');
    // DW_CRUD, whose deletion was refused, has to be back in the list that goes out when DW_OLD is
    // deleted; otherwise the second deletion would take both.
    expect((await datas('save')).map(({ name }) => name)).toEqual(['DW_CRUD']);
    await until(() => nodes().join() === 'DW_CRUD');
  });

  it('what another administrator has changed meanwhile stays', async () => {
    await openPage();
    const entry = (name: string, conn_str = `server=localhost;database=${name}`) => ({ name, conn_str, type: 'sql', setting: 'normal' });
    // The page has read the list before this, so it knows neither the new connection of DW_ARCHIVE
    // nor DW_NEW.
    await elsewhere('database', { datas: [entry('DW_CRUD'), entry('DW_ARCHIVE', 'server=b'), entry('DW_NEW')] });
    choose('DW_ARCHIVE');
    press('Edit', toolbar());
    type('name', 'DW_ODD');
    // The name DW_ODD may be stored by now, though the page got no answer. The next save gives the
    // same entry a third name, and has to find it under whichever of the names it has.
    await tell('next', { match: 'mode=save', lose: true });
    press('Save', '#divSC');
    await answer('may have been saved');
    type('name', 'DW_OLD');
    press('Save', '#divSC');
    await until(() => nodes().includes('DW_OLD'));
    // Just the name was typed here, so 'server=b' from the other administrator stays. The arrays
    // have to be of equal length, so an entry left over as DW_ODD or DW_ARCHIVE would fail this
    // too.
    expect((await datas('save')).map(({ name, conn_str }) => [name, conn_str])).toMatchObject([
      ['DW_CRUD', 'server=localhost;database=DW_CRUD'],
      ['DW_OLD', 'server=b'],
      ['DW_NEW', 'server=localhost;database=DW_NEW'],
    ]);
    // DW_OLD is still selected in the page but gone from the server. Saving it must not bring it
    // back.
    await elsewhere('database', { datas: [entry('DW_CRUD'), entry('DW_NEW')] });
    press('Edit', toolbar());
    type('conn_str', 'server=c');
    press('Save', '#divSC');
    await answer('Data is deleted');
  });

  it('no list goes out that was not read', async () => {
    await openPage();
    await refuse('load');
    // The first read went well; this second one fails, and after it the page may no longer send
    // the list it had, since a save replaces the whole.
    call('tree', $('#treeDB'), 'reload');
    await answer('refused');
    expect($('#treeDB').text()).toContain('could not be read');
    press('Add', toolbar());
    await answer('first everything that is stored has to be read');
    expect(await sent('save')).toEqual([]);
  });

  it('a connection is put together from its parts, and keeps what no field shows', async () => {
    await openPage();
    press('Edit', toolbar());
    // The password has a semicolon and an equals sign between its quotes, so cutting the text at
    // each semicolon would tear it apart. Encrypt is the part that has no field.
    type('conn_str', 'Encrypt=yes;server=a;pwd="x;y=z"');
    database.onConnStrClickIcon();
    type('server', 'b', '#editConnStr');
    type('database', 'SHOP', '#editConnStr');
    // With this ticked, OK also asks the server to create the database.
    $('#editConnStr_dbcb').prop('checked', true);
    press('OK', $('dialog[open]').last());
    const rest = 'uid=;pwd="x;y=z";Encrypt=yes;driver=SQL Server Native Client 11.0';
    await answer('Create Database Successfully');
    expect($('[name=conn_str]').val()).toBe(`server=b;database=SHOP;${rest}`);
    // The name of the database to be created goes apart, as dbName, and is missing from the
    // connection; all other parts are the same as in the field.
    expect(await sent('createDB')).toMatchObject([{ conn_str: `server=b;${rest}`, dbName: 'SHOP', connType: 'sql' }]);
  });
});

describe('settings', () => {
  const rows = (id: string): JQuery => call('datagrid', $(id), 'getPanel');
  // Settings go out as one object in `data`, not as a list in `datas`. This does not wait for the
  // page, so callers first wait for a sign that the save is through.
  const data = async (): Promise<Record<string, unknown>> => JSON.parse((await sent('save')).at(-1)?.data ?? '{}');

  it('an invalid row holds the save back; later all goes out together, with what another administrator has changed meanwhile', async () => {
    await open('settings', global.loadGlobalConfig);
    await elsewhere('global', { data: { assignDatabase: 'false', nonlogons: [{ url: '/a', database: 'b', solution: 'c' }] } });
    press('Add', rows('#gridRoute').parent());
    typeInto(rows('#gridRoute'), 0, 0, 'shop');
    press('Save', PAGE);
    // The one save that is counted is that of the other administrator. The page's own press sent
    // nothing, because the new route has a name but no address yet.
    expect([(await sent('save')).length, rows('#gridRoute').find('.is-wrong').length]).toEqual([1, 1]);
    typeInto(rows('#gridRoute'), 0, 1, '/shop');
    global.onEmailClickButton();
    type('host', 'mail', '#editEmail');
    press('OK', $('dialog[open]').last());
    press('Save', PAGE);
    // The page closes once its save has succeeded, so its absence is what to wait for.
    await until(() => !$(PAGE).length);
    // Both sides are in it: assignDatabase and nonlogons from the other administrator, the route
    // and the mail host from here. Port 25 and ssl false were not typed; they come from the mail
    // dialog.
    expect(await data()).toMatchObject({
      assignDatabase: 'false',
      nonlogons: [{ url: '/a' }],
      routes: [{ name: 'shop', url: '/shop' }],
      email: { host: 'mail', port: 25, ssl: false },
    });
    // toMatchObject lets further members pass, so one that must be absent needs its own check.
    expect(Object.keys(await data())).not.toContain('map');
  });

  it('an address that two administrators open for a further database each is open for both', async () => {
    const openFor = (database: string) => ({ url: '/a', database, solution: 'S' });
    await resetServer();
    await elsewhere('global', { data: { nonlogons: [openFor('A')] } });
    await open('settings', global.loadGlobalConfig, false);
    await elsewhere('global', { data: { nonlogons: [openFor('A'), openFor('B')] } });
    press('Add', rows('#gridNonlogon').parent());
    // The members stand in the order of the grid's columns: url, database, solution.
    for (const [column, value] of Object.values(openFor('C')).entries()) typeInto(rows('#gridNonlogon'), 1, column, value);
    press('Save', PAGE);
    await until(() => !$(PAGE).length);
    // All three entries have the same address, so the address alone cannot tell them apart. From A
    // here and A, B there, with C added here, come A, C, B; A is there once.
    expect((await data()).nonlogons).toEqual(['A', 'C', 'B'].map(openFor));
  });

  it.each([false, true])(
    "two administrators change the routes, and each keeps the other's changes, also after a lost answer (%s)",
    async (lose) => {
      const route = (name: string, url = `/${name}`) => ({ name, url });
      const names = async (): Promise<string> => ((await data()).routes as { url: string }[]).map(({ url }) => url).join(' ');
      await resetServer();
      await elsewhere('global', { data: { routes: ['a', 'b', 'c'].map((name) => route(name)) } });
      await open('settings', global.loadGlobalConfig, false);
      // Against the a, b, c that the page has read, the other side removes b, changes c and adds
      // d. Below, this side changes a and adds e in row 3, after the three that are there.
      await elsewhere('global', { data: { routes: [route('a'), route('c', '/theirs'), route('d')] } });
      typeInto(rows('#gridRoute'), 0, 1, '/mine');
      press('Add', rows('#gridRoute').parent());
      typeInto(rows('#gridRoute'), 3, 0, 'e');
      typeInto(rows('#gridRoute'), 3, 1, '/e');
      if (lose) {
        await tell('next', { match: 'mode=save', lose });
        press('Save', PAGE);
        await answer('may have been saved');
        // The request already holds the merged list: b is gone, c has the other's address, and d
        // stands beside e.
        expect(await names()).toBe('/mine /e /theirs /d');
        // Another route arrives between the lost answer and the second try. That try has to keep
        // f, and must not add e again although it is stored already.
        await elsewhere('global', { data: { routes: [...((await data()).routes as object[]), route('f')] } });
      }
      press('Save', PAGE);
      await until(() => !$(PAGE).length);
      expect(await names()).toBe(lose ? '/mine /e /theirs /d /f' : '/mine /e /theirs /d');
    },
  );

  it('an answer that comes for a page which has been closed meanwhile takes nothing from the one that is open', async () => {
    await open('settings');
    await elsewhere('global', { data: { logonKey: 'stored' } });
    // The load of the first page gets no answer until 'release'. The order holds for one request,
    // so the load of the second page is answered at once.
    await tell('next', { match: 'type=global', hold: true });
    global.loadGlobalConfig();
    call('dialog', $(PAGE), 'close');
    await open('settings', global.loadGlobalConfig, false);
    global.changeLogonKey();
    const typed = $('[name=logonKey]').val();
    // The old answer brings the key 'stored' while another one stands in the open page, which
    // would be overwritten if the answer were taken.
    await tell('release');
    await answered();
    expect($('[name=logonKey]').val()).toBe(typed);
  });

  it('can be saved only after they were read; cleared mail is sent as none', async () => {
    await open('settings');
    await refuse('load', 'no settings');
    global.loadGlobalConfig();
    await answer('no settings');
    global.saveGlobalConfig();
    await answer('first everything that is stored has to be read');
    // The refusal was for one request, so this second read succeeds and the page may be changed
    // and saved.
    press('Try again', PAGE);
    await idle();
    global.changeLogonKey();
    expect($('[name=logonKey]').val()).toMatch(/^[\w+=]{16}$/);
    // First a host is entered, then it is emptied, so that the mail settings are cleared after
    // having been there.
    for (const host of ['mail', '']) {
      global.onEmailClickButton();
      type('host', host, '#editEmail');
      press('OK', $('dialog[open]').last());
    }
    call('dialog', $(PAGE), 'close');
    await answer('is not saved', 'Keep editing');
    press('Save', PAGE);
    await until(() => !$(PAGE).length);
    // The null has to go out as such: a member that is merely left out would not match here, and
    // would not tell the server of a change.
    expect(await data()).toMatchObject({ email: null });
  });

  it.each([false, true])('what was changed and saved can be changed back, also when that save got no answer (%s)', async (lose) => {
    await open('log', log.loadLogConfig);
    const save = async (level: string): Promise<void> => {
      call('combobox', $('#formLog [textboxname=level]'), 'setValue', level);
      press('Save', '#formLog + .admin-steps');
      // With a lost answer the message ends the waiting, otherwise the level in the last request
      // does.
      await until(async () => messages() || (await data()).level === level);
      await idle();
    };
    if (lose) await tell('next', { match: 'mode=save', lose });
    await save('errors');
    if (lose) await answer('may have been saved');
    // 'all' is the level the page started with. Compared with what was first read, it would look
    // unchanged and not be sent, so the page has to compare with what was saved last.
    await save('all');
    expect([await data(), messages()]).toEqual([{ level: 'all' }, '']);
  });
});

describe('column definitions', () => {
  const grid = (): JQuery => call('datagrid', $('#gridColdef'), 'getPanel');
  async function define(table: string): Promise<void> {
    press('Add', $(`${PAGE} .datagrid-toolbar`).first());
    await idle();
    const cells = $('#gridTable td').get();
    // The whole text of the cell has to be equal, unlike in choose().
    cells.find((cell) => cell.textContent === table)?.click();
    press('OK', $('dialog[open]').last());
    await until(() => grid().find('tbody tr').length > 1);
    await idle();
  }

  it('a table that is listed is selected again; typed captions go only after a question', async () => {
    await open('coldefs');
    await define('Region');
    await define('ORDERS');
    // Region is listed already, so this selects its node and adds no second one.
    await define('Region');
    expect(nodes().sort()).toEqual(['ORDERS', 'Region']);
    typeInto(grid().find('table').last(), 0, 0, 'Where');
    choose('ORDERS');
    await answer('is not saved', 'Keep editing');
    press('Save', PAGE);
    expect(await datas('save')).toMatchObject([{ table: 'coldef', inserted: [], updated: [{ CAPTION: 'Where' }], deleted: [] }]);
    // Nothing has changed since the last save, so this press sends nothing and the change of table
    // after it asks nothing; the count below stays 1.
    press('Save', PAGE);
    choose('ORDERS');
    await idle();
    expect([(await sent('save')).length, messages()]).toEqual([1, '']);
    press('Delete', $(`${PAGE} .datagrid-toolbar`).first());
    await answer('Confirm to Delete ORDERS ?', 'Delete');
    await until(() => nodes().join() === 'Region' && !grid().find('tbody tr').length);
  });

  it('a caption that was saved can be changed back', async () => {
    await open('coldefs');
    await define('Region');
    // The second round types the caption the column had at first. It goes out only if the page has
    // taken 'Where' as the new stored state.
    for (const caption of ['Where', 'RegionID']) {
      typeInto(grid().find('table').last(), 0, 0, caption);
      press('Save', PAGE);
      // Asks the database itself, since the cell shows the typed caption whether it was stored or
      // not.
      await until(
        async () => (await tell<Record<string, unknown>[]>('query', { sql: 'SELECT CAPTION FROM COLDEF' }))[0].CAPTION === caption,
      );
      await idle();
    }
  });

  withKeys('a column that gets another place by its save keeps the keyboard', async () => {
    await open('coldefs');
    await define('ORDERS');
    const [{ FIELD_NAME }] = call('datagrid', $('#gridColdef'), 'getRows');
    // The value moves the first row to the end once it is saved and the grid is read again.
    typeInto(grid().find('table').last(), 0, 4, '99');
    press('Save', PAGE);
    await until(() => call('datagrid', $('#gridColdef'), 'getRows').at(-1)?.FIELD_NAME === FIELD_NAME);
    await idle();
    // F2 opens the cell that has the keyboard. No click comes before it, so the focus must have
    // gone along with the row.
    await userEvent.keyboard('{F2}');
    await until(() => document.activeElement?.matches('input'));
    // A column that was just defined has its own name as caption, which shows that this is the row
    // that moved.
    expect(call('datagrid', $('#gridColdef'), 'getRow')).toMatchObject({ CAPTION: FIELD_NAME });
  });
});

describe('fonts', () => {
  const fonts = (id: string): string[] => call('datagrid', $(id), 'getRows').map(({ text }) => `${text}`);
  const tick = (id: string, name: string): void => call('datagrid', $(id), 'checkRow', fonts(id).indexOf(name));

  it('the list changes by what is ticked, and only when it is known', async () => {
    await open('fonts');
    const all = fonts('#gridFont');
    tick('#gridFont', all[0]);
    press('Delete', PAGE);
    await answer(`Confirm to Delete Font : ${all[0]} ?`, 'Delete');
    await until(() => fonts('#gridFont').length === all.length - 1);
    press('Add', PAGE);
    for (const name of all.slice(0, 2)) tick('#gridSystemFont', name);
    // After the deletion the list begins with all[1] and all[2]; the other administrator cuts it
    // down to these two while the dialog has all[0] and all[1] ticked.
    await elsewhere('font', { datas: call('datagrid', $('#gridFont'), 'getRows').slice(0, 2) });
    press('OK', $('dialog[open]').last());
    // all[1] is there already and is not doubled, all[0] is added at the end, and what the other
    // administrator removed stays away.
    await until(() => fonts('#gridFont').join() === [all[1], all[2], all[0]].join());
    await refuse('get', 'no fonts');
    press('Reset', PAGE);
    await answer('Confirm to Reset', 'Reset');
    await answer('no fonts');
    press('Add', PAGE);
    tick('#gridSystemFont', fonts('#gridSystemFont').at(-1) ?? '');
    press('OK', $('dialog[open]').last());
    await answer('first everything that is stored has to be read');
    // The three are the deletion, the save from elsewhere and the first adding. After the failed
    // reset the list is unknown, so the last OK sent none.
    expect((await sent('save')).length).toBe(3);
  });
});

it('a refused release of locks is told, and messages are searched only after a question', async () => {
  await open('locks');
  await tell('lock', { user: 'anna', remoteName: 'sOrders.ORDERS', row: { ORDER_NO: 24001 } });
  press('Refresh', $(`${PAGE} .datagrid-toolbar`));
  await until(() => call('datagrid', $('#gridRecordLock'), 'getRows').length === 1);
  call('datagrid', $('#gridRecordLock'), 'checkAll');
  await refuse('release');
  press('Release', PAGE);
  await answer('refused');
  // Nothing is ticked again: the refusal has left the ticks, and the same press now gets through.
  press('Release', PAGE);
  await until(() => !call('datagrid', $('#gridRecordLock'), 'getRows').length);

  await open('messages');
  const grid = call('datagrid', $('#gridMessage'), 'getPanel');
  typeInto(grid, 0, 1, 'Other words');
  const search = grid.find<HTMLInputElement>('.field-searchbox input')[0];
  search.value = 'paused';
  search.dispatchEvent(new Event('input', { bubbles: true }));
  search.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await answer('is not saved', 'Keep editing');
  const [{ MESSAGEID }, ...others] = call('datagrid', $('#gridMessage'), 'getRows');
  // Reads from the server, past the grid, so that typed words are not taken for stored ones.
  const stored = async () => {
    await idle();
    const all = await new Promise<Record<string, unknown>[]>((done) => ask({ type: 'message', mode: 'load' }, { json: true, done }));
    return all.find((one) => one.MESSAGEID === MESSAGEID);
  };
  // Changes one text of the message whose other text is being edited in the page, which still
  // shows the old SIM.
  await elsewhere('message', { datas: [{ ...(await stored()), SIM: '别的' }] });
  await tell('next', { match: 'mode=save', lose: true });
  press('Save', PAGE);
  await answer('may have been saved');
  expect(await stored()).toMatchObject({ ENG: 'Other words', SIM: '别的' });
  typeInto(grid, 0, 1, 'Words');
  press('Save', PAGE);
  await until(async () => (await stored())?.ENG === 'Words');
  expect(await stored()).toMatchObject({ SIM: '别的' });
  typeInto(grid, 0, 1, 'Page by page');
  // The read that goes with the save gets one page of two, without the message in question. The
  // save still has to keep the SIM that is stored and not fall back to the one in the grid.
  await tell('next', { match: 'type=message&mode=load', text: JSON.stringify({ rows: others.slice(0, 1), total: 2 }) });
  press('Save', PAGE);
  await until(async () => (await stored())?.ENG === 'Page by page');
  expect(await stored()).toMatchObject({ SIM: '别的' });
});

it.each([
  ['its own name, whatever the server calls that', 'second', '别的'],
  ['the texts of the list where nothing tells which one it is', 'first', 'other'],
])('a message is stored with %s', async (_what, name, SIM) => {
  // In the second case both messages have the CODE 'first', so that nothing tells them apart.
  const all = ['first', name].map((CODE, i) => ({ CODE, ENG: 'Text', SIM: ['one', 'other'][i] }));
  await open('messages');
  // The grid gets a copy, because typing into it must not change `all`, from which the server's
  // answer is made.
  call('datagrid', $('#gridMessage'), 'loadData', structuredClone(all));
  typeInto(call('datagrid', $('#gridMessage'), 'getPanel'), 1, 1, 'Words');
  await tell('next', { match: 'type=message&mode=load', text: JSON.stringify([all[0], { ...all[1], SIM: '别的' }]) });
  press('Save', PAGE);
  await until(async () => (await sent('save')).length);
  // With the code 'second' the server's record is found and its SIM is sent. With two records
  // called 'first' none can be picked, so 'other' from the list goes out.
  expect(await datas('save')).toEqual([{ CODE: name, ENG: 'Words', SIM }]);
});

it('cells show what the server says as text', () => {
  // Known numbers get a name, an unknown one such as 5 stays as it is, and markup is escaped.
  const styles = ['0', '4', '5', '', '<b>'].map(log.formatLogStyle);
  expect(styles).toEqual(['System', 'Email', '5', '', '&lt;b&gt;']);
  // Just the first T gives way to a space; the one at the end stays.
  expect([log.formatDatetime('2026-01-02T03:04T'), log.formatDatetime(undefined)]).toEqual(['2026-01-02 03:04T', '']);
  // The value would close its attribute and open an img element if it were put into the markup as
  // it is.
  const [sample] = $(font.formatFont('<i>A</i>', { value: 'Arial"><img src=x>', text: '"A"' })).get();
  expect([sample.outerHTML.includes('<img'), sample.textContent, sample.title]).toEqual([false, '<i>A</i>', '"A"']);
});
