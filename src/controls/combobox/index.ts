// A drop-down list whose entries come from the server, from the markup or from the system's parameters.
import $ from 'jquery';
import { entriesOf, type ListOptions, setCondition } from '../../data/fields/list';
import type { LoadParams, Row } from '../../data/records';
import { asText } from '../../data/values';
import { begin, type Control, contextOf, createObj, guard, optionsOf } from '../../kit/control/registry';
import { chooseEntry, noteEntry } from '../../kit/heldEntry';
import { readList } from '../list';

export interface ComboboxOptions extends ListOptions {
  /** May change what is asked for before the entries are read, such as `params.whereStr`. */
  onBeforeLoad?: (this: HTMLElement, params: LoadParams) => void;
  /** The user has chosen another entry. */
  onSelect?: (this: JQuery & HTMLSelectElement, value: string) => void;
}

/** The value that was set or picked last: it stands while the list lacks it, or is still on its way. */
const KEPT = 'comboboxValue';
const selects = (set: JQuery): HTMLSelectElement[] => set.get() as HTMLSelectElement[];

/** The entries that a list had before it was read again. */
const former = new WeakMap<Element, Element[]>();

function show(select: HTMLSelectElement, entries: Element[]): void {
  former.delete(select);
  noteEntry(select);
  select.replaceChildren(...entries);
  chooseEntry(select, asText($(select).data(KEPT)));
}

/** Nobody can choose until the new entries come. When they can't be had, the former ones are there again. */
function load(select: HTMLSelectElement): void {
  const field = $(select);
  if (select.value) field.data(KEPT, select.value);
  noteEntry(select);
  if (!former.has(select)) former.set(select, [...select.children]);
  select.replaceChildren();
  readList(
    select,
    field.combobox('options'),
    (rows) => field.combobox('loadData', rows),
    () => show(select, former.get(select) ?? []),
  );
  if (!field.combobox('options').remoteName) former.delete(select); // a page script may fill it
}

const methods = {
  options: (set: JQuery): ComboboxOptions => optionsOf<ComboboxOptions>(set, 'combobox'),
  init(set: JQuery, given?: ComboboxOptions): void {
    for (const select of selects(set)) {
      const { onSelect } = begin<ComboboxOptions>(select, 'combobox', given);
      const field = $(select).off('.combobox');
      // The first entry of the markup was chosen by nobody.
      if (field.data(KEPT) === undefined && !select.querySelector('[selected]')) select.selectedIndex = -1;
      field.on('change.combobox', () => {
        if (select.selectedIndex >= 0) field.data(KEPT, select.value); // an entry may stand for the empty value
        if (onSelect) guard('combobox onSelect', select, () => onSelect.call(contextOf(select), select.value), undefined);
      });
      field.combobox('load');
    }
  },
  /** Reads the entries again; the chosen one stays. */
  load(set: JQuery): void {
    selects(set).forEach(load);
  },
  /** Shows the rows as the entries; the value stays. */
  loadData(set: JQuery, rows: Row[]): void {
    for (const select of selects(set))
      show(
        select,
        entriesOf(rows, $(select).combobox('options')).map(({ value, text }) => new Option(text, value)),
      );
  },
  getValue: (set: JQuery): unknown => selects(set)[0]?.value || (set.data(KEPT) ?? ''),
  setValue(set: JQuery, value?: unknown): void {
    for (const select of selects(set)) {
      $(select).data(KEPT, value ?? '');
      if (!former.has(select)) chooseEntry(select, asText(value));
    }
  },
  /** Reads the entries that meet other conditions: a list of them, or SQL text. A value that they lack stays in sight until the user changes it. */
  setWhere(set: JQuery, where?: ListOptions['whereItems'] | string): void {
    for (const select of selects(set)) {
      setCondition($(select).combobox('options'), where);
      $(select).combobox('load');
    }
  },
  readonly: (set: JQuery, locked = false): void => void set.prop('disabled', locked),
};

$.fn.combobox = createObj('combobox', { methods });
type ComboboxMethods = typeof methods;

declare global {
  interface ComboboxOps extends ComboboxMethods {}
  interface JQuery {
    combobox: Control<ComboboxOps, ComboboxOptions>;
  }
}
