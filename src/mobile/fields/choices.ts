// Select lists, radio buttons and check boxes. Their entries stand in the markup or come from the server.
import $ from 'jquery';
import { areSame, withHeld } from '../../data/fields/list';
import type { Row } from '../../data/records';
import { asText } from '../../data/values';
import { guard } from '../../kit/control/faults';
import { chooseEntry, noteEntry } from '../../kit/heldEntry';
import { kit } from '../control/kit';
import { call, createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { page } from '../pages/helpers';
import type { Source } from '../server/requests';
import { findList, readListsAhead, type Wanted } from './lists';

export interface ListOptions extends Source {
  /** The field of these rows with the text that is shown. */
  displayMember: string;
  /** The field of these rows whose value is stored. */
  valueMember: string;
  /** Shows only some of the rows: the page that has this number, counted from 1, and as many rows as `pageSize` says. */
  pageNumber?: number;
  /** How many rows a page has. */
  pageSize?: number;
  /** A condition on the rows as SQL text. */
  whereString?: string;
  /**
   * Keeps the rows on the device for times without a network. "all" uses them only then, "daily" for the rest of the day, and "smart" until the
   * `cacheDateTimeField` says that one has changed.
   */
  cacheMode?: 'all' | 'daily' | 'smart' | (string & {});
  /** What is kept also serves other pages with such a list. */
  cacheGlobal?: boolean;
  /** The field with the time at which a row was changed last, for the `cacheMode` "smart". */
  cacheDateTimeField?: string;
  /**
   * Of lookups: their rows depend on the row at hand.
   * @internal
   */
  whereItems?: unknown[];
  /** The user has chosen something. */
  onSelect?: ((this: HTMLElement, value: unknown) => void) | null;
}

const optionsFor = (element: HTMLElement): Partial<ListOptions> => optionsOf<Partial<ListOptions>>($(element));

/** Nothing for a field whose entries stand in the markup. */
export function wantedBy(options: Partial<Omit<ListOptions, 'onSelect'>>): Wanted | undefined {
  const { remoteName, tableName, whereString = '', pageNumber, pageSize, cacheMode, cacheGlobal, cacheDateTimeField } = options;
  const part = pageNumber && pageSize ? { page: pageNumber, rows: pageSize } : {};
  return remoteName && tableName ? { remoteName, tableName, whereString, ...part, cacheMode, cacheGlobal, cacheDateTimeField } : undefined;
}

const kindOf = ({ classList }: Element): 'radiobuttons' | 'checkboxes' | 'selects' =>
  classList.contains('tarn-radiobuttons') ? 'radiobuttons' : classList.contains('tarn-checkboxes') ? 'checkboxes' : 'selects';

/** The newest read of each field. */
const reads = new WeakMap<Element, object>();

/** Under which condition the entries of a field were asked for last. */
const conditions = new WeakMap<Element, string>();

/**
 * The value stays, whether it is still among the entries or not. After a failure the former entries stay, but none that another condition has let
 * in. A form that is built anew has another record: nothing former is its own.
 */
function load(element: HTMLElement, mayBeKnown: boolean): void {
  const wanted = wantedBy(optionsFor(element));
  if (!wanted) return;
  const isOther = (conditions.get(element) ?? wanted.whereString) !== wanted.whereString;
  conditions.set(element, wanted.whereString);
  const kind = kindOf(element);
  const read = {};
  reads.set(element, read);
  if (mayBeKnown) call(kind, element, 'setValue', '');
  if (isOther) call(kind, element, 'loadData', []);
  findList(wanted, mayBeKnown, (answer) => {
    if (reads.get(element) === read && answer?.rows) call(kind, element, 'loadData', answer.rows);
  });
}

function tellChoice(element: HTMLElement): void {
  const { onSelect } = optionsFor(element);
  guard('onSelect', element, () => onSelect?.call(element, call(kindOf(element), element, 'getValue')), undefined);
}

function initialize(set: JQuery, options?: object): void {
  const [element] = set.get();
  keepOptions(set, readMarkup(element), options);
  set.off('.selects');
  if (element.matches('select')) set.on('change.selects', () => tellChoice(element));
  else set.on('click.selects', 'input', () => tellChoice(element));
  load(element, true);
}

const list = createControl('selects', {
  marker: 'tarn-selects',
  methods: {
    initialize,
    options: (set) => optionsOf(set),
    loadData(set, rows: readonly Row[]) {
      for (const list of set.get() as HTMLElement[] as HTMLSelectElement[]) {
        const { displayMember = '', valueMember = '' } = optionsFor(list);
        const entries = rows.map((row) => page.createOption(asText(row[displayMember]), asText(row[valueMember])));
        const { value } = list;
        noteEntry(list);
        list.innerHTML = page.createOption('', '') + entries.join('');
        chooseEntry(list, value);
        kit().refresh(list);
      }
    },
    /** Reads the rows anew. */
    load(set) {
      for (const element of set.get()) load(element, false);
    },
    /** Reads the rows that meet this condition, which is SQL text. A value that they lack stays in sight until the user changes it. */
    setWhere(set, whereString?: string) {
      for (const element of set.get()) optionsOf<ListOptions>($(element)).whereString = whereString;
      call('selects', set, 'load');
    },
    getValue: (set) => (set[0] as HTMLSelectElement | undefined)?.value ?? '',
    setValue(set, value?: unknown) {
      for (const list of set.get() as HTMLElement[] as HTMLSelectElement[]) {
        chooseEntry(list, asText(value));
        kit().refresh(list);
      }
    },
    /** For the fields of a page that may open soon. */
    readAhead(set, mustAsk = false) {
      const lists = set.get().map((element) => {
        const options = guard('field', element, () => readMarkup(element) as Partial<ListOptions>, {});
        const isLookup = element.matches('.tarn-refval');
        const wanted = options.whereItems?.length ? undefined : wantedBy(isLookup ? { ...options, pageNumber: 1 } : options);
        return [wanted, element] as const;
      });
      readListsAhead(
        lists.filter((list): list is [Wanted, HTMLElement] => !!list[0]),
        mustAsk,
      );
    },
  },
});

const itemsOf = (group: Element | undefined): HTMLInputElement[] => (group ? [...group.querySelectorAll('input')] : []);

const checkedIn = (group: Element | undefined): string =>
  itemsOf(group)
    .filter(({ checked }) => checked)
    .map(({ value }) => value)
    .join(',');

/** What a group was given, as long as nobody checks anything else. */
const given = new WeakMap<Element, { text: string; checked: string }>();

/** The entries of a group as they were read, and with what its value has beside them. */
const lists = new WeakMap<Element, { rows: readonly Row[]; drawn: readonly Row[] }>();

/** Each group of radio buttons has a name of its own. */
let groups = Date.now();

function createGroup(
  name: 'radiobuttons' | 'checkboxes',
  itemsFor: (group: Element) => (text: string, value: string, at: number) => string,
) {
  const valuesIn = (text: string): string[] => (name === 'checkboxes' ? text.split(',') : [text]);

  /** Draws the entries, with what the value has beside them. */
  function draw(group: HTMLElement, rows: readonly Row[], text: string, isNew = false): void {
    const { displayMember = '', valueMember = '' } = optionsFor(group);
    const { drawn = [] } = lists.get(group) ?? {};
    const all = withHeld(rows, valuesIn(text), { valueField: valueMember, textField: displayMember }, drawn);
    lists.set(group, { rows, drawn: all });
    if (!isNew && areSame(all, drawn)) return;
    const item = itemsFor(group);
    $(group).find('input, label').remove();
    $(group).append(all.map((row, at) => item(asText(row[displayMember]), asText(row[valueMember]), at)).join(''));
    kit().enhance(group);
    const form = group.closest('.tarn-form');
    if (form && call('form', form, 'status') === 'view') for (const input of itemsOf(group)) kit().disable(input);
  }

  function check(group: HTMLElement, text: string): void {
    for (const input of itemsOf(group)) {
      input.checked = valuesIn(text).includes(input.value);
      kit().refresh(input);
    }
    given.set(group, { text, checked: checkedIn(group) });
  }

  return createControl(name, {
    marker: `tarn-${name}`,
    fallback: 'selects',
    methods: {
      initialize,
      loadData(set, rows: readonly Row[]) {
        for (const group of set.get()) {
          const text = `${call(name, group, 'getValue')}`;
          draw(group, rows, text, true);
          check(group, text);
        }
      },
      getValue(set) {
        const [group] = set.get();
        const checked = checkedIn(group);
        const before = group && given.get(group);
        return before?.checked === checked ? before.text : checked;
      },
      setValue(set, value?: unknown) {
        if (value === undefined || value === null) return;
        for (const group of set.get()) {
          const { rows } = lists.get(group) ?? {};
          if (rows) draw(group, rows, `${value}`);
          check(group, `${value}`);
        }
      },
    },
  });
}

const radioButtons = createGroup('radiobuttons', () => {
  groups += 1;
  const own = groups;
  return (text, value, at) => page.createRadioButton(text, value, `${own}_${at}`, `${own}_choice`);
});
const checkBoxes = createGroup(
  'checkboxes',
  ({ id }) =>
    (text, value, at) =>
      page.createCheckbox(text, value, `${id}_${at}`, `${id}_${at}`),
);

declare module '../control/registry' {
  interface Controls {
    selects: typeof list;
    radiobuttons: typeof radioButtons;
    checkboxes: typeof checkBoxes;
  }
}
