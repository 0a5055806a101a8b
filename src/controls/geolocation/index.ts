// A field that takes the phone's position. Why there is none stands in its place, but never as its value.
import $ from 'jquery';
import { type Control, createObj, optionsOf, stateOf } from '../../core/registry';
import { locate } from '../../kit/position';

export interface GeolocationOptions {
  /** Without it the field is a plain input. */
  geolocation?: boolean;
}

interface State {
  options: GeolocationOptions;
  /** "latitude,longitude" of the last position found. */
  value: string;
  /** The newest request: an older one's answer no longer counts. */
  request: number;
}

const stateFor = (element: Element): State | undefined => stateOf<State>(element, 'geolocation');

const noteOf = (field: JQuery): JQuery => field.nextAll('.geolocation-note').first();

async function ask(element: HTMLElement, state: State): Promise<void> {
  const request = ++state.request;
  const found = await locate(() => $.fn.geolocation.defaults.notSupportMessage);
  if (request !== state.request) return;
  if ('position' in found) {
    state.value = found.position;
    $(element).geolocation('loadData', found.position);
  } else $(element).geolocation('error', found.failure);
}

const methods = {
  init(set: JQuery, given?: GeolocationOptions): void {
    for (const element of set.get()) {
      const options: GeolocationOptions = { ...$.parseOptions(element), ...given };
      $(element).data('geolocation', { options, value: '', request: 0 } satisfies State);
      $(element).removeAttr('style readonly').geolocation('load');
    }
  },
  load(set: JQuery): void {
    for (const element of set.get()) {
      const state = stateFor(element);
      if (state?.options.geolocation === true) void ask(element, state);
    }
  },
  loadData(set: JQuery, position: string): void {
    for (const element of set.get()) {
      noteOf($(element)).remove();
      $(element).removeAttr('placeholder aria-describedby').prop('readonly', true).val(position);
    }
  },
  /** An empty field shows the message itself; beside a row's value it stands in a note. Forms go on reading the row's value. */
  error(set: JQuery, message: string): void {
    for (const element of set.get()) {
      const field = $(element);
      const id = `${element.id || element.getAttribute('name') || 'position'}-note`;
      noteOf(field).remove();
      field.after($('<p class="help-block geolocation-note" role="status"></p>').attr('id', id).text(message));
      field.attr({ placeholder: message, 'aria-describedby': id }).prop('readonly', true);
    }
  },
  options: (set: JQuery): GeolocationOptions => optionsOf<GeolocationOptions>(set, 'geolocation'),
  getValue(set: JQuery): string {
    const element = set.get(0);
    return (element && stateFor(element)?.value) ?? '';
  },
};

const defaults = { notSupportMessage: 'Geolocation is not supported by this browser.' };

$.fn.geolocation = createObj('geolocation', { methods, defaults });
type GeolocationMethods = typeof methods;
type GeolocationDefaults = typeof defaults;

declare global {
  interface GeolocationOps extends GeolocationMethods {}
  interface JQuery {
    geolocation: Control<GeolocationOps, GeolocationOptions, GeolocationDefaults>;
  }
}
