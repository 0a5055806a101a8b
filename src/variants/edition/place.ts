// A field for an address, also one that is typed nowhere: its button works while the field itself is read-only.
// Page scripts that draw a map of their own let the user choose from its markers.

import $ from 'jquery';
import type {} from '../../controls/geomap';
import { text } from '../../data/texts';
import '../../controls/place';
import { addButton, buttonOf, lockInput } from '../../core/inputButton';
import { replace } from '../../kit/control/registry';
import { type Bubble, type Marked, openInfoWindow, whenPressed } from '../../kit/maps/markers';

const operations = {
  /** A press on the marker keeps its place as the element's `MarkerValue`, and shows what is there. */
  markerclick(set: JQuery, marked: Marked): void {
    const keep = (name: string, position: string): void =>
      void set.data('MarkerValue', set.place('options').geoFormat === 'Geo' ? position : name);
    whenPressed(marked, keep, (bubble) => set.place('openInfoWindow', bubble));
  },
  openInfoWindow: (_set: JQuery, bubble: Bubble): void => openInfoWindow(bubble),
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
