// How the family's own fields stand in the page: the element of the markup, hidden, and behind it a group with what the user sees and the input
// that carries the value.
import $ from 'jquery';
import { createObj, optionsOf, parseOptions } from '../../kit/control/registry';
import { nameInput, takeName } from '../../kit/desktop/fields/frame';

export interface Group {
  /** What the user sees: the element that a control of the kit is made of. */
  shown: JQuery;
  /** The text that stands for the value. */
  display: HTMLInputElement;
  value: HTMLInputElement;
}

const groups = new WeakMap<Element, Group>();
export const groupOf = (source: Element | undefined): Group | undefined => (source ? groups.get(source) : undefined);

export function makeGroup(source: HTMLElement, name: string, type = 'text'): Group {
  const former = groups.get(source);
  if (former) source.setAttribute('name', former.value.name);
  $(former?.value ?? [])
    .parent()
    .remove();
  const group = $(`<span class="${name}"><input type="${type}" class="${name}-text"></span>`);
  const hidden = (words: string): HTMLInputElement =>
    $<HTMLInputElement>(`<input type="hidden" class="${words}">` as never).appendTo(group)[0];
  const made = { shown: group.children().first(), display: hidden('textbox-display'), value: hidden(`${name}-value textbox-value`) };
  takeName(source, made.value);
  $(source).css('display', 'none').after(group);
  nameInput(source, made.shown[0]);
  groups.set(source, made);
  return made;
}

/** Set just before the user changes the value; what follows such a change does not follow a program's. */
const BY_USER = 'loaded';
export const markUser = (source: Element, byUser = true): void => void $(source).data(BY_USER, byUser);
export const isByUser = (source: Element): boolean => $(source).data(BY_USER) === true;

export const asText = (value: unknown): string => `${value ?? ''}`;

/** The operations that all these fields have. */
export const common = <O extends object>(type: string, build: (source: HTMLElement, options: O) => void) => ({
  options: (set: JQuery): O => optionsOf<O>(set, type),
  parseOptions: (set: JQuery): O => parseOptions(set) as O,
  /** Without options these come from the markup. */
  init(set: JQuery, given?: O): void {
    for (const source of set.get()) {
      const options = given ?? (parseOptions(source) as O);
      const former = groupOf(source)?.value.value;
      $(source).data(type, { options });
      build(source, options);
      // Started anew with other options it keeps its value.
      if (former) ($(source) as unknown as Record<string, (operation: string, value: string) => void>)[type]('setValue', former);
    }
  },
  getValue: (set: JQuery): string => groupOf(set[0])?.value.value ?? '',
});

export const install = (type: string, methods: object): void => void Object.assign($.fn, { [type]: createObj(type, { methods }) });
