// The width and place of a control among the twelve columns of a page, drawn as bars for narrow and for wide screens.
import $ from 'jquery';
import { COLUMNS, type ColumnPlaces, readPlaces, type Screen, writePlaces } from '../../data/properties/columnClass';
import { call, start } from '../../kit/desktop/control';
import '../../kit/desktop/drag';
import '../../kit/desktop/fields/slider';
import { propertyWindow } from './window';

/** Pixels that a column takes in each track. */
const UNITS: Record<Screen, number> = { xs: 35, sm: 70 };
const CAPTIONS: Record<Screen, string> = { xs: 'width < 768px', sm: 'width >= 768px' };
/**
 * The least width in pixels that a bar can be dragged to: two columns of 35 in the narrow track,
 * one of 70 in the wide one.
 */
const LEAST = 70;
const FARTHEST = 11;
const MARKS = [-11, -8, -4, 0, 4, 8, 11];

/** Whole columns; half of one doesn't count. */
const columnsIn = (length: number, unit: number): number => Math.floor(length / unit) + (length % unit > Math.floor(unit / 2) ? 1 : 0);

/** Writes on a bar how wide it is, and where it begins. */
function refreshText({ bar, left = 0 }: { bar: JQuery; left?: number }): void {
  // The id of a bar is its screen, which decides both the unit and the word on the label.
  const id = bar.attr('id') as Screen;
  // The width is measured on the bar itself, so it must be set before this is called. A wide bar
  // of 420 pixels at 140 reads sm-6 and offset-2.
  const width = columnsIn(bar.outerWidth() ?? 0, UNITS[id]);
  bar.children('.place-label').text(`${id}-${width}${left ? `\noffset-${columnsIn(left, UNITS.sm)}` : ''}`);
}

/**
 * 3 gives push-3, -2 gives pull-2, and 0 gives no words.
 */
const tip = (value: number): string => (value ? `${value > 0 ? 'push' : 'pull'}-${Math.abs(value)}` : '');

/** Arrow keys change a number. */
const onArrows = (part: JQuery, label: string, change: (step: number) => void): JQuery =>
  part.attr({ role: 'slider', tabindex: 0, 'aria-label': label, 'aria-valuemax': COLUMNS }).on('keydown', (event) => {
    const steps: Record<string, number> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 };
    // Keys pressed in something inside the part bubble up to here and are left alone.
    if (event.target !== part[0] || !(event.key in steps)) return;
    event.preventDefault();
    change(steps[event.key]);
  });

/**
 * `places` holds the state in whole columns. Keys, dragging and sliders change it, and draw()
 * brings the bars, labels and sliders into line with it.
 */
function build({ element }: { element: JQuery }) {
  let places: ColumnPlaces = readPlaces('');
  let stored: unknown;
  element.addClass('places');

  const draw = (): void => {
    for (const screen of ['xs', 'sm'] as const) {
      const { width, offset, order } = places[screen];
      const unit = UNITS[screen];
      bars[screen].css({ width: width * unit, left: offset * unit });
      bars[screen].children('.place-edge').attr('aria-valuenow', width);
      // Only the label of the wide bar gets a role, from onArrows below, so the narrow one is
      // passed over.
      bars[screen].children('.place-label[role]').attr('aria-valuenow', offset);
      refreshText({ bar: bars[screen], left: offset * unit });
      call('slider', orders[screen], 'setValue', order);
    }
  };
  const widen = (screen: Screen, wanted: number): void => {
    const place = places[screen];
    // Width and offset together never exceed the twelve columns: with an offset of 4 the width
    // stays between 1 and 8.
    place.width = Math.max(1, Math.min(wanted, COLUMNS - place.offset));
  };
  const shift = (wanted: number): void => {
    const { sm } = places;
    // The same limit from the other side: a width of 6 lets the offset go from 0 to 6.
    sm.offset = Math.max(0, Math.min(wanted, COLUMNS - sm.width));
  };

  const barFor = (screen: Screen): JQuery => {
    const unit = UNITS[screen];
    const whole = COLUMNS * unit;
    const bar = $('<div class="place"><div class="place-label"></div><div class="place-edge"></div></div>').attr('id', screen);
    onArrows(bar.children('.place-edge'), `col-${screen}`, (step) => {
      widen(screen, places[screen].width + step);
      draw();
    });
    start('resizable', bar, {
      minWidth: LEAST,
      maxWidth: whole,
      edge: 8,
      // While the edge is dragged, `places` has whole columns already, but the bar follows the
      // pointer by pixels; draw() brings it to the full column at the end.
      onResize(width: number) {
        widen(screen, columnsIn(width, unit));
        // Keeps the bar within its track: in the wide one, with an offset of 2, it ends at 840 -
        // 140 = 700 pixels.
        bar.css('width', Math.min(width, whole - places[screen].offset * unit));
        refreshText({ bar, left: places[screen].offset * unit });
      },
      onStop: draw,
    });
    return bar;
  };
  const orderFor = (screen: Screen): JQuery => {
    const field = $('<input>').attr({ id: `${screen}o`, 'aria-label': `col-${screen}-push / col-${screen}-pull` });
    return field;
  };
  const orders = { xs: orderFor('xs'), sm: orderFor('sm') };
  const bars = { xs: barFor('xs'), sm: barFor('sm') };
  for (const screen of ['xs', 'sm'] as const) {
    const head = $('<div class="places-head"></div>').append($('<span></span>').text(CAPTIONS[screen]), orders[screen]);
    const track = $('<div class="places-track"></div>').addClass(`places-${screen}`).append(bars[screen]);
    element.append(head, track);
    // The rule has 2 * 11 + 1 = 23 entries, from -11 to 11. Those in MARKS get a stroke, the
    // others a space that doesn't collapse.
    start('slider', orders[screen], {
      width: 300,
      min: -FARTHEST,
      max: FARTHEST,
      rule: Array.from({ length: 2 * FARTHEST + 1 }, (_mark, i) => (MARKS.includes(i - FARTHEST) ? '|' : '\u00a0')),
      showTip: true,
      tip,
      value: 0,
      // Nothing is drawn again, as neither the bars nor their labels show the order.
      onChange(value: number) {
        places[screen].order = value;
      },
    });
  }
  onArrows(bars.sm.children('.place-label'), 'col-sm-offset', (step) => {
    shift(places.sm.offset + step);
    draw();
  });
  start('draggable', bars.sm, {
    handle: '.place-label',
    onDrag(position: { left: number; top: number }) {
      shift(columnsIn(Math.max(0, position.left), UNITS.sm));
      // The snapped place is written back into the object that was handed in. At 150 pixels the
      // rest of 10 doesn't count and left becomes 140; at 180 the rest of 40 is more than half, so
      // it becomes 210. The top stays 0, in the track.
      Object.assign(position, { left: places.sm.offset * UNITS.sm, top: 0 });
      refreshText({ bar: bars.sm, left: position.left });
    },
    onStop: draw,
  });
  return {
    write(value: unknown): void {
      // Kept beside the places because writePlaces gets both: the places as they are now and the
      // value as it came.
      stored = value;
      places = readPlaces(value);
      draw();
    },
    read: (): string => writePlaces(places, stored),
  };
}

export const columnClass = {
  ...propertyWindow({ title: 'Column Class Editor', width: 874, height: 280, build }),
  refreshText,
};
