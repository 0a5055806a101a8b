// A field of colours: hues from left to right, dark from top to bottom, and beside it how strong they are.
import $ from 'jquery';
import { type Colour, digitsOf, readColour, writeColour } from '../../data/properties/colour';
import { followPointer } from '../../kit/desktop/pointer';
import { caption, ownWords } from '../support/words';

const within = (value: number, most: number): number => Math.max(0, Math.min(value, most));

const paint = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D;

/** The six digits of what is typed, which may also be a colour's name, or any other text that browsers know as one without shine-through. */
function digitsIn(typed: string): string | undefined {
  const [over, again] = ['#000000', '#ffffff'].map((former) => {
    paint.fillStyle = former;
    paint.fillStyle = typed;
    return paint.fillStyle;
  });
  return digitsOf(typed) ?? (over === again ? digitsOf(over) : undefined);
}

export interface Picker {
  /** Shows a colour as the former and as the new one. */
  show(text: string): void;
  /** A colour that was picked is written in six digits; any other text stays as it is. */
  value(): string;
  /** False after showing that what is typed is none. */
  check(): boolean;
}

/** A part that is pressed, dragged over, or moved about in by arrow keys; `move` gets shares of its width and height. */
function field(part: JQuery, thumb: JQuery, move: (x: number, y: number) => void, step: (x: number, y: number) => void): void {
  part.on('pointerdown', ({ originalEvent }) => {
    const press = originalEvent as PointerEvent;
    const { left, top, width, height } = part[0].getBoundingClientRect();
    const goTo = (x: number, y: number): void =>
      move(within((press.clientX + x - left) / width, 1), within((press.clientY + y - top) / height, 1));
    goTo(0, 0);
    followPointer(press, goTo);
    press.preventDefault();
    thumb.trigger('focus');
  });
  thumb.on('keydown', (event) => {
    const steps: Record<string, [number, number]> = { ArrowLeft: [-1, 0], ArrowRight: [1, 0], ArrowUp: [0, -1], ArrowDown: [0, 1] };
    if (!(event.key in steps)) return;
    event.preventDefault();
    const [x, y] = steps[event.key];
    const size = event.shiftKey ? 10 : 1;
    step(x * size, y * size);
  });
}

/** Builds one in a place. */
export function colourPicker(place: JQuery): Picker {
  const thumb = (label: string): JQuery => $('<span class="colour-thumb" role="slider" tabindex="0"></span>').attr('aria-label', label);
  const [spot, strength] = [thumb(ownWords('Hue, brightness')), thumb(ownWords('Saturation'))];
  const area = $('<div class="colour-area"></div>').append(spot);
  const bar = $('<div class="colour-bar"></div>').append(strength);
  const input = $<HTMLInputElement>('<input class="field" spellcheck="false" aria-label="#">' as never);
  const fresh = $('<div class="colour-new"></div>');
  const former = $('<button type="button" class="colour-former"></button>').attr({
    title: caption('reset'),
    'aria-label': caption('reset'),
  });
  const chosen = $('<div class="colour-chosen"></div>').append($('<div class="colour-pair"></div>').append(fresh, former), input);
  place.addClass('colour-picker').append(area, bar, chosen);

  let colour: Colour = { hue: 0, saturation: 1, brightness: 1 };
  let value = '';
  let start = '';

  const drawSwatch = (swatch: JQuery, words: string): void => {
    const digits = digitsOf(words);
    swatch.css('background-color', '').css('background-color', digits ? `#${digits}` : words);
    swatch.toggleClass('colour-none', !words);
  };
  const draw = (): void => {
    const { hue, saturation, brightness } = colour;
    area[0].style.setProperty('--paleness', `${1 - saturation}`);
    bar[0].style.setProperty('--strong', `#${writeColour({ ...colour, saturation: 1 })}`);
    bar[0].style.setProperty('--weak', `#${writeColour({ ...colour, saturation: 0 })}`);
    const words = `${Math.round(hue)}°, ${Math.round(brightness * 100)}%`;
    spot.css({ left: `${(hue / 360) * 100}%`, top: `${(1 - brightness) * 100}%` });
    spot.attr({ 'aria-valuemax': 360, 'aria-valuenow': Math.round(hue), 'aria-valuetext': words });
    strength.css('top', `${(1 - saturation) * 100}%`).attr({ 'aria-valuenow': Math.round(saturation * 100) });
    drawSwatch(fresh, value);
    drawSwatch(former, start);
  };
  const take = (words: string, shown = words): void => {
    const digits = digitsOf(words);
    if (digits) colour = readColour(digits);
    value = words;
    input.val(shown);
    input[0].setCustomValidity('');
    draw();
  };
  const change = (changes: Partial<Colour>): void => {
    colour = { ...colour, ...changes };
    value = `#${writeColour(colour)}`;
    input.val(value);
    input[0].setCustomValidity('');
    draw();
  };

  field(
    area,
    spot,
    (x, y) => change({ hue: Math.min(x * 360, 359), brightness: 1 - y }),
    (x, y) => change({ hue: within(colour.hue + x, 359), brightness: within(colour.brightness - y / 100, 1) }),
  );
  field(
    bar,
    strength,
    (_x, y) => change({ saturation: 1 - y }),
    (x, y) => change({ saturation: within(colour.saturation + (x - y) / 100, 1) }),
  );
  former.on('click', () => take(start));
  // What is typed counts as soon as it is a colour, or nothing at all.
  input.on('input', () => {
    const typed = `${input.val()}`;
    const digits = digitsIn(typed);
    if (digits) take(`#${digits}`, typed);
    else if (!typed.trim()) take('', typed);
    else if (typed === start) take(start);
    else input[0].setCustomValidity(ownWords('Write a colour as #1c6f8a, or by its English name.'));
  });
  input.on('change', () => void (input[0].validity.valid && input.val(value)));
  return {
    show(words) {
      start = words;
      take(words);
    },
    value: () => value,
    check: () => input[0].reportValidity(),
  };
}
