// Maps and places over stand-ins of the vendors' scripts, which note how they are called.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { scriptAddresses } from '../kit/maps/script';
import type { Phone } from '../platform/phone';
import '../core/model';
import '../core/dialogs';
import '../core/files';
import '../core/mainEndpoint';
import '../core/form';
import '../core/datagrid';
import './geomap';
import './place';

/**
 * The vendors call back with differing arguments, such as a result alone, a status and a result,
 * or a result and a status, so one loose type covers them all.
 */
type Step = (...result: unknown[]) => void;
/**
 * Read once when the module loads, so the global phonePort function has to exist before that;
 * phoneAt later replaces position.current on this same object.
 */
const port = (globalThis as unknown as { phonePort(): Phone }).phonePort();
/**
 * The window as a plain record, so that vendor names and the MAP_ settings can be set and deleted
 * by key.
 */
const page = window as unknown as Record<string, unknown>;
const VENDORS = ['BMap', 'qq', 'AMap', 'google'];

/** What was drawn last, whichever vendor drew it. */
let drawn: { center: unknown; zoom?: unknown; title: unknown } | undefined;
/** Geocoding answers that wait, by address. */
let asked: Record<string, (lat: number, lng: number) => void>;

/**
 * Centres are noted as [lat, lng] whatever order the vendor uses. The title starts over as
 * undefined, so a title seen later belongs to a marker set after this map was drawn.
 */
const keep = (center: unknown, zoom: unknown): void => {
  drawn = { center, zoom, title: undefined };
};
/**
 * Keeps the centre and zoom noted before. Even without a map it leaves an object behind, so a test
 * that expects drawn to be undefined also notices a stray marker.
 */
const mark = (title: unknown): void => {
  drawn = { center: drawn?.center, zoom: drawn?.zoom, title };
};
/**
 * Holds the callback instead of answering, so a test picks the moment and order of the answers.
 * Asking twice for the same address keeps only the later callback.
 */
const wait = (address: string, found: (lat: number, lng: number) => void): void => {
  asked[address] = found;
};

/** The vendors' names, with just as much behind them as a map needs. */
const kits: Record<string, () => object> = {
  // Each entry is a function, so a test that calls it gets fresh classes and no state from the
  // test before.
  BMap: () => ({
    Point: class {
      /**
       * Longitude comes first here, unlike in the LatLng of qq; swapped arguments would show up as
       * a swapped centre.
       */
      constructor(
        public lng: number,
        public lat: number,
      ) {}
    },
    Map: class {
      centerAndZoom = ({ lat, lng }: { lat: number; lng: number }, zoom: number) => keep([lat, lng], zoom);
      clearOverlays = (): void => mark(undefined);
      addOverlay = ({ title }: { title: string }) => mark(title);
      disableDragging = (): void => undefined;
    },
    Marker: class {
      title = '';
      setTitle(title: string): void {
        this.title = title;
      }
    },
    Geocoder: class {
      /**
       * Decoding makes the key the plain address, as with the other vendors, so a test finds 'Kaj
       * 5 & Söner' even if it was passed percent-encoded.
       */
      getPoint = (address: string, step: Step) => wait(decodeURIComponent(address), (lat, lng) => step({ lat, lng }));
      /**
       * The whole address is left empty and only its parts are filled, so the text has to be put
       * together from street and city.
       */
      getLocation = ({ lat, lng }: { lat: number; lng: number }, step: Step) =>
        step({ address: '', addressComponents: { street: `Street ${lat}`, city: `City ${lng}` } });
    },
    Geolocation: class {
      getStatus = (): number => 0;
      getCurrentPosition = (step: Step) => step({ point: { lat: 1.5, lng: 2.5 } });
    },
  }),
  qq: () => {
    class LatLng {
      constructor(
        public lat: number,
        public lng: number,
      ) {}
    }
    return {
      maps: {
        LatLng,
        Map: class {
          constructor(_element: Element, { center, zoom }: { center: LatLng; zoom: number }) {
            keep([center.lat, center.lng], zoom);
          }
        },
        Marker: class {
          constructor({ title }: { title: string }) {
            mark(title);
          }
        },
        Geocoder: class {
          /**
           * Both callbacks are given once, at construction, and serve either direction of the
           * lookup: getLocation answers when the test says so, getAddress at once.
           */
          constructor(private steps: { complete: Step; error: Step }) {}
          getLocation(address: string): void {
            asked[address] = (lat, lng) => this.steps.complete({ detail: { location: { lat, lng } } });
          }
          getAddress({ lat, lng }: LatLng): void {
            this.steps.complete({ detail: { address: `Street ${lat}, City ${lng}` } });
          }
        },
      },
    };
  },
  AMap: () => {
    // Shared by event and Geolocation below: a listener for 'complete' must be added before
    // getCurrentPosition is called, or there is no function to call and it throws.
    const events: Record<string, Step> = {};
    return {
      Map: class {
        /**
         * A map made without settings notes nothing, so one that serves only to load a plugin does
         * not count as drawn. The centre arrives as [lng, lat] and is turned round for keep.
         */
        constructor(_element: unknown, settings?: { center: [number, number]; zoom: number }) {
          if (settings) keep([settings.center[1], settings.center[0]], settings.zoom);
        }
        plugin = (_names: string[], step: Step) => step();
      },
      Marker: class {
        constructor({ title }: { title: string }) {
          mark(title);
        }
      },
      event: { addListener: (_service: unknown, name: string, step: Step) => Object.assign(events, { [name]: step }) },
      Geolocation: class {
        getCurrentPosition = () => events.complete({ position: { getLat: () => 1.5, getLng: () => 2.5 } });
      },
      Geocoder: class {
        getLocation = (address: string, step: Step) =>
          wait(address, (lat, lng) => step('complete', { info: 'OK', geocodes: [{ location: { lat, lng } }] }));
        getAddress = ([lng, lat]: number[], step: Step) =>
          step('complete', { info: 'OK', regeocode: { formattedAddress: `Street ${lat}, City ${lng}` } });
      },
    };
  },
  google: () => ({
    maps: {
      Map: class {
        constructor(_element: Element, { center, zoom }: { center: { lat: number; lng: number }; zoom: number }) {
          keep([center.lat, center.lng], zoom);
        }
      },
      Marker: class {
        constructor({ title }: { title: string }) {
          mark(title);
        }
      },
      Geocoder: class {
        /**
         * Latitude and longitude are functions in this answer, not numbers, and the status follows
         * the results instead of preceding them.
         */
        geocode = ({ address }: { address: string }, step: Step) =>
          wait(address, (lat, lng) => step([{ geometry: { location: { lat: () => lat, lng: () => lng } } }], 'OK'));
      },
    },
  }),
};

const put = (markup: string): JQuery => $(markup).appendTo(document.body);
/**
 * The level of 13 given here is the zoom that the drawing tests expect. Further options are
 * appended as text, so they must be written as they would stand in the markup.
 */
const map = (options: string): JQuery => {
  const element = put(`<div class="form-control bootstrap-geomap" data-options="height:150,level:13,${options}"></div>`);
  element.geomap('init');
  return element;
};
const messageOf = (element: JQuery): string => element.children('.geomap-message').text();
/**
 * With null the phone refuses with code 1. The rejected promise is made only when position.current
 * is called, so none is left unhandled if nobody asks. The spy is returned for counting calls.
 */
const phoneAt = (position: { lat: number; lng: number } | null) =>
  vi.spyOn(port.position, 'current').mockImplementation(() => (position ? Promise.resolve(position) : Promise.reject({ code: 1 })));

// Fake timers let runAllTimersAsync pass over waits and time limits at once, along with the
// promises between them.
beforeEach(() => {
  vi.useFakeTimers();
  drawn = undefined;
  asked = {};
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // The tests further down rely on starting without any vendor, so a name left on the window would
  // change their outcome.
  for (const name of [...VENDORS, 'MAP_TYPE', 'MAP_KEY']) delete page[name];
  document.body.textContent = '';
});

describe.each(VENDORS)('with the script of %s', (name) => {
  beforeEach(() => {
    page[name] = kits[name]();
  });

  it('draws coordinates and addresses, and keeps the value as it was given', async () => {
    const element = map('');
    element.geomap('setValue', ' 10.5012, 20.2534');
    await vi.runAllTimersAsync();
    // The centre keeps all digits while the title is rounded to two, so 10.5012 becomes 10.50 and
    // 20.2534 becomes 20.25.
    expect(drawn).toEqual({ center: [10.5012, 20.2534], zoom: 13, title: '10.50,20.25' });
    expect(element.geomap('getValue')).toBe(' 10.5012, 20.2534');
    const address = map("valueType:'address'");
    address.geomap('setValue', 'Kaj 5 & Söner');
    asked['Kaj 5 & Söner'](55.6, 12.5);
    await vi.runAllTimersAsync();
    expect(drawn).toEqual({ center: [55.6, 12.5], zoom: 13, title: 'Kaj 5 & Söner' });
    expect(address.children('.datagrid-mask').length).toBe(0);
  });

  it("writes the device's place into a field, as address or as coordinates", async () => {
    phoneAt({ lat: 1.5, lng: 2.5 });
    // The ampersand shows whether the key is encoded: in the request expected below it has become
    // k%261.
    page.MAP_KEY = 'k&1';
    const found = { status: 'OK', results: [{ formatted_address: 'Street 1.5, City 2.5' }] };
    const post = vi.spyOn(window, 'fetch').mockResolvedValue({ json: async () => found } as Response); // a real one takes real time
    const fill = async (options: string): Promise<unknown> => {
      const field = put(`<input type="text" data-options="${options}">`);
      field.place('init');
      field.place('open');
      await vi.runAllTimersAsync();
      expect(field.parent().children('.datagrid-mask').length).toBe(0);
      return field.place('getValue');
    };
    // this vendor's position comes from a script of its own, which may be missing
    const here = name !== 'qq';
    // Longitude is written first here, so latitude 1.5 and longitude 2.5 give '2.5,1.5', whereas
    // the map's values above put latitude first.
    expect(await fill("valueType:'latlng'")).toBe(here ? '2.5,1.5' : undefined);
    // BMap's text is joined from its parts with a space after each, hence the one at the end.
    const address = name === 'BMap' ? 'Street 1.5 City 2.5 ' : 'Street 1.5, City 2.5';
    expect(await fill('')).toBe(here ? address : undefined);
    // Only google's address is looked up through fetch; the other kits answer from their own
    // geocoder.
    if (name !== 'google') return;
    expect(post.mock.calls[0]).toEqual([
      'https://maps.googleapis.com/maps/api/geocode/json?&key=k%261&latlng=1.5,2.5&sensor=true',
      { method: 'POST', credentials: 'omit' },
    ]);
  });
});

it('tells what is wrong with a value, and keeps it for the form', () => {
  const element = map('');
  // One value without a comma, one with three parts and one without numbers: each is refused, yet
  // getValue still returns it unchanged.
  for (const value of ['1;2', '1,2,3', 'north,south']) {
    element.geomap('setValue', value);
    expect([messageOf(element), element.geomap('getValue')]).toEqual(['Invalid latlng', value]);
  }
  // A number at the start of a part is enough: '10x' counts as 10.
  element.geomap('setValue', '10x,20');
  expect([messageOf(element), element.text()]).toEqual(['', '10.00,20.00']); // no vendor: the place itself
  const address = map("valueType:'address'");
  address.geomap('setValue', 'Nowhere 1');
  expect([messageOf(address), address.geomap('getValue')]).toEqual(['Get location failed', 'Nowhere 1']);
});

it('a vendor that never answers is told, and answers too late then', async () => {
  page.BMap = kits.BMap();
  const element = map("valueType:'address'");
  element.geomap('setValue', 'Far away');
  expect(element.children('.datagrid-mask').length).toBe(1);
  // Lets the time limit run out before the answer is given; the answer must then neither draw nor
  // remove the message.
  await vi.runAllTimersAsync();
  asked['Far away'](1, 1);
  expect([messageOf(element), element.children('.datagrid-mask').length, drawn]).toEqual(['Get location failed', 0, undefined]);
});

it('an empty value clears the map and the value, also while an address is looked for', async () => {
  page.google = kits.google();
  const element = map("valueType:'address'");
  element.geomap('setValue', 'First');
  element.geomap('setValue', 'Second');
  // Answered in reverse order: if the late answer for 'First' were accepted, the centre would be
  // [1, 1] instead of [2, 2].
  asked.Second(2, 2);
  asked.First(1, 1);
  await vi.runAllTimersAsync();
  expect(drawn).toMatchObject({ center: [2, 2], title: 'Second' });
  // Forgets the drawing of 'Second', so that anything noted from here on could only come from
  // 'Third'.
  drawn = undefined;
  element.geomap('setValue', 'Third');
  element.geomap('setValue', '');
  asked.Third(3, 3);
  await vi.runAllTimersAsync();
  expect([drawn, element.geomap('getValue'), element.children().length]).toEqual([undefined, '', 0]);
});

it("takes the device's position for a row without one", async () => {
  const element = map("valueType:'current'");
  const valueFor = async (row: string): Promise<unknown> => {
    element.geomap('setValue', row);
    await vi.runAllTimersAsync();
    return element.geomap('getValue');
  };
  phoneAt({ lat: 25.0339, lng: 121.5645 });
  // A row with a value keeps it; the empty one takes 25.0339 and 121.5645, rounded to two digits,
  // latitude first.
  expect([await valueFor('1,2'), await valueFor('')]).toEqual(['1,2', '25.03,121.56']);
  phoneAt(null);
  expect([await valueFor(''), messageOf(element)]).toEqual(['', 'Geolocation failed']);
  // The method is already spied on, so the calls counted for the rows before have to be cleared
  // for the final 0 to mean this row alone.
  const asks = phoneAt({ lat: 1, lng: 2 }).mockClear();
  element.wrap('<div class="is-viewed"></div>'); // whoever only looks at the row is elsewhere
  expect([await valueFor(''), element.text(), asks.mock.calls.length]).toEqual(['', '', 0]);
});

it('a place that needs a map service says so where there is none, and asks the phone for nothing', () => {
  const [asks, alert] = [phoneAt({ lat: 1, lng: 2 }), vi.spyOn($, 'alert').mockReturnValue()];
  vi.spyOn(console, 'warn').mockReturnValue();
  const field = put('<input type="text">');
  field.place('init');
  field.next().find('button').trigger('click');
  expect([alert.mock.calls, asks.mock.calls.length]).toEqual([[[expect.stringMatching(/^No map service/), 'warning']], 0]);
});

it('a locked place keeps its button from changing it, and a late answer never reaches the next row', async () => {
  // A placeholder until the promise below is built; its executor runs at once, so arrive is the
  // real resolver before open is called.
  let arrive = (_position: { lat: number; lng: number }): void => undefined;
  vi.spyOn(port.position, 'current').mockReturnValue(new Promise((done) => (arrive = done)));
  const field = put(`<input type="text" data-options="valueType:'latlng'">`);
  field.place('init');
  const states = () => [field.prop('disabled'), field.next().find('button').prop('disabled')];
  field.place('readonly', true);
  expect(states()).toEqual([true, true]);
  field.place('readonly', false);
  expect(states()).toEqual([false, false]);
  field.place('open');
  // The value changes while the position is still on its way, so the answer belongs to a row that
  // is no longer shown.
  field.place('setValue', 'Next row');
  arrive({ lat: 1, lng: 2 });
  await vi.runAllTimersAsync();
  expect([field.place('getValue'), field.val()]).toEqual(['Next row', 'Next row']);
  // A field that is readonly in its markup stays locked, even when readonly is switched off later.
  const marked = put('<input type="text" readonly>');
  marked.place('init');
  marked.place('readonly', false);
  expect(marked.next().find('button').prop('disabled')).toBe(true);
});

// The key is encoded, qq needs a second script for positions, and an empty key loads nothing.
// 'toString' is a name that plain objects inherit, so a careless lookup by type would find a
// function there.
it.each([
  ['google', 'a&b', ['https://maps.googleapis.com/maps/api/js?key=a%26b']],
  ['baidu', 'k', ['https://api.map.baidu.com/api?v=2.0&ak=k&s=1']],
  ['qq', 'k', ['https://map.qq.com/api/js?v=2.exp&key=k', 'https://apis.map.qq.com/tools/geolocation/min?referer=OrvoCloud&key=k']],
  ['amap', 'k', ['https://webapi.amap.com/maps?v=1.3&key=k']],
  ['google', '', []],
  ['toString', 'k', []],
])('settings %s with key "%s" load %j', (type, key, addresses) => {
  vi.spyOn(console, 'error').mockReturnValue();
  Object.assign(page, { MAP_TYPE: type, MAP_KEY: key });
  expect(scriptAddresses()).toEqual(addresses);
});
