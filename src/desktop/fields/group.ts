// How the family's own fields stand in the page: the element of the markup, hidden, and behind it a group with what the user sees and the input
// that carries the value.
import $ from 'jquery';
import { createObj, optionsOf, parseOptions } from '../../kit/control/registry';
import { type ControlName, type Controls, controlNamed, fieldTypes } from '../../kit/desktop/control';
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

/** The elements that the user sees, on which controls of the kit stand. */
export const shownIn = (set: JQuery): JQuery => $(set.get().flatMap((source) => groupOf(source)?.shown.get() ?? []));

type Shared = Omit<Controls['textbox'], 'options' | 'textbox' | 'getValue' | 'setValue' | 'getText' | 'setText' | 'destroy'>;

/** What the control of the kit does that a field shows itself in. */
export function handedOn(type: ControlName, shown: 'textbox' | 'datebox', find = shownIn): Shared {
  const hand = (operation: keyof Shared) => (set: JQuery, given?: unknown) =>
    controlNamed(shown)?.call(find(set), operation, given) as never;
  const lock = hand('readonly');
  return {
    clear: (set) => void controlNamed(type)?.call(set, 'setValue', ''),
    resize: hand('resize'),
    enable: hand('enable'),
    disable: hand('disable'),
    readonly(set, readonly = true) {
      for (const source of set.get()) Object.assign(optionsOf($(source), type), { readonly });
      lock(set, readonly);
    },
    fault: hand('fault'),
    validate: hand('validate'),
    enableValidation: hand('enableValidation'),
    disableValidation: hand('disableValidation'),
  };
}

/** Makes a control of the family. */
export const install = (type: ControlName, methods: object): void => void Object.assign($.fn, { [type]: createObj(type, { methods }) });

/** Makes one that is a field of forms. */
export function installField(type: ControlName, methods: object): void {
  install(type, methods);
  fieldTypes.push(type);
}
