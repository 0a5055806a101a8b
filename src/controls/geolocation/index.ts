// A field that takes the phone's position. Why there is none stands in its place, but never as its value.
// For forms it is a plain input, whose text is the row's value: a position goes only into an empty one.
import $ from 'jquery';
import { type Control, createObj, optionsOf, stateOf } from '../../kit/control/registry';
import { locate } from '../../kit/position';

export interface GeolocationOptions {
  /** `true` asks the device where it is as soon as the page stands; without it the field is a plain one. */
  geolocation?: boolean;
}

interface State {
  options: GeolocationOptions;
  /** "latitude,longitude" of the last position found. */
  value: string;
  /** When that was, in milliseconds. */
  foundAt: number;
  /** The newest request: an older one's answer no longer counts. */
  request: number;
  /** The newest request has no answer yet. */
  isAsking?: boolean;
  /** A new position was asked for in the place of the one that the field shows: whether that one is still there. */
  replaces?: () => boolean;
}

const stateFor = (element: Element): State | undefined => stateOf<State>(element, 'geolocation');

const noteOf = (field: JQuery): JQuery => field.nextAll('.geolocation-note').first();

/** The phone has answered: nobody types a position. */
function settle(element: HTMLElement): JQuery {
  noteOf($(element)).remove();
  return $(element).removeClass('has-geolocation-note').removeAttr('placeholder aria-describedby').prop('readonly', true);
}

const isOpen = (element: HTMLElement): boolean => $(element).val() === '' && !element.closest('.is-viewed');

/** Gives the row shown now the position that was found, if it has none and can be changed. For formulas that is an entry. */
function offer(element: HTMLElement, { value, replaces }: State): boolean {
  const field = $(element);
  if (!value || !(replaces?.() || isOpen(element)) || field.val() === value) return false;
  field.geolocation('loadData', value);
  field.trigger('change');
  return true;
}

async function ask(element: HTMLElement, state: State): Promise<void> {
  const request = ++state.request;
  const old = $(element).val();
  // The first request is the page's own; whoever asks again wants a new position.
  state.replaces = request > 1 ? () => $(element).val() === old : undefined;
  state.isAsking = true;
  const found = await locate(() => $.fn.geolocation.defaults.notSupportMessage);
  if (request !== state.request) return;
  state.isAsking = false;
  if ('position' in found) {
    Object.assign(state, { value: found.position, foundAt: Date.now() });
    settle(element);
    offer(element, state);
  } else $(element).geolocation('error', found.failure);
  state.replaces = undefined;
}

/** The user may have gone on since a position was found. */
const FRESH = 60_000;

/**
 * The field shows another row: that one gets the position that was found before, once the form has noted how the row reads, and the present one
 * as soon as that is known. Where none was found before there may be one by now.
 */
function turnTo(element: HTMLElement, state: State): void {
  state.replaces = undefined;
  void Promise.resolve().then(() => {
    const isMissing = !!state.request && !state.value && !state.isAsking && isOpen(element);
    if (isMissing || (offer(element, state) && Date.now() - state.foundAt > FRESH)) void ask(element, state);
  });
}

const methods = {
  init(set: JQuery, given?: GeolocationOptions): void {
    for (const element of set.get()) {
      const options: GeolocationOptions = { ...$.parseOptions(element), ...given };
      const state: State = { options, value: '', foundAt: 0, request: 0 };
      $(element)
        .data('geolocation', state)
        .off('filled')
        .on('filled', () => turnTo(element, state));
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
    for (const element of set.get()) settle(element).val(position);
  },
  /** An empty field shows the message itself; beside a row's value it stands in a note. Forms go on reading the row's value. */
  error(set: JQuery, message: string): void {
    for (const element of set.get()) {
      const field = $(element);
      const id = `${element.id || element.getAttribute('name') || 'position'}-note`;
      noteOf(field).remove();
      field.after($('<p class="help-block geolocation-note" role="status"></p>').attr('id', id).text(message));
      field.addClass('has-geolocation-note').attr({ placeholder: message, 'aria-describedby': id }).prop('readonly', true);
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
