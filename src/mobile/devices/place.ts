// A field for a place near by. Its button opens the page's pop-up with a map, a search and a list around the phone's position.
import $ from 'jquery';
import { type Bubble, type Marked, openInfoWindow, whenPressed } from '../../kit/maps/markers';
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
/** What a press on a marker has chosen waits there for OK. */
const MARKED = 'MarkerValue';
const VENDORS = [googlePlaces, baiduPlaces];

/** Where a place is, or its name. */
const textFor = (input: Element, name: string, position: string): string =>
  (readMarkup(input) as PlaceOptions).geoFormat === 'Geo' ? position : name;

const textOfPlace = (input: Element, { name, position: { lat, lng } }: Place): string => textFor(input, name, `${lng},${lat}`);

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
      .data({ rowData: place.record })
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
  const field = $(input).removeData(MARKED);
  const [list] = $(popup).find('ul').get();
  const [search] = $(popup)
    .find<HTMLInputElement>(`#${CSS.escape(`${input.id}_search`)}`)
    .get();
  const [container] = $(popup)
    .find(`#${CSS.escape(`${input.id}_map`)}`)
    .get();
  let pointed = '';
  const take = (text: string): void => {
    kit().closePopup(popup);
    if (!stays()) return;
    call('place', input, 'setValue', text);
    enter(input, input.value);
  };
  const choose = (place: Place): void => take(textOfPlace(input, place));
  buildFooter(popup, () => {
    const text = (field.data(MARKED) as string | undefined) || pointed;
    field.removeData(MARKED);
    if (text) take(text);
  });
  fillList(list, [], choose);
  if (search) search.value = '';
  kit().openPopup(popup);

  const canvas = $('<div class="map-canvas"></div>').appendTo($(container).empty())[0];
  const mark = (marked: Marked): void => void call('place', input, 'markerclick', marked);
  const map = vendor.open(canvas, middle, mark, (place) => {
    pointed = textOfPlace(input, place);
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
    /** A press on the marker keeps its place as the field's `MarkerValue`, and shows what is there. */
    markerclick(set, marked: Marked) {
      const [input] = inputs(set);
      const keep = (name: string, position: string): void => void set.data(MARKED, textFor(input, name, position));
      if (input) whenPressed(marked, keep, (bubble) => void call('place', input, 'openInfoWindow', bubble));
    },
    openInfoWindow: (_set, bubble: Bubble) => openInfoWindow(bubble),
    createButton(set) {
      for (const input of inputs(set)) {
        const isNew = addButton(input, 'grid', words.placeText, () => void call('place', input, 'open'));
        if (isNew) $(input).prop('readOnly', true).removeAttr('onclick').off('click');
      }
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    place: typeof control;
  }
}
