// Text fields: plain ones, numbers, and those that search.

import { readNumber } from '../../../data/formats/numbers';
import { text } from '../../../data/texts';
import { contextOf, guard } from '../../control/registry';
import { type ControlName, defineControl, optionsOf } from '../control';
import { asTyped, dressFrame, frameMethods, frameOf, makeFrame, setValue, type TextOptions, type Wording, watchTyping } from './frame';

/** Makes a kind of text field. */
export function defineField<O extends TextOptions>(
  type: ControlName,
  wording: Wording,
  prepare: (options: O, source: HTMLElement) => O = (all) => all,
) {
  const dress = (source: HTMLElement): void => {
    const own = frameOf(source);
    if (own) dressFrame(own, prepare({ ...(optionsOf<O>(source, type) as O) }, source));
  };
  const methods = frameMethods(type, wording, dress);
  defineControl<O>(type, {
    show(source, options, standing) {
      const own = frameOf(source) ?? makeFrame(source, type, options);
      dress(source);
      if (standing) return;
      watchTyping(own, type, wording);
      setValue(own, options.value ?? (source as HTMLInputElement).value, wording);
    },
    methods,
    isField: true,
  });
  return methods;
}

const textbox = defineField('textbox', asTyped);

export interface NumberOptions extends TextOptions {
  /** The lowest number: a lower one becomes this one. */
  min?: number;
  /** The highest number: a higher one becomes this one. */
  max?: number;
  /** How many decimals are kept and shown; all that are typed without it. */
  precision?: number;
}

/** So many digits survive as a number. */
const EXACT = 15;

/** A number within its bounds; what is none is not taken. */
const numbers: Wording = {
  read(typed, source) {
    const {
      min = Number.NEGATIVE_INFINITY,
      max = Number.POSITIVE_INFINITY,
      precision,
    } = optionsOf<NumberOptions>(source, 'numberbox') ?? {};
    const entry = typed.trim() && readNumber(typed);
    if (!entry) return entry;
    const number = Math.max(min, Math.min(Number(entry), max));
    if (precision !== undefined) return number.toFixed(precision);
    const isExact = entry.replace(/\D/g, '').length <= EXACT;
    return isExact || number !== Number(entry) ? `${number}` : entry;
  },
  write(value, source) {
    const { precision } = optionsOf<NumberOptions>(source, 'numberbox') ?? {};
    return precision !== undefined && readNumber(value) === value ? Number(value).toFixed(precision) : value;
  },
};
const numberbox = defineField<NumberOptions>('numberbox', numbers, (options, source) => {
  frameOf(source)?.input.setAttribute('inputmode', 'decimal');
  return options;
});

export interface SearchOptions extends TextOptions {
  /** Gets what is searched for, at Enter and at a press on the sign. */
  searcher?(this: JQuery, value: string): void;
}

function search(source: HTMLElement): void {
  const { searcher } = optionsOf<SearchOptions>(source, 'searchbox') ?? {};
  const value = frameOf(source)?.value.value ?? '';
  guard('searchbox searcher', source, () => searcher?.call(contextOf(source), value), undefined);
}

const searching = new WeakSet<Element>();
const searchbox = defineField<SearchOptions>('searchbox', asTyped, (options, source) => {
  const input = frameOf(source)?.input;
  if (input && !searching.has(input)) {
    searching.add(input);
    input.addEventListener('keydown', (event) => {
      if (event.key !== 'Enter' || event.isComposing) return;
      event.preventDefault(); // the search may open something that the key would answer
      search(source);
    });
  }
  return { ...options, icons: [{ iconCls: 'icon-search', text: text('query'), handler: () => search(source) }] };
});

declare module '../control' {
  interface Controls {
    textbox: typeof textbox;
    numberbox: typeof numberbox;
    searchbox: typeof searchbox;
  }
}
