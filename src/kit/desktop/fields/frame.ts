// What all fields that take a text have in common: a frame with the text, buttons at its end, and the input that carries the value for the form.
// The page's own element stays before it, hidden, and is the one on which the control is called.
import $ from 'jquery';
import { text } from '../../../data/texts';
import { asText } from '../../../data/values';
import { contextOf, guard } from '../../control/registry';
import { afterPress } from '../../press';
import { tellChange } from '../../typing';
import { signButton, type Tool } from '../box';
import { optionsOf } from '../control';
import { atNextPress } from '../nextPress';
import { check } from './rules';

export interface TextOptions {
  /** What the field begins with. A form that shows a record puts the record's value in its place. */
  value?: unknown;
  /** How wide the field is: in pixels, or a text such as "100%". */
  width?: number | string;
  /** How high the field is: in pixels, or a text such as "10em". */
  height?: number | string;
  /** The field must have a value before it is saved. */
  required?: boolean;
  /** Nobody can change the value. */
  readonly?: boolean;
  /** Greys the field out: nobody can change or reach it. Its value is saved all the same. */
  disabled?: boolean;
  /** `false` keeps users from typing: only the field's own list or calendar enters something. */
  editable?: boolean;
  /** The rule that an entry must pass, such as `maxLength[200]`. */
  validType?: string;
  /** What users read at a required field that is empty. */
  missingMessage?: string;
  /** The most characters that can be typed. */
  maxLength?: number;
  /** What the empty field shows until somebody types. */
  prompt?: string;
  /** Takes a text of several lines; `height` makes room for them. */
  multiline?: boolean;
  /** Hides what is typed, as a password field does. Browsers offer the user's own password there, unless this is "other". */
  hidden?: boolean | 'other';
  /** Signs at the end of the field that can be pressed: `[{iconCls:'icon-search',text:'Look up',handler:lookUp}]`. */
  icons?: Tool[];
  /** Shows no faults at the field. */
  novalidate?: boolean;
  /** @internal For a field that shows another text than it stores: the value that is checked. */
  stored?(): string;
  /** @internal What is wrong with the value beside these checks; empty when nothing is. */
  fault?(): string;
  /** The user has changed the value. */
  onChange?(this: JQuery, value: string, former: string): void;
}

export interface Frame {
  source: HTMLElement;
  frame: HTMLElement;
  /** Where the user types. */
  input: HTMLInputElement;
  /** Carries the name and the value. */
  value: HTMLInputElement;
  /** The value that the page knows; another one that the user enters is a change. */
  told: string;
}

const frames = new WeakMap<Element, Frame>();
export const frameOf = (source: Element | undefined): Frame | undefined => (source ? frames.get(source) : undefined);
export const framesOf = (set: JQuery): Frame[] => set.get().flatMap((source) => frames.get(source) ?? []);

let made = 0;

/** The label of the hidden element names the text that stands for it; in a form that is the cell before. */
export function nameInput(source: HTMLElement, input: HTMLElement): void {
  made += 1;
  input.id = `text-${made}`;
  const [own] = source.id ? $(`label[for="${CSS.escape(source.id)}"]`).get() : [];
  if (own instanceof HTMLLabelElement) own.htmlFor = input.id;
  const [before] = $(source).closest('td').prev('td, th').get();
  const name = source.getAttribute('aria-label') ?? source.title;
  if (name) input.setAttribute('aria-label', name);
  else if (!own && before) {
    before.id ||= `label-${made}`;
    input.setAttribute('aria-labelledby', before.id);
  }
}

/** Hands the name of an element over to the input that has its value from now on. */
export function takeName(source: HTMLElement, value: HTMLInputElement): void {
  const name = source.getAttribute('name');
  if (name === null) return;
  source.setAttribute('textboxname', name);
  source.removeAttribute('name');
  value.name = name;
}

export function makeFrame(source: HTMLElement, type: string, { multiline }: TextOptions): Frame {
  const frame = $('<span class="field"></span>').append($(multiline ? '<textarea></textarea>' : '<input>'));
  frame.children().attr({ class: 'field-text', autocomplete: 'off' });
  const value = $<HTMLInputElement>('<input type="hidden" class="textbox-value">' as never).appendTo(frame);
  const made = { source, frame: frame[0], input: frame.children('.field-text')[0] as HTMLInputElement, value: value[0], told: '' };
  takeName(source, made.value);
  nameInput(source, made.input);
  source.style.display = 'none';
  frame.addClass(`field-${type}`).toggleClass('field-multiline', !!multiline).insertAfter(source);
  frames.set(source, made);
  return made;
}

/** Shows what has changed among the options. */
export function dressFrame({ frame, input }: Frame, options: TextOptions): void {
  const { width, height, required, readonly, disabled, editable = true, maxLength, prompt, hidden, icons = [] } = options;
  if (width !== undefined) $(frame).css('width', width);
  if (height !== undefined) $(frame).css('height', height);
  $(frame).toggleClass('field-readonly', !!readonly).toggleClass('field-disabled', !!disabled);
  Object.assign(input, { readOnly: !!readonly || !editable, disabled: !!disabled });
  if (hidden) Object.assign(input, { type: 'password', autocomplete: hidden === 'other' ? 'new-password' : 'current-password' });
  $(input).attr({ maxlength: maxLength ?? null, placeholder: prompt ?? null, 'aria-required': required ? 'true' : null });
  $(frame).children('.field-button').remove();
  // The keyboard stays in the text: what opens beside it brings it back there.
  const keepFocus = (event: JQuery.Event): void => {
    event.preventDefault();
    input.focus();
  };
  const buttons = icons.map((icon) =>
    signButton(icon)
      .attr({ class: 'field-button', tabindex: -1 })
      .prop('disabled', !!readonly || !!disabled)
      .on('mousedown focus', keepFocus),
  );
  $(input).after(buttons as unknown as JQuery);
}

/** Says beside the field what is wrong, or takes that away. */
function mark({ frame, input }: Frame, message: string): void {
  const id = `${input.id}-fault`;
  $(frame).toggleClass('field-invalid', !!message);
  $(input).attr({ 'aria-invalid': message ? 'true' : null, 'aria-describedby': message ? id : null });
  $(frame).next('.field-message').remove();
  if (message) $('<span class="field-message"></span>').attr('id', id).text(message).insertAfter(frame);
}

/** What is wrong with the value of a field; an empty text when nothing is. */
export function faultOf({ source, value }: Frame, type: string): string {
  const { required, validType, missingMessage = text('validateNull'), stored, fault } = optionsOf<TextOptions>(source, type) ?? {};
  const checked = stored?.() ?? value.value;
  const own = fault?.();
  if (own) return own;
  return required && checked === '' ? missingMessage : check(validType, checked);
}

/** Lets the page know that the user has changed the value. */
export function tellValue({ source, value }: Frame, type: string, former: string): void {
  const { onChange } = optionsOf<TextOptions>(source, type) ?? {};
  if (value.value !== former) guard(`${type} onChange`, source, () => onChange?.call(contextOf(source), value.value, former), undefined);
}

/** How a kind of field reads what is typed, and writes its value. */
export interface Wording {
  /** The value that a typed text stands for; nothing when it stands for none, and the former value comes back. */
  read(typed: string, source: HTMLElement): string | undefined;
  write(value: string, source: HTMLElement): string;
}

export const asTyped: Wording = { read: (typed) => typed, write: (value) => value };

/** A text that comes late finds the former one selected, or none, for the user to type over: it is then selected too. */
export function writeText(input: HTMLInputElement, words: string): void {
  const { value, selectionStart, selectionEnd } = input;
  const isSelected = input === document.activeElement && selectionStart === 0 && selectionEnd === value.length;
  if (words === value) return;
  input.value = words;
  if (isSelected) input.select();
}

/**
 * What was typed last and stands for no value. Each check during one press tells it, or a save would pass for one of that entry; the next press
 * takes the value that shows.
 */
export const REFUSED = 'data-refused';
const refuse = ({ frame }: Frame, typed?: string): void => void $(frame).attr(REFUSED, typed ?? null);

function refusalOf(own: Frame): string {
  const typed = own.frame.getAttribute(REFUSED);
  if (typed) atNextPress(() => own.frame.getAttribute(REFUSED) === typed && refuse(own));
  return typed ? `${text('notTaken')}${typed}` : '';
}

/** The same for what was chosen and has not come, such as a file that the server refuses. */
export function refuseEntry(source: Element, entry: string): void {
  const own = frameOf(source);
  if (!own) return;
  refuse(own, entry);
  refusalOf(own);
}

export function setValue(own: Frame, value: unknown, { write }: Wording = asTyped): void {
  own.value.value = asText(value);
  own.told = own.value.value;
  refuse(own);
  writeText(own.input, write(own.value.value, own.source));
  mark(own, '');
}

/** The sign at the end of a field is reached by keyboard too. */
export function pressByKeys({ frame, input }: Frame): void {
  input.addEventListener('keydown', (event) => {
    const { key, altKey } = event;
    const [button] = $(frame).children<HTMLButtonElement>('.field-button').get();
    if (!button || !(key === 'F4' || (altKey && key === 'ArrowDown') || (key === ' ' && input.readOnly))) return;
    event.preventDefault();
    button.click();
  });
}

/** Follows what the user types. */
export function watchTyping(own: Frame, type: string, wording: Wording): void {
  const { input, value, source } = own;
  // A plain text is the value at every moment; others are read when the entry is complete.
  if (wording === asTyped)
    input.addEventListener('input', () => {
      value.value = input.value;
    });
  input.addEventListener('change', () => {
    refuse(own);
    // A text that stands for the value already is no entry: several entries of a list may have it.
    if (wording !== asTyped && input.value !== wording.write(value.value, source)) {
      const entered = wording.read(input.value, source);
      if (entered !== undefined) value.value = entered;
      else refuse(own, input.value);
      input.value = wording.write(value.value, source);
    }
    const former = own.told;
    own.told = value.value;
    tellValue(own, type, former);
    afterPress(() => {
      if (own.frame.classList.contains('field-invalid')) mark(own, refusalOf(own) || faultOf(own, type));
    });
  });
  pressByKeys(own);
}

/** The operations that all these fields have. */
export const frameMethods = (type: string, wording: Wording, dress: (source: HTMLElement) => void) => {
  const change = (set: JQuery, options: TextOptions): void => {
    for (const { source } of framesOf(set)) {
      Object.assign(optionsOf<TextOptions>(source, type) ?? {}, options);
      dress(source);
    }
  };
  return {
    options: (set: JQuery): TextOptions => optionsOf<TextOptions>(set, type) ?? {},
    /** The input in which the user types, for listeners of the page's own. */
    textbox: (set: JQuery): JQuery => $(framesOf(set).map(({ input }) => input)) as unknown as JQuery,
    getValue(set: JQuery): string {
      const [own] = framesOf(set);
      if (own) tellChange($(own.frame));
      return own?.value.value ?? '';
    },
    /** Puts another value into the field; `onChange` doesn't hear of it. */
    setValue(set: JQuery, value: unknown): void {
      for (const own of framesOf(set)) setValue(own, value, wording);
    },
    /** What the field shows, where that is not the value. */
    getText: (set: JQuery): string => framesOf(set)[0]?.input.value ?? '',
    /** @internal */
    setText(set: JQuery, shown: string): void {
      for (const { input } of framesOf(set)) input.value = shown;
    },
    clear(set: JQuery): void {
      for (const own of framesOf(set)) setValue(own, '', wording);
    },
    /** Locks the field; `false` frees it. */
    readonly: (set: JQuery, readonly = true): void => change(set, { readonly }),
    enable: (set: JQuery): void => change(set, { disabled: false }),
    disable: (set: JQuery): void => change(set, { disabled: true }),
    resize: (set: JQuery, width: number | string): void => change(set, { width }),
    /** @internal What is wrong with the value, in words; empty when nothing is. */
    fault: (set: JQuery): string => framesOf(set).map((own) => refusalOf(own) || faultOf(own, type))[0] ?? '',
    /** Shows beside the field what is wrong with its value; answers whether it is in order. */
    validate: (set: JQuery): boolean =>
      framesOf(set)
        .map((own) => {
          const refusal = refusalOf(own);
          const fault = optionsOf<TextOptions>(own.source, type)?.novalidate ? '' : refusal || faultOf(own, type);
          mark(own, fault);
          return !fault;
        })
        .every(Boolean),
    /** @internal */
    enableValidation: (set: JQuery): void => change(set, { novalidate: false }),
    /** @internal */
    disableValidation(set: JQuery): void {
      change(set, { novalidate: true });
      for (const own of framesOf(set)) mark(own, '');
    },
    /** @internal */
    destroy(set: JQuery): void {
      for (const { frame, source } of framesOf(set)) {
        $(frame).next('.field-message').remove();
        frame.remove();
        source.remove();
      }
    },
  };
};
