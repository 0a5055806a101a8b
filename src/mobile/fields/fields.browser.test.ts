// The fields of phone pages in a form, against the development server.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { answered, arrived, hold, release, tell } from '../../../test/support/tell';
import { noteLogon } from '../../data/reader';
import type { Row } from '../../data/records';
import * as mobileKit from '../../kit/mobile';
import '../control/enabling';
import '../form';
import { setKit } from '../control/kit';
import { call, start } from '../control/registry';
import './choices';
import './dates';
import './file';
import './flipswitch';
import './refval';
import './upload';

// Imports run before this line, so a control may ask for kit() only inside its methods, as the
// file and date fields do, and not while its module loads.
setKit(mobileKit);

const query = <T = Row>(sql: string): Promise<T[]> => tell('query', { sql });
/**
 * Typed as if an element were there. When nothing matches the result is undefined, and the test
 * breaks at its next use.
 */
const one = <E extends HTMLElement = HTMLInputElement>(selector: string): E => $<E>(selector)[0];
const form = (): HTMLElement => one('#form');
const rowOf = (): Row => call('form', form(), 'getRow') as Row;
/**
 * The text of the chosen entry, not its value, so a test can tell a resolved name from the bare
 * key. It is empty when no entry is chosen.
 */
const shown = (selector: string): string => one<HTMLSelectElement>(selector).selectedOptions[0]?.text ?? '';
/**
 * Writes a logged request as one line: the path, then its fields as "name,value" with spaces
 * between them, because the inner pairs are joined by commas. That is why tests look for
 * "mode,update" or "page,2".
 */
const sentTo = async (part: string): Promise<string[]> => {
  const log = await tell<{ path: string; fields: [string, string][] }[]>('log');
  return log.map(({ path, fields }) => `${path} ${fields.join(' ')}`).filter((line) => line.includes(part));
};

/**
 * Replaces the whole body, so elements kept from an earlier call are detached. The table is the
 * part of the source after the dot: "sOrders.ORDERS" gives "ORDERS".
 */
function show(fields: string, source = 'sOrders.ORDERS'): void {
  document.body.innerHTML = `
    <div data-role="page" id="list"></div>
    <div data-role="page" id="edit"><div class="tarn-form" id="form" tarnic-options="remoteName:'${source}',tableName:'${source.split('.')[1]}'">
      ${fields}</div><div data-role="popup" id="edit_popup"><p></p></div></div>`;
  // The form's page is not shown yet; open() changes to it once the row has been loaded.
  mobileKit.changePage('#list');
}

/**
 * Starts the form, loads the row, shows the page and then reports it as opened, in that order.
 * Calling it again without show() puts another row into the same elements, which is how tests look
 * for answers that belong to a former row.
 */
function open(operation: 'editRow' | 'insertRow' | 'viewRow', row?: Row, keys = ['ORDER_NO']): void {
  start('form', form(), { viewPage: '#list', keys });
  call('form', form(), operation, row);
  mobileKit.changePage('#edit');
  call('form', form(), 'opened');
}

beforeEach(() => tell('reset', { user: 'demo' }));
// Ids such as "who" and "file" are used again by later tests, so no element may be left behind;
// spies on window or console would reach into the next test as well.
afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
});

/**
 * EmployeeID is what a row stores and LastName is what the user sees. The lists built on this
 * share one source, which lets a test check that one request serves several of them.
 */
const employees = "remoteName:'sBasic.Employees',tableName:'Employees',displayMember:'LastName',valueMember:'EmployeeID'";
const customers = "remoteName:'sBasic.Customers',tableName:'Customers',displayMember:'CompanyName',valueMember:'CustomerID'";
const sellers = `<select id="seller" class="tarn-selects" tarnic-options="field:'EMPLOYEE_ID',${employees}"></select>`;
/**
 * The field's name is also the element's id, so "#WHO" finds the group for the field WHO.
 */
const group = (kind: string, field: string): string =>
  `<div id="${field}" class="tarn-${kind}" tarnic-options="field:'${field}',${employees}"><legend>Who</legend></div>`;

describe('a list', () => {
  it('keeps and shows a value that is set before its entries come, and one that it lacks, until the user picks another', async () => {
    show(sellers + group('radiobuttons', 'WHO') + group('checkboxes', 'ALL'));
    const row = { ORDER_NO: 1, EMPLOYEE_ID: 2, WHO: 5, ALL: '4,2,99' };
    // With the answer held back, the next check sees the lists before they have entries: the
    // select shows the key "2" itself, and the row comes back with its own types and order.
    await hold('sBasic.Employees');
    open('editRow', row);
    expect([shown('#seller'), rowOf()]).toEqual(['2', row]);
    await release();
    await vi.waitFor(() => expect(shown('#seller')).not.toBe('2'));
    expect((await sentTo('sBasic.Employees')).length).toBe(1);
    const [{ LastName }] = await query('SELECT LastName FROM Employees WHERE EmployeeID = 2');
    // Three boxes are checked because 99, which the source lacks, gets a box of its own next to
    // those for 4 and 2. The row still equals the one put in: "4,2,99" is not reordered while
    // nobody touches it.
    expect([shown('#seller'), $('#WHO :checked').val(), $('#ALL :checked').length, rowOf()]).toEqual([LastName, '5', 3, row]);

    $('#ALL input[value="1"]').trigger('click');
    $('#WHO input[value="1"]').trigger('click');
    // After a click the value is put together anew from the checked boxes: "4,2,99" with 1 becomes
    // "1,2,4,99", the unknown value last. The untouched field would have kept its former text.
    expect(rowOf()).toMatchObject({ WHO: '1', ALL: '1,2,4,99' });

    // The value has a quote and markup in it, so it shows whether an entry made for an unknown
    // value is written as plain text.
    open('editRow', { ORDER_NO: 2, EMPLOYEE_ID: "O'Hara <b>" });
    await answered('sBasic.Employees', 2);
    expect([shown('#seller'), rowOf().EMPLOYEE_ID]).toEqual(["O'Hara <b>", "O'Hara <b>"]);
    $('#seller').val('3').trigger('change');
    expect(rowOf().EMPLOYEE_ID).toBe('3');
  });

  it('offers nothing of a former restriction while the entries of another one come', async () => {
    const few = `<input id="who" class="tarn-refval" tarnic-options="field:'CUSTOMER_ID',${employees},pageSize:5"><div data-role="popup" id="who_popup"><ul></ul></div>`;
    show(sellers + group('radiobuttons', 'WHO') + few);
    open('insertRow');
    // Counts real entries only: the select's empty option is left out, and so are items of the
    // lookup's list without a link to press.
    const count = (): number[] => [$('#seller option[value!=""]').length, $('#WHO input').length, $('#who_popup li:has(a)').length];
    await vi.waitFor(() => expect(count().every((entries) => entries > 2)).toBe(true));
    // Three controls are about to ask with the new condition, so three answers have to be held.
    await tell('next', { match: 'EmployeeID=2', hold: true, times: 3 });
    for (const [control, field] of [
      ['selects', '#seller'],
      ['radiobuttons', '#WHO'],
      ['refval', '#who'],
    ] as const)
      call(control, one(field), 'setWhere', 'EmployeeID=2');
    // Checked in the same turn as the calls: the old entries must go at once, or the user could
    // pick an employee whom the new condition excludes.
    expect(count()).toEqual([0, 0, 0]);
    await tell('release');
    await vi.waitFor(() => expect(count()).toEqual([1, 1, 1]));
  });

  it('that was read ahead is there when the form opens, and in view nobody checks anything', async () => {
    show(sellers + group('radiobuttons', 'WHO'));
    // The lists are read before the form has been started. Nothing is waited for after open(), so
    // the names must come from what was read ahead, and the single logged request shows that it
    // was not asked for twice.
    call('selects', $('#form').find('.tarn-selects, .tarn-radiobuttons'), 'readAhead');
    await answered('sBasic.Employees');
    open('viewRow', { ORDER_NO: 1, EMPLOYEE_ID: 2, WHO: 2 });
    expect([shown('#seller') === '2', $('#WHO input:enabled').length, $('#WHO :checked').val()]).toEqual([false, 0, '2']);
    expect((await sentTo('sBasic.Employees')).length).toBe(1);
  });
});

it('a list that the device keeps is there without a network, for the user who has read it', async () => {
  localStorage.userID = 'demo';
  const few = `<input id="few" class="tarn-refval" tarnic-options="${employees},pageSize:2"><div id="few_popup"><ul></ul></div>`;
  // Puts the cache option in front of remoteName in both controls, as the two share the same
  // options text.
  const kept = (sellers + few).replace(/remoteName/g, "cacheMode:'all',remoteName");
  show(kept);
  open('editRow', { ORDER_NO: 1, EMPLOYEE_ID: 2 });
  await vi.waitFor(() => expect([$('#few_popup li').length, $('#seller option').length > 5]).toEqual([2, true]));
  const name = shown('#seller');
  // The list was read as "demo", who gets the name back from the device. For "anna" nothing was
  // kept, so her select shows only the key "2".
  for (const [user, text] of [
    ['demo', name],
    ['anna', '2'],
  ]) {
    localStorage.userID = user;
    noteLogon();
    show(kept);
    await tell('next', { match: 'sBasic.Employees', drop: true });
    localStorage.onLineState = 'false';
    open('editRow', { ORDER_NO: 1, EMPLOYEE_ID: 2 });
    // There is no wait before this check: what the device keeps has to be in the list as soon as
    // the form is open.
    expect([shown('#seller'), $('#seller option').length > 5]).toEqual([text, user === 'demo']);
  }
  // The state "offline" and the kept lists live in the browser, not in the page, so emptying the
  // body does not remove them for the tests that follow.
  localStorage.clear();
});

describe('a lookup', () => {
  // The extra options are appended inside the attribute right after pageSize, so they have to
  // begin with a comma.
  const picker = (
    more = '',
  ): string => `<div><input id="who" class="tarn-refval" tarnic-options="field:'CUSTOMER_ID',${customers},pageSize:5${more}">
    <div data-role="popup" id="who_popup"><ul data-role="listview"></ul><a class="grid-previous"></a><a class="grid-next"></a></div></div>`;

  it('shows the text of the newest row alone, and picks from its pages what other fields need, too', async () => {
    const matches = ",columnMatches:[{field:'REMARK',matchValue:{type:'row',value:['City']}}]";
    show(`${picker(matches)}<input id="REMARK" tarnic-options="field:'REMARK'">`);
    // Holds the request for the text of the first row's customer. The second row's text then
    // arrives first, and the late answer for BAUER must not replace it.
    await hold('IncludeRows=false');
    open('editRow', { ORDER_NO: 1, CUSTOMER_ID: 'BAUER', REMARK: 'old' });
    await arrived(); // in one go they would be asked for together
    open('editRow', { ORDER_NO: 2, CUSTOMER_ID: 'ALDER', REMARK: 'old' });
    expect(rowOf().CUSTOMER_ID).toBe('ALDER');
    await vi.waitFor(() => expect(one('#who').value).toBe('Alder & Sons Joinery'));
    await release();
    await answered('IncludeRows=false', 2);
    expect(one('#who').value).toBe('Alder & Sons Joinery');

    one('#who + a').click();
    await vi.waitFor(() => expect($('#who_popup li').length).toBe(5));
    expect([$('.grid-previous').is(':visible'), $('.grid-next').is(':visible')]).toEqual([false, true]);
    one('.grid-next').click();
    await vi.waitFor(() => expect($('.grid-previous').is(':visible')).toBe(true));
    const { CustomerID, CompanyName, City } = $('#who_popup li').first().data('row');
    one('#who_popup .list-select').click();
    // The row is the first of the second page. Picking it stores its key, shows its company name
    // and copies its City into REMARK, as columnMatches asks.
    expect([one('#who').value, rowOf()]).toEqual([CompanyName, { ORDER_NO: 2, CUSTOMER_ID: CustomerID, REMARK: City }]);
    expect($('.ui-popup-active').length).toBe(0);
  });

  it('whose read fails goes on from the rows that stand there, and offers none of another row', async () => {
    const where = ",whereItems:[{field:'Country',whereValue:{type:'row',value:['REMARK']}}]";
    show(`${picker(where).replace('pageSize:5', 'pageSize:2')}<input id="REMARK" tarnic-options="field:'REMARK'">`);
    const names = (): string[] =>
      $('#who_popup h3')
        .get()
        .map((item) => item.textContent ?? '');
    const fail = (): Promise<unknown> => tell('next', { match: 'IncludeRows=true', status: 500 });
    open('editRow', { ORDER_NO: 1, REMARK: 'Germany' });
    one('#who + a').click();
    await vi.waitFor(() => expect(names().length).toBe(2));
    const first = names();
    await fail();
    one('.grid-next').click();
    await answered('IncludeRows=true', 2);
    one('.grid-next').click();
    await vi.waitFor(() => expect(names()).not.toEqual(first));
    const asked = await sentTo('IncludeRows=true');
    // The first request, for page 1, is cut off. Both presses on "next" ask for page 2: had the
    // failed read moved the page on, the second press would ask for page 3 and skip two rows.
    expect(asked.slice(1).map((line) => /page,(\d+)/.exec(line)?.[1])).toEqual(['2', '2']);

    mobileKit.closePopup(one('#who_popup'));
    // REMARK feeds the condition on Country, so the German rows no longer fit. When the read for
    // Taiwan fails, the list must end up empty instead of offering them. No change event is sent:
    // the lookup reads the field when it asks.
    one('#REMARK').value = 'Taiwan';
    await fail();
    $('#who').trigger($.Event('keydown', { key: 'Enter' }));
    await vi.waitFor(() => expect(names()).toEqual([]));
  });

  it('is emptied by the link beside it, and not while it is locked', () => {
    show(
      picker(",whereItems:[{field:'Country',whereValue:{type:'row',value:['REMARK']}}]").replace(
        '<div ',
        '<a class="grid-clear"></a><div ',
      ),
    );
    open('editRow', { ORDER_NO: 1, CUSTOMER_ID: 'ALDER' });
    // The locked state comes first, since the value must still be there to show that the press did
    // nothing.
    for (const [status, value] of [
      ['view', 'ALDER'],
      ['edit', ''],
    ]) {
      call('form', form(), 'status', status);
      one('.grid-clear').click();
      expect(rowOf().CUSTOMER_ID).toBe(value);
    }
  });

  it('opens by a double press without picking the row that comes under the finger', async () => {
    show(picker());
    open('editRow', { ORDER_NO: 1, CUSTOMER_ID: 'ALDER' });
    await vi.waitFor(() => expect($('#who_popup li a').length).toBeGreaterThan(2));
    // The detail of a mouse event counts presses in quick succession: 2 marks the second half of a
    // double press. That one lands on a row only because the list has just opened there, so it
    // must not pick; a fresh press with 1 does.
    const press = (place: string, detail: number): void => {
      for (const type of ['mousedown', 'click'])
        one(place).dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail }));
    };
    press('#who', 1);
    press('#who_popup li:nth-child(3) a', 2);
    expect(rowOf().CUSTOMER_ID).toBe('ALDER');
    press('#who_popup li:nth-child(3) a', 1);
    expect(rowOf().CUSTOMER_ID).toBe('BAUER');
  });

  it('searches within its own condition and what the row at hand allows', async () => {
    // The condition holds an "or", so it needs brackets when joined to the others. Without them
    // "and" would bind tighter, and a customer outside Ulm would be found whatever its country or
    // name.
    const where =
      ",whereString:'City<>\\'Ulm\\' or City is null',queryObjectID:'#search',whereItems:[{field:'Country',whereValue:{type:'row',value:['REMARK']}}]";
    show(`${picker(where)}<input tarnic-options="field:'REMARK'">`);
    // The two search fields are alternatives: "%%" finds the text anywhere in CompanyName, "%"
    // only at the start of City. The query below spells this out as LIKE '%u%' OR LIKE 'u%'.
    $(`<div id="search"><input tarnic-options="queryField:'CompanyName',condition:'%%',dataType:'string'">
      <input tarnic-options="queryField:'City',condition:'%',dataType:'string'"></div>`).appendTo('#edit');
    open('editRow', { ORDER_NO: 1, CUSTOMER_ID: null, REMARK: 'Germany' });
    call('refval', one('#who'), 'fuzzyQuery', 'u');
    await vi.waitFor(() => expect($('#who_popup li').length).toBeGreaterThan(0));
    const found = $('#who_popup li')
      .get()
      .map((item) => $(item).data('row').CustomerID);
    const expected = await query<{ CustomerID: string }>(
      "SELECT CustomerID FROM Customers WHERE Country = 'Germany' AND City <> 'Ulm' AND (CompanyName LIKE '%u%' OR City LIKE 'u%') ORDER BY 1",
    );
    expect(found.sort()).toEqual(expected.map(({ CustomerID }) => CustomerID));
  });
});

it('what nobody has touched is stored as it was, whatever it held', async () => {
  // Values that the fields can't express: a date with a time in a box for days, null in a switch
  // of two options, a payment without a button, and a customer that doesn't exist. Saving another
  // field must not round or empty them.
  await query(
    "UPDATE ORDERS SET ORDER_DATE = '2015-08-28T10:20:00', URGENT = NULL, PAYMENT = 'barter', ATTACHMENT = 'a&b C.PDF', CUSTOMER_ID = 'GONE' WHERE ORDER_NO = 24001",
  );
  const stored = async (): Promise<Row> => (await query('SELECT * FROM ORDERS WHERE ORDER_NO = 24001'))[0];
  const before = await stored();
  show(`${sellers}<input id="day" class="tarn-datebox" tarnic-options="field:'ORDER_DATE',format:'YYY/mm/dd'">
    <select class="tarn-flipswitch" data-role="slider" tarnic-options="field:'URGENT'"><option>N</option><option>Y</option></select>
    <div class="tarn-radiobuttons" tarnic-options="field:'PAYMENT'"><input type="radio" name="p" value="card"></div>
    <div><input type="file" id="file" class="tarn-file" tarnic-options="field:'ATTACHMENT'"></div>
    <input id="who" class="tarn-refval" tarnic-options="field:'CUSTOMER_ID',${customers}"><input id="REMARK" tarnic-options="field:'REMARK'">`);
  // The form gets a copy, so the row compared with after the save can't have been changed by it.
  open('editRow', { ...before });
  expect(one('#day').value).toBe('104/08/28');
  one('#REMARK').value = 'seen';
  one('#form .form-ok').click();
  await answered('update');
  expect(await stored()).toEqual({ ...before, REMARK: 'seen' });

  open('editRow', before);
  $('#day').val('105/3/3').trigger('change');
  // Year 105 of the Republic is 2016, just as 2015 was shown as 104. The change handler reads the
  // text, stores "2016-03-03" and writes the box again with two digits for month and day.
  expect([one('#day').value, rowOf().ORDER_DATE]).toEqual(['105/03/03', '2016-03-03']);
});

it("the device's own picker fills a date box, and never looks like a field itself", () => {
  // Makes media queries match, which leads the date box to the device's own picker instead of the
  // calendar.
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  show(`<input id="day" class="tarn-datebox" tarnic-options="field:'ORDER_DATE',format:'yyyy/mm/dd'">`);
  open('editRow', { ORDER_NO: 1, ORDER_DATE: '2026-01-05' });
  one('#day + a').click();
  one('.device-picker').value = '2026-03-04';
  one('.device-picker').dispatchEvent(new Event('change'));
  expect(rowOf().ORDER_DATE).toBe('2026-03-04');
  open('editRow', { ORDER_NO: 2, ORDER_DATE: null });
  // The picker is still in the page when the form opens for the second row; it must not be dressed
  // up as one more text field.
  expect([one('#day').value, $('.device-picker').is('.ui-input-text')]).toEqual(['', false]);
});

it('what was typed and is no date or time is not stored: the form says which field it is', () => {
  show(`<label for="day">Day</label><input id="day" class="tarn-datebox" tarnic-options="field:'ORDER_DATE',format:'yyyy/mm/dd'">
    <label for="time">From</label><input id="time" class="tarn-time" tarnic-options="field:'REMARK'">`);
  open('editRow', { ORDER_NO: 1, ORDER_DATE: 'unknown', REMARK: 'noon' });
  // Neither text is a date or time, yet both pass: the boxes still hold exactly what was written
  // into them, so the value given is returned without being read.
  expect(call('form', form(), 'validate')).toEqual({ ORDER_NO: 1, ORDER_DATE: 'unknown', REMARK: 'noon' });
  // This fits the format but is no day of the calendar, so reading gives undefined. The change
  // handler then leaves the typed text where it is, and validation names the field by its label.
  $('#day').val('2026/02/30').trigger('change');
  $('#time').val('25:10').trigger('change');
  expect(call('form', form(), 'validate')).toBe(false);
  expect($('#edit_popup').html()).toContain('Day is not in range<br>From is not in range');
  $('#day').val('2026/2/28').trigger('change');
  $('#time').val('6:10 pm').trigger('change');
  // "6:10 pm" is stored as "18:10" and shown from that: 18 - 12 = 6, padded to "06:10 PM". The
  // date shows that a month of one digit may be typed.
  expect([one('#time').value, call('form', form(), 'validate')]).toEqual([
    '06:10 PM',
    { ORDER_NO: 1, ORDER_DATE: '2026-02-28', REMARK: '18:10' },
  ]);
});

describe('a file', () => {
  // A script can't write a path into a file input, so the file goes in through a DataTransfer.
  // Setting files fires no event, hence the change sent by hand.
  const pick = (name: string): void => {
    const files = new DataTransfer();
    files.items.add(new File(['text'], name));
    one('#file').files = files.files;
    $('#file').trigger('change');
  };
  // Failures of an upload are told through window.alert, which would block the test; the spy also
  // records the text.
  const alert = (): ReturnType<typeof vi.spyOn> => vi.spyOn(window, 'alert').mockImplementation(() => undefined);
  const field = `<div><input type="file" name="file" id="file" class="tarn-file" tarnic-options="field:'ATTACHMENT',filter:'txt;pdf'"></div>`;

  it('that is refused leaves the field as it was, and the next one is taken; the save waits for it', async () => {
    const told = alert();
    show(field);
    const [stored] = await query('SELECT * FROM ORDERS WHERE ORDER_NO = 24001');
    open('editRow', stored);
    pick('a.gif');
    expect($('#edit_popup').text()).toBe('File does not have extension in (txt,pdf)');
    mobileKit.closePopup(one('#edit_popup'));
    await tell('next', { match: 'UploadHandler', status: 500, title: 'The disk is full' });
    // The extension is compared in lower case, so "TXT" passes the filter "txt;pdf". OK is pressed
    // while the upload is under way: as it fails, no update may be sent, the page stays open and
    // the old name remains.
    pick('a&b Photo.TXT');
    one('#form .form-ok').click();
    await vi.waitFor(() => expect(told).toHaveBeenCalledWith('The disk is full'));
    await answered();
    expect([await sentTo('mode,update'), mobileKit.activePage()?.id, rowOf().ATTACHMENT]).toEqual([[], 'edit', stored.ATTACHMENT]);

    await tell('next', { match: 'UploadHandler', drop: true });
    pick('a&b Photo.TXT');
    await vi.waitFor(() => expect(told).toHaveBeenLastCalledWith('Lost Internet connection!'));

    await hold('UploadHandler');
    pick('a&b Photo.TXT');
    one('#form .form-ok').click();
    await release();
    await answered('update');
    const [{ ATTACHMENT }] = await query('SELECT ATTACHMENT FROM ORDERS WHERE ORDER_NO = 24001');
    // Only the beginning and the extension are fixed, as the server may put something between them
    // to keep names apart.
    expect(ATTACHMENT).toMatch(/^a&b Photo.*\.TXT$/);
  });

  // An answer may be bare JSON or JSON inside a page, where "&amp;" has to become "&" again. An
  // error or an unreadable answer leaves the name empty and is told once.
  it.each([
    ['{"result":"success","message":"Photo a&b.JPG"}', 'Photo a&b.JPG'],
    ['<html><body><pre style="x">{"result":"success","message":"Photo a&amp;b.JPG"}</pre></body></html>', 'Photo a&b.JPG'],
    ['{"result":"error","message":"Too large"}', ''],
    ['<b>Nothing to be read</b>', ''],
  ])('answered with %s is stored as "%s"', async (text, name) => {
    const told = alert();
    show(field);
    open('insertRow');
    await tell('next', { match: 'UploadHandler', text });
    pick('a.txt');
    await vi.waitFor(() => expect([rowOf().ATTACHMENT, told.mock.calls.length]).toEqual([name, name ? 0 : 1]));
    // The input is emptied after success and failure alike; otherwise picking the same file again
    // would fire no change.
    expect(one('#file').value).toBe('');
  });

  it('is announced to scripts that listen to requests, as any other of the page; one that breaks keeps no file back', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    const heard: unknown[] = [];
    $(document).on('ajaxSend.own ajaxSuccess.own ajaxComplete.own', ({ type }, request: JQuery.jqXHR, { url }: { url: string }) => {
      request.setRequestHeader('X-Own', '1');
      heard.push([type, url.split('/').pop(), request.status]);
      throw new Error('broken');
    });
    show(field);
    open('insertRow');
    pick('a.txt');
    await vi.waitFor(() => expect(heard.length).toBe(3));
    $(document).off('.own');
    const name = 'UploadHandler.ashx';
    // The listener throws after noting its event, and still the three events come in order. The
    // status is 0 before sending and 200 once answered.
    expect(heard).toEqual([
      ['ajaxSend', name, 0],
      ['ajaxSuccess', name, 200],
      ['ajaxComplete', name, 200],
    ]);
    expect(rowOf().ATTACHMENT).toBeTruthy();
  });

  // If b.txt is answered first, the late a.txt must be dropped. If a.txt is answered first, it
  // must not be stored either: setValue would replace the entry that the upload of b.txt compares
  // with, and b.txt would then count as outdated.
  it.each(['a.txt', 'b.txt'])('that was picked last is the one, also when the answer to %s is the last', async (late) => {
    show(field);
    open('editRow', { ORDER_NO: 1, ATTACHMENT: null });
    for (const name of ['a.txt', 'b.txt'])
      await tell('next', { match: name, hold: name === late, text: `{"result":"success","message":"stored ${name}"}` });
    pick('a.txt');
    pick('b.txt');
    await answered(late === 'a.txt' ? 'b.txt' : 'a.txt');
    await tell('release');
    await answered('UploadHandler', 2);
    expect(rowOf().ATTACHMENT).toBe('stored b.txt');
  });

  it('that arrives late reaches no other row; a press on its name empties the field only where the row is changed', async () => {
    show(field);
    open('editRow', { ORDER_NO: 1, ATTACHMENT: null });
    await hold('UploadHandler');
    pick('a.txt');
    // Loading the second row sets a new name on the same input. The upload under way sees that the
    // stored entry is no longer the one it began with, and drops its answer.
    open('editRow', { ORDER_NO: 2, ATTACHMENT: 'b.txt' });
    await release();
    await answered('UploadHandler');
    expect(rowOf().ATTACHMENT).toBe('b.txt');
    const file = (): void => one('.file-container a').click();
    one('.file-container a').addEventListener('click', (event) => event.preventDefault()); // it would open
    call('form', form(), 'status', 'view');
    file();
    expect(rowOf().ATTACHMENT).toBe('b.txt');
    call('form', form(), 'status', 'edit');
    file();
    // In view the press was left to the link. In edit it empties the name, which removes the link
    // and brings the file input back.
    expect([rowOf().ATTACHMENT, $('#file').is(':visible')]).toEqual(['', true]);
  });
});
