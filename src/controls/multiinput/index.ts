// One text in several boxes, such as a number with its extension.
import $ from 'jquery';
import { spreadValue } from '../../data/fields/list';
import { begin, type Control, createObj, optionsOf } from '../../kit/control/registry';

export interface MultiinputOptions {
  /** What stands between the parts in the stored text, such as "-". No part may hold it. */
  separator?: string;
  /** Words around the boxes: `[{text:'Tel.'},{text:'ext.',showTextbox:true}]`. The first stands before the field, each further one may have a box behind it. */
  items?: { text?: string; showTextbox?: boolean }[];
  /** How many boxes there are, with the separator between them; without `items`. */
  count?: number;
}

/** Families differ in how the boxes make one text. */
const defaults = {
  /** What stands between two boxes. */
  label: ({ separator }: MultiinputOptions): string | undefined => separator,
  join: (values: string[], { separator = '' }: MultiinputOptions): string => values.join(separator),
  split: (value: unknown, { separator }: MultiinputOptions, boxes: number): string[] => spreadValue(value, separator, boxes),
};

const groupOf = (element: Element): JQuery => $(element).closest('.multiinput') as JQuery;
const boxesOf = (element: Element): HTMLInputElement[] => groupOf(element).find<HTMLInputElement>('input').get();

const label = (text = ''): JQuery => $('<span class="input-group-addon"></span>').text(text);

/** A further box carries no name: the row has one value for all. */
function box(element: HTMLInputElement): JQuery {
  const further = $<HTMLInputElement>('<input type="text" class="form-control" autocomplete="off">');
  further.attr('aria-labelledby', element.getAttribute('aria-labelledby'));
  if (element.inputMode) further.prop('inputMode', element.inputMode);
  return further.on('change', () => void $(element).trigger('change')) as unknown as JQuery;
}

function layOut(element: HTMLInputElement, options: MultiinputOptions): void {
  const { items, count = 1 } = options;
  if (!groupOf(element).length) $(element).wrap('<div class="multiinput input-group"></div>');
  $(element).attr('autocomplete', 'off').siblings().remove();
  if (items?.length) {
    const [first, ...others] = items;
    $(element).before(label(first.text));
    for (const { text, showTextbox } of others) groupOf(element).append(label(text), showTextbox ? box(element) : []);
  } else {
    for (let i = 1; i < count; i++) groupOf(element).append(label($.fn.multiinput.defaults.label(options)), box(element));
  }
}

const methods = {
  options: (set: JQuery): MultiinputOptions => optionsOf<MultiinputOptions>(set, 'multiinput'),
  init(set: JQuery, given?: MultiinputOptions): void {
    for (const element of set.get()) layOut(element as HTMLInputElement, begin<MultiinputOptions>(element, 'multiinput', given));
  },
  getValue(set: JQuery): string | undefined {
    const element = set.get(0);
    const values = element && boxesOf(element).map(({ value }) => value);
    return values && $.fn.multiinput.defaults.join(values, set.multiinput('options'));
  },
  /** The separators alone are no entry. */
  blank: (set: JQuery): boolean => set.get().every((element) => boxesOf(element).every(({ value }) => !value)),
  setValue(set: JQuery, value?: unknown): void {
    for (const element of set.get()) {
      const boxes = boxesOf(element);
      const parts = $.fn.multiinput.defaults.split(value, $(element).multiinput('options'), boxes.length);
      for (const [i, input] of boxes.entries()) input.value = parts[i] ?? '';
    }
  },
  readonly(set: JQuery, locked = false): void {
    for (const element of set.get()) $(boxesOf(element)).prop('disabled', !!locked);
  },
};

$.fn.multiinput = createObj('multiinput', { methods, defaults });
type MultiinputMethods = typeof methods;

declare global {
  interface MultiinputOps extends MultiinputMethods {}
  interface JQuery {
    multiinput: Control<MultiinputOps, MultiinputOptions, typeof defaults>;
  }
}
