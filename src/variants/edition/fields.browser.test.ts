// The field controls of the handler edition: what they share with those of the app's own pages, and what they do otherwise.
import $ from 'jquery';
import { expect, it, vi } from 'vitest';
import '../../bundles/edition';
import '../../bundles/editionchoices';
import '../../bundles/editiondevices';
import '../../bundles/editiondrawn';
import '../../bundles/editionreports';
import { CUSTOMERS, ITEMS, runFields } from '../../../test/families/fields';
import { draw } from '../../../test/support/draw';
import { tell } from '../../../test/support/tell';
import { startControls } from '../../core/startup';
import type { Row } from '../../data/records';
import type { Phone } from '../../platform/phone';

/**
 * Runs the edition's controls in a browser, first through the shared field checks, then through
 * cases of its own. In the form tests `formOf` puts a form into the document and starts its
 * controls; values go in by `loadRow`, typing, drawing or clicks, and `getRow` tells what the form
 * would save. Lists, lookups, pictures and uploads arrive later, so their results are awaited. The
 * tests share `window` and `$`, where functions that the options name are put before the form is
 * built.
 */
const SWITCH = { type: 'switch', markup: '<input type="checkbox">' };
const PAD = '<div></div>';

// A pair in `values` names what is set and what is read back, such as 1 and '1' for the combobox;
// a lone entry comes back as it went in. The signature's 'no picture %' survives because
// `getValue` returns the stored value until somebody draws. In the last argument two clicks bring
// the switch back to off, which reads as N.
runFields(
  [
    { type: 'combobox', markup: '<select></select>', options: ITEMS, values: [['2'], [1, '1'], ['9']], empty: '' },
    { type: 'datebox', options: '', values: [['2024-05-03T10:20:30.123Z', '2024-05-03'], ['2024'], ['soon']], empty: '' },
    { type: 'refval', options: CUSTOMERS, values: [['OAKHI'], ['nobody']], empty: '' },
    { type: 'selectoptions', options: ITEMS, values: [['2'], ['9']], empty: '' },
    { type: 'selectoptions', options: `multiple:true,mode:'button',${ITEMS}`, values: [['1,2'], ['9,1']], empty: '' },
    { ...SWITCH, options: `onValue:'Y',offValue:'N'`, values: [['Y'], ['x', 'N']], empty: 'N' },
    { type: 'slider', options: 'min:2,max:8', values: [['7', 7]], empty: 2 },
    { type: 'multiinput', options: 'count:3', values: [['a'], [',b'], ['a,,x'], ['a,b,c,d']], empty: '' },
    { type: 'fileupload', options: `folder:'orders'`, values: [['a b & c.png']], empty: '' },
    { type: 'scan', options: '', values: [['4006'], [7, '7']], empty: '' },
    { type: 'capture', options: '', values: [['7.jpg']], empty: '' },
    { type: 'place', options: '', values: [['1 Mill Lane']], empty: '' },
    { type: 'signature', markup: PAD, options: `format:'svgbase64'`, values: [['PHN2Zy8%2B'], ['no picture %']], empty: '' },
    { type: 'signature', markup: PAD, options: `format:'base30'`, values: [['1E21xZ1J_kZ2Y1w2E_5_6']], empty: '' },
  ],
  [[{ ...SWITCH, options: `onValue:'Y',offValue:'N'` }, 'N', (field) => [field, field].forEach((box) => void box.get(0)?.click())]],
);

/** A form of these fields, as pages have it. */
function formOf(...fields: string[]): JQuery {
  // The label carries what the form asks of a field, such as `required`; the control's own options
  // stay on the control.
  const markup = fields.map((field) => `<div><label class="form-field"></label></div><div class="form-editor">${field}</div>`);
  // The form must be in the document: tests below ask for focus and visibility, which a detached
  // element cannot have.
  const form = $(`<div id="df" class="bootstrap-form">${markup.join('')}</div>`).appendTo(document.body);
  const types = 'combobox refval selectoptions switch scan capture place signature tarnqrcode';
  startControls(['form', ...types.split(' ')]);
  return form;
}
/**
 * The options land in a double-quoted attribute, so they may contain single quotes only; `more`
 * takes further attributes, such as `uploadFolder`.
 */
const input = (type: string, name: string, options = '', more = ''): string =>
  `<input type="text" class="form-control bootstrap-${type}" name="${name}" data-options="${options}" ${more}>`;

it.each([
  ['svgbase64', /^PHN2Zy[\w%]+$/],
  ['base30', /^[\w%]+_[\w%]+$/],
  ['image', /^data%3Aimage%2Fpng%3Bbase64%2C/],
  ['svg', /^ASCII3Csvg[^<>="]+ASCII3E$/],
])('a signature is drawn, kept and shown as %s', async (format, stored) => {
  const form = formOf(`<div class="bootstrap-signature" name="S" style="width:300px" data-options="format:'${format}',height:120"></div>`);
  const field = form.find('.bootstrap-signature');
  // Null leaves no picture to show, so a pad is offered. Nobody has drawn yet, and `getValue`
  // turns the stored null into the empty text.
  form.form('loadRow', { S: null });
  expect([form.form('getRow').S, field.find('button').text().trim()]).toEqual(['', 'Clear']);
  await draw(field[0]);
  const signed = form.form('getRow').S;
  expect(signed).toMatch(stored);

  // Loading a value drops the drawing, so the row afterwards gives back the very text that was
  // loaded instead of encoding the strokes again.
  form.form('loadRow', { S: signed });
  const picture = field.find('img').get(0) as HTMLImageElement;
  // An image that the browser cannot decode keeps a natural width of 0, so this proves that the
  // stored text is a real picture.
  await vi.waitFor(() => expect(picture.naturalWidth).toBeGreaterThan(20));
  expect(form.form('getRow').S).toBe(signed);
  form.form('status', 'view');
  expect(field.find('button').is(':visible')).toBe(false);
  form.form('status', 'updated');
  // The old value still lies in the element's data. The fresh pad's drawing goes before it in
  // `getValue`, and without strokes it yields the empty text.
  field.find('button').trigger('click');
  expect(form.form('getRow').S).toBe(''); // an empty pad is no signature
  await draw(field[0]);
  expect(form.form('getRow').S).toMatch(stored);
});

it('a form that lacks a signature takes the user to the pad', () => {
  const form = formOf(`<div class="bootstrap-signature" name="S" data-options="format:'svg'"></div>`);
  form.find('.form-field').attr('data-options', 'required:true');
  // `has` looks at descendants only, so the 1 means that the focus is on something inside the
  // signature, not on its outer element.
  expect([form.form('validate'), form.find('.bootstrap-signature').has(document.activeElement as Element).length]).toEqual([false, 1]);
});

it('a value that is set before its list arrives, or that the list lacks, stays', async () => {
  // Holds the answers back until the test lets them go, so that the row is loaded while both lists
  // are still empty. The replacement must be in place before `formOf` starts the controls that ask
  // for their lists.
  const arrive: (() => void)[] = [];
  const { loadRemoteData } = $;
  $.loadRemoteData = (_name, _params, success) =>
    void arrive.push(() =>
      success?.([
        { A: 1, B: 'One' },
        { A: 2, B: 'Two' },
      ] as never),
    );
  const options = `remoteName:'s.T',valueField:'A',textField:'B'`;
  const form = formOf(
    `<select class="form-control bootstrap-combobox" name="C" data-options="${options}"></select>`,
    input('selectoptions', 'O', options),
  );
  form.form('loadRow', { C: '2', O: '2' });
  // The list holds the number 2 and the row the text '2'; they must still meet, and the row must
  // keep its text.
  for (const step of arrive) step();
  expect([form.form('getRow'), form.find('select').val(), form.find(':radio:checked').val()]).toEqual([{ C: '2', O: '2' }, '2', '2']);
  form.form('loadRow', { C: '7', O: '7' });
  expect(form.form('getRow')).toEqual({ C: '7', O: '7' });
  // `$` is shared with the tests that follow, and they need the real loader.
  $.loadRemoteData = loadRemoteData;
});

it('a row fills other fields by way of the page, whether its code is typed or picked', async () => {
  Object.assign(window, { loud: (value: string) => value.toUpperCase() });
  const matches = `columnMatches:[{sourceFieldName:'City',targetFieldName:'CITY',sourceMethod:'loud'}]`;
  const form = formOf(input('refval', 'C', `${CUSTOMERS},pageSize:5,${matches}`), '<input class="form-control" name="CITY">');
  const field = form.find('[name=C]');
  // Setting a value by script raises no event, so the change that a typing user would cause is
  // triggered by hand.
  field.trigger('focus').val('ALDER').trigger('change').trigger('blur');
  await vi.waitFor(() => expect(form.find('.refval-text').text()).toMatch(/Alder/));
  // The chosen row's City passes through `loud` on its way to CITY, which is why it arrives in
  // capitals.
  expect(form.form('getRow')).toEqual({ C: 'ALDER', CITY: 'BRISTOL' });
  form.find('.input-group-btn button').get(0)?.click();
  await vi.waitFor(() => expect($('.lookup-dialog td').length).toBeGreaterThan(5));
  $('.lookup-dialog tbody tr').eq(1).find('td').last().trigger('click');
  await vi.waitFor(() => expect(form.form('getRow').CITY).toMatch(/^[A-ZÅÄÖÜ]/));
  const { C, CITY } = form.form('getRow') as Record<string, string>;
  // The test does not know which customer stands second in the dialog, so it asks the database for
  // the city of the code that was picked.
  const [row] = await tell<Row[]>('query', { sql: `select City from Customers where CustomerID = '${C}'` });
  expect(CITY).toBe(`${row.City}`.toUpperCase());
});

it('a switch tells its page of every change, also of one by a row', () => {
  const heard: unknown[] = [];
  Object.assign(window, { heard: (_event: unknown, isOn: boolean) => heard.push(isOn) });
  const form = formOf('<input type="checkbox" class="form-control bootstrap-switch" name="W" data-options="onValue:\'Y\',onSelect:heard">');
  // The first Y turns the box on and is heard as true, the second changes nothing and stays
  // silent, and N is heard as false. The click then adds the last true.
  for (const W of ['Y', 'Y', 'N']) form.form('loadRow', { W });
  form.find('input').get(0)?.click();
  expect(heard).toEqual([true, false, true]);
});

it('the phone fills fields that are read-only by their own option, and none that the row locks', async () => {
  const port = (globalThis as unknown as { phonePort(): Phone }).phonePort();
  vi.spyOn(port.scanner, 'scan').mockResolvedValue({ text: '4006', cancelled: false });
  vi.spyOn(port.camera, 'take').mockResolvedValue({ address: '', name: '1.jpg', content: new Blob(['x']) });
  vi.spyOn(port.dialogs, 'alert').mockResolvedValue();
  const upload = vi.spyOn(port.transfer, 'upload').mockResolvedValue('{"ret":"0","message":"7.jpg"}');
  // The answer of `onScan` is not what gets stored: the field ends up with the scanned 4006, not
  // with this text.
  const scanned = vi.fn(() => 'something else');
  Object.assign(window, { scanned });
  const form = formOf(
    input('scan', 'S', 'readonly:true,onScan:scanned'),
    input('capture', 'P', 'readonly:true', 'uploadFolder="my photos" fileSizeLimited="900"'),
  );
  const buttons = form.find('.input-group-btn button');
  // Counts two inputs and two buttons, so 4 means that everything is locked. While updating, S is
  // a key and loses its button too, but P's button works: 3. While inserting, the key is open to
  // entry and only the two read-only inputs stay disabled: 2.
  const locked = (): number => form.find('input:disabled, button:disabled').length;
  Object.assign(form.form('options'), { keys: 'S' });
  form.form('status', 'view');
  expect(locked()).toBe(4);
  form.form('status', 'updated');
  expect(locked()).toBe(3);
  form.form('status', 'inserted');
  expect(locked()).toBe(2);
  for (const button of buttons.get()) button.click();
  // P takes the name from the upload's answer, 7.jpg, and not the camera's 1.jpg.
  await vi.waitFor(() => expect(form.form('getRow')).toEqual({ S: '4006', P: '7.jpg' }));
  expect(scanned).toHaveBeenCalledWith('4006');
  expect(upload.mock.calls[0][1]).toMatch(/\?folder=my%20photos&limited=900$/);
});

it('markers of a map that a page has drawn itself can be chosen, by their name or by where they are', () => {
  const form = formOf(input('place', 'P'), input('place', 'G', `geoFormat:'Geo'`));
  const shown: unknown[] = [];
  const press: (() => void)[] = [];
  const point = { lng: 12.5, lat: 55.75 };
  // The listeners are collected rather than called, so nothing is chosen or shown until the loop
  // below presses the markers.
  const baidu = { addEventListener: (_event: string, step: () => void) => press.push(step), getPosition: () => point };
  const google = { addListener: baidu.addEventListener, getPosition: () => point };
  class InfoWindow {
    constructor(_content: string, { title }: { title: string }) {
      shown.push(title);
    }
  }
  const infowindow = { setContent: (content: Node) => shown.push(content.textContent), open: () => undefined };
  Object.assign(window, { BMap: { InfoWindow }, infowindow });
  const map = { openInfoWindow: () => undefined };
  const position = { lat: () => 55.75, lng: () => 12.5 };
  form.find('[name=P]').place('markerclick', { marker: baidu, map, content: 'Mill <1>' });
  form.find('[name=G]').place('markerclick', { marker: google, map, content: 'Mill <1>', position });
  for (const step of press) step();
  // The first window takes its title as markup, so the name must arrive escaped; the second gets a
  // node, whose text reads as it was given.
  expect(shown).toEqual(['Mill &lt;1&gt;', 'Mill <1>']);
  // Without `geoFormat` the name is kept; with 'Geo' it is the position, longitude first.
  expect(['P', 'G'].map((name) => form.find(`[name=${name}]`).data('MarkerValue'))).toEqual(['Mill <1>', '12.5,55.75']);
  delete (window as { BMap?: object }).BMap;
});

// The form's profile gives the QR code an empty member name, so `getRow` passes it over. The
// second `loadRow` must replace the code for 'old', hence one svg, and the 8 typed later reaches
// the row although the code still shows 7.
it('a QR code shows a value and saves none, so that it may stand beside the field that it shows', async () => {
  const form = formOf('<input class="form-control" name="N">', '<div class="bootstrap-tarnqrcode" name="N" data-options="width:80"></div>');
  form.form('loadRow', { N: 'old' });
  form.form('loadRow', { N: 7 });
  await vi.waitFor(() => expect(form.find('svg').attr('aria-label')).toBe('7'));
  form.find('input').val('8');
  expect([form.find('svg').length, form.form('getRow')]).toEqual([1, { N: '8' }]);
});

it('push messages stand in the list of the page, are read and deleted, and one is sent', async () => {
  const control = $(`<div class="tarn-msgpush" data-options="users:'demo'"><ul id="message"></ul></div>`).appendTo(document.body);
  const entries = (): number => control.find('li:not(.push-heading)').length;
  control.msgPush({});
  await vi.waitFor(() => expect(entries()).toBe(2));
  const told = vi.spyOn($, 'showError').mockReturnValue();
  // Makes the next deletion fail on the server. The entry must then stay, since it is taken out
  // only after a success; the second click goes through.
  await tell('next', { match: 'deleteMessages', title: 'Not today' });
  control.find('.push-delete').first().trigger('click');
  await vi.waitFor(() => expect(told.mock.calls[0]?.[0].responseText).toContain('Not today'));
  expect(entries()).toBe(2);
  control.find('.push-delete').first().trigger('click');
  await vi.waitFor(() => expect(entries()).toBe(1));
  control.msgPush('send', { getBodyFunction: () => '<b>Hello</b>' });
  const stored = (): Promise<Row[]> => tell('query', { sql: "select MESSAGE from MESSAGES where USERID = 'demo'" });
  // Sending returns before the server has stored the message, so loading right away could miss it.
  await vi.waitFor(async () => expect(await stored()).toContainEqual({ MESSAGE: '<b>Hello</b>' }));
  control.msgPush('load');
  // The tags are found in the text, so the body was shown as plain text and not turned into
  // elements.
  await vi.waitFor(() => expect(control.text()).toContain('<b>Hello</b>'));
  expect([entries(), control.find('.push-heading').length]).toEqual([2, 1]);
});

it('a report comes from the main endpoint in a mode of its own', async () => {
  const options = `remoteName:'sOrders.ORDERS',reportName:'orderList',visible:true,preload:true`;
  $(`<div class="bootstrap-reportviewer" data-options="${options}"><div class="report"></div></div>`).appendTo(document.body);
  // `formOf` does not start this type, so the test places the element and starts it itself.
  startControls(['reportviewer']);
  await vi.waitFor(() => expect($('.report iframe').attr('src')).toMatch(/file\?q=.+&n=ORDERS&t=inline$/));
});
