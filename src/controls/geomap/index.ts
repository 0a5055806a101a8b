// Shows one place on a small fixed map: where the device is, an address, or coordinates.
import $ from 'jquery';
import { text } from '../../data/texts';
import { type Control, createObj, optionsOf, stateOf } from '../../kit/control/registry';
import { getAddress, getCurrentPosition, getLocation, getPosition, type MapView, type Position, vendorHere } from '../../kit/maps';

export interface GeomapOptions {
  /** The map's height in pixels. */
  height?: number;
  /** How near the map shows the place, in the map service's own numbers. */
  level?: number;
  /** What the value is: "address" an address, else "latitude,longitude". With "current" an empty value becomes the place where the device is. */
  valueType?: 'current' | 'address' | 'latlng' | (string & {});
}

interface State {
  options: GeomapOptions;
  value?: string;
  /** The newest value's number: answers for older ones no longer count. */
  turn: number;
  /** The vendor's map, where it can be used again. */
  map?: unknown;
}

const stateFor = (element: Element): State | undefined => stateOf<State>(element, 'geomap');

/** Two decimals: the place to within a kilometre, as the marker says it. */
const rounded = ({ lat, lng }: Position): string => `${lat.toFixed(2)},${lng.toFixed(2)}`;

function clear(element: HTMLElement, state: State): void {
  $.loaded(element);
  $(element).children('.geomap-canvas').remove();
  $(element).removeAttr('aria-label');
  state.map = undefined;
}

/** Vendors empty the element that they draw in, so they get one inside. */
function canvasOf(element: HTMLElement, state: State): HTMLElement {
  const present = $(element).children<HTMLElement>('.geomap-canvas');
  if (state.map && present.length) return present[0];
  present.remove();
  return $('<div class="geomap-canvas"></div>').prependTo(element)[0];
}

function draw(element: HTMLElement, view: MapView): void {
  const state = stateFor(element);
  if (!state) return;
  const { turn } = state;
  const vendor = vendorHere();
  $(element).attr({ role: 'img', 'aria-label': view.title });
  if (!vendor) {
    canvasOf(element, state).textContent = view.title;
    return;
  }
  const show = (): void => {
    if (turn !== state.turn) return;
    state.map = vendor.draw(canvasOf(element, state), { ...view, level: state.options.level }, state.map);
  };
  if (vendor.delay) window.setTimeout(show, vendor.delay);
  else show();
}

function show(element: HTMLElement, value: unknown): void {
  const state = stateFor(element);
  if (!state) return;
  const turn = ++state.turn;
  const { valueType } = state.options;
  const given = `${value ?? ''}`;
  const locates = valueType === 'current' && !given; // a stored position is where somebody was then
  state.value = given;
  if (!given && !locates) {
    clear(element, state);
    return;
  }
  const finish = (failure: string, titleOf: (position: Position) => string) => (position?: Position) => {
    if (turn !== state.turn) return;
    if (position) {
      $.loaded(element);
      if (locates) state.value = titleOf(position);
      $(element).geomap('loadMap', { position, title: titleOf(position) });
    } else {
      clear(element, state);
      $(element).geomap('showError', text(failure));
    }
  };
  $.loading(element);
  // Whoever only looks at a record is elsewhere; a form says so once its fields are filled.
  const locate = (): void => {
    if (element.closest('.is-viewed')) clear(element, state);
    else getCurrentPosition(finish('geolocationError', rounded));
  };
  if (locates) void Promise.resolve().then(() => turn === state.turn && locate());
  else if (valueType === 'address')
    getLocation(
      given,
      undefined,
      finish('getLocationError', () => given),
    );
  else getPosition(given, finish('invalidLatlng', rounded));
}

const methods = {
  options: (set: JQuery): GeomapOptions => optionsOf<GeomapOptions>(set, 'geomap'),
  init(set: JQuery, given?: GeomapOptions): void {
    for (const element of set.get()) {
      const options = (given ?? $.parseOptions(element)) as GeomapOptions;
      $(element).data('geomap', { options, turn: 0 } satisfies State);
      if (options.height) $(element).height(options.height);
    }
  },
  getValue(set: JQuery): string | undefined {
    const element = set.get(0);
    return element && stateFor(element)?.value;
  },
  loadMap(set: JQuery, view: MapView): void {
    for (const element of set.get()) draw(element, view);
  },
  setValue(set: JQuery, value?: unknown): void {
    for (const element of set.get()) show(element, value);
  },
  /** The message goes with the next mask. */
  showError(set: JQuery, message: string): void {
    set.append($('<p class="datagrid-mask-msg alert alert-danger geomap-message" role="status"></p>').text(message));
  },
  /** A map takes no input. */
  readonly(_set: JQuery, _locked?: boolean): void {},
};

const services = { getPosition, getLocation, getCurrentPosition, getAddress };

$.fn.geomap = createObj('geomap', { methods, ...services });
type GeomapMethods = typeof methods;
type GeomapServices = typeof services;

declare global {
  interface GeomapOps extends GeomapMethods {}
  interface GeomapControl extends Control<GeomapOps, GeomapOptions>, GeomapServices {}
  interface JQuery {
    geomap: GeomapControl;
  }
}
