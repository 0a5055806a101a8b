// One text in several boxes, such as a number with its extension.
import $ from 'jquery';
import { begin, type Control, createObj, optionsOf } from '../../core/registry';
import { splitValue } from '../../data/fields/list';

export interface MultiinputOptions {
  separator?: string;
  /** Labels, of which all but the first may have a box behind them; the first stands before the field. */
  items?: { text?: string; showTextbox?: boolean }[];
  /** So many boxes with the separator between them; used without `items`. */
  count?: number;
}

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

function layOut(element: HTMLInputElement, { items, count = 1, separator }: MultiinputOptions): void {
  if (!groupOf(element).length) $(element).wrap('<div class="multiinput input-group"></div>');
  $(element).attr('autocomplete', 'off').siblings().remove();
  if (items?.length) {
    const [first, ...others] = items;
    $(element).before(label(first.text));
    for (const { text, showTextbox } of others) groupOf(element).append(label(text), showTextbox ? box(element) : []);
  } else {
    for (let i = 1; i < count; i++) groupOf(element).append(label(separator), box(element));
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
    return values?.join(set.multiinput('options').separator ?? '');
  },
  setValue(set: JQuery, value?: unknown): void {
    for (const element of set.get()) {
      const parts = splitValue(value, $(element).multiinput('options').separator);
      for (const [i, input] of boxesOf(element).entries()) input.value = parts[i] ?? '';
    }
  },
  readonly(set: JQuery, locked = false): void {
    for (const element of set.get()) $(boxesOf(element)).prop('disabled', !!locked);
  },
};

$.fn.multiinput = createObj('multiinput', { methods });
type MultiinputMethods = typeof methods;

declare global {
  interface MultiinputOps extends MultiinputMethods {}
  interface JQuery {
    multiinput: Control<MultiinputOps, MultiinputOptions>;
  }
}
