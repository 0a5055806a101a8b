// A list of choices as radio buttons, check boxes or toggle buttons, on the page or in a dialog. The field's text is the value.
import $ from 'jquery';
import { family } from '../../core/family';
import { addButton, buttonOf, lockInput } from '../../core/inputButton';
import { areSame, type ListOptions, setCondition, splitValue, withHeld } from '../../data/fields/list';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { asText } from '../../data/values';
import { begin, type Control, createObj, optionsOf, stateOf } from '../../kit/control/registry';
import { readList } from '../list';

export interface SelectoptionsOptions extends ListOptions {
  /** "button" shows the choices as buttons, "dialog" in a dialog; else they stand on the page, each with its circle or box. */
  mode?: 'dialog' | 'button' | (string & {});
  /** "vertical" puts the choices below each other. */
  orientation?: 'vertical' | (string & {});
  /** Lets the user tick several. */
  multiple?: boolean;
  /** What stands between several values in the stored text; "," without it. */
  separator?: string;
  /** Puts a box beside a single choice for a text of the user's own. */
  showTextbox?: boolean;
  /** Shows the choices without letting anybody change them. */
  readonly?: boolean;
}

interface State {
  options: SelectoptionsOptions;
  /** The block that holds the entries. */
  div: JQuery;
  /** Empty sets where there is none. */
  modal: JQuery;
  textbox: JQuery;
  /** The list as it was read last. */
  rows?: readonly Row[];
  /** The same with what the value has beside it. */
  drawn: readonly Row[];
  /** The choices of another condition are on their way. */
  isAwaited?: boolean;
}

const stateFor = (element: Element): State => stateOf<State>(element, 'selectoptions') as State;
const part = (set: JQuery, name: 'div' | 'modal' | 'textbox'): JQuery => stateOf<State>(set.get(0), 'selectoptions')?.[name] ?? $();
const choicesOf = (set: JQuery): HTMLInputElement[] => part(set, 'div').find<HTMLInputElement>('[type=radio], [type=checkbox]').get();

/** Several choices are joined in any case, so that they can be told apart when they are read again. */
const separatorOf = ({ separator, multiple }: SelectoptionsOptions): string => separator || (multiple ? ',' : '');

const valuesIn = (field: JQuery): string[] => splitValue(field.val(), separatorOf(field.selectoptions('options')));

/** Ticks what the field's value names. */
function tick(field: JQuery): void {
  const [element] = field.get();
  if (!areSame(heldRows(element), stateFor(element).drawn)) draw(element);
  field.selectoptions('setValues', valuesIn(field));
}

/** Whether somebody has ticked anything else. The value may have what no entry has, and entries may not have come. */
const isTickedAnew = (field: JQuery): boolean => choicesOf(field).some(({ checked, value }) => checked !== valuesIn(field).includes(value));

/** What is ticked becomes the value. */
function take(field: JQuery): void {
  const value = field.selectoptions('getValues').join(separatorOf(field.selectoptions('options')));
  part(field, 'textbox').val(value);
  field.val(value).trigger('change');
}

/** Buttons look pressed exactly when they are ticked. */
const showPressed = (set: JQuery): void => {
  for (const choice of choicesOf(set)) $(choice.parentElement ?? []).toggleClass('active', choice.checked);
};

function makeDialog(field: JQuery, div: JQuery): JQuery {
  const close = (): void => void modal.modal('hide');
  const choose = (): void => {
    if (isTickedAnew(field)) take(field);
    close();
  };
  const modal = $.createModal({
    id: `${field.attr('id')}Options`,
    title: $(`#${field.attr('aria-labelledby')}`).text() || ' ',
    body: div,
    buttons: [
      { text: text('ok').trim(), btnCls: 'btn-primary', handler: choose },
      { text: text('cancel').trim(), btnCls: 'btn-default', handler: close },
    ],
  });
  return modal;
}

function start(element: HTMLElement, given?: SelectoptionsOptions): void {
  const field = $(element);
  part(field, 'div').remove();
  part(field, 'modal').remove();
  const options = begin<SelectoptionsOptions>(element, 'selectoptions', given);
  element.id ||= `options${$.getRandomId()}`;
  const div = $('<div class="selectoptions"></div>').attr({
    role: options.multiple ? 'group' : 'radiogroup',
    'aria-labelledby': field.attr('aria-labelledby') ?? null,
  });
  if (options.mode !== 'button') div.addClass(family().skin.field.choices(options.orientation === 'vertical'));
  const isDialog = options.mode === 'dialog';
  Object.assign(stateFor(element), { div, modal: isDialog ? makeDialog(field, div) : $(), textbox: $(), drawn: [] });
  if (isDialog) addButton(element, { icon: 'search', title: text('select').trim() });
  else field.hide().after(div);
  if (options.mode === 'button') div.addClass(options.orientation === 'vertical' ? 'btn-group-vertical' : 'btn-group');
  field.selectoptions('bindEvent');
  field.selectoptions('load');
}

function bind(element: HTMLElement): void {
  const field = $(element);
  const { div, modal, options } = stateFor(element);
  div.off('.selectoptions').on('change.selectoptions', ({ target }) => {
    if (target === part(field, 'textbox').get(0)) field.trigger('change');
    else {
      showPressed(field);
      if (!modal.length && !options.readonly) take(field);
    }
  });
  if (!modal.length) return;
  buttonOf(element).on('click', () => {
    tick(field);
    modal.modal('show');
  });
}

/** A single choice may have a box beside it for a text of the user's own, which is in sight there. */
const hasTextbox = ({ options: { multiple, showTextbox }, modal }: State): boolean => !multiple && !!showTextbox && !modal.length;

function heldRows(element: HTMLElement): readonly Row[] {
  const state = stateFor(element);
  const { rows, options, drawn } = state;
  return rows && !hasTextbox(state) ? withHeld(rows, valuesIn($(element)), options, drawn) : (rows ?? []);
}

const lockChoices = (element: Element): void => {
  const { options, div, isAwaited } = stateFor(element);
  div.find('input').prop('disabled', !!options.readonly || !!isAwaited);
};

function draw(element: HTMLElement): void {
  const state = stateFor(element);
  const { options, div } = state;
  const { mode, multiple, orientation, valueField = '', textField = '' } = options;
  state.drawn = heldRows(element);
  const type = multiple ? 'checkbox' : 'radio';
  const entries = state.drawn.map((row) => {
    const box = $('<input>').attr({ type, name: element.id, value: asText(row[valueField]) });
    const shown = asText(row[textField]);
    const { choice } = family().skin.field;
    return mode === 'button' ? choice(box, shown, false).attr('class', 'btn btn-default') : choice(box, shown, orientation === 'vertical');
  });
  state.textbox.detach(); // what was typed there stays
  div.empty().append(entries);
  if (hasTextbox(state)) {
    if (!state.textbox.length) {
      state.textbox = $('<input type="text" class="form-control">').val(asText($(element).val()));
      state.textbox.attr('aria-labelledby', div.attr('aria-labelledby') ?? null);
    }
    div.append(state.textbox);
  }
  lockChoices(element);
}

function showRows(element: HTMLElement, rows: readonly Row[]): void {
  Object.assign(stateFor(element), { rows, isAwaited: false });
  draw(element);
  if ($(element).val()) tick($(element));
}

/** Nobody picks from the former choices while those of another condition are on their way, unless these can't be had. */
function settle(element: HTMLElement, isAwaited: boolean): void {
  if (!stateFor(element)) return; // it may be gone by now
  stateFor(element).isAwaited = isAwaited;
  lockChoices(element);
}

const methods = {
  options: (set: JQuery): SelectoptionsOptions => optionsOf<SelectoptionsOptions>(set, 'selectoptions'),
  init(set: JQuery, given?: SelectoptionsOptions): void {
    for (const element of set.get()) start(element, given);
  },
  modal: (set: JQuery): JQuery => part(set, 'modal'),
  div: (set: JQuery): JQuery => part(set, 'div'),
  textbox: (set: JQuery): JQuery => part(set, 'textbox'),
  bindEvent: (set: JQuery): void => set.get().forEach(bind),
  /** Reads the choices again. */
  load(set: JQuery): void {
    for (const element of set.get()) {
      const field = $(element);
      const show = (rows: Row[]): void => field.selectoptions('loadData', rows);
      readList(element, field.selectoptions('options'), show, () => settle(element, false));
    }
  },
  loadData(set: JQuery, rows: Row[]): void {
    for (const element of set.get().filter(stateFor)) showRows(element, rows); // one may be gone by now
  },
  /** What is ticked, as a list. */
  getValues: (set: JQuery): string[] =>
    choicesOf(set)
      .filter(({ checked }) => checked)
      .map(({ value }) => value),
  /** Ticks the choices of a list; the field keeps its value until the user changes something. */
  setValues(set: JQuery, values: readonly unknown[]): void {
    for (const element of set.get()) {
      for (const choice of choicesOf($(element))) choice.checked = values.map(asText).includes(choice.value);
      showPressed($(element));
    }
  },
  getValue(set: JQuery): unknown {
    const textbox = part(set, 'textbox');
    return (textbox.length ? textbox : set).val();
  },
  setValue(set: JQuery, value?: unknown): void {
    for (const element of set.get()) {
      const field = $(element).val(asText(value));
      part(field, 'textbox').val(asText(value));
      if (!part(field, 'modal').length) tick(field);
    }
  },
  /** Reads the choices that meet other conditions: a list of them, or SQL text. A value that they lack stays in sight until the user changes it. */
  setWhere(set: JQuery, where?: ListOptions['whereItems'] | string): void {
    for (const element of set.get()) {
      const options = $(element).selectoptions('options');
      setCondition(options, where);
      if (options.remoteName) settle(element, true);
      $(element).selectoptions('load');
    }
  },
  readonly(set: JQuery, locked = false): void {
    lockInput(set, locked);
    for (const element of set.get()) {
      $(element).selectoptions('options').readonly = locked;
      lockChoices(element);
    }
  },
};

$.fn.selectoptions = createObj('selectoptions', { methods, defaults: {} });
type SelectoptionsMethods = typeof methods;

declare global {
  interface SelectoptionsOps extends SelectoptionsMethods {}
  interface JQuery {
    selectoptions: Control<SelectoptionsOps, SelectoptionsOptions>;
  }
}
