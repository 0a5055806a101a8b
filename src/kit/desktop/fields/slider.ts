// A number on a line between two bounds, with marks below it.
import $ from 'jquery';
import { contextOf, guard } from '../../control/registry';
import { defineControl, optionsOf } from '../control';
import { nameInput, takeName } from './frame';

export interface SliderOptions {
  /** The lowest number; 0 without it. */
  min?: number;
  /** The highest number; 100 without it. */
  max?: number;
  /** From one number to the next; 1 without it. */
  step?: number;
  /** What it begins with; the lowest number without it. */
  value?: number;
  /** Marks below the line, from its beginning to its end: `[1,'|',12]`. "|" is a mark without a text. */
  rule?: readonly unknown[];
  /** Shows the value beside the line. */
  showTip?: boolean;
  /** Answers the words that stand there for a value. */
  tip?(value: number): string;
  /** Nobody can change the value. */
  readonly?: boolean;
  /** The same as `readonly`. */
  disabled?: boolean;
  /** How wide it is: in pixels, or a text such as "100%". */
  width?: number | string;
  /** The user has changed the value. */
  onChange?(this: JQuery, value: number): void;
}

const parts = new WeakMap<Element, { box: JQuery; line: HTMLInputElement; value: HTMLInputElement }>();

function show(source: HTMLElement, options: SliderOptions, standing: boolean): void {
  if (!standing) {
    const box = $('<span class="slider"><input type="range"><output></output><span class="slider-rule" aria-hidden="true"></span></span>');
    const value = $<HTMLInputElement>('<input type="hidden" class="textbox-value">' as never).appendTo(box)[0];
    const [line] = box.children('[type=range]').get() as HTMLInputElement[];
    parts.set(source, { box, line, value });
    takeName(source, value);
    nameInput(source, line);
    $(source).css('display', 'none').after(box);
    line.addEventListener('input', () => {
      methods.setValue($(source), line.value);
      guard('slider onChange', source, () => options.onChange?.call(contextOf(source), Number(line.value)), undefined);
    });
  }
  const own = parts.get(source);
  if (!own) return;
  const { min = 0, max = 100, step = 1, value = min, rule = [], showTip, readonly, disabled, width } = options;
  $(own.line)
    .attr({ min, max, step })
    .prop('disabled', !!readonly || !!disabled);
  own.box
    .css('width', width ?? '')
    .children('output')
    .prop('hidden', !showTip);
  const marks = rule.map((mark) => $('<span></span>').text(mark === '|' ? '' : `${mark}`) as unknown as JQuery);
  own.box.children('.slider-rule').empty().append(marks);
  if (!standing) methods.setValue($(source), value);
}

const methods = {
  options: (set: JQuery): SliderOptions => optionsOf<SliderOptions>(set, 'slider') ?? {},
  getValue: (set: JQuery): string => parts.get(set[0])?.value.value ?? '',
  setValue(set: JQuery, wanted: unknown): void {
    for (const source of set.get()) {
      const own = parts.get(source);
      if (!own) continue;
      own.line.value = `${wanted ?? ''}`;
      own.value.value = `${wanted ?? ''}`;
      const { tip } = optionsOf<SliderOptions>(source, 'slider') ?? {};
      const words = tip ? tip(Number(own.line.value)) : own.value.value;
      own.box.children('output').text(words);
      if (tip) own.line.setAttribute('aria-valuetext', words || own.value.value);
    }
  },
  readonly(set: JQuery, readonly = true): void {
    for (const source of set.get()) {
      Object.assign(optionsOf(source, 'slider') ?? {}, { readonly });
      $(parts.get(source)?.line ?? []).prop('disabled', readonly);
    }
  },
  resize: (set: JQuery, width: number | string): void => set.get().forEach((source) => void parts.get(source)?.box.css('width', width)),
  /** @internal */
  destroy(set: JQuery): void {
    for (const source of set.get()) parts.get(source)?.box.remove();
    set.remove();
  },
};

defineControl<SliderOptions>('slider', { show, methods, isField: true });

declare module '../control' {
  interface Controls {
    slider: typeof methods;
  }
}
