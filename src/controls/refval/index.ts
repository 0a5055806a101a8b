// A lookup field: it keeps the value of a row of another table, shows that row's text, and lets the user type the value or pick the row.
import $ from 'jquery';
import { findRowFor, type LookupOptions } from '../../core/files';
import { addButton, buttonOf, lockInput, onEntered, writeInput, writtenIn } from '../../core/inputButton';
import { setCondition } from '../../data/fields/list';
import { type ColumnMatch, type LookupCondition, matchedValues, resolveItems } from '../../data/fields/lookup';
import { TypedCode } from '../../data/fields/typedCode';
import type { Row, WhereItem } from '../../data/records';
import { text } from '../../data/texts';
import { asText } from '../../data/values';
import { begin, type Control, contextOf, createObj, guard, optionsOf, stateOf } from '../../kit/control/registry';
import { late } from '../../kit/late';
import { captionBeside, rowAround, watchBeside, writeBeside } from '../surroundings';
import type { LookupDialogOptions, Narrow } from './lookupDialog';

export interface RefvalOptions extends LookupDialogOptions {
  /** Fields of the chosen row that go into others of the record: `[{sourceField:'UnitPrice',targetField:'PRICE'}]`. */
  columnMatchs?: ColumnMatch[];
  /** The width of the field in the page kit's twelve columns, where `textCls` puts the text beside it: "col-xs-4". */
  valueCls?: string;
  /** The width of a place beside the field that shows the text. Without it the field itself shows the text while the user is elsewhere. */
  textCls?: string;
  /** A row has been picked in the dialog. */
  onSelect?: (this: JQuery & HTMLInputElement, row: Row) => void;
}

interface RefvalState {
  options: RefvalOptions;
  kept: unknown;
  /** The input shows the row's text in place of the value, as it does without the focus. */
  hasText?: boolean;
  /** Counts the kept values: what is answered for an earlier one is ignored. */
  change: number;
  /** The kept value was typed, and its row has not been given to the matched fields yet. */
  typed?: TypedCode;
  /** Ends with the lookup of the kept value that is under way. */
  answer?: Promise<void>;
  /** For a late row: the matched fields in which the user has entered something of his own since. */
  entered?: string[];
}

/** Families differ in these. */
const defaults = {
  valueCls: 'col-xs-12',
  textCls: 'hide',
  /** How its dialog narrows the rows, in a family that takes no lists of conditions together with others. */
  narrow: undefined as Narrow | undefined,
  /** By what the row behind the value is found, beside the value itself. */
  conditionOf: (field: JQuery): Pick<LookupOptions, 'whereItems' | 'operator'> => ({ whereItems: field.refval('getWhereItems') }),
  /** The fields that a row fills. */
  matched: ({ columnMatchs = [] }: RefvalOptions): string[] => columnMatchs.map(({ targetField }) => targetField),
  /** What a row gives to other fields. */
  matches: (field: JQuery, row: Row): [target: string, value: unknown][] => matchedValues(field.refval('options').columnMatchs, row),
};

const dialog = late(() => import('./lookupDialog'));
// It comes once the rows stand: with the first form that opens, or the first field that is entered, on a page that looks up anything.
$(document).one('shown.bs.modal focusin', ':has(.refval)', dialog.ahead);

const inputs = (set: JQuery): HTMLInputElement[] => set.get() as HTMLInputElement[];
const refvalState = (input: HTMLElement | undefined): RefvalState | undefined => stateOf<RefvalState>(input, 'refval');
/** While the user is in the field it shows the value, otherwise the text. */
const isEdited = (input: HTMLInputElement): boolean => document.activeElement === input && !input.disabled;
const textColumn = (input: Element): JQuery => $(input).closest('.refval').children('.refval-text');

function write(input: HTMLInputElement, state: RefvalState, text: string, hasText = false): void {
  writeInput(input, text);
  state.hasText = hasText;
}

/** What the user has typed and not left yet; nothing when the field shows its value or its text. */
const entryOf = (input: HTMLInputElement, { kept }: RefvalState): string | undefined =>
  input.value === writtenIn(input) || input.value === asText(kept) ? undefined : input.value;

const isBeside = (column: JQuery): boolean => column.css('display') !== 'none';

/** Shows the text beside the field or, when there is no room for it, in the field itself. A value without a text shows itself. */
function showText(input: HTMLInputElement, state: RefvalState, shown: string): void {
  const column = textColumn(input);
  column.removeClass('is-loading').find('p').text(shown);
  if (!isBeside(column) && !isEdited(input)) write(input, state, shown || asText(state.kept), !!shown);
}

function keep(input: HTMLInputElement, state: RefvalState, value: unknown): void {
  Object.assign(state, { kept: value, change: state.change + 1, typed: undefined, answer: undefined });
  write(input, state, asText(value));
}

/** The matched fields, watched from now on: what is changed there before the row comes stays. */
const watchMatched = (input: HTMLInputElement, options: RefvalOptions): TypedCode =>
  new TypedCode(
    $.fn.refval.defaults.matched(options).flatMap((field) => {
      const caption = captionBeside(input, field);
      return caption === undefined ? [] : { field, caption, ...watchBeside(input, field) };
    }),
  );

/**
 * Looks up the row of the kept value for its text. The row goes to the matched fields only when the value was typed: passing through must
 * not undo what the user has changed there.
 */
function lookUp(input: HTMLInputElement, state: RefvalState): void {
  const { kept, options } = state;
  const change = ++state.change;
  textColumn(input).find('p').text('');
  if (asText(kept) === '') {
    state.typed = undefined;
    showText(input, state, '');
    return;
  }
  textColumn(input).addClass('is-loading');
  let ended = (): void => undefined;
  state.answer = new Promise((done) => {
    ended = done;
  });
  const show = (row?: Row | null): void => {
    if (state.change !== change) return;
    const { typed } = state;
    Object.assign(state, { typed: row ? undefined : row === null ? typed?.unknown() : typed?.failed(), answer: undefined });
    if (!input.isConnected) return;
    showText(input, state, asText(row?.[options.textField ?? '']));
    if (!row || !typed) return;
    state.entered = typed.entered();
    $(input).refval('doColumnMatch', row);
  };
  const answered = (row?: Row | null): void => {
    guard('refval', input, () => show(row), undefined);
    ended();
  };
  const ask = (): boolean => {
    findRowFor({ ...options, ...$.fn.refval.defaults.conditionOf($(input)) }, kept, answered);
    return true;
  };
  if (!guard('refval', input, ask, false)) answered();
}

function take(input: HTMLInputElement, state: RefvalState): void {
  const entry = entryOf(input, state);
  if (entry === undefined) return;
  keep(input, state, entry);
  state.typed = watchMatched(input, state.options);
}

/** What is typed next replaces the value, also where the text that would stand in its place is still on its way. */
function enter(input: HTMLInputElement, state: RefvalState): void {
  if (document.activeElement !== input) return; // a dialog above has taken the keyboard back, and a selection would fetch it again
  if (state.hasText) write(input, state, asText(state.kept));
  else if (!state.answer || isBeside(textColumn(input))) return;
  input.select();
}

function leave(input: HTMLInputElement, state: RefvalState): void {
  take(input, state);
  if (!state.answer) lookUp(input, state);
}

function pick(input: HTMLInputElement, state: RefvalState, row: Row): void {
  const { valueField = '', textField = '', onSelect } = state.options;
  keep(input, state, row[valueField] ?? '');
  showText(input, state, asText(row[textField]));
  $(input).refval('doColumnMatch', row);
  $(input).trigger('change');
  if (onSelect) guard('refval onSelect', input, () => onSelect.call(contextOf(input), row), undefined);
}

/** Puts the input with its search button beside a place for the text. */
function layOut(input: HTMLInputElement, options: RefvalOptions): void {
  const { valueCls, textCls } = { ...$.fn.refval.defaults, ...options };
  addButton(input, { icon: 'search', title: text('query').trim() });
  if ($(input).closest('.refval').length) return;
  const group = $(input).parent();
  const column = $('<div class="refval-text"><p class="form-control-static"></p></div>').addClass(textCls);
  group.wrap('<div class="row refval"></div>').wrap($('<div></div>').addClass(valueCls)).parent().after(column);
}

const methods = {
  options: (set: JQuery): RefvalOptions => optionsOf<RefvalOptions>(set, 'refval'),
  init(set: JQuery, given?: RefvalOptions): void {
    for (const input of inputs(set)) {
      const options = begin<RefvalOptions>(input, 'refval', given);
      Object.assign(refvalState(input) as RefvalState, { kept: '', change: 0 });
      layOut(input, options);
      $(input).attr('autocomplete', 'off').refval('bindEvent');
    }
  },
  bindEvent(set: JQuery): void {
    for (const input of inputs(set)) {
      const state = refvalState(input);
      if (!state) continue;
      buttonOf(input).on('click', ({ currentTarget }) =>
        dialog.press(currentTarget, ({ openLookup }) => openLookup(input, state.options, (row) => pick(input, state, row))),
      );
      $(input)
        .off('.refval')
        .on('focus.refval', () => enter(input, state))
        .on('blur.refval', () => leave(input, state));
      onEntered($(input), 'refval', () => take(input, state));
    }
  },
  /** The conditions of the lookup, as the row that is being edited gives them. */
  getWhereItems(set: JQuery): WhereItem[] {
    const input = inputs(set)[0];
    const { whereItems } = set.refval('options');
    if (!input || !whereItems?.length) return [];
    $.fn.defaultValue.defaults.row = rowAround(input);
    return resolveItems(whereItems, $.getDefaultValue);
  },
  /** Gives the row's matched columns to their fields: in the same row of a grid, or in the same form. */
  doColumnMatch(set: JQuery, row: Row): void {
    for (const input of inputs(set)) {
      const state = refvalState(input);
      const entered = state?.entered;
      if (state) state.entered = undefined;
      for (const [target, value] of $.fn.refval.defaults.matches($(input), row)) {
        if (!entered?.includes(target)) writeBeside(input, target, value);
      }
    }
  },
  /** Also what is being typed. */
  getValue(set: JQuery): unknown {
    const input = inputs(set)[0];
    const state = refvalState(input);
    return state && (entryOf(input, state) ?? state.kept);
  },
  setValue(set: JQuery, value?: unknown): void {
    for (const input of inputs(set)) {
      const state = refvalState(input);
      if (!state) continue;
      keep(input, state, value ?? '');
      lookUp(input, state);
    }
  },
  /** While the row behind a typed value is on its way; with the enter key its lookup begins here, and one that has failed is tried again. */
  pending(set: JQuery): Promise<void> | undefined {
    const input = inputs(set)[0];
    const state = refvalState(input);
    if (!input || !state) return undefined;
    take(input, state);
    if (!state.answer && state.typed?.mustBeAsked()) lookUp(input, state);
    return state.typed ? state.answer : undefined;
  },
  /** While its row can't be read, what belongs to a typed value has to be entered. */
  fault: (set: JQuery): string => refvalState(inputs(set)[0])?.typed?.fault() ?? '',
  /** Sets other conditions on the rows to choose from: a list of them, or SQL text. */
  setWhere(set: JQuery, where?: LookupCondition[] | string): void {
    for (const input of inputs(set)) setCondition($(input).refval('options'), where);
  },
  readonly: (set: JQuery, locked?: boolean): void => lockInput(set, locked),
};

$.fn.refval = createObj('refval', { methods, defaults });
type RefvalMethods = typeof methods;

declare global {
  interface RefvalOps extends RefvalMethods {}
  interface JQuery {
    refval: Control<RefvalOps, RefvalOptions, typeof defaults>;
  }
}
