// A field that records where the user is: its button writes the device's position or the address of it.
import $ from 'jquery';
import { addButton, buttonOf, writeInput, writtenIn } from '../../core/inputButton';
import { text } from '../../data/texts';
import { begin, type Control, createObj, optionsOf } from '../../kit/control/registry';
import { type Address, vendorHere } from '../../kit/maps';
import { noteWaiting } from '../../kit/waiting';
import { enter, giveRow, pendingIn, watchField } from '../deviceField';

export interface PlaceOptions {
  /** "latlng" writes "longitude,latitude"; else the address is written, for which the settings must name a map service. */
  valueType?: 'latlng' | (string & {});
}

const VALUE = 'placeValue';

/** For so many milliseconds a save waits for a device that says nothing. */
const PATIENCE = 20_000;

/** Some addresses come in parts alone. */
const addressText = ({ address, addressComponents = {} }: Address): string =>
  address ||
  Object.values(addressComponents)
    .map((part) => `${part} `)
    .join('');

function open(element: HTMLElement): void {
  const field = $(element);
  const { valueType } = field.place('options');
  const map = $.fn.geomap;
  if (!map) throw new Error('a page with a place field also loads scripts/map.js');
  if (valueType !== 'latlng' && !vendorHere()) {
    console.warn('An address needs a map service: MAP_TYPE and MAP_KEY in settings.js name it.');
    $.alert(text('noMapService'), 'warning');
    return;
  }
  const group = field.closest('.input-group');
  let end = (_hasCome: boolean): void => undefined;
  const answer = new Promise<boolean>((done) => {
    end = done;
  });
  const isWanted = noteWaiting(element, answer, watchField(element));
  window.setTimeout(() => end(true), PATIENCE);
  const finish = (value?: string): void => {
    $.loaded(group);
    if (value !== undefined && isWanted()) enter(element, () => field.place('setValue', value));
    end(true); // a device that doesn't know where it is keeps nobody from saving
  };
  $.loading(group);
  map.getCurrentPosition((position) => {
    if (!position) finish();
    else if (valueType === 'latlng') finish(`${position.lng},${position.lat}`);
    else map.getAddress(position.lat, position.lng, (found) => finish(found && addressText(found)));
  });
}

const methods = {
  init(set: JQuery, given?: PlaceOptions): void {
    for (const element of set.get()) {
      begin<PlaceOptions>(element, 'place', given);
      addButton(element, { icon: 'globe', title: text('whereIAm') }).prop('disabled', $(element).prop('readonly'));
      $(element).place('bindEvent');
    }
  },
  bindEvent(set: JQuery): void {
    for (const element of set.get()) buttonOf(element).on('click', () => $(element).place('open'));
  },
  options: (set: JQuery): PlaceOptions => optionsOf<PlaceOptions>(set, 'place'),
  /** What was set last, or what the user has typed since. */
  getValue(set: JQuery): unknown {
    const input = set.get(0) as HTMLInputElement | undefined;
    return input && input.value !== writtenIn(input) ? input.value : set.data(VALUE);
  },
  setValue(set: JQuery, value?: unknown): void {
    for (const element of set.get()) {
      $(element).data(VALUE, value ?? '');
      writeInput(element as HTMLInputElement, `${value ?? ''}`);
      giveRow(element);
    }
  },
  pending: pendingIn,
  open(set: JQuery): void {
    const element = set.get(0);
    if (element) open(element);
  },
  readonly(set: JQuery, locked = false): void {
    for (const element of set.get()) {
      $(element).prop('disabled', locked);
      buttonOf(element).prop('disabled', locked || $(element).prop('readonly'));
    }
  },
};

$.fn.place = createObj('place', { methods });
type PlaceMethods = typeof methods;

declare global {
  interface PlaceOps extends PlaceMethods {}
  interface JQuery {
    place: Control<PlaceOps, PlaceOptions>;
  }
}
