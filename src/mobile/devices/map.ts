// Shows a place on a small map: where the phone is, an address, or coordinates. Without a map the value stands there as text.
import $ from 'jquery';
import { baidu } from '../../kit/maps/baidu';
import { google } from '../../kit/maps/google';
import { getPosition, mapsOf } from '../../kit/maps/services';
import type { Position } from '../../kit/maps/vendor';
import { call, createControl, optionsOf, start } from '../control/registry';
import { heldIn, hold, type MapOptions, takesPosition, tellBelow, type WebPosition } from './position';

const { vendorHere, getLocation } = mapsOf([google, baidu]);
const LEVEL = 14;
const USUAL_HEIGHT = 200;

/** What an element shows last: answers for anything before it no longer count. */
const newest = new WeakMap<Element, object>();

/** Empties the element; answers whether, by the time of an answer, nothing else has come there. */
function begin(element: HTMLElement): () => boolean {
  const own = {};
  newest.set(element, own);
  element.replaceChildren();
  return () => newest.get(element) === own && element.isConnected;
}

function draw(element: HTMLElement, position: Position): void {
  const vendor = vendorHere();
  if (!vendor) return;
  const isWanted = begin(element);
  const { height = USUAL_HEIGHT } = optionsOf<MapOptions>($(element));
  // Vendors change the element that they draw in.
  const [canvas] = $('<div class="map-canvas"></div>')
    .height(Number(height) || USUAL_HEIGHT)
    .appendTo(element);
  window.setTimeout(() => isWanted() && vendor.draw(canvas, { position, level: LEVEL, title: 'You are here!' }, undefined), vendor.delay);
}

function show(element: HTMLElement, value: unknown): void {
  const isWanted = begin(element);
  const text = `${value ?? ''}`;
  element.textContent = text;
  if (!text || !vendorHere()) return;
  const answer = (position?: Position): void => {
    if (position && isWanted()) call('geomap', element, 'displayMap', { latitude: position.lat, longitude: position.lng });
  };
  if (optionsOf<MapOptions>($(element)).address === true) getLocation(text, undefined, answer);
  else getPosition(text, answer);
}

const control = createControl('geomap', {
  marker: 'tarn-map',
  methods: {
    initialize(set, options) {
      set.addClass('tarn-map');
      start('geolocation', set, options);
    },
    displayMap(set, { latitude, longitude }: WebPosition['coords']) {
      for (const element of set.get()) draw(element, { lat: latitude, lng: longitude });
    },
    loadData(set, { coords }: WebPosition) {
      for (const element of set.get()) {
        begin(element);
        element.textContent = `${coords.latitude},${coords.longitude}`;
        call('geomap', element, 'displayMap', coords);
      }
    },
    load: (set) => void call('geolocation', set, 'load'),
    getValue: heldIn,
    /** Where the phone's position is on its way, the row's own counts only if none can be had. */
    setValue(set, value?: unknown) {
      for (const element of set.get()) {
        hold(element, value ?? '');
        show(element, takesPosition(element) ? '' : value);
      }
    },
    error(set, message: string) {
      for (const element of set.get()) {
        show(element, heldIn($(element)));
        tellBelow(element, message);
      }
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    geomap: typeof control;
  }
}
