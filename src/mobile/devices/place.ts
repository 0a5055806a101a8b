// A field for a place near by. Its button opens the page's pop-up with a map, a search and a list around the phone's position.
import $ from 'jquery';
import { baiduPlaces } from '../../kit/maps/places/baidu';
import { googlePlaces } from '../../kit/maps/places/google';
import type { Middle, Place, PlaceVendor } from '../../kit/maps/places/place';
import { locate } from '../../kit/position';
import { reasonOf } from '../../platform/phone/bridge';
import { kit } from '../control/kit';
import { call, createControl, optionsOf, readMarkup, textOf } from '../control/registry';
import { addButton } from '../fields/button';
import { page } from '../pages/helpers';
import { tell } from '../texts/messages';
import { enter, inputs, watchRow } from './field';
import { words } from './texts';

export interface PlaceOptions {
  /** "Geo" keeps the longitude and the latitude of the chosen place, as "12.5,55.75", and not its name. */
  geoFormat?: string;
}

const VALUE = 'value';
const VENDORS = [googlePlaces, baiduPlaces];

/** Longitude first, or the place's name. */
function textFor(input: Element, { name, position: { lat, lng } }: Place): string {
  const { geoFormat } = readMarkup(input) as PlaceOptions;
  return geoFormat === 'Geo' ? `${lng},${lat}` : name;
}

function buildFooter(popup: HTMLElement, ok: () => void): void {
  $(popup).find('.placefooter').remove();
  const theme = popup.dataset.overlayTheme ?? '';
  const column = (side: string, text: string, look: string, press: () => void): JQuery =>
    $(`<div class="ui-block-${side}"></div>`).append(
      $(page.createTextButton(text, theme, look)).on('click', (event) => {
        event.preventDefault();
        press();
      }),
    );
  const columns = $('<fieldset class="ui-grid-a"></fieldset>').append(
    column('a', textOf('form', 'okText'), 'form-ok', ok),
    column('b', textOf('form', 'cancelText'), 'form-cancel', () => kit().closePopup(popup)),
  );
  const footer = $('<div class="placefooter"></div>').append(columns).insertBefore($(popup).find('ul').first());
  kit().enhance(footer[0]);
}

function fillList(list: HTMLElement, places: readonly Place[], choose: (place: Place) => void): void {
  const entries = places.map((place, index) =>
    $('<li>')
      .attr({ index })
      .data('rowData', place)
      .append(
        $('<a href="#" class="list-select"></a>')
          .text(place.name)
          .append($('<p>').text(place.address))
          .on('click', (event) => {
            event.preventDefault();
            choose(place);
          }),
      ),
  );
  $(list).empty().append(entries);
  kit().refresh(list);
}

/** What is marked on the map waits for OK, and goes with the picker. */
function showPicker(input: HTMLInputElement, popup: HTMLElement, vendor: PlaceVendor, middle: Middle): void {
  const stays = watchRow(input);
  const [list] = $(popup).find('ul').get();
  const [search] = $(popup)
    .find<HTMLInputElement>(`#${CSS.escape(`${input.id}_search`)}`)
    .get();
  const [container] = $(popup)
    .find(`#${CSS.escape(`${input.id}_map`)}`)
    .get();
  let marked: Place | undefined;
  const choose = (place?: Place): void => {
    if (!place) return;
    kit().closePopup(popup);
    if (!stays()) return;
    call('place', input, 'setValue', textFor(input, place));
    enter(input, input.value);
  };
  buildFooter(popup, () => choose(marked));
  fillList(list, [], choose);
  if (search) search.value = '';
  kit().openPopup(popup);

  const canvas = $('<div class="map-canvas"></div>').appendTo($(container).empty())[0];
  const map = vendor.open(canvas, middle, (place) => {
    // A press on a marker is one on the map, too.
    if (!place.isPoint || !marked || marked.isPoint) marked = place;
  });
  let newest: object | undefined;
  const find = async (text?: string): Promise<void> => {
    const own = {};
    newest = own;
    const found = await map.find(text);
    if (newest === own && canvas.isConnected) fillList(list, found, choose);
  };
  $(search ?? [])
    .off('change.place')
    .on('change.place', () => void find(search.value.trim()));
  void find();
}

async function open(input: HTMLInputElement): Promise<void> {
  const vendor = VENDORS.find((one) => one.isHere());
  const popup = document.getElementById(`${input.id}_popup`);
  if (!popup) throw new Error(`There is no pop-up #${input.id}_popup`);
  if (!vendor) {
    tell('There is no map on this page.');
    return;
  }
  const stays = watchRow(input);
  const end = kit().showLoading();
  try {
    const found = await locate(() => textOf('geolocation', 'notSupportMessage'));
    if (!stays()) return;
    if ('failure' in found) {
      window.alert(found.failure);
      return;
    }
    const [lat, lng] = found.position.split(',').map(Number);
    const middle = await vendor.lookAround({ lat, lng });
    if (stays()) showPicker(input, popup, vendor, middle);
  } finally {
    end();
  }
}

const control = createControl('place', {
  marker: 'tarn-place',
  methods: {
    initialize: (set) => void set.removeData(VALUE),
    options: (set) => optionsOf(set),
    getValue: (set): unknown => set.first().data(VALUE),
    setValue(set, value?: unknown) {
      set.data({ [VALUE]: value }).val(`${value ?? ''}`);
    },
    open(set) {
      const [input] = inputs(set);
      if (input) open(input).catch((error) => window.alert(reasonOf(error)));
    },
    createButton(set) {
      for (const input of inputs(set)) {
        $(input).prop('readOnly', true).removeAttr('onclick').off('click');
        addButton(input, 'grid', words.placeText, () => void call('place', input, 'open'));
      }
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    place: typeof control;
  }
}
