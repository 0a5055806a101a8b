// Fields that take the phone's position each time a row is opened to be changed. A row that is only looked at shows its own. Why there is no
// position is told and never saved: the field then keeps what the row has.
import $ from 'jquery';
import { type Located, locate } from '../../kit/position';
import { call, controlNamed, createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { inputs, isViewed, watchRow } from './field';

export interface PositionOptions {
  /** The field takes the phone's position, as "latitude,longitude", each time its record is opened to be changed. */
  geolocation?: boolean;
}

export interface MapOptions extends PositionOptions {
  /** The field holds an address; without it "latitude,longitude". */
  address?: boolean;
  /** The height in pixels; 200 without it. */
  height?: number | string;
}

/** As the web view tells it. */
export interface WebPosition {
  coords: { latitude: number; longitude: number };
}

/** Where page scripts find what a field holds. */
const VALUE = 'value';
const STORED = 'storedPosition';

/** The newest request of a field: answers to older ones no longer count. */
const requests = new WeakMap<Element, object>();

const isMap = (element: Element): boolean => element.classList.contains('tarn-map');

/** Whether the field takes the phone's position in the place of its row's. */
export const takesPosition = (element: HTMLElement): boolean =>
  optionsOf<PositionOptions>($(element)).geolocation === true && !isViewed(element);

/** What the row has, or the page has written. */
export const hold = (element: HTMLElement, value: unknown): void => void $(element).data({ [VALUE]: value, [STORED]: value });
export const heldIn = (set: JQuery): unknown => set.first().data(VALUE) ?? '';

const noteOf = (element: HTMLElement): JQuery => $(element).next('.field-note');

/** Beside a value stands why it is not a new one. */
export const tellBelow = (element: HTMLElement, message: string): void =>
  void $('<p class="field-note" role="status"></p>').text(message).insertAfter(element);

async function ask(element: HTMLElement): Promise<void> {
  const request = {};
  requests.set(element, request);
  const stays = watchRow(element);
  $(element).data(VALUE, $(element).data(STORED));
  const found: Located = await locate(() => `${controlNamed('geolocation')?.defaults.notSupportMessage}`);
  if (requests.get(element) !== request || !stays()) return;
  noteOf(element).remove();
  const control = isMap(element) ? 'geomap' : 'geolocation';
  if ('failure' in found) call(control, element, 'error', found.failure);
  else {
    $(element).data(VALUE, found.position);
    const [latitude, longitude] = found.position.split(',').map(Number);
    call(control, element, 'loadData', { coords: { latitude, longitude } } satisfies WebPosition);
  }
}

const control = createControl('geolocation', {
  marker: 'tarn-geolocation',
  defaults: { notSupportMessage: 'Geolocation is not supported by this browser.' },
  methods: {
    initialize(set, options) {
      const [element] = set.get();
      keepOptions<PositionOptions>(set, readMarkup(element), options);
      requests.delete(element);
      noteOf(element).remove();
      set.removeAttr('style readonly');
      hold(element, '');
      call(isMap(element) ? 'geomap' : 'geolocation', set, 'load');
    },
    loadData(set, { coords }: WebPosition) {
      set.val(`${coords.latitude},${coords.longitude}`).prop('readonly', true);
    },
    load(set) {
      for (const element of set.get().filter(takesPosition)) {
        set.prop('readonly', true); // nobody types a position
        void ask(element);
      }
    },
    options: (set) => optionsOf<PositionOptions>(set),
    /** A field that takes no position is a plain input. */
    getValue(set): unknown {
      const [element] = inputs(set);
      return element && !isMap(element) && optionsOf<PositionOptions>(set).geolocation !== true ? element.value : heldIn(set);
    },
    setValue(set, value?: unknown) {
      for (const element of set.get()) {
        hold(element, value ?? '');
        $(element).val(`${value ?? ''}`);
      }
    },
    /** An empty field shows the message itself. */
    error(set, message: string) {
      for (const element of set.prop('readonly', true).get()) {
        if (heldIn($(element))) tellBelow(element, message);
        else $(element).val(message);
      }
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    geolocation: typeof control;
  }
}
