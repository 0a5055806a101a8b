// A field whose value is picked from rows of the server. The rows stand page by page in the pop-up that the page has for it.

import $ from 'jquery';
import type { Row } from '../../data/records';
import { guard } from '../../kit/control/faults';
import { kit } from '../control/kit';
import { call, createControl, keepOptions, optionsOf, readMarkup, start, textOf } from '../control/registry';
import { gridsOf } from '../form/state';
import { findText } from '../server/lookups';
import { showFailure } from '../texts/messages';
import { conditionOf, type RuleRows, valuesOf } from '../values/named';
import { addButton } from './button';
import { wantedBy } from './choices';
import { findList } from './lists';
import { closePicker, optionsFor, popupOf, type RefvalOptions, showRows } from './picker';
import { searchText } from './search';

interface State {
  value?: unknown;
  /** The newest look-up of the value's text. */
  lookup?: object;
  /** The newest read of rows. */
  read?: object;
  /** What the user has looked for, within the field's own condition. */
  search?: string;
  /** Which rows stand in the pop-up. */
  shown?: { pageNumber: number; where: string };
}

const states = new WeakMap<Element, State>();
const stateOf = (input: Element): State => states.get(input) ?? {};

const inputs = (set: JQuery): HTMLInputElement[] => set.get() as HTMLElement[] as HTMLInputElement[];

/** The row of the form around, and that of its master. While the form opens it is the row that is coming. */
function rowsAround(input: Element): RuleRows {
  const form = input.closest<HTMLElement>('.tarn-form');
  if (!form) return {};
  const { parentRow: master } = optionsOf<{ parentRow?: Row }>($(gridsOf(form).slice(0, 1)));
  return { master, row: call('form', form, 'getRow') || undefined };
}

function whereValueOf(input: HTMLElement | undefined): string {
  const { whereItems } = input ? optionsFor(input) : {};
  return input && whereItems?.length ? conditionOf(whereItems, rowsAround(input)) : '';
}

function load(input: HTMLInputElement, mayBeKnown = false): void {
  const options = optionsFor(input);
  const { whereString, pageNumber } = options;
  const state = stateOf(input);
  const conditions = [whereString, state.search, `${call('refval', input, 'getWhereValue')}`].filter(Boolean);
  // Alternatives in the one must not pass by the other.
  const where = conditions.length > 1 ? conditions.map((one) => `(${one})`).join(' and ') : conditions.join('');
  const wanted = wantedBy({ ...options, whereString: where });
  if (!wanted) return;
  const read = {};
  state.read = read;
  // Rows that were read for another row or search must not be picked.
  if (state.shown && state.shown.where !== where) {
    state.shown = undefined;
    options.pageCount = undefined;
    call('refval', input, 'loadData', []);
  }
  const isSeen = !!popupOf(input)?.getClientRects().length;
  const end = isSeen ? kit().showLoading() : undefined;
  findList(wanted, mayBeKnown, (answer, refusal) => {
    end?.();
    const { shown } = state;
    if (state.read !== read) return;
    if (isSeen && refusal && !answer) showFailure(refusal);
    if (!answer?.rows && isSeen && shown) {
      options.pageNumber = shown.pageNumber;
      return;
    }
    state.shown = answer?.rows && { pageNumber, where };
    options.pageCount = answer && (Math.ceil(Number(answer.total) / Number(options.pageSize)) || 0);
    call('refval', input, 'loadData', answer?.rows ?? []);
  });
}

/** Shows the value until its text is there, and where it has none. */
function show(input: HTMLInputElement, value: unknown, text?: string): void {
  const lookup = {};
  Object.assign(stateOf(input), { value, lookup });
  const { remoteName, tableName, displayMember, valueMember } = optionsFor(input);
  const plain = `${value ?? ''}`;
  input.value = text ?? plain;
  if (text !== undefined || !plain || displayMember === valueMember || !remoteName || !tableName) return;
  const condition = `${call('refval', input, 'getWhereValue')}`;
  findText({ lookup: { remoteName, tableName, displayMember, valueMember }, value, condition }, (found) => {
    if (stateOf(input).lookup === lookup) input.value = found || plain;
  });
}

/** What the chosen row gives to other fields; where it has nothing, what they held of another row goes. */
function matchColumns(input: HTMLInputElement, row: Row): void {
  const { columnMatches = [] } = optionsFor(input);
  const form = input.closest<HTMLElement>('.tarn-form');
  if (!form || !columnMatches.length) return;
  const values = valuesOf(
    columnMatches.map(({ field, matchValue = {} }) => [field, matchValue]),
    { ...rowsAround(input), row },
  );
  call('form', form, 'updateRow', Object.fromEntries(Object.entries(values).map(([field, value]) => [field, value ?? ''])));
}

function choose(input: HTMLInputElement, row: Row): void {
  const { valueMember, displayMember, onSelect } = optionsFor(input);
  const value = row[valueMember] ?? '';
  call('refval', input, 'setValue', value, `${row[displayMember] || value}`);
  matchColumns(input, row);
  guard('refval onSelect', input, () => onSelect?.call(input, value, row), undefined);
  closePicker(input);
}

const readPage = (input: HTMLElement, pageNumber: number): void => {
  optionsFor(input).pageNumber = pageNumber;
  call('refval', input, 'load');
};

/** Does nothing where there is no such page. */
const turnPage = (by: number) => (set: JQuery) => {
  for (const input of set.get()) {
    const { pageNumber, pageCount = 0 } = optionsFor(input);
    if (pageNumber + by >= 1 && (by < 0 || pageNumber < pageCount)) readPage(input, pageNumber + by);
  }
};

/** The panel itself, or the one within what the picker names. */
const panelOf = (set: JQuery): JQuery => $(optionsOf<Partial<RefvalOptions>>(set).queryObjectID ?? '');

const control = createControl('refval', {
  marker: 'tarn-refval',
  fallback: 'selects',
  methods: {
    initialize(set, given) {
      const [input] = inputs(set);
      const { whereItems } = keepOptions<RefvalOptions>(set, readMarkup(input), given, { pageNumber: 1 });
      states.set(input, {});
      input.readOnly = true;
      // Rows that depend on the row at hand are read when the picker opens; the buttons beside the field work before that.
      if (whereItems?.length) call('refval', set, 'loadData', []);
      else load(input, true);
    },
    load(set) {
      for (const input of inputs(set)) load(input);
    },
    loadData(set, rows: readonly Row[]) {
      for (const input of inputs(set)) showRows(input, rows, (row) => choose(input, row));
    },
    getValue: (set) => (set.length ? stateOf(set[0]).value : undefined),
    /** The value's text is looked up, unless it is given. */
    setValue(set, value?: unknown, text?: string) {
      for (const input of inputs(set)) show(input, value, text);
    },
    getWhereValue: (set) => whereValueOf(set[0]),
    createButton(set) {
      for (const input of inputs(set)) {
        const open = (): unknown => call('refval', input, 'open');
        addButton(input, 'grid', textOf('datagrid', 'queryText'), open);
        // Nothing can be typed: a press on the field itself can only mean the same.
        $(input)
          .prop('readOnly', true)
          .removeAttr('onclick')
          .off('click keydown.refval')
          .on('click', open)
          .on('keydown.refval', (event) => {
            if (event.key !== 'Enter') return;
            event.preventDefault();
            open();
          });
      }
    },
    /** Opens the pop-up with the rows. */
    open(set) {
      const [input] = inputs(set);
      const popup = input && popupOf(input);
      if (!popup) return;
      kit().openPopup(popup);
      if (optionsFor(input).whereItems?.length || !stateOf(input).shown) readPage(input, 1);
    },
    /** Reads the rows that meet this condition, which is SQL text. */
    setWhere(set, whereString?: string, isSearch = false) {
      for (const input of inputs(set)) {
        stateOf(input).search = isSearch ? whereString : undefined;
        if (!isSearch) optionsFor(input).whereString = whereString;
        readPage(input, 1);
      }
    },
    openQuery(set) {
      start('query', panelOf(set), { refval: `#${set[0]?.id}` });
      panelOf(set).show();
    },
    closeQuery: (set) => void panelOf(set).hide(),
    fuzzyQuery(set, text = '') {
      if (set.length) call('refval', set.first(), 'setWhere', searchText(panelOf(set), text), true);
    },
    nextPage: turnPage(1),
    previousPage: turnPage(-1),
  },
});

declare module '../control/registry' {
  interface Controls {
    refval: typeof control;
  }
}
