// A list of choices as radio buttons, check boxes or toggle buttons, on the page or in a dialog. The field's text is the value.
import $ from 'jquery';
import { family } from '../../core/family';
import { addButton, buttonOf, lockInput } from '../../core/inputButton';
import { entriesOf, type ListOptions, setCondition, splitValue } from '../../data/fields/list';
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
}

const stateFor = (element: Element): State => stateOf<State>(element, 'selectoptions') as State;
const part = (set: JQuery, name: 'div' | 'modal' | 'textbox'): JQuery => stateOf<State>(set.get(0), 'selectoptions')?.[name] ?? $();
const choicesOf = (set: JQuery): HTMLInputElement[] => part(set, 'div').find<HTMLInputElement>('[type=radio], [type=checkbox]').get();

/** Several choices are joined in any case, so that they can be told apart when they are read again. */
const separatorOf = ({ separator, multiple }: SelectoptionsOptions): string => separator || (multiple ? ',' : '');

const valuesIn = (field: JQuery): string[] => splitValue(field.val(), separatorOf(field.selectoptions('options')));

/** Ticks what the field's value names. */
const tick = (field: JQuery): void => field.selectoptions('setValues', valuesIn(field));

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
  Object.assign(stateFor(element), { div, modal: isDialog ? makeDialog(field, div) : $(), textbox: $() });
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

function showEntries(element: HTMLElement, rows: readonly Row[]): void {
  const state = stateFor(element);
  const { options, div, modal } = state;
  const { mode, multiple, orientation, showTextbox, readonly } = options;
  const type = multiple ? 'checkbox' : 'radio';
  const entries = entriesOf(rows, options).map(({ value, text: shown }) => {
    const box = $('<input>').attr({ type, name: element.id, value });
    const { choice } = family().skin.field;
    return mode === 'button' ? choice(box, shown, false).attr('class', 'btn btn-default') : choice(box, shown, orientation === 'vertical');
  });
  state.textbox.detach(); // what was typed there stays
  div.empty().append(entries);
  if (!multiple && showTextbox && !modal.length) {
    if (!state.textbox.length) {
      state.textbox = $('<input type="text" class="form-control">').val(asText($(element).val()));
      state.textbox.attr('aria-labelledby', div.attr('aria-labelledby') ?? null);
    }
    div.append(state.textbox);
  }
  div.find('input').prop('disabled', !!readonly);
  if ($(element).val()) tick($(element));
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
      readList(element, field.selectoptions('options'), (rows) => field.selectoptions('loadData', rows));
    }
  },
  loadData(set: JQuery, rows: Row[]): void {
    for (const element of set.get().filter(stateFor)) showEntries(element, rows); // one may be gone by now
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
  /** Reads the choices that meet other conditions: a list of them, or SQL text. */
  setWhere(set: JQuery, where?: ListOptions['whereItems'] | string): void {
    for (const element of set.get()) {
      const options = $(element).selectoptions('options');
      setCondition(options, where);
      // Nobody picks from the former choices while those of the new condition are on their way.
      if (options.remoteName) part($(element), 'div').find('input').prop('disabled', true);
    }
    set.selectoptions('load');
  },
  readonly(set: JQuery, locked = false): void {
    lockInput(set, locked);
    for (const element of set.get()) {
      $(element).selectoptions('options').readonly = locked;
      part($(element), 'div').find('input').prop('disabled', locked);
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
