// A field for an address, also one that is typed nowhere: its button works while the field itself is read-only.
// Page scripts that draw a map of their own let the user choose from its markers.

import $ from 'jquery';
import type {} from '../../controls/geomap';
import { text } from '../../data/texts';
import '../../controls/place';
import { addButton, buttonOf, lockInput } from '../../core/inputButton';
import { escapeText } from '../../data/markup';
import { replace } from '../../kit/control/registry';
import { outside, type Position } from '../../kit/maps/vendor';

/** The vendors' own objects. */
interface Marker {
  addListener?(event: 'click', pressed: () => void): void;
  addEventListener?(event: 'click', pressed: () => void): void;
  getPosition(): Position;
}
interface VendorMap {
  openInfoWindow(bubble: object, at: Position): void;
}
interface Marked {
  marker: Marker;
  map: VendorMap;
  /** The name of the place. */
  content: string;
  /** Where it is, for the first vendor. */
  position?: { lat: number | (() => number); lng: number | (() => number) };
}

const numberOf = (degrees: number | (() => number)): number => (typeof degrees === 'function' ? degrees() : degrees);

/** The first vendor's map has one window for all markers: the page's own, if it has one. */
function openShared({ map, marker, content }: Marked): void {
  const page = window as unknown as { infowindow?: { setContent(content: Node): void; open(map: object, marker: object): void } };
  page.infowindow ??= new (outside('google').maps.InfoWindow)();
  page.infowindow?.setContent(document.createTextNode(content));
  page.infowindow?.open(map, marker);
}

const operations = {
  /** A press on the marker keeps its place as the element's `MarkerValue`, and shows what is there. */
  markerclick(set: JQuery, marked: Marked): void {
    const { marker, map, content } = marked;
    const pressed = (): void => {
      const { lat, lng } = marked.position ?? marker.getPosition();
      set.data('MarkerValue', set.place('options').geoFormat === 'Geo' ? `${numberOf(lng)},${numberOf(lat)}` : content);
      if (marker.addListener) openShared(marked);
      else set.place('openInfoWindow', { map, content, p: marker });
    };
    if (marker.addListener) marker.addListener('click', pressed);
    else marker.addEventListener?.('click', pressed);
  },
  openInfoWindow(_set: JQuery, { map, content, p }: { map: VendorMap; content: string; p: Marker }): void {
    const { InfoWindow } = outside('BMap');
    map.openInfoWindow(new InfoWindow('', { width: 100, height: 40, title: escapeText(content) }), p.getPosition());
  },
  /** The button of a field that nobody types into. */
  createButton(set: JQuery): void {
    for (const input of set.get()) {
      $(input).prop('readOnly', true).off('click');
      addButton(input, { icon: 'globe', title: text('whereIAm') }).on('click', () => $(input).place('open'));
    }
  },
};

const { methods } = $.fn.place;
replace(methods, 'init', (live) => (set, given) => {
  live(set, given);
  for (const element of set.get()) buttonOf(element).prop('disabled', false);
});
Object.assign(methods, operations, { readonly: lockInput });

type Operations = typeof operations;
declare module '../../controls/place' {
  interface PlaceOptions {
    /** "Geo" keeps a chosen marker's longitude and latitude in the place of its name. */
    geoFormat?: string;
  }
}
declare global {
  interface PlaceOps extends Operations {}
}
