// Fields that the phone fills, in a form of phone pages: what belongs to one row never gets into the next.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { draw } from '../../../test/support/draw';
import { tell } from '../../../test/support/tell';
import type { Row } from '../../data/records';
import * as mobileKit from '../../kit/mobile';
import type { Phone } from '../../platform/phone';
import '../control/enabling';
import '../form';
import { setKit } from '../control/kit';
import '../query';
import { call, start } from '../control/registry';
import '../texts';
import '.';

setKit(mobileKit);
const port = (globalThis as unknown as { phonePort(): Phone }).phonePort();
const one = <E extends HTMLElement = HTMLInputElement>(selector: string): E => $<E>(selector)[0];
const here = { lat: 25.0339, lng: 121.5645 };
let alerts: string[];

/** A form with that field for the column F, in a document of two pages. */
function show(field: string): void {
  document.body.innerHTML = `<div data-role="page" id="list"></div><div data-role="page" id="edit">
    <div class="tarn-form" id="form" tarnic-options="remoteName:'sOrders.VISITS',tableName:'VISITS'">${field}</div>
    <div data-role="popup" id="F_popup"><input type="text" id="F_search"><div id="F_map"></div><ul data-role="listview"></ul></div></div>`;
  mobileKit.changePage('#list');
}

function open(operation: 'editRow' | 'insertRow' | 'viewRow', row?: Row): void {
  start('form', one('#form'), { viewPage: '#list', keys: ['VISIT_NO'] });
  call('form', one('#form'), operation, row);
  mobileKit.changePage('#edit');
  call('form', one('#form'), 'opened');
}

const saved = (): unknown => (call('form', one('#form'), 'getRow') as Row).F;
const input = (control: string, options = '', more = ''): string =>
  `<input type="text" id="F" class="tarn-${control}" ${more} tarnic-options="field:'F'${options}">`;

/** A service that answers when the test says so. */
function later<T>() {
  const answers: ((value: T) => void)[] = [];
  return { ask: () => new Promise<T>((done) => void answers.push(done)), answers };
}

/** What follows an answer has run. */
const settled = (): Promise<void> => new Promise((done) => setTimeout(done));

beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  alerts = [];
  vi.spyOn(window, 'alert').mockImplementation((text) => void alerts.push(`${text}`));
});
afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
});

describe('a signature', () => {
  test.each(['svgbase64', 'base30', 'image', 'svg'])(
    'comes back as it was stored as %s, and goes only when somebody clears it',
    async (format) => {
      show(`<div id="F" class="tarn-signature" tarnic-options="field:'F',format:'${format}',height:120"></div><p id="after"></p>`);
      open('insertRow');
      expect(saved()).toBe('');
      await draw(one('#F'));
      const signed = saved();
      expect(signed).toMatch(/^[^<>"=]{8,}$/);

      open('editRow', { VISIT_NO: 1, F: signed });
      await vi.waitFor(() => expect(one<HTMLImageElement>('#F img').naturalWidth).toBeGreaterThan(20));
      expect([saved(), $('#F svg, #F canvas').length]).toEqual([signed, 0]);
      one('#F .signature-clear').click();
      expect(saved()).toBe('');
      open('editRow', { VISIT_NO: 2, F: null });
      expect([saved(), $('#F img').length, $('#after').length]).toEqual([null, 0, 1]);

      open('viewRow', { VISIT_NO: 3, F: null });
      expect([getComputedStyle(one('#F')).pointerEvents, saved()]).toEqual([expect.any(String), null]);
      expect(one('#F').classList.contains('ui-disabled')).toBe(true);
    },
  );
});

describe('a position', () => {
  const POSITION = input('geolocation', ',geolocation:true');
  const MAP = `<div id="F" class="tarn-map" tarnic-options="field:'F',geolocation:true"></div>`;

  test.each([POSITION, MAP])(
    'is that of the phone for a row that is changed, and that of the row for one that is seen: %s',
    async (field) => {
      const { ask, answers } = later<typeof here>();
      vi.spyOn(port.position, 'current').mockImplementation(ask);
      show(field);
      open('viewRow', { VISIT_NO: 1, F: '1,2' });
      expect([answers.length, saved(), one('#F').value || one('#F').textContent]).toEqual([0, '1,2', '1,2']);
      open('editRow', { VISIT_NO: 2, F: '3,4' });
      open('insertRow');
      answers[0]({ lat: 9, lng: 9 });
      await settled();
      expect(saved()).toBe('');
      answers[1](here);
      await vi.waitFor(() => expect(saved()).toBe('25.0339,121.5645'));
      open('viewRow', { VISIT_NO: 3, F: null });
      expect([saved(), one('#F').value || one('#F').textContent]).toEqual([null, '']);
    },
  );

  test.each([POSITION, MAP])('that is refused is told and never saved: %s', async (field) => {
    vi.spyOn(port.position, 'current').mockRejectedValue({ code: 1 });
    show(field);
    const told = (): string => `${one('#F').value ?? ''}${$('#form').text()}`;
    open('insertRow');
    await vi.waitFor(() => expect(told()).toContain('User denied the request for Geolocation.'));
    expect(saved()).toBe('');
    open('editRow', { VISIT_NO: 1, F: '3,4' });
    expect(told()).not.toContain('denied');
    await vi.waitFor(() => expect(told()).toContain('User denied the request for Geolocation.'));
    expect(saved()).toBe('3,4');
  });
});

describe('a photo', () => {
  const picture = { address: 'file:///1.jpg', name: '1.jpg', content: new Blob(['x']) };
  const take: typeof port.camera.take = async (_settings, taken) => {
    taken?.();
    return picture;
  };
  const field = input('capture', '', 'uploadFolder="my photos" fileSizeLimited="900"');

  it('reaches only the row that it was taken for', async () => {
    const { ask, answers } = later<string>();
    vi.spyOn(port.camera, 'take').mockImplementation(take);
    const upload = vi.spyOn(port.transfer, 'upload').mockImplementation(ask);
    show(field);
    open('editRow', { VISIT_NO: 1, F: '' });
    one('#F + a').click();
    await vi.waitFor(() => expect(answers).toHaveLength(1));
    expect(upload.mock.calls[0].slice(1)).toEqual([
      expect.stringMatching(/file_upload.ashx\?folder=my%20photos&limited=900$/),
      { fileName: 'test' },
    ]);
    open('editRow', { VISIT_NO: 2, F: '' });
    answers[0]('{"ret":0,"message":"7.jpg"}');
    await vi.waitFor(() => expect(alerts).toHaveLength(1));
    await settled();
    expect(one('#F').value).toBe('');
  });

  it("is waited for by a save; one that can't be stored leaves the form open", async () => {
    const { ask, answers } = later<string>();
    vi.spyOn(port.camera, 'take').mockImplementation(take);
    vi.spyOn(port.transfer, 'upload').mockImplementation(ask);
    await tell('query', { sql: "UPDATE VISITS SET PHOTO = 'old.jpg' WHERE VISIT_NO = 1" });
    show(field.replace(/'F'/, "'PHOTO'"));
    open('editRow', { VISIT_NO: 1, PHOTO: 'old.jpg' });
    const press = async (answer: string): Promise<void> => {
      const count = answers.length;
      one('#F + a').click();
      await vi.waitFor(() => expect(answers).toHaveLength(count + 1));
      one('#form .form-ok').click();
      answers[count](answer);
    };
    await press('{"ret":1,"message":"Too large"}');
    await vi.waitFor(() => expect($('.ui-loading').length).toBe(0));
    expect([mobileKit.activePage()?.id, one('#F').value]).toEqual(['edit', 'old.jpg']);
    await press('{"ret":"0","message":"7.jpg"}');
    await vi.waitFor(() => expect(mobileKit.activePage()?.id).toBe('list'));
    expect(await tell('query', { sql: 'SELECT PHOTO FROM VISITS WHERE VISIT_NO = 1' })).toEqual([{ PHOTO: '7.jpg' }]);
  });
});

it('a scanned code is heard of before the field shows it, and a scanner that fails changes nothing', async () => {
  const heard: string[] = [];
  Object.assign(window, { hear: (code: string) => void heard.push(`${one('#F').value} ${code}`) });
  const scan = vi.spyOn(port.scanner, 'scan').mockResolvedValue({ text: '4006', cancelled: false });
  show(input('scan', ',onScan:hear'));
  open('editRow', { VISIT_NO: 1, F: 'old' });
  call('form', one('#form'), 'opened');
  expect($('#F').nextAll('a')).toHaveLength(1);
  one('#F + a').click();
  await vi.waitFor(() => expect([saved(), heard]).toEqual(['4006', ['old 4006']]));
  scan.mockRejectedValue(new Error('No access'));
  one('#F + a').click();
  await vi.waitFor(() => expect(alerts).toEqual(['Failed: No access']));
  expect(saved()).toBe('4006');
});

describe('a place', () => {
  const press: Record<string, () => void> = {};
  const places = ['Tea <b>house</b>', 'Station'].map((name, i) => ({
    name,
    vicinity: `${i} Road`,
    geometry: { location: { lat: () => 25 + i, lng: () => 121 + i } },
  }));
  class Marker {
    title: string;
    constructor({ title }: { title: string }) {
      this.title = title;
    }
    addListener = (_event: string, step: () => void): void => void Object.assign(press, { [this.title]: step });
    setMap = (): void => undefined;
  }
  class Service {
    nearbySearch = ({ keyword = '' }, step: (found: object[], status: string) => void): void =>
      step(
        places.filter(({ name }) => name.includes(keyword)),
        'OK',
      );
  }
  class Bubble {
    setContent = (): void => undefined;
    open = (): void => undefined;
  }
  const maps = { Map: class {}, Marker, InfoWindow: Bubble, places: { PlacesService: Service } };
  const okay = '#F_popup .form-ok';

  beforeEach(() => {
    Object.assign(window, { google: { maps } });
    vi.spyOn(port.position, 'current').mockResolvedValue(here);
  });
  afterEach(() => void Reflect.deleteProperty(window, 'google'));

  const pick = async (): Promise<void> => {
    one('#F + a').click();
    await vi.waitFor(() => expect($('#F_popup.ui-popup-active li').length).toBe(2));
  };

  it('that was marked and then cancelled is forgotten', async () => {
    show(input('place'));
    open('editRow', { VISIT_NO: 1, F: 'old' });
    await pick();
    press.Station();
    one('#F_popup .form-cancel').click();
    await pick();
    one(okay).click();
    expect([saved(), $('.ui-popup-active').length]).toEqual(['old', 1]);
    press.Station();
    one(okay).click();
    expect([saved(), $('.ui-popup-active').length]).toEqual(['Station', 0]);
  });

  it('is found by its name, and stored with the longitude first where the page wants that', async () => {
    show(input('place', ",geoFormat:'Geo'"));
    open('editRow', { VISIT_NO: 1, F: '' });
    await pick();
    $('#F_search').val('Tea').trigger('change');
    await vi.waitFor(() => expect($('#F_popup li').text()).toBe('Tea <b>house</b>0 Road'));
    expect($('#F_popup li').data('rowData')).toBe(places[0]); // for page scripts
    one('#F_popup li a').click();
    expect(saved()).toBe('121,25');
  });

  it('is that of a marker, also of one that the page has drawn, before one that was pressed on the map itself', async () => {
    const shown: string[] = [];
    const pressed: Record<string, () => void> = {};
    const mill = { lng: 12.5, lat: 55.75 };
    class Plain {}
    class Marker {
      getPosition = () => mill;
      setLabel = (): void => undefined;
      addEventListener = (_event: string, step: () => void): void => void Object.assign(pressed, { marker: step });
    }
    class VendorMap {
      centerAndZoom = (): void => undefined;
      enableDragging = this.centerAndZoom;
      addOverlay = this.centerAndZoom;
      openInfoWindow = ({ title }: InfoWindow): void => void shown.push(title);
      addEventListener = (_event: string, step: (at: object) => void): void =>
        void Object.assign(pressed, { map: () => step({ point: mill }) });
    }
    class InfoWindow {
      title: string;
      constructor(_content: string, { title }: { title: string }) {
        this.title = title;
      }
    }
    class Geocoder {
      getLocation = (_point: object, step: (found: object) => void): void => step({ address: '7 Field Road' });
    }
    Reflect.deleteProperty(window, 'google');
    Object.assign(window, { BMap: { Map: VendorMap, Marker, InfoWindow, Geocoder, Point: Plain, Label: Plain, Size: Plain } });
    vi.spyOn(document.head, 'append').mockImplementation((script) => {
      const [, name = ''] = /callback=(\w+)/.exec((script as HTMLScriptElement).src) ?? [];
      const pois = ['Mill', 'Inn'].map((name) => ({ name, addr: '', point: { x: 12.5, y: 55.75 } }));
      const page = window as unknown as Record<string, (answer: object) => void>;
      page[name]({ status: 0, result: { formatted_address: '', location: mill, pois } });
    });
    show(input('place'));
    open('editRow', { VISIT_NO: 1, F: 'old' });
    const choose = async (...presses: (() => void)[]): Promise<unknown> => {
      await pick();
      for (const press of presses) press();
      one(okay).click();
      return saved();
    };
    const markOwn = (): void => void $('#F').place('markerclick', { marker: new Marker(), map: new VendorMap(), content: 'Barn <2>' });
    expect([
      await choose(() => pressed.map()),
      await choose(
        () => pressed.marker(),
        () => pressed.map(),
      ),
      await choose(
        () => pressed.map(),
        markOwn,
        () => pressed.marker(),
      ),
    ]).toEqual(['7 Field Road', 'Inn', 'Barn <2>']);
    expect(shown).toEqual(['Inn', 'Barn &lt;2&gt;']);
    Reflect.deleteProperty(window, 'BMap');
  });
});

it.each([
  ['PhoneNumber', '2'],
  ['ContactName', 'Ann'],
  ['All', 'Ann:2'],
  ['', 'old'],
])('a contact gives its %s', async (type, expected) => {
  const ann = { displayName: 'Ann', name: { formatted: 'Ann' }, phoneNumbers: [{ value: '1' }, { value: '2' }] };
  vi.spyOn(port.contacts, 'all').mockResolvedValue([ann, { displayName: 'Bob' }]);
  show(input('contacts', '', `valueMemberType="${type}"`));
  open('editRow', { VISIT_NO: 1, F: 'old' });
  one('#F + a').click();
  await vi.waitFor(() => expect($('#F_popup li').length).toBe(2));
  $('#F_popup li a').last().trigger('click');
  expect([saved(), $('.ui-popup-active').length]).toEqual([expected, 0]);
});

it.each(['place', 'contacts'])('a field for %s is filled by its button alone, unless the page has a link of its own there', (control) => {
  for (const own of ['', '<a href="#">Own</a>']) {
    const pressed = vi.fn();
    show(input(control) + own);
    $('#F').on('click', pressed);
    open('editRow', { VISIT_NO: 1, F: 'old' });
    one('#F').click();
    expect([one('#F').readOnly, pressed.mock.calls.length]).toEqual(own ? [false, 1] : [true, 0]);
  }
});

it('the phone book also fills a field that is locked by its own options, but in no row that is only seen', async () => {
  const all = vi.spyOn(port.contacts, 'all').mockResolvedValue([{ displayName: 'Ann', phoneNumbers: [{ value: '1' }] }]);
  show(input('contacts', ',readOnly:true', 'valueMemberType="PhoneNumber"'));
  for (const operation of ['viewRow', 'editRow'] as const) {
    open(operation, { VISIT_NO: 1, F: 'old' });
    one('#F + a').click();
    await settled();
    expect([all.mock.calls.length, $('#F_popup li').length]).toEqual(operation === 'viewRow' ? [0, 0] : [1, 1]);
  }
  one('#F_popup li a').click();
  expect(saved()).toBe('1');
});

it('a message goes to the number of the field that has asked last, also in a row that is only seen', async () => {
  const message = vi.spyOn(port.calls, 'message').mockResolvedValue();
  show(`${input('call', '', 'iconStyle="SMS"')}<p></p><a class="ui-icon-comment" phoneNumber="77" id="link" href="#"></a>`);
  open('viewRow', { VISIT_NO: 1, F: '5' });
  one('#link').click();
  one('#F + a').click();
  $('#popupSMS textarea').val('On my way');
  one('#popupSMS .sendMessage').click();
  await vi.waitFor(() => expect($('#popupSMS textarea').val()).toBe(''));
  expect(message.mock.calls).toEqual([['5', 'On my way']]);
});

it('a number is called, and one that is missing is asked for', () => {
  const call = vi.spyOn(port.calls, 'call').mockResolvedValue();
  const alert = vi.spyOn(window, 'alert').mockReturnValue();
  show(input('call', '', 'iconStyle="Phone"'));
  for (const F of ['', '+44 5']) {
    open('viewRow', { VISIT_NO: 1, F });
    one('#F + a').click();
  }
  expect([call.mock.calls, alert.mock.calls]).toEqual([[['+44 5']], [['Phone number is null. Please set it first.']]]);
});

it('calls and writes for scripts of pages that have no such field', async () => {
  await import('../control/equipment');
  const [dialled, written] = [vi.spyOn(port.calls, 'call').mockResolvedValue(), vi.spyOn(port.calls, 'message').mockResolvedValue()];
  const scripts = window as unknown as { makeAPhoneCall(number: string): void; sendAMessage(number: string, text: string): void };
  scripts.makeAPhoneCall('+44 1');
  scripts.sendAMessage('+44 2', 'On my way');
  await vi.waitFor(() => expect([dialled.mock.calls, written.mock.calls]).toEqual([[['+44 1']], [['+44 2', 'On my way']]]));
});
