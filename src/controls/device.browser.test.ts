// Fields that the phone fills, over a phone whose services answer as each test says.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, type Mock, vi } from 'vitest';
import type { Phone, ScanResult } from '../platform/phone';
import '../core/model';
import '../core/dialogs';
import '../core/files';
import '../core/mainEndpoint';
import '../core/rules';
import '../core/form';
import '../core/datagrid';
import './call';
import './capture';
import './geolocation';
import './geomap';
import './place';
import './scan';

const port = (globalThis as unknown as { phonePort(): Phone }).phonePort();
const place = (markup: string): JQuery => $(markup).appendTo(document.body);
const press = (form: JQuery): void => form.find('.input-group-btn button').get(0)?.click();
const answered = <T>(result: T | Error): Promise<T> => (result instanceof Error ? Promise.reject(result) : Promise.resolve(result));
/** What the user was told, in the order of the messages. */
let alerts: string[];

/** A form with one field, as the app's pages have it. */
function formWith(control: string): JQuery {
  const label = `<div><label class="form-field" data-options="field:'F'">F</label></div>`;
  const form = place(`<div id="df" class="bootstrap-form">${label}<div class="form-editor">${control}</div></div>`);
  form.form({});
  return form;
}

/** The service was asked, and what follows its answer has run. */
async function settled(service: Mock): Promise<void> {
  await vi.waitFor(() => expect(service).toHaveBeenCalled());
  await new Promise((done) => setTimeout(done));
}

beforeEach(() => {
  alerts = [];
  vi.spyOn(window, 'alert').mockImplementation((text) => void alerts.push(`${text}`));
  vi.spyOn(port.dialogs, 'alert').mockImplementation(async (message, title) => void alerts.push(`${title}: ${message}`));
  vi.spyOn($, 'showError').mockImplementation(({ responseText }) => void alerts.push(`shown: ${responseText}`));
  $.url_file_upload = '/handler/file_upload.ashx';
});
afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
});

describe('scan', () => {
  it.each<[string, string, ScanResult | Error, string, string[]]>([
    ['takes the code', '', { text: '4006381333931', cancelled: false }, '4006381333931', []],
    ['takes what the page makes of it', 'onScan:lastFour', { text: '4006381333931', cancelled: false }, '3931', []],
    ['is emptied by a page that answers nothing', 'onScan:silent', { text: '4006381333931', cancelled: false }, '', []],
    ['keeps its text when the user gives up', '', { text: '', cancelled: true }, 'old', []],
    ['keeps its text when the camera is refused', '', new Error('No access'), 'old', ['Scanning failed: No access', 'Messages: No access']],
  ])('%s', async (_name, options, result, expected, messages) => {
    function lastFour(this: JQuery & HTMLInputElement, code: string): string {
      return this.value === this.scan('getValue') ? code.slice(-4) : '';
    }
    Object.assign(window, { lastFour, silent: () => undefined });
    const form = formWith(`<input type="text" class="form-control" name="F" data-options="${options}">`);
    form.find('input').scan('init');
    form.form('loadRow', { F: 'old' });
    const scan = vi.spyOn(port.scanner, 'scan').mockImplementation(() => answered(result));
    press(form);
    await settled(scan);
    expect(form.form('getRow')).toEqual({ F: expected });
    expect(alerts).toEqual(messages);
  });
});

describe('capture', () => {
  const picture = { address: 'file:///1.jpg', name: '1.jpg', content: new Blob(['x']) };
  const take: typeof port.camera.take = async (_settings, taken) => {
    taken?.();
    return picture;
  };
  const transferError = { code: 3, source: 'test', target: '/up', body: 'Folder is full' };
  const failure = 'An error has occurred: Code = 3upload error source testupload error target /up';

  it.each<[string, object | Error, string | object, string, string[]]>([
    ['holds the stored name', picture, '{"ret":0,"message":"7.jpg"}', '7.jpg', ['Messages: The picture is stored.']],
    ['takes 0 as text too', picture, '{"ret":"0","message":"7.jpg"}', '7.jpg', ['Messages: The picture is stored.']],
    ['keeps its text when the server refuses', picture, '{"ret":1,"message":"Too large"}', 'old', ['error: Too large']],
    ['keeps its text after an unreadable answer', picture, '<title>Gone</title>', 'old', ['shown: <title>Gone</title>']],
    ['keeps its text when the picture is lost on the way', picture, transferError, 'old', [failure, 'shown: Folder is full']],
    ['keeps its text when no answer comes', picture, { ...transferError, body: '' }, 'old', ['shown: ']],
    ['keeps its text when the camera is refused', new Error('No access to the camera'), '', 'old', ['No access to the camera']],
  ])('%s', async (_name, taken, answer, expected, messages) => {
    const form = formWith(
      '<input type="text" class="form-control" name="F" data-options="uploadFolder:\'my photos\',fileSizeLimited:900">',
    );
    form.find('input').capture('init');
    form.form('loadRow', { F: 'old' });
    vi.spyOn(port.camera, 'take').mockImplementation(() => answered(taken as typeof picture));
    const upload = vi
      .spyOn(port.transfer, 'upload')
      .mockImplementation(() => (typeof answer === 'string' ? answered(answer) : Promise.reject(answer)));
    press(form);
    await vi.waitFor(() => expect(alerts).toEqual(messages));
    expect(form.form('getRow')).toEqual({ F: expected });
    if (!(taken instanceof Error)) {
      expect(upload.mock.calls[0].slice(1)).toEqual([`${$.url_file_upload}?folder=my%20photos&limited=900`, { fileName: 'test' }]);
    }
  });

  it('holds back the save of a form until its picture is stored', async () => {
    const form = formWith('<input type="text" class="form-control" name="F">');
    form.find('input').capture('init');
    form.form('status', 'inserted');
    Object.assign(form.form('options'), { remoteName: 'sBasic.Region' });
    let arrive = (_answer: string): void => undefined;
    vi.spyOn(port.camera, 'take').mockImplementation(take);
    const upload = vi.spyOn(port.transfer, 'upload').mockReturnValue(new Promise((done) => (arrive = done)));
    const save = vi.spyOn($, 'updateData').mockReturnValue();
    press(form);
    await settled(upload);
    form.form('submit');
    expect(save).not.toHaveBeenCalled();
    arrive('{"ret":0,"message":"7.jpg"}');
    await vi.waitFor(() => expect(save).toHaveBeenCalledOnce());
    expect(save.mock.calls[0][1][0].inserted).toEqual([{ F: '7.jpg' }]);
  });

  it.each<[string, (form: JQuery) => void]>([
    ['the next row', (form) => void form.form('loadRow', { F: 'next' })],
    ['a field that was written in', (form) => void form.find('input').val('next')],
  ])('never gives a late picture to %s', async (_, change) => {
    const form = formWith('<input type="text" class="form-control" name="F">');
    form.find('input').capture('init');
    let arrive = (_answer: string): void => undefined;
    vi.spyOn(port.camera, 'take').mockImplementation(take);
    const upload = vi.spyOn(port.transfer, 'upload').mockReturnValue(new Promise((done) => (arrive = done)));
    press(form);
    await settled(upload);
    change(form);
    arrive('{"ret":0,"message":"7.jpg"}');
    await vi.waitFor(() => expect(alerts).toHaveLength(1));
    expect(form.form('getRow')).toEqual({ F: 'next' });
  });
});

it('a place that the device never finds holds back a save for a while only', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  vi.spyOn(port.position, 'current').mockReturnValue(new Promise(() => undefined));
  const form = formWith(`<input type="text" class="form-control" name="F" data-options="valueType:'latlng'">`);
  const field = form.find('input');
  field.place('init');
  press(form);
  const waiting = field.place('pending');
  expect(waiting).toBeInstanceOf(Promise);
  vi.runAllTimers();
  vi.useRealTimers();
  expect(await waiting).toBe(true);
  await Promise.resolve();
  expect(field.place('pending')).toBeUndefined();
});

describe('geolocation', () => {
  const ask = (result: object) =>
    vi
      .spyOn(port.position, 'current')
      .mockImplementation(() => ('code' in result ? Promise.reject(result) : answered(result as { lat: number; lng: number })));

  it('fills in the position, latitude first, and locks it', async () => {
    const current = ask({ lat: 10.5, lng: 20 });
    const form = formWith('<input type="text" class="form-control" name="F" readonly style="width:90px" data-options="geolocation:false">');
    const field = form.find('input');
    field.geolocation('init');
    expect([current.mock.calls.length, field.prop('readonly'), field.geolocation('getValue')]).toEqual([0, false, '']);
    field.geolocation({ geolocation: true });
    await vi.waitFor(() => expect(form.form('getRow')).toEqual({ F: '10.5,20' }));
    expect(current).toHaveBeenCalledWith({ highAccuracy: true, maximumAge: 0, timeout: 15000 });
    expect([field.prop('readonly'), field.geolocation('getValue')]).toEqual([true, '10.5,20']);
  });

  it('gives a position to rows without one, whichever comes first, and a new one when a script asks', async () => {
    const found: ((position: object) => void)[] = [];
    vi.spyOn(port.position, 'current').mockImplementation(() => new Promise((done) => found.push(done as never)));
    const answer = async (lat: number): Promise<void> => {
      found.pop()?.({ lat, lng: 0 });
      await new Promise((done) => setTimeout(done));
    };
    const form = formWith('<input type="text" class="form-control" name="F" data-options="geolocation:true">');
    const field = form.find('input');
    const show = async (F: unknown): Promise<unknown> => {
      form.form('loadRow', { F });
      await new Promise((done) => setTimeout(done));
      return field.val();
    };
    field.geolocation('init');
    await show('stored');
    await answer(1);
    expect([field.val(), await show(null), await show('next')]).toEqual(['stored', '1,0', 'next']);
    form.form('status', 'view');
    expect(await show('')).toBe('');
    form.form('status', 'updated');
    await show('old');
    field.geolocation('load');
    await answer(2);
    expect(field.val()).toBe('2,0');
    field.geolocation('load');
    await show('another row');
    await answer(3);
    expect(field.val()).toBe('another row');
  });

  it('asks anew for a record that begins more than a minute later, and keeps nobody waiting', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const form = formWith('<input type="text" class="form-control" name="F" data-options="geolocation:true">');
    const field = form.find('input');
    const begin = async (lat: number, minutes: number): Promise<unknown> => {
      vi.setSystemTime(minutes * 60_000);
      ask({ lat, lng: 0 });
      form.form('loadRow', { F: null });
      await Promise.resolve().then(() => undefined);
      return field.val();
    };
    ask({ lat: 1, lng: 0 });
    vi.setSystemTime(0);
    field.geolocation('init');
    await vi.waitFor(() => expect(field.val()).toBe('1,0'));
    expect(await begin(2, 0.9)).toBe('1,0');
    await new Promise((done) => setTimeout(done));
    expect(field.val()).toBe('1,0');
    expect(await begin(3, 1.1)).toBe('1,0');
    await vi.waitFor(() => expect(field.val()).toBe('3,0'));
    vi.useRealTimers();
  });

  it.each([
    [1, 'User denied the request for Geolocation.'],
    [2, 'Location information is unavailable.'],
    [3, 'The request to get user location timed out.'],
    [0, 'No such service'],
    [9, 'An unknown error occurred.'],
  ])('shows refusal %i and saves what the row brought', async (code, message) => {
    $.fn.geolocation.defaults.notSupportMessage = 'No such service';
    ask({ code });
    const form = formWith('<input type="text" class="form-control" name="F" data-options="geolocation:true">');
    const field = form.find('input');
    field.geolocation('init');
    await vi.waitFor(() => expect(field.attr('placeholder')).toBe(message));
    expect(form.form('getRow')).toEqual({ F: '' });
    form.form('loadRow', { F: '1,2' });
    expect(form.form('getRow')).toEqual({ F: '1,2' });
    expect(form.find('.geolocation-note').text()).toBe(message);
    expect(field.geolocation('getValue')).toBe('');
    ask({ lat: 1, lng: 2 });
    form.form('loadRow', {});
    await vi.waitFor(() => expect(form.form('getRow')).toEqual({ F: '1,2' }));
  });
});

describe('call', () => {
  it('calls the typed number or writes to it, and its button stays usable in a locked form', async () => {
    const call = vi.spyOn(port.calls, 'call').mockRejectedValue(new Error());
    const message = vi.spyOn(port.calls, 'message').mockResolvedValue();
    const form = formWith('<input type="text" class="form-control" name="F" iconStyle="Phone">');
    const field = form.find('input').val('+46 1');
    field.call('init');
    form.form('status', 'view');
    press(form);
    await vi.waitFor(() => expect(alerts).toEqual(['Failed to Call TEL via Android Intent']));
    expect(call).toHaveBeenCalledWith('+46 1');
    field.attr('iconStyle', 'SMS');
    press(form);
    const box = $('#callMessage textarea').val('Here\\nnow');
    $('#callMessage .modal-footer button').trigger('click');
    await vi.waitFor(() => expect(box.val()).toBe(''));
    expect(message).toHaveBeenCalledWith('+46 1', 'Here\nnow');
    field.removeAttr('iconStyle');
    press(form);
    expect(call).toHaveBeenCalledTimes(1);
    expect(form.form('getRow')).toEqual({ F: '+46 1' });
  });

  it('writes to the number of a grid cell in one dialog, and tells a refusal', async () => {
    vi.spyOn(port.calls, 'message').mockRejectedValue(new Error('No messages here'));
    const { clickSMS } = window as unknown as { clickSMS(sender: Element): void };
    clickSMS(place('<button phoneNumber="1"></button>')[0]);
    clickSMS(place('<button phoneNumber="<b>2</b>"></button>')[0]);
    expect($('.modal').length).toBe(1);
    expect($('.modal .form-control-static').text()).toBe('Send to <b>2</b>');
    $('.modal-footer .btn-primary').trigger('click');
    await vi.waitFor(() => expect(alerts).toEqual(['Message Failed:No messages here']));
  });
});

it('a form locks scanner and camera fields with their buttons', () => {
  const form = formWith('<input type="text" class="form-control" name="F">');
  form.find('input').scan('init');
  const locked = () =>
    form
      .find('input, button')
      .get()
      .map((element) => (element as HTMLInputElement).disabled);
  form.form('status', 'view');
  expect(locked()).toEqual([true, true]);
  form.form('status', 'updated');
  expect(locked()).toEqual([false, false]);
});
