// A number set by a slider and shown beside it.
import $ from 'jquery';
import { begin, type Control, createObj, optionsOf, stateOf } from '../../kit/control/registry';

export interface SliderOptions {
  /** The lowest number; 0 without it. */
  min?: number;
  /** The highest number; 100 without it. */
  max?: number;
  /** From one number to the next; 1 without it. */
  step?: number;
}

interface State {
  options: SliderOptions;
  /** The number set last, also one between two steps; gone once the user moves the slider. */
  value?: number;
  /** The number was entered or set, and does not only stand for an empty value. */
  entered?: boolean;
}

const stateFor = (element: Element | undefined): State | undefined => stateOf<State>(element, 'slider');
const sliders = (set: JQuery): HTMLInputElement[] => set.get() as HTMLInputElement[];

/** Shows the number given, or the one that the slider stands at. */
function show(slider: HTMLInputElement, entered: boolean, value?: number): void {
  Object.assign(stateFor(slider) ?? {}, { value, entered });
  $(slider)
    .next('output')
    .text(`${$(slider).slider('getValue')}`);
}

const methods = {
  options: (set: JQuery): SliderOptions => optionsOf<SliderOptions>(set, 'slider'),
  init(set: JQuery, given?: SliderOptions): void {
    for (const slider of sliders(set)) {
      const { min = 0, max, step } = begin<SliderOptions>(slider, 'slider', given);
      const value = slider.value || `${min}`;
      $(slider)
        .attr({ type: 'range', min, max: max ?? null, step: step ?? null })
        .next('output')
        .remove();
      slider.value = value;
      $(slider).after('<output class="slider-value"></output>').off('.slider');
      $(slider).on('input.slider change.slider', () => show(slider, true));
      // A press on the number where the slider stands enters that number.
      $(slider).on('pointerup.slider', () => void Object.assign(stateFor(slider) ?? {}, { entered: true }));
    }
  },
  getValue(set: JQuery): number | undefined {
    const slider = sliders(set)[0];
    return slider && (stateFor(slider)?.value ?? slider.valueAsNumber);
  },
  /** An empty value is the lowest one. */
  setValue(set: JQuery, value?: unknown): void {
    for (const slider of sliders(set)) {
      const number = Number.parseFloat(`${value}`);
      const isNumber = !Number.isNaN(number);
      slider.value = isNumber ? `${number}` : slider.min;
      show(slider, isNumber, isNumber ? number : undefined);
    }
  },
  entered: (set: JQuery): boolean => !!stateFor(set.get(0))?.entered,
  readonly: (set: JQuery, locked = false): void => void set.prop('disabled', locked),
};

$.fn.slider = createObj('slider', { methods });
type SliderMethods = typeof methods;

declare global {
  interface SliderOps extends SliderMethods {}
  interface JQuery {
    slider: Control<SliderOps, SliderOptions>;
  }
}
