// Changes that wait on the device, over the development server: what happens when answers get lost, the server refuses, or others were faster.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { answered, tell } from '../../../test/support/tell';
import { noteLogon } from '../../data/reader';
import type { Row } from '../../data/records';
import { seeAnswer } from '../../data/unanswered';
import { forgetUser } from '../../data/user';
import * as pageKit from '../../kit/mobile';
import { openStore } from '../../platform/phone/records';
import '../control/enabling';
import '../pages/helpers';
import './cache';
import { setKit } from '../control/kit';
import { call, controlNamed, start } from '../control/registry';
import '../form';
import '../grid';
import { type Asked, findAnswer, keepAnswer } from './answers';
import { type Entry, join } from './entries';
import { noteOfflineLogon } from './offlineLogon';
import { changeWaiting, readWaiting, waiting } from './store';

// The kit is handed over once, before a test builds a page. The helpers and tests below then drive
// the same kit through pageKit.
setKit(pageKit);

/**
 * The count starts at 1 and goes up by 1: below a master without rows two visits get '1' and '2',
 * below one with twelve they get '13' and '14'.
 */
const COUNTS = ',autoSeq:[{startValue:1,step:1}]';
/** The remark of a visit is counted below its master, the number of a region by the server. */
const MORE: Record<string, string> = {
  REMARK: COUNTS,
  City: ",validate:{type:'remote'}",
  ContactName: ",defaultValue:{type:'remote',value:['currentUser']}",
  ContactTitle: ",validate:{type:'remote',value:['checkCity']}",
  RegionID: `${COUNTS},validate:{required:true},remoteName:'sBasic.Region',tableName:'Region'`,
};
/**
 * The texts in MORE begin with a comma because they continue the option list after `field`. They
 * hold single quotes, since a double quote would end the attribute. A name that is not in MORE
 * adds nothing.
 */
const field = (name: string): string => `<input id="${name}" tarnic-options="field:'${name}'${MORE[name] ?? ''}">`;
/**
 * The div around the table matters: cacheIdOf() goes two levels up, from table to div to page, and
 * the id found there becomes part of a change's place. With `cacheMode` 'all' keeps() is true as
 * long as somebody is logged on.
 */
const grid = (id: string, options: string, column: string): string =>
  `<div><table id="${id}" class="tarn-datagrid" tarnic-options="cacheMode:'all',toolItemObjectID:'#tools',${options}"><thead><tr>
   <th tarnic-options="field:'${column}'">${column}</th></tr></thead></table></div>`;
const form = (id: string, table: string, fields: string[]): string =>
  `<div class="tarn-form" id="${id}" tarnic-options="remoteName:'sBasic.${table}',tableName:'${table}',onApply:ownStep">${fields.map(field).join('')}</div>`;
/** What the page makes of a row. */
let ownStep = (_row: Row): unknown => undefined;
// The forms name `ownStep` in their options, so it has to stand on window. The wrapper looks the
// variable up at each call, which lets a test exchange it after the page has been built. A test
// that does so puts the empty step back itself.
Object.assign(window, { ownStep: (row: Row) => ownStep(row) });

/**
 * A grid here has one column, so the texts of the cells are the rows from top to bottom, and
 * `rows()[3]` is the fourth row.
 */
const rows = (id = 'customers'): string[] =>
  $(`#${id}Rows td[field]`)
    .get()
    .map(({ textContent }) => textContent);
/**
 * A check may be asynchronous, and 0 or '' counts as not yet, so `until(saves)` waits for the
 * first save. The source of the check is the message, which tells after a timeout what was waited
 * for.
 */
const until = (check: () => unknown): Promise<void> => vi.waitFor(async () => expect(await check(), `${check}`).toBeTruthy());

/** Customers with their visits, as a page brings them. */
async function show(): Promise<void> {
  // The waiting changes are read before the grids are built. That makes a second show() act as a
  // restart: the markup is new, the entries come from the device.
  await readWaiting();
  // The list has pages of three rows, and withWaiting() puts new rows at the end of the first one,
  // so a new customer stands at index 3. The visits stand inside the customer's page and name the
  // list as their parent: the customer that is opened becomes the master of a visit.
  document.body.innerHTML = `<div id="tools" hidden><a class="grid-insert"></a><a class="grid-refresh"></a><a class="grid-offlineSend"></a></div>
    <div data-role="page" id="customers">${grid('customersRows', "remoteName:'sBasic.Customers',tableName:'Customers',pageSize:3,editPage:'#customer'", 'Phone')}</div>
    <div data-role="page" id="customer">${form('customerForm', 'Customers', ['CustomerID', 'CompanyName', 'City', 'Phone'])}
      ${grid('visitsRows', "remoteName:'sBasic.CUSTOMER_VISITS',tableName:'CUSTOMER_VISITS',parentObjectID:'#customers',editPage:'#visit'", 'MACHINE')}</div>
    <div data-role="page" id="visit">${form('visitForm', 'CUSTOMER_VISITS', ['MACHINE', 'PLANNED_AT', 'REMARK'])}</div>`;
  pageKit.changePage('#customers');
  start('datagrid', $('#customersRows'));
  // Tests address rows by index right after this, so all three have to be there.
  await until(() => rows().length > 2);
}

/** Without a network, and on a weak line, no server answers at the site's address. */
function network(isThere: boolean, isWeak = false): void {
  // On a weak line navigator.onLine and the stored state both stay true, and requests go where
  // nothing answers. isOffline() is then false, and it takes noteSilence() to make isOutOfReach()
  // true. Without a network the stored 'false' does that at once.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isThere);
  Object.assign(window, { webSiteUrl: isThere && !isWeak ? window.location.origin : 'http://127.0.0.1:9' });
  localStorage.setItem('onLineState', `${isThere}`);
}
/**
 * The badge is empty when nothing waits. It counts records rather than edits: a customer edited
 * twice and one visit make '2'.
 */
const badge = (): string => $('#customers .ui-li-count1').text();

async function confirmForm(id: string, values: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(values)) $(`#${id} #${name}`).val(value);
  // The entries are compared as text, not by number, because a second edit of a record merges into
  // its entry and leaves the length as it was. The wait ends when waiting() changes, so this
  // helper does not suit a save that passes it by; enter() is for those.
  const before = JSON.stringify(waiting());
  $(`#${id} .form-ok`)[0].click();
  await until(() => before !== JSON.stringify(waiting()));
}

async function edit(at: number, Phone: string): Promise<void> {
  call('datagrid', $('#customersRows'), 'editRow', at);
  await confirmForm('customerForm', { Phone });
}

async function addVisit(MACHINE: string, at = 0): Promise<void> {
  call('datagrid', $('#customersRows'), 'editRow', at);
  // A visit takes its master from the customer that is open, so insertRow has to wait until that
  // page offers new visits. REMARK is left out, since the page counts it.
  await until(() => $('#customer .grid-insert').is(':visible'));
  call('datagrid', $('#visitsRows'), 'insertRow');
  await confirmForm('visitForm', { MACHINE, PLANNED_AT: '2026-12-28T10:00' });
}

/**
 * SQL runs on the server past the pages. The tests use it to act as a colleague and to see what
 * has really been stored.
 */
const query = <T = Row>(sql: string, values: unknown[] = []): Promise<T[]> => tell('query', { sql, values });
/**
 * The order and number are those of the list's first page, so `phones()[at]` belongs to the row
 * that `edit(at)` has changed.
 */
const phones = async (): Promise<unknown[]> =>
  (await query('SELECT Phone FROM Customers ORDER BY CustomerID LIMIT 3')).map(({ Phone }) => Phone);
/**
 * The pages call the source CUSTOMER_VISITS, the table behind it is VISITS. A visit that was
 * stored twice would appear here twice.
 */
const machines = async (): Promise<unknown[]> =>
  (await query("SELECT MACHINE FROM VISITS WHERE MACHINE LIKE 'NEW%'")).map(({ MACHINE }) => MACHINE);
/**
 * A save counts as soon as its request has arrived, even while it is held back or when its answer
 * gets lost. The number therefore shows repeated sending that the stored rows would not reveal.
 */
const saves = async (): Promise<number> =>
  (await tell<{ fields: [string, string][] }[]>('log')).filter(({ fields }) => fields.some(([, value]) => value === 'update')).length;

/** The server's check of a city. */
const check = vi.fn((_set: JQuery, _value: string) => true);
// The check is put in when the file loads and passes unless told otherwise; a test turns down a
// single call with mockReturnValueOnce.
Object.assign(controlNamed('validate')?.methods ?? {}, { remote: check });

/**
 * Questions and alerts are collected in the order they come, so an empty list means that neither
 * has appeared.
 */
const asked: string[] = [];
/**
 * One answer is taken from the front for each question. When none is left the answer is no, and a
 * refused change stays.
 */
const answers: boolean[] = [];
/** One tap, with a network. */
async function send(): Promise<void> {
  // The network comes back here, so whatever is to go wrong while sending must be arranged with
  // `tell('next', …)` before this is called.
  network(true);
  await (call('datagrid', $('#customersRows'), 'offlineSend') as Promise<void>);
}

beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  // What another test, or another try, has stored is gone.
  const tables = { Customers: 'CustomerID', CUSTOMER_VISITS: 'VISIT_NO' };
  for (const [name, keys] of Object.entries(tables)) seeAnswer(`sBasic.${name}`, {}, { keys, rows: [], total: 0 });
  for (const [name, value] of Object.entries({ userID: 'Demo', database: 'DW_CRUD', solution: 'SOLUTION1' }))
    localStorage.setItem(name, value);
  noteLogon();
  // With the same phone everywhere, any other value in a result was written by the test itself.
  await query("UPDATE Customers SET Phone = 'old'");
  await changeWaiting(() => []);
  asked.length = 0;
  answers.length = 0;
  vi.spyOn(window, 'confirm').mockImplementation((text = '') => {
    asked.push(text);
    return answers.shift() ?? false;
  });
  vi.spyOn(window, 'alert').mockImplementation((text) => void asked.push(`${text}`));
  // The first rows are read with a network, so that there is something kept on the device when a
  // test takes the network away.
  network(true);
  await show();
});
// Clearing localStorage does not touch IndexedDB, where the waiting changes are stored; beforeEach
// empties those.
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
  document.body.textContent = '';
});

it('changes wait, are shown at once and after a restart, and go out once with one tap', async () => {
  // The first customer is opened while there is a network, so that its visits can be had later
  // without one.
  call('datagrid', $('#customersRows'), 'editRow', 0);
  await until(() => $('#customer .grid-insert').length);
  network(false);
  await edit(1, '111');
  // This joins the entry of '111': merge() takes the new phone but keeps 'old' in `from`, so the
  // server's value is later compared with what stood there before both edits. Together with the
  // visit two entries wait, not three.
  await edit(1, '222');
  await addVisit('NEW1');
  expect([rows(), rows('visits').pop(), badge(), await saves()]).toEqual([['old', '222', 'old'], 'NEW1', '2', 0]);
  await show();
  // The badge says 2, the stored number 1. The number is stored by place, and the visit's place is
  // the page 'customer', where its grid stands, not 'customers'.
  expect([rows(), badge(), localStorage.getItem(`${window.location.pathname.split('/').pop()}customerschangedDataCount`)]).toEqual([
    ['old', '222', 'old'],
    '2',
    '1',
  ]);
  await send();
  expect([await phones(), await machines(), await saves(), waiting(), asked]).toEqual([['old', '222', 'old'], ['NEW1'], 2, [], []]);
  await until(() => !badge());
  // Nothing waits any more, so a second tap must leave the count of saves at 2.
  await send();
  expect(await saves()).toBe(2);
});

describe('a server that does the work and cuts the connection', () => {
  it('ends the sending, and gets nothing twice', async () => {
    network(false);
    await addVisit('NEW1');
    await edit(0, '111');
    // The visit was entered first and goes out first. It gets stored, but as its answer is lost
    // the sending ends, and both entries still wait.
    await tell('next', { match: 'mode=update', lose: true });
    await send();
    expect([asked, waiting().length, await machines()]).toEqual([['Always offline'], 2, ['NEW1']]);
    // The visit is recognised on the server and not sent again, so this loss hits the edit of the
    // customer. The third tap finds '111' there already. Three taps thus make two saves.
    await tell('next', { match: 'mode=update', lose: true });
    await send();
    await send();
    expect([await machines(), await phones(), waiting(), await saves()]).toEqual([['NEW1'], ['111', 'old', 'old'], [], 2]);
  });

  it('gives way to who has changed the record since', async () => {
    network(false);
    await edit(0, '111');
    await tell('next', { match: 'mode=update', lose: true });
    await send();
    // The lost request left a mark with 'old' as the value before and '111' as the value sent.
    // 'newer' is neither of them, so somebody else must have written it, and the user is told
    // before anything is overwritten.
    await query("UPDATE Customers SET Phone = 'newer'");
    await send();
    expect([await phones(), waiting().length, asked[1]]).toEqual([
      ['newer', 'newer', 'newer'],
      1,
      expect.stringContaining('Somebody else'),
    ]);
    // The user knows of 'newer' by now, so the same change goes over it.
    await send();
    expect([(await phones())[0], waiting()]).toEqual(['111', []]);
  });
});

it('a refusal between two that pass is told, stays until it is given up, and stops none', async () => {
  network(false);
  for (const at of [0, 1, 2]) await edit(at, `${at}`);
  // The match fits the second change alone. It is refused twice because the entry stays after the
  // first tap and is sent again with the second, where the answer yes gives it up. The third
  // change has to pass in spite of it.
  await tell('next', { match: '"Phone":"1"', title: 'Credit & limit', times: 2 });
  await send();
  expect([await phones(), waiting().length]).toEqual([['0', 'old', '2'], 1]);
  expect(asked).toEqual([expect.stringMatching(/^第2筆資料更新失敗，是否放棄此筆異動？\n.*\nCredit & limit$/)]);
  await until(() => badge() === '1');
  answers.push(true);
  await send();
  expect([asked.length, waiting(), (await phones())[1]]).toEqual([2, [], 'old']);
});

it('what belongs to a new record that was refused waits with it, without a question of its own', async () => {
  network(false);
  call('datagrid', $('#customersRows'), 'insertRow');
  await confirmForm('customerForm', { CustomerID: 'ZZZZZ', CompanyName: 'New', Phone: '333' });
  await until(() => rows()[3] === '333');
  await addVisit('NEW1', 3);
  await until(() => rows('visits').join() === 'NEW1');
  expect($('.ui-popup-active').text()).toBe('');
  await tell('next', { match: '"Phone":"333"', title: 'Credit limit' });
  await send();
  expect([asked.length, waiting().length, await machines()]).toEqual([1, 2, []]);
  // The refusal was meant for one request, so now the customer is stored. The visit names the
  // customer's entry as its master; replace() takes that name away once the customer is stored,
  // and the visit can follow.
  await send();
  expect([asked.length, waiting(), await machines()]).toEqual([1, [], ['NEW1']]);
});

it('what another window has sent meanwhile is seen when the user comes back to this one', async () => {
  network(false);
  await edit(0, '111');
  expect(badge()).toBe('1');
  // This writes to the store past changeWaiting(), as another window would. waiting() still has
  // the entry until this window becomes visible and reads the store again.
  await (await openStore<Entry[]>('changes')).put('waiting', []);
  document.dispatchEvent(new Event('visibilitychange'));
  await until(() => !badge() && !waiting().length);
});

it('a full store gives up its oldest answers, and leaves room for who logs on next', () => {
  const asked = (page: number): Asked => ({ id: 'p', remoteName: 'sBasic.Customers', tableName: 'Customers', page });
  // The clock shows the number of the page, which makes page 1 the oldest. Twelve answers of
  // 900000 characters are more than browsers commonly grant localStorage, so early ones have to go
  // while page 12 stays.
  const now = vi.spyOn(Date, 'now');
  for (let page = 1; page <= 12; page++) {
    now.mockReturnValue(page);
    keepAnswer(asked(page), { answer: { rows: [{ Remark: 'x'.repeat(900000) }] } });
  }
  expect([1, 12].map((page) => !!findAnswer(asked(page)))).toEqual([false, true]);
  // setItem throws when there is no room, so this line fails the test if the answers have filled
  // the store to the brim.
  localStorage.setItem('userID', 'x'.repeat(10000));
});

it('only the changed fields go over what a colleague has changed meanwhile; a record that has gone is a refusal', async () => {
  network(false);
  await edit(0, '111');
  await edit(1, '222');
  await query("UPDATE Customers SET CompanyName = 'Newer'");
  // The second customer is deleted, so the change to '222' has no record to go to. It must not
  // create one, and it stays as a refused entry. The first customer's edit has Phone as its one
  // field and leaves 'Newer' alone.
  await query('DELETE FROM Customers WHERE CustomerID = (SELECT CustomerID FROM Customers ORDER BY CustomerID LIMIT 1 OFFSET 1)');
  await send();
  const [first] = await query('SELECT CompanyName, Phone FROM Customers ORDER BY CustomerID LIMIT 1');
  expect([first, asked, waiting().length]).toEqual([
    { CompanyName: 'Newer', Phone: '111' },
    [expect.stringContaining('The record has been deleted.')],
    1,
  ]);
});

it('an edit that was made without a network goes over a newer one only when its user has been told', async () => {
  network(false);
  await edit(0, '111');
  await edit(0, '222');
  // No request has gone out yet, so there is no mark. The server's value is compared with `from`,
  // which is still 'old' after two edits, and the difference is told.
  await query("UPDATE Customers SET Phone = 'newer'");
  await send();
  const news = 'Somebody else has changed the record.\nPhone: newer';
  expect([(await phones())[0], waiting().length, asked]).toEqual(['newer', 1, [expect.stringContaining(news)]]);
  await send();
  expect([(await phones())[0], waiting()]).toEqual(['222', []]);
});

it('a record that was deleted without a network goes with what others have entered since only when its user has been told', async () => {
  // 'AAAAA' sorts before the customers that exist, which makes it row 0 after the next read.
  await query("INSERT INTO Customers (CustomerID, Phone) VALUES ('AAAAA', 'old')");
  await read();
  network(false);
  call('datagrid', $('#customersRows'), 'deleteRow', 0);
  $('.popup-ok')[0].click();
  await until(() => badge() === '1');
  // For a deletion `from` holds the whole record, not just edited fields. A remark that appears in
  // neither the list nor the form is therefore enough to ask the user first.
  await query("UPDATE Customers SET Remark = 'Pays late'");
  await send();
  const news = 'Somebody else has changed the record.\nRemark: Pays late';
  expect([await stored("CustomerID = 'AAAAA'"), asked]).toEqual([[expect.anything()], [expect.stringContaining(news)]]);
  // The remark changes once more between the taps, yet the deletion goes through without a second
  // question: `asked` stays at one.
  await query("UPDATE Customers SET Remark = 'Pays'");
  await send();
  expect([await stored("CustomerID = 'AAAAA'"), waiting(), asked.length]).toEqual([[], [], 1]);
});

it('what the page has made of an edit is made anew of what others have changed since, up to the moment when it goes out', async () => {
  ownStep = (row) => void Object.assign(row, { Address: `${row.City}, ${row.Phone}` });
  network(false);
  await edit(0, '111');
  const move = (City: string): Promise<unknown> => query(`UPDATE Customers SET City = '${City}', Address = '${City}, old'`);
  await move('Kiel');
  await tell('next', { match: 'mode=update', hold: true });
  const sending = send();
  await until(async () => (await saves()) === 1);
  // The request that is held was made of 'Kiel'. It must not store an address that no longer fits
  // the city, so the row is made again of 'Bonn' and sent a second time. Address is the page's
  // work and not the user's, so nobody is asked.
  await move('Bonn');
  await tell('release');
  await sending;
  const [first] = await query('SELECT City, Phone, Address FROM Customers ORDER BY CustomerID LIMIT 1');
  expect([first, waiting(), asked, await saves()]).toEqual([{ City: 'Bonn', Phone: '111', Address: 'Bonn, 111' }, [], [], 2]);

  // A colleague has done the same.
  network(false);
  await edit(0, '222');
  // All three values are what the entry would have stored. It is dropped without a request, and
  // the saves stay at 2.
  await query("UPDATE Customers SET City = 'Ulm', Phone = '222', Address = 'Ulm, 222'");
  await send();
  ownStep = () => undefined;
  expect([waiting(), asked, await saves()]).toEqual([[], [], 2]);
});

it('what the page counts of details that could not be read is stored when they can be read, and not before', async () => {
  await query('INSERT INTO VISITS (VISIT_NO, CUSTOMER_ID) VALUES (950, (SELECT MIN(CustomerID) FROM Customers))');
  const [{ N }] = await query('SELECT COUNT(*) N FROM VISITS WHERE CUSTOMER_ID = (SELECT MIN(CustomerID) FROM Customers)');
  ownStep = (row) => void Object.assign(row, { Address: `${call('datagrid', $('#visitsRows'), 'getData')?.length} visits` });
  await tell('next', { match: 'CUSTOMER_VISITS', title: 'Busy', times: 2 });
  call('datagrid', $('#customersRows'), 'editRow', 0);
  // The visits fail to load twice: once when the customer is opened, which needs no press, and
  // once more at OK. A count of unread visits must not be stored, so there is no save until the
  // third try.
  for (const press of [() => undefined, () => enter({ Phone: '111' })]) {
    press();
    await until(() => message().includes('Busy'));
    pageKit.closePopup($('.ui-popup-active')[0]);
  }
  expect(await saves()).toBe(0);
  enter({});
  await until(saves);
  ownStep = () => undefined;
  expect(await query('SELECT Phone, Address FROM Customers ORDER BY CustomerID LIMIT 1')).toEqual([
    { Phone: '111', Address: `${N} visits` },
  ]);
});

describe('what the page counts of details', () => {
  const visits = (): number => (call('datagrid', $('#visitsRows'), 'getData') as Row[]).length;
  const insert = (id: number, customer: string): Promise<unknown> =>
    query('INSERT INTO VISITS (VISIT_NO, CUSTOMER_ID) VALUES (?, ?)', [id, customer]);
  const counted = async (): Promise<unknown> => (await query('SELECT Address FROM Customers ORDER BY CustomerID LIMIT 1'))[0].Address;
  const customers = async (): Promise<string[]> =>
    (await query('SELECT CustomerID FROM Customers ORDER BY CustomerID LIMIT 2')).map(({ CustomerID }) => `${CustomerID}`);
  beforeEach(async () => {
    await query('DELETE FROM VISITS');
    // The first customer gets visit 950, the second 951 and 952. The number of visits on screen
    // thus tells whose they are, which opens() relies on when it waits for `at + 1` rows.
    for (const [at, id] of (await customers()).entries()) for (let more = 0; more <= at; more++) await insert(950 + at + more, id);
    ownStep = (row) => void Object.assign(row, { Address: `${visits()} visits` });
  });
  afterEach(() => {
    ownStep = () => undefined;
  });
  const opens = async (at: number): Promise<void> => {
    call('datagrid', $('#customersRows'), 'editRow', at);
    await until(() => rows('visits').length === at + 1);
  };

  it('has what others have entered since the record was opened, and waits until that can be read', async () => {
    await opens(0);
    // The page still shows one visit when OK is pressed. The visits have to be read again for the
    // address to say '2 visits', and as that read fails first, the save has to wait.
    await insert(960, (await customers())[0]);
    await tell('next', { match: 'CUSTOMER_VISITS', title: 'Busy' });
    enter({ Phone: '111' });
    await until(() => message().includes('Busy'));
    pageKit.closePopup($('.ui-popup-active')[0]);
    expect(await saves()).toBe(0);
    enter({});
    await until(async () => (await counted()) === '2 visits');
  });

  it.each([
    ['others are on screen', () => opens(1)],
    ['none are', show],
  ])('stays as it was without a network when somebody else has changed the record and %s', async (_, meanwhile) => {
    // Both customers are opened with a network, so that the visits of both are kept and can be
    // shown without one.
    await opens(1);
    await opens(0);
    network(false);
    await edit(0, '111');
    await meanwhile();
    // A changed city would have the row made anew, but the visits on screen are now another
    // customer's two or none at all. Counting them would store '2 visits' or '0 visits', so the '1
    // visits' of the edit has to stay.
    await query("UPDATE Customers SET City = 'Bonn'");
    await send();
    expect([await counted(), (await phones())[0], asked]).toEqual(['1 visits', '111', []]);
  });
});

it('a list without a button that sends brings one as long as something waits', async () => {
  $('#tools .grid-offlineSend').remove();
  await read();
  const [button] = $('#customers .grid-offlineSend');
  // The list's own button is in the markup before anything waits, but hidden.
  expect($(button).is(':visible')).toBe(false);
  network(false);
  await edit(0, '111');
  await until(() => badge() === '1');
  network(true);
  $('#customers .grid-offlineSend:visible')[0].click();
  await until(async () => (await phones())[0] === '111');
  await until(() => !$('#customers .grid-offlineSend:visible').length);
});

it('another user, or another database, neither sees nor sends them', async () => {
  const logOn = async (changes: Record<string, string>): Promise<void> => {
    for (const [name, value] of Object.entries(changes)) localStorage.setItem(name, value);
    noteLogon();
    await tell('user', { user: localStorage.userID.toLowerCase() });
  };
  network(false);
  await edit(0, '111');
  const others = [
    async () => {
      noteLogon(['emi', 'DW_CRUD', 'SOLUTION1']); // whom the device doesn't keep
      await tell('user', { user: 'emi' });
    },
    () => logOn({ userID: 'anna' }),
  ];
  for (const other of others) {
    await other();
    await send();
    await until(() => rows()[0] === 'old');
    expect([await saves(), badge()]).toEqual([0, '']);
  }
  // The entry was made by 'Demo' in DW_CRUD. Under another database it is out of sight; once the
  // database is right it is back, though the name is now in capitals.
  await logOn({ userID: 'DEMO', database: 'OTHER' });
  expect(waiting()).toEqual([]);
  await logOn({ database: 'DW_CRUD' });
  await send();
  expect((await phones())[0]).toBe('111');
});

it('with a network a record is saved as one with what waited of it', async () => {
  network(false);
  await edit(0, '111');
  network(true);
  // There is a network, but mustWait() finds the entry of this record, so the new edit joins it.
  // Name and phone then go out in a single save.
  call('datagrid', $('#customersRows'), 'editRow', 0);
  $('#CompanyName').val('Together');
  $('#customerForm .form-ok')[0].click();
  await until(() => !waiting().length);
  expect([await query('SELECT CompanyName, Phone FROM Customers ORDER BY CustomerID LIMIT 1'), await saves()]).toEqual([
    [{ CompanyName: 'Together', Phone: '111' }],
    1,
  ]);
});

it('packets of an older version are taken over', async () => {
  const key = `${window.location.pathname.split('/').pop()}customerschangedData`;
  const [row] = await query('SELECT CustomerID, Phone FROM Customers ORDER BY CustomerID LIMIT 1');
  localStorage.setItem(
    `${key}1`,
    JSON.stringify([{ tableName: 'Customers', inserted: [], deleted: [], updated: [{ ...row, Phone: '777' }] }]),
  );
  localStorage.setItem(`${key}Count`, '1');
  await show();
  await until(() => waiting().length);
  // Once the packet has become an entry its key must be gone, or the next start would take it over
  // again.
  expect(localStorage.getItem(`${key}1`)).toBeNull();
  await send();
  expect([(await phones())[0], waiting()]).toEqual(['777', []]);
});

it('a form whose change the device cannot store stays open and says so', async () => {
  network(false);
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  call('datagrid', $('#customersRows'), 'editRow', 0);
  // confirmForm() would wait in vain here, as waiting() does not change when the store refuses.
  $('#customerForm #Phone').val('111');
  $('#customerForm .form-ok')[0].click();
  await until(() => $('.ui-popup-active p').text() === 'This device could not store the change.');
  expect([pageKit.activePage()?.id, $('#customerForm #Phone').val()]).toEqual(['customer', '111']);
});

const message = (): string => $('.ui-popup-active').text().trim();
const read = async (): Promise<void> => {
  call('datagrid', $('#customersRows'), 'load');
  await until(() => !$('.ui-loading').length);
};
/**
 * OK is pressed without waiting for a result, since it may be a save, a message or an entry. The
 * caller waits for the one it expects.
 */
const enter = (values: Record<string, string>): void => {
  for (const [name, value] of Object.entries(values)) $(`#customerForm #${name}`).val(value);
  $('#customerForm .form-ok')[0].click();
};

it('after a log-off nobody reads what the device has kept, nor changes it in the name of the last user', async () => {
  forgetUser();
  network(false);
  // The rows on screen are removed, so any that appear after the read could only come from what
  // the device has kept.
  $('#customersRows tbody').empty();
  await read();
  expect(rows()).toEqual([]);
  call('datagrid', $('#customersRows'), 'insertRow');
  // Without an owner keeps() is false, so the grid may not let the change wait, and the user is
  // told that it is lost.
  enter(NEW);
  await until(() => message().startsWith('Lost Internet connection!'));
  noteLogon(['demo', 'DW_CRUD', 'SOLUTION1']);
  await readWaiting();
  expect(waiting()).toEqual([]);
});

it('after a log-on without a network nothing is read or stored in the session that the server still has of somebody else', async () => {
  noteOfflineLogon();
  await tell('user', { user: 'anna' });
  // The log starts empty here, so the paths below are those of the read, the edit and the insert.
  // A single kind of request is allowed among them, and it neither reads rows nor saves.
  await tell('log', { clear: true });
  await read();
  call('datagrid', $('#customersRows'), 'editRow', 0);
  enter({ Phone: '111' });
  await until(() => message().includes('relogon'));
  call('datagrid', $('#customersRows'), 'insertRow');
  enter(NEW); // asks whether it is there already, and waits for the answer
  const paths = (await tell<{ path: string }[]>('log')).map(({ path }) => path.replace(/.*\//, ''));
  expect([...new Set(paths)]).toEqual(['SystemHandle.ashx?type=ClientInfo']);

  // The server's session belongs to the right user again, and the same input is stored.
  await tell('user', { user: 'demo' });
  enter(NEW);
  await until(async () => (await stored("CustomerID = 'ZZZZZ'")).length);
});

const NEW = { CustomerID: 'ZZZZZ', CompanyName: 'New', City: 'Ulm', Phone: '333' };
const stored = (sql: string): Promise<Row[]> => query(`SELECT CustomerID, Phone FROM Customers WHERE ${sql}`);

describe('on a weak line', () => {
  it('the second OK keeps a new row, which is there once when something can be read, and checks go on as before', async () => {
    call('datagrid', $('#customersRows'), 'insertRow');
    await tell('next', { match: 'mode=update', lose: true });
    enter({ ...NEW, CustomerID: 'YYYYY' });
    await until(() => /may have been saved/.test(message()));
    network(true, true);
    // Earlier calls are forgotten, so that the expectation below speaks of the second OK alone:
    // keeping a row must not wait for a check that the server cannot answer.
    check.mockClear();
    enter({});
    await until(() => rows()[3] === '333');
    expect(check).not.toHaveBeenCalled();
    // Silence is noted in the page's memory and not in storage, which is why the stored state is
    // still 'true' while a change waits.
    expect([pageKit.activePage()?.id, badge(), localStorage.onLineState]).toEqual(['customers', '1', 'true']);
    network(true);
    await read();
    await until(() => !badge() && rows().join() === 'old,old,old');
    expect([waiting(), await stored("CustomerID = 'YYYYY'")]).toEqual([[], [{ CustomerID: 'YYYYY', Phone: '333' }]]);
    call('datagrid', $('#customersRows'), 'editRow', 0);
    check.mockReturnValueOnce(false);
    enter({ City: 'Xx123 !!' });
    await until(() => message().includes('is not in range'));
    // The one save is the first, whose answer was lost. The kept row was found on the server and
    // not sent again, and the failed check stopped the last edit before it went out.
    expect(await saves()).toBe(1);
  });

  it('what the second OK keeps goes out by itself as soon as an answer comes, and what is refused then waits for its user', async () => {
    // The first round lets the kept change pass, the second has it refused; an empty title stands
    // for no refusal.
    for (const [at, title] of ['', 'Credit limit'].entries()) {
      call('datagrid', $('#customersRows'), 'editRow', at);
      await until(() => !badge());
      await answered(); // one that came later would say that the server can be reached again
      await tell('next', { match: 'mode=update', status: 504 });
      enter({ Phone: '111' });
      await until(() => /may have been saved/.test(message()));
      pageKit.closePopup($('.ui-popup-active')[0]);
      if (title) await tell('next', { match: 'mode=update', title });
      // The stored state is not 'false', so keepChange() marks the entry as eager, and it goes out
      // without a tap. A refusal is then shown as a popup, which is why `asked` stays empty.
      enter({ Phone: '222' });
      await until(async () => (title ? message().includes(title) : (await phones())[at] === '222'));
    }
    await read();
    expect([await phones(), waiting().length, asked]).toEqual([['222', 'old', 'old'], 1, []]);
  });

  it('what may have arrived is taken back when its user has typed the old value again', async () => {
    call('datagrid', $('#customersRows'), 'editRow', 0);
    await tell('next', { match: 'mode=update', lose: true });
    enter({ Phone: '111' });
    await until(() => /may have been saved/.test(message()));
    network(false);
    pageKit.closePopup($('.ui-popup-active')[0]);
    // Compared with the record as it was opened nothing has changed, and keepChange() drops an
    // update without fields. The phone went out unanswered, so it still has to count as changed;
    // otherwise '111' would stay on the server.
    enter({ Phone: 'old' });
    await until(() => badge() === '1');
    expect((await phones())[0]).toBe('111');
    await send();
    expect([(await phones())[0], waiting(), asked]).toEqual(['old', [], []]);
  });

  it('an edit that may have arrived gives way to a newer one, and details of a page that was left fail in silence', async () => {
    call('datagrid', $('#customersRows'), 'editRow', 0);
    await tell('next', { match: 'mode=update', lose: true });
    enter({ Phone: '111' });
    await until(() => /may have been saved/.test(message()));
    network(true, true);
    await query("UPDATE Customers SET Phone = 'newer'");
    pageKit.closePopup($('.ui-popup-active')[0]);
    enter({});
    await until(() => badge() === '1');
    // The second customer is left before its visits have failed to load. By then the error
    // concerns a page that nobody sees, so no message may appear.
    call('datagrid', $('#customersRows'), 'editRow', 1);
    pageKit.changePage('#customers');
    await until(() => !$('.ui-loading').length);
    expect(message()).toBe('');
    await send();
    expect([(await phones())[0], asked]).toEqual(['newer', [expect.stringContaining('Somebody else')]]);
  });
});

it('a number that a colleague has taken while the form was open is counted anew', async () => {
  call('datagrid', $('#customersRows'), 'editRow', 0);
  await until(() => $('#customer .grid-insert').is(':visible'));
  call('datagrid', $('#visitsRows'), 'insertRow');
  $('#visitForm #MACHINE').val('NEW1');
  const number = $('#visitForm #REMARK').val();
  // The colleague takes the very number that the form has shown since it was opened. It has to be
  // counted again at OK, which gives the next one.
  await query('INSERT INTO VISITS (VISIT_NO, CUSTOMER_ID, REMARK) VALUES (950, (SELECT MIN(CustomerID) FROM Customers), ?)', [number]);
  $('#visitForm .form-ok')[0].click();
  await until(async () => (await machines()).length);
  expect(await query("SELECT REMARK FROM VISITS WHERE MACHINE = 'NEW1'")).toEqual([{ REMARK: `${Number(number) + 1}` }]);
});

/** A further list of its own, with the form for its rows. */
async function showMore(table: string, fields: string[]): Promise<void> {
  // The first field is the key, the second the column of the list, so a caller has to name at
  // least two.
  const options = `remoteName:'sBasic.${table}',tableName:'${table}',editPage:'#more'`;
  $(`<div data-role="page" id="all">${grid('allRows', options, fields[1])}</div>
    <div data-role="page" id="more">${form('moreForm', table, fields)}</div>`).appendTo(document.body);
  pageKit.changePage('#all');
  start('datagrid', $('#allRows'));
  await until(() => rows('all').length);
}

it('what only the server can say of a new record is asked when that goes out', async () => {
  const here = window.location.href;
  window.history.replaceState(null, '', '/mobile/customers.html');
  await showMore('Customers', ['CustomerID', 'ContactName', 'ContactTitle']);
  network(false);
  call('datagrid', $('#allRows'), 'insertRow');
  await confirmForm('moreForm', { CustomerID: 'ZZZZZ', ContactTitle: 'B3' });
  await send();
  expect([asked, await saves()]).toEqual([[expect.stringContaining('ContactTitle is not in range')], 0]);
  // The default is asked for before the check refuses the title. The answer stays in the waiting
  // entry, so the list already shows 'demo' although nothing was saved.
  await until(() => rows('all').pop() === 'demo');
  call('datagrid', $('#allRows'), 'editRow', rows('all').length - 1);
  await confirmForm('moreForm', { ContactTitle: 'Owner' });
  await until(() => !waiting().length);
  expect(await query("SELECT ContactName, ContactTitle FROM Customers WHERE CustomerID = 'ZZZZZ'")).toEqual([
    { ContactName: 'demo', ContactTitle: 'Owner' },
  ]);
  window.history.replaceState(null, '', here);
});

it('records that the server numbers get their numbers when they go out', async () => {
  await showMore('Region', ['RegionID', 'RegionDescription']);
  const [{ N }] = await query<{ N: number }>('SELECT MAX(RegionID) AS N FROM Region');
  network(false);
  // Neither row has a number yet, but new rows are known by their entry alone, so the second does
  // not join the first. They get N + 1 and N + 2 in the order they were entered.
  for (const RegionDescription of ['NEW1', 'NEW2']) {
    call('datagrid', $('#allRows'), 'insertRow');
    await confirmForm('moreForm', { RegionDescription });
  }
  await send();
  expect([await query('SELECT * FROM Region WHERE RegionID > ? ORDER BY RegionID', [N]), asked]).toEqual([
    ['NEW1', 'NEW2'].map((RegionDescription, at) => ({ RegionID: N + 1 + at, RegionDescription })),
    [],
  ]);
});

describe('a list of which nothing is kept', () => {
  it('shows each new row at once, and counts all rows of its master', async () => {
    const visits = Array.from({ length: 12 }, (_, at) => `(${900 + at}, (SELECT MIN(CustomerID) FROM Customers), 'OLD', '${at + 1}')`);
    await query(`INSERT INTO VISITS (VISIT_NO, CUSTOMER_ID, MACHINE, REMARK) VALUES ${visits}`);
    network(false);
    // The visits of the second customer have not been read, so the count starts at 1, and the new
    // rows are all that the list can show.
    for (const name of ['NEW1', 'NEW2']) await addVisit(name, 1);
    await until(() => rows('visits').join() === 'NEW1,NEW2');
    expect(waiting().map(({ row }) => `${row.REMARK}`)).toEqual(['1', '2']);
    network(true);
    call('datagrid', $('#customersRows'), 'editRow', 0);
    await until(() => rows('visits').length === 10);
    // The second page shows two of the twelve visits. The next number must still be 13, so what
    // was read of the first page has to count as well.
    call('datagrid', $('#visitsRows'), 'nextPage');
    await until(() => rows('visits').length < 10);
    network(false);
    for (const name of ['NEW3', 'NEW4']) await addVisit(name);
    expect(waiting().map(({ row }) => `${row.REMARK}`)).toEqual(['1', '2', '13', '14']);
    // A colleague was faster.
    await query(
      "INSERT INTO VISITS (VISIT_NO, CUSTOMER_ID, MACHINE, REMARK) VALUES (950, (SELECT MIN(CustomerID) FROM Customers), 'OLD', '13')",
    );
    // 13 is taken by now, so NEW3 moves on to 14, and NEW4, which had 14, to 15.
    await send();
    expect(await query("SELECT REMARK FROM VISITS WHERE MACHINE IN ('NEW3', 'NEW4') ORDER BY MACHINE")).toEqual([
      { REMARK: '14' },
      { REMARK: '15' },
    ]);
  });

  it('is not shown for a search that fails: the rows stay with their condition, and a new one joins them', async () => {
    call('datagrid', $('#customersRows'), 'nextPage');
    await until(() => localStorage.length && rows().length === 3);
    await read();
    network(false);
    // Nothing is kept for this condition, so the search fails. The list has to go back to its
    // former condition, which was none, or rows of one search would stand under another.
    call('datagrid', $('#customersRows'), 'setWhere', "City = 'Ulm'");
    await until(() => /Lost/.test(message()));
    call('datagrid', $('#customersRows'), 'insertRow');
    enter(NEW);
    await until(() => rows()[3] === '333');
    network(true);
    await read();
    expect([rows().length, call('datagrid', $('#customersRows'), 'getWhere')]).toEqual([4, undefined]);
  });
});

it('a new row whose number is taken is not mixed with the one that has it, and can be corrected', async () => {
  network(false);
  // The smallest number is on the first page, which is kept, so isTaken() objects at once. The
  // largest is in no kept answer, and that it is taken comes out when the row is sent.
  const [first, last] = await query('SELECT MIN(CustomerID) ID FROM Customers UNION SELECT MAX(CustomerID) FROM Customers');
  call('datagrid', $('#customersRows'), 'insertRow');
  enter({ ...NEW, CustomerID: `${first.ID}` });
  await until(() => /already exist/.test(message()));
  enter({ CustomerID: `${last.ID}` });
  await until(() => rows()[3] === '333');
  await addVisit('NEW1', 3);
  // The row is found by its entry and not by its number, which really belongs to another customer.
  // That one keeps 'old'.
  await edit(3, '444');
  await send();
  expect([asked, (await stored(`CustomerID = '${last.ID}'`))[0].Phone, await machines()]).toEqual([
    [expect.stringMatching(/already exist in database\nChanges below it, which go with it: 1$/)],
    'old',
    [],
  ]);
  await until(() => rows()[3] === '444');
  call('datagrid', $('#customersRows'), 'editRow', 3);
  expect($('#CustomerID').prop('disabled')).toBe(false);
  // replace() hands the corrected row to the visit as its master, so the visit is stored under
  // 'ZZZZZ' and not under the number entered first.
  enter({ CustomerID: 'ZZZZZ' });
  await until(() => !$('.ui-loading').length && waiting().length < 2);
  await send();
  const [visit] = await query("SELECT CUSTOMER_ID FROM VISITS WHERE MACHINE = 'NEW1'");
  expect([await stored("CustomerID = 'ZZZZZ'"), visit.CUSTOMER_ID]).toEqual([[{ CustomerID: 'ZZZZZ', Phone: '444' }], 'ZZZZZ']);
});

it('who gives up a new row gives up what is below it', async () => {
  network(false);
  call('datagrid', $('#customersRows'), 'insertRow');
  enter(NEW);
  await until(() => rows()[3] === '333');
  await addVisit('NEW1', 3);
  await tell('next', { match: '"Phone":"333"', title: 'Credit limit' });
  // One yes has to be enough: the visit has no master without the customer and goes with it,
  // unasked.
  answers.push(true);
  await send();
  expect([asked.length, waiting()]).toEqual([1, []]);
});

it('what another window changes while its record is sent goes out next', async () => {
  network(false);
  await edit(0, '111');
  await tell('next', { match: '"Phone":"111"', hold: true });
  const sending = send();
  await until(async () => (await saves()) === 1);
  // The change is given without an id, as another window would have it. join() finds the entry by
  // its key and merges, so 'other' is not used, and the entry holds '222' while '111' is still
  // under way.
  await changeWaiting(([{ id, ...change }]) => join([{ id, ...change }], { ...change, row: { ...change.row, Phone: '222' } }, 'other'));
  await tell('release');
  await sending;
  // The answer to '111' must not remove the entry, since that says something else by now.
  expect([(await phones())[0], waiting().length]).toEqual(['111', 1]);
  await send();
  expect([(await phones())[0], waiting()]).toEqual(['222', []]);
});

it('a device that is full when changes are to go out says so, and loses none', async () => {
  network(false);
  await edit(0, '111');
  // The store fails after the edit has been kept. Sending has to write to it before a request
  // leaves, so with the store full nothing may go out, and the entry remains.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await send();
  expect([message(), waiting().length, await saves()]).toEqual(['This device could not store the change.', 1, 0]);
});
