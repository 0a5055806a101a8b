// A field for one of several options, or for some of them, which are ticked in a dialog.
import $ from 'jquery';
import { withHeld } from '../../data/fields/list';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { asText } from '../../data/values';
import { call } from '../../kit/desktop/control';
import { openDialog } from '../../kit/desktop/dialog';
import { valuesOf } from '../lookups';
import { page } from '../page';
import { groupOf, installField, markUser } from './group';
import { type LookedOptions, lookedMethods } from './looked';

export interface ChoiceOptions extends LookedOptions {
  /** How many choices stand beside each other in the dialog; all of them without it. */
  columnsCount?: number;
}

type Choices = JQuery<HTMLInputElement>;

/** The options with a box or button for each; those of the present value are ticked. */
function tableOf(source: HTMLElement, read: readonly Row[], options: ChoiceOptions): JQuery {
  const { multiple, valueField = '', textField = '' } = options;
  const value = groupOf(source)?.value.value ?? '';
  // With several choices `valuesOf` takes the value apart; otherwise the value as a whole is the
  // one entry. An empty single value gives [''], which ticks an option only if that option's own
  // value is empty too.
  const present = multiple ? valuesOf(value, options) : [value];
  const rows = withHeld(read, present, { valueField, textField });
  // A count that is missing, zero or no number puts every option in one row. With no options the
  // step is 0 as well, which does no harm because the loop below then never starts.
  const columnsCount = Number(options.columnsCount) || rows.length;
  const cell = (row: Row, i: number): JQuery => {
    const id = `${source.id}_${i}`;
    const value = asText(row[valueField]);
    const type = multiple ? 'checkbox' : 'radio';
    // Radio buttons share one name, so that the browser lets just one of them be ticked. `attr`
    // sets the tick as an attribute, which makes it the box's `defaultChecked`: that is the state
    // `take` compares with later.
    const box = $('<input>').attr({ type, id, name: multiple ? id : `${source.id}_0`, value, checked: present.includes(value) });
    return $('<td></td>').append($('<label></label>').attr('for', id).text(asText(row[textField])).prepend(box));
  };
  const table = $('<table class="choices"></table>');
  // Five options with a count of 2 give rows of 2, 2 and 1. The cells are numbered by `at + i`, so
  // ids stay unique across rows and every label finds its own box.
  for (let at = 0; at < rows.length; at += columnsCount)
    $('<tr></tr>')
      .append(rows.slice(at, at + columnsCount).map((row, i) => cell(row, at + i) as unknown as JQuery))
      .appendTo(table);
  return table;
}

function choose(source: HTMLElement, options: ChoiceOptions): void {
  const { multiple, separator = ',', remoteName, items = [], panelTitle = ' ', panelWidth: width, panelHeight: height } = options;
  const content = $('<div class="options-dialog"></div>');
  const boxes = (): Choices => content.find<HTMLInputElement>('input');
  const tick = (checked: boolean) => (): void => void boxes().prop('checked', checked);
  const take = (): void => {
    const all = boxes().get();
    const chosen = all.filter(({ checked }) => checked).map(({ value }) => value);
    call('dialog', dialog, 'close');
    // Nobody has changed anything, or the options have not come: the value stays, with its order and what no option has.
    if (all.every(({ checked, defaultChecked }) => checked === defaultChecked)) return;
    markUser(source);
    // The values are joined in the order of the options, not of the former value: with options a,
    // b, c and the value 'c,a', ticking b gives 'a,b,c'.
    call('selectoptions', source, 'setValue', chosen.join(separator));
  };
  const all = [
    { text: text('selectAll'), width: 100, onclick: tick(true) },
    { text: text('unselectAll'), width: 100, onclick: tick(false) },
  ];
  const ok = { text: text('ok').trim(), iconCls: 'icon-ok', main: true, width: 80, onclick: take };
  const dialog = openDialog({ title: panelTitle, width, height, content, buttons: multiple ? [...all, ok] : [ok] });
  const fill = (rows: readonly Row[]): void => {
    content.empty().append(tableOf(source, rows, options));
    // The focus goes to the first ticked box, or to the first box where none is ticked. Without
    // any options nothing is focused.
    const [first = boxes().get(0)] = boxes().filter(':checked').get();
    first?.focus();
  };
  content.on('keydown', 'input', (event) => {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    take();
  });
  // Rows from the server come when the dialog is already open. Until then it has no boxes, and OK
  // merely closes it.
  if (remoteName) page.loadData<Row[]>(remoteName, { total: false }, fill, (request) => page.showError(request));
  else fill(items as unknown as Row[]);
}

const looked = lookedMethods<ChoiceOptions>({
  type: 'selectoptions',
  group: 'options',
  openDialog: choose,
});

let made = 0;

const methods = {
  ...looked,
  init(set: JQuery, given?: ChoiceOptions): void {
    for (const source of set.get()) {
      const options = given ?? looked.parseOptions($(source));
      made += 1;
      // The boxes build their ids from that of the field, so it must have one. The counter also
      // counts fields that have an id: if the third field is the first without one, it becomes
      // `options-3`.
      source.id ||= `options-${made}`;
      // Fixed items carry their data in `value` and `text`, so these names replace any others in
      // the options. With a `remoteName` the names stay as given.
      if (!options.remoteName && options.items) Object.assign(options, { valueField: 'value', textField: 'text' });
      looked.init($(source), options);
    }
  },
  /** @internal The same as `setValue`. */
  setValues: looked.setValue,
};

installField('selectoptions', methods);

declare module '../../kit/desktop/control' {
  interface Controls {
    selectoptions: typeof methods;
  }
}
