// A value from a list that opens below the field. The list of a combo grid has columns.
import $ from 'jquery';
import type { Row } from '../../../data/records';
import { text } from '../../../data/texts';
import { asText } from '../../../data/values';
import { contextOf, guard } from '../../control/registry';
import { inSlices, type Slices } from '../../slices';
import { tellChange, typingIn } from '../../typing';
import { defineControl, optionsOf } from '../control';
import { inRowOf } from '../grid/current';
import { openPopup, type Popup } from '../popup';
import { type ListOptions, readEntries } from './entries';
import {
  dressFrame,
  type Frame,
  frameMethods,
  frameOf,
  framesOf,
  makeFrame,
  setValue,
  type TextOptions,
  tellValue,
  type Wording,
  watchTyping,
  writeText,
} from './frame';

export interface ComboOptions extends TextOptions, ListOptions {
  /** Several entries can be chosen. The field holds all their values, joined by the `separator`. */
  multiple?: boolean;
  /** What stands between several values; "," without it. */
  separator?: string;
  /** Takes a typed text that no entry has as it is. Without it the former value comes back. */
  freeText?: boolean;
  /** Answers an entry's line in the list as markup: texts from a database must be escaped there. */
  formatter?(this: JQuery, row: Row): string;
  /** The field of a row that is stored. */
  idField?: string;
  /** @internal What the list of a combo grid shows. */
  columns?: { field: string; title?: string; width?: number }[];
  /** How wide the list is, in pixels; as wide as the field without it. */
  panelWidth?: number;
  /** How high the list gets at most, in pixels; 240 without it. */
  panelHeight?: number;
  /** The user has chosen an entry. */
  onSelect?(this: JQuery, row: Row): void;
}

interface State {
  rows?: Row[];
  /** Only the newest list counts. */
  read?: Promise<Row[]>;
  popup?: Popup;
  /** The entries of a long list that are still on their way into the page. */
  pending?: Slices;
  /** The entry that the arrow keys are at. */
  active: number;
  /** The keyboard has led to that entry since the last choice: of several values, Enter would else take one away. */
  isLed?: boolean;
  /** Only the newest value's text is shown. */
  newest: number;
  /** Letters with which the user has gone on before the list was there: he means the first entry that holds them. */
  letters?: string;
  /** What was typed last before the list was there, and its wait. */
  typed?: string;
  waiting?: Promise<void>;
}

/** More entries than the list shows. */
const SCREEN = 50;
const SLICE = 500;

const states = new WeakMap<Element, State>();
const stateOf = (source: Element): State => {
  const state = states.get(source) ?? { active: -1, newest: 0 };
  states.set(source, state);
  return state;
};

function define(type: 'combobox' | 'combogrid') {
  const optionsFor = (source: Element): ComboOptions => optionsOf<ComboOptions>(source, type) ?? {};
  const codeOf = (source: Element, row: Row): string => {
    const { idField, valueField = 'value' } = optionsFor(source);
    return asText(row[idField ?? valueField]);
  };
  const nameOf = (source: Element, row: Row): string => asText(row[optionsFor(source).textField ?? 'text']);
  const valuesIn = (source: Element, value: string): string[] => {
    const { multiple, separator = ',' } = optionsFor(source);
    return multiple ? value.split(separator).filter(Boolean) : [value];
  };

  /** The value with its entries' texts, as far as these are known; a value that no entry has stands for itself. */
  const write = (value: string, source: Element): string => {
    const { rows = optionsFor(source).data ?? [] } = stateOf(source);
    const shown = (one: string): string => {
      const row = rows.find((entry) => codeOf(source, entry) === one);
      return row ? nameOf(source, row) : one;
    };
    return valuesIn(source, value)
      .map(shown)
      .join(optionsFor(source).separator ?? ',');
  };

  /** The value that a typed text stands for among the entries, in whichever case it is typed; of several each by itself. */
  function codeFor(source: Element, typed: string): string | undefined {
    const { rows = [] } = stateOf(source);
    const { freeText, multiple, separator = ',' } = optionsFor(source);
    const one = (words: string, present: readonly string[] = []): string | undefined => {
      const isMeant = (name: string): boolean => name.toLowerCase() === words.trim().toLowerCase();
      const codes = rows
        .filter((entry) => isMeant(nameOf(source, entry)) || isMeant(codeOf(source, entry)))
        .map((entry) => codeOf(source, entry));
      return codes.find((code) => present.includes(code)) ?? codes[0] ?? (freeText ? words : undefined);
    };
    if (!multiple) return one(typed);
    const present = valuesIn(source, frameOf(source)?.value.value ?? '');
    const codes = valuesIn(source, typed).map((words) => one(words.trim(), present));
    return codes.includes(undefined) ? undefined : [...new Set(codes)].join(separator);
  }

  /** Takes what was typed when the list has come, unless the field has another value by then, or the user types something else. */
  function readLater(own: Frame, typed: string): void {
    const state = stateOf(own.source);
    const number = state.newest;
    state.typed = typed;
    const take = (): void => {
      const former = own.value.value;
      if (number !== state.newest || typed !== state.typed || typingIn($(own.frame))) return;
      const entered = codeFor(own.source, typed);
      const isOne = !optionsFor(own.source).multiple;
      const found = isOne ? state.rows?.find((entry) => codeOf(own.source, entry) === entered) : undefined;
      const row = found ?? (state.letters === typed ? holding(own.source, typed)[0] : undefined);
      if (row) choose(own, row);
      else if (entered !== undefined) {
        show(own, entered);
        tellValue(own, type, former);
      }
    };
    const waiting = load(own.source)
      .then(() => inRowOf(own.source, take), take)
      .finally(() => {
        if (state.waiting === waiting) state.waiting = undefined;
      });
    state.waiting = waiting;
  }

  const wording: Wording = {
    read(typed, source) {
      if (typed.trim() === '') return '';
      const own = frameOf(source);
      if (stateOf(source).rows || !own) return codeFor(source, typed);
      readLater(own, typed);
      return undefined;
    },
    write,
  };

  async function load(source: HTMLElement, anew = false): Promise<Row[]> {
    const state = stateOf(source);
    if (!anew && state.rows) return state.rows;
    const options = optionsFor(source);
    const read = (!anew && state.read) || readEntries(source, options, anew || options.fresh);
    state.read = read;
    const rows = await read.catch((request) => {
      if (state.read === read) state.read = undefined;
      throw request;
    });
    if (state.read !== read) return load(source); // another list has been asked for meanwhile
    state.rows = rows;
    // Now the page may choose from it.
    if (options.url && !options.data) guard('list onLoad', source, () => options.onLoad?.call(contextOf(source), rows), undefined);
    return rows;
  }

  /** The value is there at once; its text may come later. */
  function show(own: Frame, value: unknown): void {
    const state = stateOf(own.source);
    state.newest += 1;
    const number = state.newest;
    setValue(own, value, wording);
    if (asText(value) === '' || state.rows) return;
    const shown = own.input.value;
    void load(own.source).then(
      () => {
        if (number === state.newest && own.input.value === shown) writeText(own.input, write(own.value.value, own.source));
      },
      () => undefined, // the value stands for itself
    );
  }

  function choose(own: Frame, row: Row): void {
    const { source, value } = own;
    const { multiple, separator = ',', onSelect } = optionsFor(source);
    const former = value.value;
    const chosen = codeOf(source, row);
    const values = valuesIn(source, former);
    const others = values.filter((one) => one !== chosen);
    show(own, !multiple ? chosen : (others.length < values.length ? others : [...values, chosen]).join(separator));
    if (!multiple) stateOf(source).popup?.close();
    guard(`${type} onSelect`, source, () => onSelect?.call(contextOf(source), row), undefined);
    tellValue(own, type, former);
  }

  function entryOf(own: Frame, row: Row, index: number): JQuery {
    const { source, value, input } = own;
    const { columns, formatter } = optionsFor(source);
    const isChosen = valuesIn(source, value.value).includes(codeOf(source, row));
    const entry = $('<li role="option"></li>').attr({ id: `${input.id}-${index}`, 'aria-selected': `${isChosen}` });
    if (columns) entry.append(columns.map(({ field }) => $('<span></span>').text(asText(row[field])) as unknown as JQuery));
    else if (formatter) entry.html(guard(`${type} formatter`, source, () => formatter.call(contextOf(source), row), ''));
    else entry.text(nameOf(source, row));
    return entry;
  }

  /** Whether the text is the user's, and not that of the value. */
  const isTyped = ({ source, input, value }: Frame): boolean => input.value !== write(value.value, source);

  function holding(source: Element, typed: string): Row[] {
    const { rows = [] } = stateOf(source);
    const shown = (row: Row): string[] => optionsFor(source).columns?.map(({ field }) => asText(row[field])) ?? [];
    const textOf = (row: Row): string => [nameOf(source, row), codeOf(source, row), ...shown(row)].join(' ').toLowerCase();
    return rows.filter((row) => textOf(row).includes(typed.trim().toLowerCase()));
  }

  /** The rows that the list shows: those that hold what has been typed since it opened. */
  const listed = (own: Frame): Row[] => holding(own.source, isTyped(own) ? own.input.value : '');

  /** The list stays where it is, with the entry that has just been chosen. */
  function fill(own: Frame, taken?: Row): void {
    const state = stateOf(own.source);
    if (!state.rows) return; // it says that they are on their way
    const list = $(state.popup?.element ?? []).find('.combo-list');
    const rows = listed(own);
    const scrolled = list.scrollTop() ?? 0;
    state.pending?.stop();
    list
      .empty()
      .off('click')
      .on('click', '[role=option]', ({ currentTarget }) => {
        const row = rows[$(currentTarget).index()];
        choose(own, row);
        if (state.popup) fill(own, row);
      });
    state.pending = inSlices({ count: rows.length, first: SCREEN, atOnce: 2 * SCREEN, slice: SLICE }, (from, to) => {
      list.append(rows.slice(from, to).map((row, i) => entryOf(own, row, from + i)) as unknown as JQuery);
    });
    if (!rows.length) list.append($('<li class="combo-none"></li>').text(text('noRows')));
    const present = isTyped(own) ? [] : valuesIn(own.source, own.value.value);
    const chosen = rows.findIndex((row) => present.includes(codeOf(own.source, row)));
    if (taken) Object.assign(state, { active: rows.indexOf(taken), isLed: false });
    const active = state.active >= 0 && state.active < rows.length ? state.active : chosen;
    state.pending.upTo(active + SCREEN);
    list.scrollTop(scrolled);
    goTo(own, active);
  }

  function goTo({ source, input }: Frame, index: number): void {
    const state = stateOf(source);
    state.pending?.upTo(index + 1);
    const entries = $(state.popup?.element ?? []).find('[role=option]');
    state.active = Math.max(-1, Math.min(index, entries.length - 1));
    const active = entries.removeClass('is-active').toArray()[state.active];
    $(active ?? []).addClass('is-active');
    active?.scrollIntoView({ block: 'nearest' });
    $(input).attr('aria-activedescendant', active?.id ?? null);
  }

  function open(own: Frame): void {
    const { source, frame, input } = own;
    const state = stateOf(source);
    const { readonly, disabled, columns, panelWidth, panelHeight = 240, multiple } = optionsFor(source);
    if (state.popup || readonly || disabled) return;
    const content = $('<div class="combo"></div>');
    if (columns) {
      const tracks = columns.map(({ width = 120 }) => `${width}px`).join(' ');
      const heads = columns.map(({ field, title }) => $('<span></span>').text(title ?? field) as unknown as JQuery);
      content.css('--columns', tracks).append($('<div class="combo-head"></div>').append(heads));
    }
    const list = $('<ul class="combo-list" role="listbox"></ul>').css('max-height', panelHeight).attr('id', `${input.id}-list`);
    if (multiple) list.attr('aria-multiselectable', 'true');
    list.append($('<li class="combo-none" role="status"></li>').text(text('loading')));
    content.append(list).on('mousedown', (event) => event.preventDefault()); // the keyboard stays in the text
    if (panelWidth) content.css('width', panelWidth);
    const closed = (): void => {
      state.popup = undefined;
      state.pending?.stop();
      state.active = -1;
      state.isLed = false;
      $(input).attr({ 'aria-expanded': 'false', 'aria-activedescendant': null });
    };
    input.focus();
    state.popup = openPopup(frame, content[0], { wide: true, closed });
    $(input).attr({ 'aria-expanded': 'true', 'aria-controls': `${input.id}-list` });
    const tellFailure = (): void => void list.empty().append($('<li class="combo-none" role="alert"></li>').text(text('notRead')));
    load(source).then(() => fill(own), tellFailure);
  }

  /** Whoever goes on after a few letters means the entry that they have led to. */
  function leave(own: Frame): void {
    const state = stateOf(own.source);
    const { multiple, freeText } = optionsFor(own.source);
    const isMeant = state.popup && !multiple && !freeText && own.input.value.trim() && isTyped(own);
    const row = isMeant ? listed(own)[state.active] : undefined;
    state.letters = isMeant && !state.rows ? own.input.value : undefined;
    if (row) choose(own, row);
    state.popup?.close();
  }

  function bindKeys(own: Frame): void {
    const { input, source } = own;
    const state = stateOf(source);
    $(input).attr({ role: 'combobox', 'aria-expanded': 'false', 'aria-autocomplete': 'list' });
    input.addEventListener('click', () => open(own));
    input.addEventListener('input', () => {
      state.active = input.value.trim() ? 0 : -1;
      state.isLed = isTyped(own);
      if (state.popup) fill(own);
      else open(own);
    });
    input.addEventListener('keydown', (event) => {
      const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: 10, PageUp: -10 };
      if (event.altKey || event.isComposing || event.defaultPrevented) return;
      const isMeant = state.popup && (state.isLed || !optionsFor(source).multiple);
      const row = event.key === 'Enter' && isMeant ? listed(own)[state.active] : undefined;
      if (event.key in steps) {
        event.preventDefault();
        state.isLed = !!state.popup;
        if (state.popup) goTo(own, Math.max(0, state.active + steps[event.key]));
        else open(own);
      } else if (row) {
        event.preventDefault(); // the list takes the key, and a row in edit stays so
        event.stopPropagation();
        choose(own, row);
        if (state.popup) fill(own, row);
      } else if (event.key === 'Escape' && state.popup) {
        event.preventDefault(); // what lies below the list stays open
        state.popup.close();
        if (!optionsFor(source).freeText) input.value = write(own.value.value, source);
      } else if (event.key === 'Enter' || event.key === 'Tab') leave(own);
    });
  }

  const dress = (source: HTMLElement): void => {
    const own = frameOf(source);
    if (!own) return;
    const handler = (): void => (stateOf(source).popup ? stateOf(source).popup?.close() : open(own));
    dressFrame(own, { ...optionsFor(source), icons: [{ iconCls: 'icon-down', text: text('select'), handler }] });
  };

  const shared = frameMethods(type, wording, dress);
  const methods = {
    ...shared,
    /** @internal Ends when the list has come in which something typed is looked for. */
    pending(set: JQuery): Promise<void> | undefined {
      const [own] = framesOf(set);
      if (own) tellChange($(own.frame));
      return own && stateOf(own.source).waiting;
    },
    destroy(set: JQuery): void {
      for (const source of set.get()) stateOf(source).popup?.close();
      shared.destroy(set);
    },
    setValue(set: JQuery, value: unknown): void {
      for (const own of framesOf(set)) show(own, value);
    },
    /** The values of a field that can have several. */
    getValues: (set: JQuery): string[] => framesOf(set).flatMap(({ source, value }) => (value.value ? valuesIn(source, value.value) : [])),
    setValues(set: JQuery, values: readonly unknown[]): void {
      for (const own of framesOf(set)) show(own, values.map(asText).join(optionsFor(own.source).separator ?? ','));
    },
    /** The entries, once they have been read. */
    getData: (set: JQuery): Row[] => set.get().flatMap((source) => stateOf(source).rows ?? []),
    /** Puts other entries in the place of those that there are. */
    loadData(set: JQuery, data: Row[]): void {
      for (const own of framesOf(set)) {
        Object.assign(optionsFor(own.source), { data });
        Object.assign(stateOf(own.source), { rows: data, read: undefined });
        show(own, own.value.value);
      }
    },
    /** Reads the list anew, from another address when one is given. */
    reload(set: JQuery, url?: string): void {
      for (const own of framesOf(set)) {
        if (url !== undefined) Object.assign(optionsFor(own.source), { url });
        void load(own.source, true).then(
          () => show(own, own.value.value),
          () => undefined,
        );
      }
    },
    /** The entry of the value, where there is one. */
    getSelected: (set: JQuery): Row | undefined => {
      const [own] = framesOf(set);
      return own && stateOf(own.source).rows?.find((row) => codeOf(own.source, row) === own.value.value);
    },
  };

  defineControl<ComboOptions>(type, {
    show(source, options, standing, given) {
      const own = frameOf(source) ?? makeFrame(source, type, options);
      dress(source);
      if (!standing) {
        watchTyping(own, type, wording);
        bindKeys(own);
      }
      if (['data', 'url', 'queryParams'].some((name) => name in given))
        Object.assign(stateOf(source), { rows: undefined, read: undefined });
      if (!standing || stateOf(source).rows === undefined)
        show(own, standing ? own.value.value : (options.value ?? (source as HTMLInputElement).value));
      if (options.url && (options.onLoad || options.onLoadError)) void load(source).catch(() => undefined);
    },
    methods,
    isField: true,
  });
  return methods;
}

const combobox = define('combobox');
const combogrid = define('combogrid');

declare module '../control' {
  interface Controls {
    combobox: typeof combobox;
    combogrid: typeof combogrid;
  }
}
